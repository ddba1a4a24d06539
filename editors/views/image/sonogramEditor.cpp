// The sonogram: a track of spectra or other vectors, with time along the domain, the index of a value (its
// *bin*) across, and the value as a colour.
//
// The selection is a stretch of time, which widens to whole frames when the mouse is let go.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/ticks.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/editing/rubberBand.h"
#include "editors/framework/editor/sampledDomain.h"
#include "editors/views/image/imageEditor.h"
#include "editors/views/image/sonogramCells.h"

namespace {

constexpr float usualOpacity = 0.8f;

/** The depth for new values: it takes them in, and lets go of an end that is far from them. */
ValueRange follow(ValueRange depth, ValueRange values)
{
    if (values.extent() <= 0) return depth;
    const double reach = 2 * values.extent();
    const ValueRange below{values.lower - reach, values.lower}, above{values.upper, values.upper + reach};
    return {below.contains(depth.lower) ? depth.lower : values.lower,
            above.contains(depth.upper) ? depth.upper : values.upper};
}

class SonogramEditor final : public ImageEditor
{
public:
    explicit SonogramEditor(const ViewBinding& binding) : ImageEditor(binding) { start(); }

    // The data

    int getNumElements(WexaData of) const override { return sonogram().getNumFrames(of); }
    ValueRange getValueRange(WexaData of) override { return {0, double(sonogram().getNumValues(of))}; }

    ValueRange getDomainRange(WexaData of) override
    {
        if (!sonogram().isTimeTagged(of))
            return getSampledDomain(*this, of, std::max(getNumElements(of) - 1, 0));
        const double moved = getRingTimeOffset(of);
        return {moved == 0 ? 0 : moved + domain.shift, sonogram().getDomainEnd(of)};
    }

    void handleTrackChange(TrackChange change, bool retain) override
    {
        if (change == TrackChange::interfaceReplaced && !hasColourMap()) updateDepth(wholeRange);
        ImageEditor::handleTrackChange(change, retain);
    }

    void dataChanged(TrackChange change, FrameRange frames) override
    {
        const DataRead read(sonogram(), data);
        updateDomainFromData(false);
        if (bounds.areAutomatic() && change != TrackChange::viewState && change != TrackChange::domainOnly) {
            ImageEditor::updateBoundsFromData(false);
            growDepth(frames);
        }
        refresh(true, false);
    }

    void updateBoundsFromData(bool retain) override
    {
        ImageEditor::updateBoundsFromData(retain);
        updateDepth(autoRangeMode);
    }

    void updateBounds() override
    {
        ImageEditor::updateBounds();
        updateDepth(autoRangeMode);
    }

    // Settings

    void setDefaultAttributes() override
    {
        const EditorDomain placed = domain;
        ImageEditor::setDefaultAttributes();
        domain.scale = placed.scale;
        start();
    }

    void setColourMode(const String& name) override
    {
        ImageEditor::setColourMode(name);
        const ColourMode named = findColourMode(name).value_or(mode);
        if (named != ColourMode::pattern && named != ColourMode::foreshades) mode = named;
    }
    String getColourModeName() const override { return ::getName(mode); }
    String getParamColumnName(const String&) const override { return colourParam; }

    // Coordinates: in the vertical orientation bins run from right to left.

    double toX(double quantity) const override
    {
        return ImageEditor::toX(isVertical() ? mirrored(quantity) : quantity);
    }
    double fromX(double x) const override
    {
        return isVertical() ? mirrored(ImageEditor::fromX(x)) : ImageEditor::fromX(x);
    }

    // Painting

    void drawBackground(Graphics& g) override
    {
        if (!isShownSuperposed()) g.fillAll(colours.background);
    }

    void drawInDisplayMode(Graphics& g, WexaData of) override
    {
        const ColourTable table(getDepth().value_or(ValueRange()), colourSteps,
                                [this](double share) { return getColour(share); });
        drawSonogramCells(g, FrameAccess(sonogram(), of), getPlot(), getFrameScale(of), table);
        drawDomainGrid(g);
    }

    void drawRangeRuler(Graphics& g) override
    {
        fillRuler(g, *this);
        if (isEmpty()) return;
        const Axes ruler = getRulerAxes(*this);
        const juce::Font font = getValueFont();
        const ValueRange bins = bounds.shown;
        const double step = std::max(
            1.0, computeStepSize(bins.contains(0) ? std::max(-bins.lower, bins.upper) : bins.extent()));
        const int every = stepsPerLabel(font.getHeight(), step * std::abs(getPlot().value.pixelsPerUnit));
        const double phase = std::trunc(std::min(bounds.data.lower, bins.lower) / step) * step;
        const double tickStart = getRulerTickStart(ruler);

        g.setFont(font);
        g.setColour(colours.foreground);
        for (const double bin : ticksIn(bins, phase, step * every, ruler.breadth)) {
            const double across = ruler.fromXY(juce::Point(1.0, 1.0) * pixelOfValue(bin)).across;
            const String number = valueLabel(bin, 0),
                         text = font.getStringWidth(number) > tickStart ? "..." : number;
            const double baseline =
                PixelRange{font.getAscent(), ruler.breadth - 1.0}.clamp(across + font.getHeight() / 2 - 2);
            ruler.text(g, text, {std::max(0.0, tickStart - font.getStringWidth(text) - 2), baseline});
            ruler.lineAlong(g, across, {tickStart, double(ruler.length)});
        }
    }

