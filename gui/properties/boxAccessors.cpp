// What the properties of the whole box do where they do more than store a value.

#include "gui/properties/boxAccessors.h"

#include "editors/container/arrangement.h"
#include "editors/container/cursor.h"
#include "editors/container/editorContainer.h"
#include "editors/container/region.h"
#include "editors/container/toolSet.h"
#include "editors/container/widgets.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/viewProperties.h"

#include <max/max.h>

namespace {

constexpr size_t mostTexts = itavoMaxTrackViews + 1; // of an attribute that is a list: one for each view

EditorContainer& editorsOf(ITavo* x)
{
    return x->views->editors();
}

Values valuesOf(std::span<t_symbol* const> symbols)
{
    Values values;
    for (const t_symbol* symbol : symbols.first(std::min(symbols.size(), mostTexts)))
        values.emplace_back(itavo_symbolToString(symbol));
    return values;
}

void applyDomain(ITavo* x, const char* keyword, EditorAtoms values)
{
    itavo_applyDomainProperty(x, gensym(keyword), itavo_toAtoms(values, values.size()));
}

/** Runs from the main thread's queue, because the domain needs the views. */
void applyDomainBounds(ITavo* x, t_symbol*, short ac, t_atom* av)
{
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    const double first = atom_getfloat(av), last = atom_getfloat(av + ac - 1);
    if (ac == 2 && first == 0 && last == 0)
        itavo_resetDomain(x);
    else
        applyDomain(x, "bounds", Values{ac == 2 ? first : 0.0, last});
}

/** Whether the user has chosen the region's colour. Else it is that of a new box, or of the background. */
bool hasOwnRegionColour(ITavo* x)
{
    const Rgba& colour = x->settings.regionColour;
    return colour != ITavoSettings().regionColour &&
           itavo_toColour(colour) != editorsOf(x).getBackgroundColour();
}

void selectTool(ITavo* x, int number)
{
    editorsOf(x).tools().setTool(number);
}

}

