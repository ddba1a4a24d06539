// Makes the engines follow the container. Any change of the container or of a setting sets a queue element.
// The update then has every engine set itself up, which doesn't disturb engines for which nothing has
// changed.

#include "processing/objects/common.h"

#include "core/container/listeners.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <algorithm>

namespace {

/** Moves the box to another container. The engines of the old container are deleted. */
void followContainer(TavoProcBox* x, MaxTavo* data)
{
    if (data == x->data) return;
    tavoProc_keepEngines(x, 0);
    maxTavo_hold(data);
    maxTavo_unhold(std::exchange(x->data, data));
}

VuroOutputShape userShape(TavoProcBox* x)
{
    std::lock_guard guard(x->client.lock);
    VuroOutputShape shape = VuroOutputShape::of(x->client.attrs);
    // A track without a name would never be found again.
    if (!shape.name || !*shape.name->s_name) shape.name = gensym(x->ofClass->outputName);
    return shape;
}

/** Whether the box would read its own output. This is reported when it is found, and again whenever the user
    asks for a run. */
bool refuseOwnOutput(TavoProcBox* x, bool isSameTrack, bool asked)
{
    const bool isNews = asked || !x->readsItsOutput;
    x->readsItsOutput = isSameTrack || tavoProc_isInCircle(x, true);
    if (!x->readsItsOutput || !isNews) return x->readsItsOutput;
    if (isSameTrack)
        object_error(x->object(), "can't read and write in the same track %s", x->outputName->s_name);
    else
        object_error(x->object(),
                     "can't process in a circle: running boxes take the output back to the input");
    return true;
}

/** The buffer whose engine is selected; -1: all. */
int selectedBuffer(const TavoProcBox* x)
{
    return x->selectedOnly ? std::max(x->bufferIndex, 0) : x->bufferIndex;
}

void setupProcs(TavoProcBox* x, VuroSettings settings, const VuroOutputShape& user, bool retry)
{
    const int buffers = settings.inputTrack == -1 || x->readsItsOutput ? 0 : settings.numBuffers;
    if (x->wholeContainer || buffers == 0)
        tavoProc_keepEngines(x, size_t(std::min(buffers, 1)));
    else
        tavoProc_followBuffers(x);
    if (!x->wholeContainer) settings.numBuffers = 1;
    for (const auto& engine : x->engines) {
        settings.startsByItself = !x->selectedOnly || settings.firstBuffer == selectedBuffer(x);
        engine->setup(settings, user, retry);
        settings.firstBuffer++;
    }
}

void updateTask(TavoProcBox* x)
{
    tavoProc_update(x, false);
    tavoProc_wakeChanged(x);
}

/** Keeps in mind which buffer is which, and leaves the set-up to the next run. */
void followBuffersOnly(TavoProcBox* x)
{
    if (x->engines.empty()) return;
    if (!x->wholeContainer) tavoProc_followBuffers(x);
    tavoProc_wakeChanged(x);
    TavoReadGuard guard(x->data->container.lock);
    x->control->ownedTracks.noteNewBuffers(&x->data->container, x->outputName);
}

/** Updates the engines after a change of the container. If the box is Offline, or in a circle and not
    Enabled, they wait until the user asks for a run. */
void followTask(TavoProcBox* x)
{
    if (x->isOffline || (!x->control->continuous && tavoProc_isInCircle(x, false)))
        followBuffersOnly(x);
    else
        updateTask(x);
}

void wakeTask(TavoProcBox* x)
{
    const TavoWeakObject alive(x);
    for (size_t i = 0; alive; i++) {
        {
            std::lock_guard guard(x->control->lock);
            if (i >= x->engines.size()) return;
            if (!x->engines[i]->waitsForClock.exchange(false)) continue;
            if (x->control->host.getGraph().top()) {
                x->engines[i]->wake();
                continue;
            }
        }
        x->ofClass->resume(x, i);
    }
}

void containerChanged(TavoTrackClient* client, t_symbol* message, void*)
{
    auto* x = reinterpret_cast<TavoProcBox*>(client);
    if (message && systhread_ismainthread() && x->isNotifying) return;
    if (message) {
        qelem_set(x->followQueue);
    } else if (!systhread_ismainthread()) {
        qelem_set(x->control->updateQueue);
    } else {
        followContainer(x, TavoClientContainer(client).data);
        tavoProc_scheduleUpdate(x);
    }
}

constexpr TavoClientClass processClient = {.kind = TavoClientProcess, .containerChanged = &containerChanged};
constexpr TavoClientClass modelClient = {.kind = TavoClientModel, .containerChanged = &containerChanged};

/** Removes the output track that the box has made. If another box writes into it, that one gets the track,
    and then makes its results anew. */
void leaveOutput(TavoProcBox* x, t_symbol* name)
{
    TavoContainer* container = &x->data->container;
    VuroOwnedTracks& owned = x->control->ownedTracks;
    TavoProcBox* heir;
    bool isRemoved = false;
    {
        TavoWriteGuard guard(container->lock);
        heir = tavoProc_findOtherWriter(x, tavoContainer_getTrackByName(container, 0, name));
        if (heir)
            owned.passTo(heir->control->ownedTracks, container, name);
        else
            isRemoved = owned.removeFrom(container, name);
    }
    if (isRemoved) tavoContainer_notify(container, TavoContentChanged, -1, -1);
    if (!heir) return;
    heir->attrsVersion++;
    tavoProc_scheduleUpdate(heir);
}

/** Notifies the container's listeners of an output track that was made or replaced. */
void tellOfOutput(TavoProcBox* x)
{
    if (const int index = x->control->ownedTracks.changed.exchange(-1); index >= 0)
        tavoContainer_notify(&x->data->container, TavoOutputTrackChanged, -1, index);
}

}

