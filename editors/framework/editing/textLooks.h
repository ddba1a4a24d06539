// The fonts and colours of a typed text: which characters look alike.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <juce_gui_basics/juce_gui_basics.h>
#include <vector>

struct TextLook
{
    juce::Font font{14};
    juce::Colour colour;

    bool operator==(const TextLook&) const = default;
};

/** The looks of all characters, as runs of neighbours that look alike. Places count characters. */
class TextLooks
{
public:
    /** Removes the looks of some characters, and gives `length` new ones in their place this look. */
    void replace(Interval<int> removed, int length, const TextLook&);

    /** Calls `visit(Interval<int> part, const TextLook&)` for each run within the span, from the front. */
    void forEachRun(Interval<int> span, auto visit) const
    {
        int start = 0;
        for (const Run& run : runs) {
            const Interval<int> part{std::max(start, span.lower), std::min(start + run.length, span.upper)};
            if (part.lower < part.upper) visit(part, run.look);
            start += run.length;
        }
    }

    bool operator==(const TextLooks&) const = default;

private:
    struct Run
    {
        int length;
        TextLook look;

        bool operator==(const Run&) const = default;
    };

    void append(int length, const TextLook&);

    std::vector<Run> runs;
};
