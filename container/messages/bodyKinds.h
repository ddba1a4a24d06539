// Two templates for message bodies (bodies.h).
//
// tavoBody_change is for messages that change the container's buffers or tracks: they run under the container
// lock, and listeners are notified after its release. tavoBody_onTrack is for messages that change the
// content of a track: they need the lock only to find it.
#pragma once

#include "container/messages/addressedTracks.h"
#include "container/messages/arguments.h"
#include "core/container/listeners.h"

/** The result of a message: the event that listeners get after a change. Without an event, the message counts
    as refused. */
struct TavoOutcome
{
    int event = -1;
    int buffer = -1;
    int trackIndex = -1;
    bool refused = event < 0;
};

/** Reports a problem. Listeners get no event. */
inline TavoOutcome tavoBody_refuse(const TavoArgs& args, const char* problem)
{
    tavoContext_report(args.context, args.selector, problem);
    return {};
}

/** Calls change(container, args), which answers a TavoOutcome. False when that was refused. */
template <typename Change>
bool tavoBody_change(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Change change)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    TavoOutcome done;
    {
        TavoWriteGuard guard(container->lock);
        done = change(container, args);
    }
    if (context.refused) *context.refused = done.refused;
    if (done.event >= 0) tavoContainer_notify(container, done.event, done.buffer, done.trackIndex);
    return !done.refused;
}

/** Calls act(track) for the track that the arguments "buffer track" name. */
template <typename Act>
void tavoBody_onTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Act act)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    int buffer, index;
    {
        TavoReadGuard guard(container->lock);
        if (!tavoArgs_getSlot(args, &buffer, &index)) return;
    }
    tavoContainer_forEachTrack(container, buffer, index, [&](TavoTrack* track, int, int) { act(track); });
}