t_symbol* tavoProc_init(TavoProcBox* x, const TavoProcClass* ofClass, long ac, t_atom* av)
{
    tavoLive_add(x);
    tavoProc_enlist(x);
    x->ofClass = ofClass;
    MaxVuroProcControl& control = x->control.emplace(x->object(), ofClass->modulePrefix);
    control.priority = ofClass->priority;
    x->followQueue = qelem_new(x, asMethod(followTask));
    control.updateQueue = qelem_new(x, asMethod(updateTask));
    control.reportQueue = qelem_new(x, asMethod(tavoProc_report));
    control.outputClock = clock_new(x, asMethod(tavoProc_outputTick));
    control.wakeClock = clock_new(x, asMethod(wakeTask));
    x->messageOutlet = outlet_new(x, nullptr);
    x->bufferOutlet = intout(x);
    x->dataOutlet = outlet_new(x, nullptr);
    x->progressOutlet = outlet_new(x, nullptr);

    tavoTrackClient_init(&x->client, ofClass->kind == TavoClientProcess ? &processClient : &modelClient);
    x->client.attrs.name = gensym(ofClass->outputName);
    const TavoAtoms arguments(av, size_t(attr_args_offset(short(ac), av)));
    if (t_symbol* name = tavoAtoms_getSymbol(arguments)) tavoTrackClient_setContainerName(&x->client, name);
    if (arguments.size() > 1) x->trackId = arguments[1];
    return tavoAtoms_getSymbol(arguments, 2);
}

void tavoProc_free(TavoProcBox* x)
{
    tavoLive_remove(x);
    tavoProc_delist(x);
    MaxVuroProcControl& control = *x->control;
    t_symbol* outputName = userShape(x).name;
    tavoTrackClient_free(&x->client);
    tavoProc_keepEngines(x, 0);
    audioBufferArrayRef_release(&control.outputBuffers);
    for (void* clock : {control.outputClock, control.wakeClock}) clock_free(clock);
    for (void* queue : {x->followQueue, control.updateQueue, control.reportQueue}) qelem_free(queue);
    if (x->data) leaveOutput(x, outputName);
    maxTavo_unhold(x->data);
}

void tavoProc_scheduleUpdate(TavoProcBox* x)
{
    if (!x->isOffline) qelem_set(x->control->updateQueue);
}

bool tavoProc_update(TavoProcBox* x, bool asked)
{
    for (void* queue : {x->followQueue, x->control->updateQueue}) qelem_unset(queue);
    followContainer(x, TavoClientContainer(&x->client).data);
    if (!x->data) return true;

    TavoContainer* container = &x->data->container;
    VuroSettings settings = {.data = x->data, .version = x->attrsVersion};
    const VuroOutputShape user = userShape(x);
    x->outputName = user.name;
    bool isSameTrack;
    {
        TavoReadGuard guard(container->lock);
        settings.inputTrack = tavoProc_inputTrackIndex(x);
        settings.numBuffers = container->numBuffers;
        isSameTrack = settings.inputTrack >= 0 &&
                      settings.inputTrack == tavoContainer_getTrackIndex(container, user.name);
        x->control->ownedTracks.noteNewBuffers(container, user.name);
    }
    x->ofClass->completeSettings(x, settings);

    const bool refuses = refuseOwnOutput(x, isSameTrack && !settings.outputBuffer, asked);
    setupProcs(x, settings, user, asked);
    tavoProc_noteSharing(x);
    tellOfOutput(x);
    return !refuses;
}

void tavoProc_wakeChanged(TavoProcBox* x)
{
    for (const auto& engine : x->engines) engine->wakeAfterInterruption();
}

std::span<const std::unique_ptr<MaxVuroProc>> tavoProc_selected(TavoProcBox* x)
{
    const std::span all(x->engines);
    const int buffer = selectedBuffer(x);
    if (buffer < 0) return all;
    return buffer < std::ssize(all) ? all.subspan(size_t(buffer), 1) : all.first(0);
}

void tavoProc_start(TavoProcBox* x)
{
    x->toldOfCut = false;
    if (selectedBuffer(x) < 0) x->control->sharesOutput = false; // a run of all buffers empties their tracks
    for (const auto& engine : tavoProc_selected(x)) engine->start();
    tavoProc_noteSharing(x);
    if (x->data) tellOfOutput(x);
}

void tavoProc_abort(TavoProcBox* x)
{
    if (x->control->priority == VuroPrioritySync) return;
    for (const auto& engine : x->engines) engine->halt();
}

void tavoProc_reportNoInput(TavoProcBox* x, const char* message)
{
    const t_atom& id = x->trackId;
    std::string track;
    if (id.a_type == A_SYM)
        track = id.a_w.w_sym->s_name;
    else if (tavoAtom_isNumber(id) && tavoAtom_getInt(id) > 0)
        track = std::to_string(tavoAtom_getInt(id));
    if (x->data && x->engines.empty() && !track.empty())
        object_error(x->object(), "cannot connect to track %s of Tavo container %s", track.c_str(),
                     x->data->name->s_name);
    else
        object_error(x->object(), "invalid buffer index in message %s", message);
}

int tavoProc_inputTrackIndex(const TavoProcBox* x)
{
    const TavoContainer* container = &x->data->container;
    const t_atom& id = x->trackId;
    if (id.a_type == A_SYM)
        return id.a_w.w_sym == gensym("[audio]") ? VuroAudioInput
                                                 : tavoContainer_getTrackIndex(container, id.a_w.w_sym);
    const int number = tavoAtom_isNumber(id) ? tavoAtom_getInt(id) : 0;
    return number >= 1 && number <= container->numTracks ? number - 1 : -1;
}
