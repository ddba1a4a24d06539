// What the boxes that stand on a container have in common.
//
// A box has one data object all its life, and is its user, its container's listener, a listener of each
// track, and attached to it for notifications. Its record begins with this one, so one set of functions
// serves every class.
//
// Listeners run on whatever thread changes something. They note the change and set a queue element; the main
// thread then brings the box up to date once, however much has changed. So an index kept here may be too
// large for a moment: tavoObj_bufferIndex and tavoObj_trackIndex say which ones count now.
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
    MaxTavo* data = nullptr;                               // changes under the registry mutex
    std::atomic<const TavoContainer*> listensTo = nullptr; // whose tracks' changes count

    std::atomic<int32_t> bufferIndex = 0; // from 0
    std::atomic<int32_t> trackIndex = 0;  // from 0

    // What the class that owns the record wants to hear of, on the main thread.
    void (*containerChangedHook)(TavoObj* x, MaxTavo* previous) = nullptr;
    void (*bufferIndexChangedHook)(TavoObj* x) = nullptr;
    void (*trackIndexChangedHook)(TavoObj* x) = nullptr;
    void (*dictionaryWrittenHook)(TavoObj* x, t_dictionary* d) = nullptr; // the content is in it
    void (*dictionaryReadHook)(TavoObj* x, t_dictionary* d) = nullptr;    // its content is in the container
    int32_t toldBufferIndex = 0;                                          // what the hook has heard of last
    // And as it happens, on any thread: these two are bound by what holds for listeners.
    void (*containerEventHook)(TavoObj* x, int event, int buffer, int trackIndex, int ac,
                               t_atom* av) = nullptr;
    void (*trackCommittedHook)(TavoObj* x, TavoTrack* track, uint32_t flags) = nullptr;

    int64_t heardArrivals = 0; // how many tracks had come into the container when the box last looked

    TavoReplyList pendingReplies;

    // Attributes
    int32_t embed = 0; // 0 no, 1 content, 2 layout only
    int32_t externalFiles = 1;
    int32_t resampleFiles = 0;
    std::atomic<float> snapRate = 1000; // ms
    std::atomic<t_atom_long> verbose = 1;
    std::atomic<int32_t> ringMasterIndex = -1; // -1: none, or not found yet
    std::atomic<t_symbol*> ringMasterName = nullptr;

    bool hasFollower = false; // a user of its data that the hook takes along: the editor in its window
    int32_t initialising = 0; // while the creation arguments are read

    std::atomic<int32_t> modified = 0; // since the last snapshot
    std::atomic<int32_t> snapshotActive = 0;
    void* snapshotClock = nullptr;
    void* updateQueue = nullptr;     // something changed in the container
    void* ringMasterQueue = nullptr; // the ring master went on

    AudioBufferArrayRef audioBuffers; // attached to the container's name
    void* audioBufferQueue = nullptr;

    std::atomic<double> sampleRate = 0; // of the audio engine, as last seen
    std::atomic<bool> sampleRateChanged = false;
    void* srWatchClock = nullptr;
    void* sampleRateQueue = nullptr;

    t_dictionary* sharedDict = nullptr; // one for all boxes of a container's name; NULL without one
    t_symbol* sharedDictName = nullptr; // under which it was registered

    void* outlet = nullptr;
};

// For the new, free and class set-up routines of the classes.

/** With a dictionary (of the box that is being made), its name and number of buffers go before the argument.
    False without memory. */
bool tavoObj_init(TavoObj* x, t_symbol* name, t_dictionary* box);
void tavoObj_free(TavoObj* x);
/** Adds the messages and attributes that all these classes have. */
void tavoObj_initClass(t_class* c);
/** The messages alone (messages.cpp has their table). */
void tavoObj_addMessages(t_class* c);

// The context of a message: errors name the box, or the data object that it shares with others.

