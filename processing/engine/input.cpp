// Reads the input of an engine. A buffer~ is looked up again for each use, because the user may free it at
// any time.

#include "processing/engine/input.h"

#include "core/track/gate.h"
#include "core/track/time.h"

#include <algorithm>
#include <climits>

namespace {

VuroInputFormat formatOf(t_buffer_obj* buffer)
{
    VuroInputFormat format;
    if (!buffer) return format;
    format.source = buffer;
    format.rate = buffer_getsamplerate(buffer);
    format.width = int(buffer_getchannelcount(buffer));
    format.height = 1;
    format.capacity = int(std::min<t_atom_long>(buffer_getframecount(buffer), INT_MAX));
    return format;
}

}

VuroInputFormat vuroInput_look(MaxTavo* data, int buffer, int trackIndex)
{
    if (trackIndex == VuroAudioInput) {
        const uint32_t version = audioBufferArrayRef_getVersion(&data->audioBuffers, buffer);
        VuroInputFormat format = formatOf(audioBufferArrayRef_peekBuffer(&data->audioBuffers, buffer));
        format.version = version;
        return format;
    }
    const TavoContainer* container = &data->container;
    const TavoTrack* track =
        buffer < container->numBuffers ? tavoContainer_getTrack(container, buffer, trackIndex) : nullptr;
    if (!track) return {};
    t_symbol** names = tavoContainer_getTrackMxColNames(container, trackIndex);
    const int numNames = tavoContainer_getTrackNumMxColNames(container, trackIndex);
    return {.source = track,
            .hasTimeTags = track->timeTags != nullptr,
            .hasVarRows = track->varRows != nullptr,
            .rate = track->sampleRate,
            .offset = tavoTrack_getSampleOffset(track),
            .width = track->cols,
            .height = track->rows,
            .capacity = track->capacity,
            .ringTail = track->ringTail,
            .labels = {names, names + numNames}};
}

VuroFrames::VuroFrames(TavoTrack* of)
    : size(tavoTrack_getShownSize(of)), track(of), data(of->data), frameSize(tavoTrack_frameSize(of)),
      storageFrames(std::max<int64_t>(tavoTrack_storageFrames(of), 1))
{
    if (track->ringTail < 1) return;
    const TavoRingPlace place = tavoTrack_getRingPlace(track);
    first = place.framesGone;
    head = place.head;
}

VuroFrames::VuroFrames(t_buffer_obj* buffer, int channels)
    : data(buffer ? buffer_locksamples(buffer) : nullptr), frameSize(channels)
{
    if (!data) return;
    lockedBuffer = buffer;
    if (buffer_getchannelcount(buffer) == channels) size = formatOf(buffer).capacity;
    storageFrames = std::max(size, 1);
}

VuroFrames::~VuroFrames()
{
    if (lockedBuffer) buffer_unlocksamples(lockedBuffer);
}

int VuroFrames::runFrom(int64_t frame) const
{
    return int(std::clamp<int64_t>(end() - frame, 0, storageFrames - storageIndex(frame)));
}

float* VuroFrames::values(int64_t frame) const
{
    return data ? data + storageIndex(frame) * frameSize : nullptr;
}

double* VuroFrames::timeTags(int64_t frame) const
{
    return track && track->timeTags ? track->timeTags + storageIndex(frame) : nullptr;
}

int32_t* VuroFrames::varRows(int64_t frame) const
{
    return track && track->varRows ? track->varRows + storageIndex(frame) : nullptr;
}

VuroFrameData VuroFrameCopy::take(const VuroFrames& frames, int64_t first, int count, size_t frameSize)
{
    const int64_t end = first + count;
    const auto copy = [&](auto& all, auto itemsOf, size_t perFrame) {
        all.clear();
        for (int64_t at = first, run; at < end; at += run) {
            run = std::min<int64_t>(frames.runFrom(at), end - at);
            if (const auto* items = (frames.*itemsOf)(at))
                all.insert(all.end(), items, items + size_t(run) * perFrame);
        }
        return all.empty() ? nullptr : all.data();
    };
    return {copy(values, &VuroFrames::values, frameSize), copy(timeTags, &VuroFrames::timeTags, 1),
            copy(varRows, &VuroFrames::varRows, 1)};
}

void VuroProcInput::bindInput(MaxTavo* container, int bufferIndex, int trackIndex)
{
    bound = vuroInput_look(container, bufferIndex, trackIndex);
    const bool isTrack = trackIndex != VuroAudioInput && bound.source;
    handOver.setTrack(isTrack ? tavoContainer_getTrack(&container->container, bufferIndex, trackIndex)
                              : nullptr);
    handOver.swapIn(); // no thread reads now, so the old track can be released at once
    handOver.collect();
    audio = &container->audioBuffers;
    buffer = bufferIndex;
}

VuroFrames VuroProcInput::frames()
{
    if (TavoTrack* track = handOver.swapIn()) return VuroFrames(track);
    return {bound.source ? audioBufferArrayRef_peekBuffer(audio, buffer) : nullptr, bound.width};
}

double VuroProcInput::timeOf(int64_t frame) const
{
    TavoTrack* track = handOver.peek();
    if (!track || bound.hasTimeTags) return 0;
    const TavoGateGuard gate(track); // so that no recorder moves the ring between the two readings
    return tavoTrack_getBeginTime(track) + double(frame - VuroFrames(track).first) * bound.period();
}

double VuroProcInput::getDuration()
{
    const VuroFrames now = frames();
    const TavoTrack* track = handOver.peek();
    if (!track) return now.size * bound.period();
    if (!bound.hasTimeTags) return timeOf(now.end() - 1);
    return now.size > 0 ? std::max(track->offsetOrEndTime, *now.timeTags(now.end() - 1))
                        : track->offsetOrEndTime;
}
