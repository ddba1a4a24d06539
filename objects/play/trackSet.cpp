// Builds sets of tracks. A set without tracks has no column names either, so all empty sets are the same.

#include "objects/play/trackSet.h"

#include "core/container/record.h"

#include <algorithm>

TavoPlayTrackSet tavoplay_buildTrackSet(const TavoContainer* container, const TavoPlaySelection& selection)
{
    TavoPlayTrackSet set;
    const int last = container->numBuffers - 1, only = std::min(selection.buffer, last);
    const bool playsAll = selection.buffer == TavoPlayAllBuffers;
    for (int b = playsAll ? 0 : only; b >= 0 && b <= (playsAll ? last : only); b++)
        for (const int t : selection.tracks)
            if (TavoTrack* track = tavoContainer_getTrack(container, b, t))
                set.cursors.push_back({.track = TavoTrackRef(track), .bufferIndex = b, .trackIndex = t});
    if (set.cursors.empty()) return set;
    set.queue.reserve(set.cursors.size());

    set.columnNames.resize(size_t(container->numTracks));
    for (const int t : selection.tracks) {
        if (t < 0 || t >= container->numTracks) continue;
        t_symbol** names = tavoContainer_getTrackMxColNames(container, t);
        set.columnNames[t].assign(names,
                                  names + std::max(tavoContainer_getTrackNumMxColNames(container, t), 0));
    }
    return set;
}

bool tavoplay_isSameSet(const TavoPlayTrackSet& a, const TavoPlayTrackSet& b)
{
    const auto isSame = [](const TavoPlayCursor& one, const TavoPlayCursor& other) {
        return one.track.get() == other.track.get() && one.bufferIndex == other.bufferIndex &&
               one.trackIndex == other.trackIndex;
    };
    return a.columnNames == b.columnNames && std::ranges::equal(a.cursors, b.cursors, isSame);
}
