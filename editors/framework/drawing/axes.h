// Drawing that is written once for both orientations, and the way from data to pixels.
//
// Everything is laid out as if the domain ran from left to right: `along` counts pixels from the start of the
// domain, `across` from the edge of the high values. In the horizontal orientation these are x and y; the vertical
// one is the same picture turned a quarter clockwise. Pixels stay doubles until the moment of drawing, where they
// are clipped, so data far outside the view or not finite need no care from the caller.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <cmath>
#include <juce_graphics/juce_graphics.h>

/** Truncates toward zero, with a limit that keeps the sum of two results within an int. NaN gives 0. */
inline int saturatedInt(double number)
{
    constexpr double limit = std::numeric_limits<int>::max() / 2;
    return std::isnan(number) ? 0 : int(std::clamp(number, -limit, limit));
}

/** For divisors: an extent of 0 counts as 1. */
constexpr double oneIfZero(double extent)
{
    return extent == 0 ? 1 : extent;
}

struct AxisPoint
{
    double along = 0;
    double across = 0;

    AxisPoint operator+(AxisPoint other) const { return {along + other.along, across + other.across}; }
    AxisPoint operator-(AxisPoint other) const { return {along - other.along, across - other.across}; }
    bool operator==(const AxisPoint&) const = default;
};

using PixelRange = Interval<double>;

/** The range between two numbers, whichever is the greater. */
constexpr ValueRange between(double a, double b)
{
    return {std::min(a, b), std::max(a, b)};
}

/** An area of some size in one of the two orientations. */
struct Axes
{
    bool vertical = false;
    int length = 0;  // along
    int breadth = 0; // across

    static Axes of(bool vertical, int width, int height)
    {
        return vertical ? Axes{true, height, width} : Axes{false, width, height};
    }
    int width() const { return vertical ? breadth : length; }
    int height() const { return vertical ? length : breadth; }
    PixelRange wholeLength() const { return {0, double(length)}; }
    PixelRange wholeBreadth() const { return {0, double(breadth)}; }
    bool operator==(const Axes&) const = default;

    juce::Point<double> toXY(AxisPoint p) const
    {
        return vertical ? juce::Point(breadth - p.across, p.along) : juce::Point(p.along, p.across);
    }
    template <typename T>
    AxisPoint fromXY(juce::Point<T> p) const
    {
        return vertical ? AxisPoint{double(p.y), breadth - double(p.x)} : AxisPoint{double(p.x), double(p.y)};
    }
    /** Converts a movement, where `fromXY` converts a place. */
    AxisPoint distance(juce::Point<int> d) const { return fromXY(d) - fromXY(juce::Point<int>()); }
    /** The whole pixel in which a point lies. */
    juce::Point<int> pixel(AxisPoint) const;
    /** Clipped to the area and a margin around it. Empty if a range is the wrong way round. */
    juce::Rectangle<float> rectangle(PixelRange along, PixelRange across) const;
    /** For the bounds of components. */
    juce::Rectangle<int> area(int along, int across, int alongSize, int acrossSize) const;
    /** Takes a path or text that was made in (along, across) to x and y. Slow for rectangles and images. */
    juce::AffineTransform transform() const;

    void fill(juce::Graphics&, PixelRange along, PixelRange across) const;
    /** Sharp lines, one pixel wide: parallel to the domain, and at one place of it. */
    void lineAlong(juce::Graphics&, double across, PixelRange along) const;
    void lineAcross(juce::Graphics&, double along, PixelRange across) const;
    void lineAlong(juce::Graphics& g, double across) const { lineAlong(g, across, wholeLength()); }
    void lineAcross(juce::Graphics& g, double along) const { lineAcross(g, along, wholeBreadth()); }
    /** A smooth line. Forty times dearer than `lineAcross`: reduce dense data to pixel columns first. */
    void line(juce::Graphics&, AxisPoint from, AxisPoint to, float thickness = 1) const;
    /** Cuts a segment down to the area and its margin. False if nothing is left, or an end is not finite. */
    bool clip(AxisPoint& from, AxisPoint& to) const;
    /** A line of text that reads along the domain, from the start of its baseline, in the current font. */
    void text(juce::Graphics&, const juce::String&, AxisPoint baseline) const;
};

/** A straight mapping between the values of one quantity and pixels. */
struct Scale
{
    double origin = 0;
    double originPixel = 0;
    double pixelsPerUnit = 1;

    /** For the domain: greater values lie further along. */
    static Scale rising(ValueRange values, PixelRange pixels)
    {
        return {values.lower, pixels.lower, pixels.extent() / oneIfZero(std::abs(values.extent()))};
    }
    /** For values: greater ones lie nearer to the edge where `across` is 0. */
    static Scale falling(ValueRange values, PixelRange pixels)
    {
        return {values.lower, pixels.upper, -rising(values, pixels).pixelsPerUnit};
    }

    double toPixel(double value) const { return originPixel + (value - origin) * pixelsPerUnit; }
    double toValue(double pixel) const { return origin + (pixel - originPixel) / oneIfZero(pixelsPerUnit); }
};

/** An area with its two scales: all that a drawing loop needs, without a virtual call. */
struct Plot
{
    Axes axes;
    Scale domain;
    Scale value;

    AxisPoint at(double time, double level) const { return {domain.toPixel(time), value.toPixel(level)}; }
    ValueRange shownDomain() const { return {domain.toValue(0), domain.toValue(axes.length)}; }
};
