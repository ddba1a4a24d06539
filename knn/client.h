// How this external reaches containers: through the methods of the class "Tavo", found by name.
//
// The external isn't linked with the main library, so nothing in this folder may include the main library's
// headers. TavoTrackHead is the beginning of a track's record, whose layout the main library never changes.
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
    int32_t ringTail; // storage frames beyond the capacity; below 1 the track isn't a ring
    int32_t ringHead; // storage index of a ring's oldest frame; the next frames follow around the end
};
static_assert(offsetof(TavoTrackHead, data) == 8 && offsetof(TavoTrackHead, ringHead) == 92);

/** The data of a container's notifications: what has changed. -1 means all. */
struct TavoNotifiedPlace
{
    int32_t bufferIndex;
    int32_t trackIndex;
};

constexpr int TavoExtNoContainer = -1024;

/** Loads the main library and looks its methods up, once. Answers 0, TavoExtNoContainer when there is no main
    library, or -1 when a method is missing. All functions below may only be called after this has
    succeeded. */
int tavoExt_init();

// Referring to containers. tavoRef_set makes a slot follow a name, whether or not a container has it yet;
// NULL ends that. tavoRef_connect points the slot to the container that has the name now. Both take the
// registry's mutex. Notifications are sent while it is held, so don't call these functions with a lock that
// the method "notify" takes.
int tavoRef_set(MaxTavo** slot, t_object* client, t_symbol* name);
int tavoRef_connect(MaxTavo** slot, t_object* client, t_symbol* name);

// Queries. `data` may be NULL: then there are no buffers and no tracks, and an index is negative, as for an
// unknown name.
int tavo_getNumBuffers(MaxTavo* data);
int tavo_getNumTracks(MaxTavo* data);
int tavo_getTrackIndex(MaxTavo* data, t_symbol* name);
int tavo_getTrackMxColIndex(MaxTavo* data, int trackIndex, t_symbol* name);
/** The track, retained, or NULL. */
TavoTrackHead* tavo_getTrack(MaxTavo* data, int buffer, int trackIndex);
/** Holds the track once more; each hold needs a release. */
void tavoTrk_retain(TavoTrackHead* track);
void tavoTrk_release(TavoTrackHead* track);

/** What has changed when a track calls its listeners. */
enum TavoTrackNews : uint32_t
{
    TavoInfoNews = 16,
    TavoTimingNews = 32 // all other bits are news of frames
};
/** Called on any thread. */
using TavoTrackListener = void (*)(void* owner, TavoTrackHead* track, int32_t buffer, int32_t trackIndex,
                                   uint32_t news);
/** Has a track call a function at each change. NULL ends this for the owner. */
void tavoTrk_listen(TavoTrackHead* track, void* owner, TavoTrackListener listener);
