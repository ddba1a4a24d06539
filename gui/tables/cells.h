// Shared by all tables whose views show cells: conversions of values to cells, and the table that they start
// from.
#pragma once

#include "editors/framework/interfaces/matrixInterface.h"

#include <max/atoms.h>

struct TavoContainer;

inline Cell numberCell(double value)
{
    return {.type = CellType::number, .value = value};
}

inline Cell integerCell(int value)
{
    return {.type = CellType::integer, .intValue = value};
}

inline Cell textCell(std::string text)
{
    return {.type = CellType::text, .text = std::move(text)};
}

/** The cell is an empty text if there is no symbol. */
inline Cell symbolCell(const t_symbol* symbol)
{
    return textCell(symbol ? symbol->s_name : "");
}

/** The cell is empty unless the atom is a number or a symbol. */
Cell itavo_cellOfAtom(const t_atom& atom);

/** A table to start from: its rows are numbered from 0 and can't be added or removed, and its cells can't be
    set to a text. */
WexaMatrixInterface itavo_cellTable(const WexaGuiInterface& head);

/** The data handles of the buffer chooser's panels: a container, and the place where its box keeps the index
    of the current buffer. */
struct CurrentBuffer
{
    explicit CurrentBuffer(WexaData);
    /** The caller must hold the container's lock. */
    bool exists() const;

    TavoContainer* container;
    int index;
};
