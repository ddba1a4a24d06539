// The multi-waveform view: every value of a frame is a channel, and each has a band or all share one.
//
// The foremost channel is the one that the pencil and the keys edit. A double click with command opens a
// channel alone, in a waveform view that covers this one.

#include "editors/framework/drawing/ticks.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/views/bandedEditor.h"
#include "editors/views/wave/sampledEditor.h"

namespace {

constexpr int commonBounds = 4; // the mode of automatic bounds in which all channels have the same

class MultiwaveEditor final : public BandedEditor<SampledEditor>
{
public:
    explicit MultiwaveEditor(const ViewBinding& binding)
        : BandedEditor(binding, [this](WexaData of) { return multiwave().getNumChannels(of); })
    {
        fitToData(0);
    }

    int getColumnIndexByName(const String& name) const override
    {
        return multiwave().getChannelIndex(data, name.toRawUTF8());
    }

    // Bounds

    ValueRange getValueRange(WexaData of) override { return getFullValueRange(of, bounds.autoMode()); }

    ValueRange getFullValueRange(WexaData of, int mode) override
    {
        if (mode < 1) return bounds.shown;
        fitChannels(of, {0, getNumElements(of)}, mode);
        return asBounds(getFittedRange());
    }

    // Painting

    void drawInDisplayMode(Graphics& g, WexaData of) override
    {
        drawChannels(g, of, getWaveStyle(), std::nullopt);
    }

    void drawRangeRuler(Graphics& g) override
    {
        fillRuler(g, *this);
        if (bands.superposed) return drawChannelRuler(g, bands.getBandOf(bands.getForemost()));
        for (const Band& band : bands.getBands(data)) drawChannelRuler(g, band);
    }

    void drawProgressRectangle(Graphics& g) override
    {
        const Axes axes = getAxes();
        g.setColour(colours.progress.withAlpha(0.7f));
        axes.fill(g, getPixelsToCome(), axes.wholeBreadth());
    }

    void drawProgressForeground(Graphics& g) override
    {
        if (getOpenedEditor()) return; // covers the bands
        const Axes axes = getAxes();
        const Graphics::ScopedSaveState saved(g);
        if (!g.reduceClipRegion(axes.rectangle(getPixelsToCome(), axes.wholeBreadth()).toNearestInt()))
            return;
        drawChannels(g, data, {WaveShape::lines, style.thickness, style.showMeans}, colours.progress);
    }

    // Tools

    /** A stroke that leaves its band stays in its channel. */
    void selectColumnAt(Pixel pixel) override
    {
        if (!isDrawing()) BandedEditor::selectColumnAt(pixel);
    }

    void toolSelectAt(const MouseDrag& drag) override
    {
        pickChannel(drag.press);
        BandedEditor::toolSelectAt(drag);
    }

    void toolDrawAt(Pixel pixel, bool extend) override
    {
        pickChannel(pixel);
        BandedEditor::toolDrawAt(pixel, extend);
    }

private:
    const WexaMultiwaveInterface& multiwave() const { return tableAs<WexaMultiwaveInterface>(); }

    EditedChannel getEditedChannel() const override
    {
        const Band band = bands.getBandOf(bands.getForemost());
        return {band.column, band.values, band.scale()};
    }

    void fitChannels(WexaData of, FrameRange frames, int mode)
    {
        for (int channel = 0; channel < fitted.count(); ++channel)
            if (const auto range = measure(of, channel, frames, mode)) fitColumn(channel, *range);
    }

    void showFitted(int mode) override
    {
        for (int channel = 0; mode > 0 && channel < fitted.count(); ++channel)
            bands.setValues(channel, mode != commonBounds && fitted.isSet(channel)
                                         ? withExtent(fitted[channel])
                                         : bounds.shown);
    }

    void growBounds(FrameRange frames) override
    {
        fitChannels(data, frames, bounds.autoMode());
        if (const auto all = getFittedRange()) widenBounds(*all);
        showFitted(bounds.autoMode());
    }

    void arrowPressed(AxisPoint arrow, const juce::KeyPress& key) override
    {
        const bool command = key.getModifiers().isCommandDown();
        if (arrow.across != 0 && !command)
            setForemostColumn(bands.getNeighbour(bands.getForemost(), int(arrow.across)));
        else if (arrow.across != 0 || !command || !container.isVerticalOrientation())
            BandedEditor::arrowPressed(arrow, key);
    }

    /** The channel whose band is there; of superposed ones, the first whose line runs close by. */
    void pickChannel(Pixel pixel)
    {
        if (!bands.superposed) return selectColumnAt(pixel);
        constexpr double reach = 4; // pixels
        const AxisPoint point = getAxes().fromXY(pixel);
        const ValueRange places{getDomainResolution(point.along), getDomainResolution(point.along + 1)};
        const auto findChannel = [&](bool isHeld) -> std::optional<int> {
            const FrameAccess frames(wave(), data);
            if (!frames.values || places.lower < 0 || places.lower >= frames.numFrames) return std::nullopt;
            for (const Band& band : bands.getBands(data)) {
                const double nearest = getDrawnPixels(frames, band, places, isHeld).clamp(point.across);
                if (std::abs(std::round(nearest) - point.across) <= reach) return band.column;
            }
            return std::nullopt;
        };
        std::optional<int> hit = isSteps(getWaveStyle().shape) ? std::nullopt : findChannel(false);
        if (!hit) hit = findChannel(true);
        if (hit) setForemostColumn(*hit);
    }

