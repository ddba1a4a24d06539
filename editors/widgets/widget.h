// The base of the strips around the views: rulers, bars, tabs and the buffer chooser.
//
// A strip is written as if it lay at the top of a horizontal container: x runs along it, y across it. `place` gives
// it the transform that lays it along its real edge, so its painting and its mouse events know no orientation. JUCE
// keeps its picture until it calls `repaint`, which it does when it finds that what it shows has changed.
#pragma once

#include "editors/framework/interfaces/component.h"
#include "editors/widgets/settings.h"

constexpr bool isSide(Edge edge)
{
    return edge == Edge::left || edge == Edge::right;
}

/** Turns a picture a quarter clockwise, into an area of this width. */
inline juce::AffineTransform clockwiseTurn(int width)
{
    return {0, -1, float(width), 1, 0, 0};
}

class Widget : public WexaComponent
{
public:
    /** Lays the strip into an area at that edge, which `turn` then takes to the parent. An empty area hides it. */
    void place(juce::Rectangle<int> area, Edge, const juce::AffineTransform& turn);
    /** Called before the widget is painted or gets an event, so that it can look for changes. */
    virtual void containerChanged() {}

protected:
    explicit Widget(WexaContainer&);

    /** Has the widget painted again after a change that it has made itself. */
    void redraw();
    /**
        Has the box paint again. A timer has to call this: the box looks for changes only after its own
        events.
    */
    void refreshBox() const;
    template <typename Look>
    bool repaintIfChanged(Look& painted, Look current)
    {
        if (painted == current) return false;
        painted = std::move(current);
        repaint();
        return true;
    }

    /** A line of text in the current font and colour. At the left edge a strip is mirrored, and its texts aren't. */
    void drawLabel(juce::Graphics&, const juce::String&, juce::Rectangle<int>, juce::Justification) const;
    /** Makes what is drawn next into this square stand upright in a horizontal container. */
    void standUpright(juce::Graphics&, juce::Rectangle<float> square) const;

    WexaContainer& container;
    Edge edge = Edge::top;
};

/** The "+" behind a row of tabs: its side in a strip of some depth, and its picture. */
int getAddButtonSize(int depth);
void drawAddButton(juce::Graphics&, juce::Rectangle<int>);

/** Whether the keys that show the cross for deleting a tab are held. */
bool revealsDeleteCross(juce::ModifierKeys);
void drawDeleteCross(juce::Graphics&, juce::Rectangle<int>, juce::Colour ground);

/** Shift makes drags on rulers and scroll bar ten times as fast. */
int getDragSpeed(juce::ModifierKeys);
/** While it is on, a drag isn't stopped by the screen's edge. */
void setEndlessDrag(const WexaContainer&, bool on);
