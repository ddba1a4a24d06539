// Sets and moves the cursors of the tracks that are played. A track may be edited meanwhile, and then its
// frames get other numbers. So when the track's count of commits has changed, a cursor finds its place again
// by time. Otherwise it goes on by counting frames, which is faster, and exact for frames that have the same
// time.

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

/** Moves a cursor to frame `i`, counted from the oldest one, and to those behind it that have the same time.
    Returns false if there is no such frame. */
bool moveTo(TavoPlayCursor& cursor, const TavoRingPlace& place, int64_t i, int direction)
{
    const TavoTrack* track = cursor.track.get();
    const int64_t size = tavoTrack_getShownSize(track);
    if (i < 0 || i >= size) return false;
    const auto timeOf = [&](int64_t frame) {
        return track->timeTags ? track->timeTags[tavoTrack_storageIndex(track, place, frame)]
                               : tavoTrack_getFrameTime(track, int(frame));
    };
    cursor.frame = place.framesGone + i;
    cursor.exactTime = timeOf(i);
    cursor.time = tavoplay_round(cursor.exactTime);
    constexpr int mostAtOnce = 1000; // the others follow in the next step
    cursor.count = 1;
    for (int64_t next = i + direction; next >= 0 && next < size && cursor.count < mostAtOnce;
         next += direction, cursor.count++)
        if (tavoplay_round(timeOf(next)) != cursor.time) break;
    return !std::isnan(cursor.time);
}

/** Moves a cursor to the first frames of its track from a position on, or with `isBehind` to the first ones
    behind the position. Returns false if there are none. */
bool find(TavoPlayCursor& cursor, double position, int direction, bool isBehind)
{
    const TavoTrack* track = cursor.track.get();
    cursor.commits = track->commits; // read first: after another commit, the cursor looks again
    const TavoRingPlace place = tavoTrack_peekRingPlace(track);
    int64_t i = (direction > 0 ? tavoTrack_getNextIndex : tavoTrack_getCurrentIndex)(track, position, -1);
    while (moveTo(cursor, place, i, direction)) {
        if (!isBehind || direction * (cursor.time - position) > 0.0) return true;
        i += direction * cursor.count;
    }
    return false;
}

void locate(TavoPlayTrackSet& set, double position, int direction, bool isBehind)
{
    set.queue.clear();
    for (TavoPlayCursor& cursor : set.cursors)
        if (find(cursor, position, direction, isBehind)) set.queue.push_back(&cursor);
    std::ranges::make_heap(set.queue, comesLater(direction));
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
    locate(set, position, direction, false);
}

void tavoplay_locateBehind(TavoPlayTrackSet& set, double position, int direction)
{
    locate(set, tavoplay_round(position), direction, true);
}

bool tavoplay_refresh(TavoPlayCursor& cursor, int direction)
{
    if (cursor.track->commits == cursor.commits) return true;
    const double time = cursor.time;
    const int64_t count = cursor.count;
    if (!find(cursor, cursor.exactTime, direction, false)) return false;
    if (cursor.time == time) cursor.count = std::min(cursor.count, count);
    return true;
}

bool tavoplay_step(TavoPlayCursor& cursor, int direction)
{
    if (cursor.track->commits != cursor.commits) return find(cursor, cursor.time, direction, true);
    const TavoRingPlace place = tavoTrack_peekRingPlace(cursor.track.get());
    const int64_t next = cursor.frame + direction * cursor.count - place.framesGone;
    // A ring may have dropped the next frame just now.
    return moveTo(cursor, place, direction > 0 ? std::max<int64_t>(next, 0) : next, direction);
}

void tavoplay_requeue(TavoPlayTrackSet& set, int direction, bool hasFrame)
{
    std::ranges::pop_heap(set.queue, comesLater(direction));
    if (hasFrame)
        std::ranges::push_heap(set.queue, comesLater(direction));
    else
        set.queue.pop_back();
}

double tavoplay_findEnd(const TavoPlayTrackSet& set, const t_symbol* durationName, int durationColumn)
{
    double latest = -TavoNever;
    for (const TavoPlayCursor& cursor : set.cursors) {
        const TavoTrack* track = cursor.track.get();
        const auto& names = set.columnNames[size_t(cursor.trackIndex)];
        if (durationName) {
            const auto named = std::ranges::find(names, durationName);
            durationColumn = named == names.end() ? -1 : int(named - names.begin());
        }
        latest = std::max(latest, endOf(track, durationColumn));
    }
    return latest;
}
