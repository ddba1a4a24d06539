// Audio files: WAV, AIFF, FLAC and Ogg Vorbis, told apart by their extension in any case.
//
// A frame of a track holds one sample of each channel. The file's metadata stands in the track's info list
// under keys that begin with "meta_", and its cue points can be a track of markers. Results are those of
// fileStatus.h.
#pragma once

#include "formats/fileOptions.h"
#include "formats/target.h"

/** The track that an audio file was read into; no track when the part that was asked for is empty. */
struct TavoSound
{
    TavoOwnedTrack track;
    // The track holds the whole file and nothing else, so it can be saved as the file's name.
    bool isWholeFile = false;
};

/**
    Reads the channels and frames that the options choose. The attributes (or NULL) may give name, capacity,
    sample rate, sample offset and info. The result is TavoFileCannotOpen when the file is in no known audio
    format.
*/
int tavoAudioFile_read(TavoFileTarget& target, const char* path, TavoTrackAttrs* attributes,
                       const TavoFileOptions& options, TavoSound* sound = nullptr);

/** Writes one track with 16 bits a sample. The caller holds the container lock for reading. */
int tavoAudioFile_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                        const TavoFileOptions& options);

/** The size and the rate of a sound; all 0 when the file is no audio file. */
struct TavoAudioFileInfo
{
    int numChannels = 0;
    int64_t numFrames = 0;
    double sampleRate = 0.0;
};
TavoAudioFileInfo tavoAudioFile_getInfo(const char* path);