TavoContext tavoObj_context(const TavoObj* x);
TavoContext tavoObj_dataContext(const TavoObj* x);
inline TavoContainer* tavoObj_container(const TavoObj* x)
{
    return &x->data->container;
}

// The counts, and the current buffer and track as they are now in the container (never below 0). No lock is taken.

int tavoObj_numBuffers(const TavoObj* x);
int tavoObj_numTracks(const TavoObj* x);
int tavoObj_bufferIndex(const TavoObj* x);
int tavoObj_trackIndex(const TavoObj* x);

/** Makes a buffer current without output; true when another one was asked for than before. */
bool tavoObj_selectBufferIndex(TavoObj* x, int index);
/** The same and answers "bufferindex" when it changed, or anyway with `force`. */
void tavoObj_setBufferIndex(TavoObj* x, int index, bool force);
void tavoObj_setTrackIndex(TavoObj* x, int index);

// Snapshots: the host is told that the state changed, at most once in `snapRate` ms.

void tavoObj_setModified(TavoObj* x);
void tavoObj_setSnapshotActive(TavoObj* x, bool on);
/** 0 is never. */
void tavoObj_setSnapRate(TavoObj* x, float rate);

// The ring master: a ring track whose progress trims the time-tagged tracks beside it (ringMaster.cpp)

/** Looks the ring master's index up, when it is known by name. */
void tavoObj_findRingMaster(TavoObj* x);
/** Trims the others to where the ring master is now. */
void tavoObj_followRingMaster(TavoObj* x);
/** Removes the frames up to a time from the other time-tagged tracks of the current buffer. */
void tavoObj_trimToRingMaster(TavoObj* x, double time);

// How the box hears of changes. These two are called on any thread; tavoObj_listenToTracks adds the second to
// all tracks that don't have it.

void tavoObj_containerChanged(void* owner, TavoContainer* container, int32_t buffer, int32_t trackIndex,
                              int32_t event, int32_t argument, void* pointer);
void tavoObj_trackChanged(void* owner, TavoTrack* track, int bufferIndex, int trackIndex, uint32_t flags);
void tavoObj_listenToTracks(TavoObj* x);

/** The host's "notify". */
t_max_err tavoObj_notify(TavoObj* x, t_symbol* senderName, t_symbol* message, void* sender, void* data);

// Which container a box stands on (names.cpp)

/** A container of its own; NULL is anonymous. False without memory, and the box stays where it is. */
bool tavoObj_attachNew(TavoObj* x, t_symbol* name);
/** The container of a name; an unknown one is an error and changes nothing. */
bool tavoObj_attachNamed(TavoObj* x, t_symbol* name, bool keep);
/** Leaves a named container for an anonymous one. */
void tavoObj_attachUnnamed(TavoObj* x);
/** The container of another box, also an anonymous one. The hook hears of it, and data that nobody else has is kept. */
void tavoObj_moveTo(TavoObj* x, MaxTavo* data);
void tavoObj_detach(TavoObj* x);
void tavoObj_registerSharedDict(TavoObj* x);
void tavoObj_unregisterSharedDict(TavoObj* x);
/** Without a name the box has one of its own, from when it is first needed. */
t_dictionary* tavoObj_getSharedDict(TavoObj* x);

/** The "name" attribute. The setter is for the main thread. */
void tavoObj_setName(TavoObj* x, long ac, const t_atom* av);
t_max_err tavoObj_getName(TavoObj* x, void* attribute, long* ac, t_atom** av);

// The buffer~ objects of the container's name (audioBuffers.cpp). All but the callback are for the main thread.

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
/** What its attributes ask for. A file error names the selector. */
TavoSoundKeeping tavoObj_getSoundKeeping(TavoObj* x, t_symbol* selector);
/** The folder of the box's patch file; NULL as long as there is none. */
t_symbol* tavoObj_getPatcherFolder(TavoObj* x);

// Messages that answer through the outlet, or need the box for something else. They run on the main thread.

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