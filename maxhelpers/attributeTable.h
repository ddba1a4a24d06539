// The attributes of a class as a table: one row an attribute, read by one loop.
#pragma once

#include <max/attributes.h>

#include <cstddef>
#include <span>

struct MaxAttributeRow
{
    const char* name;
    const char* type;              // as the host names it: "long", "float32", "atom" …
    size_t offset = 0;             // of the field; 0 for attributes that only have accessors
    const char* label = nullptr;   // shown to the user, in the user's language
    const char* order = nullptr;   // among the class's attributes
    const char* style = nullptr;   // "onoff", "enumindex" …
    const char* choices = nullptr; // the names of an "enumindex"
    bool save = false;             // kept in patches
    bool basic = false;            // among the first that the inspector shows
    bool paint = false;
    bool invisible = false;
    bool readsWords = false; // a number whose setter knows some words, or has its own error for them
    method getter = nullptr; // instead of reading the field
    method setter = nullptr;
    long arraySize = 0; // the largest number of values; 0 for a single one
    long flags = 0;     // the host's flags, such as ATTR_SET_OPAQUE_USER
};

void maxClass_addAttributes(t_class* c, std::span<const MaxAttributeRow> attributes);

/** Copies the values to where the caller of a getter wants them. If the caller brings no array, allocates one
    for at least one atom. Answers 0 or MAX_ERR_OUT_OF_MEM. */
t_max_err maxAttribute_answer(long* ac, t_atom** av, std::span<const t_atom> values);
