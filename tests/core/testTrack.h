// Helpers for tests: making small tracks, and reading them as vectors.
#pragma once

#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <memory>
#include <vector>

// Builds small tracks of one value a frame and reads them back as vectors. The deleter hands each
// track to tavoTrack_free, so a test owns its tracks through TestTrack. The makers write straight
// into the arrays, which fits a fresh track without a ring, while the readers use the accessors
// and so follow the order of a ring, too.
struct FreeTrack
{
    void operator()(TavoTrack* track) const { tavoTrack_free(track); }
};
using TestTrack = std::unique_ptr<TavoTrack, FreeTrack>;

/** One value a frame: its number. */
inline TestTrack makeUntimed(int frames, double rate = 1000.0, double offset = 0.0, int capacity = 0)
{
    // A capacity of 0 asks for eight frames of spare room: 3 frames give a capacity of 11.
    TestTrack track(tavoTrack_new(capacity ? capacity : frames + 8, 1, 1, 0, false, false));
    tavoTrack_setSize(track.get(), frames);
    for (int i = 0; i < frames; ++i) track->data[i] = float(i);
    tavoTrack_setSampleRate(track.get(), rate);
    tavoTrack_setSampleOffset(track.get(), offset);
    return track;
}

inline TestTrack makeTagged(const std::vector<double>& tags, int capacity = 0)
{
    const int frames = int(tags.size());
    TestTrack track(tavoTrack_new(capacity ? capacity : frames + 8, 1, 1, 0, true, false));
    tavoTrack_setSize(track.get(), frames);
    for (int i = 0; i < frames; ++i) {
        track->data[i] = float(i);
        track->timeTags[i] = tags[size_t(i)];
    }
    return track;
}

/** The first value of every frame. */
inline std::vector<float> valuesOf(const TestTrack& track)
{
    std::vector<float> values;
    // Goes by size, so frames that are written but not yet committed don't show.
    for (int i = 0; i < track->size; ++i) values.push_back(tavoTrack_frameValues(track.get(), i)[0]);
    return values;
}

inline std::vector<double> tagsOf(const TestTrack& track)
{
    std::vector<double> tags;
    for (int i = 0; i < track->size; ++i) tags.push_back(tavoTrack_getTimeTag(track.get(), i));
    return tags;
}
