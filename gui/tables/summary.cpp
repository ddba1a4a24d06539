// The tables "summary" and "buffers_summary": a row for each track, a column for each of its properties.
//
// The table "summary" shows the tracks of one slot in all buffers, "buffers_summary" all tracks of the
// current buffer. A property knows how it is read and set; each table is a list of properties under names of
// its own.

#include "container/messages/lostRoom.h"
#include "container/messages/predefinedTracks.h"
#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/support/atomValues.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "gui/tables/access.h"
#include "gui/tables/cells.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/watches.h"

#include <cstdio>

namespace {

/** The place of a row's track in the container. */
struct Place
{
    /** The track, or null if there is none. The caller must hold the container's lock. */
    TavoTrack* track() const
    {
        const bool exists = container && buffer >= 0 && buffer < container->numBuffers && slot >= 0;
        return exists ? tavoContainer_getTrack(container, buffer, slot) : nullptr;
    }

    TavoContainer* container;
    int buffer;
    int slot;
};

struct Property
{
    Cell (*get)(const Place&, const TavoTrack&);
    void (*setValue)(const Place&, double) = nullptr;
    void (*setText)(const Place&, const char*) = nullptr;
};

// Reading

template <auto field>
Cell read(const Place&, const TavoTrack& track)
{
    if constexpr (std::is_pointer_v<std::remove_cvref_t<decltype(track.*field)>>)
        return textCell(track.*field ? "yes" : "no");
    else if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(track.*field)>>)
        return integerCell(track.*field);
    else
        return numberCell(track.*field);
}

Cell readInfoText(const TavoTrack& track, const char* key)
{
    t_symbol* text = nullptr;
    tavoTrack_getInfoSym(&track, gensym(key), &text);
    return symbolCell(text);
}

Cell readMaxSizeOrDuration(const Place&, const TavoTrack& track)
{
    if (!track.timeTags) return integerCell(track.capacity);
    const double end = tavoTrack_getEndTime(&track, -1);
    return numberCell(end != 0 ? end : track.capacity);
}

Cell readBufferName(const Place& place, const TavoTrack&)
{
    const t_symbol* name = tavoContainer_getBufferName(place.container, place.buffer);
    return name ? symbolCell(name) : textCell(std::to_string(place.buffer));
}

Cell readExtraType(const Place&, const TavoTrack& track)
{
    if (track.extraType == TavoExtraNone) return textCell("none");
    if (track.extraType == TavoExtraLabel) return textCell("label");
    const t_symbol* name = tavoType_getName(track.extraType);
    return name || track.extraType < TavoExtraTypesFull ? symbolCell(name) : textCell("<user type>");
}

// Setting

/** Changes a property within the same track object. */
template <auto set>
void change(const Place& place, double value)
{
    TrackEdit edit({place.track(), place.container});
    set(edit.track, value);
    edit.changed();
}

/** Other numbers are refused: a slip such as "-3" or "0.5" would count as 0, and remove all frames or values. */
bool isCount(double value)
{
    return value == 0 || value >= 1;
}

void setSize(TavoTrack* track, double frames)
{
    if (isCount(frames)) tavoTrack_setSize(track, tavoInt_fromNumber(frames));
}

/** For rates and periods. 0 is refused: it would be replaced by the least possible number, which puts the frames days
    apart, or all at one time. */
template <auto set>
void setPositive(TavoTrack* track, double value)
{
    if (value > 0) set(track, value);
}

void keepAsItIs(TavoTrack*, double) {}

TavoContext contextOf(const Place& place)
{
    MaxTavo* data = itavo_getData(place.container);
    return {.data = data, .verbose = data->verbose != 0, .warn = &data->object};
}

/** Changes a property by replacing the track by a new one. */
template <auto convert>
void replace(const Place& place, double value)
{
    convert(place.container, place.buffer, place.slot, tavoInt_fromNumber(value));
    itavo_postEditNotification(place.container, place.buffer, place.slot, TavoTrackReplaced);
}

template <auto convert>
void replaceByCount(const Place& place, double value)
{
    if (isCount(value)) replace<convert>(place, value);
}

/** A number below 1 is refused: it stands for the usual size, and frames beyond that would be lost. */
void setMaxSize(const Place& place, double frames)
{
    if (frames < 1) return;
    const int before = tavoTrack_getShownSize(place.track());
    replace<tavoContainer_setTrackMaxSize>(place, frames);
    tavoContext_warnOfLostRoom(contextOf(place), place.track(), before);
}

/** With time tags the cell shows the track's end in ms, so a number that is typed there must remove no frames. */
void setMaxSizeOrDuration(const Place& place, double frames)
{
    const TavoTrack& track = *place.track();
    if (frames >= 1) setMaxSize(place, std::max<double>(frames, track.timeTags ? track.size : 0));
}

template <auto convert>
void replaceByFlag(const Place& place, double value)
{
    replace<convert>(place, tavoInt_fromNumber(value) != 0);
}

