// Hands the events of a MIDI file to functions, one by one, for code that wants more of it than tracks: bars
// and beats, keys, system-exclusive messages.
#pragma once

#include "formats/midi/events.h"

#include <functional>

/** The functions that are called; each may be missing. Each event comes with its time. */
struct TavoMidiCallbacks
{
    using Event = const TavoMidiEvent&;

    /** A conductor's track isn't counted as a track, and has the number 0 as the first musical track has. */
    std::function<void(int format, int numTracks)> header;
    std::function<void(int track)> trackStart;
    std::function<void(int track)> trackEnd;
    /** Notes, controllers and all else that has a channel. */
    std::function<void(Event)> channelEvent;
    std::function<void(Event, int number)> sequenceNumber;
    /** The rate is the file's code: 0 to 3 for 24, 25, 29.97 and 30 frames a second. */
    std::function<void(Event, int rate, int hours, int minutes, int seconds, int frames, int hundredths)>
        smpteOffset;
    std::function<void(Event, int microsecondsPerQuarter)> tempo;
    std::function<void(Event, int numerator, int denominator, int clocksPerClick, int notes32PerQuarter)>
        timeSignature;
    /** Sharps as they are stored: 255 is one flat. */
    std::function<void(Event, int sharps, bool isMinor)> keySignature;
    /** A text with the type of its meta event, or a system-exclusive message with the type 0. */
    std::function<void(Event, int type, std::string_view bytes)> data;
};

void tavoMidiFile_callBack(const TavoMidiFile& file, const TavoMidiCallbacks& callbacks);
