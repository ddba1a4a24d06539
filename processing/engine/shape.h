// Describes the output of an engine: its size, layout, rate, names and info.
//
// There are two descriptions: what the graph announces, and what the user has set in the output track
// attributes of the box. The user's values replace those of the graph.
#pragma once

#include "core/track/attrs.h"
#include "processing/engine/input.h"

struct VuroOutputShape
{
    t_symbol* name = nullptr;
    // Negative numbers, or TavoNotGiven, stand for values that aren't set.
    int maxSize = -1; // frames
    int rows = -1;
    int cols = -1;
    int varRows = -1;
    int timeTagged = -1;
    int extraType = -1;
    int ring = -1;
    int ringTail = -1;
    double rate = TavoNotGiven;
    double offset = TavoNotGiven;
    double endTime = TavoNotGiven;
    std::vector<t_symbol*> colNames;
    std::vector<t_atom> info; // keys and values in turn
    // The user's `maxSize` as it was written: "2s" means two seconds at the rate of the result.
    double maxSizeValue = TavoNotGiven;
    int maxSizeUnit = TavoUnitNone;

    static VuroOutputShape of(TavoTrackAttrs& attributes);
    /** The shape of the input, for a graph without modules. */
    static VuroOutputShape of(const VuroInputFormat& input);
    /** The shape that a module announces. */
    static VuroOutputShape of(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                              const char** labels, bool hasVarSize);

    /** For the shape that a graph has announced for `input`: the shape that it makes of the input of another
        buffer. Properties that are the same in this shape and in `input` are taken from the other input. */
    VuroOutputShape movedTo(const VuroInputFormat& other, const VuroInputFormat& input) const;
    /** This shape with the values that the user has set, and defaults for all values that are still
        missing. */
    VuroOutputShape overriddenBy(const VuroOutputShape& user) const;
    /** How many frames the output needs for all that this stream makes of a full input and the padding before
        it. */
    int framesFor(const VuroInputFormat& input, double padding, int atLeast) const;
};
