// Images made of coloured cells, written straight into memory.
//
// The picture is what a rectangle for each cell would give, but its cost goes by pixels and not by cells:
// each pixel is asked which cell covers it, and looks the cell's colour up in a table.
#pragma once

#include "editors/framework/drawing/axes.h"

#include <functional>
#include <span>

/** For each pixel of a row, the cell that covers it, or -1. */
using CellsOfPixels = std::vector<int>;

/** A cell reaches from its own edge to that of the next. Edges are pixels, and never fall. */
CellsOfPixels findCells(int numPixels, FrameRange cells, const std::function<int(int)>& edgeOf);

/** An image that is written line by line across the domain, in either orientation. It starts transparent. */
class CellImage
{
public:
    /** The axes must not be empty. */
    explicit CellImage(Axes);

    /** The colours are counted across. */
    void setLine(int along, std::span<const juce::PixelARGB>);
    void drawInto(juce::Graphics&);

private:
    const Axes axes;
    juce::Image image;
    std::optional<juce::Image::BitmapData> bitmap;
};
