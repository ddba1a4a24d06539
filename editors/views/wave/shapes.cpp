// Nearly everything here ends as rectangles one pixel long, which JUCE fills forty times faster than it draws
// a line. A curve is first turned into its *outline*: the pixels across that it covers in each column. Only
// samples that lie several pixels apart are joined by real lines.

#include "editors/views/wave/shapes.h"

namespace {

constexpr const char* shapeNames[] = {"lines",    "points", "steps",    "zerosteps",
                                      "envelope", "peaks",  "zeropeaks"};

constexpr double densestSmoothLines = 0.2; // frames a pixel, as are the next
constexpr double sparsestMeans = 10;
constexpr int fewestSwings = 5; // columns of the whole track that must cross zero for means to be of use

double getDensestSamples(const WaveStyle& style)
{
    constexpr double roundingError = 1e-9;
    const double densest = style.shape == WaveShape::lines      ? style.densestLines
                           : style.shape == WaveShape::envelope ? 2
                                                                : 1.5;
    return densest + roundingError;
}

/** Widens the pixels that a thin line covers to those that a pen of this thickness covers. */
PixelRange thickened(PixelRange pixels, int pen)
{
    return {pixels.lower - (pen - 1) / 2, pixels.upper + 1 + pen / 2};
}

/** Quicker than std::round, which is a call. */
double nearestPixel(double place)
{
    return std::floor(place + 0.5);
}

/** Soft ends make a flat curve smooth. A tall column is better off with sharp ones. */
PixelRange sharpenedIfTall(PixelRange rows)
{
    constexpr double tall = 3;
    return rows.extent() < tall ? rows : PixelRange{nearestPixel(rows.lower), nearestPixel(rows.upper)};
}

/** For each pixel along, what is covered across. */
using Outline = std::vector<std::optional<PixelRange>>;

void addToOutline(Outline& outline, AxisPoint from, AxisPoint to)
{
    const double slope = (to.across - from.across) / oneIfZero(to.along - from.along);
    const int last = std::min(saturatedInt(std::ceil(to.along)), int(outline.size())) - 1;
    for (int pixel = std::max(saturatedInt(from.along), 0); pixel <= last; ++pixel) {
        const auto acrossAt = [&](double along) {
            return from.across + slope * (std::clamp(along, from.along, to.along) - from.along);
        };
        const PixelRange covered = between(acrossAt(pixel), acrossAt(pixel + 1));
        std::optional<PixelRange>& column = outline[size_t(pixel)];
        column = column ? column->joined(covered) : covered;
    }
}

}

/** The drawing of one channel. */
class WavePainter::Channel
{
public:
    Channel(const WavePainter& painter, juce::Graphics& graphics, const WaveChannel& drawn)
        : p(painter), g(graphics), channel(drawn), thickness(painter.style.thickness)
    {}

    void drawLines() const
    {
        if (!p.columns) return joinSamples();
        stroke(outlineOfColumns([](const Envelope& e) { return std::optional(e.range()); }), thickness);
        if (p.style.showMeans && p.framesPerPixel > sparsestMeans && swingsAroundZero()) drawMeans();
    }

    void drawEnvelope() const
    {
        const Outline outline = p.columns ? outlineOfTops() : outlineOfSamples();
        g.setColour(channel.fill);
        for (int pixel = 0; pixel < p.axes.length; ++pixel)
            if (const auto& column = outline[size_t(pixel)])
                p.axes.lineAcross(g, pixel, {column->lower, channel.band.upper});
        g.setColour(channel.colour);
        if (!p.columns) return joinSamples();
        stroke(outline, thickness);
        if (const int start = p.columns->firstPixel();
            start >= 0 && start < p.axes.length && outline[size_t(start)])
            p.axes.lineAcross(g, start, {outline[size_t(start)]->upper, channel.band.upper});
    }

    void drawPoints() const
    {
        const auto dash = [&](PixelRange along, double value) {
            const double across = std::trunc(acrossOf(value));
            p.axes.fill(g, along, thickened({across, across}, thickness));
        };
        forEachColumn([&](int pixel, const Envelope& e) {
            dash({double(pixel), pixel + 1.0}, e.max);
            if (std::trunc(acrossOf(e.min)) != std::trunc(acrossOf(e.max)))
                dash({double(pixel), pixel + 1.0}, e.min);
        });
        forEachSample([&](int frame, double sample) { dash({pixelOf(frame), pixelOf(frame + 1)}, sample); });
    }

