// Passes the settings of a box on to its editor container.
//
// It gets all that is plain data at once, and finds the differences by itself. A colour of the region, the
// scroll bar or the split bars that equals the background follows the background, so that it can still be
// seen.

#include "editors/container/cursor.h"
#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "editors/container/region.h"
#include "editors/container/toolSet.h"
#include "editors/container/valueAxes.h"
#include "gui/box/screen.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/boxAccessors.h"
#include "gui/properties/properties.h"

namespace {

int pixels(int size)
{
    return std::clamp(size, 0, 10000);
}

Edge edgeOf(int position)
{
    return Interval{0, int(Edge::right)}.contains(position) ? Edge(position) : Edge::bottom;
}

DomainUnit unitOf(int number)
{
    // In the inspector, this number means "none".
    if (number == int(DomainUnit::hours)) return DomainUnit::none;
    return Interval{0, int(DomainUnit::none)}.contains(number) ? DomainUnit(number)
                                                               : DomainUnit::milliseconds;
}

std::optional<juce::Colour> unlessBackground(const Rgba& colour, const ITavoSettings& s)
{
    return colour == s.background ? std::nullopt : std::optional(itavo_toColour(colour));
}

/** The ruler's text colour. There is none while the colour is still black and the box has become dark: the
    ruler then chooses a colour that can be read. */
std::optional<juce::Colour> rulerForeground(const ITavoSettings& s)
{
    const bool isLost = s.domainRulerForeground == s.black && s.domainRulerBackground == s.background &&
                        itavo_toColour(s.background).getPerceivedBrightness() < 0.5f;
    return isLost ? std::nullopt : std::optional(itavo_toColour(s.domainRulerForeground));
}

void copyShared(const ITavoSettings& s, ContainerSettings& to)
{
    to.vertical = s.orientation == 1;
    to.opacity = s.opacity;
    to.opacityProgressive = s.opacityProgressive == 1;
    to.placeholders = s.usePlaceholders == 1;
    to.alignViewBounds = s.alignViewBounds == 1;
    to.mouseWheelScroll = s.mouseWheelScroll == 1;
    to.continuousEditing = s.continuousEditing == 1;
    to.outputKeys = s.outputKeys != 0;
    to.rangeRulerVisible = s.rangeRulerVisible == 1;
    to.rangeRulerSize = pixels(s.rangeRulerSize);
    to.rangeRulerGrid = s.rangeRulerGrid == 1;
    to.domainRulerGrid = s.domainRulerGrid == 1;
    to.domainUnit = unitOf(s.domainRulerUnit);
}

void copyWidgets(const ITavoSettings& s, ContainerSettings& to)
{
    to.domainRuler = {s.domainRulerVisible == 1, pixels(s.domainRulerSize), s.domainRulerPosition == 0,
                      rulerForeground(s), itavo_toColour(s.domainRulerBackground)};
    to.domainScrollbar = {s.scrollbarVisible == 1, pixels(s.scrollbarSize),
                          unlessBackground(s.scrollbarColour, s)};
    to.toolbar = {ToolbarMode(std::clamp(s.toolbarVisible, 0, int(ToolbarMode::retractable))),
                  edgeOf(s.toolbarPosition), pixels(s.toolbarSize), itavo_toColour(s.toolbarBackground)};
    to.bufferChooser = {s.bufferChooserVisible == 1,
                        edgeOf(s.bufferChooserPosition),
                        pixels(s.bufferChooserSize),
                        s.bufferChooserShape == gensym("track"),
                        itavo_toColour(s.bufferChooserForeground),
                        itavo_toColour(s.bufferChooserBackground)};
    to.tabs = {s.tabsVisible == 1, pixels(s.tabsSize), s.tabsPosition == 0 ? Edge::top : Edge::left,
               itavo_toColour(s.tabsForeground).withAlpha(1.f),
               itavo_toColour(s.tabsBackground).withAlpha(1.f)};
    to.split = {to.split.visible, pixels(s.splitSize), itavo_toColour(s.splitColour),
                s.splitColour == s.background};
    to.region = {s.regionVisible != 0, unlessBackground(s.regionColour, s)};
}

CursorSettings cursorOf(const ITavoSettings& s)
{
    const juce::String shape = itavo_symbolToString(s.cursorShape);
    return {.shape =
                shape == "cross" ? CursorShape::circleCross : CursorShape(*itavoCursorShapes.numberOf(shape)),
            .size = pixels(s.cursorSize),
            .colour = itavo_toColour(s.cursorColour),
            .circleWidth = s.cursorCircleWidth,
            .circleHeight = s.cursorCircleHeight,
            .circleFilled = s.cursorCircleFilled != 0,
            .circleEdgeColour = itavo_toColour(s.cursorCircleEdgeColour),
            .circleFillColour = itavo_toColour(s.cursorCircleFillColour),
            .sizeInDataValues = s.cursorSizeUnit == 1,
            .followMouse = s.cursorFollowMouse == 1,
            .showNearest = s.cursorNearest == 1,
            .nearestColour = itavo_toColour(s.cursorNearestColour)};
}

}

