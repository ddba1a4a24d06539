// Frames are numbered in the order of time, also in a ring track, so a frame's row count is looked up through
// the ring's mapping.

#include "formats/fileRange.h"

#include "core/track/frames.h"
#include "core/track/info.h"
#include "formats/audio/originals.h"

TavoIndexRange tavoFile_chooseFrames(const TavoTrack* track, const TavoFileOptions* options)
{
    if (track->timeTags || !options) return {0, track->size};
    return TavoIndexRange::part(options->startFrame, options->numFrames, track->size);
}

bool tavoFile_isMarkedExternal(const TavoTrack* track)
{
    int32_t isMarked = 0;
    tavoTrack_getInfoLong(track, gensym("ExternalFile"), &isMarked);
    return isMarked;
}

bool tavoFile_isReference(const TavoTrack* track)
{
    return tavoTrack_mayWaitForFile(track) && tavoFile_isMarkedExternal(track);
}

bool tavoFile_isExternal(const TavoTrack* track, TavoIndexRange frames, const TavoFileOptions* options)
{
    if (!tavoFile_isMarkedExternal(track) || frames.count < track->size) return false;
    if (track->size < 1) return tavoTrack_mayWaitForFile(track);
    if (options && options->withSounds) return false;
    int32_t wasRead = 0;
    tavoTrack_getInfoLong(track, gensym("AudioFile"), &wasRead);
    return !wasRead || tavoAudioFile_isOriginal(track);
}

TavoSavedInfo::TavoSavedInfo(const TavoTrack* track) : guard(track->infoLock), info(&track->info)
{
    const t_atom mark = tavoAtom_fromSym(gensym("ExternalFile"));
    if (track->size > 0 || tavoTrack_mayWaitForFile(track) || !tavoHash_get(info, mark, nullptr)) return;
    if (!tavoHash_init(&reduced, 1)) return;
    tavoHash_putAll(&reduced, info);
    tavoHash_remove(&reduced, mark);
    info = &reduced;
}

int tavoFile_usedRows(const TavoTrack* track, int frame)
{
    if (!track->varRows) return track->rows;
    return std::clamp(track->varRows[tavoTrack_ringIndex(track, frame)], 0, track->rows);
}

TavoFileStatus tavoFile_chooseTrack(const TavoContainer* container, int buffer, int trackIndex,
                                    const TavoTrack** track)
{
    if (container->numTracks < 1) return TavoFileNoContent;
    const TavoFileRange range(container, buffer, trackIndex);
    if (range.buffers.count > 1 || range.tracks.count > 1) return TavoFileInvalidNumTracks;
    *track = tavoContainer_getTrack(container, range.buffers.first, range.tracks.first);
    return TavoFileDone;
}
