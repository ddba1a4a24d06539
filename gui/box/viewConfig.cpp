// Changes to single views that messages, attributes and tracks ask for: another interface, a configuration
// text, a place in the order.

#include "core/support/hash.h"
#include "editors/container/editorContainer.h"
#include "editors/container/valueAxes.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/properties.h"
#include "gui/tables/registry.h"

#include <max/max.h>

#include <ranges>

namespace {

constexpr int mostItems = 1024;

/** The table of the named interface for a view, or null if the view's data don't suit it. */
const WexaGuiInterface* suitingTable(ITavo* x, ViewIndex view, t_symbol* name)
{
    if (view == x->views->audioView()) return itavo_findGuiInterface(itavo_bufferInterfaceFor(name));
    const WexaEditor& editor = *x->views->getEditor(view);
    const DataRead read(*editor.getInterface(), editor.data);
    return itavo_trackSupportsInterface(x->views->getViewTrack(view), name) ? itavo_findGuiInterface(name)
                                                                            : nullptr;
}

void settleNewView(ITavo* x, ViewIndex view, bool wasMatrix)
{
    EditorContainer& editors = x->views->editors();
    editors.getEditor(view)->setMainAutoBounds(x->settings.autoBounds);
    editors.getEditor(view)->handleTrackChange(TrackChange::interfaceReplaced, true);
    // A matrix view has no domain of its own. If it was shown alone, the domain was only a placeholder, which
    // isn't kept.
    editors.rearrange(asBeforeIf(!wasMatrix || editors.getDomainExtent() != 1));
    if (x->settings.alignViewBounds) editors.valueAxes().refitBounds(view);
    itavo_schedule(x, ITavoTask::attributeLists);
    itavo_touchViewAttributes(x);
    itavo_refreshLayers(x);
}

void giveDisplayOrders(EditorContainer& editors, const juce::StringArray& names)
{
    int order = 0;
    for (const juce::String& name : names)
        if (WexaEditor* editor = editors.getEditor(editors.getViewIndex(name)))
            editor->setDisplayOrder(order++);
}

juce::StringArray orderedNames(const ITavo* x)
{
    juce::StringArray names;
    for (const t_symbol* name : x->settings.viewOrder) names.add(itavo_symbolToString(name));
    return names;
}

/** The views that aren't among the names follow them, at their own display order where that is still free. */
void appendOtherViews(const EditorContainer& editors, juce::StringArray& names)
{
    const int listed = names.size();
    std::vector<const WexaEditor*> others;
    for (const auto& editor : editors.getEditors())
        if (names.addIfNotAlreadyThere(editor->getEditorName())) others.push_back(editor.get());
    std::ranges::stable_sort(others, {}, &WexaEditor::getDisplayOrder);
    for (const WexaEditor* editor : others)
        if (editor->getDisplayOrder() >= listed)
            names.move(names.indexOf(editor->getEditorName()), editor->getDisplayOrder());
}

}

bool itavo_changeViewInterface(ITavo* x, ViewIndex view, t_symbol* name)
{
    const ITavoEntry entry(x);
    const WexaEditor* old = x->views->getEditor(view);
    if (!old) return false;
    const WexaGuiInterface* table =
        suitingTable(x, view, name == gensym("spectrogram") ? gensym("sonogram") : name);
    if (table == old->getInterface()) return true;
    const bool wasMatrix = old->getInterface()->name == std::string_view("matrix");
    const auto look = table ? x->views->changeViewInterface(view, *table) : std::nullopt;
    if (!look) return false;
    itavo_applyViewConfigText(x, view, look->toRawUTF8());
    settleNewView(x, view, wasMatrix);
    return true;
}

