// The colour modes of views that have several columns.

#include "editors/framework/drawing/colours.h"

#include "editors/framework/editor/editor.h"

namespace {

struct ModeName
{
    const char* name;
    ColourMode mode;
};

// Where a mode has two names, the first is the one that is answered.
constexpr ModeName modeNames[] = {
    {"rainbow", ColourMode::rainbow},    {"all_colors", ColourMode::rainbow},
    {"fgcolor", ColourMode::foreground}, {"fore_color", ColourMode::foreground},
    {"pattern", ColourMode::pattern},    {"foreshades", ColourMode::foreshades},
    {"gradient", ColourMode::gradient},
};

juce::Colour shadeOf(const EditorColours& colours, int column, float share)
{
    constexpr float faintest = 0.03f;
    if (colours.weights.empty()) return colours.foreground.withMultipliedAlpha(1 - 0.9f * share);
    const float weight = size_t(column) < colours.weights.size() ? float(colours.weights[size_t(column)]) : 0;
    return colours.foreground.withAlpha(
        std::clamp(colours.foreground.getFloatAlpha() * weight, faintest, 1.0f));
}

}

juce::Colour faintContrast(juce::Colour background, float amount)
{
    const bool light = background.getBrightness() > 0.6f;
    return (light ? background.darker(amount) : background.brighter(amount)).withAlpha(0.3f);
}

std::optional<ColourMode> findColourMode(const juce::String& name)
{
    for (const ModeName& row : modeNames)
        if (name == row.name) return row.mode;
    return std::nullopt;
}

const char* getName(ColourMode mode)
{
    return std::ranges::find(modeNames, mode, &ModeName::mode)->name;
}

juce::Colour getColumnColour(const WexaEditor& view, ColourMode mode, int column, float share)
{
    const EditorColours& colours = view.colours;
    switch (mode) {
    case ColourMode::rainbow: return {1 - share, 1.0f, 1.0f, 0.9f};
    case ColourMode::foreshades: return shadeOf(colours, column, share);
    case ColourMode::gradient: return colours.gradientStart.interpolatedWith(colours.gradientEnd, share);
    case ColourMode::pattern:
        if (!colours.pattern.empty()) return colours.pattern[size_t(column) % colours.pattern.size()];
        break;
    case ColourMode::foreground: break;
    }
    return colours.foreground;
}
