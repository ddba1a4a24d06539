// Writes the output of an engine. Frames are written while holding the track's gate, because the patch may
// clear the track at the same time, and two boxes may have the same output. A commit reads the track's place
// in the container and calls listeners, so a worker makes it while holding the container's read lock. That
// lock is taken before the gate, because a thread that holds it for writing may be waiting at the gate.

#include "processing/engine/output.h"

#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/time.h"

#include <max/max.h>

#include <algorithm>
#include <optional>
#include <tuple>

namespace {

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

/** The number of the next frame, also before the frames in front of it are committed. */
int64_t endOf(const TavoTrack* track)
{
    return (track->ringTail > 0 ? tavoTrack_getRingPlace(track).framesGone : 0) + track->pendingSize;
}

/** Whether frames of a result have to be written row by row. Frames that hold as many values as those of the
    track have another shape on purpose, and a single column may be meant to fill a row. */
bool needsPlacing(const TavoTrack* track, const VuroOutputShape& result)
{
    return track && track->cols > 0 && result.cols > 1 && result.cols != track->cols &&
           int64_t(result.rows) * result.cols != tavoTrack_frameSize(track);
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

void vuroOutput_setTime(TavoTrack* track, double time)
{
    if (track->offsetOrEndTime != time)
        (track->timeTags ? tavoTrack_setEndTime : tavoTrack_setSampleOffset)(track, time);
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

void VuroProcOutput::bind(TavoTrack* track, const VuroOutputShape& result, const VuroOutputShape& wanted,
                          bool isUsers)
{
    buffers = nullptr;
    keepsLayout = isUsers;
    wantedSize = int64_t(wanted.rows) * wanted.cols;
    wantedCols = wanted.cols;
    const bool fits = track && wantedSize == tavoTrack_frameSize(track);
    hasFitted = fits || (hasFitted && track == peekTrack());
    placedCols = needsPlacing(track, result) ? result.cols : 0;
    losesTimes = isUsers && track && wanted.timeTagged == 1 && !track->timeTags;
    if (!handOver.setTrack(track)) return;
    handOver.swapIn(); // no thread writes now, so the old track can be released at once
    handOver.collect();
    framesOutput = ownEnd = track ? VuroFrames(track).end() : 0;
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
    oldSoundEnd = buffer_getframecount(buffer);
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

void VuroProcOutput::clear(double begin)
{
    writePosition = 0;
    written = 0;
    TavoTrack* track = handOver.swapIn();
    if (!track) return;
    std::optional<TavoWriteGuard> guard; // for writing, since the times of the frames change
    if (shared) guard.emplace(shared->lock);
    insideGate(track, shared, [&] {
        vuroOutput_setTime(track, track->timeTags ? 0 : begin);
        tavoTrack_clear(track);
        framesOutput = ownEnd = VuroFrames(track).first;
        tavoTrack_changed(track);
    });
}

void VuroProcOutput::setEnd(double time)
{
    TavoTrack* track = handOver.swapIn();
    if (!track || !track->timeTags) return;
    insideGate(track, shared, [&] {
        const bool isLater = track->size < 1 || time > tavoTrack_getTimeTag(track, track->size - 1);
        const double end = isLater ? time : 0;
        if (track->offsetOrEndTime == end) return;
        vuroOutput_setTime(track, end);
        tavoTrack_changed(track);
    });
}

bool VuroProcOutput::hasRoomFor(int64_t frames)
{
    if (const TavoTrack* track = handOver.swapIn()) return vuroOutput_hasRoom(track, frames);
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
    oldSoundEnd = std::max(oldSoundEnd, at + frames);
    isDirty = true;
    return true;
}

void VuroProcOutput::silenceRest()
{
    const long start = writePosition, end = std::exchange(oldSoundEnd, start);
    if (!buffers || start >= end) return;
    t_buffer_obj* buffer = audioBufferArrayRef_peekBuffer(buffers, bufferIndex);
    float* samples = audioBufferArray_isPlaceholder(buffer) ? nullptr : buffer_locksamples(buffer);
    if (!samples) return;
    const long channels = buffer_getchannelcount(buffer);
    const long frames = std::min<long>(end, buffer_getframecount(buffer)) - start;
    std::fill_n(samples + start * channels, std::max(frames, 0L) * channels, 0.f);
    buffer_unlocksamples(buffer);
    isDirty = true;
}

std::pair<const float*, uint32_t> VuroProcOutput::placeRows(const TavoTrack* track, const float* values,
                                                            uint32_t size, uint32_t count)
{
    const uint32_t from = uint32_t(placedCols), to = uint32_t(track->cols);
    const uint32_t rows = std::min(size / from, uint32_t(track->rows)), placedSize = rows * to;
    placed.assign(size_t(placedSize) * count, 0);
    for (size_t i = 0; i < count; i++)
        for (size_t r = 0; r < rows; r++)
            std::copy_n(values + i * size + r * from, std::min(from, to), &placed[i * placedSize + r * to]);
    return {placed.data(), placedSize};
}

bool VuroProcOutput::write(double time, const float* values, uint32_t size, uint32_t count, double period)
{
    TavoTrack* track = handOver.swapIn();
    if (!track) return buffers && writeBuffer(values, size, count);
    const int64_t sizeAtMost = std::min<int64_t>(size, wantedSize);
    const bool losesColumns = placedCols > 0 && std::min(placedCols, wantedCols) > track->cols;
    const bool isTooLarge = losesColumns || sizeAtMost > tavoTrack_frameSize(track);
    const bool isTooSmall = hasFitted && !track->varRows && wantedSize < tavoTrack_frameSize(track);
    if (placedCols > 0) std::tie(values, size) = placeRows(track, values, size, count);
    const auto writeFrames = [&] {
        written += count; // only by this box: two boxes that share a track fill it sooner
        const bool isTooLong = written > track->capacity && !vuroOutput_hasRoom(track, count);
        isCut |= losesTimes || (keepsLayout && (isTooLong || isTooLarge || isTooSmall));
        if (track->ringTail < 1 && track->pendingSize == track->capacity) return false;
        const int64_t before = endOf(track);
        if (track->timeTags)
            for (size_t i = 0; i < count; i++) {
                const double frameTime = time + double(i) * period;
                tavoTrack_writeFrames(track, &frameTime, values + i * size, int(size), 1, false);
            }
        else
            tavoTrack_writeFrames(track, nullptr, values, int(size), int(count), false);
        ownEnd += endOf(track) - before;
        return true;
    };
    if (insideGate(track, shared, writeFrames)) commit(track, 0);
    return true;
}

bool VuroProcOutput::hasFurtherFrames() const
{
    const TavoTrack* track = peekTrack();
    if (!track) return false;
    const TavoGateGuard gate(track); // no frames are being written now
    return endOf(track) > ownEnd;
}

void VuroProcOutput::finish()
{
    isFinished = true;
    if (TavoTrack* track = handOver.swapIn()) commit(track, TavoTrackOutputSwapped);
}
