// Connects clients to containers. The reference to the container changes only while the registry mutex is
// held, and is then copied to `data`, where messages read it. A container notifies its clients before it is
// freed, so a message that finds it in `data`, with the client's lock held, may safely retain it.

#include "objects/client/client.h"

#include "container/box/instances.h"
#include "container/data/notifications.h"
#include "container/data/references.h"
#include "core/support/atomValues.h"
#include "core/vocabulary/attrKeywords.h"
#include "maxhelpers/commonSymbols.h"
#include "objects/client/attributes.h"
#include "objects/client/predefinition.h"

#include <max/max.h>

#include <algorithm>
#include <string>

namespace {

void touchConnected(TavoTrackClient* x)
{
    static t_symbol* const connected = gensym("connected");
    object_attr_touch(x, connected);
}

/** The slot that the track id selects, or -1. If the id has both a number and a name, they must mean the same
    track. */
int findSlot(const TavoTrackClient* x, const TavoContainer* container)
{
    if (!x->trackName) return x->trackIndex;
    const int named = tavoContainer_getTrackIndex(container, x->trackName);
    return x->trackIndex < 0 || x->trackIndex == named ? named : -1;
}

/** Sets the current track. Returns true if it is another one than before. */
bool setTrack(TavoTrackClient* x, TavoTrackRef track)
{
    if (track.get() == x->track.get()) return false;
    if (x->track) tavoTrack_removeListener(x->track.get(), x);
    x->track = std::move(track);
    if (x->track) tavoTrack_addListener(x->track.get(), x, x->ofClass->trackListener);
    return true;
}

/** Makes the result of find(container) the current track. The container is locked while `find` runs. With
    `stays`, a new record counts as the same track, for example with more room. */
template <typename Find>
void updateTrack(TavoTrackClient* x, bool stays, Find find)
{
    if (x->initialising || !x->ofClass->trackListener) return;
    TavoTrackRef found;
    x->resolvedIndex = -1;
    if (x->data) {
        const TavoContainer* container = &x->data->container;
        TavoReadGuard guard(container->lock);
        found = TavoTrackRef(find(container));
        if (found) x->resolvedIndex = found->trackIndex;
    }
    const bool isAnother = setTrack(x, std::move(found));
    if (x->ofClass->resolved) x->ofClass->resolved(x, isAnother && !stays);
}

/** Finds the client's own track again, wherever it is now. If it was removed, the client has none. */
void stayOnTrack(TavoTrackClient* x)
{
    updateTrack(x, true, [x](const TavoContainer* container) {
        TavoTrack* track = x->chosen.find(container);
        // In an emptied container the track that the box has declared is soon made again.
        if (!track && x->predefined && container->numTracks < 1) x->chosen = {};
        return track;
    });
}

/** To be called after every change of the container or of the reference to it. */
void follow(TavoTrackClient* x, t_symbol* message, void* change)
{
    {
        std::lock_guard lock(x->lock);
        const bool stays = message && x->chosen && x->ofClass->staysOnTrack && x->ofClass->staysOnTrack(x);
        (stays ? stayOnTrack : tavoTrackClient_resolveTrack)(x);
    }
    tavoTrackClient_predefine(x);
    if (x->ofClass->containerChanged) x->ofClass->containerChanged(x, message, change);
    touchConnected(x);
}

/** Copies the reference to `data`. Returns true if that changes it. The caller must hold the registry
    mutex. */
bool showReference(TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    if (x->data == x->reference) return false;
    x->data = x->reference;
    x->predefined = false;
    return true;
}

/** Makes the client follow another name. Returns false if it follows this name already. */
bool refer(TavoTrackClient* x, t_symbol* name)
{
    std::lock_guard registry(maxTavo_registryMutex());
    {
        std::lock_guard lock(x->lock);
        if (std::exchange(x->containerName, name) == name) return false;
    }
    maxTavo_refSet(&x->reference, &x->object, name);
    showReference(x);
    return true;
}

bool reconnect(TavoTrackClient* x)
{
    std::lock_guard registry(maxTavo_registryMutex());
    maxTavo_refConnect(&x->reference, &x->object, x->containerName);
    return showReference(x);
}

bool isContainerOf(const TavoTrackClient* x, const void* sender)
{
    std::lock_guard lock(x->lock);
    return sender == x->data;
}

std::string whyUnconnected(const TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    if (!x->containerName) return "no Tavo container";
    const std::string container = std::string("Tavo container ") + x->containerName->s_name;
    if (!x->data) return "cannot connect to " + container;
    if (x->chosen) return "the track was removed from " + container; // the client stays on it
    std::string id;
    if (x->trackIndex >= 0) id += std::to_string(int64_t(x->trackIndex) + 1) + " ";
    if (x->trackName) id += std::string(x->trackName->s_name) + " ";
    return id.empty() ? "no track specified" : "cannot connect to track " + id + "of " + container;
}

// The messages and attributes

/** Reports an error if the client has a predefined track, which can't be moved. */
bool refuses(TavoTrackClient* x, const char* change)
{
    if (!x->predef || x->initialising) return false;
    object_error(&x->object, "cannot change %s predefined track", change);
    return true;
}

void setName(TavoTrackClient* x, std::span<const t_atom> atoms, const char* what)
{
    if (!atoms.empty() && atoms[0].a_type == A_SYM)
        tavoTrackClient_setContainerName(x, atoms[0].a_w.w_sym);
    else
        object_error(&x->object, "missing or invalid arguments for %s", what);
}

void referMessage(TavoTrackClient* x, t_symbol*, long ac, t_atom* av)
{
    if (!refuses(x, x->ofClass->kind == TavoClientRecord ? "Tavo container with" : "Tavo container of"))
        setName(x, {av, size_t(ac)}, "message refer");
}

void setNameAttribute(TavoTrackClient* x, std::span<const t_atom> atoms)
{
    if (!refuses(x, "Tavo container of")) setName(x, atoms, "attribute @tavoname");
}

t_atom getName(TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    return tavoAtom_fromSym(x->containerName ? x->containerName : gensym(""));
}

void setTrackIdAttribute(TavoTrackClient* x, std::span<const t_atom> atoms)
{
    if (refuses(x, "track id of")) return;
    if (atoms.empty())
        object_error(&x->object, "missing argument for attribute @trackid");
    else
        tavoTrackClient_setTrackId(x, atoms);
}

t_atom getTrackId(TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    return x->trackName ? tavoAtom_fromSym(x->trackName) : tavoAtom_fromLong(x->trackIndex + 1);
}

void setBufferIndex(TavoTrackClient* x, std::span<const t_atom> atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms))
        return object_error(&x->object, "missing or invalid arguments for attribute @bufferindex");
    std::lock_guard lock(x->lock);
    x->bufferIndex = std::max(tavoAtom_getInt(atoms[0]), 1) - 1;
    tavoTrackClient_resolveTrack(x);
}

}

