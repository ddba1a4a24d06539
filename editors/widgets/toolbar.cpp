// Making, placing and painting the buttons. They are squares as large as the strip is deep, with a gap
// between the two groups.
#include "editors/widgets/toolbar.h"

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/widgets/icons.h"

namespace {

// A name's index is its tool number: it goes to `chooseTool` and is compared with `getToolNumber`,
// so the order must agree with the owner's numbering. The same text picks the icon and is shown in
// the label.
constexpr const char* toolNames[] = {"edit",       "draw",   "select", "lasso",
                                     "scrollzoom", "cursor", "region", "lock"};
constexpr int margin = 3;
constexpr int groupGap = 8;

}

EditorToolbar::EditorToolbar(WexaContainer& container, ToolbarOwner& owner, const ToolbarSettings& settings,
                             bool withTools)
    : Widget(container), owner(owner), settings(settings), numTools(withTools ? std::size(toolNames) : 0)
{}

// The label comes last because following the editor may leave fewer buttons, and `placeTooltip` is
// what drops a `hovered` index that has fallen off the end.
void EditorToolbar::containerChanged()
{
    repaintIfChanged(paintedTool, owner.getToolNumber());
    followActiveEditor();
    placeTooltip();
}

void EditorToolbar::followActiveEditor()
{
    const WexaEditor* view = owner.getActiveEditor();
    const Subject current = view ? Subject{view->data, view->getInterface()} : Subject{};
    // While the data are busy the old buttons stay; the view itself asks for another painting then.
    if (current == subject || (view && !current.table->tryLock(current.data))) return;
    interfaces.clear();
    if (view) {
        interfaces = current.table->getInterfaces(current.data);
        current.table->unlock(current.data);
    }
    // The new subject is stored only after its interfaces have been read. After a failed lock the
    // old subject stays, so the next call finds the difference again and makes another attempt.
    repaintIfChanged(subject, current);
}

int EditorToolbar::getNumButtons() const
{
    return numTools + int(interfaces.size());
}

// Also takes the number of buttons as an index, which gives the place behind the last one;
// `mouseDrag` measures the row that way. With a height of 29 the pitch is 24 and the side 23, so
// with 8 tools and no shift, button 8 starts at 3 + 8 * 24 + 8 = 203.
juce::Rectangle<int> EditorToolbar::getButtonArea(int button) const
{
    const int side = std::max(getPitch() - 1, 1);
    return {shift + margin + button * getPitch() + (numTools > 0 && button >= numTools ? groupGap : 0),
            margin, side, side};
}

int EditorToolbar::getButtonAt(int x) const
{
    const int inTools = x - getButtonArea(0).getX(), inInterfaces = x - getButtonArea(numTools).getX();
    if (isCollapsed()) return -1;
    // Pixels left of the first tool count as that tool, hence the `max`.
    if (numTools > 0 && inTools < numTools * getPitch()) return std::max(inTools / getPitch(), 0);
    const int button = numTools + inInterfaces / getPitch();
    // In the gap `inInterfaces` is negative, but the division rounds towards zero: -8 / 24 gives 0
    // and so the first interface. The test of the sign is what makes the gap belong to no button.
    return inInterfaces > 0 && button < getNumButtons() ? button : -1;
}

// Falls back to the first interface if no name matches. With an empty list the loop never touches
// `subject.table`, which is null while there is no view.
int EditorToolbar::getCurrentInterface() const
{
    for (size_t i = 0; i < interfaces.size(); ++i)
        if (std::string_view(interfaces[i].name) == subject.table->name) return int(i);
    return 0;
}

void EditorToolbar::paint(juce::Graphics& g)
{
    g.fillAll(settings.background);
    g.setColour(juce::Colours::grey);
    g.drawRect(getLocalBounds());
    if (isCollapsed()) return;
    // Both lines lie in the gap between the groups: if the first interface starts at 203, they are
    // at 199 and 197, and the last tool ends at 194.
    if (numTools > 0)
        for (int offset : {2, 4})
            g.drawVerticalLine(getButtonArea(numTools).getX() - 2 - offset, 6, float(getHeight() - 6));

    if (paintedTool >= 0 && paintedTool < numTools) drawMark(g, paintedTool, true);
    if (!interfaces.empty()) drawMark(g, numTools + getCurrentInterface(), true);
    if (hovered >= 0) drawMark(g, hovered, false);

    g.setColour(container.getBackgroundColour().overlaidWith(settings.background).contrasting(0.78f));
    for (int button = 0; button < getNumButtons(); ++button) {
        const auto square = getButtonArea(button).toFloat();
        // `standUpright` adds a transform to the context. Without restoring the state, each icon
        // would also be turned by the transforms of those before it.
        const juce::Graphics::ScopedSaveState saved(g);
        standUpright(g, square);
        drawIcon(g,
                 button < numTools ? getToolIcon(toolNames[button])
                                   : getToolbarIcon(interfaces[button - numTools].name),
                 square);
    }
}

