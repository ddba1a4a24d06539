// Makes tracks from the events of a MIDI file. The events of each MIDI track are sorted into lanes, one for
// each track that is made from them. In files with a conductor's track, its events are added to the first
// musical track. The container is locked only when all tracks are ready.

#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "formats/juceText.h"
#include "formats/midi/events.h"
#include "formats/midi/file.h"
#include "formats/wholeFile.h"

#include <map>
#include <set>

namespace {

using Kind = TavoMidiKind;
using Events = std::vector<TavoMidiEvent>;

constexpr size_t maxTextLength = 1024;
constexpr int trackNameType = 3, instrumentNameType = 4, lastShownType = 7;
constexpr const char* noteColumns[] = {"pitch", "duration", "velocity", "channel"};

struct KindInfo
{
    const char* type;
    const char* view;
    int cols;
    bool hasNumber; // whether each key or controller gets a track of its own
};
constexpr KindInfo kindInfos[] = {
    {"note", "score", 4, false},   {"pp", "bpf", 1, true},  {"cc", "bpf", 1, true},
    {"pc", "markers", 1, false},   {"cp", "bpf", 1, false}, {"pb", "bpf", 1, false},
    {"text", "markers", 0, false},
};

/** Which track an event goes to. Tracks are made in this order: notes, texts, controllers by channel. */
struct Lane
{
    int channel = 0; // of a controller
    Kind kind;
    int number = 0;

    static Lane of(const TavoMidiEvent& event)
    {
        const bool isController = event.kind != Kind::Note && event.kind != Kind::Text;
        return {isController ? event.channel : 0, event.kind,
                kindInfos[int(event.kind)].hasNumber ? event.data1 : 0};
    }
    const KindInfo& info() const { return kindInfos[int(kind)]; }
    std::string type() const { return info().type + (info().hasNumber ? std::to_string(number) : ""); }
    auto operator<=>(const Lane&) const = default;
};

bool isName(const TavoMidiEvent& event)
{
    return event.kind == Kind::Text && (event.data1 == trackNameType || event.data1 == instrumentNameType);
}

bool isOnset(const TavoMidiEvent& event)
{
    return event.kind == Kind::Note && event.data2 > 0;
}

t_symbol* textOf(const TavoMidiEvent& event)
{
    return tavoJuce_toSymbol(tavoJuce_toString(event.text.substr(0, maxTextLength)));
}

/** The first name that the track has, without its blanks. */
std::string findName(const TavoMidiChunk& chunk)
{
    for (const TavoMidiEvent& event : chunk.events) {
        std::string name = isName(event) ? textOf(event)->s_name : "";
        std::erase(name, ' ');
        if (!name.empty()) return name;
    }
    return {};
}

/** Makes notes with durations. Two "note on" events for one key without a "note off" between them make two
    notes: the first ends where the second begins, and the second lasts until there were as many "note off"
    events as notes. */
void fillNotes(TavoTrack* track, const Events& events, double endTime)
{
    struct Sounding
    {
        int frame;
        int depth = 0;
    };
    std::map<std::pair<int, int>, Sounding> sounding;
    const auto end = [=](int frame, double time) {
        tavoTrack_frameValues(track, frame)[1] = float(time - track->timeTags[frame]);
    };
    for (const TavoMidiEvent& event : events) {
        const std::pair<int, int> key(event.channel, event.data1);
        const auto note = sounding.find(key);
        if (isOnset(event)) {
            if (note != sounding.end()) end(note->second.frame, event.time);
            sounding[key] = {track->pendingSize, sounding[key].depth + 1};
            const float values[] = {float(event.data1), 0.f, float(event.data2), float(event.channel)};
            tavoTrack_writeFrames(track, &event.time, values, -1, 1, false);
        } else if (note != sounding.end() && --note->second.depth == 0) {
            end(note->second.frame, event.time);
            sounding.erase(note);
        }
    }
    for (const auto& [key, note] : sounding) end(note.frame, endTime);
}

float valueOf(const TavoMidiEvent& event)
{
    if (event.kind == Kind::PitchBend) return float(event.data2 << 7 | event.data1);
    return kindInfos[int(event.kind)].hasNumber ? event.data2 : event.data1;
}

void fillEvents(TavoTrack* track, const Events& events)
{
    const int count = tavoTrack_appendFrames(track, int(events.size()));
    for (int i = 0; i < count; ++i) {
        track->timeTags[i] = events[i].time;
        if (events[i].kind == Kind::Text)
            tavoTrack_setLabel(track, i, textOf(events[i]));
        else
            track->data[i] = valueOf(events[i]);
    }
}

class Import
{
public:
    Import(t_symbol* fileName, t_symbol* prefix, int numMidiTracks)
        : fileName(fileName), prefix(prefix ? prefix->s_name : ""), numMidiTracks(numMidiTracks)
    {}

    /** False without memory. */
    bool makeTracks(const TavoMidiChunk& chunk, int number, const std::string& name)
    {
        std::map<Lane, Events> lanes;
        for (const TavoMidiEvent& event : chunk.events)
            if (event.kind != Kind::Text || (event.data1 <= lastShownType && !isName(event)))
                lanes[Lane::of(event)].push_back(event);

        for (const auto& [lane, events] : lanes) {
            const int64_t count =
                lane.kind == Kind::Note ? std::ranges::count_if(events, isOnset) : std::ssize(events);
            if (count < 1) continue;
            TavoOwnedTrack track = newTrack(lane, count, number);
            if (!track) return false;
            if (lane.kind == Kind::Note)
                fillNotes(track.get(), events, chunk.endTime);
            else
                fillEvents(track.get(), events);
            tavoTrack_setEndTime(track.get(), chunk.endTime);
            made.push_back({std::move(track), makeName(lane, number, name), lane.kind == Kind::Note});
        }
        return true;
    }

