// Messages that add, move, convert, copy and remove track indices.
//
// A track that a message makes is built before the container changes, so a message that runs out of memory
// leaves all as it was.

#include "core/container/tracks.h"
#include "container/data/predefined.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "container/messages/lostRoom.h"
#include "container/messages/predefinedTracks.h"
#include "container/messages/trackArguments.h"
#include "core/container/buffers.h"
#include "core/container/columnNames.h"
#include "core/container/trackTitle.h"
#include "core/track/gate.h"
#include "core/track/layout.h"
#include "core/vocabulary/attrKeywords.h"

#include <algorithm>

namespace {

/** The new track that a message describes. It is freed with this record unless a container takes it. A copy
    of a track gets its column names, and its name only if that is free. */
struct NewTrack
{
    NewTrack(TavoArgs& args, const TavoTrack* model = nullptr, bool isCopy = false, int room = 0)
        : attrs(args, model, isCopy, room), name(tavoTrackAttrs_getName(&attrs))
    {
        if (!isCopy && tavoArgs_refuseReservedName(args, name)) return;
        track = tavoTrackAttrs_newTrack(&attrs, model);
        if (!track) {
            tavoContext_report(args.context, args.selector, TavoOutOfMemory);
            return;
        }
        tavoTrack_retain(track);
        if (model && !isCopy) track->silent = model->silent; // the new track takes the place of the model
        tavoTrackAttrs_applyToTrack(&attrs, track);
    }
    ~NewTrack()
    {
        if (track) tavoTrack_release(track);
    }
    NewTrack(const NewTrack&) = delete;
    NewTrack& operator=(const NewTrack&) = delete;
    explicit operator bool() const { return track; }

    TavoMessageAttrs attrs;
    TavoTrack* track = nullptr;
    t_symbol* name;
};

/** Finishes a new track that was put at an index, and warns of frames for which it has no room. -1 means that
    there was no memory for it: this is reported, and the answer is false. */
bool finish(const TavoArgs& args, NewTrack& made, int index)
{
    if (index < 0) {
        tavoContext_report(args.context, args.selector, TavoOutOfMemory);
        return false;
    }
    TavoContainer* container = args.context.container();
    const TavoSymbolArray& names = made.attrs.colNames;
    if (tavoContainer_wouldRenameColumns(container, made.track->bufferIndex, index,
                                         {names.items, size_t(names.count)}))
        tavoContext_warn(args.context, TavoRenamedColumnsWarning,
                         tavoContainer_getTrackTitle(container, index).c_str());
    tavoTrackAttrs_applyColNames(&made.attrs, container, index);
    if (args.selector) tavoTrackAttrs_warnUnused(&made.attrs, args.selector);
    tavoContext_warnOfLostRoom(args.context, made.track, made.attrs.framesOfModel);
    return true;
}

/** A message that begins with a buffer and a track. `change` gets their indices and the atoms behind them. */
template <typename Change>
void changeTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Change change,
                 const TavoIndexRule& rule = {})
{
    tavoBody_change(context, selector, ac, av, [&](TavoContainer* container, TavoArgs& args) {
        int buffer, index;
        return tavoArgs_getSlot(args, &buffer, &index, rule) ? change(container, args, buffer, index)
                                                             : TavoOutcome();
    });
}

/** Whether a track index can't get a name (NULL: none was given), since it is predefined or another one has
    the name. Reports it. */
bool refuseName(const TavoArgs& args, int trackIndex, t_symbol* name)
{
    if (tavoPredef_refuseName(args.context, trackIndex, name)) return true;
    const int holder = tavoContainer_getTrackIndex(args.context.container(), name);
    if (holder < 0 || holder == trackIndex) return false;
    tavoContext_error(args.context, "cannot rename track to name of existing track %s", name->s_name);
    return true;
}

/** Whether the "@" of an attribute was forgotten, so that its keyword would become the name of the track and
    its value the capacity. Reports it. */
bool refuseAttributeAsName(const TavoArgs& args)
{
    const t_atom* name = args.peek();
    if (args.count() < 2 || name->a_type != A_SYM || tavoTrackAttrs_lookupId(name->a_w.w_sym) <= 0)
        return false;
    tavoContext_error(args.context, "%s is a track attribute: write @%s", name->a_w.w_sym->s_name,
                      name->a_w.w_sym->s_name);
    return true;
}

