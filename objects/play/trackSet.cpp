// Finds the tracks that a player plays. Ids that name no track are ignored: a missing track is no error for a
// player.

#include "objects/play/trackSet.h"

#include "core/container/record.h"
#include "core/support/atomValues.h"

#include <algorithm>
#include <numeric>

namespace {

std::vector<int> findTracks(const TavoContainer* container, std::span<const t_atom> ids)
{
    std::vector<int> indices(ids.empty() ? size_t(container->numTracks) : 0);
    std::iota(indices.begin(), indices.end(), 0);
    for (const t_atom& id : ids) {
        const int index = id.a_type == A_SYM ? tavoContainer_getTrackIndex(container, id.a_w.w_sym)
                                             : std::max(tavoAtom_getInt(id), 0) - 1;
        if (index >= 0 && index < container->numTracks) indices.push_back(index);
    }
    return indices;
}

}

TavoPlayTrackSet tavoplay_buildTrackSet(const TavoContainer* container, int bufferIndex,
                                        std::span<const t_atom> ids)
{
    TavoPlayTrackSet set;
    if (!container) return set;
    TavoReadGuard guard(container->lock);
    const std::vector<int> tracks = findTracks(container, ids);
    const int last =
        bufferIndex < 0 ? container->numBuffers - 1 : std::min(bufferIndex, container->numBuffers - 1);
    for (int b = bufferIndex < 0 ? 0 : last; b <= last; b++)
        for (const int t : tracks)
            if (TavoTrack* track = tavoContainer_getTrack(container, b, t))
                set.cursors.push_back({TavoTrackRef(track), b, t});
    set.queue.reserve(set.cursors.size());

    set.columnNames.resize(size_t(container->numTracks));
    for (const int t : tracks) {
        t_symbol** names = tavoContainer_getTrackMxColNames(container, t);
        set.columnNames[t].assign(names,
                                  names + std::max(tavoContainer_getTrackNumMxColNames(container, t), 0));
    }
    return set;
}
