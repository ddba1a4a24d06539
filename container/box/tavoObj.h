// The common part of all boxes that work on a container.
//
// A box always has a data object. It is a user of it, a listener of its container and of each track, and
// attached to it for notifications. The record of every class begins with a TavoObj, so that they share these
// functions.
//
// Listeners run on the thread that makes the change. They note the change and set a queue element; the main
// thread then updates the box once for any number of changes. Until then, the members `bufferIndex` and
// `trackIndex` may be too large: use tavoObj_bufferIndex and tavoObj_trackIndex, which limit them.
#pragma once

#include "container/messages/context.h"
#include "container/messages/reply.h"

#include <max/dictionaries.h>
#include <max/objects.h>

#include <atomic>

struct TavoSoundKeeping;
struct TavoTrack;

struct TavoObj
{
    t_object object;
    MaxTavo* data = nullptr;                               // guarded by the registry mutex
    std::atomic<const TavoContainer*> listensTo = nullptr; // whose tracks are listened to

    std::atomic<int32_t> bufferIndex = 0; // from 0
    std::atomic<int32_t> trackIndex = 0;  // from 0

    // Hooks of the class, called on the main thread. NULL: none.
    void (*containerChangedHook)(TavoObj* x, MaxTavo* previous) = nullptr;
    void (*bufferIndexChangedHook)(TavoObj* x) = nullptr;
    void (*trackIndexChangedHook)(TavoObj* x) = nullptr;
    void (*dictionaryWrittenHook)(TavoObj* x, t_dictionary* d) = nullptr; // after writing
    bool (*dictionaryReadHook)(TavoObj* x, t_dictionary* d) = nullptr; // after reading; false: found nothing
    int32_t toldBufferIndex = 0;                                       // as last passed to the hook
    // Hooks of the class, called at once on any thread. They must keep to the rules for listeners.
    void (*containerEventHook)(TavoObj* x, int event, int buffer, int trackIndex, int ac,
                               t_atom* av) = nullptr;
    void (*trackCommittedHook)(TavoObj* x, TavoTrack* track, uint32_t flags) = nullptr;

    int64_t heardArrivals = 0; // the container's count of arrivals at the last update

    TavoReplyList pendingReplies;

    // Attributes
    int32_t embed = 0; // saved in the patch: 0 nothing, 1 the content, 2 only the layout of the tracks
    int32_t externalFiles = 1;
    int32_t resampleFiles = 0;
    std::atomic<float> snapRate = 1000; // ms
    std::atomic<t_atom_long> verbose = 1;
    std::atomic<int32_t> ringMasterIndex = -1; // -1: none, or not found yet
    std::atomic<t_symbol*> ringMasterName = nullptr;
    bool ringMasterUnchecked = false; // it was set, and nobody has looked yet whether it is a ring track

    bool hasFollower = false; // the editor in the box's window is a user of the data, too
    int32_t initialising = 0; // above 0 while the creation arguments are read

    std::atomic<int32_t> modified = 0; // since the last snapshot
    std::atomic<int32_t> snapshotActive = 0;
    void* snapshotClock = nullptr;
    void* updateQueue = nullptr;     // updates the box after changes of the container
    void* ringMasterQueue = nullptr; // trims tracks after new frames in the ring master

    AudioBufferArrayRef audioBuffers; // attached to the container's name
    void* audioBufferQueue = nullptr;

    std::atomic<double> sampleRate = 0; // of the audio engine, as last seen
    std::atomic<bool> sampleRateChanged = false;
    void* srWatchClock = nullptr;
    void* sampleRateQueue = nullptr;

    t_dictionary* sharedDict = nullptr; // shared by all boxes of the container's name; NULL: none yet
    t_symbol* sharedDictName = nullptr; // the name under which it was registered
    t_dictionary* presetDict = nullptr; // for presets, when a user has made the shared one; NULL: none yet

    void* outlet = nullptr;
};

// For the new, free and class set-up routines of the classes.

