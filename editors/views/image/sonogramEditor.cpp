// The sonogram: a track of spectra or other vectors, with time along the domain, the index of a value (its
// *bin*) across, and the value as a colour.
//
// The selection is a stretch of time, which widens to whole frames when the mouse is let go.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/ticks.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/editing/keys.h"
#include "editors/framework/editing/rubberBand.h"
#include "editors/framework/editor/sampledDomain.h"
#include "editors/views/image/imageEditor.h"
#include "editors/views/image/sonogramCells.h"

namespace {

constexpr float usualOpacity = 0.8f;

class SonogramEditor final : public ImageEditor
{
public:
    explicit SonogramEditor(const ViewBinding& binding) : ImageEditor(binding) { start(); }

    bool isSampled() const override { return true; }
    bool selectsTimes() const override { return FrameAccess(image(), data).timeTags; }

    // The data

    int getNumElements(WexaData of) const override { return image().getNumFrames(of); }
    ValueRange getValueRange(WexaData of) override { return {0, double(image().getNumValues(of))}; }

    /** Ends with the last frame, not with its beginning. */
    ValueRange getDomainRange(WexaData of) override
    {
        const FrameAccess frames(image(), of);
        if (!frames.timeTags) return getSampledDomain(*this, of, frames.numFrames);
        const double start = getStartOfTimes(frames), end = getEndOfTimes(frames);
        return {start, end > start ? end : start + 1};
    }

    void handleTrackChange(TrackChange change, bool retain) override
    {
        if (change == TrackChange::interfaceReplaced && !hasColourMap()) updateDepth(wholeRange);
        ImageEditor::handleTrackChange(change, retain);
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
        drawSonogramCells(g, FrameAccess(image(), of), getPlot(), getFrameScale(of), table);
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
            drawSelectionBand(g, {pixelOfDomain(times.lower), pixelOfDomain(times.upper)});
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
        refresh(Stale::nothing);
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
        refresh(Stale::nothing);
    }

    void endAreaSelection() override
    {
        ImageEditor::endAreaSelection();
        if (!selection.isEmpty()) selection.range = widenToFrames(getSelection().domain);
        refresh(Stale::nothing);
    }

    void toolDoubleClickAt(Pixel, bool, bool) override
    {
        clearSelection();
        resetSelectionAnchor();
    }

    /** The clipboard keys take frames. With time tags a stretch of time is selected instead. */
    bool keyPressed(const juce::KeyPress& key) override
    {
        return !selectsTimes() && key.getModifiers().isCommandDown() && handleClipboardKey(*this, key);
    }

private:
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

    int frameAt(double time) const
    {
        return saturatedInt((time - getFrameOrigin(data)) / oneIfZero(domain.scale) + 1e-7);
    }

    static double getEndOfTimes(const FrameData& frames)
    {
        if (frames.numFrames < 1) return 0;
        const double last = frames.time(frames.numFrames - 1);
        return last + getLastDuration(frames, last - getStartOfTimes(frames));
    }

    /** Moves ends that lie within a frame outwards. */
    ValueRange widenToFrames(ValueRange times) const
    {
        const FrameAccess frames(image(), data);
        if (!frames.timeTags) {
            const ValueRange around = getFramesAround(*this, times), whole = getTimesOf(*this, around);
            return {around.lower >= 0 ? whole.lower : times.lower,
                    around.upper <= frames.numFrames ? whole.upper : times.upper};
        }
        const int first = frames.firstAfter(times.lower) - 1, next = frames.firstAtOrAfter(times.upper);
        return {first >= 0 ? frames.time(first) : times.lower,
                frames.has(next) ? frames.time(next) : std::max(times.upper, getEndOfTimes(frames))};
    }

    ColourMode mode = ColourMode::rainbow;
    RubberBand selection;
};

}

std::unique_ptr<WexaEditor> createSonogramEditor(const ViewBinding& binding)
{
    return std::make_unique<SonogramEditor>(binding);
}
