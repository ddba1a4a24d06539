// The tables of sampled data: "wave" shows one channel, "multiwave" all of them, of a track or a buffer~.
//
// A channel is one element of every frame, counted row by row. Where a member takes a range to measure, a
// count below 1 means all frames from the first on.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

#include <span>

/** A straight line of values over some frames. */
struct Ramp
{
    double start = 0;
    double end = 0;
};

struct WexaWaveInterface : WexaGuiInterface
{
    int (*getNumFrames)(WexaData) = nullptr;
    float (*getSample)(WexaData, int channel, int frame) = nullptr;
    ValueExtrema (*getRangeExtrema)(WexaData, int channel, FrameRange) = nullptr;

    /** The ramp's ends fall on the first and the last frame. */
    void (*setRamp)(WexaData, int channel, FrameRange, Ramp) = nullptr;
    void (*setSamples)(WexaData, int channel, int first, std::span<const float>) = nullptr;
    void (*offsetRange)(WexaData, int channel, FrameRange, double delta) = nullptr;
    /**
        Appends frames whose values follow the ramp. It starts from the frame before them and ends with the last one.
        Answers how many frames there was room for.
    */
    int (*appendRamp)(WexaData, int channel, int count, Ramp) = nullptr;
    void (*removeFrames)(WexaData, FrameRange) = nullptr;
    /**
        Moves the frames from `from` on to `to`, in one channel or in all (-1). The track keeps its length:
        moved to the front, they leave zeros at its end; moved back, they leave the old values in the gap.
    */
    void (*shiftFrames)(WexaData, int channel, int from, int to) = nullptr;
};

struct WexaMultiwaveInterface : WexaWaveInterface
{
    int (*getNumChannels)(WexaData) = nullptr;
    std::string (*getChannelName)(WexaData, int channel) = nullptr;
    int (*getChannelIndex)(WexaData, const char* name) = nullptr;
    InnerData (*getChannelInterface)(WexaData, int channel) = nullptr;
};