/** Initialises the record. `box` is the saved dictionary of the box, or NULL: the name and number of buffers
    in it replace `name`. False when out of memory. */
bool tavoObj_init(TavoObj* x, t_symbol* name, t_dictionary* box);
void tavoObj_free(TavoObj* x);
/** Adds the messages and attributes that all these classes have. */
void tavoObj_initClass(t_class* c);
/** Adds only the messages (table in messages.cpp). */
void tavoObj_addMessages(t_class* c);

// The context for message bodies. Errors name the box, or the data object that it shares with other boxes.

TavoContext tavoObj_context(const TavoObj* x);
TavoContext tavoObj_dataContext(const TavoObj* x);
inline TavoContainer* tavoObj_container(const TavoObj* x)
{
    return &x->data->container;
}

// The numbers of buffers and tracks, and the current buffer and track, limited to those that exist (at least
// 0). They take no lock.

int tavoObj_numBuffers(const TavoObj* x);
int tavoObj_numTracks(const TavoObj* x);
int tavoObj_bufferIndex(const TavoObj* x);
int tavoObj_trackIndex(const TavoObj* x);

/** Makes a buffer current without sending anything. True when the index differs from the one before. */
bool tavoObj_selectBufferIndex(TavoObj* x, int index);
/** Makes a buffer current and sends "bufferindex" when the index has changed, or in any case with `force`. */
void tavoObj_setBufferIndex(TavoObj* x, int index, bool force);
void tavoObj_setTrackIndex(TavoObj* x, int index);

// Snapshots: the host is notified that the state of the box has changed, at most once in `snapRate` ms.

void tavoObj_setModified(TavoObj* x);
void tavoObj_setSnapshotActive(TavoObj* x, bool on);
/** Sets the shortest time between notifications in ms. 0 switches them off. */
void tavoObj_setSnapRate(TavoObj* x, float rate);

// The ring master: a ring track that trims the time-tagged tracks of the same buffer (ringMaster.cpp)

/** Finds the ring master's track index, if it was given by name. */
void tavoObj_findRingMaster(TavoObj* x);
/** Trims the other tracks to the oldest frame of the ring master. */
void tavoObj_followRingMaster(TavoObj* x);
/** Removes the frames up to a time from the other time-tagged tracks of the current buffer. */
void tavoObj_trimToRingMaster(TavoObj* x, double time);

// The listeners of the box for its container and for the tracks, called on any thread. tavoObj_listenToTracks
// adds the second to all tracks that don't have it yet.

void tavoObj_containerChanged(void* owner, TavoContainer* container, int32_t buffer, int32_t trackIndex,
                              int32_t event, int32_t argument, void* pointer);
void tavoObj_trackChanged(void* owner, TavoTrack* track, int bufferIndex, int trackIndex, uint32_t flags);
void tavoObj_listenToTracks(TavoObj* x);

/** The method "notify", which the host calls for the objects to which the box is attached. */
t_max_err tavoObj_notify(TavoObj* x, t_symbol* senderName, t_symbol* message, void* sender, void* data);

// The container of a box (names.cpp)

/** Moves the box to a new container; a NULL name makes it anonymous. False when out of memory, and the box
    keeps its container. */
bool tavoObj_attachNew(TavoObj* x, t_symbol* name);
/** Moves the box to the container of a name. An unknown name is an error and changes nothing. */
bool tavoObj_attachNamed(TavoObj* x, t_symbol* name, bool keep);
/** Moves the box from a named container to a new anonymous one. */
void tavoObj_attachUnnamed(TavoObj* x);
/** Moves the box to the container of another box, which may be anonymous. Calls the hook. Data without other
    users is kept. */
void tavoObj_moveTo(TavoObj* x, MaxTavo* data);
void tavoObj_detach(TavoObj* x);
void tavoObj_registerSharedDict(TavoObj* x);
void tavoObj_unregisterSharedDict(TavoObj* x);
/** The dictionary that all boxes of a container's name share. A box on an anonymous container gets its own
    when it is first needed. */
