// Decides which view shows which track.
//
// A view keeps its settings because the same object stays in use: when the container changes, each binding of
// a view to a track looks for the slot where its track is now. Only tracks without a binding get new views.

#include "container/box/tavoObj.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "editors/container/domainEngine.h"
#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/properties/text.h"
#include "gui/box/changes.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/listener.h"
#include "gui/bridge/rearrangement.h"
#include "gui/properties/boxProperty.h"
#include "gui/tables/access.h"
#include "gui/tables/registry.h"

#include <max/buffers.h>

#include <set>

namespace {

t_symbol* interfaceOf(const WexaEditor& editor)
{
    return gensym(editor.getInterface()->name);
}

void followProgress(WexaEditor* editor, const TavoTrack* track)
{
    double progress = -1;
    tavoTrack_getInfoFloat(track, gensym("progress"), &progress);
    if (editor) editor->setProgress(progress);
}

void takeAudioTiming(WexaEditor& editor, t_object* buffer)
{
    const double framesPerMs = buffer_getmillisamplerate(buffer);
    if (framesPerMs > 0) editor.setDomainScale(1 / framesPerMs);
}

/** Selects in a new view what was selected in the old one. Between a view of frames and one that selects a stretch of
    time, this is the stretch that holds the frames, or the frames in it. */
void handOnSelection(const WexaEditor& old, WexaEditor& made)
{
    const std::vector<int> selected = old.getSelectionData();
    if (selected.empty() || old.selectsTimes() == made.selectsTimes())
        return made.setSelectedIndices(selected, old.isSampled());
    const FrameAccess frames(*old.getInterface(), old.data);
    if (old.selectsTimes()) {
        const ValueRange times = old.getSelection().domain;
        const int first = frames.firstAtOrAfter(times.lower), end = frames.firstAfter(times.upper);
        if (first < end) made.setSelectedIndices({first, end - 1}, true);
    } else if (const auto [first, last] = std::ranges::minmax(selected); frames.has(last)) {
        made.setSelection({frames.time(first), frames.time(last)});
    }
}

}

/** Returns the present bindings, each at the slot where its track is now. Bindings whose track has no slot
    any more stay in `bindings`. */
std::vector<ITavoEditorContainer::Binding>
ITavoEditorContainer::matchBindings(std::span<const ViewSlot> slots)
{
    const TavoContainer* data = tavoObj_container(&owner.obj);
    std::vector<Binding> matched(slots.size());
    const auto claim = [&](auto slotOf) {
        for (Binding& binding : bindings) {
            const size_t slot = binding.editor ? size_t(slotOf(binding)) : slots.size();
            if (slot < slots.size() && !matched[slot].editor) matched[slot] = std::exchange(binding, {});
        }
    };
    claim([&](const Binding& b) { return b.track->owner == data ? b.track->trackIndex : -1; });
    claim(
        [&](const Binding& b) { return b.trackName ? tavoContainer_getTrackIndex(data, b.trackName) : -1; });
    claim([&](const Binding& b) { return &b - bindings.data(); });
    return matched;
}

/** Shows a slot's track in the view of its binding. If that takes a new view, it is returned, and the caller
    has to add it to the editor container. */
std::unique_ptr<WexaEditor> ITavoEditorContainer::bindView(Binding& binding, const ViewSlot& slot,
                                                           Arrival& arrival)
{
    TavoContainer* data = tavoObj_container(&owner.obj);
    WexaEditor* old = binding.editor;
    const bool isSameContainer = old && old->data.container == data;
    const bool inherits = isSameContainer || (old && interfaceOf(*old) == slot.interfaceName);
    arrival.isNew = !inherits;
    arrival.hasNewText = slot.text && (arrival.isNew || slot.text != binding.text);
    binding.text = slot.text;
    binding.trackName = slot.name;
    if (isSameContainer && itavo_trackSupportsInterface(slot.track, interfaceOf(*old))) {
        showTrack(binding, slot.track);
        takeTiming(binding, false);
        return nullptr;
    }
    if (inherits) arrival.inherited = old->getSavedDescription();
    notePlace(binding);
    deleteView(old);
    auto made = editorContainer->createEditor({slot.track, data}, itavo_findGuiInterface(slot.interfaceName));
    if (made) made->setEditorName({}); // or it would pass for a renamed one in `nameViews`
    binding.editor = made.get();
    binding.track = slot.track;
    followProgress(binding.editor, slot.track);
    takeTiming(binding, true);
    handOnPlace(binding);
    return made;
}

