// The picture of a score: notes as bars with their accidentals, and the outlines that follow a drag.

#include "editors/framework/drawing/colours.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/views/score/backdrop.h"
#include "editors/views/score/glyphs.h"
#include "editors/views/score/scoreEditor.h"

namespace {

/** An accidental that is rendered once and copied before each note that needs it. */
class AccidentalStamp
{
public:
    /** `rise` is how far it reaches beyond the bar of its note, towards the high pitches. */
    AccidentalStamp(const juce::Path& glyph, int rise, const Axes& axes, juce::Colour colour)
        : axes(axes), rise(rise)
    {
        const Axes own{axes.vertical, accidentalWidth, accidentalHeight};
        image = {juce::Image::ARGB, own.width(), own.height(), true, juce::SoftwareImageType()};
        juce::Graphics g(image);
        g.setColour(colour.withAlpha(1.0f));
        g.fillPath(glyph, own.transform());
    }

    void drawBefore(juce::Graphics& g, PixelRange along, PixelRange bar) const
    {
        const juce::Rectangle<int> place =
            axes.area(saturatedInt(along.lower) - accidentalWidth, saturatedInt(bar.lower) - rise,
                      accidentalWidth, accidentalHeight);
        g.setOpacity(1);
        g.drawImageAt(image, place.getX(), place.getY());
    }

private:
    const Axes axes;
    const int rise;
    juce::Image image;
};

/** The pixels that a note covers along the domain: whole pixels, and at least one. */
PixelRange lengthOf(const Scale& domain, Note note, double startMoved = 0, double endMoved = 0)
{
    const double start = std::trunc(domain.toPixel(note.time) + startMoved);
    return {start, std::max(start + 1, std::trunc(domain.toPixel(note.end()) + endMoved))};
}

/** A colour of the gradient that leads from black through the view's two colours to white. */
juce::Colour gradientAt(float share, const EditorColours& colours)
{
    constexpr float third = 0.33f;
    const juce::Colour stops[] = {juce::Colours::black, colours.gradientStart, colours.gradientEnd,
                                  juce::Colours::white};
    const int part = std::min(int(share / third), 2);
    return stops[part].interpolatedWith(stops[part + 1], share / third - float(part));
}

}

void ScoreEditor::drawBackground(Graphics& g)
{
    if (!isShownSuperposed()) g.fillAll(colours.background);
    drawDomainGrid(g);
    drawPitchGrid(g, getPitchAxis(), colours);
}

void ScoreEditor::drawRangeRuler(Graphics& g)
{
    fillRuler(g, *this);
    drawPitchRuler(g, getRulerAxes(*this), getPitchAxis(), colours);
}

bool ScoreEditor::isColoured(const Notes& notes) const
{
    return colouring().column >= 0 && colouring().column < notes.frames.cols;
}

juce::Colour ScoreEditor::getNoteColour(const Notes& notes, int index) const
{
    const Parameter& colour = colouring();
    if (!isColoured(notes)) return selection.contains(index) ? getSelectionColour() : colours.foreground;
    const float share = float(shareOf(notes.field(index, colour.column, 0), colour.display.range));
    switch (colourScale) {
    case ColourScale::rainbow: return Colour::fromHSV(share, 1, 1, 1);
    case ColourScale::fadingRainbow: return Colour::fromHSV(share, 1, 1, share);
    case ColourScale::gradient: return gradientAt(share, colours);
    case ColourScale::foreground: break;
    }
    return colours.foreground.withAlpha(share);
}

void ScoreEditor::drawInDisplayMode(Graphics& g, WexaData of)
{
    const Notes notes(score(), of);
    const PitchAxis pitches = getPitchAxis();
    const Axes& axes = pitches.axes;
    const Scale times = getPlot().domain;
    const AccidentalStamp sharp(makeSharp(), 5, axes, colours.foreground),
        flat(makeFlat(), 8, axes, colours.foreground);

    const FrameRange shown =
        finder.findSounding(notes, {times.toValue(0), times.toValue(axes.length + accidentalWidth)});
    for (int i = shown.first; i < shown.end(); ++i) {
        const Note note = notes[i];
        const PixelRange along = lengthOf(times, note);
        if (!bounds.shown.contains(note.pitch) || !(along.upper > 0)) continue;
        const PixelRange bar = pitches.bar(note.pitch);
        if (isColoured(notes) && selection.contains(i)) {
            // A note keeps its colour when it is selected, and gets a rim of one pixel.
            g.setColour(getSelectionColour());
            axes.fill(g, {along.lower - 1, along.upper + 1}, {bar.lower - 1, bar.upper + 1});
        }
        g.setColour(getNoteColour(notes, i));
        axes.fill(g, along, bar);
        const Accidental accidental = onStaves ? accidentalOf(saturatedInt(note.pitch)) : Accidental::none;
        if (accidental != Accidental::none)
            (accidental == Accidental::sharp ? sharp : flat).drawBefore(g, along, bar);
    }
}

bool ScoreEditor::drawGesture(Graphics& g)
{
    if (isAreaSelecting()) {
        g.setColour(getSelectionColour().withAlpha(0.3f));
        g.fillRect(rubberBand);
    } else if (isDragging()) {
        g.setColour(colours.background.contrasting(0.15f));
        drawDragPreview(g);
    }
    return isAreaSelecting() || isDragging();
}

void ScoreEditor::drawDragPreview(Graphics& g) const
{
    const Notes notes(score(), data);
    const PitchAxis pitches = getPitchAxis();
    const Scale times = getPlot().domain;
    for (const int index : selection.ascending()) {
        if (index >= notes.size()) break;
        const Note note = notes[index];
        const PixelRange along =
            lengthOf(times, note, drag.lengthens ? 0 : drag.offset.along, drag.offset.along);
        const double start = std::trunc(pitches.bar(note.pitch).lower) + drag.offset.across - 1;
        const auto outline = pitches.axes.rectangle(along, {start, start + 5});
        if (!outline.isEmpty()) g.drawRect(outline, 2);
    }
}
