// Attributes and arguments of the track clients, written as plain functions.
//
// A getter answers an atom or a vector of them, a setter takes the atoms. A setter that refuses them says why
// itself, so the host is always told that all went well and adds no second error.
#pragma once

#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "maxhelpers/attributeTable.h"

#include <atomic>
#include <span>
#include <type_traits>

using TavoAtoms = std::span<const t_atom>;

inline bool tavoAtoms_beginWithNumber(TavoAtoms atoms)
{
    return !atoms.empty() && tavoAtom_isNumber(atoms[0]);
}

/** The symbol at a place, or NULL. */
inline t_symbol* tavoAtoms_getSymbol(TavoAtoms atoms, size_t i = 0)
{
    return i < atoms.size() && atoms[i].a_type == A_SYM ? atoms[i].a_w.w_sym : nullptr;
}

/** The finite number at a place, or the other one. */
inline double tavoAtoms_getNumber(TavoAtoms atoms, size_t i, double otherwise)
{
    const bool isNumber = i < atoms.size() && tavoAtom_isNumber(atoms[i]);
    return isNumber && std::isfinite(tavoAtom_getNumber(atoms[i])) ? tavoAtom_getNumber(atoms[i]) : otherwise;
}

/** The attributes that a class gets from now on stand in this group of the inspector. */
inline void tavoClass_setCategory(t_class* c, const char* category)
{
    class_sticky_attr_clear(c, "category");
    class_sticky_attr(c, "category", gensym("symbol"), 0, category);
}

/** Only for its type: the record that a function takes first. */
template <typename Result, typename Object, typename... Rest>
Object* tavoObjectOf(Result (*)(Object*, Rest...));

template <auto Get>
method tavoGetter()
{
    return asMethod(+[](decltype(tavoObjectOf(Get)) x, void*, long* ac, t_atom** av) {
        const auto value = Get(x);
        if constexpr (std::is_same_v<decltype(value), const t_atom>)
            return maxAttribute_answer(ac, av, {&value, 1});
        else
            return maxAttribute_answer(ac, av, value);
    });
}

template <typename Object>
Object* tavoObjectOf(std::atomic<int> Object::*);

/** The getter of a field that other threads read. */
template <auto Field>
method tavoNumberGetter()
{
    return asMethod(+[](decltype(tavoObjectOf(Field)) x, void*, long* ac, t_atom** av) {
        const t_atom value = tavoAtom_fromLong(x->*Field);
        return maxAttribute_answer(ac, av, {&value, 1});
    });
}

template <auto Set>
method tavoSetter()
{
    return asMethod(+[](decltype(tavoObjectOf(Set)) x, void*, long ac, t_atom* av) -> t_max_err {
        Set(x, TavoAtoms(av, size_t(ac)));
        return MAX_ERR_NONE;
    });
}

/** A message with any atoms, for a function like a setter. */
template <auto Take>
method tavoMessage()
{
    return asMethod(+[](decltype(tavoObjectOf(Take)) x, t_symbol*, long ac, t_atom* av) {
        Take(x, TavoAtoms(av, size_t(ac)));
    });
}
