// Drawing into a box: images on the caller's memory, and a small graphics context. Main thread only.
//
// A context counts in the box's own units, from its top left corner; the view's zoom turns them into pixels.
// `max/max.h` doesn't include this file: only boxes that draw need it.
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct jgraphics t_jgraphics;
typedef struct jsurface t_jsurface;

/** Each from 0 to 1. */
typedef struct jrgba
{
    double red, green, blue, alpha;
} t_jrgba;

typedef enum
{
    JGRAPHICS_FORMAT_ARGB32 // a pixel is one 32-bit word, alpha in its top byte, the colours multiplied by it
} t_jgraphics_format;

/** An image on memory that stays the caller's and must outlive it: nothing is copied, so it shows what is
    written there later. `stride` is the distance of two rows in bytes. `freefun` (may be NULL) is called with
    `freearg` when the surface is destroyed. NULL when there are no pixels. */
t_jsurface* jgraphics_image_surface_create_for_data(unsigned char* data, t_jgraphics_format format, int width,
                                                    int height, int stride, method freefun, void* freearg);
/** NULL is allowed. */
void jgraphics_surface_destroy(t_jsurface* surface);

/** Draws the whole image at the origin, pixel for pixel whatever the zoom is. */
void jgraphics_image_surface_draw_fast(t_jgraphics* g, t_jsurface* surface);
/** Draws a part of the image, in its pixels, into a rectangle in the context's units. */
void jgraphics_image_surface_draw(t_jgraphics* g, t_jsurface* surface, t_rect source, t_rect destination);

/** Moves the origin. */
void jgraphics_translate(t_jgraphics* g, double x, double y);
void jgraphics_set_source_jrgba(t_jgraphics* g, const t_jrgba* colour);
/** Adds a rectangle to the path. Filling and stroking empty the path; a stroke is one unit wide, and half of
    it lies outside. */
void jgraphics_rectangle(t_jgraphics* g, double x, double y, double width, double height);
void jgraphics_fill(t_jgraphics* g);
void jgraphics_stroke(t_jgraphics* g);

#ifdef __cplusplus
}
#endif
