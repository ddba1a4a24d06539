// The bytes of a Standard MIDI File as lists of events with their times in ms.
//
// Running status, lengths, split system-exclusive messages and tempo changes are dealt with here.
// callbacks.h walks through the events and takes the meta events apart.
#pragma once

#include "formats/fileStatus.h"

#include <cstdint>
#include <deque>
#include <string>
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
    Text,      // `data1` is the type of the meta event
    Meta,      // one of the other meta events below; `data1` is its type
    Sysex      // a whole system-exclusive message, without its first byte
};

/** The meta events that are no texts. Their bytes are in the event's `text`, as many as the standard has, or
    more. */
enum class TavoMidiMeta : uint8_t
{
    SequenceNumber = 0x00,
    Tempo = 0x51,
    SmpteOffset = 0x54,
    TimeSignature = 0x58,
    KeySignature = 0x59
};

struct TavoMidiEvent
{
    int64_t tick = 0;
    double time = 0.0;
    TavoMidiKind kind = TavoMidiKind::Note;
    uint8_t channel = 0; // from 1
    uint8_t data1 = 0;   // both below 128
    uint8_t data2 = 0;
    std::string_view text = {}; // among the file's bytes, or in TavoMidiFile::joined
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
    std::deque<std::string> joined; // system-exclusive messages that were split in the file
};

/** Answers TavoFileInvalidFormat when there is no header, TavoFileReadWrite when the data after it is wrong,
    and TavoFilePartly when the file ends within its last track. */
TavoFileStatus tavoMidiFile_readAll(std::string_view bytes, TavoMidiFile* file);