t_dictionary* tavoObj_getSharedDict(TavoObj* x);

/** The "name" attribute. The setter is for the main thread. */
void tavoObj_setName(TavoObj* x, long ac, const t_atom* av);
t_max_err tavoObj_getName(TavoObj* x, void* attribute, long* ac, t_atom** av);

// The buffer~ objects of the container's name (audioBuffers.cpp). All but the callback are for the main
// thread.

void tavoObj_attachAudioBuffers(TavoObj* x);
void tavoObj_audioBufferChanged(void* owner, int code);
void tavoObj_updateCurrentBufferTilda(TavoObj* x);
void tavoObj_updateBufferTildaCount(TavoObj* x);

// The audio engine's rate (engineRate.cpp). The tick and "dsp64" note it, the main thread follows it.

void tavoObj_startRateWatch(TavoObj* x);
void tavoObj_srWatchTick(TavoObj* x);
void tavoObj_dsp64(TavoObj* x, t_object* chain, short* connected, double rate, long vectorSize, long flags);
void tavoObj_followEngineRate(TavoObj* x);

// Sounds that stay in their files when the container is saved (externalFiles.cpp)

/** The "externalfiles" attribute. */
void tavoObj_setExternalFiles(TavoObj* x, int on);
/** How the box's attributes say that sounds are handled. `selector` is named in file errors. */
TavoSoundKeeping tavoObj_getSoundKeeping(TavoObj* x, t_symbol* selector);
/** The folder of the box's patch file. NULL when the patch hasn't been saved. */
t_symbol* tavoObj_getPatcherFolder(const TavoObj* x);

// Messages that work on the box instead of the data object, such as queries. They run on the main thread.

using TavoObjBody = void(TavoObj* x, t_symbol* selector, long ac, const t_atom* av);

TavoObjBody tavoObj_refer; // [name]

// Queries (queries.cpp)
TavoObjBody tavoObj_outputName;
TavoObjBody tavoObj_outputBufferNames;
TavoObjBody tavoObj_outputTrackNames;
TavoObjBody tavoObj_outputNumBuffers;
TavoObjBody tavoObj_outputNumTracks;
TavoObjBody tavoObj_outputHasBuffer;
TavoObjBody tavoObj_outputHasTrack;
TavoObjBody tavoObj_outputBufferIndex;
TavoObjBody tavoObj_outputBufferInfo;
TavoObjBody tavoObj_getVersion;

// "buffer" (bufferCommands.cpp), and "track" with its sub-commands (trackCommands.cpp)
TavoObjBody tavoObj_bufferMessage;
TavoObjBody tavoObj_selectBuffer;
TavoObjBody tavoObj_track;
TavoObjBody tavoObj_bufferGetName; // buffer

// Dictionaries, presets and the attribute "content" (saving.cpp)
TavoObjBody tavoObj_toDictMessage;   // [dictionary]
TavoObjBody tavoObj_fromDictMessage; // [dictionary]
t_max_err tavoObj_getValueOf(TavoObj* x, long* ac, t_atom** av);
t_max_err tavoObj_setValueOf(TavoObj* x, long ac, t_atom* av);
t_max_err tavoObj_getContent(TavoObj* x, void* attribute, long* ac, t_atom** av);
void tavoObj_setContent(TavoObj* x, long ac, const t_atom* av);

// Clipboard (clipboard/newMessages.cpp)
TavoObjBody tavoObj_addTrackPaste;
TavoObjBody tavoObj_addBufferPaste;

// Files: the answers to requests (files/replies.cpp), and files dropped on the box (files/drops.cpp)
void tavoObj_onReadDone(void* box, const TavoReply& reply);
void tavoObj_onWriteDone(void* box, const TavoReply& reply);
long tavoObj_acceptsDrag(TavoObj* x, t_object* drag, t_object* view);
