// The data object: a container that patches share, under a name.
//
// Every container lives in an object of the host's class "Tavo", the data object. It has two counts. Users
// are boxes, and the table of containers that are kept after their last user left: while there are users, the
// container exists, can be found by its name, and keeps it. A hold only keeps the memory while some code
// still works on it: a message on its way from another thread, or a box that is just moving to another
// container.
//
// A named data object is bound to the global symbol "NAME-tavo". The registry mutex guards names, bindings
// and every change of a reference. It is recursive, and must be taken before any other lock.
#pragma once

#include "container/data/audioBuffers.h"
#include "core/container/record.h"

#include <max/objects.h>

#include <atomic>
#include <mutex>
#include <vector>

struct TavoTrackAttrs;
struct TavoResampleJob;

/** The tracks that objects have declared (predefined.h). */
struct TavoPredefTracks
{
    struct Entry
    {
        TavoTrackAttrs* set;
        int32_t index;           // -1: by name only
        bool owned;              // the data object owns the set and frees it
        bool isMade = false;     // the track was made, or an existing one was adapted
        bool keepsTrack = false; // the track holds frames of the user's, or another object uses it: it stays
                                 // when the registration ends
    };
    /** A track that an opening patch has brought back, and that a registration had made before. */
    struct Restored
    {
        const t_symbol* name; // NULL: known by its index
        int32_t index;
    };
    std::mutex mutex; // guards the entries, `restored`, `shared` and `run`; taken after the container lock
    std::vector<Entry> entries;
    std::vector<Restored> restored;      // until the patch has been opened
    std::vector<const t_symbol*> shared; // names that several objects have declared: these tracks stay
    int32_t run = 0;                     // how many tracks at the front are as declared
    std::atomic<int32_t> notifying = 0;  // above 0 while "TavoPredefTracksAdded" is being sent
    void* queue = nullptr;               // makes the tracks
};

/** How the container keeps up with the audio engine's rate (box/engineRate.cpp). Main thread. */
struct TavoEngineRate
{
    double wanted = 0;
    bool again = false;             // some tracks changed while they were being resampled
    TavoResampleJob* job = nullptr; // the job that is running; it holds the data object
};

struct MaxTavo
{
    t_object object;
    void* registration = nullptr; // what the host's registry answered; NULL while unnamed
    t_symbol* name = nullptr;     // NULL: anonymous
    std::atomic<int32_t> users = 0;
    std::atomic<int32_t> holds = 0;
    std::atomic<int32_t> notifyEnabled = 1; // 0: changes are not told to attached objects
    std::atomic<int32_t> verbose = 1;       // 0: no errors and warnings about this container
    TavoContainer container;
    TavoPredefTracks predefined;
    AudioBufferArrayRef audioBuffers; // attached to the container's name
    TavoEngineRate engineRate;
    /** True while a patch opens, after a box has restored only the layout of the tracks: all frames in them
        have come from sound files. */
    bool isLayoutOnly = false;
};

/** Registers the class "Tavo". Called once, before everything else here. */
void maxTavo_initClass();

/** The mutex to hold while names and references change. */
std::recursive_mutex& maxTavo_registryMutex();

/** Makes a data object without users; the caller must retain it. `name` may be NULL for an anonymous one.
    NULL when out of memory. The caller holds the registry mutex. */
MaxTavo* maxTavo_create(t_symbol* name);

/** Renames a container; NULL makes it anonymous. It loses its predefined tracks with the old name. The caller
    holds the registry mutex. */
void maxTavo_setName(MaxTavo* data, t_symbol* name);
void maxTavo_rename(MaxTavo* data, t_symbol* name);
void maxTavo_unbind(MaxTavo* data);

/** NULL when no container has the name. */
MaxTavo* maxTavo_findByName(t_symbol* name);
MaxTavo* maxTavo_findByNameUnlocked(t_symbol* name);
/** Whether a symbol can be a container's name: not NULL, the empty symbol, "<unnamed>", or a word that begins
    with "@". */
bool maxTavo_isName(const t_symbol* name);
/** The symbol to which a container of that name is bound. */
t_symbol* maxTavo_boundSymbol(const t_symbol* name);

// Adding and removing users. Without users a container loses its name, and without holds, too, it is freed.
void maxTavo_retain(MaxTavo* data);
void maxTavo_release(MaxTavo* data);
/** Removes a user, for callers that hold the registry mutex. Answers how many users are left. */
int maxTavo_releaseUnlocked(MaxTavo* data);

/** Keeps the memory of a data object without being its user. NULL is allowed. */
void maxTavo_hold(MaxTavo* data);
void maxTavo_unhold(MaxTavo* data);

class MaxTavoHold
{
public:
    explicit MaxTavoHold(MaxTavo* held) : data(held) { maxTavo_hold(data); }
    ~MaxTavoHold() { maxTavo_unhold(data); }
    MaxTavoHold(const MaxTavoHold&) = delete;
    MaxTavoHold& operator=(const MaxTavoHold&) = delete;

private:
    MaxTavo* data;
};
