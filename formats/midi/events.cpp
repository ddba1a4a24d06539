// Reads the events of a MIDI file. Lengths in the file are never trusted beyond its end. Events get their
// times in ticks first and in ms afterwards, because in files whose tracks play together a tempo change
// counts for all tracks, whichever track it is in.

#include "formats/midi/events.h"

#include <algorithm>
#include <span>

namespace {

constexpr int sysex = 0xF0, sysexEnd = 0xF7, meta = 0xFF;
constexpr int lastTextType = 0x0F;
constexpr int defaultTempo = 500000; // microseconds a quarter note

/** The meta events that are no texts, with the number of bytes that each must have. */
constexpr struct
{
    TavoMidiMeta type;
    size_t size;
} metaEvents[] = {{TavoMidiMeta::SequenceNumber, 2},
                  {TavoMidiMeta::Tempo, 3},
                  {TavoMidiMeta::SmpteOffset, 5},
                  {TavoMidiMeta::TimeSignature, 4},
                  {TavoMidiMeta::KeySignature, 2}};

/** Bytes that are read from the front. What is missing reads as 0. */
class Bytes
{
public:
    explicit Bytes(std::string_view all) : rest(all) {}

    bool isEmpty() const { return rest.empty(); }
    bool ranOut() const { return isShort; }
    int peek() const { return rest.empty() ? 0 : uint8_t(rest[0]); }

    std::string_view take(uint64_t count)
    {
        isShort |= count > rest.size();
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(taken.size());
        return taken;
    }

    uint32_t number(int size)
    {
        uint32_t value = 0;
        for (const char byte : take(size)) value = value << 8 | uint8_t(byte);
        return value;
    }

    uint32_t varLen()
    {
        for (uint32_t value = 0;;) {
            const uint32_t byte = number(1);
            value = value << 7 | (byte & 0x7F);
            if (byte < 0x80) return value;
        }
    }

private:
    std::string_view rest;
    bool isShort = false;
};

struct TempoChange
{
    int64_t tick;
    uint32_t tempo;
};

class TrackReader
{
public:
    TrackReader(std::string_view bytes, TavoMidiFile& file, std::vector<TempoChange>& tempos)
        : bytes(bytes), chunk(file.chunks.emplace_back()), joined(file.joined), tempos(tempos)
    {}

    /** Reads all events of a track. False when there is an invalid byte. */
    bool read()
    {
        while (!bytes.isEmpty()) {
            const uint32_t delta = bytes.varLen();
            if (bytes.isEmpty()) break;
            chunk.endTick += delta;
            if (!readEvent()) return false;
        }
        return true;
    }

    bool ranOut() const { return bytes.ranOut(); }

private:
    bool readEvent()
    {
        const int status = bytes.peek() < 0x80 ? runningStatus : int(bytes.number(1));
        if (status == 0 || (inSysex && status != sysexEnd)) return false;
        if (status < sysex) {
            runningStatus = status;
            readChannelMessage(status);
        } else if (status == meta) {
            readMeta();
        } else if (status == sysex || status == sysexEnd) {
            readSysex(status == sysex);
        } else {
            return false;
        }
        return true;
    }

    void readChannelMessage(int status)
    {
        const bool isNoteOff = status < 0x90;
        const auto kind = TavoMidiKind(isNoteOff ? 0 : (status >> 4) - 9);
        const uint32_t data1 = bytes.number(1);
        const uint32_t data2 =
            kind == TavoMidiKind::Program || kind == TavoMidiKind::ChannelPressure ? 0 : bytes.number(1);
        if (bytes.ranOut() || data1 > 127 || (data2 > 127 && !isNoteOff)) return;
        chunk.events.push_back({.tick = chunk.endTick,
                                .kind = kind,
                                .channel = uint8_t((status & 0x0F) + 1),
                                .data1 = uint8_t(data1),
                                .data2 = uint8_t(isNoteOff ? 0 : data2)});
    }

    /** Reads a packet of a system-exclusive message. A message without its last byte goes on in the next
        packet. */
    void readSysex(bool isBegin)
    {
        std::string_view packet = bytes.take(bytes.varLen());
        if (inSysex) packet = joined.back().append(packet);
        const bool goesOn = (inSysex || isBegin) && !packet.ends_with(char(sysexEnd));
        if (goesOn && !inSysex) joined.emplace_back(packet);
        inSysex = goesOn;
        if (!goesOn && !packet.empty() && !bytes.ranOut()) add(TavoMidiKind::Sysex, 0, packet);
    }

