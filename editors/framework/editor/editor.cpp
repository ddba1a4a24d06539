// The life of a view: its track, its place among the others, and the editors inside it.
//
// A view holds one reference to the track that it shows, from its construction or `setTrack` on.

#include "editors/framework/editor/editor.h"

#include "editors/framework/editing/rubberBand.h"
#include "editors/framework/editor/pictures.h"
#include "editors/framework/editor/placeholder.h"
#include "editors/framework/editor/sampledDomain.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/interfaces/listeners.h"

namespace {

constexpr int innerBarHeight = 15;

}

WexaEditor::WexaEditor(const ViewBinding& binding)
    : data(binding.data), container(binding.container), listener(binding.listener), table(&binding.table),
      pictures(std::make_unique<Pictures>(*this)), placeholder(std::make_unique<EditorPlaceholder>(*this)),
      follower(table->followFrames(data))
{
    table->retain(data);
    placement.editorName = placement.placeholderLabel = table->name;
    colours.background = container.getBackgroundColour();
    colours.gradientEnd = colours.background;
    colours.backgroundAlpha = container.getOpacity();
    deriveColours();
    buffers.referenceIndex = listener.getCurrentBufferIndex();
    colours.progress = colours.defaultProgress =
        Colour::contrasting(colours.background, juce::Colours::lightblue).darker(0.4f);
    setWantsKeyboardFocus(true);
}

WexaEditor::~WexaEditor()
{
    follower.reset();
    table->release(data);
}

void WexaEditor::setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain)
{
    followSelection(); // only the old follower knows what has moved up to now
    // What is held belongs to the old track, unless the view keeps track of buffers.
    bool isOtherTake = false;
    if (newTrack != data.track && !showsAllBuffers() && !isTable()) {
        dropEdit();
        isOtherTake = !follower || !newTrack || !follower->goesOnIn(newTrack);
        if (isOtherTake) leaveSelection();
    }
    if (!isOtherTake && isPlaceOfThisTrack()) gestures.placeTrack = newTable->identify(data.with(newTrack));
    newTable->retain(data.with(newTrack));
    follower.reset();
    table->release(data);
    data.track = newTrack;
    table = newTable;
    follower = table->followFrames(data);
    handleTrackChange(TrackChange::everything, retain);
}

void WexaEditor::handleTrackChange(TrackChange change, bool retain)
{
    if (innerEditor) innerEditor->handleTrackChange(change, retain);
    const bool ofData = change != TrackChange::viewState && change != TrackChange::progress;
    if (ofData) {
        updateDomainFromData(retain);
        if (change != TrackChange::domainOnly) updateBoundsFromData(retain);
    }
    refresh(ofData ? Stale::dataAndRuler : Stale::data);
}

EditorTool* WexaEditor::getTool() const
{
    return container.getCurrentTool();
}

ViewIndex WexaEditor::getViewIndex() const
{
    const WexaEditor* outer = subEditorOf ? subEditorOf : findParentComponentOfClass<WexaEditor>();
    return outer ? outer->getViewIndex() : container.getEditorIndex(this);
}

void WexaEditor::setEditorName(const String& name)
{
    placement.editorName = name;
    refresh(Stale::data);
}

void WexaEditor::setForemost(bool on)
{
    if (std::exchange(placement.isForemost, on) == on) return;
    if (!on && !isAreaSelecting()) clearToPlace();
    refresh(Stale::data); // grids and texts belong to the foremost view
}

void WexaEditor::setMixedLayout(const String& name)
{
    placement.mixedLayout = name;
    markStale(Stale::data);
}

bool WexaEditor::isShownSuperposed() const
{
    if (editContext) return editContext->isShownSuperposed();
    return container.isSuperposedLayout() || (container.isMixedLayout() && hasSuperposedLayout());
}

void WexaEditor::setVisibleFlag(bool on)
{
    placement.visible = on;
    updatePlaceholder();
}