    /** Bars stand on the zero line or on the floor, and are as long as their frame or one pixel. */
    void drawBars(bool fromZero, bool wide) const
    {
        const double base = fromZero ? std::trunc(channel.value.toPixel(0)) : channel.band.upper;
        const auto bar = [&](double from, double to, double value) {
            const double tip = std::trunc(channel.value.toPixel(value));
            p.axes.fill(g, {from, to}, fromZero ? between(tip, base) : PixelRange{tip, base});
        };
        forEachColumn([&](int pixel, const Envelope& e) {
            bar(pixel, pixel + 1, fromZero && std::abs(e.min) > std::abs(e.max) ? e.min : e.max);
        });
        forEachSample([&](int frame, double sample) {
            bar(pixelOf(frame), wide && p.framesPerPixel < 1 ? pixelOf(frame + 1) : pixelOf(frame) + 1,
                sample);
        });
    }

private:
    double pixelOf(int frame) const { return nearestPixel(p.frameScale.toPixel(frame)); }

    /** A line at the lowest value would lie just outside the band. It is drawn just inside. */
    double acrossOf(double value) const
    {
        const double across = channel.value.toPixel(value), floor = channel.band.upper;
        return across < floor + 0.5 ? std::min(across, floor - 1) : across;
    }

    /** Visits the finite samples in and next to the view, unless there are columns. */
    template <typename Visit>
    void forEachSample(Visit visit) const
    {
        if (p.columns) return;
        const int first = std::max(saturatedInt(p.frameScale.toValue(0)) - 1, 0);
        const int last =
            std::min(saturatedInt(p.frameScale.toValue(p.axes.length)) + 1, p.frames.numFrames - 1);
        for (int frame = first; frame <= last; ++frame)
            if (const float sample = p.frames.value(frame, channel.index); std::isfinite(sample))
                visit(frame, sample);
    }

    template <typename Visit>
    void forEachSegment(Visit visit) const
    {
        int previousFrame = -2;
        AxisPoint previous;
        forEachSample([&](int frame, double sample) {
            const AxisPoint point{p.frameScale.toPixel(frame), acrossOf(sample)};
            if (frame == previousFrame + 1) visit(previous, point);
            previousFrame = frame;
            previous = point;
        });
    }

    /** Visits the columns that have finite samples, if there are columns. */
    template <typename Visit>
    void forEachColumn(Visit visit) const
    {
        if (!p.columns) return;
        for (int pixel = p.columns->firstPixel(); pixel < p.columns->endPixel(); ++pixel)
            if (const Envelope& e = p.columns->at(pixel, channel.index); !e.isEmpty()) visit(pixel, e);
    }

    Outline outlineOfSamples() const
    {
        Outline outline(size_t(p.axes.length));
        forEachSegment([&](AxisPoint from, AxisPoint to) { addToOutline(outline, from, to); });
        return outline;
    }

    /** Each column takes in the one before it, so that the curve has no gaps. */
    template <typename GetValues>
    Outline outlineOfColumns(GetValues getValues) const
    {
        Outline outline(size_t(p.axes.length));
        std::optional<PixelRange> previous;
        forEachColumn([&](int pixel, const Envelope& e) {
            const std::optional<ValueRange> values = getValues(e);
            if (!values) return;
            const PixelRange own = between(acrossOf(values->lower), acrossOf(values->upper));
            if (pixel >= 0) outline[size_t(pixel)] = sharpenedIfTall(own.joined(previous.value_or(own)));
            previous = own;
        });
        return outline;
    }

    Outline outlineOfTops() const
    {
        return outlineOfColumns([](const Envelope& e) { return std::optional(ValueRange{e.max, e.max}); });
    }

    /** Fills an outline. Neighbouring columns that cover the same rows are filled as one rectangle. */
    void stroke(const Outline& outline, int pen) const
    {
        for (size_t first = 0, end = 1; first < outline.size(); first = end++) {
            while (end < outline.size() && outline[end] == outline[first]) ++end;
            if (outline[first])
                p.axes.fill(g, thickened({double(first), double(end - 1)}, pen),
                            thickened(*outline[first], pen));
        }
    }

