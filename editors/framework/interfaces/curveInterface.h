// The tables of curves through time-tagged frames: "bpf" for one, "multibpf" for all, "spline" for one with
// control points. Every frame is a point, and one of its elements is the value of a curve there. Points are read
// from the frames themselves (`FrameAccess`), and edited through the members here.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

#include <optional>

struct CurvePoint
{
    double time = 0; // ms
    double value = 0;
};

struct WexaBpfInterface : WexaGuiInterface
{
    /** Where a curve's value lies in a frame; -1 for a curve that doesn't exist. */
    int (*getCurveElement)(const FrameData&, int curve) = nullptr;

    /** Answers the new point's index, or nothing when the track is full. "multibpf": curve -1 is all. */
    std::optional<int> (*insertPoint)(WexaData, int curve, CurvePoint) = nullptr;
    /** The time stays between those of the neighbours. */
    void (*setPoint)(WexaData, int curve, int index, CurvePoint) = nullptr;
    void (*removePoints)(WexaData, FrameRange) = nullptr;
};

struct WexaMultibpfInterface : WexaBpfInterface
{
    int (*getNumCurves)(const FrameData&) = nullptr;
    std::string (*getCurveName)(WexaData, int curve) = nullptr;
    int (*getCurveIndex)(WexaData, const char* name) = nullptr;
    InnerData (*getCurveInterface)(WexaData, int curve) = nullptr;
};

/** The first control point of a point shapes the segment that leaves it, the second the one that arrives. */
enum class ControlPoint
{
    first,
    second
};

/** Control points are times and values like the points. Both calls do nothing where a track has no room for one. */
struct WexaSplineInterface : WexaBpfInterface
{
    std::optional<CurvePoint> (*getControlPoint)(const FrameData&, int curve, int index,
                                                 ControlPoint) = nullptr;
    void (*setControlPoint)(WexaData, int curve, int index, ControlPoint, CurvePoint) = nullptr;
};
