// Drawing discs, rings and areas. Whatever lies far outside the view is cut or left out before JUCE sees it.

#include "editors/views/curves/marks.h"

juce::Rectangle<float> markerBox(const Axes& axes, AxisPoint p, double diameter)
{
    constexpr double largest = 4096, ring = 4;
    diameter = std::min(diameter, largest);
    const double reach = diameter + ring;
    if (!PixelRange{-reach, axes.length + reach}.contains(p.along)) return {};
    if (!PixelRange{-reach, axes.breadth + reach}.contains(p.across)) return {};
    const float half = float(int(diameter - 1) / 2);
    return juce::Rectangle(float(diameter), float(diameter)) +
           axes.toXY(p).toFloat().translated(-half, -half);
}

void drawMarker(juce::Graphics& g, const Axes& axes, AxisPoint p, double diameter, bool selected)
{
    const juce::Rectangle<float> box = markerBox(axes, p, diameter);
    if (box.isEmpty()) return;
    g.fillEllipse(box);
    if (selected) g.drawEllipse(box.expanded(2), 1);
}

void AreaBelow::add(AxisPoint from, AxisPoint to)
{
    // Only the length is cut: a segment above the view still has its area in it.
    const PixelRange reach{-1, axes.length + 1.0};
    const AxisPoint way = to - from;
    if (!std::isfinite(way.along) || !std::isfinite(way.across)) return;
    if (std::max(from.along, to.along) < reach.lower || std::min(from.along, to.along) > reach.upper) return;
    const auto cut = [&](AxisPoint p) {
        const double along = reach.clamp(p.along);
        return along == p.along ? p
                                : AxisPoint{along, p.across + way.across * ((along - p.along) / way.along)};
    };
    from = cut(from);
    if (end != from) {
        closePart();
        path.startNewSubPath(corner({from.along, floor}));
        path.lineTo(corner(from));
    }
    end = cut(to);
    path.lineTo(corner(*end));
}

void AreaBelow::fill(juce::Graphics& g)
{
    closePart();
    const juce::Graphics::ScopedSaveState saved(g);
    g.reduceClipRegion(axes.rectangle(axes.wholeLength(), {0, floor}).toNearestInt());
    g.fillPath(path);
}

juce::Point<float> AreaBelow::corner(AxisPoint p) const
{
    constexpr double far = 1e6; // still within the reach of the rasteriser
    return axes.toXY({p.along, PixelRange{-far, far}.clamp(p.across)}).toFloat();
}

void AreaBelow::closePart()
{
    if (!end) return;
    path.lineTo(corner({end->along, floor}));
    path.closeSubPath();
    end.reset();
}
