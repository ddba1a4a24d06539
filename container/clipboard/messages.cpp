// Copy, cut and paste of a track or of a whole buffer.
//
// Tracks and buffers have the same commands. A track of -1 stands for the whole buffer. With
// "@buffer~ 1" the sound of the buffer's buffer~ is copied, too, as the clipboard's first track.

#include "container/clipboard/audioBuffer.h"
#include "container/clipboard/store.h"
#include "container/messages/addressedTracks.h"
#include "container/messages/arguments.h"
#include "container/messages/bodies.h"
#include "container/messages/timeSpans.h"
#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "core/track/frames.h"
#include "core/track/time.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

enum class Target
{
    Track,
    Buffer
};

/** The buffer and track with which a command begins. */
struct Place
{
    int buffer = 0;
    int trackIndex = -1;
};

/** Reads the place from the arguments. The container is locked. False after an error. */
bool takePlace(TavoArgs& args, Target target, Place* place)
{
    if (target == Target::Track) return tavoArgs_getSlot(args, &place->buffer, &place->trackIndex);
    if (!tavoArgs_require(args, 1)) return false;
    place->buffer = tavoArgs_getBuffer(args);
    return place->buffer != TavoInvalid;
}

double lastTime(const TavoContainer* container, const Place& place)
{
    if (place.trackIndex < 0) return tavoContainer_getBufferLastTime(container, place.buffer);
    return tavoTrack_getLastTime(tavoContainer_getTrack(container, place.buffer, place.trackIndex));
}

/** Reads the option "@buffer~", which only commands on buffers have, and warns of all others. False after an
    error. */
bool takeOptions(TavoArgs& args, Target target, bool* withSound)
{
    if (target == Target::Buffer && !tavoArgs_takeSwitch(args, "@buffer~", withSound)) return false;
    tavoArgs_warnOptions(args);
    return true;
}

/** Copies a buffer with the sound of its buffer~. A buffer without tracks is no error then. */
void copyWithSound(TavoContext context, int buffer, t_buffer_obj* sound, double start, double duration,
                   bool whole)
{
    const bool verbose = std::exchange(context.verbose, false);
    const bool hasTracks = tavoObj_copyToClipboard(context, buffer, -1, start, duration, whole);
    const bool hasSound = tavoClipboard_copyAudioBuffer(sound, start, duration, true);
    context.verbose = verbose;
    if (!hasTracks && !hasSound) tavoContext_error(context, "cannot copy data from buffer %d", buffer + 1);
}

/** Runs "copy" and "cut". Arguments behind the place: [start] [end] */
void copy(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Target target, bool cut)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    Place place;
    double last, start = 0;
    {
        TavoReadGuard guard(container->lock);
        if (!takePlace(args, target, &place)) return;
        last = lastTime(container, place);
    }
    bool takesSound = false;
    if (!takeOptions(args, target, &takesSound)) return;
    if (takesSound && cut) return tavoContext_error(context, "cut can't take the sound of a buffer~ along");
    t_buffer_obj* sound =
        takesSound ? audioBufferArrayRef_getBuffer(&context.data->audioBuffers, place.buffer) : nullptr;
    double end = sound ? std::max(last, tavoAudioBuffer_getDuration(sound)) : last;
    if (!tavoArgs_getTime(args, &start)) return;
    const bool toEnd = args.count() < 1;
    if (!tavoArgs_getTime(args, &end) || tavoArgs_refuseRest(args)) return;
    const double duration = std::max(end - start, 0.0);
    const bool whole = start == 0 && end == last;
    if (sound) return copyWithSound(context, place.buffer, sound, start, duration, whole);
    if (!cut) {
        tavoObj_copyToClipboard(context, place.buffer, place.trackIndex, start, duration, whole);
        return;
    }
    const TavoSpan span = {start, toEnd ? std::numeric_limits<double>::infinity() : std::max(start, end)};
    if (!tavoObj_cutToClipboard(context, place.buffer, place.trackIndex, span, duration)) return;
    if (target == Target::Buffer) tavoAudioBuffer_warnThatItStays(context, place.buffer, start);
    t_atom from = tavoAtom_fromFloat(start);
    tavoContainer_notify(container, target == Target::Track ? TavoTrackCutted : TavoBufferCutted,
                         place.buffer, place.trackIndex, 1, &from);
}

/** Pastes a copied track into one track, and a copied buffer into all tracks of the buffer. */
void paste(const TavoContext& context, TavoPastePlace place)
{
    TavoTrack* source = nullptr;
    double sourceDuration;
    {
        const TavoClipboardGuard clipboard;
        sourceDuration = clipboard->duration;
        if (clipboard->isTrack != (place.trackIndex >= 0))
            source = tavoClipboard_retainTrackFor(context.container(), place.trackIndex);
    }
    if (!source) {
        tavoObj_pasteTrackFromClipboard(context, place);
        return;
    }
    const bool isBuffer = place.trackIndex < 0;
    if (isBuffer) place.trackIndex = context.trackIndex;
    tavoObj_pasteBufferFromClipboard(context, place, source, sourceDuration,
                                     isBuffer ? TavoPasteBeside::makesRoom : TavoPasteBeside::stays);
    tavoTrack_release(source);
}

/** The blank time before the first frame of the clipboard's content. */
double clipboardLead(const TavoContainer* container, const Place& place)
{
    const TavoOwnedTrack source(tavoClipboard_retainTrackFor(container, place.trackIndex));
    return source ? tavoTrack_getSampleOffset(source.get()) : 0;
}

