// New tracks from what a message says of them: "name maxsize columns rows @attribute value …".
//
// The words and values themselves belong to the core's attribute vocabulary; here they meet the positional
// atoms, a track that serves as a template, and the defaults for tracks made by messages.
#pragma once

#include "container/messages/arguments.h"
#include "core/vocabulary/attrKeywords.h"

struct TavoTrack;

/** A set of track attributes that lives for one message. */
struct TavoMessageAttrs : TavoTrackAttrs
{
    /** Reads all atoms not yet taken. What they don't say comes from the template, if there is one. */
    explicit TavoMessageAttrs(TavoArgs& args, const TavoTrack* model = nullptr, bool copyColNames = false);
    ~TavoMessageAttrs();
    TavoMessageAttrs(const TavoMessageAttrs&) = delete;
    TavoMessageAttrs& operator=(const TavoMessageAttrs&) = delete;
};

/** A track as the set says, with the template's content; NULL without memory. */
TavoTrack* tavoTrackAttrs_newTrack(TavoTrackAttrs* set, const TavoTrack* model = nullptr);
/** The tail that a new ring gets: one of sound keeps a vector of the audio engine beyond its capacity. */
int tavoTrackAttrs_fitRingTail(int ringTail, int ring, double rate, int capacity);
/** NULL when none is given. */
t_symbol* tavoTrackAttrs_getName(TavoTrackAttrs* set);
/** Column names for a track index; -1 is none. */
void tavoTrackAttrs_applyColNames(TavoTrackAttrs* set, TavoContainer* container, int trackIndex);

/** One line for the console behind a prefix: name, size, kind and columns. The container is locked for
    reading. */
void maxTavo_printTrackInfo(const TavoContainer* container, int buffer, int trackIndex, const char* prefix);
