// The staves and the two mappings. The staves take 12 of 14 equal parts of the breadth.

#include "editors/views/score/pitchAxis.h"

namespace {

using enum StaffElement::Kind;

constexpr StaffElement elements[] = {
    {{0, 9}, bass, 0},       {{10, 18}, gap, 5},        {{19, 33}, bass, 7},      {{34, 42}, gap, 12},
    {{43, 57}, bass, 14},    {{58, 62}, middleGap, 19}, {{63, 78}, treble, 20},   {{79, 86}, gap, 25},
    {{87, 102}, treble, 27}, {{103, 110}, gap, 32},     {{111, 127}, treble, 34},
};

constexpr int stepOfPitchClass[12] = {0, 0, 1, 2, 2, 3, 3, 4, 4, 5, 6, 6};
constexpr int naturalOfStep[7] = {0, 2, 4, 5, 7, 9, 11};
constexpr int alteredOfStep[7] = {0, 1, 3, 5, 6, 8, 10};
constexpr double alteredShare = 0.1;
constexpr double positionOfPitch0 = 1.5;
constexpr double noteLift = 1.0 / 12; // staff spaces

double marginOf(const Axes& axes)
{
    return axes.breadth / 14.0;
}

/** The place of a pitch, in staff spaces above the lowest line. */
double positionOf(double pitch)
{
    const int whole = saturatedInt(pitch);
    const int steps = 7 * (whole / 12) + stepOfPitchClass[std::max(whole % 12, 0)];
    return positionOfPitch0 + steps / 2.0 + noteLift;
}

double pitchAt(double position)
{
    const double steps = 2 * (position - positionOfPitch0);
    const int whole = saturatedInt(steps), step = std::max(whole % 7, 0);
    return 12.0 * (whole / 7) + (steps - whole < alteredShare ? alteredOfStep : naturalOfStep)[step];
}

Interval<int> wholePitches(ValueRange pitches)
{
    return {saturatedInt(pitches.lower), saturatedInt(pitches.upper)};
}

Interval<int> groupOf(double pitch, bool onStaves)
{
    const int whole = int(allPitches.clamp(pitch)), c = whole - whole % 12;
    if (!onStaves) return {c, std::min(c + 11, int(allPitches.upper))};
    return std::ranges::find_if(elements, [&](const StaffElement& e) { return e.pitches.contains(whole); })
        ->pitches;
}

}

Accidental accidentalOf(int pitch)
{
    const int pitchClass = std::max(pitch % 12, 0), natural = naturalOfStep[stepOfPitchClass[pitchClass]];
    if (pitchClass == natural) return Accidental::none;
    return pitchClass > natural ? Accidental::sharp : Accidental::flat;
}

ValueRange fitPitchBounds(ValueRange pitches, bool onStaves)
{
    if (pitches.extent() < 0) return allPitches;
    return {double(groupOf(pitches.lower, onStaves).lower), double(groupOf(pitches.upper, onStaves).upper)};
}

PitchAxis::PitchAxis(Axes axes, ValueRange bounds, int inset, bool onStaves)
    : axes(axes), bounds(bounds), onStaves(onStaves), staffSpace(measureStaffSpace()),
      roll(Scale::falling(bounds, {double(inset), double(axes.breadth - inset)}))
{}

std::span<const StaffElement> PitchAxis::shownElements() const
{
    const Interval<int> shown = wholePitches(bounds);
    std::span<const StaffElement> found = elements;
    while (!found.empty() && found.front().pitches.upper < shown.lower) found = found.subspan(1);
    while (!found.empty() && found.back().pitches.lower > shown.upper) found = found.first(found.size() - 1);
    return found;
}

double PitchAxis::measureStaffSpace() const
{
    int spaces = 0;
    for (const StaffElement& element : shownElements()) spaces += element.spaces();
    return 12 * marginOf(axes) / oneIfZero(spaces);
}

double PitchAxis::staffOffset() const
{
    return bounds.lower > 0 ? staffSpace * positionOf(bounds.lower) : 0;
}

double PitchAxis::lineAcross(double position) const
{
    return 13 * marginOf(axes) - position * staffSpace + std::trunc(staffOffset());
}

double PitchAxis::exactlyAcross(double pitch) const
{
    if (!onStaves) return roll.toPixel(pitch);
    return 13 * marginOf(axes) - positionOf(pitch) * staffSpace + staffOffset();
}

double PitchAxis::across(double pitch) const
{
    return axes.vertical && !onStaves ? std::trunc(exactlyAcross(pitch)) : exactlyAcross(pitch);
}

double PitchAxis::moved(double pitch, double by) const
{
    const double reached = pitchAcross(exactlyAcross(pitch) + by);
    return by < 0 ? std::max(reached, pitch) : std::min(reached, pitch);
}

double PitchAxis::toPixel(double pitch) const
{
    return flip(across(pitch));
}

double PitchAxis::pitchAcross(double across) const
{
    if (!onStaves) return roll.toValue(across);
    return pitchAt((13 * marginOf(axes) + staffOffset() - across) / oneIfZero(staffSpace));
}

double PitchAxis::toPitch(double pixel) const
{
    return pitchAcross(flip(pixel));
}

PixelRange PitchAxis::bar(double pitch) const
{
    const double start = axes.vertical ? std::ceil(across(pitch)) - 2 : across(pitch) - 1;
    return {start, start + 3};
}

Interval<int> PitchAxis::shownPitches() const
{
    return wholePitches({std::max(bounds.lower, allPitches.lower), std::min(bounds.upper, allPitches.upper)});
}
