// A fingerprint is a 64-bit hash. Each step of the hash function is reversible, so a single changed sample
// always changes the result. Fingerprints are kept until the process ends, as symbols are; there is one for
// each sound that was read.

#include "formats/audio/originals.h"

#include "core/track/gate.h"
#include "core/track/info.h"
#include "maxhelpers/newFile.h"

#include <bit>
#include <cstring>
#include <mutex>
#include <set>

namespace {

uint64_t mix(uint64_t hash, uint64_t word)
{
    return std::rotl((hash ^ word) * 0x9E3779B185EBCA87, 31);
}

/** Hashes the values in four independent lanes, which makes it as fast as reading memory. */
uint64_t hashValues(const float* values, int64_t count)
{
    uint64_t lanes[4] = {1, 2, 3, 4};
    constexpr int64_t step = 8; // two values a lane
    for (; count >= step; values += step, count -= step) {
        uint64_t words[4];
        std::memcpy(words, values, sizeof words);
        lanes[0] = mix(lanes[0], words[0]);
        lanes[1] = mix(lanes[1], words[1]);
        lanes[2] = mix(lanes[2], words[2]);
        lanes[3] = mix(lanes[3], words[3]);
    }
    uint64_t hash = 0;
    for (const uint64_t lane : lanes) hash = mix(hash, lane);
    for (int i = 0; i < count; ++i) hash = mix(hash, std::bit_cast<uint32_t>(values[i]));
    return hash;
}

uint64_t hashFile(const TavoTrack* track)
{
    const std::string path = tavoAudioFile_pathOf(track);
    return mix(std::hash<std::string>()(path), tavoFile_getVersion(path.c_str()));
}

/** The fingerprint of the track's frames together with the hash of its file. */
uint64_t fingerprint(const TavoTrack* track, uint64_t file)
{
    const int size = tavoTrack_getShownSize(track);
    uint64_t hash = file;
    for (const int count : {size, track->rows, track->cols}) hash = mix(hash, count);
    hash = mix(hash, std::bit_cast<uint64_t>(track->sampleRate));
    return mix(hash, hashValues(track->data, size * tavoTrack_frameSize(track)));
}

/** Whether the track has anything that can't come from a sound file, such as time tags or labels. */
bool hasMoreThanSamples(const TavoTrack* track)
{
    return track->timeTags || track->varRows || track->extra || track->ringTail > 0;
}

std::mutex mutex;
std::set<uint64_t> fingerprints;

void note(const TavoTrack* track, uint64_t file)
{
    const uint64_t own = fingerprint(track, file);
    std::lock_guard lock(mutex);
    fingerprints.insert(own);
}

bool isNoted(const TavoTrack* track, uint64_t file)
{
    if (hasMoreThanSamples(track) || tavoAudioFile_pathOf(track).empty()) return false;
    const uint64_t own = fingerprint(track, file);
    std::lock_guard lock(mutex);
    return fingerprints.contains(own);
}

}

void tavoAudioFile_noteOriginal(const TavoTrack* track)
{
    note(track, hashFile(track));
}

void tavoAudioFile_noteCopy(const TavoTrack* copy, const TavoTrack* original)
{
    const uint64_t file = hashFile(original); // once: it may be written over meanwhile
    if (isNoted(original, file)) note(copy, file);
}

bool tavoAudioFile_isOriginal(const TavoTrack* track)
{
    return isNoted(track, hashFile(track));
}

bool tavoAudioFile_isRearranged(const TavoTrack* track)
{
    return track->detachedFromFile && !tavoAudioFile_isOriginal(track);
}

std::string tavoAudioFile_pathOf(const TavoTrack* track)
{
    t_symbol *folder = nullptr, *name = nullptr;
    tavoTrack_getInfoSym(track, gensym("FilePath"), &folder);
    tavoTrack_getInfoSym(track, gensym("FileName"), &name);
    return folder && name ? std::string(folder->s_name) + name->s_name : "";
}
