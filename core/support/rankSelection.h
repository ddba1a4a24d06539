// The value of a given rank in an array of numbers, without sorting it.
//
// A fractional rank lies between two values: the rank (n - 1) / 2 is the median for odd and even counts
// alike. The array is reordered in place, which costs time proportional to its length. Nothing else of the
// package is needed.
#pragma once

/** The value at `rank` (from 0 to n - 1) of the sorted array. */
float zan_selection(float* values, int n, double rank);

/** The same among every stride-th value: one column of interleaved frames. The others stay where they are. */
float zan_selection_stride(float* values, int stride, int n, double rank);
