// The lines into which a typed text is broken, and where its characters lie in them.
//
// Places count characters, pixels begin at the upper left corner of the text. Breaking a long text takes time, so keep
// the object until its source has changed.
#pragma once

#include "editors/framework/editing/textLooks.h"

class TextLines
{
public:
    static constexpr int endless = std::numeric_limits<int>::max();

    /** All that the lines depend on. */
    struct Source
    {
        juce::String text;
        TextLooks looks;
        juce::Font font;      // of an empty line
        int width = endless;  // wider lines are broken between words; a word that is too wide stays whole
        bool hasLines = true; // whether the text is also broken at its line breaks

        bool operator==(const Source&) const = default;
    };

    explicit TextLines(const Source&);
    const Source& getSource() const { return source; }

    int getWidth() const { return widest; }
    int getHeight() const { return lines.back().top + lines.back().height; }
    /** The place of a character: its left edge, and the height of its line. */
    juce::Rectangle<int> getCaretArea(int position) const;
    /** The place that lies nearest to a pixel. */
    int getPositionAt(juce::Point<int>) const;
    /** The first and the last place of the caret in the line of this place. */
    Interval<int> getLineAround(int position) const;
    /** The area of the selected characters of each line. */
    std::vector<juce::Rectangle<int>> getAreasOf(Interval<int> selection) const;

    /** Draws the text in its own colours, or all of it in one colour. */
    void draw(juce::Graphics&, juce::Point<int> origin, const juce::Colour* colour = nullptr) const;

private:
    struct Line
    {
        int start;
        int end; // behind its line break
        int top;
        int height;
        int ascent;
    };

    int length() const { return int(characters.size()) - 1; }
    void addLine(int start, int end);
    int findEnd(int start) const;
    const Line& getLineOf(int position) const;
    int getLastPlace(const Line&) const;
    juce::String getText(Interval<int> characters) const;
    int getWidthOf(Interval<int> characters) const;

    Source source;
    std::vector<juce::juce_wchar>
        characters;          // with a 0 at the end; a `juce::String` finds a place only by counting
    std::vector<Line> lines; // at least one
    int widest = 0;
};
