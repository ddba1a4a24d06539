// Editing buffer~ objects. A buffer~ loses its samples when its size changes, and its size can't change while
// they are locked. So every edit takes these steps: the samples that stay are copied, the buffer~ gets its
// new size, and all samples are written back (`splice`).

#include "container/clipboard/audioBuffer.h"

#include "container/clipboard/store.h"
#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>
#include <memory>

namespace {

// Counts frames, not single samples: an index into locked samples is a frame number times the
// channel count.
struct FrameRange
{
    int64_t first = 0, count = 0;
};

/** Locks the samples of a buffer~ as long as it lives. `values` is NULL when the buffer~ is empty. */
struct Samples
{
    // Without a lock `frames` and `channels` are 0, so loops and ranges over an empty or NULL
    // buffer~ do nothing.
    explicit Samples(t_buffer_obj* of) : buffer(of), values(of ? buffer_locksamples(of) : nullptr) {}
    ~Samples()
    {
        if (values) buffer_unlocksamples(buffer);
    }
    // A copy would unlock the same buffer~ a second time.
    Samples(const Samples&) = delete;
    Samples& operator=(const Samples&) = delete;

    // The count is the difference of two rounded positions, so adjoining ranges neither overlap
    // nor leave a gap. At 44100 Hz, 10 ms for 5 ms gives frames 441 to 660 (220 frames), and the
    // next 5 ms start at 661 (221 frames).
    FrameRange range(double time, double duration) const
    {
        // A time that was calculated from a number of frames must give the same number again.
        const auto frameAt = [this](double ms) {
            const double frame = std::floor(ms * 0.001 * rate + 1e-6);
            // Limiting to `frames` before the cast keeps huge or infinite times within int64_t.
            // Negative times become frame 0.
            return frame > 0 ? int64_t(std::min(frame, double(frames))) : 0;
        };
        const int64_t first = frameAt(time);
        return {first, std::max<int64_t>(frameAt(time + duration) - first, 0)};
    }

    t_buffer_obj* buffer;
    float* values;
    // Members are initialized in the order of their declaration, so this has to stay below
    // `values`: the counts are read once the lock is held.
    int64_t frames = values ? buffer_getframecount(buffer) : 0;
    int64_t channels = values ? buffer_getchannelcount(buffer) : 0;
    double rate = buffer ? buffer_getsamplerate(buffer) : 0;
};

// The answer comes from reading the size back, because the message itself reports nothing here. No
// `Samples` of this buffer~ may be alive during the call.
bool resize(t_buffer_obj* buffer, int64_t frames, int64_t channels)
{
    t_atom size[] = {tavoAtom_fromLong(frames), tavoAtom_fromLong(channels)};
    object_method_typed(buffer, gensym("sizeinsamps"), 2, size, nullptr);
    return buffer_getframecount(buffer) == frames && buffer_getchannelcount(buffer) == channels;
}

/** Changes the length of a range to `count` frames and keeps the samples around it. False when the buffer~
    can't be resized. */
bool splice(t_buffer_obj* buffer, FrameRange range, int64_t count, int64_t channels)
{
    // Holds the samples in front of the range, directly followed by those behind it. `before` and
    // `behind` count samples, not frames.
    std::unique_ptr<float[]> kept;
    const int64_t before = range.first * channels;
    int64_t behind = 0;
    // The lock ends with this block, before the resize. If the channel count differs, nothing is
    // kept, and the range must then start at frame 0, as `before` would otherwise count samples
    // that were never copied.
    if (const Samples old(buffer); old.channels == channels) {
        // With an unchanged length everything is already in place, and the caller just overwrites
        // the range.
        if (count == range.count) return true;
        behind = (old.frames - range.first - range.count) * channels;
        kept.reset(new (std::nothrow) float[before + behind]);
        if (!kept) return false;
        std::copy_n(old.values, before, kept.get());
        std::copy_n(old.values + before + range.count * channels, behind, kept.get() + before);
    }
    // Example with 2 channels and 10 frames, where 3 frames from frame 2 on become 4: `before` is
    // 4, `behind` is 10, the new length is 14 / 2 + 4 = 11 frames, and the rest is written back
    // from sample 4 + 8 = 12 on.
    if (!resize(buffer, (before + behind) / channels + count, channels)) return false;
    // Locking a buffer~ that was just emptied could give NULL, which would look like a failure
    // below.
    if (before + behind == 0) return true;
    const Samples now(buffer);
    if (!now.values) return false;
    std::copy_n(kept.get(), before, now.values);
    std::copy_n(kept.get() + before, behind, now.values + before + count * channels);
    return true;
}

// Fills the gap that `splice` leaves. The lock was released in between, so length and channels are
// checked again under the new one.
bool writeFrames(t_buffer_obj* buffer, int64_t first, const TavoTrack* track, int count)
{
    const Samples samples(buffer);
    if (samples.frames < first + count || samples.channels != tavoTrack_frameSize(track)) return false;
    for (int i = 0; i < count; i++)
        std::copy_n(tavoTrack_frameValues(track, i), samples.channels,
                    samples.values + (first + i) * samples.channels);
    return true;
}

/** Gives a buffer~ that holds only pasted samples their sample rate. */
void takeRate(const TavoContext& context, t_buffer_obj* buffer, const TavoTrack* track, bool holdsNothingElse)
{
    // Compared as float, so that rates which differ only in double precision cause neither a
    // message nor a warning.
    if (float(buffer_getsamplerate(buffer)) == float(track->sampleRate)) return;
    t_atom rate = tavoAtom_fromFloat(track->sampleRate);
    if (holdsNothingElse)
        object_method_typed(buffer, gensym("sr"), 1, &rate, nullptr);
    else
        tavoContext_warn(context, "pasted frames are not resampled to the rate of the buffer~");
}

/** Copies a range into a new track. NULL when there are no samples or no memory. */
TavoTrack* copyRange(t_buffer_obj* buffer, double time, double duration)
{
    const Samples samples(buffer);
    const auto [first, count] = samples.range(time, duration);
    // Tracks count their frames in int. A range of 0 frames passes; the caller decides what an
    // empty copy means.
    if (!samples.values || count >= INT_MAX) return nullptr;
    TavoTrack* track = tavoTrack_new(int(count), 1, int(samples.channels), TavoExtraNone, false, false);
    if (!track) return nullptr;
    // One block is enough, since a row of the track holds one sample per channel, in the order of
    // the buffer~.
    std::copy_n(samples.values + first * samples.channels, count * samples.channels, track->data);
    tavoTrack_setSize(track, int(count));
    tavoTrack_setSampleRate(track, samples.rate);
    tavoTrack_commit(track);
    return track;
}

}

