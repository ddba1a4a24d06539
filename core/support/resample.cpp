// Cubic interpolation from a table of 256 fractions. The ends of a signal, where one of the four points is
// missing, are interpolated linearly.

#include "core/support/resample.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstring>

namespace {

// Weights of the four frames around a position, for every 256th of the way from the second to the third.
using CubicTable = std::array<std::array<float, 4>, 256>;

constexpr CubicTable makeCubicTable()
{
    CubicTable table{};
    for (int i = 0; i < 256; ++i) {
        const float fraction = i / 256.0f;
        const double f = fraction;
        const double a = 1.0f - fraction;
        const double b = 2.0f - fraction;
        const double c = fraction + 1.0f;
        table[i] = {float(f * -0.1666667 * a * b), float(c * 0.5 * a * b), float(c * 0.5 * f * b),
                    float(c * -0.1666667 * f * a)};
    }
    return table;
}

constexpr CubicTable cubicTable = makeCubicTable();

/** How many output frames lie at or before an input position, at most `limit`. */
int outputsUpTo(double position, double factor, int limit)
{
    return int(std::min(std::floor(position / factor) + 1.0, double(limit)));
}

/** A position between input frames that advances by a constant factor without drifting. */
class Position
{
public:
    explicit Position(double factor)
    {
        constexpr double one = 4294967296.0;
        const double whole = std::floor(factor);
        // A fraction just below 1 rounds to a whole frame and must carry into it.
        const auto rounded = uint64_t(std::round((factor - whole) * one));
        step = (uint64_t(whole) << 32) + rounded;
    }

    int64_t frame() const { return int64_t(position >> 32); }
    float fraction() const { return float(uint32_t(position)) * (1.0f / 4294967296.0f); }
    const std::array<float, 4>& weights() const { return cubicTable[uint32_t(position) >> 24]; }
    void advance(int64_t steps = 1) { position += step * uint64_t(steps); }
    /** Makes the position relative to a later input frame. Both terms may overflow, but their difference is
        right. */
    void countFrom(int64_t frame)
    {
        position = uint64_t(std::max(int64_t(position - (uint64_t(frame) << 32)), int64_t(0)));
    }

private:
    uint64_t position = 0;
    uint64_t step;
};

void widen(double* output, const float* input, int64_t stride, int n)
{
#pragma GCC unroll 4 // without this, the loop counter costs as much as the copying
    for (int k = 0; k < n; ++k) output[k] = input[k * stride];
}

}

int tavoResample_frames(float* output, const float* input, int inputFrames, int maxOutput, int channels,
                        double factor)
{
    if (maxOutput < 1 || channels < 1 || !(factor > 0.0)) return 0;
    if (factor == 1.0) {
        const int n = std::max(std::min(inputFrames, maxOutput), 0);
        std::memmove(output, input, sizeof(float) * n * channels);
        return n;
    }
    if (output == input || inputFrames < 4) return 0;

    const int last = inputFrames - 1;
    const int total = outputsUpTo(last, factor, maxOutput);
    const int cubicTotal = outputsUpTo(last - 1, factor, maxOutput);
    const auto width = std::ptrdiff_t(channels);

    // Larger steps would leave the input at once, so they can be limited to its length.
    Position position(std::min(factor, double(inputFrames)));
    for (int k = 0; k < total; ++k, position.advance()) {
        const int64_t p = std::min(position.frame(), int64_t(last));
        const float* x = input + p * width;
        float* y = output + k * width;
        if (p >= last) {
            std::copy_n(x, channels, y);
        } else if (p >= 1 && k < cubicTotal && p + 2 <= last) {
            const auto& w = position.weights();
            for (int c = 0; c < channels; ++c, ++x)
                y[c] = w[0] * x[-width] + w[1] * x[0] + w[2] * x[width] + w[3] * x[2 * width];
        } else {
            const float t = position.fraction();
            for (int c = 0; c < channels; ++c, ++x) y[c] = x[0] + (x[width] - x[0]) * t;
        }
    }
    return total;
}

int64_t tavoResample_countOutputs(int64_t inputFrames, double factor)
{
    constexpr double most = 1e18;
    if (inputFrames < 1 || !(factor > 0.0)) return 0;
    return int64_t(std::min(std::floor(double(inputFrames - 1) / factor) + 1.0, most));
}

void tavoResample_channel(double* output, const TavoResampleInput& input, int channel, double factor,
                          int64_t first, int count)
{
    const auto at = [=](int64_t frame) {
        frame += input.head;
        if (frame >= input.storageFrames) frame -= input.storageFrames;
        return input.values + frame * input.channels + channel;
    };
    if (factor == 1.0) {
        first -= input.gone;
        const auto untilWrap = int(std::clamp<int64_t>(input.storageFrames - input.head - first, 0, count));
        widen(output, at(first), input.channels, untilWrap);
        widen(output + untilWrap, at(first + untilWrap), input.channels, count - untilWrap);
        return;
    }
    const int64_t last = input.frames - 1;
    Position position(std::min(factor, double(input.frames)));
    position.advance(first);
    position.countFrom(input.gone);
    for (int k = 0; k < count; ++k, position.advance()) {
        const int64_t p = position.frame();
        if (p >= last) {
            output[k] = *at(last);
        } else if (p >= 1 && p + 2 <= last) {
            const auto& w = position.weights();
            output[k] = w[0] * *at(p - 1) + w[1] * *at(p) + w[2] * *at(p + 1) + w[3] * *at(p + 2);
        } else {
            output[k] = *at(p) + (*at(p + 1) - *at(p)) * position.fraction();
        }
    }
}
