// Messages that add, move, name, convert, copy and remove track indices.
//
// A track that a message makes is built before the container changes, so a message that runs out of memory
// leaves all as it was.

#include "core/container/tracks.h"
#include "container/data/predefined.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "container/messages/trackArguments.h"
#include "core/container/buffers.h"
#include "core/track/copies.h"
#include "core/vocabulary/attrKeywords.h"

#include <algorithm>

namespace {

/** Whether a track must not be removed, since it is predefined. Reports it. */
bool isKept(const TavoArgs& args, int index)
{
    if (!maxTavo_isPredefTrack(args.context.data, index)) return false;
    if (const t_symbol* name = tavoContainer_getTrackName(args.context.container(), index))
        tavoContext_error(args.context, "cannot remove predefined track %s", name->s_name);
    else
        tavoContext_error(args.context, "cannot remove predefined track %d", index + 1);
    return true;
}

/** The new track that a message describes. It is freed with this record unless a container takes it. A copy
    of a track gets its column names, and its name only if that is free. */
struct NewTrack
{
    NewTrack(TavoArgs& args, const TavoTrack* model = nullptr, bool isCopy = false)
        : attrs(args, model, isCopy), name(tavoTrackAttrs_getName(&attrs))
    {
        if (!isCopy && tavoArgs_refuseReservedName(args, name)) return;
        track = tavoTrackAttrs_newTrack(&attrs, model);
        if (!track) {
            tavoContext_report(args.context, args.selector, TavoOutOfMemory);
            return;
        }
        tavoTrack_retain(track);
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

/** Finishes a new track that was put at an index. -1 means that there was no memory for it: this is reported,
    and the answer is false. */
bool finish(const TavoArgs& args, NewTrack& made, int index)
{
    if (index < 0) {
        tavoContext_report(args.context, args.selector, TavoOutOfMemory);
        return false;
    }
    tavoTrackAttrs_applyColNames(&made.attrs, args.context.container(), index);
    if (args.selector) tavoTrackAttrs_warnUnused(&made.attrs, args.selector);
    return true;
}

/** The name if no track index has it yet, else NULL, which leaves the new track unnamed. */
t_symbol* freeName(const TavoContainer* container, t_symbol* name)
{
    return tavoContainer_getTrackIndex(container, name) < 0 ? name : nullptr;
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

/** Gives a track index a new name (NULL: none was given). Refuses to rename a predefined track, and a name
    that another track index has. */
void maxTavo_renameTrackChecked(const TavoArgs& args, t_symbol* name, int trackIndex)
{
    if (!name) return;
    if (trackIndex < maxTavo_getPredefRun(args.context.data))
        tavoContext_error(args.context, "cannot rename predefined track %d", trackIndex + 1);
    else if (tavoContainer_setTrackName(args.context.container(), trackIndex, name) < 0)
        tavoContext_error(args.context, "cannot rename track to name of existing track %s", name->s_name);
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
            if (position < maxTavo_getPredefRun(args.context.data)) {
                tavoContext_error(args.context, "cannot insert at predefined track %d", position + 1);
                return {};
            }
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
                    tavoArgs_getInteger(args, &destination);
                    MaxTavo* data = args.context.data;
                    if (destination <= maxTavo_getPredefRun(data) || maxTavo_isPredefTrack(data, index)) {
                        if (args.selector)
                            tavoContext_error(args.context, "cannot move predefined track %d in message %s",
                                              index + 1, args.selector->s_name);
                        return {};
                    }
                    tavoContainer_moveTrack(container, index, destination - 1);
                    return {TavoContentChanged};
                });
}

void maxTavo_removeTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(context, selector, ac, av,
                [](TavoContainer* container, TavoArgs& args, int buffer, int index) -> TavoOutcome {
                    if (isKept(args, index)) return {};
                    tavoContainer_removeTrack(container, index);
                    return {TavoTrackRemoved, buffer, index};
                });
}

void maxTavo_removeTracks(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(context, selector, ac, av,
                [](TavoContainer* container, TavoArgs& args, int, int index) -> TavoOutcome {
                    if (isKept(args, index)) return {};
                    int count = 1;
                    tavoArgs_getInteger(args, &count);
                    tavoContainer_removeTracks(container, index, count < 1 ? container->numTracks : count);
                    return {TavoContentChanged};
                });
}

void maxTavo_replaceTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeTrack(context, selector, ac, av,
                [](TavoContainer* container, TavoArgs& args, int buffer, int index) -> TavoOutcome {
                    NewTrack made(args, tavoContainer_getTrack(container, buffer, index));
                    if (!made) return {};
                    tavoContainer_replaceTrack(container, buffer, index, made.track, TavoReplaceAlways);
                    maxTavo_renameTrackChecked(args, made.name, index);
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
                    NewTrack made(args, tavoContainer_getTrack(container, buffer, source), true);
                    if (!made) return {};
                    const int index =
                        tavoContainer_addTrack(container, buffer, made.track, freeName(container, made.name));
                    return finish(args, made, index) ? TavoOutcome{TavoContentChanged} : TavoOutcome();
                });
}

void maxTavo_cropTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    const auto crop = [](TavoContainer* container, TavoArgs& args, int buffer, int index) -> TavoOutcome {
        double factor = 1;
        tavoArgs_getNumber(args, &factor);
        if (tavoContainer_cropTracks(container, buffer, index, std::max(factor, 0.0)) != TavoDone)
            tavoContext_report(args.context, args.selector, TavoOutOfMemory);
        return {TavoTrackReplaced, buffer, index};
    };
    changeTrack(context, selector, ac, av, crop, {.lowest = -1});
}

void maxTavo_nameTracks(const TavoContext& context, t_symbol*, long ac, const t_atom* av)
{
    TavoContainer* container = context.container();
    int named;
    {
        TavoWriteGuard guard(container->lock);
        named = int(std::min<long>(ac, container->numTracks));
        for (int i = 0; i < named; i++)
            if (av[i].a_type == A_SYM) tavoContainer_setTrackName(container, i, av[i].a_w.w_sym);
    }
    for (int i = 0; i < named; i++) tavoContainer_notify(container, TavoTrackNameChanged, -1, i);
}

void maxTavo_addTrackFromTemplate(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av,
                                  TavoTrack* model)
{
    tavoBody_change(
        context, selector, ac, av, [model](TavoContainer* container, TavoArgs& args) -> TavoOutcome {
            if (!tavoArgs_require(args, 1)) return {};
            const int buffer = tavoArgs_getBuffer(args);
            if (buffer == TavoInvalid) return {};
            args.next = args.positionalEnd;
            NewTrack made(args, model, true);
            if (!made) return {};
            const int index =
                tavoContainer_addTrack(container, buffer, made.track, freeName(container, made.name));
            return finish(args, made, index) ? TavoOutcome{TavoContentChanged} : TavoOutcome();
        });
}
