// Reads and changes the cue points and loops in the metadata of audio files. The counts in the metadata can't
// be trusted: they are raw numbers from a file's header, or whatever a patch has put into an info list. Only
// entries that exist are read. Identifiers and offsets are unsigned 32-bit numbers, but a marker before the
// first frame may have been written as -1.

#include "formats/audio/markers.h"

#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "formats/juceText.h"

#include <map>

namespace {

struct CueList
{
    const char* countKey;
    const char* prefix;

    juce::String key(int i, const char* field) const { return prefix + juce::String(i) + field; }
};
constexpr CueList cues{"NumCuePoints", "Cue"};
constexpr CueList labels{"NumCueLabels", "CueLabel"};
constexpr CueList allLists[] = {cues, labels, {"NumCueNotes", "CueNote"}, {"NumCueRegions", "CueRegion"}};

juce::String textOf(const TavoMetadata& metadata, const juce::String& key)
{
    const auto found = metadata.find(key);
    return found == metadata.end() ? juce::String() : found->second;
}

int32_t numberOf(const TavoMetadata& metadata, const juce::String& key)
{
    return int32_t(std::strtoll(textOf(metadata, key).toRawUTF8(), nullptr, 10));
}

int countOf(const TavoMetadata& metadata, const CueList& list)
{
    const auto announced = uint32_t(numberOf(metadata, list.countKey));
    const auto exists = [&](int i) {
        return std::ranges::any_of(std::array{"Identifier", "Offset", "Text"},
                                   [&](const char* field) { return metadata.contains(list.key(i, field)); });
    };
    int count = 0;
    while (uint32_t(count) < announced && exists(count)) ++count;
    return count;
}

struct Marker
{
    int32_t identifier;
    int32_t offset;
    juce::String label;
};

/** Lists the cue points with their labels. A label whose identifier belongs to no cue point goes to the cue
    point at the label's own index. */
std::vector<Marker> listMarkers(const TavoMetadata& metadata)
{
    std::vector<Marker> markers;
    std::multimap<int32_t, int> places;
    for (int i = 0, count = countOf(metadata, cues); i < count; ++i) {
        markers.push_back(
            {numberOf(metadata, cues.key(i, "Identifier")), numberOf(metadata, cues.key(i, "Offset")), {}});
        places.emplace(markers.back().identifier, i);
    }
    for (int i = 0, count = countOf(metadata, labels); i < count; ++i) {
        const juce::String text = textOf(metadata, labels.key(i, "Text"));
        const int32_t identifier = numberOf(metadata, labels.key(i, "Identifier"));
        const auto place = places.lower_bound(identifier);
        if (place != places.end() && place->first == identifier) {
            markers[place->second].label = text;
            places.erase(place); // the next label of that identifier is for the next cue that has it
        } else if (i < int(markers.size()) && markers[i].label.isEmpty()) {
            markers[i].label = text;
        }
    }
    std::ranges::stable_sort(markers, {}, &Marker::offset);
    return markers;
}

void putMarkers(TavoMetadata& metadata, const std::vector<Marker>& markers)
{
    int numCues = 0, numLabels = 0;
    for (const auto& [identifier, offset, label] : markers) {
        metadata[cues.key(numCues, "Identifier")] = juce::String(identifier);
        metadata[cues.key(numCues++, "Offset")] = juce::String(offset);
        if (label.isEmpty()) continue;
        metadata[labels.key(numLabels, "Identifier")] = juce::String(identifier);
        metadata[labels.key(numLabels++, "Text")] = label;
    }
    metadata[cues.countKey] = juce::String(numCues);
    metadata[labels.countKey] = juce::String(numLabels);
}

/** Whether a metadata key begins with the list's prefix and a number. */
bool isNumbered(const juce::String& key, const char* prefix)
{
    return key.startsWith(prefix) && juce::CharacterFunctions::isDigit(key[int(strlen(prefix))]);
}

void replaceMarkers(TavoMetadata& metadata, const std::vector<Marker>& markers)
{
    // Notes and regions stay.
    std::erase_if(metadata, [](const auto& entry) {
        return isNumbered(entry.first, cues.prefix) || isNumbered(entry.first, labels.prefix);
    });
    putMarkers(metadata, markers);
}

constexpr const char* loopCountKey = "NumSampleLoops";
constexpr const char* loopPrefix = "Loop";
constexpr const char* loopFields[] = {"Identifier", "Type", "Start", "End", "Fraction", "PlayCount"};

/** The fields of a loop in a WAV file, by their names. The loops of AIFF files name cue points instead. */
using Loop = std::map<std::string, juce::String>;

std::vector<Loop> listLoops(const TavoMetadata& metadata)
{
    constexpr int mostLoops = 64; // that JUCE reads and writes
    std::vector<Loop> loops(std::clamp(numberOf(metadata, loopCountKey), 0, mostLoops));
    for (size_t i = 0; i < loops.size(); ++i)
        for (const char* field : loopFields)
            loops[i][field] = textOf(metadata, loopPrefix + juce::String(int(i)) + field);
    return loops;
}

void replaceLoops(TavoMetadata& metadata, const std::vector<Loop>& loops)
{
    std::erase_if(metadata, [](const auto& entry) { return isNumbered(entry.first, loopPrefix); });
    for (size_t i = 0; i < loops.size(); ++i)
        for (const auto& [field, value] : loops[i])
            metadata[loopPrefix + juce::String(int(i)) + juce::String(field)] = value;
    metadata[loopCountKey] = juce::String(int(loops.size()));
}

}

