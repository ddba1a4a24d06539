// Finding the component under the pointer, making JUCE's events for it, and keeping track of what is hovered.
#include "editors/container/hostEvents.h"

#include "editors/container/arrangement.h"
#include "editors/container/editorContainer.h"
#include "editors/container/widgets.h"
#include "editors/framework/editing/keys.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/tools/tool.h"
#include "editors/widgets/textField.h"

namespace {

using juce::MouseListener;

/**
    Takes a pixel of the root to the component's own pixels. Widgets may be turned, and only the middle of a
    pixel still lies in that pixel after a turn.
*/
juce::Point<int> pixelIn(const juce::Component& component, const juce::Component& root,
                         juce::Point<int> pixel)
{
    const auto local = component.getLocalPoint(&root, pixel.toFloat().translated(0.5f, 0.5f));
    return {saturatedInt(std::floor(local.x)), saturatedInt(std::floor(local.y))};
}

juce::Component* frontmostAt(juce::Component& component, const juce::Component& root, juce::Point<int> pixel)
{
    if (!component.isVisible() && &component != &root) return nullptr;
    const auto local = pixelIn(component, root, pixel);
    if (!component.getLocalBounds().contains(local) || !component.hitTest(local.x, local.y)) return nullptr;
    for (int i = component.getNumChildComponents(); i-- > 0;)
        if (auto* found = frontmostAt(*component.getChildComponent(i), root, pixel)) return found;
    return &component;
}

/**
    The component that gets the keys: the pressed one, or if it was hidden since, the view around it. If another view
    is open inside the view that was pressed, that inner view gets the keys.
*/
juce::Component& keyTargetFor(juce::Component& pressed)
{
    juce::Component* target = &pressed;
    for (juce::Component* part = &pressed; juce::Component* parent = part->getParentComponent();
         part = parent)
        if (!part->isVisible() && dynamic_cast<WexaEditor*>(parent)) target = parent;
    for (juce::Component* part = target; part; part = part->getParentComponent())
        if (auto* view = dynamic_cast<WexaEditor*>(part))
            return view->getOpenedEditor() ? view->innermost() : *target;
    return *target;
}

using View = juce::Component::SafePointer<WexaEditor>;

/** The views that contain a component, from the innermost. */
std::vector<View> findViewsAround(juce::Component* part)
{
    std::vector<View> views;
    for (; part; part = part->getParentComponent())
        if (auto* view = dynamic_cast<WexaEditor*>(part)) views.emplace_back(view);
    return views;
}

/** Called after an event, which may have moved what is held and selected. */
void followEdits(juce::Component* part)
{
    for (const View& view : findViewsAround(part)) {
        view->gripHeldElements();
        view->followFromHere();
    }
}

/** The selected elements and their buffers. */
using Selected = std::pair<Indices, Indices>;

Selected selectionOf(const WexaEditor& view)
{
    return {view.getSelectionData(), view.getSelectionExtra()};
}

/** Handles the clipboard keys for a view that doesn't use them itself: copies, cuts or pastes what the region
    covers in all tracks. Answers whether it has used the key. */
bool copiesRegion(WexaEditor& view, const juce::KeyPress& key)
{
    const bool isForRegion = key.isKeyCode('c') || key.isKeyCode('x') || key.isKeyCode('v');
    return isForRegion && key.getModifiers().isCommandDown() && !view.isTable() && view.hasTimeDomain() &&
           view.getSelectionData().empty() && handleClipboardKey(view, key);
}

/** Whether a text is being typed into a view or a part of it. */
bool hasOpenTextField(const juce::Component* part)
{
    return part->isVisible() && (dynamic_cast<const EditorTextField*>(part) ||
                                 std::ranges::any_of(part->getChildren(), hasOpenTextField));
}

/** Whether a key may select or edit something in a view. Any other may be meant for the patch alone, such as
    the space bar that starts a recording. */
bool isForView(const WexaEditor& view, const juce::KeyPress& key)
{
    const bool opensCell = view.isTable() && key.isKeyCode(juce::KeyPress::returnKey);
    return key.getModifiers().isCommandDown() || isDeleteKey(key) || getArrow(key) || opensCell;
}

/** One code that asks for everything that either of the two asks for. */
RedrawCode joined(RedrawCode a, RedrawCode b)
{
    return a == RedrawCode::nothing || (a == RedrawCode::cursor && b != RedrawCode::nothing) ? b : a;
}

}

