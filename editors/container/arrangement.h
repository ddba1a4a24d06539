// Where the views of a container stand: which are tabs and which are stacked, and the bounds of each.
//
// Every view is a child of the container itself, in every layout. `update` works the whole arrangement out from the
// settings and the list of views, so there is no state that a change of layout would have to move along.
#pragma once

#include "editors/container/stack.h"
#include "editors/container/tabs.h"

class Arrangement
{
public:
    explicit Arrangement(EditorContainer& container) : container(container), tabs(container), stack(container)
    {}

    void update();
    /** From `hold` to `release`, which nest, `update` only marks which views are in front. */
    void hold() { ++holds; }
    void release();

    /** Sets the proportions of the stack's items. They are kept until there are items. */
    void setEditorSizes(std::span<const float>);
    /** Each item's part of the container's height. */
    std::vector<float> getEditorSizes() const { return stack.getSizes(); }
    void shareEqually() { stack.shareEqually(); }

    bool hasTabs() const { return tabs.exist(); }
    EditorTabbedContainer& getTabs() { return tabs; }
    /** The area that the widgets and the tab bar leave to the views. */
    juce::Rectangle<int> getViewsArea() const { return viewsArea; }
    /** The foremost view, or what is seen in its place: another tab, or its first sub-editor. */
    WexaEditor* getFirstShownView() const;
    /** The editors whose value rulers are shown: those in the stack, and one for the tabs. */
    std::vector<WexaEditor*> getViewsWithRulers() const;

private:
    void markForemost();
    std::vector<Stack::Item> getStackItems();
    void adoptSubEditors(const std::vector<Stack::Item>&);
    /** Places the stack, and answers with the area of the tabs if they are an item of it. */
    std::optional<Frame::Area> placeStack(Frame::Area, const Frame&);
    void placeTabViews(Frame::Area, const Frame&);

    EditorContainer& container;
    EditorTabbedContainer tabs;
    Stack stack;
    std::vector<juce::Component::SafePointer<WexaEditor>>
        subEditors; // those that are children of the container
    juce::Rectangle<int> viewsArea;
    int holds = 0;
    bool pending = false;
};
