// The state of a box on a container: its current buffer and track, and how it is updated after changes of the
// container.

#include "container/box/tavoObj.h"

#include "container/data/notifications.h"
#include "container/data/predefined.h"
#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "core/track/listeners.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <algorithm>
#include <utility>

namespace {

void snapshotTick(TavoObj* x)
{
    const bool isModified = x->modified.exchange(0);
    if (x->snapshotActive && x->snapRate > 0) clock_fdelay(x->snapshotClock, x->snapRate);
    if (isModified) object_notify(x, gensym("modified"), nullptr); // last: a receiver may free the box
}

void restartSnapshots(TavoObj* x)
{
    if (x->snapshotActive && x->snapRate > 0)
        clock_fdelay(x->snapshotClock, x->snapRate);
    else
        clock_unset(x->snapshotClock);
}

/** Calls the hook for a changed buffer index. Does nothing on other threads than the main thread. */
void tellBufferIndex(TavoObj* x)
{
    if (!systhread_ismainthread()) {
        qelem_set(x->updateQueue);
        return;
    }
    const int index = x->bufferIndex;
    tavoObj_updateCurrentBufferTilda(x);
    if (std::exchange(x->toldBufferIndex, index) != index && x->bufferIndexChangedHook)
        x->bufferIndexChangedHook(x);
}

/** Brings the box up to date after any number of changes. */
void update(TavoObj* x)
{
    tavoObj_listenToTracks(x);
    tavoObj_findRingMaster(x);
    x->bufferIndex = tavoObj_bufferIndex(x);
    tellBufferIndex(x);
}

/** The saved name: a symbol, a string, or the first item of a list. */
t_symbol* savedName(t_dictionary* saved, t_symbol* byDefault)
{
    long ac = 0;
    t_atom* av = nullptr;
    if (dictionary_getatoms(saved, gensym("name"), &ac, &av) != MAX_ERR_NONE || ac < 1) return byDefault;
    return av->a_type == A_SYM || av->a_type == A_OBJ ? atom_getsym(av) : byDefault;
}

bool joinOrCreate(TavoObj* x, t_symbol* name)
{
    if (!maxTavo_isName(name)) return tavoObj_attachNew(x, nullptr);
    if (maxTavo_findByName(name)) tavoObj_attachNamed(x, name, false);
    return x->data || tavoObj_attachNew(x, name);
}

void restoreFrom(TavoObj* x, t_dictionary* saved)
{
    t_atom_long value = 0;
    if (dictionary_getlong(saved, gensym("numbuffers"), &value) == MAX_ERR_NONE) {
        const auto wanted = int(std::clamp<t_atom_long>(value, 1, INT32_MAX));
        TavoContainer* container = tavoObj_container(x);
        tavoContainer_lockWrite(container);
        maxTavo_setNumBuffers(x->data, std::max(wanted, container->numBuffers));
        tavoContainer_unlock(container);
        tavoContainer_notify(container, TavoNumBuffersChanged, -1, -1);
    }
    if (dictionary_getlong(saved, gensym("embed"), &value) == MAX_ERR_NONE) x->embed = int32_t(value);
}

}

bool tavoObj_init(TavoObj* x, t_symbol* name, t_dictionary* box)
{
    tavoLive_add(x);
    x->updateQueue = qelem_new(x, asMethod(&update));
    x->ringMasterQueue = qelem_new(x, asMethod(&tavoObj_followRingMaster));
    x->snapshotClock = clock_new(x, asMethod(&snapshotTick));
    x->audioBufferQueue = qelem_new(x, asMethod(&tavoObj_updateBufferTildaCount));
    x->sampleRateQueue = qelem_new(x, asMethod(&tavoObj_followEngineRate));
    x->srWatchClock = clock_new(x, asMethod(&tavoObj_srWatchTick));
    audioBufferArrayRef_init(&x->audioBuffers, x, tavoObj_audioBufferChanged);

    t_dictionary* saved = box;
    if (t_object * inner;
        box && dictionary_getdictionary(box, gensym("saved_object_attributes"), &inner) == MAX_ERR_NONE)
        saved = reinterpret_cast<t_dictionary*>(inner);
    if (!joinOrCreate(x, saved ? savedName(saved, name) : nullptr)) return false;
    if (saved) restoreFrom(x, saved);
    tavoObj_registerSharedDict(x);
    x->modified = 0;

    object_parameter_init(&x->object, 3);
    t_atom zero;
    atom_setlong(&zero, 0);
    object_parameter_setinfo(&x->object, 2, 1, &zero);
    x->outlet = outlet_new(x, nullptr);
    object_attach_byptr_register(x, x, gensym("box"));
    tavoObj_startRateWatch(x);
    return true;
}

void tavoObj_free(TavoObj* x)
{
    // Clocks and queue elements must not be set any more when they are freed.
    tavoLive_remove(x);
    tavoReply_freeList(x->pendingReplies);
    tavoObj_unregisterSharedDict(x);
    if (x->presetDict) object_free(x->presetDict);
    tavoObj_detach(x);
    audioBufferArrayRef_release(&x->audioBuffers);
    clock_free(x->snapshotClock);
    clock_free(x->srWatchClock);
    for (void* queue : {x->updateQueue, x->ringMasterQueue, x->audioBufferQueue, x->sampleRateQueue})
        qelem_free(queue);
    object_parameter_free(&x->object);
}

TavoContext tavoObj_context(const TavoObj* x)
{
    return {.data = x->data,
            .bufferIndex = tavoObj_bufferIndex(x),
            .trackIndex = tavoObj_trackIndex(x),
            .verbose = x->verbose != 0,
            .soundsStayInFiles = x->externalFiles != 0,
            .resampleSounds = x->resampleFiles != 0,
            .warn = const_cast<t_object*>(&x->object)};
}

