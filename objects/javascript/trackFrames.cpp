// The methods with which scripts read and write frames.
//
// They are simpler than the messages of the boxes: a frame always has all its atoms, so that a script can
// rely on their positions, and times are stored as they are given. Indices of frames, rows and columns are
// clamped to their ranges. Values after the last frame are ignored.

#include "objects/javascript/trackBridge.h"

#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/room.h"
#include "core/vocabulary/edit.h"
#include "core/vocabulary/mistakes.h"
#include "core/vocabulary/read.h"
#include "objects/client/atomList.h"
#include "objects/client/indexQueries.h"

namespace {

using On = TavoBoundTrack;

bool hasLabels(const TavoTrack* track)
{
    return track->extraType == TavoExtraLabel;
}

/** Removes a leading number from the atoms and returns it as an index, clamped to the range of `count`
    elements. `first` is the number of the first element. */
int takeIndex(TavoAtoms& atoms, int count, int first = 0)
{
    const std::optional<double> given = tavoBridge_getNumber(atoms, 0);
    if (!given) return 0;
    atoms = atoms.subspan(1);
    return std::min(std::max(tavoInt_fromNumber(*given), first) - first, std::max(count - 1, 0));
}

/** Whether a word stands where a method needs an index. It would count as 0, and the first frames would be
    overwritten. Reports it. */
bool refusesIndex(const On& on, TavoAtoms atoms)
{
    const t_symbol* word = tavoAtoms_getSymbol(atoms);
    if (!word || tavoBridge_getNumber(atoms, 0)) return false;
    object_error(&on.x->object, "invalid index '%s'", word->s_name);
    return true;
}

/** Warns of arguments that the track can't store. `id` is that of the track message that does the same as the
    method. */
void warnOfLoss(const On& on, int id, TavoAtoms atoms)
{
    const std::string loss =
        tavoTrackMsg_takeLoss(on.track, id, TavoAll, TavoAll, int(atoms.size()), atoms.data());
    if (!loss.empty())
        object_warn(&on.x->object, "track %s %s", tavotrackjavascript_nameTrack(on).c_str(), loss.c_str());
}

// The parts of a frame. Functions that read a part append its atoms; functions that write a part remove its
// atoms.

void readTime(const TavoTrack* track, int frame, std::vector<t_atom>& atoms)
{
    if (track->timeTags) atoms.push_back(tavoAtom_fromFloat(tavoTrack_getTimeTag(track, frame)));
}

void readValues(const TavoTrack* track, int frame, std::vector<t_atom>& atoms)
{
    for (const float value :
         std::span(tavoTrack_frameValues(track, frame), size_t(tavoTrack_frameSize(track))))
        atoms.push_back(tavoAtom_fromFloat(value));
}

void readLabel(const TavoTrack* track, int frame, std::vector<t_atom>& atoms)
{
    if (!hasLabels(track)) return;
    auto* label = static_cast<t_symbol*>(*tavoTrack_frameExtra(track, frame));
    atoms.push_back(tavoAtom_fromSym(label ? label : gensym("")));
}

/** Writes a number to an element of a frame's matrix; other atoms change nothing. If the element is in a row
    that the frame doesn't use yet, the row is used from now on. A 0 doesn't have this effect: unused rows
    read as zeros, and a script may write back what it has read. */
void writeValue(TavoTrack* track, int frame, int64_t place, const t_atom& atom)
{
    if (!tavoAtom_isNumber(atom)) return;
    const auto value = float(tavoAtom_getNumber(atom));
    if (value != 0.f) tavoTrack_growVarRows(track, frame, int(place / track->cols) + 1, true);
    tavoTrack_frameValues(track, frame)[place] = value;
}

void writeTime(TavoTrack* track, int frame, TavoAtoms& atoms)
{
    if (!track->timeTags || atoms.empty()) return;
    double& tag = track->timeTags[tavoTrack_ringIndex(track, frame)];
    tag = tavoAtoms_getTime(atoms, 0, tag);
    atoms = atoms.subspan(1);
}

void writeValues(TavoTrack* track, int frame, TavoAtoms& atoms)
{
    const size_t count = std::min(atoms.size(), size_t(tavoTrack_frameSize(track)));
    for (size_t i = 0; i < count; i++) writeValue(track, frame, int64_t(i), atoms[i]);
    atoms = atoms.subspan(count);
}

template <t_symbol* toLabel(const t_atom&)>
void writeLabel(TavoTrack* track, int frame, TavoAtoms& atoms)
{
    if (!hasLabels(track) || atoms.empty()) return;
    if (t_symbol* label = toLabel(atoms[0])) tavoTrack_setLabel(track, frame, label);
    atoms = atoms.subspan(1);
}

void commit(TavoTrack* track)
{
    tavoTrack_changedWithFlags(track, TavoTrackDataChanged);
}

// Reading

/** Reads frames. The arguments are [first [count]]; the default count is `byDefault`. */
template <auto... Read>
t_atom readFrames(const TavoTrack* track, TavoAtoms atoms, int byDefault)
{
    int count =
        tavoAtoms_beginWithNumber(atoms) ? tavoInt_fromNumber(tavoAtoms_getNumber(atoms, 1, 1)) : byDefault;
    const int first = takeIndex(atoms, track->size);
    count = std::min(count < 0 ? 1 : count, track->size - first);
    std::vector<t_atom> list;
    for (int frame = first; frame < first + count; frame++) (Read(track, frame, list), ...);
    return tavoBridge_list(list);
}

t_atom get(On& on, TavoAtoms atoms)
{
    return readFrames<readTime, readValues, readLabel>(on.track, atoms, 1);
}

t_atom getTime(On& on, TavoAtoms atoms)
{
    return on.track->timeTags ? readFrames<readTime>(on.track, atoms, on.track->size) : TavoNullAnswer;
}

t_atom getLabel(On& on, TavoAtoms atoms)
{
    return hasLabels(on.track) ? readFrames<readLabel>(on.track, atoms, on.track->size) : TavoNullAnswer;
}

t_atom readMatrices(TavoTrack* track, int row, int column, TavoAtoms range)
{
    TavoAtomList list;
    const int count = tavoTrackMsg_getMatrix(track, row, column, int(range.size()), range.data(),
                                             {nullptr, &list.capacity, &list.atoms}, false);
    return tavoBridge_list({list.atoms, size_t(count)});
}

t_atom getMatrix(On& on, TavoAtoms atoms)
{
    return readMatrices(on.track, TavoAll, TavoAll, atoms);
}

t_atom getColumn(On& on, TavoAtoms atoms)
{
    const int column = takeIndex(atoms, on.track->cols, 1);
    return readMatrices(on.track, TavoAll, column, atoms);
}

t_atom getRow(On& on, TavoAtoms atoms)
{
    const int row = takeIndex(atoms, on.track->rows, 1);
    return readMatrices(on.track, row, TavoAll, atoms);
}

template <auto Find>
t_atom getIndex(On& on, TavoAtoms atoms)
{
    double time;
    const bool isGiven = !atoms.empty() && tavoAtom_parseTime(atoms[0], &time);
    return tavoAtom_fromFloat(isGiven ? Find(on.track, time) : 0);
}

// Writing

/** Writes frames. The arguments are [index] and the atoms of one frame after the other. */
template <int Id, auto... Write>
void writeFrames(On& on, TavoAtoms atoms)
{
    if (Id != TavoMsgSetLabel && refusesIndex(on, atoms)) return; // "setlabel" may come without an index
    warnOfLoss(on, Id, atoms);
    for (int frame = takeIndex(atoms, on.track->size); frame < on.track->size && !atoms.empty(); frame++)
        (Write(on.track, frame, atoms), ...);
    commit(on.track);
}

void setSelected(TavoTrack* track, int frame, int row, int column, const t_atom& value)
{
    if (!track->data) return;
    const TavoSelection places = tavoTrack_getSelectionLayout(track, -1, row, column);
    for (int64_t i = 0; i < places.count; i++)
        writeValue(track, frame, places.start + i * places.stride, value);
}

/** Writes a row or column of several frames. The arguments are [frame] and a value for each frame. */
void setLine(const On& on, int row, int column, TavoAtoms atoms)
{
    if (refusesIndex(on, atoms)) return;
    TavoTrack* track = on.track;
    const int first = takeIndex(atoms, track->size);
    for (int i = 0; i < int(atoms.size()) && first + i < track->size; i++)
        setSelected(track, first + i, row, column, atoms[i]);
    commit(track);
}

void setColumn(On& on, TavoAtoms atoms)
{
    if (refusesIndex(on, atoms)) return;
    const int column = takeIndex(atoms, on.track->cols, 1);
    setLine(on, TavoAll, column, atoms);
}

void setRow(On& on, TavoAtoms atoms)
{
    if (refusesIndex(on, atoms)) return;
    const int row = takeIndex(atoms, on.track->rows, 1);
    setLine(on, row, TavoAll, atoms);
}

// Filling. These functions return how many atoms they have used.

size_t countTimes(const TavoTrack* track, TavoAtoms atoms)
{
    double time;
    size_t count = 0;
    while (track->timeTags && count < std::min<size_t>(atoms.size(), 2) &&
           tavoAtom_parseTime(atoms[count], &time))
        count++;
    return count;
}

size_t fillTimes(TavoTrack* track, TavoAtoms atoms)
{
    const size_t count = countTimes(track, atoms);
    if (count < 1) return 0;
    const double start = tavoAtoms_getTime(atoms, 0, 0.0);
    const double step = std::max(tavoAtoms_getTime(atoms, 1, track->samplePeriod), 0.0);
    for (int i = 0; i < track->size; i++) track->timeTags[tavoTrack_ringIndex(track, i)] = start + i * step;
    return count;
}

size_t fillValues(TavoTrack* track, TavoAtoms atoms)
{
    for (int i = 0; i < track->size; i++) {
        if (TavoAtoms values = atoms; values.size() == 1)
            setSelected(track, i, TavoAll, TavoAll, values[0]);
        else
            writeValues(track, i, values);
    }
    return std::min(atoms.size(), size_t(tavoTrack_frameSize(track)));
}

template <t_symbol* toLabel(const t_atom&)>
size_t fillLabels(TavoTrack* track, TavoAtoms atoms)
{
    t_symbol* label = atoms.empty() ? nullptr : toLabel(atoms[0]);
    if (!label || !hasLabels(track)) return 0;
    for (int i = 0; i < track->size; i++) *tavoTrack_frameExtra(track, i) = label;
    return 1;
}

template <int Id, auto... Fill>
void fill(On& on, TavoAtoms atoms)
{
    // Times alone would move all frames; "filltime" is there for that.
    const bool needsValues = Id == TavoMsgFill && on.track->timeTags && on.track->data && !atoms.empty();
    if (needsValues && countTimes(on.track, atoms) == atoms.size())
        return object_error(&on.x->object, "missing value behind the start time in fill message");
    if (Id != TavoMsgFill) warnOfLoss(on, Id, atoms);
    size_t used = 0;
    ((used += Fill(on.track, atoms.subspan(used))), ...);
    if (used > 0) commit(on.track);
}

template <int Id>
void message(On& on, TavoAtoms atoms)
{
    const int count = int(atoms.size());
    const std::string mistake = tavoTrackMsg_findMistake(on.track, Id, TavoAll, TavoAll, count, atoms.data());
    if (!mistake.empty()) return object_error(&on.x->object, "%s", mistake.c_str());
    warnOfLoss(on, Id, atoms);
    tavoTrackMsg_dispatch(on.track, Id, count, atoms.data());
    if (const int leftOut = tavoTrack_takeLeftOut(on.track))
        object_warn(&on.x->object, TavoFullTrackWarning, tavotrackjavascript_nameTrack(on).c_str(), leftOut);
}

/** Inserts frames. The index may be a text, as in all methods. */
void insertFrames(On& on, TavoAtoms atoms)
{
    std::vector<t_atom> frames(atoms.begin(), atoms.end());
    if (const std::optional<double> index = tavoBridge_getNumber(atoms, 0))
        frames[0] = tavoAtom_fromFloat(*index);
    message<TavoMsgInsert>(on, frames);
}

void removeFrames(On& on, TavoAtoms atoms)
{
    if (refusesIndex(on, atoms) || refusesIndex(on, atoms.subspan(std::min<size_t>(atoms.size(), 1)))) return;
    const int first = tavoInt_fromNumber(tavoBridge_getNumber(atoms, 0).value_or(0));
    const int count = tavoInt_fromNumber(tavoBridge_getNumber(atoms, 1).value_or(1));
    if (tavoTrack_removeFrames(on.track, first, count, 0.0) > 0) tavoTrack_changed(on.track);
}

constexpr t_atom zero = {A_FLOAT, {.w_float = 0.0}};

constexpr TavoBridgeMethod<On> methods[] = {
    {"get", nullptr, get},
    {"gettime", nullptr, getTime},
    {"getlabel", nullptr, getLabel},
    {"getmatrix", nullptr, getMatrix},
    {"getmxcolumn", nullptr, getColumn},
    {"getmxrow", nullptr, getRow},
    {"getindex", nullptr, getIndex<tavoTrackClient_getIndex>, zero},
    {"getnextindex", nullptr, getIndex<tavoTrackClient_getNextIndex>, zero},
    {"getfloatindex", nullptr, getIndex<tavoTrackClient_getFloatIndex>, zero},
    {"set", writeFrames<TavoMsgSet, writeTime, writeValues, writeLabel<tavoAtom_toLabelOfFrame>>},
    {"settime", writeFrames<TavoMsgSetTime, writeTime>},
    {"setmatrix", writeFrames<0, writeValues>}, // 0: no warnings, since its values may end within a frame
    {"setlabel", writeFrames<TavoMsgSetLabel, writeLabel<tavoAtom_toLabel>>},
    {"setmxcolumn", setColumn},
    {"setmxrow", setRow},
    {"fill", fill<TavoMsgFill, fillTimes, fillValues, fillLabels<tavoAtom_toLabelOfFrame>>},
    {.name = "filltime", .act = fill<TavoMsgFillTime, fillTimes>, .most = 2},
    {"fillmatrix", fill<TavoMsgFillMatrix, fillValues>},
    {.name = "filllabel", .act = fill<TavoMsgFillLabel, fillLabels<tavoAtom_toLabel>>, .most = 1},
    {"insert", insertFrames},
    {"append", message<TavoMsgAppend>},
    {.name = "remove", .act = removeFrames, .most = 2},
    {"clear", message<TavoMsgClear>},
    {"clearall", message<TavoMsgClearAll>},
};

}

void tavotrackjavascript_addFrameMethods(t_class* c)
{
    tavoBridge_addMethods<On, methods>(c);
}