bool tavoAudioFile_hasCuePoints(const TavoMetadata& metadata)
{
    return countOf(metadata, cues) > 0;
}

bool tavoAudioFile_hasMarkers(const TavoMetadata& metadata)
{
    return tavoAudioFile_hasCuePoints(metadata) || !listLoops(metadata).empty();
}

void tavoAudioFile_moveMarkers(TavoMetadata& metadata, const TavoFrameMove& move)
{
    if (const std::vector<Marker> markers = listMarkers(metadata); !markers.empty()) {
        std::vector<Marker> moved;
        for (const Marker& marker : markers)
            if (const auto offset = move(marker.offset))
                moved.push_back({marker.identifier, *offset, marker.label});
        replaceMarkers(metadata, moved);
    }
    if (const std::vector<Loop> loops = listLoops(metadata); !loops.empty()) {
        std::vector<Loop> moved;
        for (Loop loop : loops) {
            const auto start = move(loop["Start"].getIntValue()), end = move(loop["End"].getIntValue());
            if (!start || !end) continue;
            loop["Start"] = juce::String(*start);
            loop["End"] = juce::String(*end);
            moved.push_back(loop);
        }
        replaceLoops(metadata, moved);
    }
}

void tavoAudioFile_addEarlierMarkers(TavoMetadata& metadata, const TavoMetadata& earlier)
{
    if (std::vector<Marker> markers = listMarkers(earlier); !markers.empty()) {
        int32_t highest = 0; // each cue point needs an identifier of its own
        for (const Marker& marker : markers) highest = std::max(highest, marker.identifier);
        for (const Marker& marker : listMarkers(metadata))
            markers.push_back({highest + marker.identifier, marker.offset, marker.label});
        replaceMarkers(metadata, markers);
    }
    if (std::vector<Loop> loops = listLoops(earlier); !loops.empty()) {
        std::ranges::copy(listLoops(metadata), std::back_inserter(loops));
        replaceLoops(metadata, loops);
    }
}

