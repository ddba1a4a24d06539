// Shows the entries of a track's or a buffer's info list as keys and values, in the tables "info" and
// "buffers_info". One template serves both: a list is opened for reading or for changing, and notifies the
// listeners of its own changes.

#include "core/container/info.h"

#include "core/container/listeners.h"
#include "core/track/info.h"
#include "gui/tables/access.h"
#include "gui/tables/cells.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/watches.h"

namespace {

enum Column : int
{
    keyColumn,
    valueColumn,
    numColumns
};

struct Entry
{
    t_symbol* key = nullptr; // null: the entry doesn't exist
    t_atom value{};
};

struct TrackInfo
{
    static int number(WexaData) { return 0; }

    static int size(WexaData data)
    {
        const TavoReadGuard guard(trackOf(data)->infoLock);
        return trackOf(data)->info.count;
    }

    static Entry get(WexaData data, int row)
    {
        Entry entry;
        tavoTrack_getInfoAt(trackOf(data), row, &entry.key, &entry.value);
        return entry;
    }

    /** Sets the value of an entry. If the value is null, removes the entry. */
    static void setAt(WexaData data, int row, t_symbol* key, const t_atom* value)
    {
        TrackEdit edit(data);
        tavoTrack_setInfoAt(edit.track, row, key, value);
        edit.changed();
    }

    static void put(WexaData data, t_symbol* key, const t_atom& value)
    {
        TrackEdit edit(data);
        tavoTrack_setInfo(edit.track, key, &value);
        edit.changed();
    }
};

struct BufferInfo
{
    static int number(WexaData data) { return CurrentBuffer(data).index; }

    static int size(WexaData data)
    {
        const CurrentBuffer buffer(data);
        if (!buffer.exists()) return 0;
        const TavoReadGuard guard(buffer.container->bufferInfoLock);
        const TavoHashTable* entries = tavoContainer_getBufferInfoTable(buffer.container, buffer.index);
        return entries ? entries->count : 0;
    }

    static Entry get(WexaData data, int row)
    {
        const CurrentBuffer buffer(data);
        Entry entry;
        tavoContainer_getBufferInfoAtIndex(buffer.container, row, &entry.key, &entry.value, buffer.index);
        return entry;
    }

    static void setAt(WexaData data, int row, t_symbol* key, const t_atom* value)
    {
        const CurrentBuffer buffer(data);
        const ContainerLock lock(buffer.container);
        tavoContainer_setBufferInfoAtIndex(buffer.container, buffer.index, row, key, value);
        itavo_postEditNotification(buffer.container, buffer.index, value ? row : -1, TavoBufferInfoChanged);
    }

    static void put(WexaData data, t_symbol* key, const t_atom& value)
    {
        const CurrentBuffer buffer(data);
        const ContainerLock lock(buffer.container);
        tavoContainer_setBufferInfo(buffer.container, buffer.index, key, &value);
        itavo_postEditNotification(buffer.container, buffer.index, -1, TavoBufferInfoChanged);
    }
};

/** What a row stands for: the number of its list and its key, because several lists may have the same
    keys. */
template <typename List>
std::pair<int, t_symbol*> getSubject(WexaData data, int row)
{
    return {List::number(data), List::get(data, row).key};
}

template <typename List>
Cell getCell(WexaData data, int row, int column)
{
    const Entry entry = List::get(data, row);
    if (!entry.key) return {};
    return column == keyColumn ? symbolCell(entry.key) : itavo_cellOfAtom(entry.value);
}

template <typename List>
void setCellValue(WexaData data, int row, int column, double number)
{
    const t_atom value = tavoAtom_fromFloat(number);
    if (column == valueColumn && List::get(data, row).key) List::setAt(data, row, nullptr, &value);
}

template <typename List>
void setCellSymbol(WexaData data, int row, int column, const char* text)
{
    Entry entry = List::get(data, row);
    if (!entry.key) return;
    if (column == keyColumn)
        entry.key = gensym(text);
    else
        entry.value = tavoAtom_fromSym(gensym(text));
    List::setAt(data, row, entry.key, &entry.value);
}

template <typename List>
WexaMatrixInterface makeTable(const WexaGuiInterface& head)
{
    WexaMatrixInterface table = itavo_cellTable(head);
    table.defaultAttributes =
        "bgcolor 182 200 218, header bgcolor 169 188 211, header bordercolor 134 154 185, "
        "header visible columns, grid color 126 166 183, header fontstyle bold";
    table.holdElement = &itavo_holdRow<getSubject<List>>;
    table.followFrames = [](WexaData) { return std::unique_ptr<FrameFollower>(); };
    table.getRowOptions = [](WexaData) { return RowOptions{.rowsEditable = true, .appendRows = true}; };
    table.getNumRows = &List::size;
    table.getNumColumns = [](WexaData) { return int(numColumns); };
    table.getColumnName = [](WexaData, int column) {
        return std::string(column == keyColumn ? "Info Key" : column == valueColumn ? "Info Value" : "");
    };
    table.getCell = &getCell<List>;
    table.setCellValue = &setCellValue<List>;
    table.setCellSymbol = &setCellSymbol<List>;
    table.insertRow = [](WexaData data, int) {
        t_symbol* undefined = gensym("<undefined>");
        for (int row = List::size(data); row-- > 0;)
            if (List::get(data, row).key == undefined) return false;
        List::put(data, undefined, tavoAtom_fromSym(undefined));
        return true;
    };
    table.removeRows = [](WexaData data, FrameRange rows) {
        for (int row = rows.end(); row-- > rows.first;) List::setAt(data, row, nullptr, nullptr);
    };
    return table;
}

}

WexaMatrixInterface itavo_makeInfoTable()
{
    return makeTable<TrackInfo>(itavo_singleTrackHead("info"));
}

WexaMatrixInterface itavo_makeBuffersInfoTable()
{
    return makeTable<BufferInfo>(itavo_containerHead("buffers_info"));
}