juce::Component& HostEvents::findComponentAt(juce::Point<int> pixel) const
{
    juce::Component* found = frontmostAt(container, container, pixel);
    return found ? *found : container;
}

juce::MouseEvent HostEvents::makeMouseEvent(juce::Component& target, const Pointer& pointer) const
{
    const auto position = pixelIn(target, container, pointer.position).toFloat();
    const auto press = pointer.dragging ? pixelIn(target, container, pressPosition).toFloat() : position;
    return {juce::Desktop::getInstance().getMainMouseSource(),
            position,
            pointer.modifiers,
            1,
            0,
            0,
            0,
            0,
            &target,
            &container,
            juce::Time::getCurrentTime(),
            press,
            pressTime,
            1,
            pointer.dragging && hasLeftPress};
}

template <typename Call>
RedrawCode HostEvents::deliver(juce::Component& target, const Pointer& pointer, RedrawCode direct, Call call)
{
    updateModifierState(pointer.modifiers);
    container.widgets().followContainer();
    const juce::MouseEvent event = makeMouseEvent(target, pointer);
    const juce::Component::SafePointer<WexaComponent> ours = dynamic_cast<WexaComponent*>(&target);
    if (EditorTool* tool = ours ? ours->getTool() : nullptr) {
        if (pointer.tool) tool = pointer.tool;
        tool->redrawCode = RedrawCode::nothing;
        std::invoke(call, *tool, event);
        return tool->redrawCode;
    }
    std::invoke(call, target, event);
    return ours && std::exchange(ours.getComponent()->needsRedraw, false) ? RedrawCode::viewState : direct;
}

template <typename Call>
RedrawCode HostEvents::deliverDuringEdits(const Target& target, const Pointer& pointer, RedrawCode direct,
                                          Call call)
{
    dropForbiddenEdits(pressed);
    const RedrawCode code = deliver(target ? *target : container, pointer, direct, call);
    followEdits(pressed);
    dropForbiddenEdits(pressed);
    return code;
}

void HostEvents::dropForbiddenEdits(const Target& part)
{
    for (const View& view : findViewsAround(part)) {
        if (view) view->followSelection();
        if (view) view->dropMovedEdit();
        if (view && !container.mayEdit(*view)) view->dropEdit();
    }
}

void HostEvents::press(juce::Point<int> position)
{
    container.widgets().followContainer();
    dropForbiddenEdits(pressed);
    const Target target = &findComponentAt(position);
    for (Target left = pressed; left && left != target.getComponent() && !left->isParentOf(target);) {
        const Target parent = left->getParentComponent();
        left->focusLost(juce::Component::focusChangedByMouseClick);
        left = parent;
    }
    pressed = target ? target.getComponent() : &container;
    if (const auto views = findViewsAround(pressed);
        !views.empty() && views.back()->getViewIndex() != ViewIndex()) {
        pressedInView = pressed;
        pressedView = views.back()->getViewIndex();
    }
    chooseBufferOf(*pressed);
    const auto* ours = dynamic_cast<WexaComponent*>(pressed.getComponent());
    pressTool = ours ? ours->getTool() : nullptr;
}

void HostEvents::chooseBufferOf(const juce::Component& part) const
{
    const WexaEditor* view = container.getForemostEditor();
    if (const int buffer = view ? view->getBufferOfPane(part) : -1; buffer >= 0)
        container.widgets().chooseBuffer(buffer);
}

