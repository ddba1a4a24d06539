// Cue points and their labels, as a track of markers and back.
//
// A marker is a time-tagged frame with the cue's identifier as its value, and a label. In metadata, cues and
// labels are two lists that are counted apart; a label names its cue by the identifier.
#pragma once

#include "formats/audio/codecs.h"
#include "formats/fileRange.h"
#include "formats/target.h"

/** In the order of their times, as many as are really there. No track without cues; false without memory. */
bool tavoAudioFile_readMarkers(const TavoMetadata& metadata, double sampleRate, TavoHeldTrack* markers);

/** Makes the cues of a sound those of an excerpt: they count from its first frame, and those outside it go. */
void tavoAudioFile_cutMarkers(TavoMetadata& metadata, TavoIndexRange excerpt, int soundLength);

/** Each marker points to the sound's frame at or before it. */
void tavoAudioFile_writeMarkers(TavoMetadata& metadata, const TavoTrack* markers, const TavoTrack* sound);

/** Takes the cues out of the metadata and answers them as a chunk for an AIFF file; empty without any. JUCE's
    writer makes up labels for those that have none, and needs a quarter of a minute for a thousand. */
juce::MemoryBlock tavoAudioFile_takeAiffMarkers(TavoMetadata& metadata);

/** Whether a key is one of those that markers are written with. */
bool tavoAudioFile_isCueKey(const juce::String& key);

/** Lowers the numbers of cues, labels, notes and regions to those that have entries. */
void tavoAudioFile_boundCueCounts(TavoMetadata& metadata);
