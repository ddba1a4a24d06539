// Breaks a text into lines and measures them. Neighbouring characters of one look are measured together,
// since their widths added up can be more than what is drawn: some pairs of letters are moved closer to each
// other.

#include "editors/widgets/textLines.h"

#include <ranges>

TextLines::TextLines(const Source& from) : source(from)
{
    // Spread out into an array so that a position is simply an index.
    for (auto character = source.text.getCharPointer(); !character.isEmpty();)
        characters.push_back(character.getAndAdvance());
    // An empty part at the end of the text still needs a character to point to in `getText`.
    characters.push_back(0);

    // An empty text also gets one line, which `getLineOf` and `getPositionAt` rely on. Each
    // further line starts where the last one ended, so `findEnd` must move forward or this never
    // ends.
    for (int start = 0; start < length() || lines.empty(); start = lines.back().end)
        addLine(start, findEnd(start));
    if (source.hasLines && source.text.endsWithChar('\n')) addLine(length(), length());
    // Done once all lines exist, because `getLastPlace` treats the last one differently.
    for (const Line& line : lines) widest = std::max(widest, getWidthOf({line.start, getLastPlace(line)}));
}

void TextLines::addLine(int start, int end)
{
    Line line{start, end, lines.empty() ? 0 : getHeight(), 0, 0};
    // The tallest font sets the height and the largest ascent the baseline, so mixed fonts stand
    // on one line.
    const auto makeRoomFor = [&](const juce::Font& used) {
        line.height = std::max(line.height, juce::roundToInt(used.getHeight()));
        line.ascent = std::max(line.ascent, juce::roundToInt(used.getAscent()));
    };
    source.looks.forEachRun({start, end}, [&](auto, const TextLook& look) { makeRoomFor(look.font); });
    // Without characters there is no font to measure, and the caret would have no height.
    if (start == end) makeRoomFor(source.font);
    lines.push_back(line);
}

// Answers with the start of the next line, so a line owns the break or blank that ends it.
// `broken` is the latest start of a word. If "one two" fits but "one two three" doesn't, the third
// word finds `broken` at 8 and the line is 0 to 8. The first word is taken even if too wide.
int TextLines::findEnd(int start) const
{
    const auto find = [this](int from, int to, auto isWanted) {
        while (from < to && !isWanted(characters[from])) ++from;
        return from;
    };
    const auto isLineBreak = [](auto character) { return character == '\n'; };
    const auto isBlank = [](auto character) { return character == ' ' || character == '\t'; };
    const auto isText = [](auto character) { return !juce::CharacterFunctions::isWhitespace(character); };

    const int lineBreak = source.hasLines ? find(start, length(), isLineBreak) : length();
    if (source.width != endless)
        for (int broken = start, place = start; place < lineBreak; broken = place) {
            const int wordEnd = find(place, lineBreak, isBlank);
            if (broken > start && getWidthOf({start, wordEnd}) > source.width) return broken;
            place = find(wordEnd, lineBreak, isText);
        }
    return std::min(lineBreak + 1, length());
}

juce::String TextLines::getText(Interval<int> part) const
{
    return {juce::CharPointer_UTF32(characters.data() + part.lower), size_t(part.extent())};
}

int TextLines::getWidthOf(Interval<int> part) const
{
    int width = 0;
    source.looks.forEachRun(part, [&](Interval<int> run, const TextLook& look) {
        width += look.font.getStringWidth(getText(run));
    });
    return width;
}

const TextLines::Line& TextLines::getLineOf(int position) const
{
    // The last line that starts at or before the position. With starts 0 and 8, position 8 belongs
    // to the second line; the lower limit of 0 keeps the step back within the list.
    return *(std::ranges::upper_bound(lines, std::max(position, 0), {}, &Line::start) - 1);
}

/** In front of the line break, or of the blank at which the line was broken. */
int TextLines::getLastPlace(const Line& line) const
{
    // Compares addresses, so the line must be an element of `lines`, not a copy.
    return &line == &lines.back() ? line.end : line.end - 1;
}

juce::Rectangle<int> TextLines::getCaretArea(int position) const
{
    const Line& line = getLineOf(position);
    return {getWidthOf({line.start, position}), line.top, 0, line.height};
}

int TextLines::getPositionAt(juce::Point<int> pixel) const
{
    // A pixel above the text counts for the first line, one below it for the last.
    const auto below = std::ranges::upper_bound(lines, pixel.y, {}, &Line::top);
    const Line& line = below == lines.begin() ? lines.front() : *(below - 1);
    const auto edge = [&](int position) { return getWidthOf({line.start, position}); };
    const auto places = std::views::iota(line.start, getLastPlace(line));
    // A character is passed once its middle lies left of the pixel. For one from 10 to 16, x = 12
    // stays in front (26 < 24 fails) and x = 14 goes behind. The search ends at the last place, so
    // a click far right stays in this line.
    const auto nearest = std::ranges::partition_point(
        places, [&](int position) { return edge(position) + edge(position + 1) < 2 * pixel.x; });
    return line.start + int(nearest - places.begin());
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
        // Skips lines outside the selection, and those of which only the line break is selected.
        if (from >= to) continue;
        // Both edges are measured from the start of the line, as in `draw`, so the areas match the
        // drawn letters.
        const int left = getWidthOf({line.start, from});
        areas.emplace_back(left, line.top, getWidthOf({line.start, to}) - left, line.height);
    }
    return areas;
}

void TextLines::draw(juce::Graphics& g, juce::Point<int> origin, const juce::Colour* colour) const
{
    for (const Line& line : lines)
        source.looks.forEachRun(
            {line.start, getLastPlace(line)}, [&](Interval<int> part, const TextLook& look) {
                g.setFont(look.font);
                g.setColour(colour ? *colour : look.colour);
                // The vertical place is the baseline, hence the ascent.
                g.drawSingleLineText(getText(part), origin.x + getWidthOf({line.start, part.lower}),
                                     origin.y + line.top + line.ascent);
            });
}