    /**
        The pixels across that a channel covers between two places, counted in frames. Each sample is joined to the
        next one by a line, or held until there.
    */
    PixelRange getDrawnPixels(const FrameData& frames, const Band& band, ValueRange places, bool isHeld)
    {
        const int last = frames.numFrames - 1;
        const auto valueAt = [&](double place) {
            const int frame = std::min(int(place), last), next = std::min(frame + 1, last);
            const double value = frames.value(frame, band.column);
            return isHeld ? value : std::lerp(value, double(frames.value(next, band.column)), place - frame);
        };
        ValueRange values = between(valueAt(places.lower), valueAt(std::min(places.upper, double(last))));
        const int first = int(std::ceil(places.lower));
        const FrameRange inside = frames.clip({first, int(std::min(places.upper, double(last))) - first + 1});
        if (inside.count > 0)
            values = values.joined(getEnvelopes(data, frames).getEnvelopeAt(band.column, inside).range());
        return between(band.scale().toPixel(values.lower), band.scale().toPixel(values.upper));
    }

    InnerData getColumnData(int column) const override
    {
        return multiwave().getChannelInterface(data, column);
    }
    std::string getColumnName(WexaData of, int column) const override
    {
        return multiwave().getChannelName(of, column);
    }

    /** The pixels from the frame that the progress has reached to the far edge. */
    PixelRange getPixelsToCome() const
    {
        if (!(overlays.progress >= 0 && overlays.progress < 1)) return {};
        return {double(domainToPixel(std::trunc(getNumElements(data) * overlays.progress))),
                double(getAxes().length)};
    }

    void drawChannels(Graphics& g, WexaData of, WaveStyle look, std::optional<Colour> onlyColour)
    {
        const Axes axes = getAxes();
        if (!axes.vertical) look.densestLines = 4;
        const FrameAccess frames(wave(), of);
        const WavePainter painter(axes, getFrameScale(of), frames, getEnvelopes(of, frames), look,
                                  std::nullopt);
        for (const Band& band : bands.getBands(of)) {
            const Graphics::ScopedSaveState saved(g);
            if (!g.reduceClipRegion(axes.rectangle(axes.wholeLength(), band.across).toNearestInt())) continue;
            const Colour ground = bands.drawStripe(g, band);
            const Colour colour = onlyColour.value_or(bands.getColour(of, band.column));
            if (frames.numFrames > 0 && hasZeroInside(band.values)) {
                g.setColour(faintContrast(ground));
                axes.lineAlong(g, band.scale().toPixel(0));
            }
            const Colour fill = getBufferColour(bands.getFaded(colours.envelope.colour, band.column), of);
            painter.draw(g, {band.column, band.scale(), band.across, colour, fill});
            if (!style.showColumnNames) continue;
            g.setColour(Colour::contrasting(colour, ground).withAlpha(1.0f));
            bands.drawName(g, band, String::fromUTF8(getColumnName(of, band.column).c_str()));
        }
    }

    void drawChannelRuler(Graphics& g, const Band& band) const
    {
        const Axes ruler = getRulerAxes(*this);
        if (!bands.superposed && band.position % 2 == 0) {
            g.setColour(bands.getStripeColour());
            g.drawRect(ruler.rectangle({0, ruler.length + 1.0}, band.across));
        }

        const juce::Font font = bands.getFont(band.across.extent() / 2);
        const auto label = [&](double value, double baseline) {
            const String text =
                fittingLabel(value, 3, computeStepSize(band.values.extent()), font, ruler.length);
            ruler.text(g, text, {std::max(ruler.length - font.getStringWidth(text) - 2.0, 0.0), baseline});
        };
        g.setFont(font);
        g.setColour(colours.foreground);
        label(band.values.lower, band.across.upper - std::ceil(font.getDescent()));
        label(band.values.upper, band.across.lower + 1 + std::round(font.getAscent()));

        if ((band.position > 0 && !bands.superposed) || ruler.vertical) {
            g.setColour(colours.background.brighter(0.4f));
            ruler.fill(g, ruler.wholeLength(), {band.across.upper - 1, band.across.upper});
            g.setColour(colours.background.darker(0.4f));
            ruler.fill(g, ruler.wholeLength(), {band.across.upper, band.across.upper + 1});
        }
        g.setColour(faintContrast(colours.background));
        if (hasZeroInside(band.values)) ruler.lineAlong(g, band.scale().toPixel(0));
    }
};

}

std::unique_ptr<WexaEditor> createMultiwaveEditor(const ViewBinding& binding)
{
    return std::make_unique<MultiwaveEditor>(binding);
}
