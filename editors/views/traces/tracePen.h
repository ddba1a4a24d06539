// How a piece of a trace looks: as a step, as a line, or as one column of pixels for many frames.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/parameters/colourScale.h"
#include "editors/framework/parameters/parameterTable.h"
#include "editors/views/traces/traceFrames.h"

struct TraceLook
{
    bool steps = false;
    ColourScale colourScale = ColourScale::rainbow;
};

/** The points that share a column of pixels. */
struct TraceSummary
{
    ValueRange covered = noValues; // with their thickness
    double meanValue = 0;
    double meanColour = 0;

    bool isFinite() const
    {
        return isFiniteValue(covered.lower) && isFiniteValue(covered.upper) && isFiniteValue(meanValue);
    }
};

class TracePen
{
public:
    TracePen(juce::Graphics&, const WexaEditor&, WexaData of, TraceLook, const Parameter& colour,
             const Parameter& thickness);

    void drawSegment(const TraceFrames&, PixelRange along, TracePoint from, TracePoint to);
    /** Draws a column of pixels. In the shape "lines", lines lead on to the next column, if there is one. */
    void drawColumn(const TraceFrames&, int along, const TraceSummary&,
                    const std::optional<TraceSummary>& next);

private:
    juce::Colour colourOf(const TraceFrames&, double value) const;
    double mapThickness(double) const;
    /** The whole pixel of a value. */
    double across(double value) const;
    PixelRange bandOf(TracePoint) const;

    void line(PixelRange along, double from, double to);
    void fillBand(PixelRange along, PixelRange from, PixelRange to);
    void drawStep(PixelRange along, TracePoint, juce::Colour);

    juce::Graphics& g;
    const WexaEditor& view;
    const WexaData of;
    const Plot plot;
    const TraceLook look;
    const ValueRange colourRange;
    const Parameter& thickness;
};
