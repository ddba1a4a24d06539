// The shapes of markers and the places of labels, as tables.

#include "editors/views/scatter/lettering.h"

namespace scatter {

namespace {

using Stroke = std::vector<juce::Point<float>>;

// A marker made of polylines, in pixels from the point's centre with y pointing down. A closed
// shape has to repeat its first vertex, since only consecutive vertices are joined.
struct Marker
{
    bool turns; // with the orientation
    std::vector<Stroke> strokes;
};

// The order is the numbering: type 1 is the first letter, type 5 the last.
constexpr const char* letterMarkers[] = {"+", "o", "*", ".", "x"};
// Separates the two tables: the letters come before it, and type 7 is the first entry of
// lineMarkers.
constexpr int squareType = 6;

// The types behind the square.
const Marker lineMarkers[] = {
    {true, {{{-3, 0}, {0, -4}, {3, 0}, {0, 4}, {-3, 0}}}},
    {true, {{{-3, 2}, {0, -3}, {3, 2}}}},
    {true, {{{-3, -2}, {0, 3}, {3, -2}}}},
    {true, {{{-2, -3}, {3, 0}, {-2, 3}}}},
    {true, {{{2, -3}, {-3, 0}, {2, 3}}}},
    {false, {{{-3, 3}, {0, -5}, {3, 3}, {-4, -2}, {4, -2}, {-3, 3}}}},
    {false, {{{-3, 3}, {0, -4}, {3, 3}, {-3, 3}}, {{-3, -2}, {3, -2}, {0, 5}, {-3, -2}}}},
};

/** So many halves of the text's width or height, and so many pixels more. */
struct Shift
{
    int halves, pixels;

