// What a request to read or write a file says besides the path: which part of the file or of the container it
// means.
//
// Both records below are passed from the request to every reader and writer. A reader uses the options that
// it understands and ignores the rest. An option that wasn't given keeps its default value.
#pragma once

#include <max/atoms.h>

#include <cstdint>

/** The options of a "read" or "write" message, and settings of the box that received it. */
struct TavoFileOptions
{
    int32_t loadMarkers = 0;         // "@loadmarkers"
    int32_t writeMarkers = 0;        // "@writemarkers"
    t_symbol* markersName = nullptr; // "@markers" with a symbol; otherwise the empty symbol
    int32_t markersIndex = -1;       // "@markers" with a number
    int32_t startChannel = 0;        // "@startchannel"
    int32_t numChannels = -1;        // "@numchannels", -1: all
    int32_t startFrame = 0;          // "@startframe", from 0
    int32_t numFrames = -1;          // "@numframes", -1: all
    int32_t resample = 0;            // "@resample"
    int32_t room = 0;                // the capacity of a new track, if the sound or table fits into it
    int32_t withSounds = 0; // write the samples also of sounds that could be saved as the name of their file
};

/** The options that choose a part of a container file to read. When both a number and a name are given, the
    number counts, provided that it exists in the file. */
struct TavoReadOptions
{
    t_symbol* trackName = nullptr;  // "@track" with a symbol
    int32_t trackNumber = -1;       // "@track" with a number, from 1
    t_symbol* bufferName = nullptr; // "@buffer" with a symbol
    int32_t bufferNumber = -1;      // "@buffer" with a number, from 1
};

void tavoAudioFile_initOptions(TavoFileOptions* options);
void tavoSdif_initReadOptions(TavoReadOptions* options);