/** The highest sample rate among the clipboard's tracks without time tags; 0 when there are none. */
double clipboardRate()
{
    const TavoClipboardGuard clipboard;
    double rate = 0;
    for (int t = 0; t < clipboard->container.numTracks; t++)
        if (const TavoTrack* source = tavoContainer_getTrack(&clipboard->container, 0, t); !source->timeTags)
            rate = std::max(rate, source->sampleRate);
    return rate;
}

/** The time of a paste without a time argument: behind the newest frame. The offset of an empty track and the
    blank time at the start of the pasted content aren't added up: the longer one counts. */
double placeBehind(const TavoTrack* track, double lead)
{
    if (track->timeTags) return tavoTrack_getEndTime(track, -1);
    const double begin = tavoTrack_getBeginTime(track);
    return track->size > 0 ? begin + track->size * track->samplePeriod : begin - std::clamp(begin, 0.0, lead);
}

/** Removes the frames of a place, and end times that were set for them. */
void makeEmpty(TavoContainer* container, const Place& place)
{
    for (int t = 0; t < container->numTracks; t++)
        if (place.trackIndex < 0 || t == place.trackIndex)
            tavoTrack_setEndTime(tavoContainer_getTrack(container, place.buffer, t), 0);
    if (place.trackIndex < 0)
        tavoContainer_clearBuffer(container, place.buffer);
    else
        tavoTrack_clear(tavoContainer_getTrack(container, place.buffer, place.trackIndex));
}

/** Whether the frames that a paste at a time needs can be counted in all tracks of a place. With `emptied`
    the tracks will be emptied before, so that they are filled from their offset instead of their end. An
    empty track takes the sample rate of the pasted content. */
bool canReach(TavoContainer* container, const Place& place, double time, bool emptied)
{
    const double rate = clipboardRate();
    bool can = true;
    tavoContainer_forEachTrack(container, place.buffer, place.trackIndex, [&](TavoTrack* track, int, int) {
        const double from = emptied ? tavoTrack_getSampleOffset(track) : placeBehind(track, 0);
        const bool isEmpty = emptied || track->size < 1;
        const double faster = isEmpty ? std::max(rate / track->sampleRate, 1.0) : 1.0;
        can = can && tavoTrack_canGrowBy(track, (time - from) * faster);
    });
    return can;
}

/** Runs "paste" and "pastereplace". The arguments behind the place are [time] and, only for "paste", [end]:
    "pastereplace" replaces everything, not just what is between two times. */
void paste(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Target target,
           bool replace)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    Place place;
    {
        TavoReadGuard guard(container->lock);
        if (!takePlace(args, target, &place)) return;
    }
    bool toSound = false;
    if (!takeOptions(args, target, &toSound)) return;
    const bool goesBehind = args.count() < 1 && target == Target::Track;
    double time = 0;
    if (!tavoArgs_getTime(args, &time)) return;
    double end = time;
    if ((!replace && !tavoArgs_getTime(args, &end)) || tavoArgs_refuseRest(args)) return;
    if (!canReach(container, place, time, replace))
        return tavoContext_report(context, selector, TavoOutOfMemory);
    const TavoClipboardSound sound(context, toSound && !TavoClipboardGuard()->isTrack ? place.buffer : -1);
    const bool hasTracks = !sound || tavoClipboard_hasFrames();
    if ((replace || sound) && hasTracks &&
        !tavoObj_canPasteFromClipboard(context, place.buffer, place.trackIndex))
        return;
    if (replace && toSound && !sound)
        tavoAudioBuffer_clear(
            audioBufferArrayRef_getWritableBuffer(&context.data->audioBuffers, place.buffer));
    const double lead = clipboardLead(container, place);
    {
        TavoWriteGuard guard(container->lock);
        if (replace) makeEmpty(container, place);
        if (goesBehind)
            time = placeBehind(tavoContainer_getTrack(container, place.buffer, place.trackIndex), lead);
    }
    if (goesBehind) {
        paste(context, {place.buffer, place.trackIndex, time, 0, TavoPasteAmong::behind});
        return;
    }
    const double duration = std::max(end - time, 0.0);
    if (sound && !sound.paste(time, duration, replace)) return;
    const bool movesTracksAlone =
        target == Target::Buffer && !toSound && !replace && TavoClipboardGuard()->duration != duration;
    if (hasTracks)
        paste(context, {place.buffer, place.trackIndex, time, duration});
    else if (replace)
        tavoContainer_notify(container, TavoContentChanged, place.buffer, -1);
    else
        tavoObj_pasteBlank(context, {place.buffer, -1, time, duration});
    if (movesTracksAlone) tavoAudioBuffer_warnThatItStays(context, place.buffer, time);
}

}

void maxTavo_trackCopy(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    copy(context, selector, ac, av, Target::Track, false);
}

void maxTavo_trackCut(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    copy(context, selector, ac, av, Target::Track, true);
}

void maxTavo_trackPaste(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    paste(context, selector, ac, av, Target::Track, false);
}

void maxTavo_trackPasteReplace(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    paste(context, selector, ac, av, Target::Track, true);
}

void maxTavo_bufferCopy(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    copy(context, selector, ac, av, Target::Buffer, false);
}

void maxTavo_bufferCut(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    copy(context, selector, ac, av, Target::Buffer, true);
}

void maxTavo_bufferPaste(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    paste(context, selector, ac, av, Target::Buffer, false);
}

void maxTavo_bufferPasteReplace(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    paste(context, selector, ac, av, Target::Buffer, true);
}
