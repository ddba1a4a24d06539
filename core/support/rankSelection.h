// The value of a given rank in an array of numbers, without sorting it.
//
// A fractional rank lies between two values: the rank (n - 1) / 2 is the median for odd and even counts
// alike. The array is reordered in place, in time proportional to its length.
#pragma once

/** The value at `rank` (from 0 to n - 1) of the sorted array. */
float zan_selection(float* values, int n, double rank);

/** The value at `rank` among every stride-th value: one column of interleaved frames. All other values stay
    where they are. */
float zan_selection_stride(float* values, int stride, int n, double rank);