    void joinSamples() const
    {
        if (p.framesPerPixel > densestSmoothLines) return stroke(outlineOfSamples(), thickness);
        const AxisPoint toMiddleOfRow{0, 0.5};
        forEachSegment([&](AxisPoint from, AxisPoint to) {
            p.axes.line(g, from + toMiddleOfRow, to + toMiddleOfRow, float(thickness));
            const double radius = thickness / 2.0, across = from.across + 0.5;
            if (thickness > 1)
                g.fillEllipse(p.axes.rectangle({from.along - radius, from.along + radius},
                                               {across - radius, across + radius}));
        });
    }

    bool swingsAroundZero() const
    {
        if (!p.cache.getEnvelopeAt(channel.index, p.frames.all()).straddlesZero()) return false;
        const int step = saturatedInt(std::max(p.framesPerPixel, double(p.frames.numFrames) / p.axes.length));
        int swings = 0;
        for (int first = 0, end; first < p.frames.numFrames && swings < fewestSwings; first = end) {
            end = p.cache.getNearestCut(first + std::min(step, p.frames.numFrames - first), step);
            swings += p.cache.getEnvelopeAt(channel.index, {first, end - first}).straddlesZero();
        }
        return swings == fewestSwings;
    }

    void drawMeans() const
    {
        int balance = 0; // of columns that cross zero against those that don't; a vertical view goes by it
        g.setColour(channel.colour.contrasting(0.3f));
        const Outline means = outlineOfColumns([&](const Envelope& e) -> std::optional<ValueRange> {
            balance += e.straddlesZero() ? 1 : -1;
            const double above = e.positiveRms(), below = e.negativeRms();
            if (above == below || (p.axes.vertical && !(e.straddlesZero() && balance > 0)))
                return std::nullopt;
            return ValueRange{e.range().clamp(below == 0 ? above : below),
                              e.range().clamp(above == 0 ? below : above)};
        });
        stroke(means, 1);
    }

    const WavePainter& p;
    juce::Graphics& g;
    const WaveChannel& channel;
    const int thickness;
};

std::optional<WaveShape> findWaveShape(const juce::String& name)
{
    const auto found = std::ranges::find_if(shapeNames, [&](const char* known) { return name == known; });
    return found == std::end(shapeNames) ? std::nullopt : std::optional(WaveShape(found - shapeNames));
}

const char* getWaveShapeName(WaveShape shape)
{
    return shapeNames[int(shape)];
}

WavePainter::WavePainter(Axes area, Scale scale, const FrameData& samples, const EnvelopeCache& envelopes,
                         WaveStyle look, std::optional<int> onlyChannel)
    : axes(area), frameScale(scale), framesPerPixel(1 / scale.pixelsPerUnit), frames(samples),
      cache(envelopes), style(look)
{
    if (canDraw(onlyChannel.value_or(0)) && framesPerPixel > getDensestSamples(style))
        columns.emplace(cache, frames, frameScale, axes.length, onlyChannel);
}

bool WavePainter::canDraw(int channel) const
{
    const bool hasSamples =
        frames.values && frames.numFrames > 0 && 0 <= channel && channel < frames.stride();
    return hasSamples && axes.length > 0 && std::isnormal(framesPerPixel) && framesPerPixel > 0;
}

void WavePainter::draw(juce::Graphics& g, const WaveChannel& drawn) const
{
    if (!canDraw(drawn.index)) return;
    const Channel channel(*this, g, drawn);
    g.setColour(drawn.colour);
    switch (style.shape) {
    case WaveShape::lines: return channel.drawLines();
    case WaveShape::points: return channel.drawPoints();
    case WaveShape::envelope: return channel.drawEnvelope();
    case WaveShape::steps: return channel.drawBars(false, true);
    case WaveShape::zerosteps: return channel.drawBars(true, true);
    case WaveShape::peaks: return channel.drawBars(false, false);
    case WaveShape::zeropeaks: return channel.drawBars(true, false);
    }
}
