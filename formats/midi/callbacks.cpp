// Calls the functions for the events of a MIDI file. The whole file has been read before the first call, so
// times are right also when a tempo change stands in a later track.

#include "formats/midi/callbacks.h"

#include <algorithm>

namespace {

template <typename... Arguments>
void call(const std::function<void(Arguments...)>& function, std::type_identity_t<Arguments>... arguments)
{
    if (function) function(arguments...);
}

void callForMeta(const TavoMidiCallbacks& callbacks, const TavoMidiEvent& event)
{
    const auto byte = [&](size_t i) { return int(uint8_t(event.text[i])); };
    switch (TavoMidiMeta(event.data1)) {
    case TavoMidiMeta::SequenceNumber: return call(callbacks.sequenceNumber, event, byte(0) << 8 | byte(1));
    case TavoMidiMeta::Tempo: return call(callbacks.tempo, event, byte(0) << 16 | byte(1) << 8 | byte(2));
    case TavoMidiMeta::SmpteOffset:
        return call(callbacks.smpteOffset, event, byte(0) >> 5 & 3, byte(0) & 31, byte(1), byte(2), byte(3),
                    byte(4));
    case TavoMidiMeta::TimeSignature:
        if (byte(1) > 30) return; // no note is that short
        return call(callbacks.timeSignature, event, byte(0), 1 << byte(1), byte(2), byte(3));
    case TavoMidiMeta::KeySignature: return call(callbacks.keySignature, event, byte(0), byte(1) != 0);
    }
}

void callForEvent(const TavoMidiCallbacks& callbacks, const TavoMidiEvent& event)
{
    switch (event.kind) {
    case TavoMidiKind::Meta: return callForMeta(callbacks, event);
    case TavoMidiKind::Text:
    case TavoMidiKind::Sysex: return call(callbacks.data, event, event.data1, event.text);
    default: return call(callbacks.channelEvent, event);
    }
}

}

void tavoMidiFile_callBack(const TavoMidiFile& file, const TavoMidiCallbacks& callbacks)
{
    const int numConductors = file.format == 1;
    const int numChunks = int(file.chunks.size());
    call(callbacks.header, file.format, std::max(numChunks - numConductors, 0));
    for (int i = 0; i < numChunks; i++) {
        const int number = std::max(i - numConductors, 0);
        call(callbacks.trackStart, number);
        for (const TavoMidiEvent& event : file.chunks[size_t(i)].events) callForEvent(callbacks, event);
        call(callbacks.trackEnd, number);
    }
}
