// Which tracks hold just what their sound file does.
//
// A track with the info entry "ExternalFile" is saved without its frames. That entry outlives every edit and
// goes with every copy of a piece, so it can't be trusted alone. Each sound that is read whole leaves a
// fingerprint here, of its frames and of its file, and only a track that still has one of them is left to that
// file. Any thread but the audio thread; each call goes through all frames once.
#pragma once

#include <string>

struct TavoTrack;

/** The track can be had again from the file that its entries "FilePath" and "FileName" name. */
void tavoAudioFile_noteOriginal(const TavoTrack* track);

/** The same for another form of a track, such as a resampled one, if that track can be had from its file. */
void tavoAudioFile_noteCopy(const TavoTrack* copy, const TavoTrack* original);

/** False after an edit, for a piece, and when the file has changed or gone since. */
bool tavoAudioFile_isOriginal(const TavoTrack* track);

/** The path that those two entries make; empty without them. */
std::string tavoAudioFile_pathOf(const TavoTrack* track);
