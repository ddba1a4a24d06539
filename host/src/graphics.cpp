// The graphics context: rectangles and images, laid over what is there.
//
// Pixels hold their colours multiplied by their alpha, so laying one over another is one multiplication and
// one sum. Every position is clipped to the picture as a double, before it becomes an index.

#include <algorithm>
#include <cmath>

#include "pixels.h"

namespace {

// Draws filled and outlined rectangles and images into pixel memory that the context owns.
// Rectangles are converted to pixels when they are added to the path, so a later translation
// doesn't move them; filling or stroking paints them in the colour set at that time and empties
// the path. Shapes and images are both clipped by `Stretch` and end in `layOver`, pixel by pixel.
// This limit keeps either side of a picture small enough for `int`.
constexpr double largestSide = 16384; // pixels

/** The value, kept between 0 and the limit; 0 for NaN. */
double within(double value, double limit)
{
    // NaN fails the comparison and so gives 0; `std::min` alone would let it through.
    return value > 0 ? std::min(value, limit) : 0;
}

int pixelsOf(double units, double zoom)
{
    return int(within(units * zoom, largestSide));
}

/** All four parts of a pixel times factor / 255, two at a time. */
uint32_t scaled(uint32_t pixel, uint32_t factor)
{
    const auto pair = [factor](uint32_t parts) {
        // Each part has 16 bits to itself, and 255 * 255 + 128 = 65153 still fits, so nothing
        // carries into its neighbour.
        const uint32_t product = (parts & 0xff00ff) * factor + 0x800080;
        // Divides by 255 with rounding: for 200 * 128, 25728 + 100 = 25828, and shifted by 8 that
        // is 100.
        return ((product + ((product >> 8) & 0xff00ff)) >> 8) & 0xff00ff;
    };
    return pair(pixel) | pair(pixel >> 8) << 8;
}

void layOver(uint32_t& below, uint32_t above)
{
    const uint32_t alpha = above >> 24;
    if (alpha == 255)
        below = above;
    else if (alpha)
        below = above + scaled(below, 255 - alpha);
}

uint32_t pixelOf(const t_jrgba& colour, double coverage)
{
    // For full red with alpha 0.5 on a half covered pixel, alpha is 0.25; the alpha and red parts
    // both become 64, the others 0.
    const double alpha = within(colour.alpha, 1) * coverage;
    const auto part = [alpha](double value) { return uint32_t(std::lround(within(value, 1) * alpha * 255)); };
    return part(1) << 24 | part(colour.red) << 16 | part(colour.green) << 8 | part(colour.blue);
}

/** A stretch along one axis of the picture, and the pixels that it touches. */
struct Stretch
{
    // A stretch from 2.25 to 4.5 touches pixels 2 to 4, with coverage 0.75, 1 and 0.5. `end` is
    // exclusive.
    double from, to;

    // `to` is never less than `from`, so a negative length gives an empty stretch.
    Stretch(double start, double length, int limit)
        : from(within(start, limit)), to(std::max(from, within(start + length, limit)))
    {}
    int first() const { return int(from); }
    int end() const { return int(std::ceil(to)); }
    double coverage(int pixel) const
    {
        return std::min<double>(to, pixel + 1) - std::max<double>(from, pixel);
    }
};

void fillArea(jgraphics& g, const t_rect& area)
{
    const Stretch columns(area.x, area.width, g.width), rows(area.y, area.height, g.height);
    const jsurface target = g.surface();
    // The two coverages are multiplied: a corner pixel covered by half along both axes gets a
    // quarter of the alpha.
    for (int y = rows.first(); y < rows.end(); y++)
        for (int x = columns.first(); x < columns.end(); x++)
            layOver(target.row(y)[x], pixelOf(g.colour, rows.coverage(y) * columns.coverage(x)));
}

t_rect inPixels(const jgraphics& g, const t_rect& r)
{
    return {(r.x + g.originX) * g.zoom, (r.y + g.originY) * g.zoom, r.width * g.zoom, r.height * g.zoom};
}

/** For each pixel of a stretch of the picture, the image's pixel under its middle; -1 where there is none. */
std::vector<int> nearestPixels(const Stretch& stretch, double start, double length, double sourceStart,
                               double sourceLength, int sourceLimit)
{
    std::vector<int> sources;
    for (int pixel = stretch.first(); pixel < stretch.end(); pixel++) {
        // Four pixels from 10 on, showing two source pixels, have parts 0.125, 0.375, 0.625 and
        // 0.875, and so take source pixels 0, 0, 1, 1.
        const double part = (pixel + 0.5 - start) / length;
        const double source = sourceStart + part * sourceLength;
        // Tested before the conversion, because `int` would turn -0.5 into 0. A length of 0 gives
        // NaN or infinity, which fails too.
        sources.push_back(part >= 0 && part < 1 && source >= 0 && source < sourceLimit ? int(source) : -1);
    }
    return sources;
}

}

