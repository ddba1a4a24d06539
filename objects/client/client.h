// The common part of the boxes that work on the tracks of a named container.
//
// A client follows a container's name: it is connected as long as a container of this name exists, and never
// keeps a container alive. The record of a class begins with this record. `tavo.track` and the recorders also
// hold the current track, which their buffer index and track id select, and look it up again whenever the
// container changes; a recorder stays on its track during a take. The other classes choose their tracks
// themselves, when their hook is called.
//
// Messages come on the main thread and on the scheduler thread. The client's lock is held only to read or
// change its fields, never while somebody is notified or the reference to the container changes. A message
// copies its track or container while it holds the lock, and then works without the lock.
#pragma once

#include "container/data/maxTavo.h"
#include "core/track/attrs.h"
#include "core/track/listeners.h"
#include "objects/client/followedTrack.h"

#include <atomic>
#include <mutex>
#include <span>

struct TavoTrackClient;

/** The most signal inlets or outlets of a box. */
constexpr int TavoMaxChannels = 1024;

/** The kinds of clients, as bits for tables that say which classes have something. */
enum TavoClientKind : unsigned
{
    TavoClientTrack = 1,
    TavoClientRecord = 2,
    TavoClientPlay = 4,
    TavoClientProcess = 8,
    TavoClientModel = 16
};

/** What a class adds to the common part. Every hook may be NULL. */
struct TavoClientClass
{
    TavoClientKind kind;
    /** If it is set, the client holds a current track, and this function listens to that track. */
    TavoTrackCallback trackListener = nullptr;
    /** Called after the current track was looked up, with the client's lock held. */
    void (*resolved)(TavoTrackClient* x, bool isAnother) = nullptr;
    /** Whether the client has to stay on its track now, however the container changes. */
    bool (*staysOnTrack)(const TavoTrackClient* x) = nullptr;
    /** Called without a message if the container appeared, was freed or is another one; otherwise with a
        message of the container and its TavoChange. "TavoTrackPurged" isn't passed on. Called on the thread
        of the change, without the client's lock. */
    void (*containerChanged)(TavoTrackClient* x, t_symbol* message, void* change) = nullptr;
};

struct TavoTrackClient
{
    t_object object;
    const TavoClientClass* ofClass = nullptr;
    MaxTavo* reference = nullptr; // guarded by the registry mutex

    std::atomic<bool> initialising = true; // while the creation arguments are read, no track is looked up
    std::atomic<bool> predef = false;      // the attribute
    std::atomic<t_atom_long> verbose = 1;  // 0: connection errors aren't reported

    mutable std::mutex lock; // guards all fields below
    t_symbol* containerName = nullptr;
    MaxTavo* data = nullptr; // a copy of `reference`; reset before the container is freed
    int32_t bufferIndex = 0;
    int32_t trackIndex = -1; // the track id: a number, a name, or both
    t_symbol* trackName = nullptr;
    TavoTrackRef track;         // the current track
    int32_t resolvedIndex = -1; // the slot of the current track
    TavoFollowedTrack chosen;   // the track that was looked up last, for classes that may stay on it
    TavoTrackAttrs attrs;       // the description of the track that the box makes or changes
    bool predefined = false;    // whether `attrs` is registered in the container
};

/** The client's container, or none. Its memory is kept as long as this object exists. */
class TavoClientContainer
{
public:
    explicit TavoClientContainer(const TavoTrackClient* x);
    ~TavoClientContainer() { maxTavo_unhold(data); }
    TavoClientContainer(const TavoClientContainer&) = delete;
    TavoClientContainer& operator=(const TavoClientContainer&) = delete;

    explicit operator bool() const { return data; }
    TavoContainer* get() const { return data ? &data->container : nullptr; }

    MaxTavo* data;
    t_symbol* name;
    int bufferIndex;
    int trackIndex; // index of the current track; -1 if there is none
};

// For the routines that make and free a box, in this order. The class reads its attribute arguments before
// `start`.

void tavoTrackClient_init(TavoTrackClient* x, const TavoClientClass* ofClass);
/** Reads a container name and a track id from the arguments before the first attribute. */
void tavoTrackClient_takeArguments(TavoTrackClient* x, long ac, t_atom* av);
/** Ends the initialisation: looks up the track, and predefines it if the attribute "predef" is on. */
void tavoTrackClient_start(TavoTrackClient* x);
/** Disconnects the client. No hook and no listener is called afterwards. */
void tavoTrackClient_free(TavoTrackClient* x);

/** Adds "notify" and "refer", and the attribute `tavoname` in the class's own category, which stays on for
    the attributes that follow. */
void tavoTrackClient_initClass(t_class* c);
/** Adds the attributes `trackid` and `bufferindex`, for classes that hold a current track. */
void tavoTrackClient_addSlotAttributes(t_class* c);

void tavoTrackClient_setContainerName(TavoTrackClient* x, t_symbol* name);
/** The id is a number, a name, or both in this order. */
void tavoTrackClient_setTrackId(TavoTrackClient* x, std::span<const t_atom> id);
/** Looks up the current track by the buffer index and the track id. The caller must hold the client's
    lock. */
void tavoTrackClient_resolveTrack(TavoTrackClient* x);

/** The buffer index counted from 1, as users see it. */
t_atom tavoTrackClient_getBufferNumber(TavoTrackClient* x);

/** The current track, or an empty reference. */
TavoTrackRef tavoTrackClient_getTrack(const TavoTrackClient* x);
/** The current track, for a message that needs one. If there is none, reports the reason. */
TavoTrackRef tavoTrackClient_requireTrack(TavoTrackClient* x);
/** The name of the current track, or its number. */
std::string tavoTrackClient_nameTrack(const TavoTrackClient* x);
/** Reports why the client has no container or track. The caller must not hold the client's lock. */
void tavoTrackClient_postConnectError(TavoTrackClient* x);

/** The host's method "notify". A class with a "notify" of its own has to call this one for all other
    notifications. */
t_max_err tavoTrackClient_notify(TavoTrackClient* x, t_symbol* senderName, t_symbol* message, void* sender,
                                 void* change);