void itavo_pushSettings(ITavo* x)
{
    EditorContainer& editors = x->views->editors();
    editors.changeSettings([&](ContainerSettings& to) {
        copyShared(x->settings, to);
        copyWidgets(x->settings, to);
    });
    editors.cursor().setSettings(cursorOf(x->settings));
}

std::vector<float> itavo_toSizes(EditorAtoms values)
{
    std::vector<float> sizes;
    for (const EditorAtom& value : values) sizes.push_back(float(ValueRange{0, 1e9}.clamp(value.number())));
    return sizes;
}

void itavo_applyLayout(ITavo* x, EditorAtoms sizes)
{
    const auto mode = EditorLayoutMode(x->settings.layout);
    const bool hasStack = mode != EditorLayoutMode::superposed;
    x->views->editors().setLayout(mode, itavo_toSizes(hasStack ? sizes : EditorAtoms()));
    itavo_resetAllViewStates(x); // other tracks may count for the domain now
}

void itavo_applyMainTrack(ITavo* x, bool keepsZoom)
{
    const ITavoSettings& s = x->settings;
    DomainEngine& engine = x->views->editors().domainEngine();
    engine.setMainTrack(x->views->viewOfNumber(s.mainTrackNumber),
                        s.mainTrackName ? itavo_symbolToString(s.mainTrackName) : "",
                        keepsZoom && !engine.isDomainZoomOne());
}

/** A saved region from 0 to 0 means that the box has none. */
void itavo_applyRegion(ITavo* x)
{
    Region& region = x->views->editors().region();
    if (x->settings.region == ValueRange())
        region.clearRegion();
    else
        region.setRegion(x->settings.region);
}

void itavo_applyCursorPosition(ITavo* x)
{
    x->views->editors().cursor().setCursorPosition(x->settings.cursorPosition, x->settings.cursorValue);
}

void itavo_applyCursorVisible(ITavo* x)
{
    x->views->editors().cursor().setCursorVisible(x->settings.cursorVisible == 1);
}

void itavo_applySettings(ITavo* x)
{
    EditorContainer& editors = x->views->editors();
    const EditorContainer::Batch batch(editors);
    editors.setBackgroundColour(itavo_toColour(x->settings.background));
    editors.changeSettings([&](ContainerSettings& to) { to.split.visible = x->settings.splitVisible >= 1; });
    itavo_pushSettings(x);
    itavo_applyLayout(x, {});
    itavo_applyMainTrack(x);
    itavo_applyCursorPosition(x);
    itavo_applyCursorVisible(x);
    boxAccessors::applyTransposition(x);
    editors.tools().setTool(itavoToolNames.numberOf(x->settings.tool->s_name).value_or(0));
}

void itavo_resetProperties(ITavo* x)
{
    EditorContainer& editors = x->views->editors();
    const EditorContainer::Batch batch(editors);
    const ITavoSettings usual;
    itavo_setRefreshRate(x, usual.refreshRate);
    itavo_setWindowResize(x, usual.windResize);
    x->settings = usual;
    x->screen->awaitedDomain.reset();

    editors.resetViewDefaults(allViews);
    editors.setEditorVisible(allViews, true);
    itavo_applySettings(x);
    editors.region().clearRegion();
    editors.valueAxes().refitBounds(allViews);
    editors.domainEngine().resetDomain();
    x->settings.domain = editors.getDomain().shown;
    for (const BoxProperty& property : itavo_boxProperties()) itavo_touch(x, gensym(property.name));
}
