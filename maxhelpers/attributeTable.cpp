// The row of an attribute decides how the host keeps it: as an array if the row has an array size, as a
// single field if it has an offset, and otherwise through its accessors only. The descriptions in a row
// become attributes of the attribute.
//
// The host takes a word for 0 where an attribute is a number, so "loop on" would switch the loop off. Numbers
// therefore share a setter that refuses words, and passes numbers on to the setter of the row. The words of
// an "enumindex" arrive as numbers. Rows with `readsWords` have their own setter only.

#include "maxhelpers/attributeTable.h"

#include <max/atoms.h>
#include <max/console.h>

#include <algorithm>
#include <string_view>
#include <unordered_map>

namespace {

using Setter = t_max_err (*)(void* x, void* attribute, long ac, t_atom* av);
using Store = void (*)(void* field, const t_atom& atom);

template <typename Number, typename Atom, Atom read(const t_atom*)>
void store(void* field, const t_atom& atom)
{
    *static_cast<Number*>(field) = Number(read(&atom));
}

/** The types of single numbers, and how a value comes into the field of an attribute without a setter. */
constexpr std::pair<std::string_view, Store> numberTypes[] = {
    {"long", store<int32_t, t_atom_long, atom_getlong>},
    {"atom_long", store<t_atom_long, t_atom_long, atom_getlong>},
    {"float32", store<float, double, atom_getfloat>},
    {"float64", store<double, double, atom_getfloat>},
};

struct NumberAttribute
{
    Setter set;
    Store store;
    size_t offset;
};

/** By the attribute's object, which is all that the host tells a setter. Filled while the classes are made. */
std::unordered_map<const void*, NumberAttribute>& numberAttributes()
{
    static auto* attributes = new std::unordered_map<const void*, NumberAttribute>;
    return *attributes;
}

t_max_err setNumber(void* x, void* attribute, long ac, t_atom* av)
{
    const auto word = std::find_if(av, av + ac, [](const t_atom& atom) { return atom.a_type == A_SYM; });
    if (word != av + ac) {
        object_error(static_cast<t_object*>(x), "%s takes a number, not '%s'",
                     attr_getname(attribute)->s_name, word->a_w.w_sym->s_name);
        return MAX_ERR_NONE; // the host would report an error once more
    }
    const NumberAttribute& number = numberAttributes().at(attribute);
    if (number.set) return number.set(x, attribute, ac, av);
    if (ac > 0) number.store(static_cast<char*>(x) + number.offset, *av);
    return MAX_ERR_NONE;
}

t_object* newAttribute(const MaxAttributeRow& a)
{
    t_symbol* type = gensym(a.type);
    if (a.arraySize)
        return attr_offset_array_new(a.name, type, a.arraySize, a.flags, a.getter, a.setter, 0,
                                     long(a.offset));
    const auto* number = std::ranges::find(numberTypes, a.type, &std::pair<std::string_view, Store>::first);
    const bool refusesWords = number != std::end(numberTypes) && !a.readsWords && (a.setter || a.offset);
    method setter = refusesWords ? asMethod(&setNumber) : a.setter;
    t_object* attribute = a.offset ? attr_offset_new(a.name, type, a.flags, a.getter, setter, long(a.offset))
                                   : attribute_new(a.name, type, a.flags, a.getter, setter);
    if (refusesWords)
        numberAttributes()[attribute] = {reinterpret_cast<Setter>(reinterpret_cast<void*>(a.setter)),
                                         number->second, a.offset};
    return attribute;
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
