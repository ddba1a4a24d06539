// Audio files: WAV, AIFF, FLAC and Ogg Vorbis, told apart by their extension in any case.
//
// A frame of a track holds one sample of each channel. The file's metadata stands in the track's info list
// under keys that begin with "meta_", and its cue points can be a track of markers. Results are those of
// fileStatus.h.
#pragma once

#include "formats/fileOptions.h"
#include "formats/target.h"

/** The track that an audio file went into; none when the part that was asked for is empty. */
struct TavoSound
{
    TavoHeldTrack track;
    bool isWholeFile = false; // it holds all of the file and nothing else, so the file can stand for it
};

/**
    Reads the channels and frames that the options choose. Of the attributes (or NULL) it takes name,
    capacity, sample rate, sample offset and info. "Cannot open" says that it is no audio file that we know.
*/
int tavoAudioFile_read(TavoFileTarget& target, const char* path, TavoTrackAttrs* attributes,
                       const TavoFileOptions& options, TavoSound* sound = nullptr);

/** Writes one track with 16 bits a sample. The caller holds the container lock for reading. */
int tavoAudioFile_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                        const TavoFileOptions& options);

/** All 0 for what is no audio file. */
struct TavoAudioFileInfo
{
    int numChannels = 0;
    int64_t numFrames = 0;
    double sampleRate = 0.0;
};
TavoAudioFileInfo tavoAudioFile_getInfo(const char* path);
