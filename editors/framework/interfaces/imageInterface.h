// The tables of data that is shown as an image, with a column for each frame and a cell for each of its
// values: "pixels" of a track or a buffer~, which can be edited, and "sonogram". Both are drawn from
// `FrameData`.
//
// The statistics are over all values of the frames. Without any values, ranges are 0 to 1.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

struct WexaImageInterface : WexaGuiInterface
{
    int (*getNumFrames)(WexaData) = nullptr;
    int (*getNumValues)(WexaData) = nullptr;
    ValueRange (*getValueRange)(WexaData, FrameRange) = nullptr;
    ValueExtrema (*getValueExtrema)(WexaData, FrameRange) = nullptr;
    /** Values that are not finite count as 0. */
    ValueDeviation (*getValueDeviation)(WexaData) = nullptr;
};

struct WexaPixelsInterface : WexaImageInterface
{
    double (*getValue)(WexaData, int frame, int index) = nullptr;
    void (*setValue)(WexaData, int frame, int index, double value) = nullptr;
};