std::vector<ITavoEditorContainer::Arrival> ITavoEditorContainer::bindViews(std::span<const ViewSlot> slots)
{
    const Rearrangement rearrangement(*this);
    std::vector<Binding> matched = matchBindings(slots);
    std::vector<Arrival> arrivals(slots.size());
    for (const Binding& unclaimed : bindings) deleteView(unclaimed.editor);
    bindings = std::move(matched);

    EditorContainer::Editors made;
    for (size_t slot = 0; slot < slots.size(); slot++)
        if (auto editor = bindView(bindings[slot], slots[slot], arrivals[slot]))
            made.push_back(std::move(editor));
    if (getNumEditors() == 0)
        editorContainer->setEditors(std::move(made));
    else
        for (auto& editor : made) editorContainer->insertEditor(ViewIndex(), std::move(editor));
    nameViews();
    return arrivals;
}

void ITavoEditorContainer::followBuffers()
{
    TavoContainer* data = tavoObj_container(&owner.obj);
    std::vector<int64_t> now;
    {
        const ContainerLock lock(data);
        for (int buffer = 0; buffer < data->numBuffers; buffer++) {
            const TavoTrack* track = tavoContainer_getTrack(data, buffer, 0);
            now.push_back(track ? track->arrival : 0);
        }
    }
    const std::vector<int64_t> before = std::exchange(buffers, now);
    if (std::exchange(containerOfBuffers, data) != data) {
        // The user has hidden buffers of the old container by hand: all buffers of the new one are shown.
        for (const auto& view : editorContainer->getEditors())
            view->buffers.allBuffersShown |= view->buffers.hiddenByHand;
        return;
    }
    if (before == now) return;

    std::map<int64_t, int> places;
    for (int buffer = 0; buffer < int(now.size()); buffer++) places.emplace(now[buffer], buffer);
    const std::set<int64_t> known(before.begin(), before.end());
    const auto isNew = [&](int buffer) {
        const bool isReplaced = buffer < int(before.size()) && !places.contains(before[buffer]);
        return !known.contains(now[buffer]) && !isReplaced;
    };
    const auto follow = [&](const std::vector<int>& numbers, bool withNew) {
        std::vector<int> followed;
        for (const int number : numbers) {
            const auto index = size_t(number);
            const auto place = index < before.size() ? places.find(before[index]) : places.end();
            if (place != places.end())
                followed.push_back(place->second);
            else if (index >= now.size() || !known.contains(now[index])) // its first track was replaced
                followed.push_back(number);
        }
        for (int buffer = 0; withNew && buffer < int(now.size()); buffer++)
            if (isNew(buffer)) followed.push_back(buffer);
        std::ranges::sort(followed);
        return followed;
    };
    for (const auto& view : editorContainer->getEditors()) {
        const EditorBuffers& chosen = view->buffers;
        const auto visible = follow(chosen.visibleIndices, chosen.hiddenByHand);
        const auto inactive = follow(chosen.inactiveIndices, false);
        if (!chosen.allBuffersShown && visible != chosen.visibleIndices)
            view->setVisibleBufferIndices(visible.empty(), visible);
        if (inactive != chosen.inactiveIndices) view->setInactiveBufferIndices(false, inactive);
    }
}

void ITavoEditorContainer::forgetTexts()
{
    for (Binding& binding : bindings) binding.text = nullptr;
}

void ITavoEditorContainer::deleteView(WexaEditor* editor)
{
    if (editor) editorContainer->removeEditor(editorContainer->getEditorIndex(editor));
}

