// Changing the rate of interleaved frames.
//
// Positions advance in fixed point, so hours of sound end where they should. Nothing here allocates or locks.
// There is no low-pass filter: what a lower rate can't carry folds back.
#pragma once

#include <cstdint>

/**
    Reads the input at every `factor`-th frame and answers the number of frames written: at most `maxOutput`,
    and 0 for fewer than 4 input frames or for an output that is the input. Factor 1 copies.
*/
int tavoResample_frames(float* output, const float* input, int inputFrames, int maxOutput, int channels,
                        double factor);

/** Frames that may begin anywhere in their storage and go on at its start, as those of a ring. */
struct TavoResampleInput
{
    const float* values = nullptr;
    int64_t frames = 0;
    int64_t channels = 0;
    int64_t head = 0;          // where the first frame lives
    int64_t storageFrames = 0; // `frames` at least
    int64_t gone = 0;          // frames that came before the first one; outputs are counted from their start
};

/** How many frames the whole input gives. */
int64_t tavoResample_countOutputs(int64_t inputFrames, double factor);

/** One channel of `count` output frames from `first` on, which must exist. Pieces fit together as if they had
    been made at once, also while a ring lets frames go between them. */
void tavoResample_channel(double* output, const TavoResampleInput& input, int channel, double factor,
                          int64_t first, int count);
