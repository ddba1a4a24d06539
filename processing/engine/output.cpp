// Writes the output of an engine. Frames are written while holding the track's gate, because the patch may
// clear the track at the same time, and two boxes may have the same output. A commit reads the track's place
// in the container and calls listeners, so a worker makes it while holding the container's read lock. That
// lock is taken before the gate, because a thread that holds it for writing may be waiting at the gate.

#include "processing/engine/output.h"

#include "container/data/predefined.h"
#include "core/container/tracks.h"
#include "core/support/atomValues.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/layout.h"
#include "core/track/time.h"

#include <max/max.h>

#include <algorithm>
#include <optional>

namespace {

/** The tail of an output ring. A ring at an audio rate gets room for a signal vector, since it is written in
    vectors. */
int ringTailOf(const VuroOutputShape& shape)
{
    constexpr double lowestAudioRate = 8000;
    const bool isAudioRing = shape.ring == 1 && shape.ringTail == 1 && shape.rate >= lowestAudioRate;
    return isAudioRing ? std::max(int(sys_getblksize()), 1) : shape.ringTail;
}

bool hasColNames(const TavoContainer* container, int index, const std::vector<t_symbol*>& names)
{
    t_symbol** present = tavoContainer_getTrackMxColNames(container, index);
    const int count = tavoContainer_getTrackNumMxColNames(container, index);
    return names.empty() || std::equal(names.begin(), names.end(), present, present + count);
}

void describe(TavoTrack* track, const VuroOutputShape& shape)
{
    if (track->sampleRate != shape.rate) tavoTrack_setSampleRate(track, shape.rate);
    const double time = track->timeTags ? shape.endTime : shape.offset;
    if (track->offsetOrEndTime != time)
        (track->timeTags ? tavoTrack_setEndTime : tavoTrack_setSampleOffset)(track, time);
    {
        TavoWriteGuard guard(track->infoLock);
        for (size_t i = 0; i + 1 < shape.info.size(); i += 2)
            tavoHash_put(&track->info, shape.info[i], shape.info[i + 1]);
    }
    tavoTrack_changed(track);
}

bool send(t_object* to, const char* message, std::vector<t_atom> atoms)
{
    return object_method_typed(to, gensym(message), std::ssize(atoms), atoms.data(), nullptr) == MAX_ERR_NONE;
}

/** Calls `write` while holding the track's gate. A worker has to hold the gate alone, as a recorder does, and
    waits for it. Any other thread may hold the gate already, if this is called by a listener. */
template <typename Write>
auto insideGate(TavoTrack* track, bool onWorker, Write write)
{
    if (!onWorker) {
        const TavoGateGuard gate(track);
        return write();
    }
    for (;; std::this_thread::yield())
        if (const TavoRecorderTurn turn(track); turn) return write();
}

long channelsOf(const VuroOutputShape& shape)
{
    return std::max(long(shape.rows) * shape.cols, 1L);
}

}

bool vuroOutput_hasRoom(const TavoTrack* track, int64_t moreFrames)
{
    return track->ringTail > 0 || track->pendingSize + moreFrames <= track->capacity;
}

/** The present index of the output track that the box has made, or -1. */
int VuroOwnedTrack::findIn(const TavoContainer* container)
{
    while (!tracks.empty() && tracks.begin()->first->owner != container) tracks.erase(tracks.begin());
    return tracks.empty() ? -1 : tracks.begin()->first->trackIndex;
}

bool VuroOwnedTrack::removeFrom(TavoContainer* container, t_symbol* name)
{
    const int index = findIn(container);
    if (index < 0 || index != tavoContainer_getTrackIndex(container, name)) return false;
    std::vector<TavoTrack*> own;
    for (int b = 0; b < container->numBuffers; b++) {
        TavoTrack* track = tavoContainer_getTrack(container, b, index);
        if (track->size < 1 || owns(track)) own.push_back(track);
    }
    if (std::ssize(own) == container->numBuffers) return tavoContainer_removeTrack(container, index) >= 0;
    for (TavoTrack* track : own) {
        tavoTrack_clear(track);
        tavoTrack_changed(track);
    }
    return true;
}