void ITavoEditorContainer::showTrack(Binding& binding, TavoTrack* track)
{
    if (binding.editor) binding.editor->setTrack(track, binding.editor->getInterface(), false);
    if (std::exchange(binding.track, track) != track) followProgress(binding.editor, track);
}

/** Notes a view's place for a paste before the view is replaced. Tables and plots have no such place: the
    place that was noted before them is kept for the next view. */
void ITavoEditorContainer::notePlace(Binding& binding)
{
    const WexaEditor* editor = binding.editor;
    if (!editor || !editor->hasTimeDomain() || editor->isTable()) return;
    binding.place = listener->getPlaceToLeave(*editor);
    binding.placeTrack = editor->gestures.placeTrack;
}

void ITavoEditorContainer::handOnPlace(Binding& binding)
{
    if (binding.editor && binding.place > 0) binding.editor->selectPlace(binding.place);
}

bool ITavoEditorContainer::viewsMatchTracks() const
{
    TavoContainer* data = tavoObj_container(&owner.obj);
    const ContainerLock lock(data);
    if (getNumSlots() != std::min(data->numTracks, itavoMaxTrackViews)) return false;
    for (int slot = 0; slot < getNumSlots(); slot++)
        if (bindings[slot].track != tavoContainer_getTrack(data, owner.obj.bufferIndex, slot)) return false;
    return true;
}

void ITavoEditorContainer::rebindViewsToBuffer()
{
    TavoContainer* data = tavoObj_container(&owner.obj);
    const ContainerLock lock(data);
    for (int slot = 0; slot < std::min(getNumSlots(), data->numTracks); slot++) {
        showTrack(bindings[slot], tavoContainer_getTrack(data, owner.obj.bufferIndex, slot));
        takePeriod(bindings[slot]); // and no more: the user may have shifted the view
    }
}

void ITavoEditorContainer::takePeriod(Binding& binding)
{
    if (!binding.editor) return;
    binding.offset = tavoTrack_getSampleOffset(binding.track);
    binding.editor->setDomainScale(binding.track->samplePeriod);
}

void ITavoEditorContainer::takeTiming(Binding& binding, bool alsoUnchangedOffset)
{
    const double offset = binding.offset;
    takePeriod(binding);
    if (binding.editor && (binding.offset != offset || alsoUnchangedOffset))
        binding.editor->setDomainOffset(binding.offset);
}

void ITavoEditorContainer::takeTiming(ViewIndex view)
{
    if (!getEditor(view)) return;
    const ContainerLock lock(tavoObj_container(&owner.obj));
    const auto take = [&](WexaEditor& editor) {
        Binding& binding = &editor == audio.editor ? audio : bindings[slotOfView(view).value];
        const auto timing = [&] {
            return std::tuple(editor.domain.scale, editor.domain.shift, binding.offset);
        };
        const auto before = timing();
        if (&binding == &audio)
            takeAudioTiming(editor, audioBuffer);
        else
            takeTiming(binding, false);
        return before != timing();
    };
    editorContainer->changeViews(
        view, {.views = RefreshedViews::all, .domain = DomainRefresh::keepViewIfShifted}, take);
}

void ITavoEditorContainer::takeProgress(TrackSlot slot)
{
    followProgress(bindings[slot.value].editor, bindings[slot.value].track);
}

void ITavoEditorContainer::nameViews()
{
    std::map<juce::String, juce::String> renamed; // from the old name
    for (int slot = 0; slot < getNumSlots(); slot++) {
        const Binding& binding = bindings[slot];
        if (!binding.editor) continue;
        const bool hasName = binding.trackName && *binding.trackName->s_name;
        const juce::String name =
            hasName ? itavo_symbolToString(binding.trackName) : "[" + juce::String(slot + 1) + "]";
        const juce::String old = binding.editor->getEditorName();
        if (old == name) continue;
        if (old.isNotEmpty()) renamed.emplace(old, name); // a new view has none yet
        editorContainer->setViewName(viewOfSlot(TrackSlot(slot)), name);
    }
    followNames(renamed);
}

