// The bar between two stacked views, which the mouse drags to share their room differently.
#pragma once

#include "editors/widgets/widget.h"

/** Bars are known by their number. Positions run down the stack. */
class EditorResizerListener
{
public:
    virtual ~EditorResizerListener() = default;

    virtual int getResizerPosition(int bar) const = 0;
    virtual void resizerMoved(int bar, int position) = 0;
    virtual void resizerReleased(int bar) = 0;
};

class EditorResizerBar : public Widget
{
public:
    EditorResizerBar(WexaContainer& container, const SplitSettings& settings, EditorResizerListener& listener,
                     int number)
        : Widget(container), settings(settings), listener(listener), number(number)
    {}

    void paint(juce::Graphics&) override;
    void mouseEnter(const juce::MouseEvent&) override { setHovered(true); }
    void mouseExit(const juce::MouseEvent&) override { setHovered(false); }
    void mouseDown(const juce::MouseEvent&) override { dragStart = listener.getResizerPosition(number); }
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override { listener.resizerReleased(number); }

private:
    void setHovered(bool);

    const SplitSettings& settings;
    EditorResizerListener& listener;
    int number;
    int dragStart = 0;
    bool hovered = false;
};