template <auto convert>
void replaceByAnswer(const Place& place, const char* text)
{
    const std::string_view answer = text;
    if (answer == "yes" || answer == "no") replace<convert>(place, answer == "yes");
}

void setRows(TavoContainer* container, int buffer, int slot, int rows)
{
    tavoContainer_setTrackMxDims(container, buffer, slot, rows, -1);
}

void setColumns(TavoContainer* container, int buffer, int slot, int columns)
{
    tavoContainer_setTrackMxDims(container, buffer, slot, -1, columns);
}

void setExtraType(const Place& place, const char* text)
{
    const std::string_view name = text;
    const int type = name == "none"    ? TavoExtraNone
                     : name == "label" ? TavoExtraLabel
                                       : tavoType_getId(gensym(text));
    if (type >= 0) replace<tavoContainer_setTrackNonNumType>(place, type);
}

void setBufferName(const Place& place, const char* name)
{
    tavoContainer_setBufferName(place.container, place.buffer, gensym(name));
    itavo_postEditNotification(place.container, place.buffer, -1, TavoBufferNameChanged);
}

void setTrackName(const Place& place, const char* name)
{
    if (tavoPredef_refuseName(contextOf(place), place.slot, gensym(name))) return;
    tavoContainer_setTrackName(place.container, place.slot, gensym(name));
    itavo_postEditNotification(place.container, -1, place.slot, TavoTrackNameChanged);
}

// The properties, and the columns that show them

using Track = TavoTrack;

constexpr Property snap{
    [](const Place&, const Track&) { return Cell{.type = CellType::command, .text = "snap"}; }};
constexpr Property fileName{[](const Place&, const Track& track) { return readInfoText(track, "FileName"); }};
constexpr Property filePath{[](const Place&, const Track& track) { return readInfoText(track, "FilePath"); }};
constexpr Property duration{
    [](const Place&, const Track& track) { return numberCell(tavoTrack_getEndTime(&track, -1)); }};
constexpr Property maxSize{&read<&Track::capacity>, &setMaxSize};
constexpr Property size{&read<&Track::size>, &change<setSize>};
constexpr Property matrixRows{&read<&Track::rows>, &replaceByCount<setRows>};
constexpr Property matrixColumns{&read<&Track::cols>, &replaceByCount<setColumns>};
constexpr Property ringTail{&read<&Track::ringTail>, &change<keepAsItIs>};
constexpr Property ringOffset{&read<&Track::ringOffset>, &change<keepAsItIs>};
constexpr Property sampleRate{&read<&Track::sampleRate>, &change<setPositive<tavoTrack_setSampleRate>>};
constexpr Property samplePeriod{&read<&Track::samplePeriod>, &change<setPositive<tavoTrack_setSamplePeriod>>};
constexpr Property sampleOffset{
    [](const Place&, const Track& track) { return numberCell(tavoTrack_getSampleOffset(&track)); },
    &change<tavoTrack_setSampleOffset>};
constexpr Property trackName{[](const Place& place, const Track&) {
                                 return symbolCell(tavoContainer_getTrackName(place.container, place.slot));
                             },
                             nullptr, &setTrackName};

template <auto array, auto convert>
constexpr Property yesOrNo{&read<array>, &replaceByFlag<convert>, &replaceByAnswer<convert>};

struct Column
{
    std::string_view name;
    Property property;
};

/** The rows and columns of "summary": one slot in every buffer. */
struct Buffers
{
    static constexpr Column columns[] = {
        {"snap", snap},
        {"filename", fileName},
        {"duration", duration},
        {"maxsize", {&readMaxSizeOrDuration, &setMaxSizeOrDuration}},
        {"samplerate", sampleRate},
        {"matrixrows", matrixRows},
        {"matrixcolumns", matrixColumns},
        {"buffername", {&readBufferName, nullptr, &setBufferName}},
        {"size", size},
        {"filepath", filePath},
        {"sampleperiod", samplePeriod},
        {"sampleoffset", sampleOffset},
        {"ringtail", ringTail},
        {"ringoffset", ringOffset},
    };

    static TavoContainer* container(WexaData data) { return containerOf(data); }
    static Place place(WexaData data, int row) { return {container(data), row, trackOf(data)->trackIndex}; }
    static int count(const TavoContainer& container) { return container.numBuffers; }
};

/** The rows and columns of "buffers_summary": every slot in the current buffer. */
struct Slots
{
    static constexpr Column columns[] = {
        {"track name", trackName},
        {"file name", fileName},
        {"file path", filePath},
        {"max size", maxSize},
        {"size", size},
        {"ring tail", ringTail},
        {"ring offset", ringOffset},
        {"matrix columns", matrixColumns},
        {"matrix rows", matrixRows},
        {"matrix var rows", yesOrNo<&Track::varRows, tavoContainer_setTrackVarRows>},
        {"extra data", {&readExtraType, &replaceByFlag<tavoContainer_setTrackNonNumType>, &setExtraType}},
        {"time-tagged", yesOrNo<&Track::timeTags, tavoContainer_setTrackTimeTagged>},
        {"sample rate", sampleRate},
        {"sample period", samplePeriod},
        {"sample offset", sampleOffset},
    };

