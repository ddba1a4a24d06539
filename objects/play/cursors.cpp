// A track may be edited while it is played, so a cursor's frame is compared with the size whenever it is used.

#include "objects/play/cursors.h"

#include "core/track/gate.h"
#include "core/track/time.h"

#include <algorithm>
#include <cmath>

namespace {

/** The order of the heap, which has its greatest element in front. */
auto comesLater(int direction)
{
    return [direction](const TavoPlayCursor* a, const TavoPlayCursor* b) {
        if (direction < 0) std::swap(a, b);
        return a->time != b->time ? a->time > b->time : a > b;
    };
}

bool moveTo(TavoPlayCursor& cursor, int frame)
{
    if (frame < 0 || frame >= tavoTrack_getShownSize(cursor.track.get())) return false;
    cursor.frame = frame;
    cursor.exactTime = tavoTrack_getFrameTime(cursor.track.get(), frame);
    cursor.time = tavoplay_round(cursor.exactTime);
    return !std::isnan(cursor.time);
}

/** In the time of its frames, which on a ring without time tags includes how far it has moved on. */
double endOf(const TavoTrack* track, int durationColumn)
{
    return tavoTrack_getEndTime(track, durationColumn) + (track->timeTags ? 0.0 : track->ringOffset);
}

}

double tavoplay_round(double time)
{
    constexpr double finest = 1e12; // ms; beyond it a double has no microseconds to lose
    return std::abs(time) < finest ? std::round(time * 1000.0) / 1000.0 : time;
}

void tavoplay_locateAt(TavoPlayTrackSet& set, double position, int direction)
{
    const auto find = direction > 0 ? tavoTrack_getNextIndex : tavoTrack_getCurrentIndex;
    set.queue.clear();
    for (TavoPlayCursor& cursor : set.cursors)
        if (moveTo(cursor, find(cursor.track.get(), position, -1))) set.queue.push_back(&cursor);
    std::ranges::make_heap(set.queue, comesLater(direction));
}

bool tavoplay_step(TavoPlayCursor& cursor, int direction)
{
    return moveTo(cursor, cursor.frame + direction);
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