TavoClientContainer::TavoClientContainer(const TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    data = x->data;
    name = x->containerName;
    bufferIndex = x->bufferIndex;
    trackIndex = x->resolvedIndex;
    maxTavo_hold(data);
}

void tavoTrackClient_init(TavoTrackClient* x, const TavoClientClass* ofClass)
{
    x->ofClass = ofClass;
    tavoTrackAttrs_initWithOwner(&x->attrs, &x->object);
    tavoInstance_created(&x->object);
}

void tavoTrackClient_takeArguments(TavoTrackClient* x, long ac, t_atom* av)
{
    const std::span atoms(av, size_t(attr_args_offset(short(ac), av)));
    if (atoms.empty()) return;
    if (atoms[0].a_type == A_SYM) tavoTrackClient_setContainerName(x, atoms[0].a_w.w_sym);
    tavoTrackClient_setTrackId(x, atoms.subspan(1));
}

void tavoTrackClient_start(TavoTrackClient* x)
{
    x->initialising = false;
    follow(x, nullptr, nullptr);
}

void tavoTrackClient_free(TavoTrackClient* x)
{
    x->initialising = true;
    tavoInstance_freed(&x->object);
    tavoTrackClient_undefine(x);
    refer(x, nullptr);
    std::lock_guard lock(x->lock);
    setTrack(x, {});
    tavoTrackAttrs_deinitWithOwner(&x->attrs);
}

