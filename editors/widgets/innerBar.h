// The title bar of an editor that a view has opened inside itself: its name, and buttons for previous, next and close.
#pragma once

#include "editors/framework/interfaces/component.h"

class WexaEditor;

class EditorInnerBar : public WexaComponent
{
public:
    /** Shows the name of whichever editor the view has open. */
    explicit EditorInnerBar(WexaEditor& owner) : owner(owner) {}

    void paint(juce::Graphics&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;

private:
    void drawButtons(juce::Graphics&) const;

    WexaEditor& owner;
    bool nextPressed = false;
    bool previousPressed = false;
};
