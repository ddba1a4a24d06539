// Which views are tabs, which of them is in front, and what a click on a tab does.
#include "editors/container/tabs.h"

#include "editors/container/editorContainer.h"
#include "editors/framework/interfaces/editorListener.h"

EditorTabbedContainer::EditorTabbedContainer(EditorContainer& container)
    : container(container), bar(container, *this)
{
    container.addChildComponent(bar);
}

bool EditorTabbedContainer::holds(const WexaEditor& view) const
{
    return container.isMixedLayout() ? view.hasSuperposedLayout() : !container.isJuxtaposedLayout();
}

std::vector<WexaEditor*> EditorTabbedContainer::getViews() const
{
    std::vector<WexaEditor*> views;
    for (const auto& view : container.getEditors())
        if (holds(*view)) views.push_back(view.get());
    return views;
}

bool EditorTabbedContainer::exist() const
{
    if (container.isMixedLayout() && !container.isMixedSuperposedLayout()) return !getViews().empty();
    return !container.isJuxtaposedLayout();
}

bool EditorTabbedContainer::hasGroup() const
{
    return container.isMixedSuperposedLayout() && std::ssize(getViews()) < container.getNumEditors();
}

bool EditorTabbedContainer::isGroupInFront() const
{
    const WexaEditor* foremost = container.getForemostEditor();
    return container.isMixedSuperposedLayout() && foremost && !holds(*foremost);
}

WexaEditor* EditorTabbedContainer::getCurrentView() const
{
    if (container.isJuxtaposedLayout() || isGroupInFront()) return nullptr;
    if (!container.isMixedLayout()) return container.getForemostEditor();
    const auto views = getViews();
    for (WexaEditor* view : {front.getComponent(), container.getForemostEditor()})
        if (std::ranges::count(views, view) > 0) return view;
    return views.empty() ? nullptr : views.front();
}

bool EditorTabbedContainer::bringToFront(WexaEditor& view)
{
    if (!holds(view)) return container.isMixedSuperposedLayout() && !isGroupInFront();
    const bool changed = getCurrentView() != &view;
    front = &view;
    return changed;
}

Frame::Area EditorTabbedContainer::place(Frame::Area area, const Frame& frame)
{
    const TabSettings& settings = container.getSettings().tabs;
    const int depth = settings.visible && exist() ? std::max(settings.size, 0) : 0;
    const Edge edge = settings.position;
    const Frame::Area strip = edge == Edge::top      ? area.removeFromTop(depth)
                              : edge == Edge::bottom ? area.removeFromBottom(depth)
                                                     : area.withWidth(depth).translated(-depth, 0);
    // Turned, tabs at the left come to lie at the top, and there they are read from the left like any others.
    if (container.isVerticalOrientation() && edge == Edge::left)
        bar.place(frame.turned(strip), Edge::top, {});
    else
        bar.place(strip, edge, frame.turn);
    return area;
}

std::vector<EditorTab> EditorTabbedContainer::getTabs() const
{
    const TabSettings& settings = container.getSettings().tabs;
    const WexaEditor* current = getCurrentView();
    std::vector<EditorTab> tabs;
    for (const WexaEditor* view : getViews()) {
        const juce::Colour background = view->getBackgroundColour(), foreground = view->getForegroundColour();
        const juce::String name = view->getEditorName();
        tabs.push_back(
            {.name = name.isEmpty() ? view->getPlaceholderLabel() : name,
             .colour = background == container.getBackgroundColour() ? settings.background : background,
             .textColour = foreground == juce::Colours::black ? settings.foreground : foreground,
             .visible = view->placement.visible,
             .current = view == current});
    }
    if (hasGroup())
        tabs.push_back(
            {"[juxtaposed]", settings.background, settings.foreground, groupVisible, isGroupInFront()});
    return tabs;
}

ViewIndex EditorTabbedContainer::getEditorIndexForTab(int tab) const
{
    if (!isGroupTab(tab)) return container.getEditorIndex(getViews()[tab]);
    const auto all = container.getEditors();
    return ViewIndex(
        int(std::ranges::find_if(all, [&](const auto& view) { return !holds(*view); }) - all.begin()));
}

void EditorTabbedContainer::tellVisibility(ViewIndex index, const EditorAtom& state) const
{
    const EditorAtom atoms[] = {"visible", state};
    if (auto* listener = container.getUnmutedListener()) listener->outputEditorValues(index, atoms);
}

void EditorTabbedContainer::tabChosen(int tab)
{
    if (!isGroupTab(tab) || !isGroupInFront()) container.setForemostEditor(getEditorIndexForTab(tab));
}

void EditorTabbedContainer::tabToggled(int tab)
{
    if (isGroupTab(tab)) {
        groupVisible = !groupVisible;
        container.rearrange(SeenDomain::asBefore);
        return;
    }
    const ViewIndex index = getEditorIndexForTab(tab);
    const bool visible = !container.getEditor(index)->placement.visible;
    container.setEditorVisible(index, visible);
    tellVisibility(index, int(visible));
}

void EditorTabbedContainer::tabSoloed(int tab)
{
    const ViewIndex index = getEditorIndexForTab(tab);
    container.soloEditor(index);
    tellVisibility(index, "solo");
}

void EditorTabbedContainer::deleteTab(int tab)
{
    auto* listener = container.getUnmutedListener();
    if (listener && !isGroupTab(tab)) listener->deleteTrack(getEditorIndexForTab(tab));
}
