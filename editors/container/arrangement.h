// Where the views of a container stand: which are tabs and which are stacked, and how the stack is shared out.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <span>
#include <vector>

class EditorContainer;

class Arrangement
{
public:
    explicit Arrangement(EditorContainer&);

    /** The proportions of the stack's items. They wait until the container has views and a size. */
    void setEditorSizes(std::span<const float>);
    /** Each item's part of the container's height. */
    std::vector<float> getEditorSizes() const;
    /** What the widgets leave to tabs and views. */
    juce::Rectangle<int> getViewsArea() const;
};