void WexaEditor::updatePlaceholder()
{
    if (placement.visible || !container.usePlaceholders() || isShownSuperposed())
        return removeChildComponent(placeholder.get());
    const Axes axes = Axes::of(container.isVerticalOrientation(), getWidth(), getHeight());
    const int thickness = EditorPlaceholder::thickness;
    placeholder->setBounds(axes.vertical ? juce::Rectangle(thickness, axes.length)
                                         : juce::Rectangle(axes.length, thickness));
    addAndMakeVisible(*placeholder);
}

void WexaEditor::resized()
{
    if (innerEditor) {
        juce::Rectangle<int> area = getLocalBounds();
        innerBar->setBounds(area.removeFromTop(innerBarHeight));
        // Where the domain runs downwards, the editor needs the whole length of it, and the bar lies over its
        // start.
        const bool isOver = container.isVerticalOrientation() && innerEditor->showsDomainGrid();
        innerEditor->setBounds(isOver ? getLocalBounds() : area);
        innerBar->toFront(false);
    }
    updatePlaceholder();
}

std::vector<WexaEditor*> WexaEditor::getSubEditors()
{
    const DataRead read(*table, data);
    const TrackSlot slot = getTrackIndex();
    // The track may have left its container before the view is told.
    const size_t count = table->getTrackAt(data, slot, 0) ? size_t(std::max(getNumBuffers(), 0)) : 0;
    if (subEditors.size() > count) subEditors.resize(count);

    std::vector<WexaEditor*> editors;
    bool areOthers = false;
    for (size_t buffer = 0; buffer < count; ++buffer) {
        void* track = table->getTrackAt(data, slot, int(buffer));
        if (buffer == subEditors.size()) {
            std::unique_ptr<WexaEditor> made = container.createEditor(data.with(track), table);
            if (!made) break;
            made->subEditorOf = this;
            subEditors.push_back(std::move(made));
            areOthers = true;
        } else if (subEditors[buffer]->data.track != track) {
            subEditors[buffer]->setTrack(track, table, false);
            areOthers = true;
        }
        editors.push_back(subEditors[buffer].get());
    }
    if (areOthers) giveLookTo(editors);
    return editors;
}

/** Whether the sub-editors are on the screen. Others may be kept, but aren't kept up to date. */
bool WexaEditor::showsSubEditors() const
{
    return container.isTrackForBuffersLayout() && placement.isForemost && !subEditors.empty();
}

std::vector<WexaEditor*> WexaEditor::getShownSubEditors() const
{
    std::vector<WexaEditor*> editors;
    if (showsSubEditors())
        for (const auto& editor : subEditors) editors.push_back(editor.get());
    return editors;
}

int WexaEditor::getBufferOfPane(const juce::Component& part) const
{
    const std::vector<WexaEditor*> panes = getShownSubEditors();
    const auto found = std::ranges::find_if(
        panes, [&](const WexaEditor* pane) { return pane == &part || pane->isParentOf(&part); });
    return found == panes.end() ? -1 : int(found - panes.begin());
}

void WexaEditor::copyLook(const WexaEditor& from)
{
    colours = from.colours;
    style = from.style;
    tableStyle = from.tableStyle;
    columns = from.columns;
    paramTexts = from.paramTexts;
    placement.editorName = from.placement.editorName;
    placement.linkedTrackId = from.placement.linkedTrackId;
    placement.linkedTrackNumber = from.placement.linkedTrackNumber;

    // Each track lies in the domain by its own timing, and has its own automatic bounds unless bounds are aligned.
    domain.align = from.domain.align;
    domain.scale = table->getSampleTiming(data).period;
    domain.shift = from.domain.shift;
    const EditorBounds before = std::exchange(bounds, from.bounds);
    bounds.data = before.data;
    if (bounds.areAutomatic() && !container.getAlignViewBounds()) bounds.shown = before.shown;
}

void WexaEditor::giveLookTo(WexaEditor& subEditor)
{
    subEditor.copyLook(*this);
    const bool followsData = bounds.areAutomatic() || getNumParamAutoDisplayRanges() > 0;
    subEditor.handleTrackChange(followsData && !container.getAlignViewBounds() ? TrackChange::everything
                                                                               : TrackChange::domainOnly,
                                true);
}