void tavoTrackClient_initClass(t_class* c)
{
    class_initDovraMax(c);
    tavoTrackAttrs_initSymbols();
    class_addmethod(c, asMethod(&tavoTrackClient_notify), "notify", A_CANT, 0);
    class_addmethod(c, asMethod(&referMessage), "refer", A_GIMME, 0);

    const MaxAttributeRow name = {.name = "tavoname",
                                  .type = "symbol",
                                  .label = "Tavo Container Name",
                                  .order = "1",
                                  .getter = tavoGetter<getName>(),
                                  .setter = tavoSetter<setNameAttribute>()};
    tavoClass_setCategory(c, class_nameget(c)->s_name);
    maxClass_addAttributes(c, {&name, 1});
}

void tavoTrackClient_addSlotAttributes(t_class* c)
{
    const MaxAttributeRow attributes[] = {
        {.name = "trackid",
         .type = "atom",
         .label = "Track Id",
         .order = "2",
         .getter = tavoGetter<getTrackId>(),
         .setter = tavoSetter<setTrackIdAttribute>()},
        {.name = "bufferindex",
         .type = "atom_long",
         .label = "Buffer Index",
         .order = "3",
         .readsWords = true,
         .getter = tavoGetter<tavoTrackClient_getBufferNumber>(),
         .setter = tavoSetter<setBufferIndex>()},
    };
    maxClass_addAttributes(c, attributes);
}

void tavoTrackClient_setContainerName(TavoTrackClient* x, t_symbol* name)
{
    if (refer(x, name) && !x->initialising) follow(x, nullptr, nullptr);
}

void tavoTrackClient_setTrackId(TavoTrackClient* x, std::span<const t_atom> id)
{
    const bool hasNumber = tavoAtoms_beginWithNumber(id);
    const auto rest = id.subspan(hasNumber ? 1 : 0);
    {
        std::lock_guard lock(x->lock);
        const TavoClientAttrsGuard guard(x);
        x->attrs.index = x->trackIndex = hasNumber ? std::max(tavoAtom_getInt(id[0]), 1) - 1 : -1;
        x->attrs.name = x->trackName = tavoAtoms_getSymbol(rest);
    }
    {
        std::lock_guard lock(x->lock);
        tavoTrackClient_resolveTrack(x);
    }
    touchConnected(x);
}

void tavoTrackClient_resolveTrack(TavoTrackClient* x)
{
    x->chosen = {};
    updateTrack(x, false, [x](const TavoContainer* container) {
        TavoTrack* track = tavoContainer_getTrack(container, x->bufferIndex, findSlot(x, container));
        if (x->ofClass->staysOnTrack) x->chosen = TavoFollowedTrack(track);
        return track;
    });
}

t_atom tavoTrackClient_getBufferNumber(TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    return tavoAtom_fromLong(x->bufferIndex + 1);
}

TavoTrackRef tavoTrackClient_getTrack(const TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    return x->track;
}

std::string tavoTrackClient_nameTrack(const TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    return x->trackName ? x->trackName->s_name : std::to_string(x->resolvedIndex + 1);
}

TavoTrackRef tavoTrackClient_requireTrack(TavoTrackClient* x)
{
    TavoTrackRef track = tavoTrackClient_getTrack(x);
    if (!track) tavoTrackClient_postConnectError(x);
    return track;
}

void tavoTrackClient_postConnectError(TavoTrackClient* x)
{
    if (x->verbose && !x->initialising) object_error(&x->object, "%s", whyUnconnected(x).c_str());
}

t_max_err tavoTrackClient_notify(TavoTrackClient* x, t_symbol*, t_symbol* message, void* sender, void* change)
{
    static t_symbol* const binding = gensym("globalsymbol_binding");
    static t_symbol* const unbinding = gensym("globalsymbol_unbinding");
    // An `itavo` box notifies of its attributes while it reads the container, so no lock may be taken here.
    if (message == common_symbols_gettable()->s_attr_modified) return MAX_ERR_NONE;
    if (message == binding || message == unbinding) {
        if (reconnect(x) && !x->initialising) follow(x, nullptr, nullptr);
    } else if (message != maxTavo_eventSymbol(TavoTrackPurged) && isContainerOf(x, sender) &&
               !x->initialising)
        follow(x, message, change);
    return MAX_ERR_NONE;
}
