// Changing the rate of interleaved frames.
//
// Positions advance in fixed point, so hours of sound end where they should. Nothing here allocates or locks.
// There is no low-pass filter: what a lower rate can't carry folds back.
#pragma once

/** Class set-ups call it, for the interpolation table. The compiler has built that already. */
void tavoResample_initCubicTable();

/**
    Reads the input at every `factor`-th frame and answers the number of frames written: at most `maxOutput`,
    and 0 for fewer than 4 input frames or for an output that is the input. Factor 1 copies.
*/
int tavoResample_frames(float* output, const float* input, int inputFrames, int maxOutput, int channels,
                        double factor);

// One output value for every d input values: their mean, or the first of them.
void tavoResample_downsampleMean(float* output, const float* input, int n, int d);
void tavoResample_downsampleMeanStrided(float* output, int outputStride, const float* input, int inputStride,
                                        int n, int d);
void tavoResample_downsamplePick(float* output, const float* input, int n, int d);
void tavoResample_downsamplePickStrided(float* output, int outputStride, const float* input, int inputStride,
                                        int n, int d);
