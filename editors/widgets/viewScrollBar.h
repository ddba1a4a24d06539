// The scroll bar that a view puts inside itself, mostly with an arrow button at each end.
//
// It keeps the shown part of a range, also while it is hidden. A press on a button or beside the
// thumb steps at once, and then on and on, faster and faster, while it is held.
#pragma once

#include "editors/framework/drawing/scrollThumb.h"
#include "editors/framework/editor/timer.h"
#include "editors/framework/interfaces/component.h"

class WexaEditor;

class ViewScrollBar : public WexaComponent
{
public:
    /** `onMoved` is called when the start has changed, except by `setRange`. */
    ViewScrollBar(const WexaEditor& owner, bool vertical, std::function<void()> onMoved)
        : owner(&owner), vertical(vertical), onMoved(std::move(onMoved))
    {}
    /** A bar without buttons. */
    ViewScrollBar(bool vertical, std::function<void()> onMoved)
        : vertical(vertical), onMoved(std::move(onMoved))
    {}

    /** The start stays where it is, as far as it can. */
    void setRange(ValueRange total, double shownSize, double singleStep);
    double getStart() const { return start; }
    void setCurrentRangeStart(double);
    /**
        Scrolls no further than it takes to show this part of the range. If the part doesn't fit, its
        beginning is shown.
    */
    void reveal(ValueRange part);

    void paint(juce::Graphics&) override;
    bool keyPressed(const juce::KeyPress&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    enum class Part
    {
        none,
        backButton,
        forwardButton,
        track,
        thumb
    };

    int along(const juce::MouseEvent& event) const { return vertical ? event.y : event.x; }
    int getLength() const { return vertical ? getHeight() : getWidth(); }
    int getThickness() const { return vertical ? getWidth() : getHeight(); }
    int getButtonLength() const { return owner ? std::min(getThickness() + 2, getLength() / 2) : 0; }
    int getForwardButtonStart() const;
    ScrollThumb getThumb() const;
    Part getPartAt(int pixel) const;
    void stepOn(double pages);
    void repeat();
    void drawTrack(juce::Graphics&) const;
    void drawButton(juce::Graphics&, Part) const;

    const WexaEditor* owner = nullptr; // gives the buttons their background
    const bool vertical;
    std::function<void()> onMoved;
    ValueRange limits{0, 1};
    double start = 0, size = 1, step = 1;

    Part pressed = Part::none;
    int pointer = 0; // along the bar; stays at the press while the thumb is dragged
    double startAtPress = 0;
    int repeatInterval = 0;
    EditorTimer repeater{[this] { repeat(); }};
};
