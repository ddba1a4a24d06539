// The samples of buffer~ objects, by object or by name, one channel at a time.
//
// Channels count from 0 here, and from 1 in error messages. Any thread may read and write: writing only
// schedules the work on the main thread.
#pragma once

#include <max/buffers.h>

namespace dovramax {

/** The buffer~ with this name, or NULL. The object lives as long as its box. */
t_buffer_obj* get_buffer(t_symbol* name);
long GetNumChannels(t_symbol* name);
long GetNumSamples(t_symbol* name);

/** Copies the first n frames of a channel. False when there is no such buffer~, channel or frame. */
bool GetSamples(t_buffer_obj* buffer, double* values, long n, long channel);
bool GetSamples(t_symbol* name, double* values, long n, long channel);

/** Schedules a call on the main thread that makes the buffer~ `n` frames long and fills a channel. It looks
    the buffer~ up by its name at that time. The values, floats or doubles, aren't copied: the caller keeps
    them alive and unchanged until the main thread's queue has run. */
template <typename Sample>
void SetSamples(t_buffer_obj* buffer, const Sample* values, long n, long channel);
template <typename Sample>
void SetSamples(t_symbol* name, const Sample* values, long n, long channel)
{
    if (t_buffer_obj* buffer = get_buffer(name)) SetSamples(buffer, values, n, channel);
}

/** Changes the number of frames. The old samples are lost. */
bool Resize(t_buffer_obj* buffer, long frames);
/** With `keep`, the frames that still fit stay. */
bool resize_buffer(t_buffer_obj* buffer, long frames, bool keep);
/** Sets the sample rate, cut to whole Hz. */
bool SetSamplerate(t_symbol* name, float rate);

}
