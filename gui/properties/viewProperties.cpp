// Setting the properties of views: the message "view", the attributes and configuration texts all end here.
//
// Nearly all of it is the table of the editor framework. The few keywords that need the box, or all views at
// once, are commands that are asked first.

#include "gui/properties/viewProperties.h"

#include "container/messages/predefinedTracks.h"
#include "core/container/listeners.h"
#include "core/support/hash.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "editors/container/editorContainer.h"
#include "editors/container/valueAxes.h"
#include "editors/framework/properties/text.h"
#include "gui/box/changes.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/hostValues.h"
#include "gui/properties/properties.h"
#include "gui/tables/access.h"

#include <max/max.h>

namespace {

using juce::String;
using enum PropertyResult;

/** What a command made of its values. No value means that the keyword's row in the table handles them. */
using Outcome = std::optional<PropertyResult>;

void touch(ITavo* x, const String& attribute)
{
    itavo_touch(x, itavo_stringToSymbol(attribute));
}

/** All views for a negative index, else the view with this index, if it exists. */
std::vector<ViewIndex> existingViews(ITavo* x, ViewIndex view)
{
    std::vector<ViewIndex> views;
    for (int i = 0; i < x->views->getNumEditors(); i++)
        if (view.value < 0 || view.value == i) views.emplace_back(i);
    return views;
}

/** An extent, or no value for -1, which means "keep the present one". */
std::optional<double> unlessKept(EditorAtoms values, size_t i)
{
    const bool isGiven = beginsWithNumbers(values, i + 1) && values[i].number() != -1;
    return isGiven ? std::optional(values[i].number()) : std::nullopt;
}

Outcome fitBounds(ITavo* x, ViewIndex view)
{
    x->views->editors().valueAxes().fitBounds(view);
    touch(x, "view_bounds");
    return handled;
}

Outcome boundsByWord(ITavo* x, ViewIndex view, EditorAtoms values)
{
    if (values.size() > 1 && values[0].isNumber() && !values[1].isNumber()) return invalid;
    if (!beginsWithWord(values)) return {};
    if (values[0].text == "content") return fitBounds(x, view);
    return values[0].text == "default" ? handled : invalid;
}

Outcome autoBoundsOnce(ITavo* x, ViewIndex view, EditorAtoms values)
{
    return values.empty() ? fitBounds(x, view) : std::nullopt;
}

Outcome centreBounds(ITavo* x, ViewIndex view, EditorAtoms values)
{
    if (!beginsWithNumbers(values)) return invalid;
    x->views->editors().valueAxes().setValueRange(view, values[0].number(), unlessKept(values, 1));
    return handled;
}

Outcome spanBounds(ITavo* x, ViewIndex view, EditorAtoms values)
{
    if (!beginsWithNumbers(values)) return invalid;
    x->views->editors().valueAxes().setValueRange(view, {}, unlessKept(values, 0));
    return handled;
}

Outcome showSolo(ITavo* x, ViewIndex view, EditorAtoms values)
{
    if (values.empty() || values[0].text != "solo") return {};
    if (x->views->getEditor(view)) x->views->editors().soloEditor(view);
    touch(x, "view_visible");
    return handled;
}

Outcome applyConfig(ITavo* x, ViewIndex view, EditorAtoms values)
{
    static int depth = 0; // limits recursion: a text may itself contain "config"
    if (!beginsWithWord(values) || depth > 8) return invalid;
    const juce::ScopedValueSetter deeper(depth, depth + 1);
    for (const ViewIndex each : existingViews(x, view))
        itavo_applyViewConfigText(x, each, values[0].text.toRawUTF8());
    return handled;
}

Outcome changeInterface(ITavo* x, ViewIndex view, EditorAtoms values)
{
    if (values.size() != 1 || !values[0].isText()) return handled;
    for (const ViewIndex each : existingViews(x, view))
        itavo_requestViewInterface(x, each, itavo_stringToSymbol(values[0].text));
    return handled;
}

Outcome renameTrack(ITavo* x, ViewIndex view, EditorAtoms values)
{
    if (!beginsWithWord(values) || view == allViews) return invalid;
    if (view == x->views->audioView() && x->obj.verbose)
        object_warn(&x->obj.object, "[audio] view name can't be changed!");
    const int slot = x->views->slotOfView(view).value;
    if (slot < 0) return handled;
    TavoContainer* container = tavoObj_container(&x->obj);
    t_symbol* name = itavo_stringToSymbol(values[0].text);
    {
        const ContainerLock lock(container, true);
        if (tavoPredef_refuseName(tavoObj_dataContext(&x->obj), slot, name)) return handled;
        if (tavoContainer_setTrackName(container, slot, name) < 0) {
            if (x->obj.verbose)
                object_warn(&x->obj.object, "cannot name a track %s (name is already taken)", name->s_name);
            return handled;
        }
    }
    tavoContainer_notify(container, TavoTrackNameChanged, -1, slot);
    return handled;
}

void storeInTrack(ITavo* x, int buffer, TrackSlot slot, const t_atom& text)
{
    TavoContainer* container = tavoObj_container(&x->obj);
    TavoTrack* track = nullptr;
    {
        const ContainerLock lock(container, true);
        track = tavoContainer_getTrack(container, buffer, slot.value);
        if (!track) return;
        tavoTrack_retain(track);
        tavoTrack_setInfo(track, gensym("gui"), &text);
    }
    tavoTrack_changed(track);
    tavoTrack_release(track);
}

/** Stores the configuration text of each view in the info of the view's track. The first buffer's track gets it,
    too, because new views read it there. */
Outcome storeInTracks(ITavo* x, ViewIndex view, EditorAtoms)
{
    if (view.value >= 0 && view == x->views->audioView())
        itavo_error(x, "no storeparams property for audio buffer");
    for (const ViewIndex each : existingViews(x, view)) {
        const t_atom text =
            tavoAtom_fromSym(itavo_stringToSymbol(x->views->getEditor(each)->getSavedDescription()));
        const TrackSlot slot = x->views->slotOfView(each);
        storeInTrack(x, 0, slot, text);
        if (x->obj.bufferIndex != 0) storeInTrack(x, x->obj.bufferIndex, slot, text);
    }
    return handled;
}

constexpr struct Command
{
    const char* keyword;
    Outcome (*run)(ITavo*, ViewIndex, EditorAtoms);
} commands[] = {
    {"autobounds", autoBoundsOnce}, {"bounds", boundsByWord},       {"config", applyConfig},
    {"interface", changeInterface}, {"morva", centreBounds},        {"name", renameTrack},
    {"range", spanBounds},          {"storeparams", storeInTracks}, {"visible", showSolo},
};

ViewRefresh refreshOf(PropertyRefresh what)
{
    using R = PropertyRefresh;
    constexpr auto none = RefreshedViews::none, all = RefreshedViews::all;
    switch (what) {
    case R::view: return {};
    case R::allViews: return {.views = all, .narrow = true};
    case R::bounds: return {.align = true};
    case R::domain:
    case R::buffers: return {.domain = DomainRefresh::keepView};
    case R::zoomedDomain: return {.domain = DomainRefresh::keepViewIfZoomed};
    case R::shiftedDomain: return {.views = all, .domain = DomainRefresh::keepViewIfShifted};
    case R::wholeDomain: return {.views = all, .domain = DomainRefresh::showAll};
    case R::arrangement: return {.arrangement = true};
    case R::tabs: return {.domain = DomainRefresh::keepView, .tabs = true};
    case R::cursorLayer: return {.views = none, .cursorLayer = true};
    case R::highlightLayer: return {.views = none, .highlightLayer = true};
    case R::progressLayer: return {.views = none, .progressLayer = true};
    default: return {.views = none};
    }
}

bool changesLook(const ViewProperty& property)
{
    return property.options.refresh < PropertyRefresh::cursorLayer;
}

/** Gives a view its new place in the list that "vieworder" has set, so that the list doesn't move it back. Behind the
    list, views keep the places that they ask for by themselves. */
void moveInViewOrder(ITavo* x, const WexaEditor* view)
{
    std::vector<t_symbol*>& names = x->settings.viewOrder;
    if (names.empty()) return;
    t_symbol* name = itavo_stringToSymbol(view->getEditorName());
    const auto hasView = [&](t_symbol* other) {
        return itavo_viewOfName(x, itavo_symbolToString(other)).value >= 0;
    };
    const int place = view->getDisplayOrder();
    const auto old = std::ranges::find(names, name);
    if (old != names.end() && std::count_if(names.begin(), old, hasView) == place) return;
    std::erase(names, name);
    // The list may still name views that are gone.
    int seen = 0;
    const auto next =
        std::ranges::find_if(names, [&](t_symbol* other) { return hasView(other) && seen++ == place; });
    if (next != names.end()) names.insert(next, name);
    itavo_touch(x, gensym("vieworder"));
}

/** Moves a view to the place that it asks for, which another one may have had until now. */
void moveToItsPlace(ITavo* x, const WexaEditor* view)
{
    moveInViewOrder(x, view);
    for (const auto& other : x->views->editors().getEditors())
        if (other.get() != view && other->getDisplayOrder() == view->getDisplayOrder())
            other->setDisplayOrder(-1);
    itavo_applyViewOrder(x);
    itavo_schedule(x, ITavoTask::viewOrder);
}

PropertyResult applyRow(ITavo* x, ViewIndex view, const String& keyword, EditorAtoms atoms)
{
    const ViewProperty* property = takeViewProperty(keyword, atoms);
    if (!property || property->has(noMessage)) return undefined;
    if (!property->set && property->kind != PropertyKind::family) return undefined;
    const auto values = property->check(atoms);
    if (!values)
        return property->has(ignoresBad) && !(atoms.empty() && property->has(needsValue)) ? handled : invalid;

    const bool isOrder = keyword == "displayorder";
    if (isOrder && !x->views->getEditor(view)) return handled;
    if (!itavo_storeViewProperty(x, view, *property, property->stored(*values))) return handled;
    if (isOrder) moveToItsPlace(x, x->views->getEditor(view));
    touch(x, "view_" + itavo_keyOf(*property));
    if (!changesLook(*property)) return handled; // such properties change many times a second
    touch(x, view == x->views->audioView() ? "audiobuffergui_config" : "viewconfig");
    itavo_schedule(x, ITavoTask::attributeLists);
    return handled;
}

}

