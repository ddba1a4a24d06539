// Lowering a sample rate by a whole factor. For small factors the length of the sum is a constant, so that
// the compiler can unroll it.

#include "core/support/decimate.h"

#include <cstddef>
#include <iterator>

namespace {

// Lowers a rate by summing or picking from each group of d values. The plain functions are the
// strided ones with strides of 1, and the mean chooses its sum once per call from a table. The
// unused last parameter gives sumOf the signature of sumOfMany, so that both fit in there.
template <int D>
float sumOf(const float* input, int stride, int)
{
    float sum = 0.0f;
    for (int i = 0; i < D; ++i) sum += input[std::ptrdiff_t(i) * stride];
    return sum;
}

float sumOfMany(const float* input, int stride, int d)
{
    float sum = 0.0f;
    for (int i = 0; i < d; ++i) sum += input[std::ptrdiff_t(i) * stride];
    return sum;
}

// The index is d itself, and slot 0 holds the general loop: 3 takes sumOf<3>, while 9 lies outside
// the table and takes slot 0.
constexpr decltype(&sumOfMany) sums[] = {&sumOfMany, &sumOf<1>, &sumOf<2>, &sumOf<3>, &sumOf<4>,
                                         &sumOf<5>,  &sumOf<6>, &sumOf<7>, &sumOf<8>};

}

void tavoResample_downsampleMean(float* output, const float* input, int n, int d)
{
    tavoResample_downsampleMeanStrided(output, 1, input, 1, n, d);
}

void tavoResample_downsampleMeanStrided(float* output, int outputStride, const float* input, int inputStride,
                                        int n, int d)
{
    // Also keeps n / d from dividing by zero.
    if (d < 1) return;
    const auto sum = d < int(std::size(sums)) ? sums[d] : sums[0];
    const float scale = 1.0f / float(d);
    // Only whole groups count: 10 values with d = 4 give 2 results, and the last 2 values are
    // ignored.
    for (int k = 0; k < n / d; ++k)
        output[std::ptrdiff_t(k) * outputStride] =
            sum(input + std::ptrdiff_t(k) * d * inputStride, inputStride, d) * scale;
}

void tavoResample_downsamplePick(float* output, const float* input, int n, int d)
{
    tavoResample_downsamplePickStrided(output, 1, input, 1, n, d);
}

void tavoResample_downsamplePickStrided(float* output, int outputStride, const float* input, int inputStride,
                                        int n, int d)
{
    if (d < 1) return;
    for (int k = 0; k < n / d; ++k)
        output[std::ptrdiff_t(k) * outputStride] = input[std::ptrdiff_t(k) * d * inputStride];
}
