// The functions behind the attributes, in this order: reading values from atoms, applying them to a track,
// storing them into a set, reading them back. The table at the end puts them together. Attributes that belong
// to the track's container slot are changed under the container lock, and listeners are notified after its
// release. Without the lock the track may leave its container at any time, so its owner is checked again when
// the lock is held.

#include "core/vocabulary/attrTable.h"

#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/support/atomValues.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/room.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"

#include <max/audio.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <string>

namespace {

using Set = TavoTrackAttrs;
using Values = TavoAttrValues;

// Kinds of values

bool anyValues(Values& v)
{
    return v.count >= 1;
}

bool number(Values& v)
{
    if (v.count < 1 || !tavoAtom_isNumber(*v.atoms)) return false;
    v.number = tavoAtom_getNumber(*v.atoms);
    return std::isfinite(v.number);
}

bool anySymbol(Values& v)
{
    if (v.count < 1 || v.atoms->a_type != A_SYM) return false;
    v.symbol = v.atoms->a_w.w_sym;
    return true;
}

/** Whether a word is only a unit, such as "s". */
bool isUnit(const t_atom& atom)
{
    int unit = TavoUnitNone;
    return atom.a_type == A_SYM &&
           tavoUnit_parse(gensym((std::string("1") + atom.a_w.w_sym->s_name).c_str()), &unit) >
               TavoNotGiven &&
           unit != TavoUnitNone;
}

/** Refuses "2 s", which would be read as two frames: a unit must follow its number without a blank. */
bool numberWithUnit(Values& v)
{
    if (v.count > 1 && isUnit(v.atoms[1])) return false;
    if (number(v)) return true;
    if (!anySymbol(v)) return false;
    v.number = tavoUnit_parse(v.symbol, &v.unit);
    return v.number > TavoNotGiven;
}

bool positiveNumberWithUnit(Values& v)
{
    return numberWithUnit(v) && v.number > 0.0;
}

bool yesOrNo(Values& v)
{
    v.number = tavoAtom_parseBool(v.count, v.atoms);
    return v.number >= 0.0;
}

bool ringTail(Values& v)
{
    v.number = 0.0;
    return v.count < 1 || (number(v) && v.number >= -1.0);
}

bool countOrZero(Values& v)
{
    if (!number(v)) return false;
    v.number = std::max(v.number, 0.0);
    return true;
}

bool twoNumbers(Values& v)
{
    return v.count >= 2 && number(v) && tavoAtom_isNumber(v.atoms[1]);
}

bool rate(Values& v)
{
    if (countOrZero(v)) return true;
    if (!anySymbol(v) || v.symbol != tavoTrackSymbols().audio) return false;
    v.number = sys_getsr();
    return v.number >= 0.0;
}

bool period(Values& v)
{
    if (!numberWithUnit(v)) return false;
    if (v.number <= 0.0 && !v.symbol) v.number = 1.0;
    return v.number > 0.0;
}

bool extraType(Values& v)
{
    if (number(v))
        return tavoInt_fromNumber(v.number) == TavoExtraNone ||
               tavoInt_fromNumber(v.number) == TavoExtraLabel;
    if (!anySymbol(v)) return false;
    v.number = tavoType_getId(v.symbol);
    return v.number >= 0.0;
}

int integer(const Values& v)
{
    return tavoInt_fromNumber(v.number);
}

/** A row or column count of the message "matrixdims". */
int dimension(const Values& v, int which)
{
    return std::max(tavoAtom_getInt(v.atoms[which]), 0);
}

// Changing a track

/** Runs a change of the track's slot under the lock of its container, then notifies listeners. `change`
    answers the track that stands in the slot afterwards, or NULL when it failed. Fails for a track that is in
    no container. */
template <typename Change>
bool convertInSlot(TavoTrack& track, Change change)
{
    TavoContainer* container = track.owner;
    if (!container) return true;
    int buffer, index;
    TavoTrack* converted;
    {
        TavoWriteGuard guard(container->lock);
        if (track.owner != container) return true;
        buffer = track.bufferIndex;
        index = track.trackIndex;
        converted = change(container, buffer, index);
    }
    if (!converted) return false;
    if (converted != &track) tavoContainer_notify(container, TavoTrackReplaced, buffer, index);
    return true;
}

/** Runs a change of what all buffers share of a track index, such as its name, in the same way. `change`
    answers whether it succeeded. */
template <typename Change>
bool changeIndex(TavoTrack& track, TavoContainerEvent event, Change change)
{
    TavoContainer* container = track.owner;
    if (!container) return true;
    int index;
    {
        TavoWriteGuard guard(container->lock);
        if (track.owner != container) return true;
        index = track.trackIndex;
        if (!change(container, index)) return false;
    }
    tavoContainer_notify(container, event, -1, event == TavoContentChanged ? -1 : index);
    return true;
}

bool applyMaxSize(TavoTrack& track, const Set*, const Values& v)
{
    const int capacity = std::max(tavoUnit_toFrames(v.number, v.unit, track.sampleRate), 1);
    if (capacity == track.capacity) return true;
    return convertInSlot(track, [=](TavoContainer* container, int buffer, int index) {
        return tavoContainer_setTrackMaxSize(container, buffer, index, capacity);
    });
}

bool applySize(TavoTrack& track, const Set*, const Values& v)
{
    const int size = tavoUnit_toFrames(v.number, v.unit, track.sampleRate);
    tavoTrack_noteLeftOut(&track, int64_t(size) - track.pendingSize);
    tavoTrack_setSize(&track, size);
    tavoTrack_changed(&track);
    return true;
}

bool setRingTail(TavoTrack& track, int tail, bool isRing)
{
    const bool done = convertInSlot(track, [=](TavoContainer* container, int buffer, int index) {
        return tavoContainer_setTrackRingTail(container, buffer, index, tail);
    });
    if (done) track.ringFlag = isRing;
    return done;
}

bool applyRing(TavoTrack& track, const Set*, const Values& v)
{
    // The tail must hold the frames that a player reads while one vector of sound is written.
    int tail = v.number > 0.0 ? 1 : 0;
    if (tail > 0 && !track.timeTags && track.sampleRate > 10.0) tail = std::max(tail, int(sys_getblksize()));
    return setRingTail(track, tail, tail > 0);
}

bool applyRingTail(TavoTrack& track, const Set*, const Values& v)
{
    return setRingTail(track, integer(v), v.number > 0.0);
}

bool setDimensions(TavoTrack& track, int rows, int cols)
{
    return convertInSlot(track, [=](TavoContainer* container, int buffer, int index) {
        return tavoContainer_setTrackMxDims(container, buffer, index, rows, cols);
    });
}

/** With two numbers, the first is a frame and the second its row count. */
bool applyRows(TavoTrack& track, const Set* set, const Values& v)
{
    if (v.count < 2 || !tavoAtom_isNumber(v.atoms[1]))
        return setDimensions(track, integer(v), set ? set->matrixCols : -1);

    if (!track.varRows) return false;
    const int frame = tavoTrack_clampIndex(&track, tavoAtom_getInt(v.atoms[0]));
    if (frame < 0) return true;
    tavoTrack_setVarRows(&track, frame, tavoAtom_getInt(v.atoms[1]));
    tavoTrack_changedWithFlags(&track, TavoTrackDataChanged);
    return true;
}

bool applyCols(TavoTrack& track, const Set* set, const Values& v)
{
    return integer(v) == track.cols || setDimensions(track, set ? set->matrixRows : -1, integer(v));
}

bool applyDims(TavoTrack& track, const Set*, const Values& v)
{
    return setDimensions(track, dimension(v, 1), dimension(v, 0));
}

bool applyVarRows(TavoTrack& track, const Set*, const Values& v)
{
    return convertInSlot(track, [&](TavoContainer* container, int buffer, int index) {
        return tavoContainer_setTrackVarRows(container, buffer, index, integer(v));
    });
}

bool applyTimeTagged(TavoTrack& track, const Set*, const Values& v)
{
    if ((track.timeTags != nullptr) == (v.number > 0.0)) return true;
    return convertInSlot(track, [&](TavoContainer* container, int buffer, int index) {
        return tavoContainer_setTrackTimeTagged(container, buffer, index, integer(v));
    });
}

bool applyExtraType(TavoTrack& track, const Set*, const Values& v)
{
    return convertInSlot(track, [&](TavoContainer* container, int buffer, int index) {
        return tavoContainer_setTrackNonNumType(container, buffer, index, integer(v));
    });
}

bool setRate(TavoTrack& track, double hertz)
{
    if (hertz == track.sampleRate) return true;
    tavoTrack_setSampleRate(&track, hertz);
    tavoTrack_changed(&track);
    return true;
}

bool applyRate(TavoTrack& track, const Set*, const Values& v)
{
    return setRate(track, v.number);
}

bool applyPeriod(TavoTrack& track, const Set*, const Values& v)
{
    return setRate(track, 1000.0 / tavoUnit_toMs(v.number, v.unit));
}

bool applyOffset(TavoTrack& track, const Set*, const Values& v)
{
    if (track.timeTags) return true;
    tavoTrack_setSampleOffset(&track, tavoUnit_toMs(v.number, v.unit));
    tavoTrack_changed(&track);
    return true;
}

bool applyEndTime(TavoTrack& track, const Set*, const Values& v)
{
    if (!track.timeTags) return true;
    tavoTrack_setEndTime(&track, tavoUnit_toMs(v.number, v.unit));
    tavoTrack_changed(&track);
    return true;
}

/** Sets info entries, or removes the entry of a key without a value. Commits after each entry, since
    listeners are told only one key at a time. */
bool applyInfo(TavoTrack& track, const Set*, const Values& v)
{
    for (int i = 0; i == 0 || i + 1 < v.count; i += 2) {
        if (v.atoms[i].a_type != A_SYM) continue;
        tavoTrack_setInfo(&track, v.atoms[i].a_w.w_sym, v.count > 1 ? &v.atoms[i + 1] : nullptr);
        tavoTrack_changed(&track);
    }
    return true;
}

bool applySilent(TavoTrack& track, const Set*, const Values& v)
{
    tavoTrack_setSilent(&track, v.number > 0.0);
    return true;
}

bool applyIndex(TavoTrack& track, const Set*, const Values& v)
{
    return changeIndex(track, TavoContentChanged, [&](TavoContainer* container, int index) {
        return tavoContainer_moveTrack(container, index, integer(v)) >= 0;
    });
}

bool applyName(TavoTrack& track, const Set*, const Values& v)
{
    return changeIndex(track, TavoTrackNameChanged, [&](TavoContainer* container, int index) {
        return tavoContainer_setTrackName(container, index, v.symbol) >= 0;
    });
}

bool applyColNames(TavoTrack& track, const Set*, const Values& v)
{
    return changeIndex(track, TavoTrackMxColNamesChanged, [&](TavoContainer* container, int index) {
        return tavoContainer_setTrackMxColNamesFromAtoms(container, index, v.atoms, v.count);
    });
}

// Filling a set

template <int32_t TavoTrackAttrValues::*field>
void storeInteger(Set& set, const Values& v)
{
    set.*field = integer(v);
}

/** Stores a value with its unit. It is converted to frames when the rate is known. */
template <double TavoTrackAttrValues::*value, int TavoTrackAttrValues::*unit>
void storeWithUnit(Set& set, const Values& v)
{
    set.*value = v.number;
    set.*unit = v.unit;
    tavoTrackAttrs_resolveUnits(&set);
}

constexpr auto storeSize = storeWithUnit<&TavoTrackAttrValues::sizeValue, &TavoTrackAttrValues::sizeUnit>;

void storeRing(Set& set, const Values& v)
{
    set.ring = set.ringTail = integer(v);
}

void storeRingTail(Set& set, const Values& v)
{
    set.ringTail = integer(v);
    set.ring = set.ringTail >= 1;
}

void storeRate(Set& set, const Values& v)
{
    set.sampleRate = v.number;
    set.rateFromPeriod = false;
    set.periodValue = TavoNotGiven;
    tavoTrackAttrs_resolveUnits(&set);
}

void storeEndTime(Set& set, const Values& v)
{
    set.endTime = tavoUnit_toMs(v.number, v.unit);
}

void storeInfo(Set& set, const Values& v)
{
    tavoHash_putAtoms(&set.info, v.count, v.atoms);
}

void storeName(Set& set, const Values& v)
{
    set.name = v.symbol;
}

void storeColNames(Set& set, const Values& v)
{
    tavoTrackAttrs_clearColNames(&set);
    // What isn't a word leaves its column without a name.
    for (int i = 0; i < v.count; ++i)
        tavoTrackAttrs_addColName(&set, v.atoms[i].a_type == A_SYM ? v.atoms[i].a_w.w_sym : nullptr);
}

void storeDims(Set& set, const Values& v)
{
    set.matrixCols = dimension(v, 0);
    set.matrixRows = dimension(v, 1);
}

void storeSelection(Set& set, const Values& v)
{
    set.selection = v.symbol->s_name;
}

void storeTimeScale(Set& set, const Values& v)
{
    set.timeScale = v.number;
}

// Reading back

int writeLong(t_atom* atom, int64_t value)
{
    atom_setlong(atom, value);
    return 1;
}

int writeFloat(t_atom* atom, double value)
{
    atom_setfloat(atom, value);
    return 1;
}

int writeSymbol(t_atom* atom, t_symbol* value)
{
    atom_setsym(atom, value);
    return 1;
}

int writeExtraType(t_atom* atom, int type)
{
    t_symbol* name = tavoType_getName(type);
    return name ? writeSymbol(atom, name) : 0;
}

int writeInfo(t_atom* atoms, const TavoHashTable& info, int room)
{
    int count = 0;
    t_atom* list = nullptr;
    tavoHash_getAtoms(&info, &count, &list);
    count = std::min(count, room);
    std::copy_n(list, count, atoms);
    sysmem_freeptr(list);
    return count;
}

/** Columns without a name answer their number. */
void writeColName(t_atom* atom, t_symbol* name, int col)
{
    if (name)
        atom_setsym(atom, name);
    else
        atom_setlong(atom, col);
}

template <int id>
int longFromSet(Set& set, t_atom* atoms)
{
    int32_t value;
    return tavoTrackAttrs_getLong(&set, id, &value) ? writeLong(atoms, value) : 0;
}

template <int id>
int floatFromSet(Set& set, t_atom* atoms)
{
    double value;
    return tavoTrackAttrs_getMsgFloat(&set, id, &value) ? writeFloat(atoms, value) : 0;
}

int ringFromSet(Set& set, t_atom* atoms)
{
    return set.ring >= 0 ? writeLong(atoms, set.ring > 0) : 0;
}

int silentFromSet(Set& set, t_atom* atoms)
{
    return set.silent >= 1 ? writeLong(atoms, set.silent) : 0;
}

int extraTypeFromSet(Set& set, t_atom* atoms)
{
    return set.extraType >= 0 ? writeExtraType(atoms, set.extraType) : 0;
}

int infoFromSet(Set& set, t_atom* atoms)
{
    return writeInfo(atoms, set.info, set.info.count * 2);
}

int nameFromSet(Set& set, t_atom* atoms)
{
    return set.name ? writeSymbol(atoms, set.name) : 0;
}

int colNamesFromSet(Set& set, t_atom* atoms)
{
    for (int i = 0; i < set.colNames.count; ++i) writeColName(&atoms[i], set.colNames.items[i], i);
    return set.colNames.count;
}

int dimsFromSet(Set& set, t_atom* atoms)
{
    if (set.matrixRows < 0 || set.matrixCols < 0) return 0;
    return writeLong(&atoms[0], set.matrixCols) + writeLong(&atoms[1], set.matrixRows);
}

int rowsFromTrack(const TavoTrack& track, t_atom* atoms, const Values& query)
{
    if (!track.varRows || track.size < 1 || query.count < 1 || !tavoAtom_isNumber(*query.atoms))
        return writeLong(atoms, track.rows);
    const int frame = tavoTrack_clampIndex(&track, tavoAtom_getInt(*query.atoms));
    return writeLong(atoms, track.varRows[tavoTrack_ringIndex(&track, frame)]);
}

int infoFromTrack(const TavoTrack& track, t_atom* atoms, const Values&)
{
    TavoReadGuard guard(track.infoLock);
    return writeInfo(atoms, track.info, track.info.count * 2);
}

/** Reads something that the container knows about the track, under the container lock. Answers 0 for a track
    that is in no slot. */
template <typename Read>
int fromSlot(const TavoTrack& track, Read read)
{
    const TavoContainer* container = track.owner;
    if (!container) return 0;
    TavoReadGuard guard(container->lock);
    return track.owner == container && track.trackIndex >= 0 ? read(container) : 0;
}

int indexFromTrack(const TavoTrack& track, t_atom* atoms, const Values&)
{
    return fromSlot(track, [&](const TavoContainer*) { return writeLong(atoms, track.trackIndex); });
}

int nameFromTrack(const TavoTrack& track, t_atom* atoms, const Values&)
{
    return fromSlot(track, [&](const TavoContainer* container) {
        t_symbol* name = tavoContainer_getTrackName(container, track.trackIndex);
        return name ? writeSymbol(atoms, name) : 0;
    });
}

int colNamesFromTrack(const TavoTrack& track, t_atom* atoms, const Values&)
{
    return fromSlot(track, [&](const TavoContainer* container) {
        for (int i = 0; i < track.cols; ++i)
            writeColName(&atoms[i], tavoContainer_getTrackMxColName(container, track.trackIndex, i), i);
        return track.cols;
    });
}

int dimsFromTrack(const TavoTrack& track, t_atom* atoms, const Values&)
{
    return writeLong(&atoms[0], track.cols) + writeLong(&atoms[1], track.rows);
}

// One value of a track, by the expression that reads it.
#define LONG_OF(expression)                                                                                  \
    [](const TavoTrack& track, t_atom* atoms, const Values&) { return writeLong(atoms, expression); }
#define FLOAT_OF(expression)                                                                                 \
    [](const TavoTrack& track, t_atom* atoms, const Values&) { return writeFloat(atoms, expression); }

}

