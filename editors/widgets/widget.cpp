// Placing a strip, and the small things that several strips draw or do alike.
#include "editors/widgets/widget.h"

#include "editors/framework/interfaces/editorListener.h"

namespace {

/** Takes a strip's own coordinates to those of its area. At the sides, a strip runs downwards. */
juce::AffineTransform towardsEdge(Edge edge, int depth)
{
    // At the left (x, y) becomes (y, x), a mirror image; at the right it becomes (depth - y, x), a
    // true turn. With a depth of 20, (5, 2) goes to (2, 5) or to (18, 5). In both cases y = 0 is
    // the outer side.
    if (edge == Edge::left) return {0, 1, 0, 1, 0, 0};
    return edge == Edge::right ? clockwiseTurn(depth) : juce::AffineTransform();
}

}

Widget::Widget(WexaContainer& container) : container(container)
{
    setBufferedToImage(true);
}

void Widget::place(juce::Rectangle<int> area, Edge at, const juce::AffineTransform& turn)
{
    edge = at;
    // An area 20 wide and 300 high at a side makes a strip of 300 by 20.
    isSide(edge) ? setSize(area.getHeight(), area.getWidth()) : setSize(area.getWidth(), area.getHeight());
    // Needs the new size, since `getHeight` is the depth here. The strip is first laid along its
    // edge, then moved to the area, and turned with the container last.
    setTransform(towardsEdge(edge, getHeight()).translated(area.getPosition().toFloat()).followedBy(turn));
    setVisible(!area.isEmpty());
    repaint();
}

void Widget::redraw()
{
    repaint();
    needsRedraw = true;
    container.repaintContainer();
}

void Widget::refreshBox() const
{
    container.getListener()->editorCommand(EditorCommand::refresh);
}

void Widget::drawLabel(juce::Graphics& g, const juce::String& text, juce::Rectangle<int> area,
                       juce::Justification justification) const
{
    const juce::Graphics::ScopedSaveState saved(g);
    if (edge == Edge::left)
        g.addTransform(juce::AffineTransform::scale(-1, 1, area.toFloat().getCentreX(), 0));
    g.drawText(text, area, justification);
}

void Widget::standUpright(juce::Graphics& g, juce::Rectangle<float> square) const
{
    const auto centre = juce::AffineTransform::translation(square.getCentre());
    // Undoes the turn of the edge around the square's centre, so the square stays in place. The
    // depth would only add a shift, so 0 will do.
    g.addTransform(centre.inverted().followedBy(towardsEdge(edge, 0).inverted()).followedBy(centre));
}

int getAddButtonSize(int depth)
{
    // Both rules give 8 at a depth of 24, so the size doesn't jump there. A strip less than 8 deep
    // gets a button as large as its depth.
    return depth < 24 ? std::min(depth, 8) : depth / 3;
}

void drawAddButton(juce::Graphics& g, juce::Rectangle<int> area)
{
    g.setColour(juce::Colours::lightgrey.withAlpha(0.4f));
    g.fillRoundedRectangle(area.toFloat(), 1.5f);
    g.setColour(juce::Colour(0xff555555));
    const auto plus = area.reduced(area.getWidth() / 8).toFloat();
    // The stroke is as even or odd as the width, so that it is centred on whole pixels: a width of
    // 9 leaves a plus of 7 with a stroke of 1, a width of 8 one of 6 with a stroke of 2.
    const float stroke = 2 - float(area.getWidth() % 2);
    g.fillRect(plus.withSizeKeepingCentre(plus.getWidth(), stroke));
    g.fillRect(plus.withSizeKeepingCentre(stroke, plus.getHeight()));
}

bool revealsDeleteCross(juce::ModifierKeys modifiers)
{
    return modifiers.isCtrlDown() && modifiers.isAltDown();
}

void drawDeleteCross(juce::Graphics& g, juce::Rectangle<int> area, juce::Colour ground)
{
    g.setColour(ground);
    g.fillRect(area);
    g.setColour(juce::Colours::black);
    const auto cross = area.reduced(2).toFloat();
    g.drawLine({cross.getTopLeft(), cross.getBottomRight()}, 1.5f);
    g.drawLine({cross.getBottomLeft(), cross.getTopRight()}, 1.5f);
}

int getDragSpeed(juce::ModifierKeys modifiers)
{
    return modifiers.isShiftDown() ? 10 : 1;
}

void setEndlessDrag(const WexaContainer& container, bool on)
{
    WexaEditorListener* listener = container.getUnmutedListener();
    // Without a listener neither the command nor the cursor is sent.
    if (!listener) return;
    listener->editorCommand(on ? EditorCommand::unboundMouseDrag : EditorCommand::infiniteMouseDrag);
    if (!on) listener->setMouseCursor(juce::MouseCursor::NormalCursor);
}
