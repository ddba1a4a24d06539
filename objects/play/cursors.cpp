// Sets and moves the cursors. A track may be edited while it is played, so a cursor's frame is compared with
// the track's size whenever it is used. A ring may be recorded meanwhile: its cursor keeps its frame by the
// frame's number, and goes to the oldest frame if the ring has dropped it.

#include "objects/play/cursors.h"

#include "core/track/gate.h"
#include "core/track/time.h"

#include <algorithm>
#include <cmath>

namespace {

/** The order of the heap. The standard library puts the greatest element first, so later frames count as
    less. */
auto comesLater(int direction)
{
    return [direction](const TavoPlayCursor* a, const TavoPlayCursor* b) {
        if (direction < 0) std::swap(a, b);
        return a->time != b->time ? a->time > b->time : a > b;
    };
}

/** Moves a cursor to frame `i`, counted from the oldest one. Returns false if there is no such frame. */
bool moveTo(TavoPlayCursor& cursor, const TavoRingPlace& place, int64_t i)
{
    const TavoTrack* track = cursor.track.get();
    if (i < 0 || i >= tavoTrack_getShownSize(track)) return false;
    cursor.frame = place.framesGone + i;
    cursor.exactTime = track->timeTags ? track->timeTags[tavoTrack_storageIndex(track, place, i)]
                                       : tavoTrack_getFrameTime(track, int(i));
    cursor.time = tavoplay_round(cursor.exactTime);
    return !std::isnan(cursor.time);
}

/** The end of a track on the time axis of its frames. For a ring without time tags, this axis includes how
    far the ring has moved on. */
double endOf(const TavoTrack* track, int durationColumn)
{
    return tavoTrack_getEndTime(track, durationColumn) + (track->timeTags ? 0.0 : track->ringOffset);
}

}

double tavoplay_round(double time)
{
    constexpr double finest = 1e12; // greater doubles have no fractions of a microsecond to round
    return std::abs(time) < finest ? std::round(time * 1000.0) / 1000.0 : time;
}

void tavoplay_locateAt(TavoPlayTrackSet& set, double position, int direction)
{
    const auto find = direction > 0 ? tavoTrack_getNextIndex : tavoTrack_getCurrentIndex;
    set.queue.clear();
    for (TavoPlayCursor& cursor : set.cursors) {
        const TavoTrack* track = cursor.track.get();
        if (moveTo(cursor, tavoTrack_peekRingPlace(track), find(track, position, -1)))
            set.queue.push_back(&cursor);
    }
    std::ranges::make_heap(set.queue, comesLater(direction));
}

bool tavoplay_step(TavoPlayCursor& cursor, int direction)
{
    const TavoRingPlace place = tavoTrack_peekRingPlace(cursor.track.get());
    const int64_t next = cursor.frame + direction - place.framesGone;
    return moveTo(cursor, place, direction > 0 ? std::max<int64_t>(next, 0) : next);
}

void tavoplay_requeue(TavoPlayTrackSet& set, int direction, bool hasFrame)
{
    std::ranges::pop_heap(set.queue, comesLater(direction));
    if (hasFrame)
        std::ranges::push_heap(set.queue, comesLater(direction));
    else
        set.queue.pop_back();
}

double tavoplay_findEnd(const TavoPlayTrackSet& set, double limit, const t_symbol* durationName,
                        int durationColumn)
{
    double latest = -TavoNever;
    for (const TavoPlayCursor& cursor : set.cursors) {
        const TavoTrack* track = cursor.track.get();
        const auto& names = set.columnNames[size_t(cursor.trackIndex)];
        if (durationName) {
            const auto named = std::ranges::find(names, durationName);
            durationColumn = named == names.end() ? -1 : int(named - names.begin());
        }
        const int last = limit < TavoNever ? tavoTrack_getCurrentIndex(track, limit, -1) : -1;
        latest =
            std::max(latest, last >= 0 ? tavoTrack_getFrameTime(track, last) : endOf(track, durationColumn));
    }
    return std::min(latest, limit);
}