    void readMeta()
    {
        const uint32_t type = bytes.number(1);
        const std::string_view content = bytes.take(bytes.varLen());
        if (type >= 1 && type <= lastTextType) add(TavoMidiKind::Text, type, content);
        for (const auto& meta : metaEvents)
            if (type == uint32_t(meta.type) && content.size() >= meta.size)
                add(TavoMidiKind::Meta, type, content);
        if (type == uint32_t(TavoMidiMeta::Tempo) && content.size() >= 3)
            tempos.push_back({chunk.endTick, Bytes(content).number(3)});
    }

    void add(TavoMidiKind kind, uint32_t type, std::string_view content)
    {
        chunk.events.push_back(
            {.tick = chunk.endTick, .kind = kind, .data1 = uint8_t(type), .text = content});
    }

    Bytes bytes;
    TavoMidiChunk& chunk;
    std::deque<std::string>& joined;
    std::vector<TempoChange>& tempos;
    int runningStatus = 0;
    bool inSysex = false; // a system-exclusive message was begun, so its continuation must come next
};

/** The frames a second of a time code, as a file's division names it: -29 stands for 29.97. */
double frameRateOf(uint32_t division)
{
    const int named = -int8_t(division >> 8);
    return named == 29 ? 30000.0 / 1001.0 : named;
}

/** Converts ticks to ms. If the top bit of the division is set, it counts frames of a time code, and tempo
    changes don't matter.

    Times are summed up in whole numbers and divided last, so that rounding moves no beat before its time. */
class TempoMap
{
public:
    TempoMap(uint32_t division, uint32_t firstTempo, std::span<const TempoChange> changes)
        : isTimeCode(division & 0x8000),
          ticksPerBeat(isTimeCode ? frameRateOf(division) * int(division & 0xFF) : division)
    {
        addNode(0, firstTempo);
        for (const auto [tick, tempo] : changes) addNode(tick, tempo);
    }

    void setTimes(TavoMidiChunk& chunk) const
    {
        for (TavoMidiEvent& event : chunk.events) event.time = timeOf(event.tick);
        chunk.endTime = timeOf(chunk.endTick);
    }

private:
    struct Node
    {
        int64_t tick;
        double passed; // until this tick, in microseconds times ticksPerBeat
        double beat;   // how long a beat lasts from this tick on, in microseconds
    };

    void addNode(int64_t tick, uint32_t tempo)
    {
        nodes.push_back({tick, nodes.empty() ? 0.0 : passedAt(tick), isTimeCode ? 1e6 : tempo});
    }

    double passedAt(int64_t tick) const
    {
        const Node& node = *(std::ranges::upper_bound(nodes, tick, {}, &Node::tick) - 1);
        return node.passed + double(tick - node.tick) * node.beat;
    }

    double timeOf(int64_t tick) const { return passedAt(tick) / (1000.0 * ticksPerBeat); }

    std::vector<Node> nodes;
    const bool isTimeCode;
    const double ticksPerBeat; // in a time code, a beat is a second
};

}

TavoFileStatus tavoMidiFile_readAll(std::string_view all, TavoMidiFile* file)
{
    Bytes bytes(all);
    if (bytes.take(4) != "MThd") return TavoFileInvalidFormat;
    Bytes header(bytes.take(std::max(bytes.number(4), 6u)));
    file->format = int(header.number(2));
    const uint32_t numChunks = header.number(2), division = header.number(2);
    if (bytes.ranOut()) return TavoFileInvalidFormat;
    if ((division & 0x8000 ? division & 0xFF : division) == 0) return TavoFileReadWrite;

    std::vector<TempoChange> tempos;
    // When tracks follow each other, each begins with the last tempo of the track before.
    uint32_t tempo = defaultTempo;
    bool isCut = false;
    for (uint32_t i = 0; i < numChunks; ++i) {
        const std::string_view tag = bytes.take(4);
        if (bytes.ranOut()) break;
        if (tag != "MTrk") return TavoFileReadWrite;
        TrackReader track(bytes.take(bytes.number(4)), *file, tempos);
        if (!track.read()) return TavoFileReadWrite;
        isCut |= track.ranOut();
        if (file->format == 1) continue;
        TempoMap(division, tempo, tempos).setTimes(file->chunks.back());
        if (!tempos.empty()) tempo = tempos.back().tempo;
        tempos.clear();
    }
    if (file->format == 1) {
        std::ranges::stable_sort(tempos, {}, &TempoChange::tick);
        const TempoMap map(division, defaultTempo, tempos);
        for (TavoMidiChunk& chunk : file->chunks) map.setTimes(chunk);
    }
    return isCut || bytes.ranOut() ? TavoFilePartly : TavoFileDone;
}
