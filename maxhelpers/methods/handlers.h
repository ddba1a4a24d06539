// Ready-made messages that many classes share. registration.h adds them to a class.
//
// If a message that takes the names of attributes gets none, it applies to all storable attributes.
#pragma once

#include <max/objects.h>

void dovramax_generatexml(t_object* x);
void dovramax_version(t_object* x);
void dovramax_postattributes(t_object* x, t_symbol*, long ac, const t_atom* av);
void dovramax_postallattributes(t_object* x);
void dovramax_reset(t_object* x, t_symbol*, long ac, const t_atom* av);
void dovramax_dump(t_object* x, t_symbol*, long ac, const t_atom* av);
void dovramax_dumpdict(t_object* x, t_symbol*, long ac, const t_atom* av);
void dovramax_dictionary(t_object* x, t_symbol* name);
/** Without a path the user is asked for one. */
void dovramax_exportdict(t_object* x, t_symbol*, long ac, const t_atom* av);
void dovramax_postdspstatus(t_object* x);

namespace dovramax {

/** An audio object's own switches. "postdspstatus" asks for them through the method of this name, if the
    class has it: void (object, DspSwitches*). */
struct DspSwitches
{
    static constexpr char methodName[] = "getdspswitches";

    bool muted = false;
    bool bypassed = false;
};

}
