// Resampling tracks of a container.

#include "container/messages/resampling.h"

#include "core/container/tracks.h"
#include "core/support/atomValues.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/resampled.h"
#include "core/track/time.h"

#include <max/audio.h>

#include <algorithm>
#include <cmath>

TavoTrack* maxTavo_getResampledTrack(MaxTavo* data, int buffer, int trackIndex, double rate, bool lock)
{
    TavoContainer* container = &data->container;
    if (lock) tavoContainer_lockRead(container);
    TavoTrack* track = tavoTrack_newResampled(tavoContainer_getTrack(container, buffer, trackIndex), rate);
    if (lock) tavoContainer_unlock(container);
    return track;
}

double maxTavo_readRate(std::span<const t_atom> atoms)
{
    if (atoms.empty()) return sys_getsr();
    const double rate = atoms.size() == 1 && tavoAtom_isNumber(atoms[0]) ? tavoAtom_getNumber(atoms[0]) : 0;
    return std::isfinite(rate) ? std::max(rate, 0.0) : 0;
}

namespace {

/** The info entry "resampled" lets a track follow the rate of the audio engine. Removes it from a track that
    was given another rate than the engine's, so that the track keeps that rate. */
void stopFollowingEngine(TavoTrack* track)
{
    if (float(track->sampleRate) != float(sys_getsr()))
        tavoTrack_setInfo(track, gensym("resampled"), nullptr);
}

}

int maxTavo_resampleInPlace(MaxTavo* data, int buffer, int trackIndex, double rate)
{
    TavoContainer* container = &data->container;
    TavoWriteGuard guard(container->lock);
    TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track || !(rate > 0) || !std::isfinite(rate) || track->sampleRate == rate) return 0;
    if (!track->timeTags && tavoTrack_getShownSize(track) < 1) { // only its future frames get the rate
        tavoTrack_setSampleRate(track, rate);
        stopFollowingEngine(track);
        tavoTrack_commit(track);
        return 1;
    }
    if (!tavoTrack_canResample(track, rate)) return 0;
    TavoTrack* resampled = maxTavo_getResampledTrack(data, buffer, trackIndex, rate, false);
    if (!resampled) return -2;
    stopFollowingEngine(resampled);
    tavoContainer_replaceTrack(container, buffer, trackIndex, resampled, TavoReplaceAlways);
    tavoTrack_release(resampled);
    return 1;
}
