// Sets of track attributes.
//
// For attributes that are single numbers, a function maps the id to a field, whose value says whether it was
// given. TavoTrackAttrValues is copied and reset by one assignment. The info table and the column names own
// memory, so each function that copies, resets or frees a set handles them itself.

#include "core/track/attrs.h"

#include "core/support/hashSets.h"
#include "core/track/frames.h"
#include "core/track/time.h"

#include <algorithm>
#include <new>

namespace {

using Values = TavoTrackAttrValues;

/** The field of an integer attribute. NULL for all other attributes. */
int32_t Values::*longField(int id)
{
    switch (id) {
    case TavoAttrMaxSize: return &Values::maxSize;
    case TavoAttrSize: return &Values::size;
    case TavoAttrRing: return &Values::ring;
    case TavoAttrRingTail: return &Values::ringTail;
    case TavoAttrMatrixRows: return &Values::matrixRows;
    case TavoAttrMatrixCols: return &Values::matrixCols;
    case TavoAttrMatrixVarRows: return &Values::matrixVarRows;
    case TavoAttrTimeTagged: return &Values::timeTagged;
    case TavoAttrExtraData: return &Values::extraType;
    case TavoAttrSilent: return &Values::silent;
    case TavoAttrIndex: return &Values::index;
    default: return nullptr;
    }
}

double Values::*floatField(int id)
{
    switch (id) {
    case TavoAttrSampleRate: return &Values::sampleRate;
    case TavoAttrSampleOffset: return &Values::sampleOffset;
    case TavoAttrEndTime: return &Values::endTime;
    default: return nullptr;
    }
}

/** Whether a 0 in this set means 1: a track that has rows also has columns, and the other way round. */
bool atLeastOne(const Values& set, int id)
{
    const bool hasRows = set.matrixRows >= 1;
    const bool hasCols = set.matrixCols >= 1;
    return (id == TavoAttrMaxSize && (hasRows || hasCols)) || (id == TavoAttrMatrixRows && hasCols) ||
           (id == TavoAttrMatrixCols && hasRows);
}

int32_t takeLong(TavoTrackAttrs* set, int id, int32_t otherwise)
{
    int32_t value = otherwise;
    tavoTrackAttrs_getLong(set, id, &value);
    return value;
}

/** Forgets the range of frames that was noted as changed while a new track was made. */
TavoTrack* withoutRange(TavoTrack* track)
{
    track->changedFrom = track->changedCount = 0;
    return track;
}

}

void tavoTrackAttrs_init(TavoTrackAttrs* set)
{
    new (set) TavoTrackAttrs;
    tavoHash_init(&set->info, 1);
}

void tavoTrackAttrs_reset(TavoTrackAttrs* set)
{
    static_cast<Values&>(*set) = {};
    set->ring = 0;
    tavoHash_clear(&set->info);
    tavoTrackAttrs_clearColNames(set);
}

void tavoTrackAttrs_deinit(TavoTrackAttrs* set)
{
    tavoHash_deinit(&set->info);
    tavoSymbolArray_deinit(&set->colNames);
}

void tavoTrackAttrs_copy(TavoTrackAttrs* dst, const TavoTrackAttrs* src)
{
    if (dst == src) return;
    static_cast<Values&>(*dst) = *src;
    tavoHash_clear(&dst->info);
    tavoHash_copy(&dst->info, &src->info);
    tavoSymbolArray_copy(&dst->colNames, &src->colNames);
}

void tavoTrackAttrs_clearColNames(TavoTrackAttrs* set)
{
    tavoSymbolArray_resize(&set->colNames, 0);
}

void tavoTrackAttrs_addColName(TavoTrackAttrs* set, t_symbol* name)
{
    const int n = set->colNames.count;
    if (tavoSymbolArray_resize(&set->colNames, n + 1)) set->colNames.items[n] = name;
}

bool tavoTrackAttrs_isConsumedOrUnset(const TavoTrackAttrs* set, int id)
{
    if (!set || id < TavoAttrMaxSize || id > TavoAttrMatrixColNames) return false;
    if (id == TavoAttrRingOffset || id == TavoAttrFrameRate) return false;
    if (set->consumed[id]) return true;
    if (const auto field = longField(id)) return set->*field < 0;
    if (const auto field = floatField(id)) return set->*field == TavoNotGiven;
    return tavoTrackAttrs_countValues(set, id) == 0;
}

