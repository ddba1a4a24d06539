// The inspector of a markers view: the same markers as the rows of a table, under a grip by which it is
// dragged taller or shorter. It covers the lower part of the view in both orientations.
#pragma once

#include "editors/framework/editor/editor.h"

class MarkersInspector : public juce::Component
{
public:
    /** Becomes a hidden child of the view. The grip calls the view's `setInspectorState`. */
    MarkersInspector(WexaEditor& view, std::unique_ptr<WexaEditor> table);

    WexaEditor& getTable() const { return *table; }
    void resized() override;

private:
    class InspectorToolbar : public juce::Component
    {
    public:
        explicit InspectorToolbar(WexaEditor& view) : view(view) {}

        void paint(juce::Graphics&) override;
        void mouseDown(const juce::MouseEvent& event) override { dragStartY = event.y; }
        void mouseDrag(const juce::MouseEvent&) override;
        void mouseDoubleClick(const juce::MouseEvent&) override;
        bool keyPressed(const juce::KeyPress& key) override { return view.keyPressed(key); }

    private:
        WexaEditor& view;
        int dragStartY = 0;
    };

    std::unique_ptr<WexaEditor> table;
    InspectorToolbar toolbar;
};

/** How much of the view's height an inspector takes when it is opened. */
constexpr double usualInspectorShare = 0.5;
