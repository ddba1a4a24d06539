// Makes cells of atoms, and the table that all tables of cells start from. An integer that doesn't fit into
// an integer cell gets a cell for real numbers.

#include "gui/tables/cells.h"

#include "container/box/tavoObj.h"

#include <utility>

Cell itavo_cellOfAtom(const t_atom& atom)
{
    switch (atom.a_type) {
    case A_FLOAT: return numberCell(atom.a_w.w_float);
    case A_SYM: return symbolCell(atom.a_w.w_sym);
    case A_LONG:
        return std::in_range<int>(atom.a_w.w_long) ? integerCell(int(atom.a_w.w_long))
                                                   : numberCell(double(atom.a_w.w_long));
    default: return {};
    }
}

WexaMatrixInterface itavo_cellTable(const WexaGuiInterface& head)
{
    WexaMatrixInterface table{head};
    table.getCellLayout = [](WexaData) { return CellLayout{}; };
    table.getRowOptions = [](WexaData) { return RowOptions{}; };
    table.getColumnName = [](WexaData, int) { return std::string(); };
    table.setCellSymbol = [](WexaData, int, int, const char*) {};
    return table;
}

CurrentBuffer::CurrentBuffer(WexaData data)
    : container(static_cast<TavoContainer*>(data.track)),
      index(*static_cast<const decltype(TavoObj::bufferIndex)*>(data.container))
{}

bool CurrentBuffer::exists() const
{
    return index >= 0 && index < container->numBuffers;
}
