// Resampling tracks. The resampler takes a track's values as one contiguous block, so a ring that has wrapped
// is first copied into order. It handles values only: row counts and labels are copied separately.

#include "core/track/resampled.h"

#include "core/support/resample.h"
#include "core/track/alignment.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

/** The resampler interpolates between four frames, so shorter tracks can't be resampled. */
constexpr int fewestFrames = 4;
/** Room for additional frames that the resampler may write because of rounding. */
constexpr int spareFrames = 2;

/** An empty track like the source, for a number of frames. */
TavoTrack* newLike(const TavoTrack* source, int frames)
{
    const int capacity = frames > source->capacity ? frames + spareFrames : source->capacity;
    TavoTrack* track =
        tavoTrack_newRing(capacity, source->ringTail, source->rows, source->cols,
                          source->extraType | source->extraPerFrame << 16, false, source->varRows != nullptr);
    if (track) tavoTrack_copySettings(track, source);
    return track;
}

/** Copies row counts and labels. They can't be interpolated, so each goes to the nearest frame in time. */
void carryOver(TavoTrack* track, const TavoTrack* source, int sourceSize, double ratio)
{
    const auto nearest = [](double frame, int size) { return std::min(int(frame + 0.5), size - 1); };
    if (track->varRows)
        for (int i = 0; i < track->size; i++) {
            track->varRows[i] = track->rows; // the resampler has filled them all
            tavoTrack_setVarRows(track, i, source->varRows[nearest(i * ratio, sourceSize)]);
        }
    if (track->extra)
        for (int i = 0; i < sourceSize; i++)
            if (*tavoTrack_frameExtra(source, i))
                tavoTrack_copyExtra(track, nearest(i / ratio, track->size), source, i, 1);
}

/** The source must not be a wrapped ring. Its size is read only once, since another thread may edit it
    meanwhile. */
TavoTrack* resample(const TavoTrack* source, double rate)
{
    const int size = tavoTrack_getShownSize(source);
    const double ratio = source->sampleRate / rate;
    const double frames = std::floor((size - 1) / ratio) + 1;
    if (size < fewestFrames || !(frames < INT_MAX - spareFrames)) return nullptr;

    TavoTrack* track = newLike(source, int(frames));
    if (!track) return nullptr;
    tavoTrack_appendFrames(track, int(frames));
    const int written = tavoResample_frames(track->data, source->data, size, int(frames),
                                            int(tavoTrack_frameSize(source)), ratio);
    if (written < 1) {
        tavoTrack_free(track);
        return nullptr;
    }
    tavoTrack_setSize(track, written);
    carryOver(track, source, size, ratio);
    tavoTrack_setSampleRate(track, rate);
    tavoTrack_setBeginTime(track, tavoTrack_getBeginTime(source));
    const t_atom yes = tavoAtom_fromLong(1);
    tavoTrack_setInfo(track, gensym("resampled"), &yes);
    tavoTrack_commit(track);
    tavoTrack_retain(track);
    return track;
}

}

bool tavoTrack_canResample(const TavoTrack* track, double rate)
{
    return track->data && !track->timeTags && tavoTrack_getShownSize(track) >= fewestFrames &&
           track->sampleRate != rate;
}

TavoTrack* tavoTrack_newResampled(const TavoTrack* track, double rate)
{
    if (!track || !(rate > 0) || !std::isfinite(rate) || !tavoTrack_canResample(track, rate)) return nullptr;
    if (tavoTrack_getRingHead(track) < 1) return resample(track, rate);
    TavoTrack* straight = tavoTrack_clone(track); // another thread may be recording into the ring
    if (!straight) return nullptr;
    const TavoTrackHold hold(straight);
    return resample(straight, rate);
}
