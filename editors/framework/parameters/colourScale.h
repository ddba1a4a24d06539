// The ways in which a view turns the value of a colour parameter into a colour, and their names.
#pragma once

#include <juce_core/juce_core.h>
#include <optional>

enum class ColourScale
{
    rainbow,
    foreground, // the foreground colour, more or less opaque
    fadingRainbow,
    gradient
};

std::optional<ColourScale> findColourScale(const juce::String& name);
const char* getName(ColourScale);
