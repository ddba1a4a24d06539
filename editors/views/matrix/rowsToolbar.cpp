// The two buttons are the two halves of one label.
#include "editors/views/matrix/rowsToolbar.h"

#include "editors/framework/interfaces/container.h"
#include "editors/views/matrix/matrixEditor.h"

namespace {

// Both the drawing and the halves for the mouse are measured from this text, so changing it moves
// them together.
constexpr const char* label = "|  -  |  +  |";
constexpr int labelHeight = 10;
constexpr int openHeight = 14;
constexpr int retractedHeight = 5;

int getHalfWidth()
{
    return juce::Font(labelHeight).getStringWidth(label) / 2;
}

}

MatrixRowsToolbar::MatrixRowsToolbar(MatrixEditor& view) : view(view)
{
    // The tooltip lies over the strip, and must let the mouse through to it.
    tooltip.setInterceptsMouseClicks(false, false);
    addChildComponent(tooltip);
}

int MatrixRowsToolbar::getWantedHeight() const
{
    const int mode = view.getToolbarVisible();
    // Modes below toolbarShown hide the strip, and those above it make it retractable.
    if (mode < toolbarShown) return 0;
    return mode == toolbarShown || hovered ? openHeight : retractedHeight;
}

MatrixRowsToolbar::Half MatrixRowsToolbar::getHalfAt(int x)
{
    // With a half width of 20, x up to 20 is minus, 21 to 40 is plus, and the rest is neither.
    return x <= getHalfWidth() ? Half::minus : x <= 2 * getHalfWidth() ? Half::plus : Half::none;
}

void MatrixRowsToolbar::paint(juce::Graphics& g)
{
    const juce::Colour background = view.colours.background;
    // Judged by the height that layOut gave, so that the picture fits the strip even if the wanted
    // height has changed.
    const bool isOpen = getHeight() == openHeight;
    g.fillAll(background);
    g.setColour(background.contrasting(0.2f));
    if (isOpen && pressed != Half::none)
        g.fillRect(pressed == Half::minus ? 3 : getHalfWidth() + 1, 1, getHalfWidth(), getHeight() - 2);
    g.setColour(background.darker(0.2f));
    g.drawRect(getLocalBounds().reduced(1));
    if (!isOpen) return;
    g.setColour(view.colours.foreground);
    g.setFont(labelHeight);
    g.drawSingleLineText(label, 2, (openHeight - labelHeight) / 2 + 8);
}

void MatrixRowsToolbar::setHovered(bool on)
{
    hovered = on;
    tooltip.setVisible(false);
    // A retractable strip goes from 5 to 14 pixels, which pushes the table down by 9. One that is
    // always open keeps its height and needs no new layout.
    if (getHeight() != getWantedHeight()) view.layOut();
}

void MatrixRowsToolbar::mouseMove(const juce::MouseEvent& event)
{
    view.display.mouseExit(event); // an overlay leaves nothing by itself, and a column's tooltip would stay
    const Half half = getHalfAt(event.x);
    tooltip.font = view.getHeaderFont();
    // Beyond the label this picks the plus text, but the tooltip is hidden there.
    tooltip.text = half == Half::minus ? "Remove selected rows" : "Add new row";
    tooltip.setBounds(event.x + 2, 1, tooltip.font.getStringWidth(tooltip.text) + 4,
                      int(tooltip.font.getHeight()) + 2);
    tooltip.setVisible(half != Half::none);
    needsRedraw = true;
}

void MatrixRowsToolbar::mouseDown(const juce::MouseEvent& event)
{
    // The edit ends before rows are added or removed, and also when the container then refuses the
    // change.
    view.display.endCellEdit();
    if (!view.container.mayEdit(view)) return;
    pressed = getHalfAt(event.x);
    if (pressed == Half::minus) view.deleteSelection();
    if (pressed == Half::plus) view.insertRow();
}