TavoContext tavoObj_dataContext(const TavoObj* x)
{
    TavoContext context = tavoObj_context(x);
    context.verbose = context.verbose && x->data->verbose;
    context.patchFolder = tavoObj_getPatcherFolder(x);
    context.warn = &x->data->object;
    return context;
}

// The current buffer and track.

int tavoObj_numBuffers(const TavoObj* x)
{
    return tavoContainer_peekNumBuffers(tavoObj_container(x));
}

int tavoObj_numTracks(const TavoObj* x)
{
    return tavoContainer_peekNumTracks(tavoObj_container(x));
}

int tavoObj_bufferIndex(const TavoObj* x)
{
    return std::clamp(int(x->bufferIndex), 0, tavoObj_numBuffers(x) - 1);
}

int tavoObj_trackIndex(const TavoObj* x)
{
    return std::clamp(int(x->trackIndex), 0, std::max(tavoObj_numTracks(x) - 1, 0));
}

bool tavoObj_selectBufferIndex(TavoObj* x, int index)
{
    if (index == x->bufferIndex) return false;
    x->bufferIndex = std::clamp(index, 0, tavoObj_numBuffers(x) - 1);
    tellBufferIndex(x);
    return true;
}

void tavoObj_setBufferIndex(TavoObj* x, int index, bool force)
{
    if (tavoObj_selectBufferIndex(x, index) || force) tavoObj_outputBufferIndex(x, nullptr, 0, nullptr);
}

void tavoObj_setTrackIndex(TavoObj* x, int index)
{
    const int clamped = std::clamp(index, 0, std::max(tavoObj_numTracks(x) - 1, 0));
    if (x->trackIndex.exchange(clamped) != clamped && x->trackIndexChangedHook) x->trackIndexChangedHook(x);
}

// Changes of the container. The two listeners run on any thread.

void tavoObj_containerChanged(void* owner, TavoContainer* container, int32_t buffer, int32_t trackIndex,
                              int32_t event, int32_t argument, void* pointer)
{
    auto* x = static_cast<TavoObj*>(owner);
    x->modified = 1;
    if (x->containerEventHook)
        x->containerEventHook(x, event, buffer, trackIndex, argument, static_cast<t_atom*>(pointer));
    switch (event) {
    case TavoRemovedAllTracks: x->bufferIndex = 0; break;
    case TavoBufferAppended: {
        TavoReadGuard guard(container->lock);
        x->bufferIndex = container->numBuffers - 1;
        break;
    }
    case TavoContentChanged:
    case TavoTrackAdded:
    case TavoTrackRemoved:
    case TavoTrackReplaced:
    case TavoTrackNameChanged:
    case TavoOutputTrackChanged:
    case TavoNumBuffersChanged:
    case TavoPredefTracksAdded: break;
    default: return; // changes nothing that the box keeps
    }
    qelem_set(x->updateQueue);
}

void tavoObj_trackChanged(void* owner, TavoTrack* track, int bufferIndex, int trackIndex, uint32_t flags)
{
    // A track that was removed from the container may exist longer than the box, whose memory may then be
    // reused.
    const TavoLiveObject live(owner);
    auto* x = static_cast<TavoObj*>(owner);
    if (!live || x->listensTo != track->owner) return;
    if (!x->modified) x->modified = 1; // called for every recorded vector: reading is cheaper than writing
    if (x->trackCommittedHook) x->trackCommittedHook(x, track, flags);
    if (!(flags & TavoTrackRingAdvanced)) return;
    const int master = x->ringMasterIndex;
    const bool isMaster = trackIndex == master && bufferIndex == x->bufferIndex;
    if (isMaster || (master < 0 && x->ringMasterName)) qelem_set(x->ringMasterQueue);
}

void tavoObj_listenToTracks(TavoObj* x)
{
    TavoContainer* container = tavoObj_container(x);
    TavoReadGuard guard(container->lock);
    const int64_t heard = std::exchange(x->heardArrivals, container->arrivals);
    if (heard == container->arrivals) return;
    for (int b = 0; b < container->numBuffers; b++)
        for (int t = 0; t < container->numTracks; t++) {
            TavoTrack* track = tavoContainer_getTrack(container, b, t);
            if (track && track->arrival > heard && !tavoTrack_hasListener(track, x, tavoObj_trackChanged))
                tavoTrack_addListener(track, x, tavoObj_trackChanged);
        }
}

t_max_err tavoObj_notify(TavoObj* x, t_symbol* senderName, t_symbol* message, void* sender, void* data)
{
    const t_common_symbols_table& s = *common_symbols_gettable();
    object_parameter_notify(&x->object, senderName, message, sender, data);
    if (message == s.s_attr_modified) {
        long ac = 0;
        t_atom* av = nullptr;
        object_attr_getvalueof(sender, gensym("parameter_enable"), &ac, &av);
        if (ac > 0 && (av->a_type == A_LONG || av->a_type == A_FLOAT))
            tavoObj_setSnapshotActive(x, atom_getlong(av) == 1);
        sysmem_freeptr(av);
    }
    if (message == maxTavo_audioBufferSymbol()) qelem_set(x->audioBufferQueue);
    if (message == s.s_free && sender == x->sharedDict) x->sharedDict = nullptr;
    return MAX_ERR_NONE;
}

// Snapshots.

void tavoObj_setModified(TavoObj* x)
{
    x->modified = 1;
}

void tavoObj_setSnapshotActive(TavoObj* x, bool on)
{
    if (x->snapshotActive.exchange(on) != int(on)) restartSnapshots(x);
}

void tavoObj_setSnapRate(TavoObj* x, float rate)
{
    if (x->snapRate.exchange(rate) != rate) restartSnapshots(x);
}
