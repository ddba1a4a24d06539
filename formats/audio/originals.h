// Tells whether a track still holds exactly the samples of its sound file, so that it can be saved as the
// file's name.
//
// A track with the info entry "ExternalFile" is saved without its frames. But this entry stays when the track
// is edited, and is copied with every excerpt, so it isn't enough. Each sound that is read whole leaves a
// fingerprint of its frames and its file here. Only a track that still matches a fingerprint is saved without
// frames. All threads but audio threads may call these functions; each call reads all frames once.
#pragma once

#include <string>

struct TavoTrack;

/** Remembers the track as one that can be read again from the file that its info entries "FilePath" and
    "FileName" name. */
void tavoAudioFile_noteOriginal(const TavoTrack* track);

/** Remembers `copy`, for example a resampled track, as replaceable by the same file, provided that `original`
    still is. */
void tavoAudioFile_noteCopy(const TavoTrack* copy, const TavoTrack* original);

/** Whether the track still holds what its file does. False after an edit, for an excerpt, and when the file
    was changed or removed. */
bool tavoAudioFile_isOriginal(const TavoTrack* track);

/** Whether frames of a sound were removed and not put back where they were. Cue points may have lost their
    places then. */
bool tavoAudioFile_isRearranged(const TavoTrack* track);

/** The path of the track's sound file, from its info entries "FilePath" and "FileName"; empty when it has
    none. */
std::string tavoAudioFile_pathOf(const TavoTrack* track);
