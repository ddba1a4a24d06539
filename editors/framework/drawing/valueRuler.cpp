// Where the ticks and labels of the value axis lie (its graduation), and the ruler and the grid that are
// drawn from it.

#include "editors/framework/drawing/valueRuler.h"

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/ticks.h"
#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"

#include <array>

namespace {

constexpr int fontHeight = 10;
constexpr int minorTickLength = 2;

struct Graduation
{
    Scale scale;
    double start; // from which the long ticks are counted
    double step;
    int labelEvery;
    int subdivisions;
};

Scale valueScaleOf(const WexaEditor& view)
{
    const ValueRange bounds = view.getValueBounds();
    const Axes axes = view.getAxes();
    const auto across = [&](double value) {
        const double pixel = view.pixelOfValue(value);
        return axes.fromXY(juce::Point(pixel, pixel)).across;
    };
    return Scale::falling(bounds, {across(bounds.lower + oneIfZero(bounds.extent())), across(bounds.lower)});
}

Graduation graduate(const WexaEditor& view, ValueTicks ticks)
{
    const ValueRange bounds = view.getValueBounds();
    const bool startsAtZero = ticks == ValueTicks::aroundZero && hasZeroInside(bounds);
    const bool byHalves = hasZeroInside(bounds) && !startsAtZero;
    const double range = byHalves ? std::max(-bounds.lower, bounds.upper) : std::abs(bounds.extent());
    const double step = computeStepSize(range);
    const Scale scale = valueScaleOf(view);
    const double pixels = std::abs(step * scale.pixelsPerUnit);

    int subdivisions = 2;
    for (const int parts : {3, 5, 10})
        if (pixels / parts >= 3) subdivisions = parts;
    return {scale, startsAtZero ? 0 : bounds.lower, step, stepsPerLabel(fontHeight, std::trunc(pixels)),
            subdivisions};
}

/** The values of the long ticks. The first may lie a little below the bounds. */
std::vector<double> longTicks(const Graduation& graduation, ValueRange bounds, int most)
{
    const double step = graduation.step;
    const ValueRange reach{bounds.lower / step - graduation.labelEvery - 1, bounds.upper / step + 1};
    std::vector<double> values;
    for (const double steps : ticksIn(reach, graduation.start / step, graduation.labelEvery, most)) {
        const double value = std::trunc(steps) * step;
        if (value >= bounds.upper) break;
        if (values.empty() || values.back() != value) values.push_back(value); // 0 is reached from both sides
    }
    return values;
}

class Ruler
{
public:
    Ruler(juce::Graphics& g, const WexaEditor& view, ValueTicks ticks)
        : g(g), axes(getRulerAxes(view)), tickStart(getRulerTickStart(axes)), bounds(view.getValueBounds()),
          graduation(graduate(view, ticks)), decimals(fittingDecimals())
    {}

    void drawEnds() const
    {
        label(bounds.lower, axes.breadth);
        label(bounds.upper, fontHeight - 2);
        longTick(axes.breadth - 0.5);
        longTick(0.5);
    }

    void drawTicks() const
    {
        const auto [scale, start, step, labelEvery, subdivisions] = graduation;
        for (const double value : longTicks(graduation, bounds, axes.breadth)) {
            if (value >= bounds.lower) labelledTick(value);
            for (int i = 0; i <= labelEvery * subdivisions; ++i)
                axes.lineAlong(g, scale.toPixel(value + i * step / subdivisions),
                               {double(axes.length - minorTickLength), double(axes.length)});
        }
    }

private:
    /** How many decimals fit into the labels of both bounds. */
    int fittingDecimals() const
    {
        constexpr int most = 6;
        const auto fit = [&](int places) {
            return std::ranges::all_of(std::array{bounds.lower, bounds.upper}, [&](double end) {
                return font.getStringWidth(valueLabel(end, places, graduation.step)) + 4 < tickStart;
            });
        };
        int places = 0;
        while (places < most && fit(places + 1)) ++places;
        return places;
    }

    void label(double value, double baseline) const
    {
        const juce::String text = fittingLabel(value, decimals, graduation.step, font, tickStart);
        axes.text(g, text, {std::max(0.0, tickStart - font.getStringWidth(text) - 2), baseline});
    }

    void longTick(double across) const { axes.lineAlong(g, across, {tickStart, double(axes.length)}); }

    void labelledTick(double value) const
    {
        constexpr int half = fontHeight / 2;
        const double across = graduation.scale.toPixel(value);
        if (across - half > fontHeight && across + half < axes.breadth - fontHeight)
            label(value, across + half - 2);
        longTick(across);
    }

    juce::Graphics& g;
    const juce::Font font = getValueFont();
    const Axes axes;
    const double tickStart;
    const ValueRange bounds;
    const Graduation graduation;
    const int decimals;
};

}

juce::Font getValueFont()
{
    return {float(fontHeight), juce::Font::italic};
}

Axes getRulerAxes(const WexaEditor& view)
{
    Axes axes = view.getAxes();
    axes.length = view.container.getRangeRulerSize();
    return axes;
}

juce::String fittingLabel(double value, int decimals, double step, const juce::Font& font, double room)
{
    const auto fits = [&](const juce::String& text) { return font.getStringWidth(text) <= room; };
    for (; decimals >= 0; --decimals)
        if (const juce::String text = valueLabel(value, decimals, step); fits(text)) return text;
    const juce::String text = exponentLabel(value, step);
    return fits(text) ? text : "...";
}

double getRulerTickStart(const Axes& ruler)
{
    return ruler.length - std::max(3, ruler.length / 5);
}

void fillRuler(juce::Graphics& g, const WexaEditor& view)
{
    const juce::Colour background = view.colours.background;
    g.fillAll(background.withAlpha(std::min(background.getFloatAlpha(), view.colours.backgroundAlpha)));
}

void drawValueRuler(juce::Graphics& g, const WexaEditor& view, ValueTicks ticks)
{
    const Ruler ruler(g, view, ticks);
    fillRuler(g, view);
    g.setFont(getValueFont());
    g.setColour(view.colours.foreground);
    ruler.drawEnds();

    const Axes axes = getRulerAxes(view);
    g.setColour(view.colours.background.darker(0.2f));
    axes.lineAcross(g, axes.length - 1);

    g.setColour(view.colours.foreground);
    ruler.drawTicks();
}

void drawValueGrid(juce::Graphics& g, const WexaEditor& view, ValueTicks ticks)
{
    if (!view.container.isRangeRulerGridVisible() || !view.drawsDecorations()) return;
    const Graduation graduation = graduate(view, ticks);
    const ValueRange bounds = view.getValueBounds();
    const Axes axes = view.getAxes();

    g.setColour(view.getBackgroundColour().contrasting(0.2f));
    for (const double value : longTicks(graduation, bounds, axes.breadth))
        if (value > bounds.lower) axes.lineAlong(g, graduation.scale.toPixel(value));
}
