// Patchers as objects, boxes made from text, and the state that the host keeps of an object.
//
// While a box's new routine runs, the dictionary of the box is bound to the global symbol "#D". Its entries
// are "maxclass", "text", "patching_rect", "varname" and "saved_object_attributes".
//
// A window is a patcher too: object_new(gensym("nobox"), gensym("jpatcher"), dictionary), where the
// dictionary may have "defrect" and "title". It has the attributes "rect" and "title" and the messages "vis"
// and "invis". Its view has "rect" and "visible"; both tell whoever is attached when they change.
#pragma once

#include <max/dictionaries.h>

#ifdef __cplusplus
extern "C" {
#endif

/** Makes a box in the patcher from "@maxclass name @attribute value …". The class of "newobj" is the first
    word of its "@text". */
t_object* newobject_sprintf(t_object* patcher, const char* format, ...);

/** Each answers NULL, or the empty symbol, when there is none. */
t_object* jpatcher_get_firstview(t_object* patcher);
t_symbol* jpatcher_get_title(t_object* patcher);
t_max_err jpatcher_set_title(t_object* patcher, t_symbol* title);
/** The file's name without its extension, or the title. */
t_symbol* jpatcher_get_name(t_object* patcher);
/** The name of the patcher's file, and its whole path. */
t_symbol* jpatcher_get_filename(t_object* patcher);
t_symbol* jpatcher_get_filepath(t_object* patcher);
char patcherview_get_locked(t_object* view);

t_object* jbox_get_patcher(t_object* box);

/** Parameters: what the host's state managers know of an object. A class with parameters has the attribute
    "parameter_enable". */
t_max_err class_parameter_init(t_class* c);
t_max_err object_parameter_init(t_object* x, long type);
t_max_err object_parameter_setinfo(t_object* x, long index, long ac, t_atom* av);
t_max_err object_parameter_notify(t_object* x, t_symbol* sendername, t_symbol* msg, void* sender, void* data);
t_max_err object_parameter_free(t_object* x);

#ifdef __cplusplus
}
#endif