    static TavoContainer* container(WexaData data) { return CurrentBuffer(data).container; }
    static Place place(WexaData data, int row) { return {container(data), CurrentBuffer(data).index, row}; }
    static int count(const TavoContainer& container) { return container.numTracks; }
};

template <typename Rows>
const Column* findColumn(int column)
{
    return size_t(column) < std::size(Rows::columns) ? &Rows::columns[column] : nullptr;
}

template <typename Rows>
const TavoTrack* getTrack(WexaData data, int row)
{
    return Rows::place(data, row).track();
}

template <typename Rows>
Cell getCell(WexaData data, int row, int index)
{
    const Column* column = findColumn<Rows>(index);
    const Place place = Rows::place(data, row);
    return column && place.track() ? column->property.get(place, *place.track()) : Cell{};
}

template <typename Rows, auto setter, typename Value>
void setCell(WexaData data, int row, int index, Value value)
{
    const ContainerLock lock(Rows::container(data), true);
    const Column* column = findColumn<Rows>(index);
    const Place place = Rows::place(data, row);
    if (column && column->property.*setter && place.track()) (column->property.*setter)(place, value);
}

template <typename Rows>
std::string getColumnName(WexaData, int index)
{
    const Column* column = findColumn<Rows>(index);
    return std::string(column ? column->name : "");
}

template <typename Rows>
WexaMatrixInterface makeTable(const WexaGuiInterface& head)
{
    WexaMatrixInterface table = itavo_cellTable(head);
    table.holdElement = &itavo_holdRow<getTrack<Rows>>;
    table.followFrames = [](WexaData) { return std::unique_ptr<FrameFollower>(); };
    table.getCellLayout = [](WexaData) { return CellLayout{.firstRowNumber = 1}; };
    table.getNumRows = [](WexaData data) {
        return Rows::container(data) ? Rows::count(*Rows::container(data)) : 0;
    };
    table.getNumColumns = [](WexaData) { return int(std::size(Rows::columns)); };
    table.getColumnName = &getColumnName<Rows>;
    table.getCell = &getCell<Rows>;
    table.setCellValue = &setCell<Rows, &Property::setValue>;
    table.setCellSymbol = &setCell<Rows, &Property::setText>;
    return table;
}

// Functions that only "summary" has

int getColumnIndex(WexaData, const char* text)
{
    const std::string_view name = std::string_view(text) == "maxduration" ? "maxsize" : text;
    const Column* found = std::ranges::find(Buffers::columns, name, &Column::name);
    return found == std::end(Buffers::columns) ? -1 : int(found - Buffers::columns);
}

Cell getCellInfo(WexaData data, int row, const char* key)
{
    const TavoTrack* track = Buffers::place(data, row).track();
    t_atom value;
    if (!track) return {};
    if (!tavoTrack_getInfo(track, gensym(key), &value)) return numberCell(0);
    if (value.a_type != A_OBJ) return itavo_cellOfAtom(value);
    char text[64];
    std::snprintf(text, sizeof text, "[object %p]", static_cast<void*>(value.a_w.w_obj));
    return {.type = CellType::description, .text = text};
}

/** Sets an entry of a track's info. */
void setCellInfo(WexaData data, int row, const char* key, const Cell& cell)
{
    const ContainerLock lock(containerOf(data), true);
    TavoTrack* track = Buffers::place(data, row).track();
    if (!track) return;
    TrackEdit edit({track, containerOf(data)});
    const t_atom value = cell.type == CellType::integer  ? tavoAtom_fromLong(cell.intValue)
                         : cell.type == CellType::number ? tavoAtom_fromFloat(cell.value)
                                                         : tavoAtom_fromSym(gensym(cell.text.c_str()));
    tavoTrack_setInfo(track, gensym(key), &value);
    edit.changed();
}

}

WexaMatrixInterface itavo_makeSummaryTable()
{
    WexaMatrixInterface table = makeTable<Buffers>(itavo_trackHead("summary"));
    table.defaultAttributes = "bgcolor 227 227 227";
    table.getColumnName = [](WexaData data, int column) {
        const std::string name = getColumnName<Buffers>(data, column);
        return name == "maxsize" && trackOf(data)->timeTags ? "maxduration" : name;
    };
    table.getColumnIndex = &getColumnIndex;
    table.getCellInfo = &getCellInfo;
    table.setCellInfo = &setCellInfo;
    return table;
}

WexaMatrixInterface itavo_makeBuffersSummaryTable()
{
    return makeTable<Slots>(itavo_containerHead("buffers_summary"));
}
