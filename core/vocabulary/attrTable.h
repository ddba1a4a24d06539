// The table of track attributes: how the values of each are read, stored, applied and read back.
//
// Only attrKeywords.cpp uses it. The atoms of an attribute are first read into TavoAttrValues; storing and
// applying work with these.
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
    /** The attribute's name in the warning that it had no effect. NULL: no warning. */
    const char* unusedName;
    /** Reads the values; false when they are invalid. */
    bool (*read)(TavoAttrValues& values);
    /** Stores the values into a set. NULL when a set can't hold the attribute. */
    void (*store)(TavoTrackAttrs& set, const TavoAttrValues& values);
    /** Applies the values to a track. False when that can't be done. `set` holds the other attributes of the
        same message, or is NULL. */
    bool (*apply)(TavoTrack& track, const TavoTrackAttrs* set, const TavoAttrValues& values);
    /** Writes the attribute's values in a set to `atoms`, and answers how many there are: 0 when it wasn't
        given. */
    int (*fromSet)(TavoTrackAttrs& set, t_atom* atoms);
    /** Writes the attribute's values of a track to `atoms`, and answers how many there are. `query` holds the
        arguments of the message that asks. */
    int (*fromTrack)(const TavoTrack& track, t_atom* atoms, const TavoAttrValues& query);
    int mostValues = 1;
};

/** In the order of TavoTrackAttrId. Row 0 is unused. */
extern const TavoTrackAttribute tavoTrackAttributes[TavoNumTrackAttrs];
