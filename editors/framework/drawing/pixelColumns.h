// Samples that lie too close to be drawn one by one, as one envelope for each column of pixels.
//
// Every frame is in exactly one column, so a single click never vanishes. Columns are counted from frame 0
// and not from the edge of the view, so scrolling moves the picture without changing it.
#pragma once

#include "editors/framework/drawing/axes.h"
#include "editors/framework/drawing/envelope.h"

class PixelColumns
{
public:
    /** The scale is from frames to pixels. Reading all channels at once is quicker than one by one. */
    PixelColumns(const EnvelopeCache&, const FrameData&, Scale frames, int length,
                 std::optional<int> onlyChannel);

    /** The pixels that have frames, beginning with one before the view where there is one. */
    int firstPixel() const { return first; }
    int endPixel() const { return end; }
    const Envelope& at(int pixel, int channel) const
    {
        return envelopes[size_t(pixel - first) * size_t(numChannels) + size_t(numChannels > 1 ? channel : 0)];
    }

private:
    int first = 0, end = 0, numChannels;
    std::vector<Envelope> envelopes;
};