/** Gives tracks as much room as their frames need, times the factor. `buffer` and `trackIndex` choose one, or
    all (-1). False at the first track for which there is no memory. */
bool cropTracks(const TavoContext& context, int buffer, int trackIndex, double factor)
{
    TavoContainer* container = context.container();
    const int endBuffer = buffer < 0 ? container->numBuffers : buffer + 1;
    const int endTrack = trackIndex < 0 ? container->numTracks : trackIndex + 1;
    for (int b = std::max(buffer, 0); b < endBuffer; b++)
        for (int t = std::max(trackIndex, 0); t < endTrack; t++) {
            const int before = tavoTrack_getShownSize(tavoContainer_getTrack(container, b, t));
            const TavoTrack* cropped = tavoContainer_cropTrack(container, b, t, factor);
            if (!cropped) return false;
            tavoContext_warnOfLostRoom(context, cropped, before);
        }
    return true;
}

}

void maxTavo_addTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    tavoBody_change(context, selector, ac, av, [](TavoContainer* container, TavoArgs& args) -> TavoOutcome {
        if (!tavoArgs_require(args, 1)) return {};
        const int buffer = tavoArgs_getBuffer(args);
        if (buffer == TavoInvalid) return {};
        NewTrack made(args);
        if (!made) return {};
        const int known = tavoContainer_getTrackIndex(container, made.name);
        const int index = tavoContainer_addTrack(container, buffer, made.track, made.name);
        if (!finish(args, made, index)) return {};
        return {index == known ? TavoTrackReplaced : TavoTrackAdded, buffer, index};
    });
}

void maxTavo_appendTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    tavoBody_change(context, selector, ac, av, [](TavoContainer* container, TavoArgs& args) -> TavoOutcome {
        NewTrack made(args);
        if (!made) return {};
        const int known = tavoContainer_findTrackSlot(container, made.track, made.name);
        const int last = container->numBuffers - 1;
        if (known < 0) {
            const int index = tavoContainer_addTrack(container, last, made.track, made.name);
            return finish(args, made, index) ? TavoOutcome{TavoTrackAdded, last, index} : TavoOutcome();
        }
        int index = -1;
        if (tavoContainer_addBuffer(container, nullptr) == last + 1) {
            maxTavo_formNewBuffers(args.context.data, last + 1);
            index =
                tavoContainer_replaceTrack(container, last + 1, known, made.track, TavoReplaceConvertOthers);
            if (index < 0) tavoContainer_removeBuffer(container, last + 1);
        }
        return finish(args, made, index) ? TavoOutcome{TavoContentChanged} : TavoOutcome();
    });
}

void maxTavo_insertTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(
        context, selector, ac, av,
        [](TavoContainer* container, TavoArgs& args, int buffer, int position) -> TavoOutcome {
            if (tavoPredef_refuseInsertion(args.context, position)) return {};
            NewTrack made(args);
            if (!made) return {};
            const int known = tavoContainer_getTrackIndex(container, made.name);
            if (known >= 0 && known < position) position--; // its old place in front becomes free
            const int index =
                tavoContainer_insertNamedTrack(container, buffer, position, made.track, made.name);
            if (!finish(args, made, index)) return {};
            if (index == known) return {TavoTrackReplaced, buffer, index};
            return known < 0 ? TavoOutcome{TavoTrackAdded, buffer, index} : TavoOutcome{TavoContentChanged};
        });
}

void maxTavo_moveTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(context, selector, ac, av,
                [](TavoContainer* container, TavoArgs& args, int, int index) -> TavoOutcome {
                    int destination = 0;
                    if (args.count() > 0 && !tavoArgs_getInteger(args, &destination))
                        return tavoBody_refuse(args, TavoInvalidArgument);
                    if (tavoPredef_refuseMove(args.context, "movetrack", index, destination - 1)) return {};
                    tavoContainer_moveTrack(container, index, destination - 1);
                    return {TavoContentChanged};
                });
}

