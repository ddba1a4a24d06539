// Boxes that draw: their classes, their life, their rectangles and their layers.
//
// A box has a picture and a set of layers for each view of its patcher that has painted it.

#include "canvas.h"
#include "patchers.h"
#include "screen.h"

using host::canvasOf;

namespace {

t_max_err getPresentation(t_object* box, void*, long* ac, t_atom** av)
{
    const Canvas* canvas = canvasOf(box);
    // Provides an atom when the caller brought none. A box without a canvas then answers 0 rather
    // than an error.
    const t_max_err err = atom_alloc(ac, av, nullptr);
    return err ? err : atom_setlong(*av, canvas && canvas->presentation);
}

t_max_err setPresentation(t_object* box, void*, long ac, t_atom* av)
{
    Canvas* canvas = canvasOf(box);
    if (!canvas || ac < 1) return MAX_ERR_GENERIC;
    canvas->presentation = atom_getlong(av) != 0;
    return MAX_ERR_NONE;
}

// The setter of every alias. `alias` is the attribute object, whose own "aliasof" attribute, put
// there by `class_attr_style_alias`, names the attribute that really receives the value.
t_max_err setAliased(t_object* box, void* alias, long ac, t_atom* av)
{
    return object_attr_setvalueof(box, object_attr_getsym(alias, gensym("aliasof")), ac, av);
}

void mark(t_class* c, const char* attribute, const char* flag)
{
    class_attr_addattr_parse(c, attribute, flag, gensym("long"), 0, "1");
}

// Goes through the attribute instead of writing the field, so that its setter takes part. The
// temporary atoms live until the call is over.
t_max_err setRect(t_object* box, const char* name, const t_rect& rect)
{
    return object_attr_setvalueof(box, gensym(name), 4, host::atomsOf(rect).data());
}

/** Calls `use` with the layer of that name, locked. */
template <typename Use>
t_max_err withLayer(t_object* box, t_object* view, t_symbol* name, Use use)
{
    Canvas* canvas = canvasOf(box);
    if (!canvas || !name) return MAX_ERR_INVALID_PTR;
    std::lock_guard guard(canvas->layersLock);
    // Indexing makes the view's entry and the layer when they don't exist yet, so `use` may meet a
    // fresh layer that nobody has drawn.
    use(canvas->inViews[view].layers[name]);
    return MAX_ERR_NONE;
}

}

// The qelem calls `host::paint` with the box; `jbox_redraw` sets it, so painting happens later,
// from the queue, and not inside the caller.
Canvas::Canvas(t_object* box) : redraw(qelem_new(box, asMethod(&host::paint))) {}

Canvas::~Canvas()
{
    qelem_free(redraw);
}

Canvas* host::canvasOf(const void* box)
{
    // `isLive` comes first because the pointer may belong to an object already freed, whose
    // `o_host` must not be read. The answer is also NULL for a live object that never went through
    // `jbox_new`.
    return isLive(box) ? static_cast<const t_object*>(box)->o_host->canvas.get() : nullptr;
}

t_object* host::viewOf(t_object* box)
{
    const Patcher* patcher = asPatcher(jbox_get_patcher(box));
    return patcher ? patcher->frontView : nullptr;
}

jgraphics& host::pictureOf(Canvas& canvas, t_object* view)
{
    // The lock covers finding or making the entry, not what the caller then draws into the
    // picture.
    std::lock_guard guard(canvas.layersLock);
    return canvas.inViews[view].picture;
}

void jbox_initclass(t_class* c, long)
{
    c->draws = true;
    host::addBoxAttributes(c);
    class_addattr(c, attribute_new("presentation", gensym("long"), 0, asMethod(&getPresentation),
                                   asMethod(&setPresentation)));
    // Both attributes must exist before they can be marked: "presentation" is added just above,
    // the rectangle before it.
    mark(c, "presentation_rect", "save");
    mark(c, "presentation", "save");
}

// Gives the box its canvas, without which most calls here do nothing or report an error. The
// presentation rectangle starts as a copy of the patching one.
t_max_err jbox_new(t_jbox* box, long, long, t_atom*)
{
    if (!host::isLive(box)) return MAX_ERR_INVALID_PTR;
    box->o_host->canvas = std::make_shared<Canvas>(box);
    box->b_presentation_rect = box->b_patching_rect;
    return MAX_ERR_NONE;
}

void jbox_ready(t_jbox* box)
{
    if (Canvas* canvas = canvasOf(box)) canvas->ready = true;
}

// Only ends readiness. The canvas stays with the box's host data, so later calls still find it
// while the box is live.
void jbox_free(t_jbox* box)
{
    if (Canvas* canvas = canvasOf(box)) canvas->ready = false;
}

t_max_err jbox_notify(t_jbox* box, t_symbol*, t_symbol* msg, void* sender, void* data)
{
    // Redraws only for a change of the box's own attributes, and only of those marked "paint";
    // `data` is the attribute that changed.
    if (msg == common_symbols_gettable()->s_attr_modified && sender == box &&
        object_attr_getlong(data, gensym("paint")))
        jbox_redraw(box);
    return MAX_ERR_NONE;
}

