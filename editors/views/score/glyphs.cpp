// The curved shapes are written as with a pen: a smooth line through some knots, which swells and thins.
//
// All outlines run clockwise, or they would leave holes where they overlap.

#include "editors/views/score/glyphs.h"

#include <span>

namespace {

using Point = juce::Point<float>;

struct Knot
{
    float x, y, width;
};

// The treble clef, from the heart of the spiral around the G line, up through the loop and down the stem.
constexpr Knot trebleLine[] = {
    {1.36f, 3.56f, 0.05f},  {1.10f, 3.34f, 0.13f},  {1.04f, 2.92f, 0.22f},  {1.30f, 2.48f, 0.37f},
    {1.80f, 2.32f, 0.43f},  {2.34f, 2.54f, 0.40f},  {2.60f, 3.08f, 0.30f},  {2.44f, 3.66f, 0.17f},
    {1.92f, 3.98f, 0.10f},  {1.26f, 3.98f, 0.10f},  {0.66f, 3.62f, 0.17f},  {0.36f, 2.92f, 0.30f},
    {0.50f, 2.18f, 0.40f},  {0.98f, 1.54f, 0.45f},  {1.56f, 1.00f, 0.42f},  {2.00f, 0.38f, 0.28f},
    {2.17f, -0.28f, 0.17f}, {2.10f, -0.80f, 0.20f}, {1.88f, -1.04f, 0.36f}, {1.58f, -0.80f, 0.32f},
    {1.38f, -0.24f, 0.18f}, {1.37f, 0.50f, 0.12f},  {1.55f, 1.70f, 0.11f},  {1.82f, 3.30f, 0.11f},
    {2.02f, 4.55f, 0.11f},  {1.96f, 5.22f, 0.11f},  {1.52f, 5.58f, 0.10f},  {1.00f, 5.50f, 0.11f},
    {0.76f, 5.12f, 0.12f},
};

// The bass clef, from the ball on the F line, over the top and down to the tail.
constexpr Knot bassLine[] = {
    {0.24f, 1.02f, 0.12f}, {0.32f, 0.52f, 0.14f}, {0.68f, 0.17f, 0.13f}, {1.20f, 0.10f, 0.15f},
    {1.72f, 0.40f, 0.38f}, {1.94f, 1.06f, 0.54f}, {1.76f, 1.86f, 0.46f}, {1.26f, 2.60f, 0.27f},
    {0.66f, 3.10f, 0.14f}, {0.12f, 3.42f, 0.06f},
};

constexpr Knot flatBowl[] = {
    {2.4f, 8.3f, 0.7f}, {3.7f, 7.1f, 0.9f},  {5.3f, 7.2f, 1.5f},
    {5.7f, 8.8f, 1.8f}, {4.4f, 10.9f, 1.3f}, {2.3f, 12.6f, 0.7f},
};

/** On a spline through all knots; whole numbers are the knots themselves. */
Knot knotAt(std::span<const Knot> knots, float place)
{
    const int last = int(knots.size()) - 1, i = std::clamp(int(place), 0, last - 1);
    const float t = place - float(i);
    const auto blend = [&](float Knot::*part) {
        const auto at = [&](int k) { return knots[size_t(std::clamp(i + k, 0, last))].*part; };
        const float rise = at(1) - at(0), slope0 = (at(1) - at(-1)) / 2, slope1 = (at(2) - at(0)) / 2;
        return at(0) + t * (slope0 + t * (3 * rise - 2 * slope0 - slope1 + t * (slope0 + slope1 - 2 * rise)));
    };
    return {blend(&Knot::x), blend(&Knot::y), blend(&Knot::width)};
}

Point leftEdgeAt(std::span<const Knot> knots, float place, float direction)
{
    const float nearby = 0.01f * direction;
    const Knot here = knotAt(knots, place), before = knotAt(knots, place - nearby),
               after = knotAt(knots, place + nearby);
    const Point left(after.y - before.y, before.x - after.x);
    return Point(here.x, here.y) + left * (here.width / 2 / left.getDistanceFromOrigin());
}

void addPenLine(juce::Path& path, std::span<const Knot> knots)
{
    constexpr int stepsPerKnot = 8;
    const int steps = int(knots.size() - 1) * stepsPerKnot;
    path.startNewSubPath(leftEdgeAt(knots, 0, 1));
    for (int i = 1; i <= steps; ++i) path.lineTo(leftEdgeAt(knots, float(i) / stepsPerKnot, 1));
    for (int i = steps; i >= 0; --i) path.lineTo(leftEdgeAt(knots, float(i) / stepsPerKnot, -1));
    path.closeSubPath();
}

void addDot(juce::Path& path, Point centre, float radius)
{
    path.addEllipse(centre.x - radius, centre.y - radius, 2 * radius, 2 * radius);
}

/** A bar with upright ends. */
void addBar(juce::Path& path, Point topLeft, Point topRight, float height)
{
    path.addQuadrilateral(topLeft.x, topLeft.y, topRight.x, topRight.y, topRight.x, topRight.y + height,
                          topLeft.x, topLeft.y + height);
}

}

juce::Path makeTrebleClef()
{
    juce::Path clef;
    addPenLine(clef, trebleLine);
    addDot(clef, {1.09f, 5.02f}, 0.39f);
    return clef;
}

juce::Path makeBassClef()
{
    juce::Path clef;
    addPenLine(clef, bassLine);
    addDot(clef, {0.56f, 1.04f}, 0.38f);
    for (const float across : {0.5f, 1.5f}) addDot(clef, {2.62f, across}, 0.19f);
    return clef;
}

// The stems stand on whole pixels, where they are sharp.

juce::Path makeSharp()
{
    juce::Path sharp;
    addBar(sharp, {2, 1}, {3, 1}, 12);
    addBar(sharp, {5, 0}, {6, 0}, 12);
    for (const float across : {4.2f, 8.6f}) addBar(sharp, {0.6f, across}, {7.4f, across - 1.8f}, 1.9f);
    return sharp;
}

juce::Path makeFlat()
{
    juce::Path flat;
    addBar(flat, {2, 0}, {3, 0}, 12.6f);
    addPenLine(flat, flatBowl);
    return flat;
}