    bool isEmpty() const { return made.empty(); }

    TavoFileStatus place(TavoFileTarget& target) const
    {
        t_symbol* columns[std::size(noteColumns)];
        std::ranges::transform(noteColumns, columns, gensym);
        TavoPlacing placing(target);
        if (!placing.openBuffer()) return TavoFileOutOfMemory;
        for (const auto& [track, name, isNotes] : made) {
            if (const TavoFileStatus status = placing.addTrack(track.get(), name)) return status;
            if (isNotes) tavoFile_nameColumns(target, columns);
        }
        return TavoFileDone;
    }

private:
    TavoOwnedTrack newTrack(const Lane& lane, int64_t count, int number) const
    {
        const KindInfo& info = lane.info();
        TavoOwnedTrack track =
            tavoFile_newTrack({.capacity = tavoFile_capacityFor(count),
                               .rows = info.cols > 0,
                               .cols = info.cols,
                               .extraType = lane.kind == Kind::Text ? TavoExtraLabel : TavoExtraNone,
                               .timeTags = true});
        if (!track) return nullptr;
        const auto set = [&](const char* key, const t_atom& value) {
            tavoFile_setInfo(track.get(), key, value);
        };
        set("FileName", tavoAtom_fromSym(fileName));
        set("MIDI.Track", tavoAtom_fromLong(number));
        if (lane.channel > 0) set("MIDI.Channel", tavoAtom_fromLong(lane.channel));
        if (info.hasNumber) set("MIDI.Number", tavoAtom_fromLong(lane.number));
        set("MIDI.Type", tavoAtom_fromSym(gensym(lane.type().c_str())));
        set("gui", tavoAtom_fromSym(gensym(info.view)));
        return track;
    }

    /** The name of a new track. NULL when neither the message nor the MIDI track gives a name, or another
        track of the file has the same name. */
    t_symbol* makeName(const Lane& lane, int number, const std::string& own)
    {
        if (prefix.empty() && own.empty()) return nullptr;
        std::string name = prefix;
        const auto add = [&](const std::string& part) { name += (name.empty() ? "" : "-") + part; };
        const bool isNumbered = own.empty() && numMidiTracks > 1;
        if (!own.empty()) add(own);
        if (isNumbered) add(std::to_string(number + 1));
        if (isNumbered && lane.channel > 0) add(std::to_string(number + 1));
        if (lane.channel > 0) add("ch" + std::to_string(lane.channel));
        if (lane.kind != Kind::Note) add(lane.type());
        return names.insert(name).second ? gensym(name.c_str()) : nullptr;
    }

    struct Made
    {
        TavoOwnedTrack track;
        t_symbol* name;
        bool isNotes;
    };

    t_symbol* fileName;
    std::string prefix;
    int numMidiTracks;
    std::vector<Made> made;
    std::set<std::string> names;
};

bool hasNotes(const TavoMidiChunk& chunk)
{
    return std::ranges::any_of(chunk.events, isOnset);
}

/** Adds the conductor's events to the first musical track. Its name is left out, as that of the whole piece,
    unless the conductor's track has the notes. */
void joinConductor(std::vector<TavoMidiChunk>& chunks)
{
    TavoMidiChunk &conductor = chunks[0], &first = chunks[1];
    if (!hasNotes(conductor)) std::erase_if(conductor.events, isName);
    Events joined;
    std::ranges::merge(conductor.events, first.events, std::back_inserter(joined), {}, &TavoMidiEvent::tick,
                       &TavoMidiEvent::tick);
    if (!conductor.events.empty()) first.endTime = std::max(first.endTime, conductor.events.back().time);
    first.events = std::move(joined);
    chunks.erase(chunks.begin());
}

}

int tavoMidi_read(TavoFileTarget& target, const char* path, TavoTrackAttrs* attributes)
{
    if (TavoTargetTrack(target).exists) return TavoFileInvalidNumTracks;
    if (tavoFile_isTooLarge(path)) return TavoFileTooLarge;
    const auto bytes = tavoFile_readWhole(path);
    if (!bytes) return TavoFileCannotOpen;
    TavoMidiFile file;
    const TavoFileStatus status = tavoMidiFile_readAll(*bytes, &file);
    if (status < TavoFileDone) return status;

    for (TavoMidiChunk& chunk : file.chunks)
        std::erase_if(chunk.events, [](const TavoMidiEvent& event) { return event.kind > Kind::Text; });
    // The first track is the conductor's, unless it is one of several voices.
    const bool hasConductor = file.format == 1 && !file.chunks.empty() &&
                              !(hasNotes(file.chunks[0]) && std::ranges::count_if(file.chunks, hasNotes) > 1);
    const int numMidiTracks = int(file.chunks.size()) - hasConductor;
    if (hasConductor && numMidiTracks > 0) joinConductor(file.chunks);
    Import tracks(tavoFile_nameOf(path), tavoFile_takeName(attributes), numMidiTracks);
    for (size_t i = 0; i < file.chunks.size(); ++i)
        if (!tracks.makeTracks(file.chunks[i], int(i), findName(file.chunks[i]))) return TavoFileOutOfMemory;
    if (tracks.isEmpty())
        return numMidiTracks < 1 || status == TavoFilePartly ? TavoFileNoContent : TavoFileEmpty;
    const TavoFileStatus placed = tracks.place(target);
    return placed == TavoFileDone ? status : placed;
}
