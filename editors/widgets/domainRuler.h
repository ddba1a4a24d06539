// The ruler of the domain. A drag along it scrolls, a drag across it zooms, and a double click shows all again.
#pragma once

#include "editors/framework/tools/dragAxis.h"
#include "editors/widgets/widget.h"

class EditorToolListener;

class EditorDomainRuler : public Widget
{
public:
    EditorDomainRuler(WexaContainer& container, EditorToolListener& actions,
                      const DomainRulerSettings& settings)
        : Widget(container), actions(actions), settings(settings)
    {}

    void containerChanged() override { repaintIfChanged(painted, container.getDomain().shown); }
    void paint(juce::Graphics&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;

private:
    void scrollBy(int pixels) const;
    void report() const;

    EditorToolListener& actions;
    const DomainRulerSettings& settings;
    ValueRange painted;
    DragAxis axis{DragAxis::Choice::switching};
};
