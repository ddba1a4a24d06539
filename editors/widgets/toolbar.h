// The toolbar: a button for each mouse tool, then one for each way in which the active view's track can be shown.
//
// Buttons that don't fit can be dragged into sight. The one under the pointer is named by a label beside the strip.
#pragma once

#include "editors/widgets/tooltip.h"
#include "editors/widgets/widget.h"

class ToolbarOwner
{
public:
    virtual ~ToolbarOwner() = default;

    virtual int getToolNumber() const = 0;
    virtual void chooseTool(int number) = 0;
    /** The foremost view, or the editor that is open inside it. */
    virtual WexaEditor* getActiveEditor() const = 0;
    /** The toolbar has collapsed or come out. */
    virtual void toolbarDepthChanged() = 0;
};

class EditorToolbar : public Widget
{
public:
    /** A container whose views take only one tool wants a toolbar without the tools. */
    EditorToolbar(WexaContainer& container, ToolbarOwner& owner, const ToolbarSettings& settings,
                  bool withTools = true);

    /** To be made a child of the toolbar's parent. */
    EditorTooltip& getTooltip() { return tooltip; }
    bool isCollapsed() const { return settings.mode == ToolbarMode::retractable && !pointerInside; }
    /** Shifts the buttons to the right or down. */
    void setTransposition(int pixels);

    void containerChanged() override;
    void paint(juce::Graphics&) override;
    void resized() override { shift = 0; }
    void visibilityChanged() override { hover(-1); }
    void mouseEnter(const juce::MouseEvent&) override { setPointerInside(true); }
    void mouseExit(const juce::MouseEvent&) override { setPointerInside(false); }
    void mouseMove(const juce::MouseEvent& event) override { hover(getButtonAt(event.x)); }
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;

private:
    /** What the buttons were made for. */
    struct Subject
    {
        WexaData data;
        const WexaGuiInterface* table = nullptr;

        bool operator==(const Subject&) const = default;
    };

    void followActiveEditor();
    int getNumButtons() const;
    int getPitch() const { return std::max(getHeight() - 5, 1); }
    /** Tools first, then the interfaces. */
    juce::Rectangle<int> getButtonArea(int button) const;
    int getButtonAt(int x) const;
    int getCurrentInterface() const;
    void drawMark(juce::Graphics&, int button, bool filled) const;
    void setPointerInside(bool);
    void hover(int button);
    void placeTooltip();

    ToolbarOwner& owner;
    const ToolbarSettings& settings;
    const int numTools;
    EditorTooltip tooltip{*this};
    Subject subject;
    std::vector<InterfaceChoice> interfaces;
    int paintedTool = 0;
    int hovered = -1;
    bool pointerInside = false;
    int shift = 0; // of all buttons along the strip
    int shiftAtPress = 0;
};
