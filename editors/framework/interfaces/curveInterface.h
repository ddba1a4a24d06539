// The tables of curves through time-tagged frames: "bpf" shows one curve, "multibpf" all curves of the track,
// and "spline" one curve with control points. Every frame is a point, and one of its elements is the value of
// a curve there. Points are read from the frames themselves (`FrameAccess`), and edited through the members
// here.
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

    /**
        Answers the new point's index, or nothing when the track is full. In "multibpf", curve -1 gives all
        curves the value.
    */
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

/**
    A control point is a time and a value, like a point. A track whose frames have too few columns has no
    control points: it reads as nothing, and writing does nothing.
*/
struct WexaSplineInterface : WexaBpfInterface
{
    std::optional<CurvePoint> (*getControlPoint)(const FrameData&, int curve, int index,
                                                 ControlPoint) = nullptr;
    void (*setControlPoint)(WexaData, int curve, int index, ControlPoint, CurvePoint) = nullptr;
};