TavoTrack* VuroOwnedTrack::make(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames,
                                int ringTail)
{
    if (maxTavo_getPredefStatus(data, -1, shape.name) != 0) return nullptr;
    const TavoTrackRef track(tavoTrack_newRing(frames, ringTail, shape.rows, shape.cols, shape.extraType,
                                               shape.timeTagged, shape.varRows));
    if (!track || tavoContainer_addTrack(&data->container, buffer, track.get(), shape.name) < 0)
        return nullptr;
    tracks.clear();
    tracks.emplace(track.get(), Output{track, true});
    changed = track->trackIndex;
    return track.get();
}

TavoTrack* VuroOwnedTrack::setupOutputTrack(MaxTavo* data, int buffer, const VuroOutputShape& shape,
                                            int frames, VuroShaping shaping, bool* isShaped)
{
    TavoContainer* container = &data->container;
    if (buffer >= container->numBuffers) return nullptr;
    const int index = tavoContainer_getTrackIndex(container, shape.name);
    TavoTrack* track = index < 0 ? make(data, buffer, shape, frames, ringTailOf(shape))
                                 : tavoContainer_getTrack(container, buffer, index);
    *isShaped = shaping == VuroShaping::Always || !track || track->size < 1;
    if (!*isShaped) return track;
    // When the box made the track, the container added empty tracks with this index to the other buffers.
    // They may be reshaped too.
    if (track && index >= 0 && index == findIn(container) && (track->size < 1 || owns(track))) {
        const TavoTrackRef before(track);
        const bool isOwn = shaping == VuroShaping::Always || owns(track);
        // Only the track of this buffer is changed. The inputs of other buffers may differ, and their engines
        // would undo each other's changes without end.
        track = tavoContainer_setTrackLayout(container, buffer, index,
                                             {.capacity = std::max(frames, track->capacity),
                                              .rows = shape.rows,
                                              .cols = shape.cols,
                                              .extraType = shape.extraType,
                                              .timeTags = shape.timeTagged != 0,
                                              .varRows = shape.varRows != 0,
                                              .ringTail = ringTailOf(shape)});
        if (track != before.get()) {
            tracks.erase(before.get());
            changed = index;
        }
        if (track) tracks.insert_or_assign(track, Output{TavoTrackRef(track), isOwn});
        *isShaped = isOwn;
    }
    if (!track) return nullptr;
    describe(track, shape);
    if (hasColNames(container, track->trackIndex, shape.colNames)) return track;
    if (shaping == VuroShaping::IfEmpty &&
        tavoContainer_holdsOtherFrames(container, track->trackIndex, {})) { // they share the column names
        *isShaped = false;
        return track;
    }
    tavoContainer_setTrackMxColNames(container, track->trackIndex, shape.colNames.data(),
                                     int(shape.colNames.size()));
    changed = track->trackIndex;
    return track;
}

t_buffer_obj* vuroOutput_findBuffer(AudioBufferArrayRef* family, int index, const VuroOutputShape& shape)
{
    if (t_buffer_obj* buffer = audioBufferArrayRef_getWritableBuffer(family, index)) return buffer;
    if (!audioBufferArrayRef_isPolyBuffer(family)) return nullptr;
    for (int members = audioBufferArrayRef_countMembers(family); members <= index; members++) {
        const bool appended =
            send(family->name->s_thing, "appendempty",
                 {tavoAtom_fromLong(std::max(shape.maxSize, 1)), tavoAtom_fromLong(channelsOf(shape))});
        if (!appended || !audioBufferArrayRef_getWritableBuffer(family, members)) return nullptr;
    }
    return audioBufferArrayRef_getWritableBuffer(family, index);
}

void VuroProcOutput::bind(TavoTrack* track, const VuroOutputShape* wanted)
{
    buffers = nullptr;
    keepsLayout = wanted;
    losesTimes = wanted && track && wanted->timeTagged == 1 && !track->timeTags;
    if (!slot.setTrack(track)) return;
    slot.swapIn(); // no thread writes now, so the old track can be released at once
    slot.collect();
    framesOutput = track ? VuroFrames(track).end() : 0;
}

void VuroProcOutput::bind(const AudioBufferArrayRef* family, int index)
{
    bind(nullptr);
    buffers = family;
    bufferIndex = index;
    boundBuffer = audioBufferArrayRef_peekBuffer(family, index);
}

