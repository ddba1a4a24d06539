// Boxes that draw: their life, their rectangles, their cached layers, and the views that show them.
//
// The class has CLASS_FLAG_NEWDICTIONARY and calls jbox_initclass. Its new routine gets the box's dictionary
// (object_dictionaryarg; also bound to "#D") and calls jbox_new, attr_dictionary_process and jbox_ready. The
// dictionary of a typed box has "text", and an entry for each "@name value …" of it. A box is saved without
// its text: as "maxclass", its rectangles, and an entry for each attribute marked "save" that has a value.
//
// The host calls the method "paint" (A_CANT; box, t_object* view) on the main thread, and "stdargs" (A_CANT;
// dictionary, class name, long count, atoms) with the typed arguments before the new routine.
// `max/max.h` doesn't include this file: only boxes that draw need it.
#pragma once

#include <max/graphics.h>
#include <max/input.h>
#include <max/patcher.h>

#ifdef __cplusplus
extern "C" {
#endif

/** Adds the attributes "patching_rect", "presentation_rect" and "presentation". Give "patching_rect" the
    attribute "default" ("0. 0. 256. 128.") for the size of a new box. The flags, here and of jbox_new, say
    how an application decorates and resizes the box. */
void jbox_initclass(t_class* c, long flags);
t_max_err jbox_new(t_jbox* box, long flags, long ac, t_atom* av);
/** The end of the new routine: the box may be painted from now on. */
void jbox_ready(t_jbox* box);
void jbox_free(t_jbox* box);
/** Call this at the end of the class's own method "notify": it redraws the box when an attribute has changed
    that is marked "paint". */
t_max_err jbox_notify(t_jbox* box, t_symbol* sendername, t_symbol* msg, void* sender, void* data);

/** A box that draws as an audio object. */
void class_dspinitjbox(t_class* c);
void z_jbox_dsp_setup(t_jbox* box, long nsignals);
void z_jbox_dsp_free(t_jbox* box);

/** Adds a hidden, older name for a colour attribute. Setting it sets the colour attribute. */
t_max_err class_attr_style_alias(t_class* c, const char* attrname, const char* aliasname);

// Rectangles. When one is set, attached objects are notified with "attr_modified".

t_max_err jbox_get_rect_for_view(t_object* box, t_object* view, t_rect* rect);
t_max_err jbox_set_patching_rect(t_object* box, const t_rect* rect);
t_max_err jbox_set_presentation_rect(t_object* box, const t_rect* rect);

// Painting

/** Asks for a call of "paint", if the box is on a screen. Any thread may call this. */
void jbox_redraw(t_jbox* box);
/** Marks the cached picture of a layer as outdated, in all views if `view` is NULL. The box isn't redrawn by
    this. Any thread may call it. */
t_max_err jbox_invalidate_layer(t_object* box, t_object* view, t_symbol* name);
/** An empty, transparent layer to draw into and to end; NULL when its cached picture is still good: it was
    ended, not invalidated since it was started, and size and zoom are the same. */
t_jgraphics* jbox_start_layer(t_object* box, t_object* view, t_symbol* name, double width, double height);
t_max_err jbox_end_layer(t_object* box, t_object* view, t_symbol* name);
/** Inside "paint": draws the layer's cached picture over what is there. */
t_max_err jbox_paint_layer(t_object* box, t_object* view, t_symbol* name, double x, double y);

// Views. Attached objects are notified when one of their attributes "rect", "visible", "locked" and
// "zoomfactor" changes.

t_object* jpatcher_get_toppatcher(t_object* patcher);
t_max_err patcherview_get_rect(t_object* view, t_rect* rect);
char patcherview_get_visible(t_object* view);
/** 1 when there is no such view. */
double patcherview_get_zoomfactor(t_object* view);

#ifdef __cplusplus
}
#endif
