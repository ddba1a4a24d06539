// What `tavo.play` and `tavo.play~` have in common. Every change of the container or of the selection builds
// a new track set at once. This happens with the client's lock held, so sets are published in the order of
// the changes.

#include "objects/play/player.h"

#include "container/messages/arguments.h"
#include "core/container/record.h"
#include "maxhelpers/liveObjects.h"
#include "objects/classes.h"
#include "objects/client/boxTexts.h"

#include <max/max.h>

#include <algorithm>
#include <string>

namespace {

TavoPlayTrackSet findTracks(TavoPlay* x)
{
    const TavoContainer* container = &x->client.data->container;
    const bool playsOne = x->ofClass->playsOneTrack;
    const t_atom first = tavoAtom_fromLong(1);
    TavoReadGuard guard(container->lock);
    tavoplay_select(x->selection, container,
                    playsOne ? std::max(x->client.bufferIndex, 0) : x->client.bufferIndex,
                    playsOne && x->trackIds.empty() ? TavoAtoms(&first, 1) : TavoAtoms(x->trackIds));
    return tavoplay_buildTrackSet(container, x->selection);
}

/** The caller must hold the client's lock. */
void tavoplay_publishTrackSet(TavoPlay* x, bool plays)
{
    if (x->client.initialising) return;
    if (!plays) x->selection = {}; // nothing is followed
    const bool wantsTracks = plays || x->ofClass->playsOneTrack;
    x->ofClass->publish(x, wantsTracks && x->client.data ? findTracks(x) : TavoPlayTrackSet());
}

constexpr TavoClientClass clientClass = {
    .kind = TavoClientPlay,
    .containerChanged =
        [](TavoTrackClient* client, t_symbol* message, void*) {
            auto* x = reinterpret_cast<TavoPlay*>(client);
            std::lock_guard lock(client->lock);
            if (!message) x->selection = {}; // it is another container
            tavoplay_publishTrackSet(x, tavoplay_isPlaying(x->run));
        },
};

void wake(TavoPlay* x)
{
    if (!x->client.initialising && tavoplay_isPlaying(x->run)) x->ofClass->wake(x);
}

/** To be called when the user has chosen other tracks than those that are played. */
void goOnInChosen(TavoPlay* x)
{
    x->areTracksChosen = true;
    wake(x);
}

void tavoplay_setTrackIds(TavoPlay* x, TavoAtoms ids)
{
    if (x->ofClass->playsOneTrack && ids.size() > 1) {
        object_error(&x->client.object, "tavo.play~ will play just the first track of the list!");
        ids = ids.first(1);
    }
    std::unique_lock lock(x->client.lock);
    x->trackIds.clear();
    x->playsBuffer = false;
    for (const t_atom& id : ids) {
        if (tavoAtom_isNumber(id))
            x->trackIds.push_back(tavoAtom_fromLong(tavoAtom_getInt(id)));
        else if (atom_getsym(&id) == gensym("~") || atom_getsym(&id) == gensym("[audio]"))
            x->playsBuffer = true;
        else if (id.a_type == A_SYM)
            x->trackIds.push_back(id);
    }
    x->selection.areTracksNew = true;
    tavoplay_publishTrackSet(x, tavoplay_isPlaying(x->run));
    lock.unlock();
    goOnInChosen(x);
}

// Attributes

void setTrackIds(TavoPlay* x, TavoAtoms ids)
{
    if (ids.empty())
        object_error(&x->client.object, "missing argument for attribute @trackid");
    else
        tavoplay_setTrackIds(x, ids);
}

std::vector<t_atom> getTrackIds(TavoPlay* x)
{
    std::lock_guard lock(x->client.lock);
    return x->trackIds;
}

void tavoplay_setBufferIndex(TavoPlay* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms))
        return object_error(&x->client.object, "missing or invalid arguments for attribute @bufferindex");
    const int index = std::max(tavoAtom_getInt(atoms[0]), 0) - 1;
    {
        std::lock_guard lock(x->client.lock);
        const bool isSame = std::exchange(x->client.bufferIndex, index) == index;
        const int before = x->selection.buffer;
        x->selection.isBufferNew = true;
        tavoplay_publishTrackSet(x, tavoplay_isPlaying(x->run));
        if (isSame && x->selection.buffer == before) return;
    }
    x->bufferChanged = true;
    goOnInChosen(x);
}

/** Reports chosen tracks that don't exist, if others do. When none exists, the player reports that itself. */
void reportMissingTracks(TavoPlay* x)
{
    const std::vector<t_atom> ids = getTrackIds(x);
    const TavoClientContainer container(&x->client);
    if (!container) return;
    std::string missing;
    size_t count = 0;
    {
        TavoReadGuard guard(container.get()->lock);
        for (const t_atom& id : ids) {
            t_symbol* name = atom_getsym(&id);
            if (id.a_type != A_SYM || tavoContainer_getTrackIndex(container.get(), name) >= 0) continue;
            missing += std::string(" ") + name->s_name;
            count++;
        }
    }
    if (count > 0 && count < ids.size())
        object_error(&x->client.object, "cannot connect to track%s of Tavo container %s", missing.c_str(),
                     container.name->s_name);
}

