// The chooser's geometry, and what mouse and keys do. Its look is in indexChooserLook.cpp.
#include "editors/widgets/indexChooser.h"

#include "editors/framework/editor/settings.h"
#include "editors/framework/interfaces/editorListener.h"

using Area = juce::Rectangle<int>;

void IndexChooser::setListener(IndexChooserListener* newListener)
{
    listener = newListener;
    stale = true;
}

void IndexChooser::containerChanged()
{
    const bool reread =
        std::exchange(stale, false) || (listener && !tabs.areUpToDate(*listener, getTabsInSight()));
    if (reread) {
        tabs.read(listener, getFont());
        if (cross.tab >= tabs.size()) cross = {};
        scrollTo(scroll);
        repaint();
    }
    const int chosen =
        tabs.size() > 0 ? std::clamp(listener->getCurrentBufferIndex(), 0, tabs.size() - 1) : -1;
    if (repaintIfChanged(current, chosen) || reread) scrollToCurrentIndex();

    std::vector<int> struck;
    const Interval<int> inSight = getTabsInSight();
    for (int tab = inSight.lower; tab <= inSight.upper && edge == Edge::bottom; ++tab)
        if (!listener->isIndexSelectable(tab)) struck.push_back(tab);
    repaintIfChanged(struckTabs, std::move(struck));
}

Area IndexChooser::getToggleArea(BufferPanel panel) const
{
    const int length = int(getFont().getHeight() * 2 / 3) + 4;
    return {getWidth() - (length + 1) * (panel == BufferPanel::summary ? 1 : 2), 1, length, getHeight() - 2};
}

Area IndexChooser::getTabArea(int tab) const
{
    const Interval<int> span = tabs.getSpan(tab);
    return {span.lower - scroll, 1, span.extent(), getHeight() - 2};
}

Area IndexChooser::getCrossArea(int tab) const
{
    const Area area = getTabArea(tab);
    const int side = std::min(std::max(2 * (getHeight() / 3), 8), area.getWidth());
    return area.withSizeKeepingCentre(side, side);
}

Area IndexChooser::getAddButtonArea() const
{
    const int side = getAddButtonSize(getHeight());
    const Area area(tabs.getTabsLength() + 2 - scroll, getHeight() / 2 - side / 2 + 1, side, side);
    return area.getRight() <= getRoom() && container.getListener()->canAddBuffer() ? area : Area();
}

int IndexChooser::getIndexAt(int x) const
{
    const Interval<int> found = tabs.getTabsIn({x + scroll, x + scroll});
    return x < getRoom() && found.lower == found.upper ? found.lower : -1;
}

int IndexChooser::getMostScroll() const
{
    const int withAddButton = tabs.getTabsLength() + getAddButtonSize(getHeight()) + 7;
    return std::max(withAddButton - getRoom(), 0);
}

void IndexChooser::scrollTo(int pixels)
{
    repaintIfChanged(scroll, std::clamp(pixels, 0, getMostScroll()));
}

void IndexChooser::scrollToCurrentIndex()
{
    if (current < 0) return;
    const Interval<int> span = tabs.getSpan(current);
    // The last tab brings the "+" along.
    const int end = span.upper + (current == tabs.size() - 1 ? getHeight() : 0);
    scrollTo(Interval<int>{end + 3 - getRoom(), span.lower - 1}.clamp(scroll));
}

void IndexChooser::setCross(Cross shown)
{
    if (repaintIfChanged(cross, shown)) redraw();
}

void IndexChooser::mouseMove(const juce::MouseEvent& event)
{
    const int tab = revealsDeleteCross(event.mods) ? getIndexAt(event.x) : -1;
    setCross({tab, tab >= 0 && getCrossArea(tab).contains(event.getPosition())});
}

void IndexChooser::mouseDown(const juce::MouseEvent& event)
{
    scrollAtPress = scroll;
    pressUsed = true;
    if (cross.tab >= 0 && revealsDeleteCross(event.mods) &&
        getCrossArea(cross.tab).contains(event.getPosition())) {
        listener->deleteBuffer(cross.tab);
        setCross({});
    } else if (getAddButtonArea().contains(event.getPosition())) {
        if (auto* box = container.getUnmutedListener()) box->addBuffer();
    } else {
        pressUsed = false;
    }
}

void IndexChooser::mouseDrag(const juce::MouseEvent& event)
{
    if (event.getMouseDownX() >= getRoom()) return;
    scrollTo(scrollAtPress - event.getDistanceFromDragStartX());
    const juce::Point<int> press = event.getMouseDownPosition();
    const bool isDrag = !areOneClick(press, press.withX(event.x));
    pressUsed |= isDrag && getMostScroll() > 0; // also if the tabs can't scroll further
}

void IndexChooser::mouseUp(const juce::MouseEvent& event)
{
    if (std::exchange(pressUsed, true)) return;
    for (BufferPanel panel : {BufferPanel::summary, BufferPanel::info})
        if (getToggleArea(panel).contains(event.getPosition())) return panels.toggle(panel);
    if (const int tab = getIndexAt(event.x); tab >= 0) clickTab(tab, event.mods);
}

void IndexChooser::clickTab(int tab, juce::ModifierKeys modifiers)
{
    if (revealsDeleteCross(modifiers)) return;
    if (modifiers.isCtrlDown())
        listener->indexClicked(tab);
    else if (modifiers.isAltDown())
        listener->indexActivated(tab);
    else
        listener->bufferChosen(tab);
}

/** The two arrows along the strip step through the buffers; of the other two, up or left chooses the first. */
bool IndexChooser::keyPressed(const juce::KeyPress& key)
{
    using Key = juce::KeyPress;
    const bool sideways = key.isKeyCode(Key::leftKey) || key.isKeyCode(Key::rightKey);
    if (!sideways && !key.isKeyCode(Key::upKey) && !key.isKeyCode(Key::downKey)) return false;
    if (current < 0) return true;

    const bool vertical = container.isVerticalOrientation(), runsSideways = isSide(edge) == vertical;
    const bool onwards = key.isKeyCode(Key::rightKey) || key.isKeyCode(Key::downKey);
    const bool reversed = vertical && isSide(edge);
    const int last = tabs.size() - 1;
    if (sideways == runsSideways)
        listener->bufferChosen(std::clamp(current + (onwards != reversed ? 1 : -1), 0, last));
    else
        listener->bufferChosen(onwards ? last : 0);
    return true;
}