namespace boxAccessors {

void setOrientation(ITavo* x, EditorAtoms values)
{
    x->settings.orientation = values[0].integer != 0;
}

void setLayout(ITavo* x, EditorAtoms values)
{
    const bool exists = Interval{0, int(EditorLayoutMode::mixedJuxtaposedUp)}.contains(values[0].integer);
    x->settings.layout = exists ? values[0].integer : 0;
    itavo_applyLayout(x, {});
}

Values answerLayout(ITavo* x)
{
    if (editorsOf(x).isSuperposedLayout()) return toValues("superposed");
    Values values = toValues(editorsOf(x).arrangement().getEditorSizes());
    const Words& layouts = itavo_findBoxProperty("layout")->options.words;
    values.emplace(values.begin(), layouts.nameOf(x->settings.layout));
    return values;
}

void clampOpacity(ITavo* x)
{
    x->settings.opacity = std::clamp(x->settings.opacity, 0.f, 1.f);
}

void spreadBackground(ITavo* x)
{
    const bool hasRegionColour = hasOwnRegionColour(x);
    editorsOf(x).setBackgroundColour(itavo_toColour(x->settings.background));
    if (!hasRegionColour) {
        x->settings.regionColour = x->settings.background;
        itavo_touch(x, gensym("region_color"));
    }
    for (const char* name : {"tabs_bgcolor", "domainscrollbar_color", "bufferchooser_bgcolor",
                             "domainruler_bgcolor", "toolbar_bgcolor", "splitbars_color", "split_color"}) {
        x->settings.*std::get<Rgba ITavoSettings::*>(itavo_findBoxProperty(name)->field) =
            x->settings.background;
        itavo_touch(x, gensym(name));
    }
}

void applySplitVisible(ITavo* x)
{
    editorsOf(x).setSplitVisible(x->settings.splitVisible >= 1);
}

Values answerSplitVisible(ITavo* x)
{
    return toValues(editorsOf(x).getSettings().split.visible);
}

void applyTransposition(ITavo* x)
{
    editorsOf(x).widgets().setToolbarTransposition(
        std::clamp(x->settings.toolbarTransposition, -10000, 10000));
}

Values answerUnit(ITavo* x)
{
    return toValues(
        itavo_findBoxProperty("domainruler_unit")->options.words.nameOf(int(editorsOf(x).getDomainUnit())));
}

void setDomainBounds(ITavo* x, EditorAtoms values)
{
    if (values.empty() || values.size() > 2 || !beginsWithNumbers(values, values.size())) return;
    std::vector<t_atom> atoms = itavo_toAtoms(values, values.size());
    defer_low(x, asMethod(&applyDomainBounds), nullptr, short(atoms.size()), atoms.data());
}

void setDomainMin(ITavo* x, EditorAtoms values)
{
    applyDomain(x, "min", values);
}

void setDomainMax(ITavo* x, EditorAtoms values)
{
    applyDomain(x, "max", values);
}

Values getDomainMin(ITavo* x)
{
    return toValues(x->settings.domain.lower);
}

Values getDomainMax(ITavo* x)
{
    return toValues(x->settings.domain.upper);
}

void setMainTrack(ITavo* x, EditorAtoms values)
{
    if (values.size() != 1 || !(values[0].isText() || values[0].isNumber())) return;
    x->settings.mainTrackName = values[0].isText() ? itavo_stringToSymbol(values[0].text) : nullptr;
    x->settings.mainTrackNumber = values[0].isText() ? -1 : integerOf(values[0]);
    itavo_applyMainTrack(x);
}

Values getMainTrack(ITavo* x)
{
    const t_symbol* name = x->settings.mainTrackName;
    return name ? toValues(name->s_name) : toValues(x->settings.mainTrackNumber);
}

Values answerRegionColour(ITavo* x)
{
    return toValues(editorsOf(x).getRegionColour());
}

Values answerHasRegion(ITavo* x)
{
    return toValues(editorsOf(x).region().hasRegion());
}

void spreadCursorSize(ITavo* x)
{
    x->settings.cursorCircleWidth = x->settings.cursorCircleHeight = float(x->settings.cursorSize);
    for (const char* name : {"cursor_circlewidth", "cursor_circleheight"}) itavo_touch(x, gensym(name));
}

Values getCursorPosition(ITavo* x)
{
    return toValues(editorsOf(x).cursor().get().position);
}

Values answerCursorShape(ITavo* x)
{
    return toValues(itavoCursorShapes.nameOf(int(editorsOf(x).cursor().get().settings.shape)));
}

void setAutoBounds(ITavo* x, EditorAtoms values)
{
    if (std::exchange(x->settings.autoBounds, values[0].integer) == values[0].integer) return;
    setAllAutoBounds(x, values);
    itavo_touch(x, gensym("view_autobounds"));
    itavo_schedule(x, ITavoTask::attributeLists);
}

void setAllAutoBounds(ITavo* x, EditorAtoms values)
{
    editorsOf(x).changeViews(allViews, {.align = true},
                             [&](WexaEditor& view) { return view.setMainAutoBounds(values[0].integer); });
}

void setViewOrder(ITavo* x, EditorAtoms values)
{
    for (const auto& view : editorsOf(x).getEditors()) view->setDisplayOrder(-1);
    juce::StringArray names = wordsOf(values);
    if (values.size() == 1 && names[0] == "default") names.clear();
    for (juce::String& name : names)
        if (name == "~") name = itavoAudioViewName;
    if (itavo_getAudioBuffer(x) && !names.isEmpty() && !names.contains(itavoAudioViewName))
        names.insert(0, itavoAudioViewName);
    std::vector<t_symbol*>& order = x->settings.viewOrder;
    order.clear();
    for (const juce::String& name : names)
        if (order.size() < mostTexts) order.push_back(itavo_stringToSymbol(name));
    itavo_setViewOrder(x);
    itavo_schedule(x, ITavoTask::viewOrder);
}

Values getViewOrder(ITavo* x)
{
    return x->settings.viewOrder.empty() ? toValues("default") : valuesOf(x->settings.viewOrder);
}

ViewIndex viewInFront(ITavo* x)
{
    const EditorContainer& editors = editorsOf(x);
    const WexaEditor* tab =
        editors.isMixedSuperposedLayout() ? editors.arrangement().getTabs().getCurrentView() : nullptr;
    return tab ? editors.getEditorIndex(tab) : ViewIndex(x->settings.foremost);
}

void setForemost(ITavo* x, EditorAtoms values)
{
    const EditorAtom& which = values[0];
    const ViewIndex view =
        which.isText() ? itavo_viewOfName(x, which.text) : x->views->viewOfNumber(integerOf(which));
    if (view.value >= 0)
        itavo_setForemost(x, view);
    else if (which.isText() && !itavo_namesAudioView(which.text))
        itavo_error(x, "invalid view name %s for foremost", which.text.toRawUTF8());
}

Values getForemost(ITavo* x)
{
    return toValues(x->views->numberOfView(viewInFront(x)));
}

Values answerForemost(ITavo* x)
{
    const EditorContainer& editors = editorsOf(x);
    if (!editors.isSuperposedLayout() && !editors.isJuxtaposedLayout()) return {};
    const ViewIndex index = editors.getForemostEditorIndex();
    const WexaEditor* view = editors.getEditor(index);
    if (view && index == x->views->audioView()) return toValues("~");
    if (view && x->settings.outputViewName && view->getEditorName().isNotEmpty())
        return toValues(view->getEditorName());
    return toValues(x->views->numberOfView(index) + (itavo_getAudioBuffer(x) ? 2 : 0));
}

void setViewTrack(ITavo* x, EditorAtoms values)
{
    itavo_setForemost(x, ViewIndex(std::clamp(values[0].integer, 0, x->views->getNumSlots())));
}

Values getViewTrack(ITavo* x)
{
    return toValues(x->settings.viewTrack = editorsOf(x).getForemostEditorIndex().value);
}

// While a box is being made, these two setters do nothing: it reads its views' texts before its attributes.

void setViewConfig(ITavo* x, EditorAtoms values)
{
    if (!x->obj.initialising) itavo_setViewConfigs(x, itavo_toAtoms(values, mostTexts));
}

void setAudioViewConfig(ITavo* x, EditorAtoms values)
{
    if (!x->obj.initialising) itavo_setAudioViewConfig(x, itavo_stringToSymbol(values[0].text));
}

Values getViewConfig(ITavo* x)
{
    if (x->obj.embed < 1) return {};
    return valuesOf(itavo_getViewConfigs(x));
}

Values getAudioViewConfig(ITavo* x)
{
    if (x->obj.embed < 1 || !itavo_getAudioBuffer(x)) return {};
    const WexaEditor* audio = x->views->getEditor(x->views->audioView());
    if (audio) x->settings.audioViewConfig = itavo_stringToSymbol(audio->getSavedDescription());
    return valuesOf({&x->settings.audioViewConfig, 1});
}

void setTool(ITavo* x, EditorAtoms values)
{
    const juce::String& name = values[0].text;
    const auto number = itavoToolNames.numberOf(name);
    if (name == "interval") {
        if (values.size() > 1 && values[1].isFloat())
            editorsOf(x).changeSettings(
                [&](ContainerSettings& s) { s.toolParameter = std::max(values[1].value, 50.0); });
    } else if (!number || *number == int(ToolKind::lasso)) {
        itavo_error(x, "undefined tool '%s'", name.toRawUTF8());
    } else if (!x->settings.freeze) {
        selectTool(x, *number);
    } else if (*number != int(ToolKind::lock)) { // which older patches have saved of any frozen box
        x->settings.tool = itavo_stringToSymbol(name);
    }
}

Values answerTool(ITavo* x)
{
    return toValues(itavoToolNames.nameOf(editorsOf(x).tools().getToolNumber()));
}

void setFreeze(ITavo* x, EditorAtoms values)
{
    const bool frozen = values[0].integer != 0;
    if ((std::exchange(x->settings.freeze, values[0].integer) != 0) == frozen) return;
    if (frozen) {
        selectTool(x, int(ToolKind::lock));
    } else {
        selectTool(x, itavoToolNames.numberOf(x->settings.tool->s_name).value_or(0));
        itavo_refreshLayers(x);
    }
}

void setRefreshRate(ITavo* x, EditorAtoms values)
{
    itavo_setRefreshRate(x, float(std::clamp(values[0].number(), -1e9, 1e9)));
}

void setWindowResize(ITavo* x, EditorAtoms values)
{
    itavo_setWindowResize(x, values[0].integer);
}

}
