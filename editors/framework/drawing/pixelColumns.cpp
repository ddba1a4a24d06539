// Which frames belong to which column of pixels. Column k begins at frame k * framesPerPixel, rounded, and
// ends where column k + 1 begins.

#include "editors/framework/drawing/pixelColumns.h"

PixelColumns::PixelColumns(const EnvelopeCache& cache, const FrameData& frames, Scale scale, int length,
                           std::optional<int> onlyChannel)
    : numChannels(onlyChannel ? 1 : frames.stride())
{
    const double framesPerPixel = 1 / scale.pixelsPerUnit;
    const double origin = std::floor(scale.toPixel(0) + 0.5);
    const double lastFrame = frames.numFrames - 1;
    // When the whole track is shown, the last frame lies on the far edge, and belongs to the last pixel.
    const double beyond = origin + std::max(std::ceil(lastFrame / framesPerPixel - 1e-6), 1.0);
    first = std::max(saturatedInt(origin), -1);
    end = std::max(first, std::min(saturatedInt(beyond), length));

    const auto startOf = [&](int pixel) {
        if (pixel >= beyond) return frames.numFrames;
        return cache.getNearestCut(int(std::min((pixel - origin) * framesPerPixel + 0.5, lastFrame)),
                                   framesPerPixel);
    };
    envelopes.resize(size_t(end - first) * size_t(numChannels));
    Envelope* column = envelopes.data();
    for (int pixel = first, start = startOf(first); pixel < end; ++pixel, column += numChannels) {
        const int next = startOf(pixel + 1);
        if (onlyChannel)
            *column = cache.getEnvelopeAt(*onlyChannel, {start, next - start});
        else
            cache.getEnvelopes({start, next - start}, column);
        start = next;
    }
}
