// What a request for a file says besides the path: which part of the file or of the container is meant.
//
// Two records travel from the request to every reader and writer. A reader takes what it understands and
// passes over the rest. Numbers count as their comments say; a value that wasn't given keeps its default.
#pragma once

#include <max/atoms.h>

#include <cstdint>

/** The options of messages, and what the object that asks has set. */
struct TavoFileOptions
{
    int32_t loadMarkers = 0;         // "@loadmarkers"
    int32_t writeMarkers = 0;        // "@writemarkers"
    t_symbol* markersName = nullptr; // "@markers" with a symbol; else the empty symbol
    int32_t markersIndex = -1;       // "@markers" with a number
    int32_t startChannel = 0;        // "@startchannel"
    int32_t numChannels = -1;        // "@numchannels", -1: all
    int32_t startFrame = 0;          // "@startframe", from 0
    int32_t numFrames = -1;          // "@numframes", -1: all
    int32_t resample = 0;            // "@resample"
    int32_t withSounds = 0;          // sounds are written whole, also those that their files could stand for
};

/** The read options: the part of a file that is wanted. A number that exists there goes before a name. */
struct TavoReadOptions
{
    t_symbol* trackName = nullptr;  // "@track" with a symbol
    int32_t trackNumber = -1;       // "@track" with a number, from 1
    t_symbol* bufferName = nullptr; // "@buffer" with a symbol
    int32_t bufferNumber = -1;      // "@buffer" with a number, from 1
};

void tavoAudioFile_initOptions(TavoFileOptions* options);
void tavoSdif_initReadOptions(TavoReadOptions* options);