    void drawSelection(Graphics& g) override
    {
        const ValueRange times = getSelection().domain;
        if (!selection.isEmpty())
            drawSelectionBand(g, {pixelOfDomain(times.lower), pixelOfDomain(times.upper + 1)});
        else if (selection.anchor >= 0.0)
            drawSelectionBand(g, {pixelOfDomain(*selection.anchor), pixelOfDomain(*selection.anchor)});
    }

    // The selection

    Indices getSelectionData() const override
    {
        const ValueRange times = getSelection().domain;
        return selection.isEmpty() ? Indices() : Indices{frameAt(times.lower), frameAt(times.upper)};
    }

    void setSelectedIndices(const Indices& indices, bool asRanges) override
    {
        if (const std::optional<ValueRange> frames = getSpanOf(indices, asRanges))
            selection.range = getTimesOf(*this, *frames);
        refresh(false, false);
    }

    void selectMovedFrames(const Indices&) override {}

    SelectionRecord getSelection() const override
    {
        return {between(selection.range.lower, selection.range.upper), {}};
    }

    void setSelection(ValueRange times) override
    {
        selection.range = getTimesOf(*this, getFramesAround(*this, times));
    }

    void clearSelection() override { selection.range = {-1, -1}; }
    void resetSelectionAnchor() override { selection.anchor.reset(); }
    void selectAll() override {}

    void toolSelectAt(const MouseDrag& drag) override
    {
        gestures.areaSelecting = true;
        selection.press(domainAt(drag.press), drag.shift);
    }

    void setSelectionRectangle(const MouseDrag& drag) override
    {
        selection.drag(domainAt(drag.pointer()));
        refresh(false, false);
    }

    void endAreaSelection() override
    {
        ImageEditor::endAreaSelection();
        if (!selection.isEmpty()) selection.range = widenToFrames(getSelection().domain);
        refresh(false, false);
    }

    void toolDoubleClickAt(Pixel, bool, bool) override
    {
        clearSelection();
        resetSelectionAnchor();
    }

private:
    const WexaSonogramInterface& sonogram() const { return tableAs<WexaSonogramInterface>(); }

    void start()
    {
        colours.opacity = usualOpacity;
        colours.gradientStart = juce::Colours::red;
        colours.gradientEnd = juce::Colours::yellow;
        clearSelection();
        updateDomainFromData(true);
        updateBoundsFromDataWith(true, 1);
        setDepth(getUsualDepth());
    }

    Colour getColour(double share) const
    {
        if (mode == ColourMode::rainbow) return getRainbowColour(share, colours.opacity);
        if (mode == ColourMode::foreground) return getForegroundShade(share, colours.opacity);
        constexpr double third = 0.33;
        const Colour stops[] = {juce::Colours::darkgrey, colours.gradientStart, colours.gradientEnd,
                                juce::Colours::lightgrey};
        const int stop = std::min(int(share / third), 2);
        return stops[stop].interpolatedWith(stops[stop + 1], float(share / third - stop));
    }

    void updateDepth(int rangeMode) override
    {
        if (bounds.autoMode() < 1 && rangeMode < 1) return;
        for (const Statistic statistic : {wholeRange, robustRange, meanAndDeviation})
            if (bounds.mainAutoBounds == statistic || std::max(rangeMode, 1) == statistic)
                return setDepth(getStatistic(statistic));
    }

    void growDepth(FrameRange frames)
    {
        const auto isChosen = [&](Statistic statistic) {
            const bool isOverruled = bounds.mainAutoBounds > 0 || autoRangeMode > 0;
            return isOverruled ? bounds.mainAutoBounds == statistic || autoRangeMode == statistic
                               : bounds.autoBounds == statistic;
        };
        const ValueRange depth = getDepth().value_or(ValueRange());
        if (isChosen(wholeRange))
            setDepth(depth.joined(sonogram().getValueRange(data, frames)));
        else if (isChosen(robustRange))
            setDepth(follow(depth, withoutOutliers(sonogram().getValueExtrema(data, frames), 2)));
    }

    double timeOf(double frame) const { return frame * domain.scale + getFrameOrigin(data); }
    int frameAt(double time) const
    {
        return saturatedInt((time - getFrameOrigin(data)) / oneIfZero(domain.scale) + 1e-7);
    }

    /** An end that lies outside the frames stays. */
    ValueRange widenToFrames(ValueRange times) const
    {
        const FrameAccess frames(sonogram(), data);
        if (!frames.timeTags) {
            const int next = frameAt(times.upper) + 1;
            return {timeOf(frameAt(times.lower)), next < frames.numFrames ? timeOf(next) : times.upper};
        }
        const int first = frames.firstAtOrAfter(times.lower), next = frames.firstAfter(times.upper);
        return {first > 0 && frames.has(first) ? frames.time(first - 1) : times.lower,
                frames.has(next) ? frames.time(next) : times.upper};
    }

    ColourMode mode = ColourMode::rainbow;
    RubberBand selection;
};

}

std::unique_ptr<WexaEditor> createSonogramEditor(const ViewBinding& binding)
{
    return std::make_unique<SonogramEditor>(binding);
}
