// How an editor container and the widgets around its views are set up, as one plain record.
//
// The container keeps it and the widgets read it; nothing is stored a second time in a widget. Edges are named for
// the horizontal orientation: the vertical one turns the whole picture clockwise, so that "top" lies at the right.
// A colour that is left empty follows the container's background.
#pragma once

#include "editors/framework/interfaces/container.h"

#include <optional>

enum class Edge
{
    top,
    bottom,
    left,
    right
};

struct DomainRulerSettings
{
    bool visible = true;
    int size = 15;
    bool atTop = true;
    std::optional<juce::Colour> foreground{};
    std::optional<juce::Colour> background{};

    bool operator==(const DomainRulerSettings&) const = default;
};

struct DomainScrollbarSettings
{
    bool visible = true;
    int size = 10;
    std::optional<juce::Colour> colour;

    bool operator==(const DomainScrollbarSettings&) const = default;
};

enum class ToolbarMode
{
    hidden,
    shown,
    retractable // a thin strip until the mouse comes
};

struct ToolbarSettings
{
    ToolbarMode mode = ToolbarMode::shown;
    Edge position = Edge::bottom;
    int size = 30;
    juce::Colour background = juce::Colours::lightgrey.withAlpha(0.5f);

    bool operator==(const ToolbarSettings&) const = default;
};

struct BufferChooserSettings
{
    bool visible = false;
    Edge position = Edge::bottom;
    int size = 15;
    bool markers = false; // the buffers as markers on a line of time, in place of tabs
    juce::Colour foreground = juce::Colours::black;
    juce::Colour background = juce::Colours::white;

    bool operator==(const BufferChooserSettings&) const = default;
};

struct TabSettings
{
    bool visible = true;
    int size = 20;
    Edge position = Edge::top; // or bottom or left
    juce::Colour foreground = juce::Colours::black;
    juce::Colour background = juce::Colours::white;

    bool operator==(const TabSettings&) const = default;
};

/** The bars between stacked views. */
struct SplitSettings
{
    bool visible = true;
    int size = 2;
    juce::Colour colour = juce::Colours::blue.withAlpha(juce::uint8{25});
    bool automaticColour = true; // the colour is that of the edges only

    bool operator==(const SplitSettings&) const = default;
};

struct RegionSettings
{
    bool visible = true;
    std::optional<juce::Colour> colour;

    bool operator==(const RegionSettings&) const = default;
};

struct ContainerSettings : SharedViewSettings
{
    DomainRulerSettings domainRuler;
    DomainScrollbarSettings domainScrollbar;
    ToolbarSettings toolbar;
    BufferChooserSettings bufferChooser;
    TabSettings tabs;
    SplitSettings split;
    RegionSettings region;
    bool secondCursor = false;
    bool cursorGrabOnly = false; // a press beside a cursor and the wheel leave it alone
    bool cursorLayer = false;    // without its layer, the container paints the cursor over its views
    bool outputKeys = false;

    bool operator==(const ContainerSettings&) const = default;
};
