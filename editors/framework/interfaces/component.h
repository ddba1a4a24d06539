// The base class of views and widgets: what a component tells the code that delivers the mouse events.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

class EditorTool;

class WexaComponent : public juce::Component
{
public:
    /** The tool that gets the component's mouse events, or null if it takes them itself. */
    virtual EditorTool* getTool() const { return nullptr; }
    /** The pointer may move onto such a component without leaving what lies under it. */
    virtual bool isOverlay() const { return false; }

    /** Set while an event is handled, when the look has changed. */
    bool needsRedraw = false;
};