bool VuroProcOutput::prepare(const VuroOutputShape& shape, int frames)
{
    isFinished = false;
    t_buffer_obj* buffer = buffers ? audioBufferArrayRef_peekBuffer(buffers, bufferIndex) : nullptr;
    if (audioBufferArray_isPlaceholder(buffer)) return false;
    const long present = buffer_getframecount(buffer);
    const bool resizes = frames > present || buffer_getchannelcount(buffer) != channelsOf(shape);
    if (resizes)
        send(buffer, "sizeinsamps",
             {tavoAtom_fromLong(std::max<long>(frames, present)), tavoAtom_fromLong(channelsOf(shape))});
    if (buffer_getsamplerate(buffer) != shape.rate) send(buffer, "sr", {tavoAtom_fromFloat(shape.rate)});
    return resizes;
}

void VuroProcOutput::settle()
{
    const bool finished = isFinished.exchange(false), dirty = isDirty.exchange(false);
    t_buffer_obj* buffer = buffers ? audioBufferArrayRef_peekBuffer(buffers, bufferIndex) : nullptr;
    if (audioBufferArray_isPlaceholder(buffer)) return;
    if (finished)
        send(buffer, "crop",
             {tavoAtom_fromFloat(0),
              tavoAtom_fromFloat(double(writePosition) / buffer_getmillisamplerate(buffer))});
    if (finished || dirty) buffer_setdirty(buffer);
}

void VuroProcOutput::commit(TavoTrack* track, uint32_t flags)
{
    std::optional<TavoReadGuard> guard;
    if (shared) guard.emplace(shared->lock);
    insideGate(track, shared, [&] { tavoTrack_changedWithFlags(track, flags); });
}

void VuroProcOutput::clear()
{
    writePosition = 0;
    written = 0;
    TavoTrack* track = slot.swapIn();
    if (!track) return;
    std::optional<TavoReadGuard> guard;
    if (shared) guard.emplace(shared->lock);
    insideGate(track, shared, [&] {
        tavoTrack_clear(track);
        framesOutput = VuroFrames(track).first;
        tavoTrack_changed(track);
    });
}

bool VuroProcOutput::hasRoomFor(int64_t frames)
{
    if (const TavoTrack* track = slot.swapIn()) return vuroOutput_hasRoom(track, frames);
    t_buffer_obj* buffer = buffers ? audioBufferArrayRef_peekBuffer(buffers, bufferIndex) : nullptr;
    return !audioBufferArray_isPlaceholder(buffer) && writePosition + frames <= buffer_getframecount(buffer);
}

bool VuroProcOutput::writeBuffer(const float* values, uint32_t size, uint32_t count)
{
    t_buffer_obj* buffer = audioBufferArrayRef_peekBuffer(buffers, bufferIndex);
    float* samples = audioBufferArray_isPlaceholder(buffer) ? nullptr : buffer_locksamples(buffer);
    if (!samples) return false;
    const long channels = buffer_getchannelcount(buffer), at = writePosition;
    const long frames = std::clamp<long>(buffer_getframecount(buffer) - at, 0, count);
    for (long i = 0; i < frames; i++)
        std::copy_n(values + i * size, std::min<long>(size, channels), samples + (at + i) * channels);
    buffer_unlocksamples(buffer);
    writePosition = at + frames;
    isDirty = true;
    return true;
}

bool VuroProcOutput::write(double time, const float* values, uint32_t size, uint32_t count)
{
    TavoTrack* track = slot.swapIn();
    if (!track) return buffers && writeBuffer(values, size, count);
    const auto writeFrames = [&] {
        written += count; // only by this box: two boxes that share a track fill it sooner
        const bool isTooLong = written > track->capacity && !vuroOutput_hasRoom(track, count);
        isCut |= losesTimes || (keepsLayout && (isTooLong || size > tavoTrack_frameSize(track)));
        if (track->ringTail < 1 && track->pendingSize == track->capacity) return false;
        if (track->timeTags)
            for (size_t i = 0; i < count; i++)
                tavoTrack_writeFrames(track, &time, values + i * size, int(size), 1, false);
        else
            tavoTrack_writeFrames(track, nullptr, values, int(size), int(count), false);
        return true;
    };
    if (insideGate(track, shared, writeFrames)) commit(track, 0);
    return true;
}

void VuroProcOutput::finish()
{
    isFinished = true;
    if (TavoTrack* track = slot.swapIn()) commit(track, TavoTrackOutputSwapped);
}
