// Converts the cue points of an audio file and their labels to a track of markers, and back.
//
// A marker is a time-tagged frame with the cue's identifier as its value, and a label. In the metadata of
// JUCE's formats, cue points and labels are two separate lists with a count each; a label refers to its cue
// point by the identifier.
#pragma once

#include "formats/audio/codecs.h"
#include "formats/fileRange.h"
#include "formats/target.h"

/** Makes a track of the cue points that are really in the metadata, in the order of their times. No track
    when there are no cue points. False when there is no memory. */
bool tavoAudioFile_readMarkers(const TavoMetadata& metadata, double sampleRate, TavoHeldTrack* markers);

/** Adapts the cue points of a sound to an excerpt of it: their positions count from the excerpt's first
    frame, and cue points outside of it are removed. */
void tavoAudioFile_cutMarkers(TavoMetadata& metadata, TavoIndexRange excerpt, int soundLength);

/** Adds the markers to the metadata as cue points. Each is placed on the sound's last frame that isn't later
    than the marker. */
void tavoAudioFile_writeMarkers(TavoMetadata& metadata, const TavoTrack* markers, const TavoTrack* sound);

/** Removes the cue points from the metadata and answers them as a chunk for an AIFF file; empty when there
    are none. JUCE's own writer isn't used for them: it makes up labels for cue points without one, and takes
    a quarter of a minute for a thousand. */
juce::MemoryBlock tavoAudioFile_takeAiffMarkers(TavoMetadata& metadata);

/** Whether a metadata key belongs to cue points or their labels. */
bool tavoAudioFile_isCueKey(const juce::String& key);

/** Lowers the counts of cue points, labels, notes and regions in the metadata to the number of entries that
    are really there. */
void tavoAudioFile_boundCueCounts(TavoMetadata& metadata);
