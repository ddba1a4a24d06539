// One predefined track, made or brought into the form that its declaration gives.
//
// What a declaration doesn't say stays as each buffer's track has it, and frames are kept as far as the new
// layout has room. Frames that are already there keep their times: only a track without any gets the declared
// rate and offset. The caller holds the container lock for writing.
#pragma once

#include <string>
#include <vector>

struct TavoContainer;
struct TavoTrack;
struct TavoTrackAttrs;

struct TavoPredefChanges
{
    int created = 0;                   // new tracks, also in place of others
    std::vector<TavoTrack*> touched;   // retained: to be committed when the locks are free
    std::vector<std::string> warnings; // of what frames have lost: one for each track index
};

/** At an index, or with -1 wherever the set's name is. False without memory. */
bool tavoPredef_makeTrack(TavoContainer* container, TavoTrackAttrs* set, int index,
                          TavoPredefChanges* changes);

/** Whether an attribute that both give has other values. */
bool tavoPredef_differ(TavoTrackAttrs* a, TavoTrackAttrs* b);
