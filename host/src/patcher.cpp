// Patchers and their views.
//
// One patcher, the top one, holds the boxes that a script makes. Others are windows that boxes open for
// themselves; nothing shows them, but they have a place on the screen, are visible or not, and tell whoever
// is attached when that changes.

#include <algorithm>
#include <filesystem>
#include <utility>

#include <max/ui.h>

#include "canvas.h"
#include "patchers.h"
#include "screen.h"

namespace {

// The header comes first, so that a pointer to the view is also one to its object. The other
// fields are read and written as attributes through their offsets.
struct View
{
    t_object header;
    double rect[4];
    int32_t visible;
    int32_t locked;
    int32_t presentation;
    double zoom;
};

// Set from registerPatcher until freeTopPatcher, and NULL outside that time.
std::atomic<Patcher*> topOne = nullptr;

t_class* viewClass()
{
    static t_class* registered = [] {
        t_class* c = class_new("patcherview", nullptr, nullptr, sizeof(View), nullptr, A_CANT, 0);
        class_addattr(c, attr_offset_array_new("rect", gensym("float64"), 4, 0, nullptr, nullptr, 0,
                                               offsetof(View, rect)));
        for (const auto& [name, offset] :
             {std::pair("visible", offsetof(View, visible)), std::pair("locked", offsetof(View, locked)),
              std::pair("presentation", offsetof(View, presentation))})
            class_addattr(c, attr_offset_new(name, gensym("long"), 0, nullptr, nullptr, (long)offset));
        class_addattr(
            c, attr_offset_new("zoomfactor", gensym("float64"), 0, nullptr, nullptr, offsetof(View, zoom)));
        class_attr_setminimum(c, "zoomfactor", 0.25);
        // Kept apart from the name space of boxes, where newinstance looks.
        class_register(gensym("nobox"), c);
        return c;
    }();
    return registered;
}

t_object* newView()
{
    // The memory comes zeroed: the view starts invisible and unlocked, and only the zoom needs a
    // value.
    auto* view = (View*)object_alloc(viewClass());
    view->zoom = 1;
    return &view->header;
}

// The patcher keeps no rectangle itself: its "rect" is that of its first view, even while the
// second is in front.
t_max_err getRect(Patcher* x, void*, long* ac, t_atom** av)
{
    return object_attr_getvalueof(x->view, gensym("rect"), ac, av);
}

t_max_err setRect(Patcher* x, void*, long ac, t_atom* av)
{
    return object_attr_setvalueof(x->view, gensym("rect"), ac, av);
}

void patcher_vis(Patcher* x)
{
    // Through the attribute rather than the field, so that whoever is attached to the view hears
    // of it.
    object_attr_setlong(x->view, gensym("visible"), 1);
}
void patcher_invis(Patcher* x)
{
    object_attr_setlong(x->view, gensym("visible"), 0);
}

/** A box that goes takes itself out of the list. */
t_max_err patcher_notify(Patcher* x, t_symbol*, t_symbol* message, void* sender, void*)
{
    // object_free sends this before the box's free routine runs. `sender` is only compared, as an
    // address.
    if (message == common_symbols_gettable()->s_free) std::erase(x->boxes, sender);
    return MAX_ERR_NONE;
}

void patcher_free(Patcher* x)
{
    // Freeing a box brings patcher_notify back here to erase it from `x->boxes`. With the list
    // moved out first, that erase meets an empty vector and not the one this loop walks through.
    const std::vector<t_object*> boxes = std::exchange(x->boxes, {});
    for (t_object* box : boxes) object_free(box);
    // May be NULL, which object_free answers with an error and nothing else.
    object_free(x->secondView);
    object_free(x->view);
    // The record's memory is released with std::free, which runs no destructors. It comes after
    // the boxes, whose notifications still use the vector.
    std::destroy_at(&x->boxes);
}

void* patcher_new(t_dictionary* attributes);

t_class* patcherClass()
{
    static t_class* registered = [] {
        t_class* c = class_new("jpatcher", asMethod(&patcher_new), asMethod(&patcher_free), sizeof(Patcher),
                               nullptr, A_CANT, 0);
        class_addmethod(c, asMethod(&patcher_vis), "vis", 0);
        class_addmethod(c, asMethod(&patcher_invis), "invis", 0);
        class_addmethod(c, asMethod(&patcher_notify), "notify", A_CANT, 0);
        class_addattr(c, attribute_new("rect", gensym("float64"), 0, asMethod(&getRect), asMethod(&setRect)));
        class_addattr(
            c, attr_offset_new("title", gensym("symbol"), 0, nullptr, nullptr, offsetof(Patcher, title)));
        class_register(gensym("nobox"), c);
        return c;
    }();
    return registered;
}

void* patcher_new(t_dictionary* attributes)
{
    auto* x = (Patcher*)object_alloc(patcherClass());
    // object_alloc gives zeroed bytes and runs no constructors, so the vector has to be
    // constructed in place before its first use.
    std::construct_at(&x->boxes);
    // Never NULL, since the getters below read `s_name` without a test.
    x->title = x->path = gensym("");
    x->view = x->frontView = newView();

    long ac = 0;
    t_atom* av = nullptr;
    dictionary_getsym(attributes, gensym("title"), &x->title);
    if (dictionary_getatoms(attributes, gensym("defrect"), &ac, &av) == MAX_ERR_NONE)
        setRect(x, nullptr, ac, av);
    return x;
}

}

