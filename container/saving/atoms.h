// Atoms as patch files and dictionaries hold them: lists within lists, and texts of two kinds.
//
// A text is a symbol when it was put there, and may be a string object when it comes from a file.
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

/** NULL when it is no text. */
inline t_symbol* tavoAtom_getText(const t_atom& atom)
{
    return atom.a_type == A_SYM || tavoAtom_holds(atom, "string") ? atom_getsym(&atom) : nullptr;
}

/** The atoms of an atom array, which keeps them. */
inline std::optional<TavoAtoms> tavoAtom_getList(const t_atom& atom)
{
    long ac = 0;
    t_atom* av = nullptr;
    if (!tavoAtom_holds(atom, "atomarray")) return {};
    atomarray_getatoms(reinterpret_cast<t_atomarray*>(atom.a_w.w_obj), &ac, &av);
    return TavoAtoms(av, ac);
}

/** As an info entry can keep it: a number or a symbol. An object would be gone with what holds it, and becomes
    the empty symbol. */
inline t_atom tavoAtom_getInfoValue(const t_atom& atom)
{
    if (atom.a_type == A_LONG || atom.a_type == A_FLOAT) return atom;
    t_symbol* text = tavoAtom_getText(atom);
    t_atom value;
    atom_setsym(&value, text ? text : gensym(""));
    return value;
}
