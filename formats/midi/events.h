// The bytes of a Standard MIDI File as lists of events with their times in ms.
//
// Running status, lengths, system-exclusive messages and tempo changes are dealt with here. What is left are
// the channel messages and the texts.
#pragma once

#include "formats/fileStatus.h"

#include <cstdint>
#include <string_view>
#include <vector>

enum class TavoMidiKind : uint8_t
{
    Note, // key, velocity; 0 for the note's end
    PolyPressure,
    Control,
    Program,
    ChannelPressure,
    PitchBend, // the lower seven bits, the upper ones
    Text       // `data1` is the type of the meta event
};

struct TavoMidiEvent
{
    int64_t tick = 0;
    double time = 0.0;
    TavoMidiKind kind = TavoMidiKind::Note;
    uint8_t channel = 0; // from 1
    uint8_t data1 = 0;   // both below 128
    uint8_t data2 = 0;
    std::string_view text = {}; // among the file's bytes
};

struct TavoMidiChunk
{
    std::vector<TavoMidiEvent> events;
    int64_t endTick = 0;
    double endTime = 0.0;
};

struct TavoMidiFile
{
    int format = 0; // 1: the tracks play together, and the first one (the conductor's) holds their tempo
    std::vector<TavoMidiChunk> chunks;
};

/** Answers TavoFileInvalidFormat when there is no header, TavoFileReadWrite when the data after it is wrong,
    and TavoFilePartly when the file ends within its last track. */
TavoFileStatus tavoMidiFile_readAll(std::string_view bytes, TavoMidiFile* file);