bool tavoAudioFile_readMarkers(const TavoMetadata& metadata, const TavoTrack* sound, TavoOwnedTrack* markers)
{
    const std::vector<Marker> found = listMarkers(metadata);
    if (found.empty()) return true;

    const int count = int(found.size());
    *markers = tavoFile_newTrack(
        {.capacity = tavoFile_capacityFor(count), .extraType = TavoExtraLabel, .timeTags = true});
    TavoTrack* track = markers->get();
    if (!track) return false;
    tavoTrack_appendFrames(track, count);
    for (int i = 0; i < count; ++i) {
        track->data[i] = float(found[i].identifier);
        track->timeTags[i] = tavoTrack_getSampleOffset(sound) + found[i].offset / (sound->sampleRate * 0.001);
        tavoTrack_setLabel(track, i, tavoJuce_toSymbol(found[i].label));
    }
    return true;
}

bool tavoAudioFile_writeMarkers(TavoMetadata& metadata, const TavoTrack* markers, const TavoTrack* sound)
{
    const double end = tavoTrack_getLastTime(sound) + sound->samplePeriod + TavoSpanTolerance;
    std::vector<Marker> found;
    int frame = -1;
    for (int i = 0; i < markers->size; ++i) {
        const double time = tavoTrack_getTimeTag(markers, i);
        frame = tavoTrack_getCurrentIndex(sound, time, frame);
        if (frame < 0 || time > end) continue;
        const t_symbol* label =
            markers->extraType == TavoExtraLabel ? tavoTrack_getExtraSym(markers, i) : nullptr;
        found.push_back({i + 1, frame, label ? tavoJuce_toString(label->s_name) : juce::String()});
    }
    putMarkers(metadata, found);
    return int(found.size()) == markers->size;
}

void tavoAudioFile_cutMarkers(TavoMetadata& metadata, TavoIndexRange excerpt, int soundLength)
{
    const bool hasBegin = excerpt.first > 0, hasEnd = excerpt.end() < soundLength;
    if (!hasBegin && !hasEnd) return;
    tavoAudioFile_moveMarkers(metadata, [=](int32_t frame) -> std::optional<int32_t> {
        if ((hasBegin && frame < excerpt.first) || (hasEnd && frame >= excerpt.end())) return std::nullopt;
        return frame - excerpt.first;
    });
}

juce::MemoryBlock tavoAudioFile_takeAiffMarkers(TavoMetadata& metadata)
{
    constexpr size_t maxMarkers = 65535, maxLabelLength = 254;
    std::vector<Marker> markers = listMarkers(metadata);
    metadata.erase(cues.countKey);
    if (markers.empty()) return {};
    markers.resize(std::min(markers.size(), maxMarkers));
    // A cue point with the identifier 0 isn't allowed in AIFF files.
    const bool hasZero = std::ranges::count(markers, 0, &Marker::identifier) > 0;

    juce::MemoryOutputStream content;
    content.writeShortBigEndian(short(markers.size()));
    for (const Marker& marker : markers) {
        const std::string label = marker.label.toStdString().substr(0, maxLabelLength);
        content.writeShortBigEndian(short(uint32_t(marker.identifier) + hasZero));
        content.writeIntBigEndian(marker.offset);
        content.writeByte(char(label.size() + 1));
        content.write(label.c_str(), label.size() + 1);
        content.writeRepeatedByte(0, content.getDataSize() % 2);
    }
    juce::MemoryOutputStream chunk;
    chunk.write("MARK", 4);
    chunk.writeIntBigEndian(int(content.getDataSize()));
    chunk << content.getMemoryBlock();
    return chunk.getMemoryBlock();
}

bool tavoAudioFile_isCueKey(const juce::String& key)
{
    return key.startsWith("Cue") || key.startsWith("NumCue");
}

bool tavoAudioFile_isMarkerKey(const juce::String& key)
{
    return tavoAudioFile_isCueKey(key) || isNumbered(key, loopPrefix) || key == loopCountKey;
}

void tavoAudioFile_boundCueCounts(TavoMetadata& metadata)
{
    for (const CueList& list : allLists)
        if (metadata.contains(list.countKey)) metadata[list.countKey] = juce::String(countOf(metadata, list));
}
