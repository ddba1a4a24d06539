// The buffer chooser: a strip with a tab for each buffer, a "+", and two toggles for the panels that list the buffers.
//
// A click chooses a buffer, with the command key it hides or shows it in a view of all buffers, with alt it shows it
// alone, and with both a cross appears that deletes it. Tabs that don't fit are dragged; arrow keys choose too. All
// that the chooser knows of buffers comes from its listener.
#pragma once

#include "editors/widgets/bufferPanels.h"
#include "editors/widgets/bufferTabs.h"
#include "editors/widgets/widget.h"

class IndexChooser : public Widget
{
public:
    IndexChooser(WexaContainer& container, const BufferChooserSettings& settings, BufferPanels& panels)
        : Widget(container), settings(settings), panels(panels)
    {}

    void setListener(IndexChooserListener*);
    /** Has the names of all buffers read again before the next painting. */
    void updateBuffers() { stale = true; }

    void containerChanged() override;
    void paint(juce::Graphics&) override;
    void resized() override { stale = true; }
    void mouseEnter(const juce::MouseEvent& event) override { mouseMove(event); }
    void mouseMove(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override { setCross({}); }
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    bool keyPressed(const juce::KeyPress&) override;

private:
    using Area = juce::Rectangle<int>;

    struct Cross
    {
        int tab = -1;
        bool hovered = false;

        bool operator==(const Cross&) const = default;
    };

    juce::Font getFont() const;
    juce::Colour getOutlineColour() const;
    juce::Colour getSelectionColour() const;
    Area getToggleArea(BufferPanel) const;
    /** The length that the toggles leave to the tabs. */
    int getRoom() const { return getToggleArea(BufferPanel::info).getX(); }
    Area getTabArea(int tab) const;
    Area getCrossArea(int tab) const;
    /** The area of the "+". It is empty when it is out of sight, or when no buffer can be added. */
    Area getAddButtonArea() const;
    Interval<int> getTabsInSight() const { return tabs.getTabsIn({scroll, scroll + getRoom()}); }
    int getIndexAt(int x) const;

    /** By how much the tabs can be scrolled; 0 if they fit. */
    int getMostScroll() const;
    void scrollTo(int pixels);
    void scrollToCurrentIndex();
    void drawTab(juce::Graphics&, int tab) const;
    void drawToggle(juce::Graphics&, BufferPanel) const;
    void setCross(Cross);
    void clickTab(int tab, juce::ModifierKeys);

    const BufferChooserSettings& settings;
    BufferPanels& panels;
    IndexChooserListener* listener = nullptr;
    BufferTabs tabs;
    bool stale = true;
    int current = -1;
    std::vector<int> struckTabs; // tabs in sight whose buffers the foremost view doesn't show
    Cross cross;
    int scroll = 0; // the pixels of the row that lie before the strip's start
    int scrollAtPress = 0;
    bool pressUsed = false; // by the cross, the "+" or a drag: the release chooses nothing
};
