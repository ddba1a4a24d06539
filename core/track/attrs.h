// Sets of track attributes: how a message, a box or a registration describes a track that is yet to be made.
//
// A set holds a value or "not given" for every attribute. Reading a value through a getter marks it consumed;
// the sender of the message is warned of values that nobody consumed. Times and sizes with a unit are kept as
// they were written until the rate is known: "2s" in a message that sets the rate later still means two
// seconds.
//
// The memory of a set belongs to its user and may be raw: call tavoTrackAttrs_init first and
// tavoTrackAttrs_deinit in the end.
#pragma once

#include "core/support/hash.h"
#include "core/support/symbolArray.h"
#include "core/support/units.h"

#include <max/objects.h>

#include <cstdint>

struct TavoTrack;

enum TavoTrackAttrId : int
{
    TavoAttrMaxSize = 1,
    TavoAttrSize,
    TavoAttrRing,
    TavoAttrRingTail,
    TavoAttrRingOffset,
    TavoAttrMatrixRows,
    TavoAttrMatrixCols,
    TavoAttrMatrixVarRows,
    TavoAttrTimeTagged,
    TavoAttrSampleRate,
    TavoAttrFrameRate,
    TavoAttrSampleOffset,
    TavoAttrEndTime,
    TavoAttrExtraData,
    TavoAttrInfo,
    TavoAttrSilent,
    TavoAttrIndex,
    TavoAttrName,
    TavoAttrMatrixColNames,
    TavoAttrMatrixDims,
    TavoAttrSamplePeriod,
    TavoAttrDuration,
    TavoAttrSelection,
    TavoAttrTimeScale,
    TavoAttrDurationCol,
    TavoNumTrackAttrs
};

/** The attributes with a single value. -1, TavoNotGiven and NULL mean "not given". */
struct TavoTrackAttrValues
{
    int32_t maxSize = -1; // frames
    int32_t size = -1;    // frames
    int32_t ringTail = -1;
    int32_t ring = -1;
    int32_t matrixRows = -1;
    int32_t matrixCols = -1;
    int32_t matrixVarRows = -1;
    int32_t extraType = -1;
    int32_t timeTagged = -1;
    double sampleRate = TavoNotGiven;   // Hz
    double sampleOffset = TavoNotGiven; // ms
    double endTime = TavoNotGiven;      // ms
    int32_t silent = -1;
    int32_t index = -1;
    t_symbol* name = nullptr;
    bool consumed[TavoNumTrackAttrs] = {};

    // Values as written in a message, with their units. The sizes and times above are calculated from them.
    double maxSizeValue = TavoNotGiven;
    int maxSizeUnit = TavoUnitNone;
    double sizeValue = TavoNotGiven;
    int sizeUnit = TavoUnitNone;
    double offsetValue = TavoNotGiven;
    int offsetUnit = TavoUnitNone;
    double periodValue = TavoNotGiven;
    int periodUnit = TavoUnitNone;
    bool rateFromPeriod = false; // the rate was calculated from the period, not given

    // Attributes that only readers of files use.
    const char* selection = nullptr; // the text of a symbol
    double timeScale = TavoNotGiven;
    int32_t durationColumn = -1;
};

struct TavoTrackAttrs : TavoTrackAttrValues
{
    TavoHashTable info;
    TavoSymbolArray colNames;
    t_object* owner = nullptr; // named in warnings; NULL: no warnings
};

/** Makes a set in raw memory, with nothing given. */
void tavoTrackAttrs_init(TavoTrackAttrs* set);
/** Sets every attribute back to "not given", except the ring, which becomes 0. */
void tavoTrackAttrs_reset(TavoTrackAttrs* set);
void tavoTrackAttrs_deinit(TavoTrackAttrs* set);
/** Copies all but the owner. */
void tavoTrackAttrs_copy(TavoTrackAttrs* dst, const TavoTrackAttrs* src);

void tavoTrackAttrs_clearColNames(TavoTrackAttrs* set);
void tavoTrackAttrs_addColName(TavoTrackAttrs* set, t_symbol* name);

bool tavoTrackAttrs_isConsumedOrUnset(const TavoTrackAttrs* set, int id);
/** How many values were given for an attribute. */
int tavoTrackAttrs_countValues(const TavoTrackAttrs* set, int id);

// Getters. Each reads the value of an attribute, marks it consumed and answers how many values there are.
// When there are none, `value` stays as it is.
int tavoTrackAttrs_getLong(TavoTrackAttrs* set, int id, int32_t* value);
int tavoTrackAttrs_getFloat(TavoTrackAttrs* set, int id, double* value);
/** Reads the info table (TavoHashTable*), the name (t_symbol*) or the column names (t_symbol**). */
int tavoTrackAttrs_getPointer(TavoTrackAttrs* set, int id, void** value);

/** Makes a track as the set describes it. NULL when out of memory. When `set` is NULL, the track has room for
    256 single values at 1000 Hz. */
TavoTrack* tavoTrack_newFromAttrs(TavoTrackAttrs* set);
