// Copying and moving frames within a track. A moved range may overlap its old place: only the part of the old
// place that the new one doesn't cover is blanked.

#include "core/track/moves.h"

#include "core/track/copies.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/storage.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace {

/** How many of n frames exist at both places. */
int countFrames(const TavoTrack* track, int to, int from, int n)
{
    return std::min(to, from) < 0 ? 0 : std::max(std::min(n, track->pendingSize - std::max(to, from)), 0);
}

struct Span
{
    int first, end;
};

/** The places that n frames leave empty. */
Span leftBehind(int to, int from, int n)
{
    return to > from ? Span{from, std::min(from + n, to)} : Span{std::max(to + n, from), from + n};
}

void moveTags(TavoTrack* track, int to, int from, int n, int end, double timeShift)
{
    double* tags = track->timeTags;
    std::memmove(tags + to, tags + from, size_t(n) * sizeof *tags);
    if (timeShift == 0.0) return;
    const double lowest = to > 0 ? tags[to - 1] : std::numeric_limits<double>::lowest();
    const double highest = to + n < end ? tags[to + n] : std::numeric_limits<double>::max();
    std::for_each_n(tags + to, n,
                    [=](double& tag) { tag = std::max(lowest, std::min(tag + timeShift, highest)); });
    const Span left = leftBehind(to, from, n);
    std::fill(tags + left.first, tags + left.end, from > 0 ? tags[from - 1] : 0.0);
}

void moveExtra(TavoTrack* track, int to, int from, int n)
{
    const int64_t perFrame = track->extraPerFrame;
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    if (type && type->moveElements) {
        type->moveElements(track->extraUserData, track->extra, int(to * perFrame), int(from * perFrame),
                           int(n * perFrame));
        return;
    }
    const Span left = leftBehind(to, from, n);
    std::memmove(track->extra + to * perFrame, track->extra + from * perFrame,
                 size_t(n * perFrame) * sizeof *track->extra);
    std::fill(track->extra + left.first * perFrame, track->extra + left.end * perFrame, nullptr);
}

}

int tavoTrack_copyFrames(TavoTrack* track, int to, int from, int n, double timeShift)
{
    const TavoGateGuard gate(track);
    n = countFrames(track, to, from, n);
    if (n < 1) return 0;
    tavoTrack_unwrapRing(track);
    tavoTrack_copyFramesFrom(track, to, track, from, n, timeShift);
    return n;
}

int tavoTrack_copyFrame(TavoTrack* track, int to, int from)
{
    return tavoTrack_copyFrames(track, to, from, 1, 0.0);
}

int tavoTrack_moveFrames(TavoTrack* track, int to, int from, int n, double timeShift)
{
    const TavoGateGuard gate(track);
    n = countFrames(track, to, from, n);
    if (n < 1) return 0;
    tavoTrack_unwrapRing(track);
    tavoTrack_moveFramesRaw(track, to, from, n, track->pendingSize, timeShift);
    return n;
}

void tavoTrack_moveFramesRaw(TavoTrack* track, int to, int from, int n, int end, double timeShift)
{
    const Span left = leftBehind(to, from, n);
    tavoTrack_eachValueArray(track, [=](auto* items, int64_t perFrame) {
        std::memmove(items + to * perFrame, items + from * perFrame, size_t(n * perFrame) * sizeof *items);
        std::fill(items + left.first * perFrame, items + left.end * perFrame, 0);
    });
    if (track->timeTags) moveTags(track, to, from, n, end, timeShift);
    if (track->extra) moveExtra(track, to, from, n);
}
