// The cue points and loops of an audio file: they follow the frames of their sound, and cue points with their
// labels are converted to a track of markers, and back.
//
// A marker is a time-tagged frame with the cue's identifier as its value, and a label. In the metadata of
// JUCE's formats, cue points and labels are two separate lists with a count each; a label refers to its cue
// point by the identifier.
#pragma once

#include "formats/audio/codecs.h"
#include "formats/fileRange.h"
#include "formats/target.h"

#include <functional>
#include <optional>

/** Makes a track of the cue points that are really in the metadata of a sound, in the order of their times.
    No track when there are no cue points. False when there is no memory. */
bool tavoAudioFile_readMarkers(const TavoMetadata& metadata, const TavoTrack* sound, TavoOwnedTrack* markers);

bool tavoAudioFile_hasCuePoints(const TavoMetadata& metadata);
/** Whether there are cue points or loops. */
bool tavoAudioFile_hasMarkers(const TavoMetadata& metadata);

/** Tells where a frame of a sound is now; no value when it is gone. */
using TavoFrameMove = std::function<std::optional<int32_t>(int32_t frame)>;
/** Moves cue points and loops with the frames of their sound, and removes those whose frames are gone. */
void tavoAudioFile_moveMarkers(TavoMetadata& metadata, const TavoFrameMove& move);

/** Adds the cue points and loops of a sound that stands before this one. */
void tavoAudioFile_addEarlierMarkers(TavoMetadata& metadata, const TavoMetadata& earlier);

/** Adapts the cue points and loops of a sound to an excerpt of it: their positions count from the excerpt's
    first frame, and those outside of it are removed. */
void tavoAudioFile_cutMarkers(TavoMetadata& metadata, TavoIndexRange excerpt, int soundLength);

/** Adds the markers to the metadata as cue points. Each is placed on the sound's last frame that isn't later
    than the marker. False when some are left out, since they stand before the sound or behind its end. */
bool tavoAudioFile_writeMarkers(TavoMetadata& metadata, const TavoTrack* markers, const TavoTrack* sound);

/** Removes the cue points from the metadata and answers them as a chunk for an AIFF file; empty when there
    are none. JUCE's own writer isn't used for them: it makes up labels for cue points without one, and takes
    a quarter of a minute for a thousand. */
juce::MemoryBlock tavoAudioFile_takeAiffMarkers(TavoMetadata& metadata);

/** Whether a metadata key belongs to cue points or their labels. */
bool tavoAudioFile_isCueKey(const juce::String& key);
/** Whether a metadata key belongs to cue points, their labels or loops. */
bool tavoAudioFile_isMarkerKey(const juce::String& key);

/** Lowers the counts of cue points, labels, notes and regions in the metadata to the number of entries that
    are really there. */
void tavoAudioFile_boundCueCounts(TavoMetadata& metadata);