using V = TavoTrackAttrValues;

// name, name in warnings; kind of value, into a set, onto a track; from a set, from a track;
// the most values, if more than one
constexpr TavoTrackAttribute tavoTrackAttributes[TavoNumTrackAttrs] = {
    {"<unknown>", nullptr, nullptr, nullptr, nullptr, nullptr, nullptr},
    {"maxsize", "'maxsize' or 'maxduration'", positiveNumberWithUnit,
     storeWithUnit<&V::maxSizeValue, &V::maxSizeUnit>, applyMaxSize, longFromSet<TavoAttrMaxSize>,
     LONG_OF(track.capacity)},
    {"size", "'size' or 'duration'", positiveNumberWithUnit, storeSize, applySize, longFromSet<TavoAttrSize>,
     LONG_OF(track.size)},
    {"ring", nullptr, yesOrNo, storeRing, applyRing, ringFromSet, LONG_OF(track.ringFlag >= 1)},
    {"ringtail", "'ringtail'", ringTail, storeRingTail, applyRingTail, longFromSet<TavoAttrRingTail>,
     LONG_OF(track.ringTail)},
    {"ringoffset", nullptr, nullptr, nullptr, nullptr, nullptr, FLOAT_OF(track.ringOffset)},
    {"matrixrows", "'matrixrows' or 'matrixdims'", countOrZero, storeInteger<&V::matrixRows>, applyRows,
     longFromSet<TavoAttrMatrixRows>, rowsFromTrack, 2},
    {"matrixcols", "'matrixcols' or 'matrixdims'", countOrZero, storeInteger<&V::matrixCols>, applyCols,
     longFromSet<TavoAttrMatrixCols>, LONG_OF(track.cols)},
    {"matrixvarrows", "'matrixvarrows' or 'matrixrowsvar'", yesOrNo, storeInteger<&V::matrixVarRows>,
     applyVarRows, longFromSet<TavoAttrMatrixVarRows>, LONG_OF(track.varRows != nullptr)},
    {"timetagged", "'timetagged'", yesOrNo, storeInteger<&V::timeTagged>, applyTimeTagged,
     longFromSet<TavoAttrTimeTagged>, LONG_OF(track.timeTags != nullptr)},
    {"samplerate", "'samplerate' or 'sampleperiod'", rate, storeRate, applyRate,
     floatFromSet<TavoAttrSampleRate>, FLOAT_OF(track.sampleRate)},
    {"framerate", nullptr, rate, storeRate, applyRate, floatFromSet<TavoAttrSampleRate>,
     FLOAT_OF(track.sampleRate)},
    {"sampleoffset", "'sampleoffset'", numberWithUnit, storeWithUnit<&V::offsetValue, &V::offsetUnit>,
     applyOffset, floatFromSet<TavoAttrSampleOffset>, FLOAT_OF(tavoTrack_getSampleOffset(&track))},
    {"endtime", nullptr, numberWithUnit, storeEndTime, applyEndTime, floatFromSet<TavoAttrEndTime>,
     FLOAT_OF(tavoTrack_getLastTime(&track))},
    {"extradata", "'extradata'", extraType, storeInteger<&V::extraType>, applyExtraType, extraTypeFromSet,
     [](const TavoTrack& track, t_atom* atoms, const Values&) {
         return writeExtraType(atoms, track.extraType);
     }},
    {"info", "'info'", anyValues, storeInfo, applyInfo, infoFromSet, infoFromTrack, INT_MAX},
    {"silent", "'silent'", yesOrNo, storeInteger<&V::silent>, applySilent, silentFromSet,
     LONG_OF(track.silent)},
    {"index", nullptr, number, storeInteger<&V::index>, applyIndex, longFromSet<TavoAttrIndex>,
     indexFromTrack},
    {"name", "'name'", anySymbol, storeName, applyName, nameFromSet, nameFromTrack},
    {"matrixcolnames", "'matrixcolnames'", anyValues, storeColNames, applyColNames, colNamesFromSet,
     colNamesFromTrack, INT_MAX},
    {"matrixdims", nullptr, twoNumbers, storeDims, applyDims, dimsFromSet, dimsFromTrack, 2},
    {"sampleperiod", nullptr, period, storeWithUnit<&V::periodValue, &V::periodUnit>, applyPeriod,
     floatFromSet<TavoAttrSamplePeriod>, FLOAT_OF(track.samplePeriod)},
    {"duration", nullptr, positiveNumberWithUnit, storeSize, applySize, floatFromSet<TavoAttrDuration>,
     FLOAT_OF(tavoTrack_getEndTime(&track, -1))},
    {"selection", "'selection'", anySymbol, storeSelection, nullptr, nullptr, nullptr},
    {"timescale", "'timescale'", number, storeTimeScale, nullptr, nullptr, nullptr},
    {"durationcol", "'durationcol'", number, storeInteger<&V::durationColumn>, nullptr, nullptr, nullptr},
};
