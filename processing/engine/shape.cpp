// Combines what a graph and the user say about an output. A column without a name keeps its place in the
// list, so that the names after it stay with their columns.

#include "processing/engine/shape.h"

#include "core/support/atomValues.h"
#include "core/vocabulary/attrKeywords.h"

#include <algorithm>
#include <cmath>

namespace {

// Lists that differ only in trailing unnamed columns become equal this way, which the comparison
// in `movedTo` relies on. A gap in the middle stays: {a, NULL, b, NULL} becomes {a, NULL, b}.
void dropUnnamedEnd(std::vector<t_symbol*>& names)
{
    while (!names.empty() && !names.back()) names.pop_back();
}

/** The names of the input's columns, without those that only other buffers have. */
std::vector<t_symbol*> namesOf(const VuroInputFormat& input)
{
    std::vector<t_symbol*> names = input.labels;
    // The minimum keeps `resize` from padding a list that is shorter than the width.
    names.resize(std::min(names.size(), size_t(input.width)));
    dropUnnamedEnd(names);
    return names;
}

}

VuroOutputShape VuroOutputShape::of(TavoTrackAttrs& set)
{
    // One atom more than needed, so that `data` has an element to point to even without info. The
    // second `resize` then cuts the list to the count that was returned.
    std::vector<t_atom> info(size_t(tavoTrackAttrs_getNumAtoms(&set, TavoAttrInfo)) + 1);
    info.resize(size_t(tavoTrackAttrs_getAtoms(&set, info.data(), TavoAttrInfo)));
    return {.name = set.name,
            .maxSize = set.maxSize,
            .rows = set.matrixRows,
            .cols = set.matrixCols,
            .varRows = set.matrixVarRows,
            .timeTagged = set.timeTagged,
            .extraType = set.extraType,
            .ring = set.ring,
            .ringTail = set.ringTail,
            .rate = set.sampleRate,
            .offset = set.sampleOffset,
            .endTime = set.endTime,
            .colNames = {set.colNames.items, set.colNames.items + set.colNames.count},
            .info = std::move(info),
            .maxSizeValue = set.maxSizeValue,
            .maxSizeUnit = set.maxSizeUnit};
}

VuroOutputShape VuroOutputShape::of(const VuroInputFormat& input)
{
    VuroOutputShape shape = of(input.hasTimeTags, input.rate, input.offset, uint32_t(input.width),
                               uint32_t(input.height), nullptr, input.hasVarRows);
    // Marks a shape taken straight from an input. `overriddenBy` lets the user's `ring` through
    // only with this mark.
    shape.ring = 1;
    shape.ringTail = input.ringTail;
    shape.colNames = input.labels;
    return shape;
}

VuroOutputShape VuroOutputShape::of(bool hasTimeTags, double rate, double offset, uint32_t width,
                                    uint32_t height, const char** labels, bool hasVarSize)
{
    VuroOutputShape shape;
    shape.rows = tavoInt_fromNumber(height);
    shape.cols = tavoInt_fromNumber(width);
    shape.varRows = hasVarSize;
    shape.timeTagged = hasTimeTags;
    shape.rate = rate;
    shape.offset = offset;
    // A NULL or empty label still adds an entry, so that later names keep their index. Without a
    // label array the loop is skipped.
    for (uint32_t i = 0; labels && i < width; i++)
        shape.colNames.push_back(labels[i] && *labels[i] ? gensym(labels[i]) : nullptr);
    dropUnnamedEnd(shape.colNames);
    return shape;
}

// Adapts the shape announced for one input to another input. A property equal to that of `input`
// counts as passed through and follows `other`; one that the graph has changed stays. The offset
// keeps its distance instead: announced 35 for an input at 10 becomes 75 for an input at 50.
VuroOutputShape VuroOutputShape::movedTo(const VuroInputFormat& other, const VuroInputFormat& input) const
{
    VuroOutputShape shape = *this;
    if (rate == input.rate) shape.rate = other.rate;
    if (timeTagged == input.hasTimeTags) shape.timeTagged = other.hasTimeTags;
    if (varRows == input.hasVarRows) shape.varRows = other.hasVarRows;
    shape.offset += other.offset - input.offset;
    if (colNames == namesOf(input)) shape.colNames = other.labels;
    return shape;
}

VuroOutputShape VuroOutputShape::overriddenBy(const VuroOutputShape& user) const
{
    // The user's value wins, then the announced one, then the default. Only negative counts mean
    // "not given", so a user's 0 overrides an announced 3.
    const auto count = [&](int VuroOutputShape::*field, int otherwise) {
        return user.*field >= 0 ? user.*field : this->*field >= 0 ? this->*field : otherwise;
    };
    const auto time = [&](double VuroOutputShape::*field) {
        return user.*field > TavoNotGiven ? user.*field : this->*field > TavoNotGiven ? this->*field : 0;
    };
    using Shape = VuroOutputShape;
    // Here 0 also means "not given". The last resort of 1000 is one frame per millisecond. The
    // user's maximum size is converted with this same rate.
    const double resultRate = user.rate > 0 ? user.rate : rate > 0 ? rate : 1000;
    // A matrix lacking either dimension gets neither: 0 rows and 3 columns become 0 and 0.
    const bool hasValues = count(&Shape::rows, 1) > 0 && count(&Shape::cols, 1) > 0;
    return {.name = user.name,
            .maxSize = user.maxSizeUnit == TavoUnitNone
                           ? user.maxSize
                           : tavoUnit_toFrames(user.maxSizeValue, user.maxSizeUnit, resultRate),
            .rows = hasValues ? count(&Shape::rows, 1) : 0,
            .cols = hasValues ? count(&Shape::cols, 1) : 0,
            .varRows = count(&Shape::varRows, 0),
            .timeTagged = count(&Shape::timeTagged, 0),
            .extraType = count(&Shape::extraType, TavoExtraNone),
            .ring = ring == 1 ? user.ring : 0, // if there are modules, only `ringTail` makes a ring
            .ringTail = count(&Shape::ringTail, -1),
            .rate = resultRate,
            .offset = time(&Shape::offset),
            .endTime = time(&Shape::endTime),
            .colNames = user.colNames.empty() ? colNames : user.colNames,
            .info = user.info};
}

int VuroOutputShape::framesFor(const VuroInputFormat& input, double padding, int atLeast) const
{
    // Without this tolerance, a product such as 50.0000000001 would be rounded up to 51 frames.
    constexpr double roundingError = 1e-6; // of a frame
    const double framesPerMs = (rate > 0 ? rate : input.rate) / 1000;
    // For 100 input frames with a period of 10 ms and an output rate of 50, this gives 100 * 10 *
    // 0.05 = 50 frames.
    const double span =
        std::ceil((double(input.capacity) + padding) * input.period() * framesPerMs - roundingError);
    // An output that starts later than its input needs fewer frames: 40 ms at rate 50 save 2.
    // Rounding down avoids saving a frame that is partly needed. An earlier start makes the delay
    // negative and adds room.
    const double delay =
        offset > TavoNotGiven ? std::floor((offset - input.offset) * framesPerMs + roundingError) : 0;
    // The result is at least 1, even if the delay exceeds the span.
    return std::max(tavoInt_fromNumber(std::max<double>(atLeast, span) - delay), 1);
}
