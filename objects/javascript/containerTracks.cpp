// The methods with which scripts find, make, convert, move and remove tracks.
//
// A track is made before the container changes, and the script's object for it before the listeners are
// notified. So the script gets the track that it asked for, whatever the listeners do.

#include "objects/javascript/containerBridge.h"

#include "container/data/predefined.h"
#include "container/messages/predefinedTracks.h"
#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "core/container/slots.h"
#include "core/container/tracks.h"
#include "objects/javascript/trackBridge.h"

#include <climits>
#include <optional>

namespace {

using On = TavoBridgedContainer;

constexpr const char* noMemoryToAdd = "out of memory in addtrack message\n";

/** The place of a new track (index -1: it has none), and the event to notify the listeners with. */
struct Placed
{
    int buffer;
    int index;
    int event = TavoTrackAdded;
};

/** Calls `put(container)` with the container locked, which returns a Placed. Then returns the script's object
    for the track. */
template <typename Put>
t_atom place(const On& on, MaxTavo* data, TavoScriptedTrack& made, const char* noMemory, Put put)
{
    TavoContainer* container = &data->container;
    Placed placed = {0, -1};
    if (made.track) {
        TavoWriteGuard guard(container->lock);
        placed = put(container);
        made.finish(container, placed.index);
    }
    if (placed.index < 0) {
        object_error(&on.x->object, "%s", noMemory);
        return TavoNullAnswer;
    }
    const t_atom bridge = tavotrackjavascript_newOn(data, placed.buffer, placed.index);
    const bool isAll = placed.event == TavoContentChanged;
    tavoContainer_notify(container, placed.event, isAll ? -1 : placed.buffer, isAll ? -1 : placed.index);
    return bridge;
}

/** The text after at most `most` numbers, or NULL. */
t_symbol* textBehindNumbers(TavoAtoms atoms, size_t most)
{
    size_t i = 0;
    while (i < most && tavoAtoms_beginWithNumber(atoms.subspan(i))) i++;
    return tavoAtoms_getSymbol(atoms, i);
}

bool require(const On& on, TavoAtoms atoms, size_t count, const char* method)
{
    if (atoms.size() < count) object_error(&on.x->object, "%s method: missing argument", method);
    return atoms.size() >= count;
}

/** The arguments are [buffer] [track]. Numbers are clamped to their range. If no track has the given name,
    the script gets an object without a track. */
t_atom getTrack(On& on, TavoAtoms atoms)
{
    const bool hasBuffer = tavoAtoms_beginWithNumber(atoms);
    const TavoAtoms track = atoms.subspan(hasBuffer ? 1 : 0);
    int index;
    {
        TavoReadGuard guard(on.container->lock);
        const int number = std::max(tavoInt_fromNumber(tavoAtoms_getNumber(track, 0, 1)), 1);
        index = tavoAtoms_getSymbol(track) ? on.findTrack(track, 0)
                                           : std::min(number, on.container->numTracks) - 1;
    }
    return tavotrackjavascript_newOn(on.context.data,
                                     hasBuffer ? std::max(tavoAtom_getInt(atoms[0]), 1) - 1 : 0, index);
}

/** The arguments are those of the message "addtrack". The last one may be a text with the rest of them. */
t_atom addTrack(On& on, TavoAtoms atoms)
{
    t_symbol* text = atoms.empty() ? nullptr : tavoAtoms_getSymbol(atoms, atoms.size() - 1);
    const TavoAtoms single = atoms.first(atoms.size() - (text ? 1 : 0));
    TavoScriptedTrack made(on.context, "addtrack", tavoBridge_withText({single.begin(), single.end()}, text));
    if (tavoArgs_refuseReservedName(made.args, made.name)) return TavoNullAnswer;
    return place(on, on.context.data, made, noMemoryToAdd, [&](TavoContainer* container) -> Placed {
        const int buffer = tavoContainer_clampBuffer(container, on.x->bufferIndex);
        const int known = tavoContainer_getTrackIndex(container, made.name);
        const int index = tavoContainer_addTrack(container, buffer, made.track.get(), made.name);
        return {buffer, index, index == known ? TavoTrackReplaced : TavoTrackAdded};
    });
}

t_atom insertTrack(On& on, TavoAtoms atoms)
{
    t_symbol* text = textBehindNumbers(atoms, 4);
    if (!text) return TavoNullAnswer;
    const int position = tavoInt_fromNumber(tavoAtoms_getNumber(atoms, 0, 0));
    TavoScriptedTrack made(on.context, "inserttrack", tavoBridge_withText({}, text));
    if (tavoArgs_refuseReservedName(made.args, made.name) || tavoPredef_refuseInsertion(on.context, position))
        return TavoNullAnswer;
    return place(on, on.context.data, made, noMemoryToAdd, [&](TavoContainer* container) -> Placed {
        const int buffer = tavoContainer_clampBuffer(container, on.x->bufferIndex);
        const int known = tavoContainer_getTrackIndex(container, made.name);
        const int index =
            tavoContainer_insertNamedTrack(container, buffer, position, made.track.get(), made.name);
        return {buffer, index,
                known < 0        ? TavoTrackAdded
                : known == index ? TavoTrackReplaced
                                 : TavoContentChanged};
    });
}

t_atom appendTrack(On& on, TavoAtoms atoms)
{
    t_symbol* text = textBehindNumbers(atoms, 3);
    if (!text) return TavoNullAnswer;
    TavoScriptedTrack made(on.context, "appendtrack", tavoBridge_withText({}, text));
    if (tavoArgs_refuseReservedName(made.args, made.name)) return TavoNullAnswer;
    return place(on, on.context.data, made, noMemoryToAdd, [&](TavoContainer* container) -> Placed {
        TavoTrack* track = made.track.get();
        const int known = tavoContainer_findTrackSlot(container, track, made.name);
        const int last = container->numBuffers - 1;
        if (known < 0) return {last, tavoContainer_addTrack(container, last, track, made.name)};
        if (tavoContainer_addBuffer(container, nullptr) != last + 1) return {last, -1};
        maxTavo_formNewBuffers(on.context.data, last + 1);
        return {last + 1,
                tavoContainer_replaceTrack(container, last + 1, known, track, TavoReplaceConvertOthers),
                TavoContentChanged};
    });
}

/** A converted copy of the track that the first two arguments name, if it exists. The container is locked
    only while the copy is made. */
struct Copy
{
    Copy(const On& on, const char* method, TavoAtoms atoms, const t_symbol* text, bool withColNames)
    {
        TavoReadGuard guard(on.container->lock);
        buffer = on.findBuffer(atoms, 0);
        index = on.findTrack(atoms, 1);
        if (buffer >= 0 && index >= 0)
            made.emplace(on.context, method, tavoBridge_withText({}, text),
                         tavoContainer_getTrack(on.container, buffer, index), withColNames);
    }

