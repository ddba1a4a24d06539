// The value axes of a container's views: setting their bounds, and keeping them alike when that is asked for.
//
// Indices address views as everywhere in the container: all for a negative one, the last for one past the end.
#pragma once

#include "editors/framework/properties/values.h"

#include <juce_gui_basics/juce_gui_basics.h>
#include <optional>

class EditorContainer;
class WexaEditor;

class ValueAxes
{
public:
    explicit ValueAxes(EditorContainer& container) : container(container) {}

    /** Puts the ends in order; equal ends are set 1 apart. False when no view changed. */
    bool setViewBounds(ViewIndex, ValueRange);
    /** Sets only the bounds of the column that is open alone in the view, if there is one. */
    bool setSeenBounds(ViewIndex, ValueRange);
    /** While bounds are aligned, gives all views the bounds that a gesture has given to this one. */
    void shareBoundsOf(ViewIndex);
    /** Sets the bounds by centre and extent. What isn't given is taken from the first addressed view. */
    void setValueRange(ViewIndex, std::optional<double> centre, std::optional<double> extent);
    /** Fits the bounds to the data because the user asks for it: they count as set from then on, and stay.
        When bounds are aligned, the other views follow. */
    void fitBounds(ViewIndex);
    /** Fits the bounds to the data after a change of the box. Bounds that nobody has set go on following the
        data. */
    void refitBounds(ViewIndex);
    /** After a change by which views may need less of the common range: fits all views that follow their data
        anew, and aligns the bounds again. */
    void narrowBounds();
    /** When bounds are aligned and new frames have widened an addressed view, widens the other views, too. */
    void followNewFrames(ViewIndex);
    /** The range that holds the bounds of all visible views that have any; none if no view has any. */
    std::optional<ValueRange> getCommonValueRange() const;
    /** The range to which the views were last aligned, while bounds are aligned. */
    std::optional<ValueRange> getAlignedRange() const;
    /** When the container aligns bounds, gives the visible views the range that holds those of all of them. */
    void alignViewBounds();
    /**
        Fits all views after the container has begun or ceased to align bounds. Bounds that were set before it
        began come back when it ceases.
    */
    void followAlignment();
    /**
        From `hold` to `release`, aligning waits. It only ever widens bounds, so views that get narrower
        bounds one after the other would each be widened again by the views that haven't got theirs yet.
    */
    void hold() { holds++; }
    void release();

private:
    struct OwnBounds
    {
        juce::Component::SafePointer<WexaEditor> view;
        Values values;
    };

    /** The values that the common range must hold for this view. */
    ValueRange getOwnRange(const WexaEditor&) const;

    EditorContainer& container;
    std::vector<OwnBounds> ownBounds; // as they were set before the bounds were aligned
    std::optional<ValueRange> alignedRange;
    int holds = 0;
    bool alignmentWaits = false;
};
