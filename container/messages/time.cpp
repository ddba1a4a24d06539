// Messages that change the time of tracks: blank time in them, and rings that begin anew.

#include "container/clipboard/audioBuffer.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "container/messages/timeSpans.h"
#include "core/container/paste.h"
#include "core/container/together.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"

#include <algorithm>

namespace {

/** Inserts blank time into a track, or all tracks of the buffer (-1), which grow as needed. False when out of
    memory. */
bool openGap(TavoContainer* container, int buffer, int trackIndex, double time, double duration)
{
    const TavoWriteGuard guard(container->lock);
    if (buffer >= container->numBuffers) return true;
    const int first = std::max(trackIndex, 0);
    const int end = std::min(trackIndex < 0 ? container->numTracks : trackIndex + 1, container->numTracks);
    for (int t = first; t < end; t++)
        if (!tavoTrack_canGrowBy(tavoContainer_getTrack(container, buffer, t), duration)) return false;
    const TavoEditedTogether together(container, buffer);
    bool done = true;
    for (int t = first; t < end; t++) {
        TavoTrack* track = tavoContainer_insertTrackGap(container, buffer, t, time, duration);
        if (track) tavoTrack_changed(track);
        done = done && track;
    }
    return done;
}

/** Reads "time duration" and inserts the blank time. Listeners are notified even after an error, unless an
    argument is no time. */
void insertBlank(TavoArgs& args, int buffer, int trackIndex, bool isPlace)
{
    TavoContainer* container = args.context.container();
    double time = 0, duration = 0;
    const char* problem = nullptr;
    if (args.count() < 2)
        problem = "missing arguments";
    else if (!tavoArgs_getTime(args, &time) || !tavoArgs_getTime(args, &duration) ||
             tavoArgs_refuseRest(args))
        return;
    else if (duration < 0)
        problem = TavoInvalidArgument;
    else if (!isPlace)
        problem = "missing track";
    else if (!openGap(container, buffer, trackIndex, time, duration))
        problem = TavoOutOfMemory;
    if (problem)
        tavoContext_report(args.context, args.selector, problem);
    else if (trackIndex < 0 && duration > 0)
        tavoAudioBuffer_warnThatItStays(args.context, buffer, time);
    tavoContainer_notify(container, TavoContentChanged, buffer, trackIndex);
}

}

void maxTavo_insertBlank(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoArgs args(context, selector, ac, av);
    int buffer, index;
    {
        TavoReadGuard guard(context.container()->lock);
        if (!tavoArgs_getSlot(args, &buffer, &index, {.lowest = -1})) return;
    }
    insertBlank(args, buffer, index, buffer >= 0 && index >= 0);
}

void maxTavo_bufferInsertBlank(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoArgs args(context, selector, ac, av);
    int buffer;
    {
        TavoReadGuard guard(context.container()->lock);
        if (!tavoArgs_require(args, 1)) return;
        buffer = tavoArgs_getBuffer(args);
    }
    if (buffer != TavoInvalid) insertBlank(args, buffer, -1, true);
}

void maxTavo_trackResetRing(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    tavoBody_onTrack(context, selector, ac, av, [](TavoTrack* track) {
        tavoTrack_unwrapRing(track);
        track->ringOffset = 0;
        tavoTrack_changed(track);
    });
}
