// The scroll bar of the domain. Its thumb is the shown part; with the command key a drag zooms.
#pragma once

#include "editors/framework/drawing/scrollThumb.h"
#include "editors/framework/editor/timer.h"
#include "editors/framework/tools/dragAxis.h"
#include "editors/widgets/widget.h"

class EditorToolListener;

class EditorDomainScrollbar : public Widget, private EditorTimer
{
public:
    EditorDomainScrollbar(WexaContainer& container, EditorToolListener& actions,
                          const DomainScrollbarSettings& settings)
        : Widget(container), actions(actions), settings(settings)
    {}

    void containerChanged() override;
    void paint(juce::Graphics&) override;
    void mouseEnter(const juce::MouseEvent&) override { setHovered(true); }
    void mouseExit(const juce::MouseEvent&) override { setHovered(false); }
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    enum class Gesture
    {
        none,
        dragThumb,
        pressTrack,
        zoom
    };

    ScrollThumb getThumb() const;
    void setHovered(bool);
    void scrollTo(double start);
    void zoom(const juce::MouseEvent&);
    /** Scrolls by one more step while the track beside the thumb is pressed. */
    void timerCallback() override;
    void report() const;

    EditorToolListener& actions;
    const DomainScrollbarSettings& settings;
    std::pair<int, int> paintedThumb;
    bool hovered = false;
    Gesture gesture = Gesture::none;
    DragAxis zoomAxis{DragAxis::Choice::once};
    double pressStart = 0;
    int pointer = 0;
};
