// Which buffers, track indices and frames of a container a writer takes. An index below 0 means all, one too
// large the last.
#pragma once

#include "core/container/record.h"
#include "core/track/record.h"
#include "formats/fileOptions.h"
#include "formats/fileStatus.h"

#include <algorithm>

struct TavoIndexRange
{
    int first = 0;
    int count = 0;

    int end() const { return first + count; }

    static TavoIndexRange of(int index, int count)
    {
        if (index < 0 || count < 1) return {0, count};
        return {std::min(index, count - 1), 1};
    }

    /** What there is of a wanted part; a length below 1 means all from the start on. */
    static TavoIndexRange part(int start, int length, int count)
    {
        start = std::clamp(start, 0, count);
        return {start, length > 0 ? std::min(length, count - start) : count - start};
    }
};

struct TavoFileRange
{
    TavoFileRange(const TavoContainer* container, int buffer, int trackIndex)
        : buffers(TavoIndexRange::of(buffer, container->numBuffers)),
          tracks(TavoIndexRange::of(trackIndex, container->numTracks))
    {}

    TavoIndexRange buffers;
    TavoIndexRange tracks;
};

/** The frames that the options ask for; all of them when they have time tags. */
TavoIndexRange tavoFile_chooseFrames(const TavoTrack* track, const TavoFileOptions* options);
/** Whether it has the info entry "ExternalFile", whatever has become of its frames. */
bool tavoFile_isMarkedExternal(const TavoTrack* track);
/** Whether it has that entry in place of frames, which are still to be read from the sound file. */
bool tavoFile_isReference(const TavoTrack* track);
/** Whether these frames are left to an audio file of their own, which they are only as a whole and when the
    options, which may be NULL, don't want them written. Those that were read from it must still be its own
    (audio/originals.h). */
bool tavoFile_isExternal(const TavoTrack* track, TavoIndexRange frames, const TavoFileOptions* options);

/** A track's info list as it is saved, locked while this lives. It leaves out the entry "ExternalFile" of a
    track that was emptied: with it, the whole sound would come back. */
class TavoSavedInfo
{
public:
    explicit TavoSavedInfo(const TavoTrack* track);
    ~TavoSavedInfo() { tavoHash_deinit(&reduced); }
    TavoSavedInfo(const TavoSavedInfo&) = delete;
    TavoSavedInfo& operator=(const TavoSavedInfo&) = delete;

    const TavoHashTable& operator*() const { return *info; }

private:
    TavoReadGuard guard;
    TavoHashTable reduced;
    const TavoHashTable* info;
};

/** The rows that a frame has in use. */
int tavoFile_usedRows(const TavoTrack* track, int frame);

/** The track for a kind of file that holds one: an index below 0 will do where there is no choice. Answers
    why there is none. */
TavoFileStatus tavoFile_chooseTrack(const TavoContainer* container, int buffer, int trackIndex,
                                    const TavoTrack** track);
