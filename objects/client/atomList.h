// The growing array of atoms in which the core builds its answers.
#pragma once

#include <max/atoms.h>

struct TavoAtomList
{
    TavoAtomList() = default;
    ~TavoAtomList() { sysmem_freeptr(atoms); }
    TavoAtomList(const TavoAtomList&) = delete;
    TavoAtomList& operator=(const TavoAtomList&) = delete;

    int capacity = 0;
    t_atom* atoms = nullptr;
};