    int buffer, index;
    std::optional<TavoScriptedTrack> made;
};

t_atom modifyTrack(On& on, TavoAtoms atoms)
{
    if (!require(on, atoms, 2, "modifyTrack")) return TavoNullAnswer;
    Copy copy(on, "modifytrack", atoms, tavoAtoms_getSymbol(atoms, 2), false);
    if (!copy.made) return TavoNullAnswer;
    if (!copy.made->attrs.isUnderstood) {
        object_error(on.context.warn, "modifyTrack method: %s", TavoInvalidArgument);
        return TavoNullAnswer;
    }
    return place(on, on.context.data, *copy.made, "replaceTrack method: out of memory",
                 [&](TavoContainer* container) -> Placed {
                     return {copy.buffer,
                             tavoContainer_replaceTrack(container, copy.buffer, copy.index,
                                                        copy.made->track.get(), TavoReplaceAlways),
                             TavoTrackReplaced};
                 });
}

t_atom appendCopy(const On& on, Copy& copy, MaxTavo* data)
{
    return place(on, data, *copy.made, "cloneTrack method: out of memory",
                 [&](TavoContainer* container) -> Placed {
                     const int buffer = tavoContainer_clampBuffer(container, copy.buffer);
                     return {buffer, tavoContainer_insertTrack(container, buffer, -1, copy.made->track.get(),
                                                               copy.made->name)};
                 });
}

t_atom cloneTrack(On& on, TavoAtoms atoms)
{
    if (!require(on, atoms, 2, "cloneTrack")) return TavoNullAnswer;
    Copy copy(on, "clonetrack", atoms, tavoAtoms_getSymbol(atoms, 2), true);
    return copy.made ? appendCopy(on, copy, on.context.data) : TavoNullAnswer;
}

t_atom cloneTrackTo(On& on, TavoAtoms atoms)
{
    if (!require(on, atoms, 3, "cloneTrack") || !tavoAtoms_getSymbol(atoms, 2)) return TavoNullAnswer;
    Copy copy(on, "clonetrackto", atoms, tavoAtoms_getSymbol(atoms, 3), true);
    MaxTavo* destination = copy.made ? tavoBridge_own(&on.x->object, tavoAtoms_getSymbol(atoms, 2)) : nullptr;
    if (!destination) return TavoNullAnswer;
    const t_atom bridge = appendCopy(on, copy, destination);
    maxTavo_release(destination);
    return bridge;
}

void removeTrack(On& on, TavoAtoms atoms)
{
    if (!require(on, atoms, 1, "removeTrack")) return;
    tavoContainer_lockWrite(on.container);
    const int buffer = tavoContainer_clampBuffer(on.container, on.x->bufferIndex);
    const int index = on.findTrack(atoms, 0);
    const bool isGoing = index >= 0 && !tavoPredef_refuseRemoval(on.context, index);
    if (isGoing) tavoContainer_removeTrack(on.container, index);
    tavoContainer_unlock(on.container);
    if (isGoing) on.notify(TavoTrackRemoved, buffer, index);
}

void moveTrack(On& on, TavoAtoms atoms)
{
    if (!require(on, atoms, 1, "moveTrack")) return;
    const std::optional<double> given = tavoBridge_getNumber(atoms, 1);
    if (atoms.size() > 1 && !given) return object_error(&on.x->object, "moveTrack method: wrong argument");
    const int place = tavoInt_fromNumber(given.value_or(0));
    const int to = place < 1 ? INT_MAX : place - 1; // without a place, behind the last track
    tavoContainer_lockWrite(on.container);
    const int index = on.findTrack(atoms, 0);
    const bool moved = index >= 0 && !tavoPredef_refuseMove(on.context, "movetrack", index, to) &&
                       tavoContainer_moveTrack(on.container, index, to) >= 0;
    tavoContainer_unlock(on.container);
    if (moved) on.notify(TavoContentChanged);
}

constexpr TavoBridgeMethod<On> methods[] = {
    {"gettrack", nullptr, getTrack},
    {"addtrack", nullptr, addTrack},
    {"inserttrack", nullptr, insertTrack},
    {"appendtrack", nullptr, appendTrack},
    {"modifytrack", nullptr, modifyTrack},
    {"clonetrack", nullptr, cloneTrack},
    {"clonetrackto", nullptr, cloneTrackTo},
    {.name = "removetrack", .act = removeTrack, .most = 1},
    {.name = "movetrack", .act = moveTrack, .most = 2},
};

}

void tavojavascript_addTrackMethods(t_class* c)
{
    tavoBridge_addMethods<On, methods>(c);
}
