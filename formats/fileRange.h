// The parts of a container that a writer puts into a file: ranges of buffers, track indices and frames. An
// index below 0 chooses all of them, and an index that is too large the last one.
#pragma once

#include "core/container/record.h"
#include "core/track/record.h"
#include "formats/fileOptions.h"
#include "formats/fileStatus.h"

#include <algorithm>
#include <optional>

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

    /** The part of `count` items that really exists. A length below 1 means everything from the start on. */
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

/** The frames that the options ask for. A track with time tags is always written whole. */
TavoIndexRange tavoFile_chooseFrames(const TavoTrack* track, const TavoFileOptions* options);
/** Whether a writer leaves out these frames, because they can be read again from the track's own sound file.
    This is so only for all frames of a track together, only when the options (or NULL) don't ask for sounds
    to be written, and only while the track still holds what its file does (audio/originals.h). */
bool tavoFile_isExternal(const TavoTrack* track, TavoIndexRange frames, const TavoFileOptions* options);

/** A track's info list as it is saved. The list is locked as long as this object lives. A track whose frames
    were deleted is saved without the entry "ExternalFile": otherwise reopening the file would bring the whole
    sound back. And when frames of it were removed, "CueFrames" says that cue points have lost their
    places (audio/metadata.h). */
class TavoSavedInfo
{
public:
    explicit TavoSavedInfo(const TavoTrack* track);
    ~TavoSavedInfo() { tavoHash_deinit(&changed); }
    TavoSavedInfo(const TavoSavedInfo&) = delete;
    TavoSavedInfo& operator=(const TavoSavedInfo&) = delete;

    const TavoHashTable& operator*() const { return *info; }

private:
    TavoReadGuard guard;
    TavoHashTable changed;
    const TavoHashTable* info;
};

/** The buffer and the track index of a file that the options of a request choose; below 0 means all. */
struct TavoFilePart
{
    int buffer = -1;
    int trackIndex = -1;
};
/** The part of a container that was read from a file. No value when it doesn't have what the options
    choose. */
std::optional<TavoFilePart> tavoFile_choosePart(const TavoContainer* read, const TavoReadOptions& options);

/** Whether the options leave nothing to write of tracks that have frames. */
bool tavoFile_isEmptyExcerpt(const TavoContainer* container, const TavoFileRange& range,
                             const TavoFileOptions& options);

/** The time of a track, as files store it. */
struct TavoSavedTime
{
    double sampleOffset = 0; // time of the first saved frame; with time tags, the end time of the track
    double ringOffset = 0;   // ms by which a ring has moved on; once emptied, it begins that much earlier
};
/** The time to store when the frames of a track are written from `firstFrame` on. */
TavoSavedTime tavoFile_getTime(const TavoTrack* track, int firstFrame);
/** Gives a track the time that was read from its file. */
void tavoFile_setTime(TavoTrack* track, TavoSavedTime time);

/** The rows that a frame has in use. */
int tavoFile_usedRows(const TavoTrack* track, int frame);

/** Finds the track for a file format that holds a single track. An index below 0 is accepted when the
    container has only one buffer or track to choose from. The result tells why there is no track. */
TavoFileStatus tavoFile_chooseTrack(const TavoContainer* container, int buffer, int trackIndex,
                                    const TavoTrack** track);
