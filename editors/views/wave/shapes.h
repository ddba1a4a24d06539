// The seven shapes in which samples are drawn.
//
// A shape is drawn sample by sample while there is room for that, and else from the envelope of each pixel
// column. Either way the cost goes by the size of the view, not by that of the track.
#pragma once

#include "editors/framework/drawing/pixelColumns.h"

enum class WaveShape
{
    lines,
    points,
    steps,
    zerosteps,
    envelope,
    peaks,
    zeropeaks
};

/** The shape of this name, or nothing if there is none. */
std::optional<WaveShape> findWaveShape(const juce::String& name);
const char* getWaveShapeName(WaveShape);

/** A step is as long as its frame, so the last one reaches beyond the last frame's time. */
constexpr bool isSteps(WaveShape shape)
{
    return shape == WaveShape::steps || shape == WaveShape::zerosteps;
}

struct WaveStyle
{
    WaveShape shape = WaveShape::lines;
    int thickness = 1;
    bool showMeans = true;
    double densestLines = 2; // frames a pixel up to which "lines" joins single samples
};

/** One channel, and where and in which colours it is drawn. */
struct WaveChannel
{
    int index;
    Scale value;
    PixelRange band; // across
    juce::Colour colour;
    juce::Colour fill; // of the shape "envelope"
};

/** Draws channels of frames that stay locked while it lives. */
class WavePainter
{
public:
    WavePainter(Axes, Scale frameScale, const FrameData&, const EnvelopeCache&, WaveStyle,
                std::optional<int> onlyChannel);

    /** Draws a channel; nothing if it doesn't exist. */
    void draw(juce::Graphics&, const WaveChannel&) const;

private:
    class Channel;

    bool canDraw(int channel) const;

    const Axes axes;
    const Scale frameScale;
    const double framesPerPixel;
    const FrameData& frames;
    const EnvelopeCache& cache;
    const WaveStyle style;
    std::optional<PixelColumns> columns; // when samples are too dense to be drawn one by one
};
