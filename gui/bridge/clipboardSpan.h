// Finds the span that the keys for copy, cut and paste work on, by one rule for all of them.
//
// In a track with time tags, a span holds the selected elements and all elements between them, the last one
// included; it may be a single element. Of samples, a span holds those from the start of the selection to its
// end, without the sample at the end unless the selection reaches the end of the picture. A region covers the
// elements and samples of every track in the same way, by their times.
#pragma once

#include "container/messages/timeSpans.h"
#include "gui/box/itavo.h"
#include "gui/bridge/editorHost.h"

#include <optional>

/** Where a clipboard key was pressed: in a view, in the part of a view that shows one buffer, or in a column
    that the user has opened alone. */
struct Pane
{
    Pane(ITavo* x, const WexaEditor& pressed);

    /** Whether the view selects samples by their numbers, and not elements or times. */
    bool holdsSamples() const;
    /** The selected span, in the time of the track or the buffer~. */
    std::optional<TavoSpan> getSelection() const;
    /** Where a paste is inserted if nothing is selected. */
    TavoSpan getPlace() const;
    /** The span with its present indices, after frames in front of it were added or removed, or a ring has
        moved on. */
    TavoSpan findAgain(TavoSpan) const;
    /** The time at which the view shows a time of the track. */
    double getShownTime(double time) const;
    /** Where a span stood that was cut. A ring without time tags counts its time anew after that. */
    TavoSpan getPlaceOfCut(const TavoSpan& gone) const;
    void selectPlaceOfCut(const TavoSpan&) const;
    /** Selects what was pasted, and answers its span. */
    TavoSpan selectPasted(const TavoSpan& place, double duration, int numElements) const;

    const ViewIndex view;
    const bool isAudio; // the view of the container's buffer~
    WexaEditor* editor; // null: the key was pressed outside the views, as in the buffer chooser
    int buffer;

private:
    std::optional<TavoSpan> getSelectedSamples() const;
    std::optional<TavoSpan> getSelectedElements() const;
    TavoSpan spanOfSamples(int first, int count) const;
};

/** The span of a buffer's tracks that a region covers. */
struct RegionSpan
{
    RegionSpan(ITavo* x, int buffer, ValueRange region);
    /** For a region that covers exactly what was pasted there. */
    explicit RegionSpan(const TavoSpan& pasted)
        : span(pasted), duration(span.end - span.start), replaced(duration)
    {}

    TavoSpan span;   // has no end when the region reaches the end of all tracks
    double duration; // up to the end of the last samples; 0 if the region lies behind all data
    /** The duration that a paste replaces: that of the drawn region, or only `duration` when a hidden track
        goes on behind the region. */
    double replaced;
};