/** Settings that name a track go along when it gets another name. */
void ITavoEditorContainer::followNames(const std::map<juce::String, juce::String>& renamed)
{
    const auto follow = [&](t_symbol*& name) {
        const auto found = name ? renamed.find(itavo_symbolToString(name)) : renamed.end();
        if (found == renamed.end()) return false;
        name = itavo_stringToSymbol(found->second);
        return true;
    };
    for (t_symbol*& name : owner.settings.viewOrder) follow(name);
    if (follow(owner.settings.mainTrackName)) itavo_applyMainTrack(&owner, true);
    for (const auto& view : editorContainer->getEditors())
        if (const auto found = renamed.find(view->getLinkedTrackId()); found != renamed.end())
            view->setLinkedTrackId(found->second);
}

void ITavoEditorContainer::nameViewsAfterTracks()
{
    TavoContainer* data = tavoObj_container(&owner.obj);
    const ContainerLock lock(data);
    for (int slot = 0; slot < getNumSlots(); slot++)
        bindings[slot].trackName = tavoContainer_getTrackName(data, slot);
    nameViews();
}

void ITavoEditorContainer::setAudioBuffer(t_object* buffer)
{
    audioBuffer = buffer;
    if (!buffer) {
        const Rearrangement rearrangement(*this);
        deleteView(std::exchange(audio, {}).editor);
    } else if (audio.editor) {
        audio.editor->setTrack(buffer, audio.editor->getInterface(), true);
        takeAudioTiming(*audio.editor, buffer);
    } else if (auto made =
                   editorContainer->createEditor({buffer, &owner.changes->audioBuffers},
                                                 itavo_findGuiInterface(gensym("buffer_multiwave")))) {
        const Rearrangement rearrangement(*this);
        audio.editor = made.get();
        takeAudioTiming(*made, buffer);
        made->setShowMeans(true);
        editorContainer->insertEditor(ViewIndex(0), std::move(made));
        editorContainer->setViewName(ViewIndex(0), "[audio]");
    }
}

std::optional<juce::String> ITavoEditorContainer::changeViewInterface(ViewIndex view,
                                                                      const WexaGuiInterface& table)
{
    const TrackSlot slot = slotOfView(view);
    Binding& binding = slot.value < 0 ? audio : bindings[slot.value];
    WexaEditor& old = *binding.editor;
    auto made = editorContainer->createEditor(old.data, &table);
    if (!made) return {};
    made->setMixedLayout(old.getMixedLayout());
    made->setDomainScale(old.domain.scale);
    made->setDomainShift(old.domain.shift);
    made->setProgress(old.overlays.progress);
    notePlace(binding);
    made->gestures.placeTrack = binding.placeTrack;
    handOnSelection(old, *made);
    made->setSnapConfig(old.placement.snapConfig);
    made->buffers = old.buffers;
    made->buffers.allBuffersVisible = false; // unless the configuration says so
    const juce::String name = old.getEditorName();
    // Only settings that differ from the defaults are handed on, because the new kind has defaults of its
    // own.
    const auto untouched = editorContainer->createEditor(old.data, old.getInterface());
    const juce::String chosen = old.getChosenAttributes(*untouched);
    binding.looks[old.getInterface()->name] = withSavedBounds(old, chosen);
    const juce::String inset = attributeItem(*made, "inset");

    binding.editor = made.get();
    if (old.getSelectionData().empty()) handOnPlace(binding);
    listener->viewReplaced(old, *made);
    const auto replaced = editorContainer->replaceEditor(view, std::move(made));
    editorContainer->setViewName(view, name);
    const auto earlier = binding.looks.find(table.name);
    if (earlier != binding.looks.end()) return earlier->second;
    // A view that widens its bounds for new data takes over the bounds of the old view only if somebody has
    // set these.
    if (old.hasValueBounds() && !(old.bounds.areDefault && binding.editor->makesRoomForData()))
        binding.editor->applyAttribute(attributeItem(old, "bounds"));
    // The inset comes after the bounds: when a score's inset is set, it drops bounds that are no pitches.
    return chosen + ", " + inset;
}