// Has to run before anything calls top(), which follows the pointer without a test.
void host::registerPatcher()
{
    viewClass();
    patcherClass();
    topOne = (Patcher*)patcher_new(nullptr);
    patcher_vis(topOne);
}

// A pointer to an object that is gone gives NULL too, as object_class looks it up among the living
// first.
Patcher* host::asPatcher(void* x)
{
    return object_class(x) == patcherClass() ? (Patcher*)x : nullptr;
}

t_object* host::topPatcher()
{
    return (t_object*)topOne.load();
}

Patcher& host::top()
{
    return *(Patcher*)topPatcher();
}

// The pointer is cleared first: while the boxes are being freed, topPatcher already answers NULL.
// A second call does nothing.
void host::freeTopPatcher()
{
    object_free(topOne.exchange(nullptr));
}

t_object* host::frontView()
{
    return top().frontView;
}

// The second view is made when first asked for and stays until closeSecondView; going back to the
// first only changes which one is in front.
void host::bringToFront(bool secondView)
{
    Patcher& x = top();
    if (secondView && !x.secondView) {
        x.secondView = newView();
        object_attr_setlong(x.secondView, gensym("visible"), 1);
    }
    x.frontView = secondView ? x.secondView : x.view;
}

void host::closeSecondView()
{
    Patcher& x = top();
    t_object* view = std::exchange(x.secondView, nullptr);
    if (!view) return;
    // Before the view is freed, so that `frontView` never points to a view that is gone.
    x.frontView = x.view;
    object_attr_setlong(view, gensym("visible"), 0);
    for (t_object* box : x.boxes)
        if (Canvas* canvas = canvasOf(box)) {
            // A canvas keeps an entry for each view under the view's address. Left there, it would
            // outlast the view and could be taken for that of a later one at the same address.
            std::lock_guard guard(canvas->layersLock);
            canvas->inViews.erase(view);
        }
    object_free(view);
}

t_object* jpatcher_get_firstview(t_object* patcher)
{
    const Patcher* x = host::asPatcher(patcher);
    return x ? x->view : nullptr;
}

t_symbol* jpatcher_get_title(t_object* patcher)
{
    const Patcher* x = host::asPatcher(patcher);
    return x ? x->title : gensym("");
}

t_max_err jpatcher_set_title(t_object* patcher, t_symbol* title)
{
    if (!host::asPatcher(patcher)) return MAX_ERR_INVALID_PTR;
    return object_attr_setsym(patcher, gensym("title"), title);
}

// A patcher with the path `/a/tune.json` is called "tune"; one without a file goes by its title.
t_symbol* jpatcher_get_name(t_object* patcher)
{
    const std::string file = jpatcher_get_filename(patcher)->s_name;
    return file.empty() ? jpatcher_get_title(patcher) : gensym(std::filesystem::path(file).stem().c_str());
}

t_symbol* jpatcher_get_filename(t_object* patcher)
{
    return gensym(std::filesystem::path(jpatcher_get_filepath(patcher)->s_name).filename().c_str());
}

t_symbol* jpatcher_get_filepath(t_object* patcher)
{
    const Patcher* x = host::asPatcher(patcher);
    return x ? x->path : gensym("");
}

t_object* jpatcher_get_toppatcher(t_object* patcher)
{
    return host::asPatcher(patcher) ? patcher : nullptr; // no patcher stands inside another
}

// The four numbers are stored as x, y, width and height. On an error `rect` is left as it was.
t_max_err patcherview_get_rect(t_object* view, t_rect* rect)
{
    if (object_class(view) != viewClass() || !rect) return MAX_ERR_INVALID_PTR;
    const auto& [x, y, width, height] = ((View*)view)->rect;
    *rect = {x, y, width, height};
    return MAX_ERR_NONE;
}

double patcherview_get_zoomfactor(t_object* view)
{
    return object_class(view) == viewClass() ? ((View*)view)->zoom : 1;
}

char patcherview_get_visible(t_object* view)
{
    // Compared with 0 before it becomes a char: 256, cut to eight bits, would read as invisible.
    return object_attr_getlong(view, gensym("visible")) != 0;
}

char patcherview_get_locked(t_object* view)
{
    return object_attr_getlong(view, gensym("locked")) != 0;
}
