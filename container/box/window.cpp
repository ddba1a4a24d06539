// A window is a patcher of the host, made from a dictionary of its attributes.

#include "container/box/window.h"

#include "core/support/hash.h"

#include <max/patcher.h>

#include <algorithm>

// Describes the patcher in a dictionary, the four bounds as the atoms of defrect, and has the host
// make it. It is not shown here.
t_object* tavoWindow_new(const char* title, const int32_t (&bounds)[4])
{
    t_atom rect[4];
    std::ranges::transform(bounds, rect, tavoAtom_fromLong);
    t_dictionary* d = dictionary_new();
    dictionary_appendatoms(d, gensym("defrect"), 4, rect);
    dictionary_appendsym(d, gensym("title"), gensym(title));
    for (const char* on : {"locked", "noedit"}) dictionary_appendlong(d, gensym(on), 1);
    for (const char* off : {"enablehscroll", "enablevscroll", "toolbarvisible", "toolbarheight"})
        dictionary_appendlong(d, gensym(off), 0);
    auto* window = static_cast<t_object*>(object_new(gensym("nobox"), gensym("jpatcher"), d));
    // The dictionary is freed whether or not a window was made.
    object_free(d);
    return window;
}

t_object* tavoWindow_addEditor(t_object* window, const int32_t (&bounds)[4])
{
    // Only width and height are used: the box lies at 0 0 of its patcher, wherever the window is.
    return newobject_sprintf(window, "@maxclass itavo @patching_rect 0 0 %d %d", bounds[2], bounds[3]);
}
