// Frames are numbered in the order of time, also in a ring track, so a frame's row count is looked up through
// the ring's mapping.

#include "formats/fileRange.h"

#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "formats/audio/originals.h"

#include <cmath>

TavoIndexRange tavoFile_chooseFrames(const TavoTrack* track, const TavoFileOptions* options)
{
    if (track->timeTags || !options) return {0, track->size};
    return TavoIndexRange::part(options->startFrame, options->numFrames, track->size);
}

bool tavoFile_isExternal(const TavoTrack* track, TavoIndexRange frames, const TavoFileOptions* options)
{
    if (!tavoTrack_isMarkedExternal(track) || frames.count < track->size) return false;
    if (track->size < 1) return tavoTrack_mayWaitForFile(track);
    if (options && options->withSounds) return false;
    int32_t wasRead = 0;
    tavoTrack_getInfoLong(track, gensym("AudioFile"), &wasRead);
    return !wasRead || tavoAudioFile_isOriginal(track);
}

TavoSavedInfo::TavoSavedInfo(const TavoTrack* track) : guard(track->infoLock), info(&track->info)
{
    const auto has = [this](const t_atom& key) { return tavoHash_get(info, key, nullptr); };
    const t_atom external = tavoAtom_fromSym(gensym("ExternalFile")),
                 cueFrames = tavoAtom_fromSym(gensym("CueFrames"));
    const bool isDeleted = track->size < 1 && !tavoTrack_mayWaitForFile(track) && has(external);
    const bool lostCues = has(cueFrames) && tavoAudioFile_isRearranged(track);
    if (!(isDeleted || lostCues) || !tavoHash_init(&changed, 1)) return;
    tavoHash_putAll(&changed, info);
    if (isDeleted) tavoHash_remove(&changed, external);
    if (lostCues) tavoHash_put(&changed, cueFrames, tavoAtom_fromLong(-1));
    info = &changed;
}

std::optional<TavoFilePart> tavoFile_choosePart(const TavoContainer* read, const TavoReadOptions& options)
{
    constexpr int all = -1, none = -2;
    // A number, which counts from 1, is used if it exists, and otherwise the index of the name.
    const auto choose = [](int number, int count, const t_symbol* name, int named) {
        if (number >= 1 && number <= count) return number - 1;
        if (name) return named >= 0 ? named : none;
        return number < 0 ? all : none;
    };
    const TavoFilePart part{choose(options.bufferNumber, read->numBuffers, options.bufferName,
                                   tavoContainer_getBufferIndex(read, options.bufferName)),
                            choose(options.trackNumber, read->numTracks, options.trackName,
                                   tavoContainer_getTrackIndex(read, options.trackName))};
    if (part.buffer == none || part.trackIndex == none) return std::nullopt;
    return part;
}

bool tavoFile_isEmptyExcerpt(const TavoContainer* container, const TavoFileRange& range,
                             const TavoFileOptions& options)
{
    bool hasFrames = false;
    for (int b = range.buffers.first; b < range.buffers.end(); ++b)
        for (int t = range.tracks.first; t < range.tracks.end(); ++t) {
            const TavoTrack* track = tavoContainer_getTrack(container, b, t);
            if (tavoFile_chooseFrames(track, &options).count > 0) return false;
            hasFrames |= track->size > 0;
        }
    return hasFrames;
}

TavoSavedTime tavoFile_getTime(const TavoTrack* track, int firstFrame)
{
    return {track->timeTags ? track->offsetOrEndTime : tavoTrack_getFrameTime(track, firstFrame),
            track->ringTail > 0 ? track->ringOffset : 0};
}

void tavoFile_setTime(TavoTrack* track, TavoSavedTime time)
{
    track->offsetOrEndTime = time.sampleOffset;
    const double offset = time.sampleOffset - time.ringOffset;
    if (track->ringTail < 1 || !(time.ringOffset > 0) || !std::isfinite(offset)) return;
    track->ringOffset = time.ringOffset;
    if (!track->timeTags) track->offsetOrEndTime = offset;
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
