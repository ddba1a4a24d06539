// Finding the cell of each pixel, and writing colours into an image. Pixels are kept as JUCE's images keep
// them, with the colour already multiplied by its alpha.

#include "editors/views/image/cells.h"

#include <ranges>

CellsOfPixels findCells(int numPixels, FrameRange cells, const std::function<int(int)>& edgeOf)
{
    CellsOfPixels found(size_t(numPixels), -1);
    if (cells.count < 1) return found;
    int cell = cells.first;
    for (int pixel = std::max(edgeOf(cell), 0); pixel < numPixels; ++pixel) {
        if (edgeOf(cell + 1) <= pixel) {
            const auto later = std::views::iota(cell, cells.end());
            const auto endsBefore = [&](int candidate) { return edgeOf(candidate + 1) <= pixel; };
            cell += int(std::ranges::partition_point(later, endsBefore) - later.begin());
        }
        if (cell == cells.end()) break;
        found[size_t(pixel)] = cell;
    }
    return found;
}

CellImage::CellImage(Axes area) : axes(area), image(juce::Image::ARGB, axes.width(), axes.height(), true)
{
    bitmap.emplace(image, juce::Image::BitmapData::writeOnly);
}

void CellImage::setLine(int along, std::span<const juce::PixelARGB> colours)
{
    juce::uint8* pixel =
        axes.vertical ? bitmap->getPixelPointer(axes.breadth - 1, along) : bitmap->getPixelPointer(along, 0);
    const int step = axes.vertical ? -bitmap->pixelStride : bitmap->lineStride;
    for (size_t across = 0; across < colours.size(); ++across)
        *reinterpret_cast<juce::PixelARGB*>(pixel + std::ptrdiff_t(across) * step) = colours[across];
}

void CellImage::drawInto(juce::Graphics& g)
{
    bitmap.reset();
    g.setOpacity(1);
    g.drawImageAt(image, 0, 0);
}