void jgraphics::reset(double unitsWide, double unitsHigh, double zoomFactor, uint32_t pixel)
{
    // Kept aside while everything else returns to its defaults, so that `assign` can reuse the
    // allocation.
    std::vector<uint32_t> memory = std::move(pixels);
    *this = {};
    zoom = zoomFactor;
    width = pixelsOf(unitsWide, zoom);
    height = pixelsOf(unitsHigh, zoom);
    pixels = std::move(memory);
    pixels.assign(size_t(width) * size_t(height), pixel);
}

bool jgraphics::hasSize(double unitsWide, double unitsHigh, double zoomFactor) const
{
    return zoom == zoomFactor && width == pixelsOf(unitsWide, zoom) && height == pixelsOf(unitsHigh, zoom);
}

jsurface jgraphics::surface()
{
    // A view without a free function: the context keeps the pixels, and the pointer holds until
    // they are reallocated.
    return {reinterpret_cast<unsigned char*>(pixels.data()), width, height, width * int(sizeof(uint32_t))};
}

t_jsurface* jgraphics_image_surface_create_for_data(unsigned char* data, t_jgraphics_format, int width,
                                                    int height, int stride, method freefun, void* freearg)
{
    // The stride is in bytes: a width of 3 needs at least 12. On failure the free function isn't
    // called, so the data stays with the caller.
    if (!data || width < 1 || height < 1 || stride / int(sizeof(uint32_t)) < width) return nullptr;
    return new jsurface{data, width, height, stride, freefun, freearg};
}

void jgraphics_surface_destroy(t_jsurface* surface)
{
    if (surface && surface->freeFunction) surface->freeFunction(surface->freeArgument);
    delete surface;
}

void jgraphics_image_surface_draw_fast(t_jgraphics* g, t_jsurface* surface)
{
    if (!g || !surface) return;
    // Whole pixels, so that image pixels are copied one to one. The zoom moves the image but
    // doesn't scale it.
    const double left = std::round(g->originX * g->zoom), top = std::round(g->originY * g->zoom);
    const Stretch columns(left, surface->width, g->width), rows(top, surface->height, g->height);
    const int count = columns.end() - columns.first();
    const jsurface target = g->surface();
    // An image wholly beside the picture has a count of 0, and no row pointer is formed.
    for (int y = rows.first(); count > 0 && y < rows.end(); y++) {
        // Skips what is clipped: with `left` at -5, the first column drawn is the image's column
        // 5.
        const uint32_t* above = surface->row(y - int(top)) + (columns.first() - int(left));
        uint32_t* below = target.row(y) + columns.first();
        for (int x = 0; x < count; x++) layOver(below[x], above[x]);
    }
}

void jgraphics_image_surface_draw(t_jgraphics* g, t_jsurface* surface, t_rect source, t_rect destination)
{
    if (!g || !surface) return;
    const t_rect area = inPixels(*g, destination);
    const Stretch columns(area.x, area.width, g->width), rows(area.y, area.height, g->height);
    // The columns are the same for each row, so they are worked out once.
    const auto xs = nearestPixels(columns, area.x, area.width, source.x, source.width, surface->width);
    const auto ys = nearestPixels(rows, area.y, area.height, source.y, source.height, surface->height);
    const jsurface target = g->surface();
    for (size_t y = 0; y < ys.size(); y++) {
        if (ys[y] < 0) continue;
        const uint32_t* above = surface->row(ys[y]);
        uint32_t* below = target.row(rows.first() + int(y)) + columns.first();
        for (size_t x = 0; x < xs.size(); x++)
            if (xs[x] >= 0) layOver(below[x], above[xs[x]]);
    }
}

void jgraphics_translate(t_jgraphics* g, double x, double y)
{
    g->originX += x;
    g->originY += y;
}

void jgraphics_set_source_jrgba(t_jgraphics* g, const t_jrgba* colour)
{
    g->colour = *colour;
}

void jgraphics_rectangle(t_jgraphics* g, double x, double y, double width, double height)
{
    g->path.push_back(inPixels(*g, {x, y, width, height}));
}

void jgraphics_fill(t_jgraphics* g)
{
    // Each rectangle is laid over separately, so a translucent colour counts twice where two
    // overlap.
    for (const t_rect& r : g->path) fillArea(*g, r);
    g->path.clear();
}

void jgraphics_stroke(t_jgraphics* g)
{
    // The line is one unit wide and centred on the edge.
    const double line = g->zoom, half = line / 2;
    for (const t_rect& r : g->path) {
        for (const double y : {r.y, r.y + r.height})
            fillArea(*g, {r.x - half, y - half, r.width + line, line});
        // The horizontal sides already cover the corners; painting them twice would show in a
        // translucent colour. At zoom 2, a side from y = 10 to 30 is drawn from 11 to 29.
        for (const double x : {r.x, r.x + r.width})
            fillArea(*g, {x - half, r.y + half, line, r.height - line});
    }
    g->path.clear();
}
