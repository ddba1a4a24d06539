// The row of an attribute decides how the host keeps it: as an array if the row has an array size, as a
// single field if it has an offset, and otherwise through its accessors only. The descriptions in a row
// become attributes of the attribute.

#include "maxhelpers/attributeTable.h"

#include <algorithm>

namespace {

t_object* newAttribute(const MaxAttributeRow& a)
{
    t_symbol* type = gensym(a.type);
    if (a.arraySize)
        return attr_offset_array_new(a.name, type, a.arraySize, a.flags, a.getter, a.setter, 0,
                                     long(a.offset));
    if (a.offset) return attr_offset_new(a.name, type, a.flags, a.getter, a.setter, long(a.offset));
    return attribute_new(a.name, type, a.flags, a.getter, a.setter);
}

}

void maxClass_addAttributes(t_class* c, std::span<const MaxAttributeRow> attributes)
{
    for (const MaxAttributeRow& a : attributes) {
        class_addattr(c, newAttribute(a));
        const auto describe = [&](const char* key, const char* type, const char* text) {
            if (text) class_attr_addattr_parse(c, a.name, key, gensym(type), 0, text);
        };
        if (a.label)
            class_attr_addattr_format(c, a.name, "label", gensym("symbol"), 0, "s", gensym_tr(a.label));
        describe("style", "symbol", a.style);
        describe("enumvals", "atom", a.choices);
        describe("order", "long", a.order);
        describe("save", "long", a.save ? "1" : nullptr);
        describe("basic", "long", a.basic ? "1" : nullptr);
        describe("paint", "long", a.paint ? "1" : nullptr);
        describe("invisible", "long", a.invisible ? "1" : nullptr);
    }
}

t_max_err maxAttribute_answer(long* ac, t_atom** av, std::span<const t_atom> values)
{
    char allocated;
    const long count = long(values.size());
    const t_max_err result = atom_alloc_array(std::max(count, 1L), ac, av, &allocated);
    *ac = result == MAX_ERR_NONE ? count : 0;
    std::copy_n(values.begin(), *ac, *av);
    return result;
}
