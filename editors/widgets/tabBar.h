// The row of tabs above, below or beside the views. A click chooses a tab. With the command key it hides or
// shows the view, with alt it shows the view alone, and with both a cross appears that deletes the track.
// Tabs that don't fit are scrolled by arrows.
//
// Tabs, arrows and buttons are areas of this one component, so nothing is deleted under a click that removes a tab.
#pragma once

#include "editors/framework/editor/timer.h"
#include "editors/widgets/widget.h"

struct EditorTab
{
    juce::String name;
    juce::Colour colour;
    juce::Colour textColour;
    bool visible = true; // the name of a hidden view is struck through
    bool current = false;

    bool operator==(const EditorTab&) const = default;
};

class TabbedContainerOwner
{
public:
    virtual ~TabbedContainerOwner() = default;

    virtual std::vector<EditorTab> getTabs() const = 0;
    virtual void tabChosen(int tab) = 0;
    virtual void tabToggled(int tab) = 0;
    virtual void tabSoloed(int tab) = 0;
    virtual void deleteTab(int tab) = 0;
};

class EditorTabbedButtonBar : public Widget, private EditorTimer
{
public:
    EditorTabbedButtonBar(WexaContainer& container, TabbedContainerOwner& owner)
        : Widget(container), owner(owner)
    {}

    void containerChanged() override;
    void paint(juce::Graphics&) override;
    void resized() override { layOut(); }
    void mouseEnter(const juce::MouseEvent& event) override { mouseMove(event); }
    void mouseMove(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override { setHover({}); }
    void mouseDown(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override { stopTimer(); }

private:
    using Area = juce::Rectangle<int>;

    struct Hover
    {
        int tab = -1;
        bool crossShown = false;
        bool onCross = false;

        bool operator==(const Hover&) const = default;
    };

    int getOverlap() const;
    /** Tabs are worked out with the views below them. This turns them over where the views lie above. */
    juce::AffineTransform towardsViews() const;
    void layOut();
    /** Chooses the tabs that are seen, and answers with the length that they need. */
    int fillWindow(const std::vector<int>& lengths, int room);
    Area getArrowArea(int direction) const;
    Area getCrossArea(int tab) const;
    int getTabAt(juce::Point<int>) const;
    void drawTab(juce::Graphics&, int tab) const;
    void drawTabName(juce::Graphics&, int tab) const;
    void setHover(Hover);
    void clickTab(int tab, juce::ModifierKeys);
    /** Scrolls by one more step while an arrow is held. */
    void timerCallback() override;

    TabbedContainerOwner& owner;
    std::vector<EditorTab> tabs;
    std::vector<Area> areas; // one a tab; empty for those scrolled out of sight
    Area addButton;
    bool scrolls = false;
    Interval<int> window{0, -1}; // the first and the last tab that is seen
    bool fillForward = true;     // which end of the window stays
    int heldArrow = 0;
    Hover hover;
};
