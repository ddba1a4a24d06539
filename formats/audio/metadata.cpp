// Keeps cue points and loops at their places in a sound whose track was changed.
//
// When frames were removed, nobody knows where, so cue points and loops are left out, even if as many frames were
// added since. When the track has another size than the one that was noted, it may have been resampled: then its size
// has changed by the same factor as its sample rate. Otherwise frames were added, and cue points and loops are left
// out, too.

#include "formats/audio/metadata.h"

#include "core/track/info.h"
#include "formats/audio/markers.h"
#include "formats/audio/originals.h"
#include "formats/juceText.h"
#include "formats/target.h"
#include "formats/valueText.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

constexpr std::string_view prefix = "meta_";

juce::String textOf(const t_atom& value)
{
    if (value.a_type == A_LONG) return tavoValue_toText(int64_t(value.a_w.w_long));
    if (value.a_type == A_FLOAT) return tavoValue_toText(value.a_w.w_float);
    return tavoJuce_toString(atom_getsym(&value)->s_name);
}

/** The factor from the frames that the cue points count to those of the track; 0 when there is none, since
    frames were added or removed. */
double getFrameRatio(const TavoTrack* track)
{
    int32_t frames = 0;
    double rate = track->sampleRate;
    if (!tavoTrack_getInfoLong(track, gensym("CueFrames"), &frames)) return 1.0;
    tavoTrack_getInfoFloat(track, gensym("CueRate"), &rate);
    if (frames < 0 || tavoAudioFile_isRearranged(track)) return 0.0;
    if (frames == track->size) return 1.0;
    const double ratio = track->sampleRate / rate;
    const bool isResampled =
        ratio != 1.0 && std::abs(frames * ratio - track->size) <= std::max(ratio, 1.0) + 1;
    return isResampled ? ratio : 0.0;
}

/** Removes the cue points and loops from the info list. */
void removeMarkers(TavoTrack* track)
{
    std::vector<t_symbol*> keys;
    {
        TavoReadGuard guard(track->infoLock);
        for (const TavoHashEntry& entry : track->info) keys.push_back(atom_getsym(&entry.key));
    }
    for (t_symbol* key : keys) {
        const std::string_view text = key->s_name;
        if (text.starts_with(prefix) &&
            tavoAudioFile_isMarkerKey(tavoJuce_toString(text.substr(prefix.size()))))
            tavoTrack_setInfo(track, key, nullptr);
    }
}

}

TavoTrackMetadata tavoAudioFile_getMetadata(const TavoTrack* track)
{
    TavoTrackMetadata metadata;
    {
        TavoReadGuard guard(track->infoLock);
        for (const TavoHashEntry& entry : track->info)
            if (const std::string_view key = atom_getsym(&entry.key)->s_name; key.starts_with(prefix))
                metadata.entries[tavoJuce_toString(key.substr(prefix.size()))] = textOf(entry.value);
    }
    const double ratio = getFrameRatio(track);
    if (ratio == 1.0) return metadata;
    // With a ratio of 0, nobody knows where the markers belong now.
    if (ratio == 0.0 && tavoAudioFile_hasMarkers(metadata.entries)) metadata.missing = TavoFileNoMarkers;
    tavoAudioFile_moveMarkers(metadata.entries, [=](int32_t frame) -> std::optional<int32_t> {
        if (ratio == 0.0) return std::nullopt;
        return int32_t(std::lround(frame * ratio));
    });
    return metadata;
}

void tavoAudioFile_setMetadata(TavoTrack* track, const TavoMetadata& metadata)
{
    removeMarkers(track);
    std::vector<juce::String> keys;
    for (const auto& [key, value] : metadata) keys.push_back(key);
    std::sort(keys.begin(), keys.end());
    for (const juce::String& key : keys)
        tavoFile_setInfo(track, ("meta_" + key).toRawUTF8(),
                         tavoAtom_fromSym(tavoJuce_toSymbol(metadata.at(key))));
    track->detachedFromFile = false; // the cue points are right for the frames that it has now
    if (!tavoAudioFile_hasMarkers(metadata)) return;
    tavoFile_setInfo(track, "CueFrames", tavoAtom_fromLong(track->pendingSize));
    tavoFile_setInfo(track, "CueRate", tavoAtom_fromFloat(track->sampleRate));
}