void tavoplay_play(TavoPlay* x, TavoAtoms atoms)
{
    const int on = tavoAtoms_beginWithNumber(atoms) ? tavoAtom_getInt(atoms[0]) : -1;
    const bool lacksSwitch = atoms.size() > 1 && on != 0 && on != 1; // as in "play 1000 2000"
    if (!tavoAtoms_beginWithNumber(atoms) || lacksSwitch)
        return object_error(&x->client.object, "missing or invalid arguments for play");
    if (on == 0) {
        tavoplay_stop(x, x->run);
        return;
    }
    if (tavoplay_isPlaying(x->run)) return;

    reportMissingTracks(x);
    const double start = tavoAtoms_getTime(atoms, 1, 0.0);
    const TavoWeakObject box(x);
    outlet_anything(x->infoOutlet, gensym("start"), 0, nullptr);
    if (box) outlet_float(x->positionOutlet, start);
    if (!box) return;
    x->start = start;
    x->end = tavoAtoms_getTime(atoms, 2, TavoNever);
    x->bufferChanged = false;
    x->paused = false;
    {
        std::lock_guard lock(x->client.lock);
        x->selection = {}; // buffers and tracks may have other numbers since the last run
        tavoplay_publishTrackSet(x, true);
        x->run |= 1;
    }
    wake(x);
}

void resume(TavoPlay* x)
{
    if (!x->paused.exchange(false) || !tavoplay_isPlaying(x->run)) return;
    x->resumed = true;
    wake(x);
}

/** Pauses, or goes on after "pause 0", so that a toggle can send both. */
void setPaused(TavoPlay* x, TavoAtoms atoms)
{
    const int pauses = atoms.empty() ? 1 : tavoAtom_parseBool(int(atoms.size()), atoms.data());
    if (pauses < 0) return object_error(&x->client.object, "invalid arguments for pause");
    if (pauses > 0)
        x->paused = true;
    else
        resume(x);
}

t_atom getPlay(TavoPlay* x)
{
    return tavoAtom_fromLong(tavoplay_isPlaying(x->run));
}

void setLoop(TavoPlay* x, TavoAtoms atoms)
{
    if (tavoAtoms_beginWithNumber(atoms)) x->loop = tavoAtom_getInt(atoms[0]);
}

t_atom getLoop(TavoPlay* x)
{
    return tavoAtom_fromLong(x->loop);
}

void tavoplay_setDurationColumn(TavoPlay* x, TavoAtoms atoms)
{
    x->durationColumn = tavoAtoms_beginWithNumber(atoms) ? tavoAtom_getInt(atoms[0]) : -1;
    x->durationName = tavoAtoms_getSymbol(atoms);
}

std::vector<t_atom> getDurationColumn(TavoPlay* x)
{
    if (t_symbol* name = x->durationName) return {tavoAtom_fromSym(name)};
    if (x->durationColumn >= 0) return {tavoAtom_fromLong(x->durationColumn)};
    return {};
}

const MaxAttributeRow attributes[] = {
    {.name = "trackid",
     .type = "atom",
     .label = "Track Id",
     .order = "2",
     .getter = tavoGetter<getTrackIds>(),
     .setter = tavoSetter<setTrackIds>()},
    {.name = "bufferindex",
     .type = "atom_long",
     .label = "Buffer Index",
     .order = "3",
     .readsWords = true,
     .getter = tavoGetter<tavoTrackClient_getBufferNumber>(),
     .setter = tavoSetter<tavoplay_setBufferIndex>()},
    {.name = "play",
     .type = "atom_long",
     .label = "Enable/Disable Playing",
     .order = "4",
     .style = "onoff",
     .readsWords = true,
     .getter = tavoGetter<getPlay>(),
     .setter = tavoSetter<tavoplay_play>()},
    {.name = "loop",
     .type = "atom_long",
     .label = "Loop Mode",
     .order = "5",
     .style = "onoff",
     .getter = tavoGetter<getLoop>(),
     .setter = tavoSetter<setLoop>()},
    {.name = "durationcol",
     .type = "atom",
     .label = "Duration Marker Column",
     .order = "6",
     .getter = tavoGetter<getDurationColumn>(),
     .setter = tavoSetter<tavoplay_setDurationColumn>()},
};

}

void tavoplay_init(TavoPlay* x, const TavoPlayClass* ofClass)
{
    tavoLive_add(x);
    tavoTrackClient_init(&x->client, &clientClass);
    x->ofClass = ofClass;
    x->durationName = gensym("Duration");
}

void tavoplay_start(TavoPlay* x, std::vector<t_atom> arguments)
{
    const TavoAtoms positional = TavoAtoms(arguments).first(size_t(tavoArgs_findFirstKeyword(arguments)));
    if (t_symbol* name = tavoAtoms_getSymbol(positional)) tavoTrackClient_setContainerName(&x->client, name);
    if (!positional.empty()) tavoplay_setTrackIds(x, positional.subspan(1));
    attr_args_process(x, short(arguments.size()), arguments.data());
    tavoTrackClient_start(&x->client);
    wake(x);
}

void tavoplay_free(TavoPlay* x)
{
    tavoLive_remove(x);
    tavoTrackClient_free(&x->client);
}

std::vector<t_atom> tavoplay_takeKeyword(std::vector<t_atom>& arguments, const char* keyword)
{
    const TavoAtoms found = tavoArgs_getKeywordValues(arguments, gensym(keyword));
    const std::vector<t_atom> values(found.begin(), found.end());
    if (!tavoArgs_removeKeyword(arguments, gensym(keyword)))
        std::erase_if(arguments, [=](const t_atom& atom) { return atom_getsym(&atom) == gensym(keyword); });
    return values;
}

void tavoplay_initClass(t_class* c)
{
    tavoTrackClient_initClass(c);
    class_addmethod(c, asMethod(&tavoBox_helpName), "helpname", A_CANT, 0);
    class_addmethod(c, tavoMessage<setPaused>(), "pause", A_GIMME, 0);
    class_addmethod(c, asMethod(&resume), "resume", 0);
    maxClass_addAttributes(c, attributes);
}

void tavoplay_initClasses()
{
    tavoplay_initEventClass();
    tavoplay_initSignalClass();
}
