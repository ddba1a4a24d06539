// The parameters of a scatter plot, and the rules by which the values in their columns become sizes, colours and
// shapes.
#pragma once

#include "editors/framework/parameters/parameterTable.h"

#include <juce_graphics/juce_graphics.h>

namespace scatter {

/** The parameters, in the order in which users give their columns. An opacity follows its colour. */
enum Param : int
{
    x,
    y,
    width,
    height,
    fixedWidth,
    fixedHeight,
    angle,
    edgeColour,
    edgeOpacity,
    fillColour,
    fillOpacity,
    type,
    labelText,
    labelXOffset,
    labelYOffset,
    labelPosition,
    labelColour,
    labelOpacity,
    labelFontSize,
    labelFontStyle,
    connectionStyle,
    connectionColour,
    connectionOpacity,
    connectionThickness,
    connectionHeadSize,
    connectionWeight,
    active, // in no list, and always fed by the column of its name
    numParams
};

constexpr bool isOfConnections(int param)
{
    return connectionStyle <= param && param <= connectionWeight;
}

/** The parameters that place and size a point along one direction of the plot. */
struct Dimension
{
    Param position, size, fixedSize;

    /** Whether sizes come in pixels, instead of the axis's units. */
    bool isFixed(const ParameterTable& params) const
    {
        return !params.hasColumn(size) && params.hasColumn(fixedSize);
    }
    Param sizeIn(const ParameterTable& params) const { return isFixed(params) ? fixedSize : size; }
};

constexpr Dimension domainDimension{x, width, fixedWidth}, valueDimension{y, height, fixedHeight};

const char* keywordOf(Param);
/** All but `active`. */
ParameterTable makeParameters();
/** The parameters that a keyword or an alias stands for. */
std::vector<juce::String> expandAlias(const juce::String&);

/** Maps a value from the data range, or else the column's range, to the display range if there is one. */
double mapLinearly(const Parameter&, double value);
/** The value that `mapLinearly` maps to this one. */
double unmapLinearly(const Parameter&, double mapped);
/** For shapes, styles, fonts and offsets: the value itself is scaled, not its distance from the least. */
double mapScalar(const Parameter&, double value);
/** A size of 0 pixels stays 0. */
double mapFixedSize(const Parameter&, double value);
/** The greatest value is red, the least violet. */
juce::Colour mapColour(const Parameter&, double value);
juce::Colour getDefaultColour(const Parameter&, juce::Colour foreground);
/** Makes a range usable as the display range of sizes, which can't be negative. */
ValueRange asSizes(ValueRange);

}
