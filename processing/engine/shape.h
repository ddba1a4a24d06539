// What an engine's output is to be like.
//
// There are two opinions: the graph's, which it announces, and the user's, in the output track attributes of
// the box. Where the user has one, it holds.
#pragma once

#include "core/track/attrs.h"
#include "processing/engine/input.h"

struct VuroOutputShape
{
    t_symbol* name = nullptr;
    // Negative, or TavoNotGiven, where there is no opinion.
    int maxSize = -1;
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

    static VuroOutputShape of(TavoTrackAttrs& attributes);
    /** That of the input, for a graph without modules. */
    static VuroOutputShape of(const VuroInputFormat& input, double duration);
    /** As a module announces it. */
    static VuroOutputShape of(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                              const char** labels, bool hasVarSize);

    /** This shape with the user's opinions, and without a gap. */
    VuroOutputShape overriddenBy(const VuroOutputShape& user) const;
    /** Room for all that this stream makes of a full input and the padding before it. */
    int framesFor(const VuroInputFormat& input, int padding, int atLeast) const;
};