bool itavo_namesAudioView(const String& name)
{
    return name == "~" || name == itavoAudioViewName;
}

ViewIndex itavo_viewOfName(ITavo* x, const String& name)
{
    return itavo_namesAudioView(name) ? x->views->audioView() : x->views->editors().getViewIndex(name);
}

String itavo_keyOf(const ViewProperty& property)
{
    return String(property.name).replaceCharacter(' ', '_');
}

Values itavo_readViewProperty(const WexaEditor& view, const ViewProperty& property)
{
    const Values values = property.get(view);
    return property.kind == PropertyKind::colour ? toValues(itavo_toRgba(*colourOf(values, {}))) : values;
}

bool itavo_storeViewProperty(ITavo* x, ViewIndex view, const ViewProperty& property, EditorAtoms values)
{
    EditorContainer& editors = x->views->editors();
    const PropertyRefresh refresh = property.options.refresh;
    const bool changed = editors.changeViews(view, refreshOf(refresh), [&](WexaEditor& each) {
        if (!property.set(each, values)) return false;
        if (property.has(rereads) || property.has(regroups))
            itavo_changeSlotOf(x, editors.getEditorIndex(&each))
                .note(property.has(rereads) ? TrackChange::everything : TrackChange::paramColumns);
        return true;
    });
    if (changed && (refresh == PropertyRefresh::buffers || refresh == PropertyRefresh::thumbnails))
        editors.clearBufferImages();
    return changed;
}

PropertyResult itavo_applyViewProperty(ITavo* x, ViewIndex view, const String& keyword, EditorAtoms values)
{
    if (x->views->getNumEditors() == 0) return handled;
    const EditorContainer::Batch batch(x->views->editors());
    const auto command =
        std::ranges::find_if(commands, [&](const Command& c) { return keyword == c.keyword; });
    const Outcome outcome = command == std::end(commands) ? std::nullopt : command->run(x, view, values);
    const PropertyResult result = outcome ? *outcome : applyRow(x, view, keyword, values);
    itavo_refreshLayers(x, 0); // the editor container has marked the layers that changed
    return result;
}

void itavo_applyViewTextItem(ITavo* x, ViewIndex view, std::string_view text)
{
    const TextItem item = readTextItem(String::fromUTF8(text.data(), int(text.size())));
    // A text may come from any file: it says how a view looks, and never edits the frames.
    for (const char* action : {"storeparams", "set", "add", "delete"})
        if (item.keyword == action) return;
    itavo_applyViewProperty(x, view, item.keyword, item.values);
}
