// The three buttons stand at the right end, and grow with the bar's height.
#include "editors/widgets/innerBar.h"

#include "editors/framework/drawing/raisedBar.h"
#include "editors/framework/editor/editor.h"

namespace {

// The chevron points to the right if the tip is greater than the back, and to the left if it is
// less. Its tip lies halfway between y = 4 and the bottom.
void drawChevron(juce::Graphics& g, float back, float tip, float bottom)
{
    juce::Path chevron;
    chevron.startNewSubPath(back, 4);
    chevron.lineTo(tip, (4 + bottom) / 2);
    chevron.lineTo(back, bottom);
    g.strokePath(chevron, juce::PathStrokeType(2));
}

}

void EditorInnerBar::paint(juce::Graphics& g)
{
    drawRaisedBar(g, getLocalBounds());
    drawButtons(g);

    // The opened editor is asked for at each painting, so no name is kept here that could become
    // outdated. Without one, only the bar and its buttons appear.
    const WexaEditor* inner = owner.getOpenedEditor();
    if (!inner) return;
    const juce::String label = inner->getPlaceholderLabel();
    g.setColour(juce::Colours::black);
    g.setFont(juce::Font(10, juce::Font::italic));
    g.drawSingleLineText(label.isEmpty() ? inner->getEditorName() : label, 3, getHeight() - 5);
}

void EditorInnerBar::drawButtons(juce::Graphics& g) const
{
    const auto width = float(getWidth()), size = float(getHeight() - 8), bottom = size + 3;
    // In a bar 200 wide and 20 high, size is 12, next is 176 and previous is 164. The cross then
    // runs from 184 to 195.
    const float next = width - size - 12, previous = next - size;
    g.setColour(raisedBarFace.darker(0.1f));
    if (nextPressed) g.fillRect(next - 7, 2.f, size + 2, size + 4);
    if (previousPressed) g.fillRect(previous - 14, 2.f, size + 2, size + 4);
    g.setColour(raisedBarInk);
    g.drawLine(width - size - 4, 4, width - 5, bottom, 2);
    g.drawLine(width - size - 4, bottom, width - 5, 4, 2);
    drawChevron(g, next - 4, next, bottom);
    drawChevron(g, previous - 8, previous - 12, bottom);
}

void EditorInnerBar::mouseDown(const juce::MouseEvent& event)
{
    // Distances are counted from the right end, where the buttons stand. A height of 20 gives 4 to
    // 16 for close, 24 to 40 for next and 40 to 56 for previous; at 40 itself, next wins because
    // it is tested first.
    const int height = getHeight(), side = height - 4, fromRight = getWidth() - event.x;
    const auto within = [&](int nearest, int furthest) {
        return fromRight >= nearest && fromRight <= furthest;
    };
    if (event.y < 4 || event.y > side) return;
    // Each of these calls may delete the bar.
    if (within(4, side)) {
        owner.finishEdit();
    } else if (within(side + 8, 2 * height)) {
        // The flag is set before the call, since no member may be touched once the bar may be
        // gone.
        nextPressed = true;
        owner.scrollRowsForward();
    } else if (within(2 * height, 3 * side + 8)) {
        previousPressed = true;
        owner.scrollRowsBackward();
    }
}

void EditorInnerBar::mouseUp(const juce::MouseEvent&)
{
    nextPressed = previousPressed = false;
}
