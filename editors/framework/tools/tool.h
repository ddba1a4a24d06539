// Mouse tools turn gestures on a view into calls of its hooks, and into moves of cursor, region and domain.
//
// The container calls the current tool's `mouseDown` and its kin with events whose component is the view, and then
// reads what has to be drawn again. An event on any other component does nothing.
#pragma once

#include "editors/framework/interfaces/kinds.h"

#include <juce_gui_basics/juce_gui_basics.h>

class EditorToolListener;
class WexaContainer;

class EditorTool : public juce::MouseListener
{
public:
    static std::unique_ptr<EditorTool> create(ToolKind, WexaContainer&, EditorToolListener&);

    RedrawCode redrawCode = RedrawCode::nothing; // of the last event
};
