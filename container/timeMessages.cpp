// Messages that change the time of tracks: blank time in them, and rings that begin anew.
#include "container/addressedTracks.h"
#include "container/arguments.h"
#include "container/messageBodies.h"
#include "core/containerListeners.h"
#include "core/containerPaste.h"
#include "core/trackFrames.h"
#include "core/trackListeners.h"

namespace {

/** "time duration". False after an error. */
bool takeGap(TavoArgs& args, double* time, double* duration)
{
    const bool given = tavoArgs_getNumber(args, time) && tavoArgs_getNumber(args, duration);
    if (given && *duration >= 0) return true;
    tavoContext_report(args.context, args.selector, given ? TavoInvalidArgument : "missing arguments");
    return false;
}

/** Opens blank time in the addressed tracks; those without room for it grow. */
void openGap(const TavoArgs& args, int buffer, int trackIndex, double time, double duration)
{
    TavoContainer* container = args.context.container();
    bool done = true;
    tavoContainer_forEachTrack(container, buffer, trackIndex, [&](TavoTrack*, int b, int t) {
        TavoWriteGuard guard(container->lock);
        TavoTrack* track = tavoContainer_insertTrackGap(container, b, t, time, duration);
        if (track) tavoTrack_changed(track);
        done = done && track;
    });
    if (!done) tavoContext_report(args.context, args.selector, TavoOutOfMemory);
    tavoContainer_notify(container, TavoContentChanged, buffer, trackIndex);
}

}

void maxTavo_insertBlank(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    int buffer, index;
    double time, duration;
    {
        TavoReadGuard guard(container->lock);
        if (!tavoArgs_getSlot(args, &buffer, &index, {.lowest = -1})) return;
    }
    if (!takeGap(args, &time, &duration)) return;
    if (buffer < 0 || index < 0)
        tavoContext_report(context, selector, "missing track");
    else
        openGap(args, buffer, index, time, duration);
}

void maxTavo_bufferInsertBlank(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    int buffer;
    double time, duration;
    {
        TavoReadGuard guard(container->lock);
        if (!tavoArgs_require(args, 1)) return;
        buffer = tavoArgs_getBuffer(args);
    }
    if (buffer != TavoInvalid && takeGap(args, &time, &duration)) openGap(args, buffer, -1, time, duration);
}

void maxTavo_trackResetRing(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    int buffer, index;
    {
        TavoReadGuard guard(container->lock);
        if (!tavoArgs_getSlot(args, &buffer, &index)) return;
    }
    tavoContainer_forEachTrack(container, buffer, index, [](TavoTrack* track, int, int) {
        tavoTrack_unwrapRing(track);
        tavoTrack_changed(track);
    });
}
