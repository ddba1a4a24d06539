// How markers look: "slight", a line with translucent bands, or "solid", a rounded block, each with up to
// three rows of text; and the plain shapes by which drags and highlights show them.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/views/markers/roles.h"

enum class MarkerShape
{
    slight,
    solid
};

/** Where a marker lies along the domain. */
struct MarkerPixels
{
    MarkerPixels(const Marker&, const Scale& domain);

    /** The same marker, moved by so many pixels and set on whole pixels. */
    MarkerPixels shifted(double pixels) const;
    PixelRange extent() const { return {std::min(time, offset), std::max(end, offset)}; }
    bool operator==(const MarkerPixels&) const = default;

    double time;
    double end;    // the time's pixel, without a duration
    double offset; // the same, without an offset
};

/** A rounded band in the current colour, as broad as markers of that shape are. */
void fillMarkerBand(juce::Graphics&, const Axes&, MarkerShape, PixelRange along);
/** The whole marker in the current colour, without outline and texts. */
void fillMarkerShape(juce::Graphics&, const Axes&, MarkerShape, const MarkerPixels&);

struct MarkerLook
{
    MarkerShape shape;
    const Parameter* colour; // null when markers have no colours of their own
    juce::Font font;
};

/** Draws the markers of one track. They must come in their order, since later texts cover earlier ones. */
class MarkerPainter
{
public:
    /** Where there are more markers than pixels, only those are drawn that add something to their pixel. */
    MarkerPainter(juce::Graphics&, const WexaEditor&, WexaData of, const MarkerLook&, int numMarkers);

    void draw(const Marker&, bool selected);

private:
    struct Colours
    {
        juce::Colour line, band, offsetBand;
    };

    /** What has been drawn for the markers of one pixel. */
    struct Crowd
    {
        double pixel = -HUGE_VAL;
        PixelRange extent;
        bool hasSelected = false;
    };

    bool joinCrowd(const MarkerPixels&, bool selected);
    Colours coloursOf(const Marker&, bool selected) const;
    void drawBands(const MarkerPixels&, const Colours&) const;
    void drawLine(double along, juce::Colour);
    void drawSelectionMark(double along, juce::Colour) const;
    void drawBlock(const MarkerPixels&, const Colours&) const;
    void drawDashes(double along, PixelRange across) const;
    juce::StringArray textsOf(const Marker&) const;
    std::optional<juce::Colour> textBoxColour(const MarkerPixels&, const Colours&, bool selected) const;
    void drawTexts(const Marker&, double along, juce::Colour, std::optional<juce::Colour> box);

    juce::Graphics& g;
    const WexaEditor& view;
    const MarkerLook look;
    const Plot plot;
    const Axes& axes;
    const bool isSolid, isThick, isDense;
    const int halfThickness;
    const juce::Colour trackColour;
    float bandAlpha = 1;

    Crowd crowd;
    double lastLine = -HUGE_VAL;
    double lastTextEnd = 0;
};