bool itavo_requestViewInterface(ITavo* x, ViewIndex view, t_symbol* name)
{
    if (!x->views->getEditor(view)) return false;
    const WexaGuiInterface* before = x->views->getEditor(view)->getInterface();
    if (!itavo_changeViewInterface(x, view, name)) {
        itavo_error(x, "track doesn't support %s interface", name->s_name);
        return false;
    }
    if (x->views->getEditor(view)->getInterface() == before) return true;
    if (x->settings.alignViewBounds) itavo_schedule(x, ITavoTask::viewBounds);
    itavo_notifyProperty(x, view, gensym("interface"));
    return true;
}

void itavo_applyViewConfigText(ITavo* x, ViewIndex view, std::string_view text)
{
    const ITavoEntry entry(x);
    if (!x->views->getEditor(view)) return;
    std::string items(text);
    for (size_t i = 0; i < items.size(); i++)
        if (items[i] == '\r') items[i] = items[i + 1];
    const auto isItem = [](const auto& item) { return !item.empty(); };
    for (const auto& item : std::string_view(items.c_str()) | std::views::split(',') |
                                std::views::filter(isItem) | std::views::take(mostItems))
        itavo_applyViewTextItem(x, view, {item.begin(), item.end()});
}

void itavo_setViewConfigs(ITavo* x, std::span<const t_atom> texts)
{
    auto& configs = x->settings.viewConfig;
    configs.clear();
    x->settings.takenViewConfig.clear();
    for (const t_atom& text : texts.first(std::min(texts.size(), size_t(itavoMaxTrackViews))))
        configs.push_back(text.a_type == A_SYM ? text.a_w.w_sym : gensym(""));
    const EditorContainer::Batch batch(x->views->editors());
    for (int slot = 0; slot < int(configs.size()); slot++) {
        const ViewIndex view = x->views->viewOfSlot(TrackSlot(slot));
        if (x->views->getEditor(view))
            itavo_applyViewConfigText(x, view, std::exchange(configs[slot], gensym(""))->s_name);
    }
    itavo_unschedule(x, ITavoTask::viewBounds); // bounds in the texts are not to be overwritten
    x->views->sortViewsByDisplayOrder();
    itavo_refreshLayers(x);
}

void itavo_setAudioViewConfig(ITavo* x, t_symbol* text)
{
    x->settings.audioViewConfig = text;
    itavo_applyViewConfigText(x, x->views->audioView(), text->s_name);
    itavo_refreshLayers(x);
}

std::vector<t_symbol*> itavo_getViewConfigs(const ITavo* x)
{
    const ITavoEditorContainer& views = *x->views;
    std::vector<t_symbol*> configs = x->settings.viewConfig;
    const auto numSlots = size_t(views.getNumSlots());
    configs.resize(std::max(configs.size(), numSlots), gensym(""));
    for (size_t slot = 0; slot < numSlots; slot++)
        if (const WexaEditor* editor = views.getEditor(views.viewOfSlot(TrackSlot(int(slot)))))
            configs[slot] = itavo_stringToSymbol(editor->getSavedDescription());
    while (configs.size() > numSlots && !*configs.back()->s_name) configs.pop_back();
    return configs;
}

void itavo_setViewOrder(ITavo* x)
{
    giveDisplayOrders(x->views->editors(), orderedNames(x));
    itavo_schedule(x, ITavoTask::viewOrder);
}

void itavo_sortViews(ITavo* x)
{
    giveDisplayOrders(x->views->editors(), orderedNames(x));
    x->views->sortViewsByDisplayOrder();
}

void itavo_applyViewOrder(ITavo* x)
{
    EditorContainer& editors = x->views->editors();
    juce::StringArray names = orderedNames(x);
    if (!names.isEmpty() && names.size() < editors.getNumEditors()) appendOtherViews(editors, names);
    giveDisplayOrders(editors, names);
    itavo_schedule(x, ITavoTask::viewOrder);
}

void itavo_viewOrderDone(ITavo* x)
{
    const ValueRange shown = x->settings.domain;
    x->views->sortViewsByDisplayOrder();
    itavo_showDomainAgain(x, shown);
    itavo_schedule(x, ITavoTask::attributeLists);
}