void class_dspinitjbox(t_class* c)
{
    class_dspinit(c);
}

void z_jbox_dsp_setup(t_jbox* box, long nsignals)
{
    z_dsp_setup(box, nsignals);
}

void z_jbox_dsp_free(t_jbox* box)
{
    z_dsp_free(box);
}

// The original attribute must have been added before its alias. The alias has no getter and keeps
// no value: setting it sets the original, through `setAliased`.
t_max_err class_attr_style_alias(t_class* c, const char* attrname, const char* aliasname)
{
    if (!class_attr_get(c, gensym(attrname))) return MAX_ERR_GENERIC;
    class_addattr(c,
                  attribute_new(aliasname, gensym("atom"), ATTR_GET_OPAQUE, nullptr, asMethod(&setAliased)));
    mark(c, aliasname, "invisible");
    mark(c, aliasname, "paint");
    return class_attr_addattr_format(c, aliasname, "aliasof", gensym("symbol"), 0, "s", gensym(attrname));
}

t_max_err jbox_get_rect_for_view(t_object* box, t_object* view, t_rect* rect)
{
    if (!host::isLive(box) || !rect) return MAX_ERR_INVALID_PTR;
    // The view decides, not the box: in a presentation view even a box that isn't marked for
    // presentation answers its presentation rectangle.
    const bool isPresented = object_attr_getlong(view, gensym("presentation")) != 0;
    *rect = isPresented ? box->b_presentation_rect : box->b_patching_rect;
    return MAX_ERR_NONE;
}

t_max_err jbox_set_patching_rect(t_object* box, const t_rect* rect)
{
    return setRect(box, "patching_rect", *rect);
}

t_max_err jbox_set_presentation_rect(t_object* box, const t_rect* rect)
{
    return setRect(box, "presentation_rect", *rect);
}

void jbox_redraw(t_jbox* box)
{
    const Canvas* canvas = canvasOf(box);
    // Nothing happens before the first painting. Setting a qelem that is already waiting doesn't
    // queue it twice, so a burst of changes costs one painting.
    if (canvas && canvas->painted) qelem_set(canvas->redraw);
}

t_max_err jbox_invalidate_layer(t_object* box, t_object* view, t_symbol* name)
{
    Canvas* canvas = canvasOf(box);
    if (!canvas || !name) return MAX_ERR_INVALID_PTR;
    std::lock_guard guard(canvas->layersLock);
    // A NULL view stands for all of them. The old picture stays until `jbox_start_layer` finds the
    // flag cleared and has it drawn anew.
    for (auto& [each, appearance] : canvas->inViews)
        if (!view || each == view) appearance.layers[name].valid = false;
    return MAX_ERR_NONE;
}

// Answers where to draw, or NULL when the finished picture still fits in size and zoom. On NULL
// the caller skips drawing and goes on to `jbox_paint_layer`; otherwise it draws and calls
// `jbox_end_layer` first.
t_jgraphics* jbox_start_layer(t_object* box, t_object* view, t_symbol* name, double width, double height)
{
    const double zoom = patcherview_get_zoomfactor(view);
    t_jgraphics* g = nullptr;
    withLayer(box, view, name, [&](Layer& layer) {
        if (layer.valid && layer.ended && layer.picture.hasSize(width, height, zoom)) return;
        // Set at the start rather than at the end, so that an invalidation arriving during the
        // drawing isn't lost: it clears the flag again, and the next start draws anew.
        layer.valid = true;
        layer.ended = false;
        g = &layer.picture;
    });
    if (g) g->reset(width, height, zoom, 0);
    return g;
}

t_max_err jbox_end_layer(t_object* box, t_object* view, t_symbol* name)
{
    return withLayer(box, view, name, [](Layer& layer) { layer.ended = true; });
}

t_max_err jbox_paint_layer(t_object* box, t_object* view, t_symbol* name, double x, double y)
{
    jsurface image;
    withLayer(box, view, name, [&](Layer& layer) {
        // A layer still being drawn is left out, which gives an error below. One that is finished
        // but invalidated is painted all the same.
        if (layer.ended) image = layer.picture.surface();
    });
    if (!image.data) return MAX_ERR_GENERIC;
    // An image proves that `withLayer` found a canvas, so `canvasOf` needs no check here.
    // `pictureOf` takes the layers' lock itself, after `withLayer` has released it.
    jgraphics& g = host::pictureOf(*canvasOf(box), view);
    jgraphics_translate(&g, x, y);
    jgraphics_image_surface_draw_fast(&g, &image);
    // Moves the origin back, so that whatever the box draws next isn't shifted by x and y.
    jgraphics_translate(&g, -x, -y);
    return MAX_ERR_NONE;
}

void jmouse_setcursor(t_object*, t_object* box, long shape)
{
    if (Canvas* canvas = canvasOf(box)) canvas->cursor = shape;
}

void jbox_set_mousedragdelta(t_object* box, char on)
{
    if (Canvas* canvas = canvasOf(box)) canvas->wantsDragDeltas = on;
}
