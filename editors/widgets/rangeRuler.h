// The ruler of the values, beside the views. A drag along it moves their bounds, a drag across it zooms them.
//
// Each view draws its own scale; the ruler only sets these pictures next to their views. So it works in the
// container's real coordinates, and is not turned like the other widgets.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/tools/dragAxis.h"
#include "editors/framework/tools/valueZoom.h"

#include <map>

class RangeRulerOwner
{
public:
    virtual ~RangeRulerOwner() = default;

    virtual std::vector<WexaEditor*> getViewsWithRulers() const = 0;
    virtual void makeEditorForemost(ViewIndex) = 0;
    virtual void fitBoundsToData(ViewIndex) = 0;
    /** Called when bounds are aligned, and those of one view have been dragged. */
    virtual void shareBoundsOf(ViewIndex) = 0;
};

class EditorRangeRuler : public WexaComponent
{
public:
    EditorRangeRuler(WexaContainer& container, RangeRulerOwner& owner) : container(container), owner(owner) {}

    void paint(juce::Graphics&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;

private:
    Axes getAxes() const;
    /** The stretch of the ruler that belongs to a view. */
    PixelRange getSpan(const WexaEditor&) const;
    /** Notes the view under the pointer, and where in its height that is. False when there is none. */
    bool hit(const juce::MouseEvent&);
    void dragBounds(ViewIndex, int pixels);

    WexaContainer& container;
    RangeRulerOwner& owner;
    ViewIndex hitIndex;
    double hitShare = 0; // 0 at the upper bound, 1 at the lower
    DragAxis axis{DragAxis::Choice::switching};
    std::map<ViewIndex, ValueZoom> zooms; // since the press
};