/** Marks a button with a frame: a white one, or a grey one where the strip itself is nearly white. */
void EditorToolbar::drawMark(juce::Graphics& g, int button, bool filled) const
{
    const bool light =
        container.getBackgroundColour().overlaidWith(settings.background).getPerceivedBrightness() > 0.85f;
    const juce::Colour colour = light ? juce::Colour(0xffb4b4b4) : juce::Colours::white;
    const auto square = getButtonArea(button).toFloat();
    g.setColour(colour.withAlpha(0.4f));
    if (filled) g.fillRoundedRectangle(square, 5);
    g.setColour(colour);
    g.drawRoundedRectangle(square.reduced(0.5f), 5, light ? 1 : 2);
}

void EditorToolbar::setTransposition(int pixels)
{
    // At the sides of a vertical container the strip runs from the right.
    shift =
        std::clamp(pixels, -0xffff, 0xffff) * (container.isVerticalOrientation() && isSide(edge) ? -1 : 1);
    redraw();
}

void EditorToolbar::setPointerInside(bool inside)
{
    // Must be set before the owner is told, because `isCollapsed` reads it.
    pointerInside = inside;
    hover(-1);
    if (settings.mode == ToolbarMode::retractable) owner.toolbarDepthChanged();
}

void EditorToolbar::hover(int button)
{
    // Moves within one button end here, so they cost neither a new label position nor a repaint.
    if (std::exchange(hovered, button) == button) return;
    placeTooltip();
    redraw();
}

/** Beside the hovered button, on the side of the views. */
void EditorToolbar::placeTooltip()
{
    if (hovered >= getNumButtons()) hovered = -1;
    tooltip.setVisible(hovered >= 0);
    if (hovered < 0) return;
    tooltip.text = hovered < numTools ? toolNames[hovered] : interfaces[hovered - numTools].kind;
    tooltip.vertical = container.isVerticalOrientation();

    const int length = tooltip.font.getStringWidth(tooltip.text) + 5,
              height = int(tooltip.font.getHeight()) + 2;
    // At the sides the strip's x runs downwards, so the label's height lies along the strip and
    // its length across it.
    const int along = isSide(edge) ? height : length, across = isSide(edge) ? length : height;
    // In the strip's own coordinates the views lie below it, except at the bottom edge, where the
    // strip isn't turned and they lie above.
    const juce::Rectangle label(getButtonArea(hovered).getCentreX() - along / 2,
                                edge == Edge::bottom ? -across - 1 : getHeight() + 1, along, across);
    const juce::Component& parent = *getParentComponent();
    tooltip.setBounds(parent.getLocalArea(this, label).constrainedWithin(parent.getLocalBounds()));
}

void EditorToolbar::mouseDown(const juce::MouseEvent& event)
{
    // Recorded before any return, so that a drag can also begin in the gap or with Ctrl held.
    shiftAtPress = shift;
    const int button = getButtonAt(event.x);
    if (button < 0 || event.mods.isCtrlDown()) return;
    if (button < numTools) return owner.chooseTool(button);
    WexaEditor* view = owner.getActiveEditor();
    const std::string_view name = interfaces[button - numTools].name;
    if (view && name != view->getInterface()->name) view->listener.requestInterfaceChange(*view, name.data());
}

void EditorToolbar::mouseDrag(const juce::MouseEvent& event)
{
    // How far the unshifted row reaches beyond the strip. If the place behind the last button is
    // 299 and the strip is 200 wide, this is 99, and the shift may go from -101 to 0.
    const int excess = getButtonArea(getNumButtons()).getX() - shift - getWidth();
    if (excess <= 0) return;
    // Counted from the shift at the press, not from the last one, so a pointer that overshoots a
    // limit and comes back finds the buttons where they were.
    shift = std::clamp(shiftAtPress + event.getDistanceFromDragStartX(), -excess - 2, 0);
    redraw();
}