RedrawCode HostEvents::handleHostMouseDown(juce::Point<int> position, juce::ModifierKeys modifiers)
{
    pressTime = juce::Time::getCurrentTime();
    pressPosition = lastDragPosition = position;
    hasLeftPress = false;
    press(position);
    return joined(RedrawCode::viewState, deliverDuringEdits(pressed, {position, modifiers},
                                                            RedrawCode::nothing, &MouseListener::mouseDown));
}

RedrawCode HostEvents::handleHostMouseDrag(juce::Point<int> position, juce::ModifierKeys modifiers)
{
    lastDragPosition = position;
    hasLeftPress |= !areOneClick(pressPosition, position);
    // The pressed component may be gone, and its drag must not begin to edit whatever has taken its place.
    if (!pressed) return RedrawCode::nothing;
    return deliverDuringEdits(pressed, {position, modifiers, true, pressTool}, RedrawCode::viewState,
                              &MouseListener::mouseDrag);
}

RedrawCode HostEvents::handleHostMouseDragDelta(juce::Point<int> distance, juce::ModifierKeys modifiers)
{
    return handleHostMouseDrag(lastDragPosition + distance, modifiers);
}

RedrawCode HostEvents::handleHostMouseUp(juce::Point<int> position, juce::ModifierKeys modifiers)
{
    const Pointer pointer{position, modifiers, false, std::exchange(pressTool, nullptr)};
    return deliverDuringEdits(pressed, pointer, RedrawCode::viewState, &MouseListener::mouseUp);
}

RedrawCode HostEvents::handleHostMouseDoubleClick(juce::Point<int> position, juce::ModifierKeys modifiers)
{
    press(position);
    return deliverDuringEdits(pressed, {position, modifiers}, RedrawCode::nothing,
                              &MouseListener::mouseDoubleClick);
}

RedrawCode HostEvents::handleHostMouseWheel(juce::Point<int> position, juce::ModifierKeys modifiers,
                                            float deltaX, float deltaY)
{
    const juce::MouseWheelDetails wheel{deltaX, deltaY, false, true, false};
    return deliverDuringEdits(
        &findComponentAt(position), {position, modifiers}, RedrawCode::nothing,
        [&](MouseListener& to, const juce::MouseEvent& event) { to.mouseWheelMove(event, wheel); });
}

RedrawCode HostEvents::handleHostMouseEnter(juce::Point<int> position, juce::ModifierKeys modifiers)
{
    return hover(findComponentAt(position), {position, modifiers});
}

RedrawCode HostEvents::handleHostMouseMove(juce::Point<int> position, juce::ModifierKeys modifiers)
{
    const Pointer pointer{position, modifiers};
    const Target target = &findComponentAt(position);
    const RedrawCode entered = hover(*target, pointer);
    if (!target) return entered;
    return joined(entered, deliver(*target, pointer, RedrawCode::nothing, &MouseListener::mouseMove));
}

RedrawCode HostEvents::handleHostMouseLeave(juce::Point<int> position, juce::ModifierKeys modifiers)
{
    updateModifierState(modifiers);
    const RedrawCode overlay = leave(hoveredOverlay, {position, modifiers});
    return joined(overlay, leave(hovered, {position, modifiers}));
}

RedrawCode HostEvents::hover(juce::Component& component, const Pointer& pointer)
{
    const Target target = &component;
    const auto* ours = dynamic_cast<WexaComponent*>(&component);
    Target& slot = ours && ours->isOverlay() ? hoveredOverlay : hovered;
    RedrawCode code =
        hoveredOverlay == target.getComponent() ? RedrawCode::nothing : leave(hoveredOverlay, pointer);
    if (slot == target.getComponent()) return code;
    code = joined(code, leave(slot, pointer));
    slot = target;
    return slot ? joined(code, deliver(*slot, pointer, RedrawCode::viewState, &MouseListener::mouseEnter))
                : code;
}

RedrawCode HostEvents::leave(Target& slot, const Pointer& pointer)
{
    juce::Component* left = std::exchange(slot, nullptr);
    return left ? deliver(*left, pointer, RedrawCode::viewState, &MouseListener::mouseExit)
                : RedrawCode::nothing;
}

