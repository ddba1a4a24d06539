// Helpers with which the attributes and messages of the track clients are written as plain functions.
//
// A getter returns an atom or a vector of atoms, and a setter gets the atoms. A setter that refuses them
// reports this itself. The host is always told that the call succeeded, so it adds no second error.
#pragma once

#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "core/support/units.h"
#include "maxhelpers/attributeTable.h"

#include <atomic>
#include <span>
#include <type_traits>

using TavoAtoms = std::span<const t_atom>;

inline bool tavoAtoms_beginWithNumber(TavoAtoms atoms)
{
    return !atoms.empty() && tavoAtom_isNumber(atoms[0]);
}

/** The atom with this index if it is a symbol, or else NULL. */
inline t_symbol* tavoAtoms_getSymbol(TavoAtoms atoms, size_t i = 0)
{
    return i < atoms.size() && atoms[i].a_type == A_SYM ? atoms[i].a_w.w_sym : nullptr;
}

/** The atom with this index if it is a finite number, or else `otherwise`. */
inline double tavoAtoms_getNumber(TavoAtoms atoms, size_t i, double otherwise)
{
    const bool isNumber = i < atoms.size() && tavoAtom_isNumber(atoms[i]);
    return isNumber && std::isfinite(tavoAtom_getNumber(atoms[i])) ? tavoAtom_getNumber(atoms[i]) : otherwise;
}

/** The atom with this index if it is a time in ms, or with a unit as in "1.5s", or else `otherwise`. */
inline double tavoAtoms_getTime(TavoAtoms atoms, size_t i, double otherwise)
{
    double ms;
    return i < atoms.size() && tavoAtom_parseTime(atoms[i], &ms) && std::isfinite(ms) ? ms : otherwise;
}

/** Puts the attributes that the class gets from now on into this category of the inspector. */
inline void tavoClass_setCategory(t_class* c, const char* category)
{
    class_sticky_attr_clear(c, "category");
    class_sticky_attr(c, "category", gensym("symbol"), 0, category);
}

/** Never called: only its return type is used, which is the type of a function's first argument. */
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

/** A getter for a number in an atomic field. */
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

/** A message that takes any atoms, for a function that is written like a setter. */
template <auto Take>
method tavoMessage()
{
    return asMethod(+[](decltype(tavoObjectOf(Take)) x, t_symbol*, long ac, t_atom* av) {
        Take(x, TavoAtoms(av, size_t(ac)));
    });
}
