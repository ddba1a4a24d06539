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

/** The values that a point covers, as thick as the parameter for the thickness has it drawn. */
ValueRange getBand(TracePoint, const Parameter& thickness);

/** The points of one trace that share a column of pixels. Those without a finite value take no part. */
struct TraceSummary
{
    void add(TracePoint, ValueRange band);
    bool isEmpty() const { return numPoints == 0; }
    double meanValue() const { return valueSum / numPoints; }
    double meanColour() const { return colourSum / numPoints; }

    ValueRange covered = noValues;

private:
    double valueSum = 0, colourSum = 0;
    int numPoints = 0;
};

class TracePen
{
public:
    TracePen(juce::Graphics&, const WexaEditor&, WexaData of, TraceLook, const Parameter& colour,
             const Parameter& thickness);

    void drawSegment(const TraceFrames&, PixelRange along, TracePoint from, TracePoint to);
    /** Draws a column of pixels. In the shape "lines", lines lead on to the next column, unless that is empty. */
    void drawColumn(const TraceFrames&, int along, const TraceSummary&, const TraceSummary& next);
    ValueRange getBand(TracePoint point) const { return ::getBand(point, thickness); }

private:
    juce::Colour colourOf(const TraceFrames&, double value) const;
    /** The whole pixel of a value. */
    double across(double value) const;
    PixelRange pixelsOf(ValueRange band) const { return {across(band.upper), across(band.lower)}; }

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