bool HostEvents::handleHostKey(const juce::KeyPress& key)
{
    bool used = false;
    if (key.isKeyCode(juce::KeyPress::tabKey) && key.getModifiers().isShiftDown()) {
        showNextTab();
        used = true;
    } else if (pressed && container.getNumEditors() == 0 && !container.widgets().getShownPanel()) {
        container.keyPressed(key);
    } else {
        container.widgets().followContainer();
        used = offerKey(pressed, key);
        if (const Target view = used ? nullptr : findPressedView(); view && view != pressed)
            used = offerKey(view, key);
    }
    updateModifierState(key.getModifiers());
    auto* listener = container.getUnmutedListener();
    if (listener && container.getSettings().outputKeys) listener->keyEvent(key.getKeyCode());
    return used;
}

juce::Component* HostEvents::findPressedView() const
{
    const std::vector<View> views = findViewsAround(pressedInView);
    const ViewIndex index = views.empty() ? pressedView : views.back()->getViewIndex();
    const WexaEditor* front = container.getForemostEditor();
    if (!front || index != container.getForemostEditorIndex() || container.widgets().getShownPanel())
        return nullptr;
    // A key in a pane would choose its buffer again, though the user has chosen another one by its tab.
    const int pane = pressedInView ? front->getBufferOfPane(*pressedInView) : -1;
    if (pane >= 0 && pane != front->listener.getCurrentBufferIndex()) return nullptr;
    // The pressed view may have been replaced by one of another kind, which shows the same selection.
    return pressedInView ? pressedInView.getComponent() : container.getForemostEditor();
}

bool HostEvents::offerKey(const Target& part, const juce::KeyPress& key)
{
    if (!part) return false;
    dropForbiddenEdits(part);
    const bool isUsed = part && deliverKey(*part, key);
    followEdits(part);
    return isUsed;
}

bool HostEvents::deliverKey(juce::Component& part, const juce::KeyPress& key)
{
    juce::Component& target = keyTargetFor(part);
    const std::vector<View> views = findViewsAround(&target);
    if (views.empty()) return target.keyPressed(key);

    const View& view = views.front();
    // In a table that is locked, the arrow keys still select.
    if (!(view->isTable() ? container.isInSight(*view) : container.mayEdit(*view))) return false;
    if (isForView(*view, key) || hasOpenTextField(view)) chooseBufferOf(target);
    const Selected before = selectionOf(*view);
    const bool used = target.keyPressed(key) || (view && copiesRegion(*view, key));
    WexaEditorListener* listener = container.getUnmutedListener();
    // Tables report what is selected in them themselves, by rows and by columns.
    if (listener && view && !view->isTable() && selectionOf(*view) != before)
        listener->selectionChanged(*view, view->getSelection(), {});
    return used;
}

void HostEvents::showNextTab()
{
    if (!container.arrangement().hasTabs() || container.isTrackForBuffersLayout()) return;
    const int next = container.getForemostEditorIndex().value + 1;
    container.setForemostEditor(ViewIndex(next < container.getNumEditors() ? next : 0));
}

void HostEvents::updateModifierState(juce::ModifierKeys modifiers)
{
    using Keys = juce::ModifierKeys;
    constexpr std::pair<int, EditorModifier> reported[] = {{Keys::ctrlModifier, EditorModifier::command},
                                                           {Keys::ctrlModifier, EditorModifier::control},
                                                           {Keys::altModifier, EditorModifier::alt},
                                                           {Keys::shiftModifier, EditorModifier::shift}};
    const Keys before = std::exchange(previousModifiers, modifiers);
    auto* listener = container.getUnmutedListener();
    if (!listener || !container.getSettings().outputKeys) return;
    for (const auto& [flag, modifier] : reported) {
        const bool down = modifiers.testFlags(flag);
        if (down != before.testFlags(flag)) listener->modifierEvent(modifier, down);
    }
}