double tavoAudioBuffer_getDuration(t_buffer_obj* buffer)
{
    const Samples samples(buffer);
    return samples.values && samples.rate > 0 ? double(samples.frames) * 1000 / samples.rate : 0;
}

bool tavoAudioBuffer_hasSound(t_buffer_obj* buffer)
{
    const Samples samples(buffer);
    return std::any_of(samples.values, samples.values + samples.frames * samples.channels,
                       [](float value) { return value != 0; });
}

void tavoAudioBuffer_deleteRange(t_buffer_obj* buffer, double time, double duration)
{
    if (audioBufferArray_isPlaceholder(buffer)) return;
    // The temporary `Samples` is gone at the end of this statement, so `splice` can resize.
    const FrameRange range = Samples(buffer).range(time, duration);
    if (range.count > 0) splice(buffer, range, 0, buffer_getchannelcount(buffer));
    buffer_setdirty(buffer);
}

void tavoAudioBuffer_warnThatItStays(const TavoContext& context, int buffer, double time)
{
    t_buffer_obj* sound = audioBufferArrayRef_getBuffer(&context.data->audioBuffers, buffer);
    // The length is compared first, which spares scanning the samples of a buffer~ that ends
    // before `time`.
    if (tavoAudioBuffer_getDuration(sound) > time && tavoAudioBuffer_hasSound(sound))
        tavoContext_warn(context, "the sound in the buffer~ of buffer %d doesn't go along with the tracks",
                         buffer + 1);
}

void tavoAudioBuffer_clear(t_buffer_obj* buffer)
{
    if (!audioBufferArray_isPlaceholder(buffer)) resize(buffer, 0, 1);
}

double tavoAudioBuffer_pasteTrack(const TavoContext& context, t_buffer_obj* buffer, const TavoTrack* track,
                                  double time, double duration, bool replaceAll)
{
    const int count = track->size;
    if (audioBufferArray_isPlaceholder(buffer) || count < 1) return 0;
    const int64_t frames = buffer_getframecount(buffer), channels = tavoTrack_frameSize(track);
    // An empty buffer~ takes any number of channels. Tracks with time tags get in only with
    // `replaceAll`.
    const bool fits = !track->timeTags && (frames == 0 || buffer_getchannelcount(buffer) == channels);
    if (!track->data || (!replaceAll && !fits)) {
        tavoContext_warn(context, "incompatible clipboard content with audiobuffer");
        return 0;
    }
    const FrameRange range = replaceAll ? FrameRange{0, frames} : Samples(buffer).range(time, duration);
    if (!splice(buffer, range, count, channels) || !writeFrames(buffer, range.first, track, count)) return 0;
    // `frames` is the length before the paste, so this is also true for a buffer~ that was empty
    // (0 == 0).
    takeRate(context, buffer, track, range.count == frames);
    buffer_setdirty(buffer);
    // 441 frames at 44100 Hz answer 440 * 1000 / 44100, about 9.98 ms. A single frame would give
    // 0, which means failure, so the smallest positive double stands in for it.
    return std::max((count - 1) * 1000.0 / buffer_getsamplerate(buffer), std::numeric_limits<double>::min());
}

