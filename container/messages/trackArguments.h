// Making tracks from message arguments: "name maxsize columns rows @attribute value …".
//
// The attributes themselves are read by core/vocabulary. This adds the positional atoms, a track that serves
// as a template, and the defaults for tracks that messages make.
#pragma once

#include "container/messages/arguments.h"
#include "core/vocabulary/attrKeywords.h"

struct TavoTrack;

/** A set of track attributes that lives for one message. */
struct TavoMessageAttrs : TavoTrackAttrs
{
    /** Reads all atoms not yet taken. Attributes that they don't give come from the template `model`, if
        there is one. A capacity that is taken from the template is raised to at least `room` frames. */
    explicit TavoMessageAttrs(TavoArgs& args, const TavoTrack* model = nullptr, bool copyColNames = false,
                              int room = 0);
    ~TavoMessageAttrs();
    TavoMessageAttrs(const TavoMessageAttrs&) = delete;
    TavoMessageAttrs& operator=(const TavoMessageAttrs&) = delete;

    /** The number of frames in the template, for a warning if the new track has less room (lostRoom.h). */
    int framesOfModel = 0;
    /** False when a positional atom was invalid or surplus, and was ignored. */
    bool isUnderstood = true;
};

/** Makes a track as the set describes it, with the content of the template. NULL when out of memory. */
TavoTrack* tavoTrackAttrs_newTrack(TavoTrackAttrs* set, const TavoTrack* model = nullptr);
/** The ring tail for a new ring. A ring for sound needs a tail of at least one vector of the audio engine. */
int tavoTrackAttrs_fitRingTail(int ringTail, int ring, double rate, int capacity);
/** The name of the new track, or NULL. */
t_symbol* tavoTrackAttrs_getName(TavoTrackAttrs* set);
/** Gives the column names of the set to a track index. Does nothing for -1. */
void tavoTrackAttrs_applyColNames(TavoTrackAttrs* set, TavoContainer* container, int trackIndex);

/** One line for the console behind a prefix: name, size, kind and columns. The container is locked for
    reading. */
void maxTavo_printTrackInfo(const TavoContainer* container, int buffer, int trackIndex, const char* prefix);
