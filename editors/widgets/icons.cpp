// The table of icons.
#include "editors/widgets/icons.h"

namespace {

constexpr float iconUnits = 24;

struct NamedIcon
{
    std::string_view name;
    Icon icon;
    bool wholeName = false; // if false, any name that contains this one fits
};

constexpr NamedIcon toolIcons[] = {
    {"edit", {"", "M7 3.5V18.5L10.7 15L13.2 20.6L15.6 19.5L13.1 14H18Z"}},
    {"draw", {"M5 19L6.2 14.4L16 4.6L19.4 8L9.6 17.8ZM13.8 6.8L17.2 10.2", "M5 19L5.9 15.6L8.4 18.1Z"}},
    {"select",
     {"M4.5 9V5.5H8M10.5 5.5H13.5M16 5.5H19.5V9M19.5 11V13M19.5 15V18.5H16M13.5 18.5H10.5"
      "M8 18.5H4.5V15M4.5 13V11"}},
    {"lasso",
     {"M8 14.5C2 12 4 5 12 5C20 5 22 11 16 14C13 15.4 10 15.3 8 14.5C6 12.5 10.5 11.5 10 15"
      "C9.7 17.5 8 19 6 20"}},
    {"scrollzoom",
     {"M15.5 10A5.5 5.5 0 0 1 4.5 10A5.5 5.5 0 0 1 15.5 10ZM7.5 10H12.5M10 7.5V12.5",
      "M13.3 14.9L14.9 13.3L20.3 18.7L18.7 20.3Z"}},
    {"cursor", {"M12 6V20.5", "M8 3.5H16L12 9Z"}},
    {"region", {"M4.5 4V20M19.5 4V20M9 12H15", "M6 12L10 8.8V15.2ZM18 12L14 8.8V15.2Z"}},
    {"lock", {"M8.5 11V8A3.5 3.5 0 0 1 15.5 8V11", "M6 11H18V20H6Z"}},
};

constexpr Icon matrixIcon{"M4.5 5.5H19.5V18.5H4.5ZM4.5 9.8H19.5M4.5 14.2H19.5M9.5 5.5V18.5M14.5 5.5V18.5"};

// The first row that fits counts, so a name stands before those that it contains.
constexpr NamedIcon interfaceIcons[] = {
    {"multibpf",
     {"M4 10L9 4.5L14 9L20 5.5M4 19.5L9 14.5L15 19L20 13",
      "M7.5 3H10.5V6H7.5ZM12.5 7.5H15.5V10.5H12.5ZM7.5 13H10.5V16H7.5ZM13.5 17.5H16.5V20.5H13.5Z"}},
    {"bpf",
     {"M4.5 18L9.5 6L14.5 14L19.5 9",
      "M3 16.5H6V19.5H3ZM8 4.5H11V7.5H8ZM13 12.5H16V15.5H13ZM18 7.5H21V10.5H18Z"}},
    {"markers",
     {"M5 4V20M11 4V20M17.5 4V20", "M5 4L9.5 6.3L5 8.6ZM11 4L15.5 6.3L11 8.6ZM17.5 4L22 6.3L17.5 8.6Z"}},
    {"matrix", matrixIcon},
    {"multiwave",
     {"M3.5 7.5H6L8 4L10.5 11L13 4.5L15.5 10L17.5 7.5H20.5"
      "M3.5 16.5H5L7 19.5L9.5 13.5L12 20L14.5 14.5L16.5 16.5H20.5"}},
    {"score",
     {"M9.5 17V6L18.5 4.5V15", "M10.2 17A2.8 2.3 0 0 1 4.6 17A2.8 2.3 0 0 1 10.2 17Z"
                               "M19.2 15A2.8 2.3 0 0 1 13.6 15A2.8 2.3 0 0 1 19.2 15Z"
                               "M9.5 6L18.5 4.5V7.5L9.5 9Z"}},
    {"sonogram", {"M4 5.5H8M11 5.5H13M4 9H11M15 9H18", "M4 11.5H14V14H4ZM16 11.5H20V14H16ZM4 16H20V20H4Z"}},
    {"pixels",
     {"M4.5 4.5H19.5V19.5H4.5Z", "M4.5 4.5H9.5V9.5H4.5ZM14.5 4.5H19.5V9.5H14.5ZM9.5 9.5H14.5V14.5H9.5Z"
                                 "M4.5 14.5H9.5V19.5H4.5ZM14.5 14.5H19.5V19.5H14.5Z"}},
    {"traces",
     {"M4 7C7 4 10 8 14 5M8 12.5C12 9 16 14 20 10M4 18C7 15 9 19 12 17M15 18.5C17 18.5 18 16 20 16"}},
    {"wave", {"M3 12H5L7 7L9.5 18L12 4L14.5 20L17 8.5L19 12H21"}},
    {"summary", {"M10 6H20M10 12H20M10 18H20", "M4 4H8V8H4ZM4 10H8V14H4ZM4 16H8V20H4Z"}, true},
    {"spline", {"M4.5 17C8 -2 14 27 19.5 7", "M3 15.5H6V18.5H3ZM18 5.5H21V8.5H18Z"}, true},
    {"info", {"M20 12A8 8 0 0 1 4 12A8 8 0 0 1 20 12Z", "M11 10.5H13V17H11ZM11 7H13V9H11Z"}, true},
    {"scatterplot",
     {"M4.5 4V19.5H20", "M7 14H10V17H7ZM9 7H12V10H9ZM13 12H16V15H13ZM16.5 5H19.5V8H16.5Z"},
     true},
};

}

Icon getToolIcon(std::string_view tool)
{
    const auto* row = std::ranges::find(toolIcons, tool, &NamedIcon::name);
    return row == std::end(toolIcons) ? toolIcons[0].icon : row->icon;
}

Icon getToolbarIcon(std::string_view interfaceName)
{
    const auto* row = std::ranges::find_if(interfaceIcons, [&](const NamedIcon& named) {
        return named.wholeName ? interfaceName == named.name
                               : interfaceName.find(named.name) != std::string::npos;
    });
    return row == std::end(interfaceIcons) ? matrixIcon : row->icon;
}

void drawIcon(juce::Graphics& g, Icon icon, juce::Rectangle<float> square)
{
    const float scale = square.getWidth() / iconUnits;
    const auto place = juce::AffineTransform::scale(scale).translated(square.getPosition());
    g.strokePath(
        juce::Drawable::parseSVGPath(icon.lines),
        juce::PathStrokeType(1.4f * scale, juce::PathStrokeType::curved, juce::PathStrokeType::rounded),
        place);
    g.fillPath(juce::Drawable::parseSVGPath(icon.areas), place);
}
