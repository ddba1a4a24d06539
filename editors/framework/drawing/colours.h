// Turning values into colours, opacities and sizes, and the colours that views derive from their own.
#pragma once

#include "editors/framework/drawing/axes.h"
#include "editors/framework/editor/settings.h"

/** A translucent shade that shows on a background: by 0.4 for zero lines, by 0.1 for the stripes of bands. */
juce::Colour faintContrast(juce::Colour background, float amount = 0.4f);

/** Where a value lies in a range, from 0 to 1 and no further. NaN gives 0. */
inline double shareOf(double value, ValueRange range)
{
    const double share = (value - range.lower) / oneIfZero(range.extent());
    return share > 0 ? std::min(share, 1.0) : 0;
}

/** Takes a value from one range to another, for example that of opacities, hues or sizes. */
inline double remap(double value, ValueRange from, ValueRange to)
{
    return to.lower + shareOf(value, from) * to.extent();
}

enum class ColourMode
{
    rainbow,
    foreground,
    pattern,
    foreshades,
    gradient
};

std::optional<ColourMode> findColourMode(const juce::String& name);
const char* getName(ColourMode);

class WexaEditor;

/** The colour of one of a view's columns. Most modes give it by its place among them, as a share from 0 to 1. */
juce::Colour getColumnColour(const WexaEditor&, ColourMode, int column, float share);

/** Colours for a range of values, made once and then looked up, for writing the pixels of an image. */
class ColourTable
{
public:
    /** `colourOf(share)` is asked for `size` shares from 0 to 1. */
    template <typename ColourOf>
    ColourTable(ValueRange values, int size, ColourOf colourOf) : range(values), last(std::max(size - 1, 1))
    {
        for (int i = 0; i <= last; ++i) pixels.push_back(colourOf(float(i) / float(last)).getPixelARGB());
    }

    juce::PixelARGB operator()(double value) const
    {
        return pixels[size_t(shareOf(value, range) * last + 0.5)];
    }

    /** The values from the first colour to the last. Values beyond them get the colour of the nearer end. */
    ValueRange getSpan() const { return between(range.lower, range.lower + oneIfZero(range.extent())); }

private:
    ValueRange range;
    int last;
    std::vector<juce::PixelARGB> pixels;
};
