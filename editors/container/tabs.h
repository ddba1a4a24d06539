// The views that are tabs, and the bar that chooses among them.
//
// Views that are tabs all have the same area and show through each other; "current" only says which one is in
// front. In the layout "mixedsuperposed" the stack of the other views is one more tab, the group. Names and
// colours of the tabs are read from the views whenever the bar is painted, so they are always up to date.
#pragma once

#include "editors/container/frame.h"
#include "editors/framework/editor/editor.h"
#include "editors/widgets/tabBar.h"

class EditorContainer;

class EditorTabbedContainer : private TabbedContainerOwner
{
public:
    explicit EditorTabbedContainer(EditorContainer&);

    bool holds(const WexaEditor&) const;
    std::vector<WexaEditor*> getViews() const;
    /** Whether the layout shows tabs with the views that there are. */
    bool exist() const;
    /** The view in front; null when there is no tab, or when the group is in front. */
    WexaEditor* getCurrentView() const;
    /** Makes the tab current that shows this view, if one does. False when nothing changed. */
    bool bringToFront(WexaEditor&);
    bool isGroupVisible() const { return groupVisible; }

    /** Puts the bar above, below or beside the area, and answers with what is left to the views. */
    Frame::Area place(Frame::Area, const Frame&);
    EditorTabbedButtonBar& getBar() { return bar; }

private:
    bool hasGroup() const;
    bool isGroupInFront() const;
    /** For the group's tab, its first view. */
    ViewIndex getEditorIndexForTab(int tab) const;
    bool isGroupTab(int tab) const { return tab >= std::ssize(getViews()); }
    void tellVisibility(ViewIndex, const EditorAtom& state) const;

    std::vector<EditorTab> getTabs() const override;
    void tabChosen(int tab) override;
    void tabToggled(int tab) override;
    void tabSoloed(int tab) override;
    void deleteTab(int tab) override;

    EditorContainer& container;
    EditorTabbedButtonBar bar;
    juce::Component::SafePointer<WexaEditor> front; // counts in the mixed layouts only
    bool groupVisible = true;
};