int tavoTrackAttrs_countValues(const TavoTrackAttrs* set, int id)
{
    if (id == TavoAttrSilent) return set->silent >= 1;
    if (const auto field = longField(id)) return set->*field >= 0;
    if (const auto field = floatField(id)) return set->*field > TavoNotGiven;
    if (id == TavoAttrInfo) return set->info.count;
    if (id == TavoAttrName) return set->name != nullptr;
    if (id == TavoAttrMatrixColNames) return set->colNames.count;
    return 0;
}

int tavoTrackAttrs_getLong(TavoTrackAttrs* set, int id, int32_t* value)
{
    const auto field = longField(id);
    if (!set || !field || id == TavoAttrSilent) return 0;
    set->consumed[id] = true;
    if (set->*field < 0) return 0;
    *value = std::max(set->*field, int32_t(atLeastOne(*set, id)));
    return 1;
}

int tavoTrackAttrs_getFloat(TavoTrackAttrs* set, int id, double* value)
{
    const auto field = floatField(id);
    if (!set || !field) return 0;
    set->consumed[id] = true;
    if (!(set->*field > TavoNotGiven)) return 0;
    *value = set->*field;
    return 1;
}

int tavoTrackAttrs_getPointer(TavoTrackAttrs* set, int id, void** value)
{
    if (!set || (id != TavoAttrInfo && id != TavoAttrName && id != TavoAttrMatrixColNames)) return 0;
    set->consumed[id] = true;
    const int count = tavoTrackAttrs_countValues(set, id);
    if (count < 1) return 0;
    if (id == TavoAttrInfo) *value = &set->info;
    if (id == TavoAttrName) *value = set->name;
    if (id == TavoAttrMatrixColNames) *value = set->colNames.items;
    return count;
}

TavoTrack* tavoTrack_newFromAttrs(TavoTrackAttrs* set)
{
    if (!set) {
        TavoTrack* track = tavoTrack_new(0, 1, 1, TavoExtraNone, false, false);
        return track ? withoutRange(track) : nullptr;
    }

    const int capacity = takeLong(set, TavoAttrMaxSize, 0);
    const int rows = takeLong(set, TavoAttrMatrixRows, 1);
    const int cols = takeLong(set, TavoAttrMatrixCols, 1);
    const int extraType = takeLong(set, TavoAttrExtraData, TavoExtraNone);
    const bool hasTimeTags = takeLong(set, TavoAttrTimeTagged, 0) > 0;
    const bool hasVarRows = takeLong(set, TavoAttrMatrixVarRows, 0) > 0;
    // Only the ring tail makes a ring. The attribute "ring" just tells callers to set a tail.
    const int ring = takeLong(set, TavoAttrRing, 0);
    const int givenTail = takeLong(set, TavoAttrRingTail, -1);
    const int ringTail = givenTail == 0 && ring <= 0 ? -1 : givenTail;

    TavoTrack* track = tavoTrack_newRing(capacity, ringTail, rows, cols, extraType, hasTimeTags, hasVarRows);
    if (!track) return nullptr;

    if (int32_t size; tavoTrackAttrs_getLong(set, TavoAttrSize, &size)) tavoTrack_setSize(track, size);
    if (double rate; tavoTrackAttrs_getFloat(set, TavoAttrSampleRate, &rate))
        tavoTrack_setSampleRate(track, rate);
    if (double ms; tavoTrackAttrs_getFloat(set, TavoAttrSampleOffset, &ms))
        tavoTrack_setSampleOffset(track, ms);
    if (double ms; tavoTrackAttrs_getFloat(set, TavoAttrEndTime, &ms)) tavoTrack_setEndTime(track, ms);
    if (void* info; tavoTrackAttrs_getPointer(set, TavoAttrInfo, &info))
        tavoHash_putAll(&track->info, static_cast<TavoHashTable*>(info));
    return withoutRange(track);
}
