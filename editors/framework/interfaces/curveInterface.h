// The tables of curves through time-tagged frames: "bpf" for one, "multibpf" for all, "spline" for one with
// control points. Every frame is a point, and one of its elements is the value of a curve there.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

#include <optional>

struct CurvePoint
{
    double time = 0; // ms
    double value = 0;
};

struct WexaBpfInterface : WexaGuiInterface
{
    int (*getNumPoints)(WexaData) = nullptr;
    CurvePoint (*getPoint)(WexaData, int curve, int index) = nullptr;
    /** Where a curve's value lies in a frame of `FrameData`; -1 for a curve that doesn't exist. */
    int (*getCurveElement)(WexaData, int curve) = nullptr;

    /** Answers the new point's index, or nothing when the track is full. "multibpf": curve -1 is all. */
    std::optional<int> (*insertPoint)(WexaData, int curve, CurvePoint) = nullptr;
    /** The time stays between those of the neighbours. */
    void (*setPoint)(WexaData, int curve, int index, CurvePoint) = nullptr;
    void (*removePoints)(WexaData, FrameRange) = nullptr;
};

struct WexaMultibpfInterface : WexaBpfInterface
{
    int (*getNumCurves)(WexaData) = nullptr;
    std::string (*getCurveName)(WexaData, int curve) = nullptr;
    int (*getCurveIndex)(WexaData, const char* name) = nullptr;
    InnerData (*getCurveInterface)(WexaData, int curve) = nullptr;
    /**
        The range takes in the frame behind the given ones, too; the mean has that one in place of the first.
    */
    ValueSummary (*getCurveStats)(WexaData, int curve, FrameRange) = nullptr;
};

/** Control points are times and values like the points. Getters answer nothing where a track has no room. */
struct WexaSplineInterface : WexaBpfInterface
{
    std::optional<CurvePoint> (*getControlPoint)(WexaData, int curve, int index) = nullptr;
    std::optional<CurvePoint> (*getSecondControlPoint)(WexaData, int curve, int index) = nullptr;
    void (*setControlPoint)(WexaData, int curve, int index, CurvePoint) = nullptr;
    void (*setSecondControlPoint)(WexaData, int curve, int index, CurvePoint) = nullptr;
};
