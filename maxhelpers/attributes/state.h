// Posts, sends and resets the attributes of an object, and stores and recalls them for the host's presets and
// state managers.
//
// The stored state is a list of the values of all storable attributes, without their names. So it can only be
// recalled while each attribute has as many values as when it was stored. Main thread only.
#pragma once

#include "maxhelpers/attributes/lists.h"

namespace dovramax {

void PostValueOfAttribute(t_object* x, const std::string& name);

/** Sends "name values". */
void DumpAttribute(t_object* x, const std::string& name, void* outlet);
void DumpAttribute(t_object* x, t_symbol* name, void* outlet);
/** Sends one list: "name values , name values ,". */
void DumpAllAttributes(t_object* x, void* outlet, const AttributeNames& names);
void DumpAttributes(t_object* x, void* outlet);

/** `force` also resets what is marked "dontreset"; `warn` tells when there is no default. */
void ResetAttributeToDefault(t_object* x, const std::string& name, bool force, bool warn);
void ResetAllAttributesToDefault(t_object* x);

}

/** Answers the object's state. Allocates the atoms, which the caller frees with sysmem_freeptr. If the caller
    brings an array, only as many values as fit are written to it. */
t_max_err dovramax_getvalueof(t_object* x, long* ac, t_atom** av);
t_max_err dovramax_setvalueof(t_object* x, long ac, const t_atom* av);
/** Adds "recallpreset" with the state to the preset that is being stored. */
void dovramax_preset(t_object* x);
void dovramax_recallpreset(t_object* x, t_symbol* selector, long ac, const t_atom* av);
