// Lowering a sample rate by a whole factor: n input values give n / d output values.
//
// The strided forms read and write one column of interleaved frames. Nothing here allocates or locks. For
// other factors see resample.h.
#pragma once

// The mean of each d values.
void tavoResample_downsampleMean(float* output, const float* input, int n, int d);
void tavoResample_downsampleMeanStrided(float* output, int outputStride, const float* input, int inputStride,
                                        int n, int d);

// The first of each d values.
void tavoResample_downsamplePick(float* output, const float* input, int n, int d);
void tavoResample_downsamplePickStrided(float* output, int outputStride, const float* input, int inputStride,
                                        int n, int d);
