// The attribute object, and how its value is read and written: through accessors, in a field of the object's
// record, or in the attribute itself.
#pragma once

#include "internal.h"

namespace host {

struct FieldType;

struct Attribute
{
    t_object header;
    t_symbol* name;
    t_symbol* type;
    const FieldType* field;
    long flags;
    method getter;
    method setter;
    long offset; // 0: no field; the value is kept here
    long countOffset;
    long size; // largest count of an array; 0 for a single value
    bool hasMinimum;
    double minimum;
    long count;
    t_atom* atoms;
};

/** All attributes of an object: those of its class, then its own. */
std::vector<Attribute*> attributesOf(t_object* x);

t_max_err readAttribute(t_object* x, Attribute& attribute, long* ac, t_atom** av);
t_max_err writeAttribute(t_object* x, Attribute& attribute, long ac, const t_atom* av);

}
