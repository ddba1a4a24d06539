// The strip at the top of a matrix view whose minus removes the selected rows and whose plus adds one.
//
// When it is retractable, it is a thin line until the pointer is over it.
#pragma once

#include "editors/widgets/tooltip.h"

class MatrixEditor;

class MatrixRowsToolbar : public WexaComponent
{
public:
    explicit MatrixRowsToolbar(MatrixEditor&);

    /** 0 when it is hidden. */
    int getWantedHeight() const;

    bool isOverlay() const override { return true; }
    void paint(juce::Graphics&) override;
    bool keyPressed(const juce::KeyPress& key) override { return getParentComponent()->keyPressed(key); }
    void mouseEnter(const juce::MouseEvent&) override { setHovered(true); }
    void mouseExit(const juce::MouseEvent&) override { setHovered(false); }
    void mouseMove(const juce::MouseEvent&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override { pressed = Half::none; }

private:
    enum class Half
    {
        minus,
        plus,
        none
    };

    static Half getHalfAt(int x);
    void setHovered(bool);

    MatrixEditor& view;
    EditorTooltip tooltip{*this};
    Half pressed = Half::none;
    bool hovered = false;
};
