// What the host keeps of a box that draws.
#pragma once

#include "internal.h"
#include "pixels.h"

#include <max/ui.h>

struct Layer
{
    jgraphics picture;
    bool valid = false; // not invalidated since it was started
    bool ended = false;
};

/** A box in one view of its patcher. */
struct Appearance
{
    jgraphics picture; // as it was painted last
    std::map<t_symbol*, Layer> layers;
};

/** Only the main thread may use this, except that any thread may ask for a redraw and mark a layer as
    invalid. */
struct Canvas
{
    explicit Canvas(t_object* box);
    ~Canvas();
    Canvas(const Canvas&) = delete;

    void* const redraw;                // a queue element
    bool ready = false;                // between jbox_ready and jbox_free
    std::atomic<bool> painted = false; // the box was painted before, and so counts as being on the screen

    std::mutex layersLock; // guards the maps and the layers' flags
    std::map<t_object*, Appearance> inViews;

    int32_t presentation = 0;
    long cursor = JMOUSE_CURSOR_ARROW;
    bool wantsDragDeltas = false;
    t_pt mouse = {0, 0};
};

namespace host {

/** NULL when the object is no box that draws. */
Canvas* canvasOf(const void* box);
/** The view of the box's patcher that is in front. */
t_object* viewOf(t_object* box);
/** The box's latest picture in a view. */
jgraphics& pictureOf(Canvas& canvas, t_object* view);

/** A method that only the host calls, with its real signature; NULL when the class has none. */
template <typename Function>
Function privateMethod(const t_class* c, const char* name)
{
    const auto found = c->methods.find(gensym(name));
    return found == c->methods.end() ? nullptr : asFunction<Function>(found->second.function);
}

}
