// What the tables of cells have in common: cells made of plain values, and the table that they start from.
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

/** No symbol is an empty text. */
inline Cell symbolCell(const t_symbol* symbol)
{
    return textCell(symbol ? symbol->s_name : "");
}

/** No cell unless the atom is a number or a symbol. */
Cell itavo_cellOfAtom(const t_atom& atom);

/** A table whose rows count from 0 and stay as they are, and whose cells take no texts. */
WexaMatrixInterface itavo_cellTable(const WexaGuiInterface& head);

/** The handles of the buffer chooser's panels: a container, and where its box keeps the current buffer. */
struct CurrentBuffer
{
    explicit CurrentBuffer(WexaData);
    /** For who holds the lock. */
    bool exists() const;

    TavoContainer* container;
    int index;
};
