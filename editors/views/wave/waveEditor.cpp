// The waveform view: one channel of a sampled track or of a buffer~.
//
// All that it shares with the view of several channels is in `SampledEditor`. What is left is to say which
// channel it shows, which values that spans, and what lies behind it.

#include "editors/framework/drawing/colours.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/interfaces/container.h"
#include "editors/views/wave/sampledEditor.h"

namespace {

class WaveEditor final : public SampledEditor
{
public:
    explicit WaveEditor(const ViewBinding& binding) : SampledEditor(binding) { fitToData(1); }

    void setColumnIndex(int column) override { channel = column; }
    int getColumnIndex() const override { return channel; }

    ValueRange getValueRange(WexaData of) override { return asBounds(measureAll(of, bounds.autoMode())); }

    /** Shown alone, a waveform keeps its zero line in sight. */
    ValueRange getFullValueRange(WexaData of, int mode) override
    {
        const std::optional<ValueRange> range = measureAll(of, mode);
        return asBounds(range && mode != secondExtrema ? range->joined({0, 0}) : range);
    }

    /** Bounds that follow the data begin anew with another buffer's track, unless both are shown. */
    void setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain) override
    {
        const bool beginsAnew = newTrack != data.track && !getAllBuffersVisible();
        SampledEditor::setTrack(newTrack, newTable, retain);
        if (beginsAnew && boundsFollowData()) updateBoundsFromDataWith(retain, 1);
    }

    bool makesRoomForData() const override { return true; }

    /** Until somebody sets bounds, a waveform shows at least full scale. Bounds that are aligned with other
        views span only the data. */
    void updateBoundsFromDataWith(bool retain, int mode) override
    {
        SampledEditor::updateBoundsFromDataWith(retain, mode);
        if (mode > 0 && boundsFollowData() && !container.getAlignViewBounds())
            bounds.shown = bounds.shown.joined(fullScale);
    }

    void handleTrackChange(TrackChange change, bool retain) override
    {
        SampledEditor::handleTrackChange(change, retain);
        if (change == TrackChange::viewState || change == TrackChange::progress) return;
        if (boundsFollowData() && isEmpty() && change != TrackChange::domainOnly) bounds.shown = fullScale;
        makeRoomFor({0, getNumElements(data)});
    }

    void dataChanged(TrackChange change, FrameRange frames) override
    {
        SampledEditor::dataChanged(change, frames);
        makeRoomFor(frames);
    }

    void drawBackground(Graphics& g) override
    {
        SampledEditor::drawBackground(g);
        drawValueGrid(g, *this, ValueTicks::aroundZero);
        const Plot plot = getPlot();
        g.setColour(faintContrast(colours.background));
        plot.axes.lineAlong(g, plot.value.toPixel(0));
    }

    void drawInDisplayMode(Graphics& g, WexaData of) override
    {
        const Plot plot = getPlot();
        const FrameAccess frames(wave(), of);
        const WavePainter painter(plot.axes, getFrameScale(of), frames, getEnvelopes(of, frames),
                                  getWaveStyle(), channel);
        painter.draw(g, {.index = channel,
                         .value = plot.value,
                         .band = plot.axes.wholeBreadth(),
                         .colour = getBufferColour(colours.foreground, of),
                         .fill = getBufferColour(colours.envelope.colour, of)});
    }

private:
    EditedChannel getEditedChannel() const override { return {channel, bounds.shown, getPlot().value}; }

    void growBounds(FrameRange frames) override
    {
        if (const auto range = measure(data, channel, frames, bounds.autoMode())) widenBounds(*range);
    }

    void makeRoomFor(FrameRange frames)
    {
        if (!boundsFollowData()) return;
        const ValueRange before = bounds.shown;
        bounds.shown = bounds.data = before.joined(measure(data, channel, frames, 1).value_or(before));
        if (bounds.shown == before) return;
        notifyValueRangeListeners();
        markStale(Stale::ruler);
    }

    std::optional<ValueRange> measureAll(WexaData of, int mode)
    {
        return mode > 0 ? measure(of, channel, {0, getNumElements(of)}, mode) : std::nullopt;
    }

    int channel = 0;
};

}

std::unique_ptr<WexaEditor> createWaveEditor(const ViewBinding& binding)
{
    return std::make_unique<WaveEditor>(binding);
}
