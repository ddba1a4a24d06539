// The data object: a container that patches share, under a name.
//
// Every container lives in an object of the host's class "Tavo". Users (boxes, and the table of containers
// kept after their last user left) are counted apart from holds. Users decide whether a container is kept,
// found and renamed in place; a hold only keeps the memory while somebody still works on it: a message on its
// way from another thread, or a box that is just moving to another container.
//
// A named data object is bound to the global symbol "NAME-tavo". The registry mutex guards names, bindings
// and every change of a reference. It is recursive and comes before all other locks.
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
        int32_t index; // -1: by name only
        bool owned;    // by the data object, which frees the set
    };
    std::mutex mutex; // for the entries and the run; after the container lock
    std::vector<Entry> entries;
    int32_t run = 0;                    // tracks at the front that stand as declared
    std::atomic<int32_t> notifying = 0; // while "TavoPredefTracksAdded" is being sent
    void* queue = nullptr;              // makes the tracks
};

/** How the container keeps up with the audio engine's rate (box/engineRate.cpp). Main thread. */
struct TavoEngineRate
{
    double wanted = 0;
    bool again = false;             // some tracks changed while they were being resampled
    TavoResampleJob* job = nullptr; // the one that runs; it holds the data object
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
    AudioBufferArrayRef audioBuffers; // attached to the name, with a member for each buffer
    TavoEngineRate engineRate;
    /** While a patch opens, when a box has restored the layout alone: all frames are sounds from their files. */
    bool isLayoutOnly = false;
};

/** Registers the class. Called once, before everything else. */
void maxTavo_initClass();

/** Held while names and references change. */
std::recursive_mutex& maxTavo_registryMutex();

/** A data object without users, which its creator retains. NULL without memory. A NULL name is anonymous. The
    caller holds the registry mutex. */
MaxTavo* maxTavo_create(t_symbol* name);

/** NULL makes it anonymous. With its old name a container loses its predefined tracks. The caller holds the
    registry mutex. */
void maxTavo_setName(MaxTavo* data, t_symbol* name);
void maxTavo_rename(MaxTavo* data, t_symbol* name);
void maxTavo_unbind(MaxTavo* data);

/** NULL when no container has the name. */
MaxTavo* maxTavo_findByName(t_symbol* name);
MaxTavo* maxTavo_findByNameUnlocked(t_symbol* name);
/** The empty symbol, "<unnamed>" and NULL are no names, nor is a word that begins with "@". */
bool maxTavo_isName(const t_symbol* name);
/** The symbol to which a container of that name is bound. */
t_symbol* maxTavo_boundSymbol(const t_symbol* name);

// Users. With the last one the name goes, and the data as soon as nobody holds it.
void maxTavo_retain(MaxTavo* data);
void maxTavo_release(MaxTavo* data);
/** For who has the registry mutex. Answers the users left. */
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
