// Drawing the lines of a sonogram. Each value is read once at the most. Single frames are read only where a
// pixel shows them; means are summed frame by frame, in the order of memory.

#include "editors/views/image/sonogramCells.h"

#include "editors/views/image/cells.h"

namespace {

constexpr double sparsestMeans = 10; // frames a pixel

using Line = std::vector<juce::PixelARGB>;

/** The mean of each bin over several frames. Values beyond the range of the colours count as its ends,
    because silence in decibels is -inf, which has no mean. NaN doesn't count. */
class BinMeans
{
public:
    BinMeans(int bins, ValueRange colours)
        : sums(size_t(bins)), counts(size_t(bins)), lower(float(colours.lower)), upper(float(colours.upper))
    {}

    void clear()
    {
        std::ranges::fill(sums, 0.0f);
        std::ranges::fill(counts, 0.0f);
    }

    void add(const float* values)
    {
        constexpr size_t block = 8;
        size_t i = 0;
        for (; i + block <= sums.size(); i += block) addBins<block>(i, values);
        for (; i < sums.size(); ++i) addBins<1>(i, values);
    }

    /** The means, with NaN for a bin without any number. Works only once before the next `clear`, since it
        divides the sums in place. */
    const float* get()
    {
        for (size_t i = 0; i < sums.size(); ++i) sums[i] /= counts[i];
        return sums.data();
    }

private:
    /** With a constant `count`, the compiler can use vector instructions. */
    template <size_t count>
    void addBins(size_t first, const float* __restrict values)
    {
        float* __restrict sum = &sums[first];
        float* __restrict numbers = &counts[first];
        for (size_t k = 0; k < count; ++k) {
            const float value = values[first + k], raised = value > lower ? value : lower;
            const bool isNumber = value == value;
            sum[k] += isNumber ? (raised < upper ? raised : upper) : 0.0f;
            numbers[k] += isNumber ? 1.0f : 0.0f;
        }
    }

    std::vector<float> sums, counts;
    float lower, upper;
};

class Sonogram
{
public:
    Sonogram(const FrameData& shown, const Plot& where, const ColourTable& table)
        : frames(shown), plot(where), colourOf(table), image(plot.axes),
          line(size_t(plot.axes.breadth), transparent)
    {
        // The first bin is at the bottom, or on the right.
        const double perBin = std::abs(plot.value.pixelsPerUnit);
        bins = findCells(plot.axes.breadth, {0, frames.stride()},
                         [&](int bin) { return saturatedInt((bin - plot.value.origin) * perBin + 0.5); });
        if (!plot.axes.vertical) std::ranges::reverse(bins);
    }

    void drawSampled(Scale scale)
    {
        const int first = std::max(saturatedInt(scale.toValue(0)) - 1, 0);
        const int last = std::min(saturatedInt(scale.toValue(plot.axes.length)) + 1, frames.numFrames - 1);
        const auto edgeOf = [&](int frame) { return saturatedInt(scale.toPixel(frame) + 0.5); };
        const double framesPerPixel = double(last - first + 1) / plot.axes.length;
        if (framesPerPixel < sparsestMeans) return drawFrames({first, last - first + 1}, edgeOf);
        drawMeans({std::max(edgeOf(first), 0), std::min(edgeOf(last), plot.axes.length - 1)}, scale,
                  int(framesPerPixel));
    }

    /** A frame lasts until the next. */
    void drawTagged()
    {
        const ValueRange shown = plot.shownDomain();
        const int last = std::min(frames.firstAfter(shown.upper), frames.numFrames - 1);
        const int first = std::clamp(frames.firstAtOrAfter(shown.lower) - 1, 0, last);
        const double end = frames.time(last) + getLastDuration(frames, shown.extent());
        drawFrames({first, last - first + 1}, [&](int frame) {
            return saturatedInt(plot.domain.toPixel(frame <= last ? frames.time(frame) : end));
        });
    }

    void finish(juce::Graphics& g) { image.drawInto(g); }

private:
    static inline const juce::PixelARGB transparent{0, 0, 0, 0};

    void colourLine(const float* values)
    {
        for (size_t across = 0; across < bins.size(); ++across) {
            if (bins[across] < 0) continue;
            const bool isSameBin = across > 0 && bins[across] == bins[across - 1];
            line[across] = isSameBin ? line[across - 1] : colourOf(values[bins[across]]);
        }
    }

    void drawFrames(FrameRange range, const std::function<int(int)>& edgeOf)
    {
        const CellsOfPixels cells = findCells(plot.axes.length, range, edgeOf);
        for (size_t along = 0; along < cells.size(); ++along) {
            if (cells[along] < 0) continue;
            if (along == 0 || cells[along] != cells[along - 1]) colourLine(frames.frame(cells[along]));
            image.setLine(int(along), line);
        }
    }

    /** Lines of means are two pixels long, so each lies over the second half of the one before. */
    void drawMeans(Interval<int> pixels, Scale scale, int framesInMean)
    {
        BinMeans means(frames.stride(), colourOf.getSpan());
        Line below(line.size(), transparent);
        for (int along = pixels.lower; along <= pixels.upper; ++along) {
            const FrameRange range =
                frames.clip({std::max(saturatedInt(scale.toValue(along)), 0), framesInMean});
            means.clear();
            for (int frame = range.first; frame < range.end(); ++frame) means.add(frames.frame(frame));
            colourLine(means.get());
            for (size_t across = 0; across < line.size(); ++across) below[across].blend(line[across]);
            image.setLine(along, below);
            below = line;
        }
        if (pixels.lower <= pixels.upper && pixels.upper + 1 < plot.axes.length)
            image.setLine(pixels.upper + 1, below);
    }

    const FrameData& frames;
    const Plot& plot;
    const ColourTable& colourOf;
    CellImage image;
    CellsOfPixels bins; // of each pixel across
    Line line;
};

}

double getLastDuration(const FrameData& frames, double shownTime)
{
    const int last = frames.numFrames - 1;
    return last > 0 ? (frames.time(last) - frames.time(0)) / last : shownTime / 10;
}

void drawSonogramCells(juce::Graphics& g, const FrameData& frames, const Plot& plot, Scale frameScale,
                       const ColourTable& colours)
{
    if (!frames.values || frames.numFrames < 1) return;
    Sonogram sonogram(frames, plot, colours);
    if (frames.timeTags)
        sonogram.drawTagged();
    else
        sonogram.drawSampled(frameScale);
    sonogram.finish(g);
}
