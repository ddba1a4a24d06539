// Breaks a text into lines and measures them. Neighbouring characters of one look are measured together,
// since their widths added up can be more than what is drawn: some pairs of letters are moved closer to each
// other.

#include "editors/widgets/textLines.h"

TextLines::TextLines(const TypedText& typed, const juce::Font& font, int width) : typed(typed)
{
    const juce::String& text = typed.getText();
    for (int start = 0; start < text.length() || lines.empty(); start = lines.back().end)
        addLine(start, findEnd(start, width), font);
    if (typed.hasLines && text.endsWithChar('\n')) addLine(text.length(), text.length(), font);
}

void TextLines::addLine(int start, int end, const juce::Font& font)
{
    Line line{start, end, lines.empty() ? 0 : getHeight(), 0, 0};
    const auto makeRoomFor = [&](const juce::Font& used) {
        line.height = std::max(line.height, juce::roundToInt(used.getHeight()));
        line.ascent = std::max(line.ascent, juce::roundToInt(used.getAscent()));
    };
    typed.getLooks().forEachRun({start, end}, [&](auto, const TextLook& look) { makeRoomFor(look.font); });
    if (start == end) makeRoomFor(font);
    lines.push_back(line);
}

int TextLines::findEnd(int start, int width) const
{
    const juce::String& text = typed.getText();
    const auto behind = [&](int found) { return found < 0 ? text.length() : found; };
    const int lineBreak = typed.hasLines ? behind(text.indexOfChar(start, '\n')) : text.length();
    const int end = std::min(lineBreak + 1, text.length());
    if (width == endless) return end;

    for (int broken = start, place = start; place < lineBreak; broken = place) {
        const int wordEnd = std::min(behind(text.indexOfAnyOf(" \t", place)), lineBreak);
        if (broken > start && getWidthOf({start, wordEnd}) > width) return broken;
        for (place = wordEnd; place < lineBreak && juce::CharacterFunctions::isWhitespace(text[place]);)
            ++place;
    }
    return end;
}

int TextLines::getWidthOf(Interval<int> characters) const
{
    int width = 0;
    typed.getLooks().forEachRun(characters, [&](Interval<int> part, const TextLook& look) {
        width += look.font.getStringWidth(typed.getText().substring(part.lower, part.upper));
    });
    return width;
}

const TextLines::Line& TextLines::getLineOf(int position) const
{
    return *(std::ranges::upper_bound(lines, std::max(position, 0), {}, &Line::start) - 1);
}

/** In front of the line break, or of the blank at which the line was broken. */
int TextLines::getLastPlace(const Line& line) const
{
    return &line == &lines.back() ? line.end : line.end - 1;
}

int TextLines::getWidth() const
{
    int width = 0;
    for (const Line& line : lines) width = std::max(width, getWidthOf({line.start, getLastPlace(line)}));
    return width;
}

juce::Rectangle<int> TextLines::getCaretArea(int position) const
{
    const Line& line = getLineOf(position);
    return {getWidthOf({line.start, position}), line.top, 0, line.height};
}

int TextLines::getPositionAt(juce::Point<int> pixel) const
{
    const auto below = std::ranges::upper_bound(lines, pixel.y, {}, &Line::top);
    const Line& line = below == lines.begin() ? lines.front() : *(below - 1);
    const auto edge = [&](int position) { return getWidthOf({line.start, position}); };
    int position = line.start;
    while (position < getLastPlace(line) && edge(position) + edge(position + 1) < 2 * pixel.x) ++position;
    return position;
}

Interval<int> TextLines::getLineAround(int position) const
{
    const Line& line = getLineOf(position);
    return {line.start, getLastPlace(line)};
}

std::vector<juce::Rectangle<int>> TextLines::getAreasOf(Interval<int> selection) const
{
    std::vector<juce::Rectangle<int>> areas;
    for (const Line& line : lines) {
        const int from = std::max(line.start, selection.lower),
                  to = std::min(getLastPlace(line), selection.upper);
        if (from >= to) continue;
        const int left = getWidthOf({line.start, from});
        areas.emplace_back(left, line.top, getWidthOf({line.start, to}) - left, line.height);
    }
    return areas;
}

void TextLines::draw(juce::Graphics& g, juce::Point<int> origin, const juce::Colour* colour) const
{
    for (const Line& line : lines)
        typed.getLooks().forEachRun(
            {line.start, getLastPlace(line)}, [&](Interval<int> part, const TextLook& look) {
                g.setFont(look.font);
                g.setColour(colour ? *colour : look.colour);
                g.drawSingleLineText(typed.getText().substring(part.lower, part.upper),
                                     origin.x + getWidthOf({line.start, part.lower}),
                                     origin.y + line.top + line.ascent);
            });
}
