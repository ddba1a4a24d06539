// Where pitches lie in a score: evenly in a piano roll, or by diatonic steps on six staves.
//
// On staves a black key shares the place of a white one, so the way back from a pixel needs a rule: the lowest
// tenth of a step is the altered note. Notes are drawn a sixth into their step, and so stay what they look like.
#pragma once

#include "editors/framework/drawing/axes.h"

#include <span>

/** MIDI note numbers. */
inline constexpr ValueRange allPitches{0, 127};

enum class Accidental
{
    none,
    sharp,
    flat
};

Accidental accidentalOf(int pitch);

/** A staff, or the gap between two. */
struct StaffElement
{
    enum Kind
    {
        bass,
        treble,
        gap,
        middleGap
    };

    Interval<int> pitches;
    Kind kind;
    int position; // its lowest line (a gap's outer lines are the staves'), in staff spaces from the bottom

    int spaces() const { return kind == gap ? 3 : kind == middleGap ? 2 : 4; }
    bool isStaff() const { return kind == bass || kind == treble; }
};

/** Widens some pitches to whole octaves, or to whole staves and gaps. */
ValueRange fitPitchBounds(ValueRange pitches, bool onStaves);

class PitchAxis
{
public:
    PitchAxis(Axes, ValueRange bounds, int inset, bool onStaves);

    /** A pixel is an x or a y, as the orientation has it. */
    double toPixel(double pitch) const;
    double toPitch(double pixel) const;
    double across(double pitch) const;
    /**
        The pitch that lies so much further across than another, also where none is shown. It never lies the other
        way: a sharp is drawn at the place of the white key below it, which a small move up would otherwise give.
    */
    double moved(double pitch, double by) const;
    /** The three pixels that a note takes across. */
    PixelRange bar(double pitch) const;
    /** The bounds as whole pitches that exist. */
    Interval<int> shownPitches() const;

    // On staves

    /** The staves and gaps in sight, from the lowest. */
    std::span<const StaffElement> shownElements() const;
    double lineAcross(double position) const;

    const Axes axes;
    const ValueRange bounds;
    const bool onStaves;
    const double staffSpace; // pixels

private:
    double flip(double place) const { return axes.vertical ? axes.breadth - place : place; }
    double exactlyAcross(double pitch) const;
    double pitchAcross(double across) const;
    double measureStaffSpace() const;
    /** How far the staves are moved so that the lowest shown pitch is at the margin. */
    double staffOffset() const;

    const Scale roll;
};
