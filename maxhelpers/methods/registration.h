// Adding messages to a class, one call each: the class's own handlers under the usual names, and the
// ready-made ones of handlers.h.
//
// The shared messages bring their own texts for the reference page, so declare "classdescription" before
// adding them.
#pragma once

#include <max/objects.h>

namespace dovramax {

// The class's own handlers. A message that the host refuses is posted.
void class_addmethod_gimme(t_class* c, const char* name, method handler);
void class_addmethod_nothing(t_class* c, const char* name, method handler);
void class_addmethod_intarg(t_class* c, const char* name, method handler);
void class_addmethod_floatarg(t_class* c, const char* name, method handler);
void class_addmethod_sym(t_class* c, const char* name, method handler);
void class_addmethod_bang(t_class* c, method handler);
void class_addmethod_int(t_class* c, method handler);
void class_addmethod_float(t_class* c, method handler);
void class_addmethod_anything(t_class* c, method handler);
void class_addmethod_fullpacket(t_class* c, method handler);
void class_addmethod_dictionary(t_class* c, method handler);

void class_add_dsp64(t_class* c, method handler);
void class_add_assist(t_class* c, method handler);
void class_add_dblclick(t_class* c, method handler);
/** "open", "dblclick" and "wclose". */
void class_add_window(t_class* c, method open, method close);
void class_add_lookandfeel(t_class* c, method handler);
void class_add_postdspstate(t_class* c, method handler);

/** "generatexml", "version", "postattributes", storing and recalling, and the three for dictionaries. */
void class_add_common_methods(t_class* c);
void class_add_dump(t_class* c);
void class_add_reset(t_class* c);
void class_add_dumpdict(t_class* c);
void class_add_dictionary(t_class* c);
void class_add_exportdict(t_class* c);
/** `getSwitches` fills the object's DspSwitches; without it the object is never muted or bypassed by
    itself. */
void class_add_postdspstatus(t_class* c, method getSwitches = nullptr);

/** Makes the host create objects of this class from the dictionary of their box. */
void class_set_dictionary_constructor(t_class* c);

}
