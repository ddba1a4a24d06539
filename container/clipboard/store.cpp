// The clipboard itself, and how ranges of a container get into it.

#include "container/clipboard/store.h"

#include "container/messages/timeSpans.h"
#include "core/container/paste.h"
#include "core/container/together.h"
#include "core/container/tracks.h"
#include "core/track/time.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <vector>

namespace {

TavoClipboard* clipboard = nullptr; // never freed

std::recursive_mutex& clipboardMutex()
{
    static auto* mutex = new std::recursive_mutex;
    return *mutex;
}

/** If other tracks were copied together with a piece of a ring, adds the time of the frames that the ring had
    dropped to the piece's sample offset, so that the tracks stay aligned. For a single track this would only be
    blank time before the first frame. */
void settleRingOffset(TavoTrack* piece, bool isAlone)
{
    const double movedOn = isAlone ? 0.0 : piece->ringOffset;
    piece->ringOffset = 0;
    tavoTrack_setSampleOffset(piece, std::max(tavoTrack_getSampleOffset(piece) + movedOn, 0.0));
}

TavoTrack* retainTrack(int trackIndex)
{
    TavoTrack* track = tavoContainer_getTrack(&clipboard->container, 0, trackIndex);
    if (track) tavoTrack_retain(track);
    return track;
}

/** Replaces the content of the clipboard. `copy` gets the clipboard's container, puts copies of tracks into
    it and answers how many. */
template <typename Copy>
bool fill(const TavoContext& context, int buffer, int trackIndex, double start, double duration, bool whole,
          Copy copy)
{
    const TavoClipboardGuard guard;
    const TavoContainer* source = context.container();
    TavoReadGuard sourceGuard(source->lock);
    if (buffer < 0 || buffer >= source->numBuffers || trackIndex >= source->numTracks) return false;

    TavoContainer* content = &clipboard->container;
    tavoContainer_removeAllTracks(content);
    const bool copied = copy(content) > 0;
    for (int i = 0; i < content->numTracks; i++) {
        tavoContainer_setColNameListAt(&content->colNames, i, &source->colNames, std::max(trackIndex, i));
        TavoTrack* piece = tavoContainer_getTrack(content, 0, i);
        const bool isAlone = content->numTracks == 1;
        if (isAlone) duration = std::max(duration - piece->ringOffset, 0.0);
        settleRingOffset(piece, isAlone);
    }
    clipboard->start = start;
    clipboard->duration = duration;
    clipboard->isTrack = trackIndex >= 0;
    clipboard->wholeTrack = whole;
    clipboard->fromAudioBuffer = false;
    if (copied) return true;
    if (trackIndex < 0)
        tavoContext_error(context, "cannot copy data from buffer %d", buffer + 1);
    else
        tavoContext_error(context, "cannot copy data from track %d, buffer %d", trackIndex + 1, buffer + 1);
    return false;
}

/** Copies a span of some tracks of a buffer and answers how many tracks; 0 when out of memory. */
int copySpans(TavoContainer* content, const TavoContainer* source, int buffer, int first, int last,
              const TavoSpan& span)
{
    for (int t = first; t <= last; t++) {
        const TavoTrack* track = tavoContainer_getTrack(source, buffer, t);
        TavoTrack* copy = tavoTrack_copySpan(track, span);
        if (!copy) return 0;
        const TavoTrackHold hold(copy);
        if (tavoContainer_addTrack(content, 0, copy, tavoContainer_getTrackName(source, t)) < 0) return 0;
    }
    return last - first + 1;
}

}

void tavoClipboard_init()
{
    if (clipboard) return;
    clipboard = new TavoClipboard;
    tavoContainer_init(&clipboard->container);
}

void tavoClipboard_free()
{
    const TavoClipboardGuard guard;
    tavoContainer_removeAllTracks(&clipboard->container);
    clipboard->duration = 0;
    clipboard->isTrack = clipboard->wholeTrack = true;
    clipboard->fromAudioBuffer = false;
}

TavoClipboard* tavoClipboard_lock()
{
    clipboardMutex().lock();
    return clipboard;
}

void tavoClipboard_unlock()
{
    clipboardMutex().unlock();
}

TavoTrack* tavoClipboard_retainFirstTrack()
{
    const TavoClipboardGuard guard;
    return retainTrack(0);
}

TavoTrack* tavoClipboard_retainTrackFor(const TavoContainer* container, int trackIndex)
{
    const TavoClipboardGuard guard;
    TavoReadGuard containerGuard(container->lock);
    const TavoContainer* content = &clipboard->container;
    const t_symbol* name = tavoContainer_getTrackName(container, trackIndex);
    if (!name || container->numTracks != content->numTracks) return retainTrack(0);
    const int pair = tavoContainer_pairTracks(container, content)[trackIndex];
    return retainTrack(tavoContainer_getTrackName(content, pair) == name ? pair : 0);
}

bool tavoClipboard_hasFrames()
{
    return !tavoContainer_isEmpty(&TavoClipboardGuard()->container);
}

bool tavoObj_copyToClipboard(const TavoContext& context, int buffer, int trackIndex, double time,
                             double duration, bool whole)
{
    const TavoContainer* source = context.container();
    return fill(context, buffer, trackIndex, time, duration, whole, [=](TavoContainer* content) {
        return trackIndex < 0
                   ? tavoContainer_copyBufferTimeRange(content, source, buffer, time, duration)
                   : tavoContainer_copyTrackTimeRange(content, source, buffer, trackIndex, time, duration);
    });
}

bool tavoObj_copySpanToClipboard(const TavoContext& context, int buffer, int trackIndex, const TavoSpan& span,
                                 double duration)
{
    const TavoContainer* source = context.container();
    const bool whole = span.start == 0 && std::isinf(span.end);
    return fill(context, buffer, trackIndex, span.start, duration, whole, [=](TavoContainer* content) {
        const int last = trackIndex < 0 ? source->numTracks - 1 : trackIndex;
        return copySpans(content, source, buffer, std::max(trackIndex, 0), last, span);
    });
}

bool tavoObj_cutToClipboard(const TavoContext& context, int buffer, int trackIndex, const TavoSpan& span,
                            double duration)
{
    if (!tavoObj_copySpanToClipboard(context, buffer, trackIndex, span, duration)) return false;
    TavoContainer* source = context.container();
    const TavoWriteGuard guard(source->lock); // no other thread may read frames while they move
    if (buffer >= source->numBuffers) return false;
    const TavoEditedTogether together(source, buffer);
    const int last = trackIndex < 0 ? source->numTracks - 1 : std::min(trackIndex, source->numTracks - 1);
    bool cut = false;
    for (int t = std::max(trackIndex, 0); t <= last; t++)
        cut |= tavoTrack_removeSpan(tavoContainer_getTrack(source, buffer, t), span);
    return cut;
}
