// Attributes: named values of an object that the host shows, saves and sets.
//
// An attribute belongs to a class, or to one object when it is added at run time. Without accessors of its
// own it is a field of the object's record, read and written at its offset according to its type. Types:
// "long" (a 32-bit field), "atom_long", "float32", "float64", "symbol", "atom", "object", "char"; NULL is
// "atom". An array may have a field of type `long` for its count. An attribute is itself an object with
// attributes ("label", "style", "save", …).
//   getter: t_max_err (object, attribute, long* count, t_atom** atoms), allocates when given none
//   setter: t_max_err (object, attribute, long count, t_atom* atoms)
// What an attribute's own attributes mean to the host: "save" 1 goes into patch files, "style" "enumindex"
// takes the names of "enumvals" for their index, the rest is for whoever shows or documents it.
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

struct dictionary;

enum
{
    ATTR_GET_OPAQUE = 0x1, // neither messages nor C functions can read it
    ATTR_SET_OPAQUE = 0x2,
    ATTR_GET_OPAQUE_USER = 0x100, // messages can't read it
    ATTR_SET_OPAQUE_USER = 0x200
};

/** For class_addattr or object_addattr. Without offset and accessors the attribute keeps a value of its
    own. */
t_object* attribute_new(const char* name, t_symbol* type, long flags, method getter, method setter);
t_object* attr_offset_new(const char* name, t_symbol* type, long flags, method getter, method setter,
                          long offset);
/** `size` is the largest count; without `countoffset` there are always that many. */
t_object* attr_offset_array_new(const char* name, t_symbol* type, long size, long flags, method getter,
                                method setter, long countoffset, long offset);

/** A later attribute of the same name replaces the earlier one. */
t_max_err class_addattr(t_class* c, t_object* attribute);
t_max_err object_addattr(void* x, t_object* attribute);

/** Give an attribute (of a class, of an object) an attribute of its own, from text, a format or atoms. The
    characters of a format stand for the arguments behind it: "s" a t_symbol*, "l" a long, "f" a double, "o"
    an object. */
t_max_err class_attr_addattr_parse(t_class* c, const char* attrname, const char* subname, t_symbol* type,
                                   long flags, const char* text);
t_max_err class_attr_addattr_format(t_class* c, const char* attrname, const char* subname, t_symbol* type,
                                    long flags, const char* format, ...);
t_max_err class_attr_addattr_atoms(t_class* c, const char* attrname, const char* subname, t_symbol* type,
                                   long flags, long ac, t_atom* av);
t_max_err object_attr_addattr_parse(t_object* x, const char* attrname, const char* subname, t_symbol* type,
                                    long flags, const char* text);
t_max_err object_attr_addattr_format(t_object* x, const char* attrname, const char* subname, t_symbol* type,
                                     long flags, const char* format, ...);
t_max_err object_attr_addattr_atoms(t_object* x, const char* attrname, const char* subname, t_symbol* type,
                                    long flags, long ac, t_atom* av);
/** Every attribute that the class gets from now on has this attribute ("category", say), until it is
    cleared. */
t_max_err class_sticky_attr(t_class* c, const char* subname, t_symbol* type, long flags, const char* text);
t_max_err class_sticky_attr_clear(t_class* c, const char* subname);
/** Numbers below the minimum are set to it. It is also the attribute's "minvalue". */
t_max_err class_attr_setminimum(t_class* c, const char* attrname, double minimum);

/** The attribute object of a name, or NULL. */
void* class_attr_get(t_class* c, t_symbol* name);
void* object_attr_get(void* x, t_symbol* name);
/** The caller frees *names with sysmem_freeptr. */
t_max_err object_attr_getnames(void* x, long* count, t_symbol*** names);
/** Allocates the atoms when *ac is 0 and *av NULL; the caller frees them with sysmem_freeptr. MAX_ERR_GENERIC
    and no atoms when there is no such attribute. */
t_max_err object_attr_getvalueof(void* x, t_symbol* name, long* ac, t_atom** av);
/** Sets the value and notifies all attached objects: they get "attr_modified", with the attribute object as
    data. */
t_max_err object_attr_setvalueof(void* x, t_symbol* name, long ac, const t_atom* av);
t_atom_long object_attr_getlong(void* x, t_symbol* name);
t_max_err object_attr_setlong(void* x, t_symbol* name, t_atom_long value);
double object_attr_getfloat(void* x, t_symbol* name);
t_max_err object_attr_setfloat(void* x, t_symbol* name, double value);
t_symbol* object_attr_getsym(void* x, t_symbol* name);
t_max_err object_attr_setsym(void* x, t_symbol* name, t_symbol* value);
/** Notifies the attached objects that the value has changed, without setting it. */
t_max_err object_attr_touch(void* x, t_symbol* name);
/** A disabled attribute is shown greyed out; it can still be set. */
t_max_err object_attr_setdisabled(void* x, t_symbol* name, long disabled);
long object_attr_getdisabled(void* x, t_symbol* name);

/** These functions answer the properties of an attribute object, which also has the methods "getname" and
    "gettype". */
t_symbol* attr_getname(void* attribute);
t_symbol* attr_gettype(void* attribute);
long attr_getflags(void* attribute);

/** Sets the attributes named by "@name value …" among the atoms. */
void attr_args_process(void* x, short ac, t_atom* av);
/** How many atoms come before the first "@name". */
long attr_args_offset(short ac, t_atom* av);
/** "@name value …" as entries of the dictionary. */
void attr_args_dictionary(struct dictionary* d, short ac, t_atom* av);
/** Sets all attributes of which the dictionary has an entry, or its "saved_object_attributes" has one. */
void attr_dictionary_process(void* x, struct dictionary* d);
/** 0 when the dictionary has an entry for an attribute of x. */
t_max_err attr_dictionary_check(void* x, struct dictionary* d);

#ifdef __cplusplus
}
#endif
