// Changing the rate of interleaved frames.
//
// Positions advance in fixed point, so that rounding errors don't add up over hours of sound. Nothing here
// allocates or locks. There is no low-pass filter: lowering the rate causes aliasing.
#pragma once

#include <cstdint>

/** Writes an output frame for every `factor`-th input frame, interpolated, and answers how many it wrote: at
    most `maxOutput`, and 0 when there are fewer than 4 input frames or output and input are the same array.
    Factor 1 copies. */
int tavoResample_frames(float* output, const float* input, int inputFrames, int maxOutput, int channels,
                        double factor);

/** Input frames in a ring buffer: they may begin anywhere in the storage and continue at its start. */
struct TavoResampleInput
{
    const float* values = nullptr;
    int64_t frames = 0;
    int64_t channels = 0;
    int64_t head = 0;          // the storage index of the first frame
    int64_t storageFrames = 0; // at least `frames`
    int64_t gone = 0;          // frames that the ring has dropped; outputs count from the first of them
};

/** How many output frames an input of this length gives. */
int64_t tavoResample_countOutputs(int64_t inputFrames, double factor);

/** Writes one channel of the output frames [first, first + count), which must exist. Consecutive pieces are
    the same as if all had been made at once, even when a ring drops frames between the calls. */
void tavoResample_channel(double* output, const TavoResampleInput& input, int channel, double factor,
                          int64_t first, int count);
