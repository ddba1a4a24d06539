// The setters of a view's colours and shapes, and the way back to their defaults.

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"

namespace {

void resetColours(EditorColours& colours, float containerOpacity)
{
    const EditorColours fresh;
    colours.progress = colours.defaultProgress =
        juce::Colour::contrasting(colours.background, juce::Colours::lightblue);
    colours.background = colours.gradientEnd = fresh.background;
    colours.foreground = colours.gradientStart = colours.stave = fresh.foreground;
    colours.gradientNames = fresh.gradientNames;
    colours.highlight = fresh.highlight;
    colours.selection.isAutomatic = colours.envelope.isAutomatic = colours.inactive.isAutomatic = true;
    colours.backgroundAlpha = containerOpacity;
    colours.opacity = fresh.opacity;
}

void derive(EditorColours& colours)
{
    const auto follow = [](DerivedColour& derived, juce::Colour colour) {
        if (derived.isAutomatic) derived.colour = colour;
    };
    const juce::Colour foreground = colours.foreground;
    follow(colours.selection,
           juce::Colour::contrasting(colours.background, foreground).withAlpha(colours.selectionAlpha));
    follow(colours.envelope, foreground.withMultipliedAlpha(0.6f));
    follow(colours.inactive, foreground.interpolatedWith(EditorColours::lightGrey, 0.7f).withAlpha(0.3f));
}

/** Sets a derived colour and says whether it changed. A colour that it would have anyway goes on following the
    others. */
bool choose(EditorColours& colours, DerivedColour& chosen, juce::Colour colour)
{
    const juce::Colour previous = chosen.colour;
    chosen.isAutomatic = true;
    derive(colours);
    if (chosen.colour != colour) chosen = {colour, false};
    return colour != previous;
}

void resetPlacement(EditorPlacement& placement)
{
    const EditorPlacement fresh;
    placement.mixedLayout = fresh.mixedLayout;
    placement.displayOrder = fresh.displayOrder;
    placement.visible = fresh.visible;
    placement.hideNotForemost = fresh.hideNotForemost;
    placement.linkedTrackNumber = fresh.linkedTrackNumber;
    placement.linkedTrackId = fresh.linkedTrackId;
}

}

void WexaEditor::setDefaultAttributes()
{
    resetColours(colours, container.getOpacity());
    deriveColours();
    resetPlacement(placement);
    domain = {};
    // The members that are copied here keep their values in a reset.
    bounds = {.user = bounds.user, .areDefault = bounds.areDefault};
    style = {.fontName = style.fontName,
             .inset = style.inset,
             .showPoints = style.showPoints,
             .showMeans = style.showMeans,
             .inspectorVisible = style.inspectorVisible,
             .layoutName = {}};
    tableStyle = {.headerFontName = style.fontName,
                  .scrollbarsVisible = tableStyle.scrollbarsVisible,
                  .toolbarVisible = tableStyle.toolbarVisible};
    buffers = {};
    buffers.referenceIndex = listener.getCurrentBufferIndex();
    overlays.highlightMode = HighlightMode::index;
    overlays.progressMode = ProgressMode::bar;
    paramTexts = {};
    updatePlaceholder();
    markStale(Stale::dataAndRuler);
}

void WexaEditor::deriveColours()
{
    derive(colours);
}

bool WexaEditor::colourChanged(bool (WexaEditor::*setter)(Colour), Colour colour)
{
    forward(setter, colour);
    refresh(Stale::dataAndRuler);
    return true;
}

bool WexaEditor::setBackgroundColour(Colour colour)
{
    const Colour previous = std::exchange(colours.background, colour);
    if (previous == colour) return false;
    deriveColours();
    updateColoursFromBackground(previous, colour);
    return colourChanged(&WexaEditor::setBackgroundColour, colour);
}

bool WexaEditor::setForegroundColour(Colour colour)
{
    const Colour previous = std::exchange(colours.foreground, colour);
    if (previous == colour) return false;
    deriveColours();
    updateColoursFromForeground(previous, colour);
    return colourChanged(&WexaEditor::setForegroundColour, colour);
}

bool WexaEditor::setSelectionColour(Colour colour)
{
    return choose(colours, colours.selection, colour) &&
           colourChanged(&WexaEditor::setSelectionColour, colour);
}