    // Multiplies before it halves, so that two halves of an odd size are the whole: -2 halves of
    // 15 are -15, not -14. One half of it is rounded towards zero, to -7.
    int of(int size) const { return halves * size / 2 + pixels; }
};

struct LabelPlace
{
    Shift start, baseline;         // in the horizontal orientation
    Shift turnedFoot, turnedStart; // x and y in the vertical one
};

// The index is the value of labelPosition, so the order must stay. To the left, a text 30 pixels
// wide starts at -30 - 4 = -34 and ends 4 pixels before the anchor.
constexpr LabelPlace labelPlaces[] = {
    {{-1, 0}, {1, -2}, {-1, 1}, {-1, 0}},   // centred
    {{-1, 0}, {0, -3}, {0, 0}, {-1, 0}},    // above
    {{-1, 0}, {2, 2}, {-2, 0}, {-1, 0}},    // below
    {{-2, -4}, {1, -3}, {-1, 0}, {-2, -2}}, // left
    {{0, 4}, {1, -3}, {-1, 0}, {0, 2}},     // right
    {{-2, -2}, {0, -2}, {0, -2}, {-2, -2}}, // above left
    {{0, 2}, {0, -2}, {0, -2}, {0, 2}},     // above right
    {{-2, -2}, {2, 0}, {-2, 2}, {-2, -2}},  // below left
    {{0, 2}, {2, 0}, {-2, 2}, {0, 2}},      // below right
};

/** The entry that a number chooses; the first for any number that has none. */
template <typename T, size_t size>
const T& entryOf(const T (&table)[size], double number)
{
    // A negative number wraps round to a huge size_t, so the one comparison below catches both
    // ends of the table.
    const auto index = size_t(saturatedInt(number));
    return table[index < size ? index : 0];
}

juce::Font fontOf(const Figures& figures, int point)
{
    using juce::Font;
    // A table is needed because JUCE's style flags are bits: 3 would mean bold and italic there,
    // but chooses underlined here.
    constexpr int styles[] = {Font::plain, Font::bold, Font::italic, Font::underlined};
    return {float(ValueRange{0.1, 10000}.clamp(figures.scalar(labelFontSize, point))),
            entryOf(styles, figures.scalar(labelFontStyle, point))};
}

Place anchorOf(const Figures& figures, int point)
{
    const Plot& plot = figures.plot;
    // The offset is in units of the axes. Converting it alone would include the position of the
    // origin, so the converted origin is subtracted: 140 - 100 leaves 40 pixels.
    const Place offset =
        plot.axes.toXY(plot.at(figures.scalar(labelXOffset, point), figures.scalar(labelYOffset, point))) -
        plot.axes.toXY(plot.at(0, 0));
    const Place centre = figures.centre(point);
    // Truncated one by one, so the label keeps the same whole number of pixels from its point
    // wherever that lies: 10.6 and 0.6 give 10, though their sum would give 11.
    return {std::trunc(centre.x) + std::trunc(offset.x), std::trunc(centre.y) + std::trunc(offset.y)};
}

}

void drawTypeMarker(juce::Graphics& g, juce::Point<float> centre, int type, bool vertical)
{
    if (type == squareType) return g.drawRect(int(centre.x - 3), int(centre.y - 3), 6, 6);
    // For type 0 and below, the subtraction wraps round to a huge index. It fails this test and
    // the one for lineMarkers, and nothing is drawn.
    if (const auto letter = size_t(type - 1); letter < std::size(letterMarkers)) {
        const juce::Font font(10.0f);
        g.setFont(font);
        const int half = font.getStringWidth(letterMarkers[letter]) / 2;
        return g.drawSingleLineText(letterMarkers[letter], int(centre.x) - half, int(centre.y) + 4);
    }
    const auto index = size_t(type - squareType - 1);
    if (index >= std::size(lineMarkers)) return;
    const auto place = [&](juce::Point<float> p) {
        // A quarter turn clockwise: the tip of the upward arrowhead, (0, -3), goes to (3, 0) and
        // points to the right.
        return centre + (vertical && lineMarkers[index].turns ? juce::Point(-p.y, p.x) : p);
    };
    for (const Stroke& stroke : lineMarkers[index].strokes)
        for (size_t i = 1; i < stroke.size(); ++i) g.drawLine({place(stroke[i - 1]), place(stroke[i])});
}

void drawPointLabel(juce::Graphics& g, const Figures& figures, int point)
{
    const juce::String& text = figures.cloud.labels()[size_t(point)];
    if (text.isEmpty()) return;
    const juce::Font font = fontOf(figures, point);
    const Place anchor = anchorOf(figures, point);
    // A generous estimate of the text's length that spares measuring labels out of view. It is
    // doubled below because the text may extend to either side of the anchor: 5 letters of height
    // 12 reach 16 * 6 = 96 pixels, so the box is 192 wide.
    const double reach = (font.getHeight() + 4.0) * (text.length() + 1);
    if (!figures.isVisible(anchor, {2 * reach, 2 * reach})) return;

    const int textWidth = font.getStringWidth(text), fontHeight = int(font.getHeight());
    // Takes a quarter off larger fonts, so that the label is placed by less than the full line
    // height: 16 counts as 12, but 14 stays 14.
    const int textHeight = fontHeight > 14 ? fontHeight - fontHeight / 4 : fontHeight;
    const LabelPlace& place = entryOf(labelPlaces, figures.scalar(labelPosition, point));
    const juce::Point<int> at = reachable(anchor).toInt();
    g.setFont(font);
    if (!figures.plot.axes.vertical)
        return g.drawSingleLineText(text, at.x + place.start.of(textWidth),
                                    at.y + place.baseline.of(textHeight));

    // After the clockwise turn, the top of the letters is on the right. The text height therefore
    // leads from the foot to the top, where the turned coordinates begin; the baseline follows one
    // ascent below it.
    const juce::Point<int> top =
        at.translated(place.turnedFoot.of(textHeight) + textHeight, place.turnedStart.of(textWidth));
    // Takes the rotation back on return, so that whatever the caller draws next isn't turned as
    // well.
    const juce::Graphics::ScopedSaveState saved(g);
    g.addTransform(juce::AffineTransform::rotation(juce::MathConstants<float>::halfPi).translated(top));
    g.drawSingleLineText(text, 0, juce::roundToInt(font.getAscent()));
}

}
