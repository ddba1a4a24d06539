// The metadata of a sound file, as it stands in the info list of its track: each entry under its own key
// behind "meta_".
//
// Cue points and loops are numbers of frames. So the track also has the info entries "CueFrames" and
// "CueRate": its size and its sample rate when these numbers were right. They tell later whether the track
// was resampled since then. A track whose frames were removed is saved with -1 for "CueFrames".
#pragma once

#include "formats/audio/codecs.h"
#include "formats/fileStatus.h"

struct TavoTrack;

struct TavoTrackMetadata
{
    TavoMetadata entries;
    TavoFileStatus missing = TavoFileDone; // tells whether cue points and loops are left out, and why
};

/** The metadata with cue points and loops at the frames where they belong now. */
TavoTrackMetadata tavoAudioFile_getMetadata(const TavoTrack* track);

/** Adds the metadata to the info list, in alphabetical order. Its cue points and loops replace those in the
    list. */
void tavoAudioFile_setMetadata(TavoTrack* track, const TavoMetadata& metadata);
