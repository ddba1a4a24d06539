// The table of the parameters, and their mappings.

#include "editors/views/scatter/parameters.h"

#include "editors/framework/drawing/axes.h"
#include "editors/framework/interfaces/scatterplotInterface.h"

namespace scatter {

namespace {

constexpr double noColour = -std::numeric_limits<float>::max(); // as a default: the foreground colour
constexpr ParameterRange unset, share{true, {0, 1}};

constexpr ParameterRow rows[numParams] = {
    // keyword, place among those with ranges, default value, data range, display range
    {.keyword = "x", .column = 0},
    {.keyword = "y", .column = 1},
    {"width", 0},
    {"height", 1},
    {"fixedwidth", 2, 4},
    {"fixedheight", 3, 4},
    {"angle", 4, 0, unset, {false, {0, 6.28319f}}},
    {"edgecolor", 5, noColour},
    {"edgeopacity", 6, 1, unset, share},
    {"fillcolor", 7, noColour},
    {"fillopacity", 8, 1, unset, share},
    {"type", 9, 0, unset, {true, {0, 13}}},
    {"labeltext"},
    {"labelxoffset", 15},
    {"labelyoffset", 16},
    {"labelposition", 14, 0, unset, {true, {0, 8}}},
    {"labelcolor", 10, noColour},
    {"labelopacity", 11, 1, unset, share},
    {"labelfontsize", 12, 12, unset, {true, {8, 72}}},
    {"labelfontstyle", 13, 0, unset, {true, {0, 3}}},
    {"connectionstyle", 17, 0, {true, {0, 3}}},
    {"connectioncolor", 18, noColour},
    {"connectionopacity", 19, 1, unset, share},
    {"connectionthickness", 20, 1},
    {"connectionheadsize", -1, 10},
    {"connectionweight", -1, 1},
    {"active", -1, 1},
};

constexpr struct Alias
{
    const char* name;
    Param first, second;
} aliases[] = {
    {"size", fixedWidth, fixedHeight},
    {"color", edgeColour, fillColour},
    {"opacity", edgeOpacity, fillOpacity},
};

ValueRange sourceOf(const Parameter& parameter)
{
    return parameter.data.isSet ? parameter.data.range : parameter.autoRange;
}

double clipped(const Parameter& parameter, double value)
{
    return parameter.data.isSet ? parameter.data.range.clamp(value) : value;
}

/** Fully bright and saturated. JUCE's way branches on the hue, which is dear when each point has another. */
juce::Colour colourOfHue(double hue)
{
    const float sixths = std::isfinite(hue) ? 6 * float(hue - std::floor(hue)) : 0;
    const auto level = [](float amount) {
        return juce::uint8((std::abs(amount) - std::abs(amount - 1) + 1) * 127.5f + 0.5f); // within 0 and 1
    };
    return {level(std::abs(sixths - 3) - 1), level(2 - std::abs(sixths - 2)), level(2 - std::abs(sixths - 4)),
            0.9f};
}

}

const char* keywordOf(Param param)
{
    return rows[param].keyword;
}

ParameterTable makeParameters()
{
    return ParameterTable(std::span(rows).first(active), scatterColumnNode);
}

std::vector<juce::String> expandAlias(const juce::String& name)
{
    for (const Alias& alias : aliases)
        if (name == alias.name) return {keywordOf(alias.first), keywordOf(alias.second)};
    return {name};
}

double mapLinearly(const Parameter& parameter, double value)
{
    value = clipped(parameter, value);
    if (!parameter.display.isSet) return value;
    const ValueRange from = sourceOf(parameter), to = parameter.display.range;
    return to.lower + (value - from.lower) * to.extent() / oneIfZero(from.extent());
}

double unmapLinearly(const Parameter& parameter, double mapped)
{
    if (!parameter.display.isSet) return mapped;
    const ValueRange from = sourceOf(parameter), to = parameter.display.range;
    return from.lower + (mapped - to.lower) * from.extent() / oneIfZero(to.extent());
}

double mapScalar(const Parameter& parameter, double value)
{
    value = clipped(parameter, value);
    if (!parameter.display.isSet) return value;
    const ValueRange to = parameter.display.range;
    return to.lower + value * to.extent() / oneIfZero(parameter.autoRange.extent());
}

double mapFixedSize(const Parameter& parameter, double value)
{
    return clipped(parameter, value) == 0 ? 0 : std::abs(mapLinearly(parameter, value));
}

juce::Colour mapColour(const Parameter& parameter, double value)
{
    constexpr double violet = 0.78f;
    const ValueRange from = sourceOf(parameter);
    return colourOfHue((from.upper - mapLinearly(parameter, value)) * violet / oneIfZero(from.extent()));
}

juce::Colour getDefaultColour(const Parameter& parameter, juce::Colour foreground)
{
    return parameter.defaultValue == noColour ? foreground : colourOfHue(parameter.defaultValue);
}

ValueRange asSizes(ValueRange range)
{
    const double lower = std::max(range.lower, 0.0);
    return {lower, lower > range.upper ? lower + 1 : range.upper};
}

}
