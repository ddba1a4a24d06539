// Reads, writes and resizes the samples of buffer~ objects. A buffer~ can be resized whenever its samples
// aren't locked, so sizes are asked for under the lock and never remembered beyond it.

#include "maxhelpers/buffers.h"

#include <max/console.h>
#include <max/time.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <memory>

namespace dovramax {

namespace {

bool isBuffer(t_buffer_obj* buffer)
{
    return buffer && object_classname(buffer) == gensym("buffer~");
}

t_symbol* nameOf(t_buffer_obj* buffer)
{
    t_buffer_info info = {};
    buffer_getinfo(buffer, &info);
    return info.b_name ? info.b_name : gensym("");
}

bool sendNumber(t_buffer_obj* buffer, const char* message, t_atom_long number)
{
    t_atom atom;
    atom_setlong(&atom, number);
    return object_method_typed(buffer, gensym(message), 1, &atom, nullptr) == MAX_ERR_NONE;
}

/** The samples of a buffer~, locked while this object lives. An empty buffer~ has nothing to lock, which is
    no failure. */
struct LockedSamples
{
    explicit LockedSamples(t_buffer_obj* locked) : buffer(locked) {}
    ~LockedSamples()
    {
        if (values) buffer_unlocksamples(buffer);
    }
    LockedSamples(const LockedSamples&) = delete;

    /** Whether the buffer~ has the channel; if not, posts an error. */
    bool hasChannel(long channel) const
    {
        if (channel >= 0 && channel < channels) return true;
        error("invalid channel index %ld in buffer~ %s", channel + 1, nameOf(buffer)->s_name);
        return false;
    }

    t_buffer_obj* const buffer;
    float* const values = buffer_locksamples(buffer);
    const bool accessible = values || buffer_getframecount(buffer) == 0;
    const long frames = values ? buffer_getframecount(buffer) : 0;
    const long channels = accessible ? buffer_getchannelcount(buffer) : 0;
};

bool canWrite(const LockedSamples& samples, long channel)
{
    if (samples.accessible) return samples.hasChannel(channel);
    error("couldnt not acess buffer~ %s", nameOf(samples.buffer)->s_name);
    return false;
}

/** Fills a channel on the main thread. The atoms hold the pointer to the values, their number and the
    channel. */
template <typename Sample>
void setSamples_deferred(void*, t_symbol* name, short, t_atom* av)
{
    const auto* values = static_cast<const Sample*>(atom_getobj(av));
    const long n = atom_getlong(av + 1), channel = atom_getlong(av + 2);
    t_buffer_obj* buffer = get_buffer(name);
    if (!buffer) return error("setSamples_deferred : invalid buffer~");
    if (!canWrite(LockedSamples(buffer), channel)) return;
    if (buffer_getframecount(buffer) != n) Resize(buffer, n);
    {
        const LockedSamples samples(buffer);
        if (!canWrite(samples, channel)) return;
        for (long i = 0; i < std::min(n, samples.frames); i++)
            samples.values[i * samples.channels + channel] = float(values[i]);
    }
    object_method_typed(buffer, gensym("dirty"), 0, nullptr, nullptr);
}

}

t_buffer_obj* get_buffer(t_symbol* name)
{
    if (!name) return nullptr;
    t_buffer_ref* reference = buffer_ref_new(nullptr, name);
    t_buffer_obj* buffer = buffer_ref_exists(reference) ? buffer_ref_getobject(reference) : nullptr;
    object_free(reference);
    return buffer;
}

long GetNumChannels(t_symbol* name)
{
    t_buffer_obj* buffer = get_buffer(name);
    return buffer ? buffer_getchannelcount(buffer) : 0;
}

long GetNumSamples(t_symbol* name)
{
    t_buffer_obj* buffer = get_buffer(name);
    return buffer ? buffer_getframecount(buffer) : 0;
}

bool GetSamples(t_buffer_obj* buffer, double* values, long n, long channel)
{
    if (!isBuffer(buffer)) return false;
    const LockedSamples samples(buffer);
    if (!samples.accessible || !samples.hasChannel(channel)) return false;
    if (n < 0 || n > samples.frames) {
        error("invalid number of samples %ld for buffer~ %s", n, nameOf(buffer)->s_name);
        return false;
    }
    for (long i = 0; i < n; i++) values[i] = samples.values[i * samples.channels + channel];
    return true;
}

bool GetSamples(t_symbol* name, double* values, long n, long channel)
{
    return GetSamples(get_buffer(name), values, n, channel);
}

template <typename Sample>
void SetSamples(t_buffer_obj* buffer, const Sample* values, long n, long channel)
{
    t_atom atoms[3];
    atom_setobj(&atoms[0], const_cast<Sample*>(values));
    atom_setlong(&atoms[1], n);
    atom_setlong(&atoms[2], channel);
    defer_low(nullptr, asMethod(&setSamples_deferred<Sample>), isBuffer(buffer) ? nameOf(buffer) : nullptr, 3,
              atoms);
}
template void SetSamples(t_buffer_obj*, const float*, long, long);
template void SetSamples(t_buffer_obj*, const double*, long, long);

bool Resize(t_buffer_obj* buffer, long frames)
{
    return isBuffer(buffer) && sendNumber(buffer, "sizeinsamps", frames);
}

bool resize_buffer(t_buffer_obj* buffer, long frames, bool keep)
{
    if (!keep) return sendNumber(buffer, "sizeinsamps", frames);
    std::unique_ptr<float[]> kept;
    long count;
    {
        const LockedSamples old(buffer);
        count = std::clamp(frames, 0L, old.frames) * old.channels;
        kept.reset(new (std::nothrow) float[size_t(count)]);
        if (!old.accessible || !kept) return false;
        std::copy_n(old.values, count, kept.get());
    }
    if (!sendNumber(buffer, "sizeinsamps", frames)) return false;
    {
        const LockedSamples resized(buffer);
        if (!resized.values) return true;
        std::copy_n(kept.get(), std::min(count, resized.frames * resized.channels), resized.values);
    }
    buffer_setdirty(buffer);
    return true;
}

bool SetSamplerate(t_symbol* name, float rate)
{
    t_buffer_obj* buffer = get_buffer(name);
    return buffer && std::abs(rate) < float(INT32_MAX) && sendNumber(buffer, "sr", int32_t(rate));
}

}
