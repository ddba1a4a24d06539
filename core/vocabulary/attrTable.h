// The table of track attributes: all that is particular to one of them.
//
// Only attrKeywords.cpp reads it. The values of an attribute are read once, by its kind; storing,
// applying and reading back work with the result.
#pragma once

#include "core/track/attrs.h"

struct TavoAttrValues
{
    int count;
    const t_atom* atoms;
    double number = 0.0; // the first value, when the attribute has a single one
    int unit = TavoUnitNone;
    t_symbol* symbol = nullptr;
};

struct TavoTrackAttribute
{
    const char* name;
    /** How warnings name it when it was given in vain; NULL: nobody minds. */
    const char* unusedName;
    /** Reads the values; false when they are invalid. */
    bool (*read)(TavoAttrValues& values);
    /** Stores them into a set; NULL when a set can't hold the attribute. */
    void (*store)(TavoTrackAttrs& set, const TavoAttrValues& values);
    /**
        Changes a live track; false when it can't be done. The set tells what else was asked for, or is NULL.
    */
    bool (*apply)(TavoTrack& track, const TavoTrackAttrs* set, const TavoAttrValues& values);
    /** Writes the attribute of a set as atoms, when it was given, and answers their number. */
    int (*fromSet)(TavoTrackAttrs& set, t_atom* atoms);
    /** The same of a track; `query` holds the arguments of the question. */
    int (*fromTrack)(const TavoTrack& track, t_atom* atoms, const TavoAttrValues& query);
};

/** By attribute id; row 0 is no attribute. */
extern const TavoTrackAttribute tavoTrackAttributes[TavoNumTrackAttrs];
