// Frames count in their order in time, so a row count is found through the ring's mapping.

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
    return track->size < 1 && tavoFile_isMarkedExternal(track);
}

bool tavoFile_isExternal(const TavoTrack* track, TavoIndexRange frames)
{
    if (!tavoFile_isMarkedExternal(track) || frames.count < track->size) return false;
    int32_t wasRead = 0;
    tavoTrack_getInfoLong(track, gensym("AudioFile"), &wasRead);
    return !wasRead || track->size < 1 || tavoAudioFile_isOriginal(track);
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
