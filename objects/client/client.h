// What the boxes that work on tracks of a named container have in common.
//
// A client follows a name: it has the container while one of that name exists, and never keeps one alive. Its
// record begins with this one. `tavo.track` and the recorders also hold the track that their buffer index and
// track id designate, and look it up again whenever the container changes; the other classes choose their
// tracks themselves, when their hook tells them to.
//
// Messages come on the main thread and on the scheduler's. The client's lock is held only to read or change
// its fields, never while anybody is notified or the reference changes. A message takes its track or its
// container out under the lock, and works on it without.
#pragma once

#include "container/data/maxTavo.h"
#include "core/track/attrs.h"
#include "core/track/listeners.h"
#include "objects/client/trackRef.h"

#include <atomic>
#include <mutex>
#include <span>

struct TavoTrackClient;

/** Of signal inlets or outlets of one box. */
constexpr int TavoMaxChannels = 1024;

/** As bits, for tables that say which classes have something. */
enum TavoClientKind : unsigned
{
    TavoClientTrack = 1,
    TavoClientRecord = 2,
    TavoClientPlay = 4,
    TavoClientProcess = 8,
    TavoClientModel = 16
};

/** What a class adds to the common part. Every hook may be missing. */
struct TavoClientClass
{
    TavoClientKind kind;
    /** With one the client holds a current track, and this listens to it. */
    TavoTrackCallback trackListener = nullptr;
    /** The current track was looked up, and is another one or not. Called with the client's lock. */
    void (*resolved)(TavoTrackClient* x, bool isAnother) = nullptr;
    /** The container came, went or is another one (no message), or sent a message with its TavoChange.
        "TavoTrackPurged" is left out. Called on the thread of the change, without the client's lock. */
    void (*containerChanged)(TavoTrackClient* x, t_symbol* message, void* change) = nullptr;
};

struct TavoTrackClient
{
    t_object object;
    const TavoClientClass* ofClass = nullptr;
    MaxTavo* reference = nullptr; // guarded by the registry mutex

    std::atomic<bool> initialising = true; // while the creation arguments are read: no track is looked up
    std::atomic<bool> predef = false;      // the attribute
    std::atomic<t_atom_long> verbose = 1;  // 0: no connection errors

    mutable std::mutex lock; // guards all below
    t_symbol* containerName = nullptr;
    MaxTavo* data = nullptr; // what `reference` is; gone from here before it is freed
    int32_t bufferIndex = 0;
    int32_t trackIndex = -1; // the track id: a number, a name, or both
    t_symbol* trackName = nullptr;
    TavoTrackRef track;         // the current one
    int32_t resolvedIndex = -1; // and its slot
    TavoTrackAttrs attrs;       // of the track that the box makes or shapes
    bool predefined = false;    // the container has `attrs` registered
};

/** The client's container as it is now, or none. Its memory stays as long as this lives. */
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
    int trackIndex; // of the current track; -1 without one
};

// For new and free routines, in this order. The class reads its attribute arguments before `start`.

void tavoTrackClient_init(TavoTrackClient* x, const TavoClientClass* ofClass);
/** A container name and a track id, up to the first attribute. */
void tavoTrackClient_takeArguments(TavoTrackClient* x, long ac, t_atom* av);
/** Ends the initialising: looks the track up, and predefines it if that was asked for. */
void tavoTrackClient_start(TavoTrackClient* x);
/** No hook and no listener is called afterwards. */
void tavoTrackClient_free(TavoTrackClient* x);

/** Adds "notify" and "refer", and the attribute `tavoname` in the class's own category, which stays on for
    the attributes that follow. */
void tavoTrackClient_initClass(t_class* c);
/** `trackid` and `bufferindex`, for the classes that hold a current track. */
void tavoTrackClient_addSlotAttributes(t_class* c);

void tavoTrackClient_setContainerName(TavoTrackClient* x, t_symbol* name);
/** [number] [name] */
void tavoTrackClient_setTrackId(TavoTrackClient* x, std::span<const t_atom> id);
/** The caller has the client's lock. */
void tavoTrackClient_resolveTrack(TavoTrackClient* x);

/** The buffer index as users count it. */
t_atom tavoTrackClient_getBufferNumber(TavoTrackClient* x);

/** The current track, or none. */
TavoTrackRef tavoTrackClient_getTrack(const TavoTrackClient* x);
/** The same for a message that needs it: says why there is none. */
TavoTrackRef tavoTrackClient_requireTrack(TavoTrackClient* x);
/** The caller doesn't have the client's lock. */
void tavoTrackClient_postConnectError(TavoTrackClient* x);

/** The host's "notify". A class with one of its own hands on what isn't meant for it. */
t_max_err tavoTrackClient_notify(TavoTrackClient* x, t_symbol* senderName, t_symbol* message, void* sender,
                                 void* change);