void maxTavo_removeTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(context, selector, ac, av,
                [](TavoContainer* container, TavoArgs& args, int buffer, int index) -> TavoOutcome {
                    if (tavoArgs_refuseRest(args) || tavoPredef_refuseRemoval(args.context, index)) return {};
                    tavoContainer_removeTrack(container, index);
                    return {TavoTrackRemoved, buffer, index};
                });
}

void maxTavo_removeTracks(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(context, selector, ac, av,
                [](TavoContainer* container, TavoArgs& args, int, int index) -> TavoOutcome {
                    int count = 1;
                    if (args.count() > 0 && !tavoArgs_getInteger(args, &count))
                        return tavoBody_refuse(args, TavoInvalidArgument);
                    if (tavoArgs_refuseRest(args) || tavoPredef_refuseRemoval(args.context, index)) return {};
                    const int left = container->numTracks - index;
                    int end = index + (count < 1 ? left : std::min(count, left));
                    // From the last one on, so that the indices in front stay as they are.
                    for (int i = end - 1; i > index; i--) {
                        if (!tavoPredef_refuseRemoval(args.context, i)) continue;
                        tavoContainer_removeTracks(container, i + 1, end - i - 1);
                        end = i;
                    }
                    tavoContainer_removeTracks(container, index, end - index);
                    return {TavoContentChanged};
                });
}

void maxTavo_replaceTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(context, selector, ac, av,
                [](TavoContainer* container, TavoArgs& args, int buffer, int index) -> TavoOutcome {
                    if (refuseAttributeAsName(args)) return {};
                    NewTrack made(args, tavoContainer_getTrack(container, buffer, index));
                    if (!made || refuseName(args, index, made.name)) return {};
                    if (!made.attrs.isUnderstood) return tavoBody_refuse(args, TavoInvalidArgument);
                    tavoContainer_replaceTrack(container, buffer, index, made.track, TavoReplaceAlways);
                    if (made.name) tavoContainer_setTrackName(container, index, made.name);
                    finish(args, made, index);
                    return {TavoTrackReplaced, buffer, index};
                });
}

void maxTavo_modifyTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    maxTavo_replaceTrack(context, selector, ac, av);
}

void maxTavo_copyTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(context, selector, ac, av,
                [](TavoContainer* container, TavoArgs& args, int buffer, int source) -> TavoOutcome {
                    if (refuseAttributeAsName(args)) return {};
                    NewTrack made(args, tavoContainer_getTrack(container, buffer, source), true);
                    if (!made) return {};
                    const int index = tavoContainer_addTrack(container, buffer, made.track,
                                                             tavoArgs_getFreeTrackName(args, made.name));
                    return finish(args, made, index) ? TavoOutcome{TavoContentChanged} : TavoOutcome();
                });
}

void maxTavo_cropTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    const auto crop = [](TavoContainer*, TavoArgs& args, int buffer, int index) -> TavoOutcome {
        double factor = 1;
        if (args.count() > 0 && !tavoArgs_getNumber(args, &factor))
            return tavoBody_refuse(args, TavoInvalidArgument);
        if (tavoArgs_refuseRest(args)) return {};
        if (!cropTracks(args.context, buffer, index, std::max(factor, 0.0)))
            tavoContext_report(args.context, args.selector, TavoOutOfMemory);
        return {TavoTrackReplaced, buffer, index};
    };
    changeTrack(context, selector, ac, av, crop, {.lowest = -1});
}

void maxTavo_addTrackFromTemplate(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av,
                                  TavoTrack* model)
{
    tavoBody_change(context, selector, ac, av,
                    [model](TavoContainer* container, TavoArgs& args) -> TavoOutcome {
                        if (!tavoArgs_require(args, 1)) return {};
                        const int buffer = tavoArgs_getBuffer(args);
                        if (buffer == TavoInvalid) return {};
                        t_symbol* name = tavoArgs_getSymbol(args);
                        args.next = args.positionalEnd;
                        NewTrack made(args, model, true, TavoDefaultCapacity);
                        if (!made) return {};
                        name = tavoArgs_getFreeTrackName(args, name ? name : made.name);
                        const int index = tavoContainer_addTrack(container, buffer, made.track, name);
                        return finish(args, made, index) ? TavoOutcome{TavoContentChanged} : TavoOutcome();
                    });
}
