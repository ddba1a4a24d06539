// Images and graphics contexts, as the files about drawing share them.
#pragma once

#include <cstdint>
#include <vector>

#include <max/graphics.h>

/** A view of pixels that somebody else owns. */
struct jsurface
{
    unsigned char* data = nullptr;
    int width = 0, height = 0, stride = 0;
    method freeFunction = nullptr;
    void* freeArgument = nullptr;

    uint32_t* row(int y) const { return reinterpret_cast<uint32_t*>(data + ptrdiff_t(y) * stride); }
};

/** A context with the pixels that it draws into. */
struct jgraphics
{
    std::vector<uint32_t> pixels;
    int width = 0, height = 0;
    double zoom = 1;
    double originX = 0, originY = 0;
    t_jrgba colour = {0, 0, 0, 1};
    std::vector<t_rect> path; // in pixels

    /** Starts anew, with every pixel the same. The size is in units. */
    void reset(double unitsWide, double unitsHigh, double zoomFactor, uint32_t pixel);
    bool hasSize(double unitsWide, double unitsHigh, double zoomFactor) const;
    jsurface surface();
};
