// The axis that all views of a container share: its bounds, the part of them that is shown, zooming and scrolling.
//
// The bounds come from the views' data; the shown part may lie anywhere, also outside them. Whatever is asked for,
// the shown part keeps finite ends and the zoom stays finite and positive.
#pragma once

#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/listeners.h"

#include <optional>

class EditorContainer;

class DomainEngine : public ScrollZoomListener
{
public:
    DomainEngine(EditorContainer& container, DomainState& state) : container(container), state(state) {}

    /**
        Chooses the view that alone gives the bounds, by index or by name. With neither, all views of the
        foremost one's domain give them together. Without `keepView`, all is shown.
    */
    void setMainTrack(ViewIndex, const juce::String& name, bool keepView);
    /** Takes the bounds from the views' data and says whether they changed. */
    bool updateDomainBounds(SeenDomain);
    /** Takes the bounds from the data, and shows all of it. */
    void resetDomain();
    void setDomain(ValueRange shown);
    /**
        Sets centre and extent of the shown part. What isn't given stays; a range that isn't positive counts
        as 1.
    */
    void setDomainCentreAndRange(std::optional<double> centre, std::optional<double> range);
    void setDomainZoom(double);
    bool isDomainZoomOne() const { return state.zoom == 1; }
    /** Whether all data are in sight. The axis may be longer: it keeps its length when views are hidden. */
    bool showsWholeDomain() const;
    /** Whether the user has scrolled away, and the data still span what they did then. */
    bool isScrolledOverSameData() const;
    /** Whether the axis is longer than its data, as after views were hidden, and shows all of them. For a
        plot with a single point, whether the axis shows that point. */
    bool hasRoomForData() const;
    /** For a plot (a view whose axis isn't time) whose points were all in sight: extends the axis to new
        points, and never shortens it. False for other views. */
    bool widenPlot();
    /** After a plot was cleared whose points were all in sight: gives it the axis that a new plot has. If new
        points have come already, the axis stays, so that a plot that is redrawn all the time doesn't jump. */
    void restartPlot();
    /** The places in the domain that lie at the two edges of the first view. */
    ValueRange getVisibleDomain() const;
    void setZoomDragState(bool zoomDragging, bool zoomValuesToo);

    void scrollDomainTo(double start) override;
    /** Moves the picture along the domain, to the right or down when positive. */
    void scrollDomainByPixels(int pixels);
    void zoomDomainBy(int steps) override;
    void zoomDomainAt(int steps, int pixel) override;
    bool resetDomainZoom(bool includeValues) override;

private:
    /** The view that alone gives the bounds, if one was chosen and is there. */
    WexaEditor* getMainView() const;
    ValueRange getBoundsOfData() const;
    void show(ValueRange);
    void refreshViews();
    /** The foremost view if its axis isn't time, else null. */
    const WexaEditor* getPlot() const;
    /** The foremost view, if zooming may change its value bounds. */
    WexaEditor* getViewWithFreeBounds() const;

    EditorContainer& container;
    DomainState& state;
    ViewIndex mainTrack;
    juce::String mainTrackName;
    bool zoomValues = false;
};
