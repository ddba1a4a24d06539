// The lines into which a typed text is broken, and where its characters lie in them.
//
// Places count characters, pixels begin at the upper left corner of the text. The object refers to the text
// that it was made for: make one where it is needed, and keep none.
#pragma once

#include "editors/framework/editing/typedText.h"

class TextLines
{
public:
    static constexpr int endless = std::numeric_limits<int>::max();

    /** Breaks the text at its line breaks and, where a line is wider than `width`, at words. A word that is
        too wide stays whole. The font is that of an empty line. */
    TextLines(const TypedText&, const juce::Font&, int width = endless);

    int getWidth() const;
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

    void addLine(int start, int end, const juce::Font&);
    int findEnd(int start, int width) const;
    const Line& getLineOf(int position) const;
    int getLastPlace(const Line&) const;
    int getWidthOf(Interval<int> characters) const;

    const TypedText& typed;
    std::vector<Line> lines; // at least one
};
