// The staves are drawn by one routine in the view and in the ruler, so that their lines meet.

#include "editors/views/score/backdrop.h"

#include "editors/views/score/glyphs.h"

namespace {

using juce::Graphics;

constexpr double systemStart = 7, faintBarLine = 34; // along the ruler
constexpr double keysStart = 11, blackKeyLength = 16, whiteKeyLength = 24;

juce::Colour faint(juce::Colour stave)
{
    return stave.withAlpha(0.2f);
}

/** Centred on its place, and so not always sharp: evenly spaced lines look evenly spaced. */
void softLine(Graphics& g, const Axes& axes, double across, PixelRange along)
{
    axes.fill(g, along, {across - 0.5, across + 0.5});
}

/** Where the two outer lines of a piano roll lie. */
PixelRange borderOf(const PitchAxis& pitches)
{
    const auto [lowest, highest] = pitches.shownPitches();
    return {pitches.across(highest) - 3, pitches.across(lowest) + (pitches.axes.vertical ? 1 : 2)};
}

void drawRollGrid(Graphics& g, const PitchAxis& pitches, juce::Colour stave)
{
    constexpr int third = 3;
    const Axes& axes = pitches.axes;
    const auto [lowest, highest] = pitches.shownPitches();
    const auto linesFrom = [&](int first, int step) {
        for (int pitch = first; pitch <= highest; pitch += step)
            softLine(g, axes, pitches.across(pitch), axes.wholeLength());
    };
    const int c = lowest - lowest % 12;
    g.setColour(faint(stave));
    if (axes.vertical || pitches.across(0) - pitches.across(third) > 2)
        linesFrom(std::max(c + third, lowest), third);
    g.setColour(stave);
    linesFrom(c + 12, 12);
    const PixelRange border = borderOf(pitches);
    for (const double across : {border.lower, border.upper}) softLine(g, axes, across, axes.wholeLength());
}

void drawKeyboard(Graphics& g, const Axes& ruler, const PitchAxis& pitches, const EditorColours& colours)
{
    const auto [lowest, highest] = pitches.shownPitches();
    const double half =
        (highest > lowest ? std::abs(pitches.across(lowest) - pitches.across(highest)) / (highest - lowest)
                          : 1) /
        2;
    for (int pitch = highest; pitch >= lowest; --pitch) {
        const bool isBlack = accidentalOf(pitch) != Accidental::none;
        const double middle = pitches.across(pitch);
        g.setColour(isBlack ? colours.stave : colours.background.withAlpha(1.0f));
        ruler.fill(g, {keysStart, keysStart + (isBlack ? blackKeyLength : whiteKeyLength)},
                   ruler.vertical ? PixelRange{middle - 3, middle}
                                  : PixelRange{middle - half, middle + half});
    }

    const PixelRange border = borderOf(pitches);
    const PixelRange across{std::max(border.lower, 0.0), std::min(border.upper, ruler.breadth - 1.0)};
    const PixelRange along{keysStart, keysStart + whiteKeyLength};
    g.setColour(colours.stave);
    for (const double edge : {across.lower, across.upper}) softLine(g, ruler, edge, along);
    for (const double edge : {along.lower, along.upper}) ruler.lineAcross(g, edge - 1, across);
}

/** The positions of an element's outer lines; those of a gap belong to the staves beside it. */
Interval<int> linesOf(const StaffElement& element)
{
    const int lowest = element.isStaff() ? element.position : element.position - 1;
    return {lowest, lowest + element.spaces()};
}

void drawLines(Graphics& g, const Axes& axes, const PitchAxis& pitches, const StaffElement& element,
               double start)
{
    const bool isMiddleC = element.kind == StaffElement::middleGap;
    const auto [lowest, highest] =
        isMiddleC ? Interval<int>{element.position, element.position} : linesOf(element);
    for (int position = lowest; position <= highest; ++position)
        axes.lineAlong(g, pitches.lineAcross(position), {start, double(axes.length)});
}

/** The gaps come first, since they share lines with the staves. */
void drawStaves(Graphics& g, const Axes& axes, const PitchAxis& pitches, juce::Colour stave, double start)
{
    for (const bool staves : {false, true}) {
        g.setColour(staves ? stave : faint(stave));
        for (const StaffElement& element : pitches.shownElements())
            if (element.isStaff() == staves) drawLines(g, axes, pitches, element, start);
    }
}

void drawBarLines(Graphics& g, const Axes& ruler, const PitchAxis& pitches, juce::Colour stave)
{
    const std::span<const StaffElement> shown = pitches.shownElements();
    if (shown.empty()) return;
    const PixelRange across{pitches.lineAcross(linesOf(shown.back()).upper),
                            pitches.lineAcross(linesOf(shown.front()).lower)};
    g.setColour(stave);
    ruler.lineAcross(g, systemStart, across);
    g.setColour(faint(stave));
    ruler.lineAcross(g, faintBarLine, across);
}

/** Draws the clefs. They end at the view's edge, and are narrowed to fit the ruler. */
void drawClefs(Graphics& g, const Axes& ruler, const PitchAxis& pitches)
{
    const float space = float(pitches.staffSpace), width = std::min(clefWidth * space, float(ruler.length));
    for (const StaffElement& element : pitches.shownElements()) {
        if (!element.isStaff()) continue;
        const float top = float(pitches.lineAcross(linesOf(element).upper));
        g.fillPath(element.kind == StaffElement::treble ? makeTrebleClef() : makeBassClef(),
                   juce::AffineTransform::scale(width / clefWidth, space)
                       .translated(float(ruler.length) - width, top)
                       .followedBy(ruler.transform()));
    }
}

}

void drawPitchGrid(Graphics& g, const PitchAxis& pitches, const EditorColours& colours)
{
    if (pitches.onStaves) return drawStaves(g, pitches.axes, pitches, colours.stave, 0);
    drawRollGrid(g, pitches, colours.stave);
}

void drawPitchRuler(Graphics& g, const Axes& ruler, const PitchAxis& pitches, const EditorColours& colours)
{
    if (!pitches.onStaves) return drawKeyboard(g, ruler, pitches, colours);
    drawStaves(g, ruler, pitches, colours.stave, systemStart);
    drawBarLines(g, ruler, pitches, colours.stave);
    g.setColour(colours.foreground);
    drawClefs(g, ruler, pitches);
}
