// What the clipboard keys work on: the one rule by which copy, cut and paste find the ends of a span.
//
// With time tags a span holds the selected elements and those between them: also a single one, and also the last.
// Of samples it holds those from the start of the selection on and before its end, and the last one as well when the
// selection reaches the end of the picture. A region does the same in every track, by their times.
#pragma once

#include "container/messages/timeSpans.h"
#include "gui/box/itavo.h"
#include "gui/bridge/editorHost.h"

#include <optional>

/** Where a clipboard key was pressed: in a view, in its pane for one buffer, or in a column that is open alone. */
struct Pane
{
    Pane(ITavo* x, const WexaEditor& pressed);

    /** What is selected, in the time of the track or the buffer~. */
    std::optional<TavoSpan> getSelection() const;
    /** Where a paste goes in while nothing is selected. */
    TavoSpan getPlace() const;
    void selectPlace(const TavoSpan&) const;
    void selectPasted(const TavoSpan& place, double duration, int numElements) const;

    const ViewIndex view;
    const bool isAudio; // the view of the container's buffer~
    WexaEditor* editor; // null: none of the views, as in the buffer chooser's strip
    int buffer;

private:
    std::optional<TavoSpan> getSelectedSamples() const;
    std::optional<TavoSpan> getSelectedElements() const;
    TavoSpan spanOfSamples(int first, int count) const;
};

/** What a region covers of the tracks of a buffer. */
struct RegionSpan
{
    RegionSpan(ITavo* x, int buffer, ValueRange region);

    TavoSpan span;   // has no end when the region reaches the end of the domain
    double duration; // as it is drawn
    double lasting;  // the same up to the end of the last samples, which a paste replaces
};
