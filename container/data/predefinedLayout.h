// One predefined track, made or brought into the form that its declaration gives.
//
// Attributes that the declaration doesn't give stay as they are in each buffer's track. Frames are kept as
// far as the new layout has room for them, and keep their times: only a track without frames gets the
// declared sample rate and offset. The caller holds the container lock for writing.
#pragma once

#include <string>
#include <vector>

struct TavoContainer;
struct TavoTrack;
struct TavoTrackAttrs;

struct TavoPredefChanges
{
    int created = 0;                   // how many tracks were added or replaced
    std::vector<TavoTrack*> touched;   // changed tracks, retained, to be committed without locks
    std::vector<std::string> warnings; // one for each track index whose frames have lost something
};

/** Makes the track of a declaration in all buffers, at a track index, or with -1 at that of the set's name.
    False when out of memory. */
bool tavoPredef_makeTrack(TavoContainer* container, TavoTrackAttrs* set, int index,
                          TavoPredefChanges* changes);

/** Gives the empty track that a declaration has in a new buffer its declared form. Answers the track that
    stands there afterwards, or NULL when out of memory. */
TavoTrack* tavoPredef_formTrack(TavoContainer* container, TavoTrackAttrs* set, int buffer, int index);

/** Whether two sets give different values for an attribute. */
bool tavoPredef_differ(TavoTrackAttrs* a, TavoTrackAttrs* b);
