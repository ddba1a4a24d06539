// Keeps a player on its buffer and tracks while others are added, moved or removed. A buffer has no record of
// its own, so it is found again by its tracks: it is where any of them is now. Since all buffers have the
// same track indices, these tracks also tell where each track index has gone.

#include "objects/play/selection.h"

#include "core/container/record.h"
#include "core/support/atomValues.h"

#include <algorithm>
#include <numeric>

namespace {

/** Whether none of the tracks was there at the last look, as when the container was cleared or read again. */
bool hasOnlyNewTracks(const TavoPlaySelection& selection, const TavoContainer* container)
{
    for (int b = 0; b < container->numBuffers; b++)
        for (int t = 0; t < container->numTracks; t++)
            if (tavoContainer_getTrack(container, b, t)->arrival <= selection.arrivals) return false;
    return true;
}

/** Updates the numbers of the buffer and the tracks. */
void follow(TavoPlaySelection& selection, const TavoContainer* container)
{
    std::vector<int32_t> indices; // where each followed track is now, or -1
    const TavoTrack* left = nullptr;
    for (TavoFollowedTrack& followed : selection.followed) {
        const TavoTrack* track = followed.find(container);
        indices.push_back(track ? track->trackIndex : -1);
        if (track) left = track;
    }
    if (left) {
        if (selection.buffer != TavoPlayAllBuffers) selection.buffer = left->bufferIndex;
        for (int32_t& index : selection.tracks)
            if (index >= 0 && index < std::ssize(indices)) index = indices[index];
    } else if (hasOnlyNewTracks(selection, container))
        selection = {};
    else if (selection.buffer != TavoPlayAllBuffers)
        selection.buffer = TavoPlayNoBuffer;
}

void chooseTracks(TavoPlaySelection& selection, const TavoContainer* container, std::span<const t_atom> ids)
{
    selection.tracks.resize(ids.empty() ? size_t(container->numTracks) : ids.size());
    if (ids.empty()) std::iota(selection.tracks.begin(), selection.tracks.end(), 0);
    for (size_t i = 0; i < ids.size(); i++) {
        if (ids[i].a_type == A_SYM)
            selection.tracks[i] = tavoContainer_getTrackIndex(container, ids[i].a_w.w_sym);
        else if (selection.areTracksNew)
            selection.tracks[i] = std::max(tavoAtom_getInt(ids[i]), 0) - 1;
    }
    selection.areTracksNew = false;
}

}

void tavoplay_select(TavoPlaySelection& selection, const TavoContainer* container, int bufferIndex,
                     std::span<const t_atom> ids)
{
    if (!selection.followed.empty()) follow(selection, container);
    if (selection.isBufferNew) selection.buffer = bufferIndex;
    selection.isBufferNew = false;
    chooseTracks(selection, container, ids);
    if (selection.buffer == TavoPlayNoBuffer) return; // the tracks of another buffer aren't followed instead

    selection.followed.clear();
    for (int t = 0; t < container->numTracks; t++)
        selection.followed.emplace_back(tavoContainer_getTrack(container, std::max(selection.buffer, 0), t));
    selection.arrivals = container->arrivals;
}