void WexaEditor::giveLookTo(const std::vector<WexaEditor*>& editors)
{
    bool hasValues = !isEmpty();
    for (const WexaEditor* editor : editors) {
        if (!boundsFollowData() || editor->isEmpty()) continue;
        if (!std::exchange(hasValues, true)) bounds.shown = editor->bounds.shown;
        joinBounds(*editor);
    }
    for (WexaEditor* editor : editors) giveLookTo(*editor);
}

void WexaEditor::passLookOn()
{
    giveLookTo(getShownSubEditors());
}

void WexaEditor::shareLook()
{
    if (!subEditorOf) return;
    giveLookTo(*subEditorOf);
    for (WexaEditor* editor : subEditorOf->getShownSubEditors())
        if (editor != this) subEditorOf->giveLookTo(*editor);
}

void WexaEditor::openInnerEditor(std::unique_ptr<WexaEditor> editor, std::unique_ptr<juce::Component> bar)
{
    innerBar = std::move(bar);
    addAndMakeVisible(*innerBar);
    innerEditor = std::move(editor);
    adoptInnerEditor();
}

void WexaEditor::adoptInnerEditor()
{
    innerEditor->editContext = this;
    innerEditor->setBackgroundAlpha(1);
    addAndMakeVisible(*innerEditor);
    resized();
    refresh(Stale::dataAndRuler);
    container.rearrange(SeenDomain::all);
}

std::unique_ptr<WexaEditor> WexaEditor::setParentEditor(std::unique_ptr<WexaEditor> editor)
{
    if (!innerEditor || !editor) return editor;
    editor->placement.editorName = innerEditor->placement.editorName;
    editor->placement.placeholderLabel = innerEditor->placement.placeholderLabel;
    editor->setColumnIndex(innerEditor->getColumnIndex());
    std::swap(innerEditor, editor);
    removeChildComponent(editor.get());
    editor->editContext = nullptr;
    adoptInnerEditor();
    return editor;
}

void WexaEditor::finishEdit()
{
    if (!innerEditor) return;
    innerBar.reset();
    innerEditor.reset();
    container.rearrange(SeenDomain::all);
    resized();
    refresh(Stale::dataAndRuler);
}

void WexaEditor::setSelectedElements(const Indices& indices, bool asRanges, const String&)
{
    setSelectedIndices(indices, asRanges);
}

void WexaEditor::followSelection()
{
    if (innerEditor) innerEditor->followSelection();
    for (const auto& pane : subEditors) pane->followSelection();
    const bool isOfPatch = getSelectionData() == selectedByPatch;
    followSelectedFrames(isOfPatch ? FollowMoves::no : FollowMoves::yes);
    if (isOfPatch) selectedByPatch = getSelectionData();
}

void WexaEditor::followSelectedFrames(FollowMoves moves)
{
    if (!follower) return;
    Indices frames = getSelectionData();
    const bool hadAny = !frames.empty();
    if (follower->follow(frames, moves) && hadAny) selectMovedFrames(frames);
}

void WexaEditor::followStretch(RubberBand& stretch)
{
    if (follower) stretch.follow([&](std::span<double> places) { follower->followPlaces(places); });
}

/** Indices that a patch has selected stay selected: the patch may mean them in every take. */
void WexaEditor::leaveSelection()
{
    const Indices selected = getSelectionData();
    if (selected.empty() || selected != selectedByPatch) clearToPlace();
}

bool WexaEditor::selectsPlace() const
{
    return !isTable() && getSelectionData().empty() && getSelection().domain.extent() <= 0;
}

void WexaEditor::selectPlace(double time)
{
    clearSelection();
    resetSelectionAnchor();
    // A time within a frame would select that frame.
    if (isSampled()) time = getTimesOf(*this, getFramesAround(*this, {time, time})).lower;
    setSelection({time, time});
}

void WexaEditor::clearToPlace()
{
    if (!selectsPlace())
        selectPlace(getSelection().domain.lower);
    else if (!isSampled())
        clearSelection(); // a control point or a connection may be selected, which has no index
}

void WexaEditor::callSelectionListeners(const Indices& indices)
{
    for (auto* follower : juce::Array(selectionListeners)) follower->selectedIndicesChanged(indices);
}
