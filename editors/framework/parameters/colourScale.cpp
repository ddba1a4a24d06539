// The names of the colour scales. All but one are also names of colour modes for columns.

#include "editors/framework/parameters/colourScale.h"

#include "editors/framework/drawing/colours.h"

namespace {

constexpr const char* fadingName = "faderainbow";

constexpr std::pair<ColourScale, ColourMode> namesakes[] = {
    {ColourScale::rainbow, ColourMode::rainbow},
    {ColourScale::foreground, ColourMode::foreground},
    {ColourScale::gradient, ColourMode::gradient},
};

}

std::optional<ColourScale> findColourScale(const juce::String& name)
{
    for (const auto& [scale, mode] : namesakes)
        if (findColourMode(name) == mode) return scale;
    return name == fadingName ? std::optional(ColourScale::fadingRainbow) : std::nullopt;
}

const char* getName(ColourScale wanted)
{
    for (const auto& [scale, mode] : namesakes)
        if (scale == wanted) return getName(mode);
    return fadingName;
}
