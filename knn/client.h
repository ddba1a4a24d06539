// How this external reaches containers: through the methods of the class "Tavo", found by name.
//
// It isn't linked with the main library, so nothing here may include that library's headers. What it knows of
// a track is the beginning of its record, which the main library keeps as it is.
#pragma once

#include <max/objects.h>

#include <cstddef>
#include <cstdint>

struct MaxTavo;

struct TavoTrackHead
{
    int32_t rows;
    int32_t cols;
    const float* data; // never moves while the track is held; NULL without matrix data
    char unread[64];
    int32_t capacity;
    int32_t size;     // frames; grows while the track is recorded
    int32_t ringTail; // a ring has that many places for frames beyond its capacity
    int32_t ringHead; // the place of its oldest frame; the others follow, around the end
};
static_assert(offsetof(TavoTrackHead, data) == 8 && offsetof(TavoTrackHead, ringHead) == 92);

/** What comes with a container's notifications. -1: all. */
struct TavoNotifiedPlace
{
    int32_t bufferIndex;
    int32_t trackIndex;
};

constexpr int TavoExtNoContainer = -1024;

/** Loads the main library and finds its methods, once. 0, TavoExtNoContainer, or -1 when a method is missing.
    Everything below needs this to have succeeded. */
int tavoExt_init();

// A slot follows the container of a name (`set`), or takes the one that has it now (`connect`); NULL empties it.
// Both take the registry's mutex, under which notifications come: hold no lock that "notify" takes.
int tavoRef_set(MaxTavo** slot, t_object* client, t_symbol* name);
int tavoRef_connect(MaxTavo** slot, t_object* client, t_symbol* name);

// Without a container there are no buffers, and no track or column is found: indices are negative then.
int tavo_getNumBuffers(MaxTavo* data);
int tavo_getTrackIndex(MaxTavo* data, t_symbol* name);
int tavo_getTrackMxColIndex(MaxTavo* data, int trackIndex, t_symbol* name);
/** The track, retained, or NULL. */
TavoTrackHead* tavo_getTrack(MaxTavo* data, int buffer, int trackIndex);
void tavoTrk_release(TavoTrackHead* track);