bool WexaEditor::setEnvelopeColour(Colour colour)
{
    return choose(colours, colours.envelope, colour) && colourChanged(&WexaEditor::setEnvelopeColour, colour);
}

bool WexaEditor::setStaveColour(Colour colour)
{
    return std::exchange(colours.stave, colour) != colour &&
           colourChanged(&WexaEditor::setStaveColour, colour);
}

bool WexaEditor::setHighlightColour(Colour colour)
{
    return std::exchange(colours.highlight, colour) != colour;
}

void WexaEditor::setProgressColour(Colour colour)
{
    colours.progress = colour;
}

void WexaEditor::setInactiveColour(Colour colour)
{
    choose(colours, colours.inactive, colour);
}

juce::Colour WexaEditor::getBackgroundColour() const
{
    return innermost().colours.background;
}

juce::Colour WexaEditor::getForegroundColour() const
{
    return innermost().colours.foreground;
}

void WexaEditor::setBackgroundAlpha(float alpha)
{
    alpha = Interval<float>{0, 1}.clamp(alpha);
    if (std::exchange(colours.backgroundAlpha, alpha) == alpha) return;
    refresh(Stale::ruler);
}

void WexaEditor::setOpacity(float opacity)
{
    if (!(opacity >= 0 && opacity <= 1)) return;
    colours.opacity = opacity;
}

void WexaEditor::setColourMode(const String& name)
{
    colours.modeName = name;
    forward(&WexaEditor::setColourMode, name);
}

void WexaEditor::setColourPattern(const std::vector<Colour>& pattern, const StringArray& names)
{
    colours.pattern = pattern;
    colours.patternNames = names;
}

void WexaEditor::setHighlight(const std::vector<double>& weights)
{
    colours.weights = weights;
    markStale(Stale::data);
}

void WexaEditor::setColourGradientColours(Colour start, Colour end)
{
    colours.gradientStart = start;
    colours.gradientEnd = end;
}

void WexaEditor::setColourGradient(const String& startName, const String& endName)
{
    colours.gradientNames = {startName, endName};
    colours.gradientStart = juce::Colours::findColourForName(startName, juce::Colours::black);
    colours.gradientEnd = juce::Colours::findColourForName(endName, juce::Colours::white);
}

void WexaEditor::setColourMap(const std::vector<double>& pairs)
{
    colours.map.clear();
    for (size_t i = 0; i + 1 < pairs.size() && int(i / 2) < colours.mapSize; i += 2)
        colours.map.push_back({pairs[i], pairs[i + 1]});
}

bool WexaEditor::setDisplayMode(const String& name)
{
    forward(&WexaEditor::setDisplayMode, name);
    return false;
}

void WexaEditor::setLayout(const String& name)
{
    style.layoutName = name;
}

void WexaEditor::setThickness(int thickness)
{
    if (thickness == style.thickness) return;
    style.thickness = std::max(thickness, 1);
    forward(&WexaEditor::setThickness, thickness);
    refresh(Stale::data);
}

void WexaEditor::setPointDiameter(double diameter)
{
    if (diameter == style.pointDiameter || !isFiniteValue(diameter)) return;
    style.pointDiameter = std::max(diameter, 5.0);
    forward(&WexaEditor::setPointDiameter, diameter);
    refresh(Stale::data);
}

void WexaEditor::setShowPoints(bool on)
{
    style.showPoints = on;
    forward(&WexaEditor::setShowPoints, on);
}

void WexaEditor::setInset(int inset)
{
    style.inset = inset;
}

void WexaEditor::setShowMeans(bool on)
{
    style.showMeans = on;
    forward(&WexaEditor::setShowMeans, on);
}

void WexaEditor::setShowName(bool on)
{
    style.showName = on;
}

void WexaEditor::setFontSize(int size)
{
    if (std::exchange(style.fontSize, size) != size) refresh(Stale::dataAndRuler);
}

juce::String WexaEditor::getIndexFormatName() const
{
    return overlays.highlightMode == HighlightMode::index ? "index" : "indexandbuffer";
}

juce::String WexaEditor::getProgressModeName() const
{
    if (overlays.progressMode == ProgressMode::rectangle) return "rectangle";
    return overlays.progressMode == ProgressMode::foreground ? "foreground" : "bar";
}
