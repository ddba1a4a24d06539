// What a message, a box or a registration asks of a track, before there is one.
//
// A set holds a value or "not given" for every attribute. Taking a value out through a getter marks it
// consumed; what is still unmarked in the end was of no use, and its sender is warned. Times and sizes with a
// unit stay as they were written until the rate is known: "2s" in a message that sets the rate later still
// means two seconds.
//
// A set lives in its user's memory, which may be raw: initialise it first and free its tables in the end.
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

/** The single values of a set: -1, TavoNotGiven or NULL as long as they aren't given. */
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

    // As written in a message, with their units. Sizes and times above are made of them.
    double maxSizeValue = TavoNotGiven;
    int maxSizeUnit = TavoUnitNone;
    double sizeValue = TavoNotGiven;
    int sizeUnit = TavoUnitNone;
    double offsetValue = TavoNotGiven;
    int offsetUnit = TavoUnitNone;
    double periodValue = TavoNotGiven;
    int periodUnit = TavoUnitNone;
    bool rateFromPeriod = false; // a rate that was given itself goes before a period

    // For readers of files.
    const char* selection = nullptr; // the text of a symbol
    double timeScale = TavoNotGiven;
    int32_t durationColumn = -1;
};

struct TavoTrackAttrs : TavoTrackAttrValues
{
    TavoHashTable info;
    TavoSymbolArray colNames;
    t_object* owner = nullptr; // gets the warnings; without one there are none
};

/** Makes a set of raw memory with nothing given. */
void tavoTrackAttrs_init(TavoTrackAttrs* set);
/** Everything back to not given, except the ring, which becomes 0. */
void tavoTrackAttrs_reset(TavoTrackAttrs* set);
void tavoTrackAttrs_deinit(TavoTrackAttrs* set);
/** Copies all but the owner. */
void tavoTrackAttrs_copy(TavoTrackAttrs* dst, const TavoTrackAttrs* src);

void tavoTrackAttrs_clearColNames(TavoTrackAttrs* set);
void tavoTrackAttrs_addColName(TavoTrackAttrs* set, t_symbol* name);

bool tavoTrackAttrs_isConsumedOrUnset(const TavoTrackAttrs* set, int id);
/** How many values were given for an attribute. */
int tavoTrackAttrs_countValues(const TavoTrackAttrs* set, int id);

// Take a value out and mark it consumed. They answer how many values there are; without any the output stays
// as it is.
int tavoTrackAttrs_getLong(TavoTrackAttrs* set, int id, int32_t* value);
int tavoTrackAttrs_getFloat(TavoTrackAttrs* set, int id, double* value);
/** The info table (TavoHashTable*), the name (t_symbol*) or the column names (t_symbol**). */
int tavoTrackAttrs_getPointer(TavoTrackAttrs* set, int id, void** value);

/** A track as the set describes it, or NULL without memory. Without a set: 256 single values at 1000 Hz. */
TavoTrack* tavoTrack_newFromAttrs(TavoTrackAttrs* set);
