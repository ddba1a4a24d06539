// Reading atoms from patch files and dictionaries: nested lists, and texts.
//
// A text may be a symbol, or a string object when it was read from a file.
#pragma once

#include <max/dictionaries.h>

#include <optional>
#include <span>

using TavoAtoms = std::span<const t_atom>;

/** Whether the atom is an object of the host's class. */
inline bool tavoAtom_holds(const t_atom& atom, const char* className)
{
    return atom.a_type == A_OBJ && object_islive(atom.a_w.w_obj) &&
           object_classname(atom.a_w.w_obj) == gensym(className);
}

/** The text as a symbol. NULL when the atom isn't a text. */
inline t_symbol* tavoAtom_getText(const t_atom& atom)
{
    return atom.a_type == A_SYM || tavoAtom_holds(atom, "string") ? atom_getsym(&atom) : nullptr;
}

/** The atoms of an atom array, which still owns them. Nothing when the atom is something else. */
inline std::optional<TavoAtoms> tavoAtom_getList(const t_atom& atom)
{
    long ac = 0;
    t_atom* av = nullptr;
    if (!tavoAtom_holds(atom, "atomarray")) return {};
    atomarray_getatoms(reinterpret_cast<t_atomarray*>(atom.a_w.w_obj), &ac, &av);
    return TavoAtoms(av, ac);
}

/** The atom as an info entry can store it: a number or a symbol. Other objects become the empty symbol, since
    they are freed with the list that holds them. */
inline t_atom tavoAtom_getInfoValue(const t_atom& atom)
{
    if (atom.a_type == A_LONG || atom.a_type == A_FLOAT) return atom;
    t_symbol* text = tavoAtom_getText(atom);
    t_atom value;
    atom_setsym(&value, text ? text : gensym(""));
    return value;
}