double tavoClipboard_pasteAudioBuffer(const TavoContext& context, t_buffer_obj* buffer, double time,
                                      double duration, bool replaceAll)
{
    TavoTrack* track = tavoClipboard_retainFirstTrack();
    if (!track) return 0;
    const double pasted = tavoAudioBuffer_pasteTrack(context, buffer, track, time, duration, replaceAll);
    tavoTrack_release(track);
    return pasted;
}

bool tavoClipboard_copyAudioBuffer(t_buffer_obj* buffer, double time, double duration, bool append)
{
    // The copy is finished before the clipboard is touched, so a failure here leaves its content
    // alone.
    TavoTrack* track = copyRange(buffer, time, duration);
    if (!track) return false;
    const TavoTrackHold hold(track);
    if (!append && track->size == 0) return false; // what was copied before stays
    const TavoClipboardGuard clipboard;
    if (!append) {
        tavoContainer_removeAllTracks(&clipboard->container);
        clipboard->duration = duration;
    }
    if (tavoContainer_insertTrack(&clipboard->container, 0, 0, track, nullptr) < 0) return false;
    // A sound on its own is pasted like a copied track; with `append` the clipboard still counts
    // as a whole buffer.
    clipboard->isTrack = !append;
    clipboard->fromAudioBuffer = true;
    return true;
}

TavoClipboardSound::TavoClipboardSound(const TavoContext& from, int index) : context(from), buffer(index)
{
    if (buffer < 0) {
        const TavoClipboardGuard clipboard;
        if (clipboard->fromAudioBuffer && clipboard->container.numTracks > 1)
            takeFirstTrack(&clipboard->container);
        return;
    }
    AudioBufferArrayRef* family = &context.data->audioBuffers;
    if (!audioBufferArrayRef_getWritableBuffer(family, buffer)) {
        if (audioBufferArrayRef_isPolyBuffer(family))
            tavoContext_warn(context,
                             "addbufferpaste: can't paste to polybuffer~ from clipboard because is empty");
        return;
    }
    const TavoClipboardGuard clipboard;
    const TavoTrack* first = tavoContainer_getTrack(&clipboard->container, 0, 0);
    // A track that wasn't copied from a buffer~ is accepted as well, provided it has no time tags.
    if (!first || (!clipboard->fromAudioBuffer && first->timeTags))
        tavoContext_warn(context, "addbufferpaste: can't paste to buffer~ from clipboard");
    else
        takeFirstTrack(&clipboard->container);
}

void TavoClipboardSound::takeFirstTrack(TavoContainer* content)
{
    // Retained before the removal below, so that the track outlives its place in the container.
    tavoTrack_retain(track = tavoContainer_getTrack(content, 0, 0));
    name = tavoContainer_getTrackName(content, 0);
    t_symbol** names = tavoContainer_getTrackMxColNames(content, 0);
    colNames.assign(names, names + tavoContainer_getTrackNumMxColNames(content, 0));
    tavoContainer_removeTrack(content, 0);
    // Read after the removal, so that the removal itself can't look like a new copy to the
    // destructor.
    arrivals = content->arrivals;
}

TavoClipboardSound::~TavoClipboardSound()
{
    if (!track) return;
    const TavoClipboardGuard clipboard;
    TavoContainer* content = &clipboard->container;
    // If something else was copied meanwhile, the sound isn't put back, and only the reference is
    // released.
    if (content->arrivals == arrivals && tavoContainer_insertTrack(content, 0, 0, track, name) == 0)
        tavoContainer_setTrackMxColNames(content, 0, colNames.data(), int(colNames.size()));
    tavoTrack_release(track);
}

bool TavoClipboardSound::wouldReplaceSound() const
{
    return *this && track->size > 0 &&
           tavoAudioBuffer_hasSound(
               audioBufferArrayRef_getWritableBuffer(&context.data->audioBuffers, buffer));
}

// Call it only when the object converts to true, as `track` isn't checked. An empty track counts
// as pasted and leaves the buffer~ untouched, even with `replaceAll`.
bool TavoClipboardSound::paste(double time, double duration, bool replaceAll) const
{
    t_buffer_obj* target = audioBufferArrayRef_getWritableBuffer(&context.data->audioBuffers, buffer);
    return track->size < 1 ||
           tavoAudioBuffer_pasteTrack(context, target, track, time, duration, replaceAll) > 0;
}
