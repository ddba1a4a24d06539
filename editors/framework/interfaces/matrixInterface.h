// The tables of grids of cells: the frames of a track or a buffer~ ("matrix"), a track in every buffer
// ("summary"), the tracks of a buffer ("buffers_summary") and info lists ("info", "buffers_info").
//
// Not every grid can do everything. The members from `getColumnIndex` on may be null, and callers test them.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

enum class CellType
{
    number,      // in `value`
    integer,     // in `intValue`
    text,        // in `text`
    description, // what a cell shows in place of larger content, in `text`
    command,     // in `text`
    time,        // ms, in `value`
    none,
};

struct Cell
{
    CellType type = CellType::none;
    double value = 0;
    int intValue = 0;
    std::string text{};

    bool operator==(const Cell&) const = default;
};

struct CellLayout
{
    bool numericCells = false; // whatever is typed is stored as a number
    int firstRowNumber = 0;
};

struct RowOptions
{
    bool rowsEditable = false;
    bool appendRows = false; // new rows come at the end, not at the selected one
};

struct WexaMatrixInterface : WexaGuiInterface
{
    CellLayout (*getCellLayout)(WexaData) = nullptr;
    RowOptions (*getRowOptions)(WexaData) = nullptr;
    int (*getNumRows)(WexaData) = nullptr;
    int (*getNumColumns)(WexaData) = nullptr;
    /** Empty for a column without a name. */
    std::string (*getColumnName)(WexaData, int column) = nullptr;
    Cell (*getCell)(WexaData, int row, int column) = nullptr;
    void (*setCellValue)(WexaData, int row, int column, double value) = nullptr;
    void (*setCellSymbol)(WexaData, int row, int column, const char* text) = nullptr;

    /** -1 for a name that no column has. */
    int (*getColumnIndex)(WexaData, const char* name) = nullptr;

    /** Answers whether there was room. */
    bool (*insertRow)(WexaData, int row) = nullptr;
    void (*removeRows)(WexaData, FrameRange rows) = nullptr;

    // An entry in the info list of a row's track.
    Cell (*getCellInfo)(WexaData, int row, const char* key) = nullptr;
    void (*setCellInfo)(WexaData, int row, const char* key, const Cell&) = nullptr;

    /** The matrix of one frame as a grid of its own. It comes retained: give it to its table's `release`. */
    InnerData (*getFrameTrack)(WexaData, int row) = nullptr;
};
