// Reading atoms as numbers. Everything is inline, since calls into the host are slow for long lists.
#pragma once

#include <max/atoms.h>

#include <cmath>
#include <limits>

inline bool tavoAtom_isNumber(const t_atom& atom)
{
    return atom.a_type == A_LONG || atom.a_type == A_FLOAT;
}

/** The atom must be a number. */
inline double tavoAtom_getNumber(const t_atom& atom)
{
    return atom.a_type == A_LONG ? double(atom.a_w.w_long) : atom.a_w.w_float;
}

/** Truncates a number. Numbers out of range become the nearest integer, and NaN becomes 0. */
inline int tavoInt_fromNumber(double x)
{
    using Limits = std::numeric_limits<int>;
    if (x >= Limits::max()) return Limits::max();
    if (x <= Limits::min()) return Limits::min();
    return x == x ? int(x) : 0;
}

inline int tavoAtom_getInt(const t_atom& atom)
{
    return tavoInt_fromNumber(tavoAtom_getNumber(atom));
}

/** Rounds to the nearest integer. Messages give the numbers of buffers and tracks in this way. */
inline int tavoAtom_getRounded(const t_atom& atom)
{
    return tavoInt_fromNumber(std::round(tavoAtom_getNumber(atom)));
}

inline void tavoAtom_setFloat(t_atom* atom, double value)
{
    atom->a_type = A_FLOAT;
    atom->a_w.w_float = value;
}
