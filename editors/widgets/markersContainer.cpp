// The strip follows the buffers when it is painted: it shows them all, unless it has been zoomed or scrolled.
#include "editors/widgets/markersContainer.h"

#include "editors/widgets/domainWindow.h"

namespace {

constexpr int rulerDepth = 10;

}

IndexChooserMarkersContainer::IndexChooserMarkersContainer(WexaContainer& main, IndexChooserListener& chooser)
    : WexaContainer(main.getListener(), settings), main(main), chooser(chooser)
{
    // Equal ranges mean that the strip isn't zoomed, which readBuffers() and resetDomainZoom()
    // test for.
    domain.shown = domain.bounds;
    addChildComponent(ruler);
}

void IndexChooserMarkersContainer::place(juce::Rectangle<int> area, Edge edge)
{
    // The edge is named for a horizontal container, so a vertical one swaps the result: a strip at
    // the bottom is horizontal in the first and vertical in the second.
    settings.vertical = isSide(edge) != main.isVerticalOrientation();
    settings.background = main.getBackgroundColour();
    setBounds(area);
    setVisible(!area.isEmpty());

    // The ruler lies at the top or at the left, or else at the box's own edge.
    const bool far = !main.isVerticalOrientation() && (edge == Edge::bottom || edge == Edge::right);
    // The layout is worked out as if the strip were horizontal. The same turn then brings both the
    // ruler and the view's area into place.
    const Axes axes = Axes::of(settings.vertical, getWidth(), getHeight());
    juce::Rectangle rest(axes.length, axes.breadth);
    const auto turn = settings.vertical ? clockwiseTurn(getWidth()) : juce::AffineTransform();
    // A clockwise turn takes the top to the right and the bottom to the left. So a vertical strip
    // needs the opposite side from a horizontal one: "far" means the bottom without the turn, but
    // the top with it.
    ruler.place(far != settings.vertical ? rest.removeFromBottom(rulerDepth) : rest.removeFromTop(rulerDepth),
                Edge::top, turn);
    viewArea = rest.transformedBy(turn);
    // The new area and background reach the view only through readBuffers().
    stale = true;
}

void IndexChooserMarkersContainer::containerChanged()
{
    settings.listenerMuted = main.isListenerMuted();
    // The exchange stands first so that the flag is cleared even when the number of buffers has
    // changed too; otherwise the next call would read them all again.
    if (std::exchange(stale, false) || numBuffers != chooser.getNumBuffers()) readBuffers();
    // This follows the reading, which sets currentBuffer to -1 and so has the marker selected
    // anew.
    if (view && currentBuffer != chooser.getCurrentBufferIndex()) {
        currentBuffer = chooser.getCurrentBufferIndex();
        view->setSelectedIndices({currentBuffer}, false);
    }
    ruler.containerChanged();
}

void IndexChooserMarkersContainer::readBuffers()
{
    const WexaDataSource source = chooser.getMarkersInterface();
    const WexaData data{source.track, source.container};
    numBuffers = chooser.getNumBuffers();
    currentBuffer = -1;
    // A view is kept as long as its track and container stay the same. If none can be created, the
    // next attempt waits until the strip is stale or the number of buffers changes.
    if (view && view->data != data) view.reset();
    if (!view && source.table && data.track) {
        view = createView({data, *source.table, *this, *getListener()});
        if (!view) return;
        view->setDisplayMode("solid");
        view->setForemost(true);
        view->selectionListeners.add(this);
        addAndMakeVisible(*view);
    }
    if (!view) return;
    view->setBounds(viewArea);
    view->setBackgroundColour(settings.background);
    view->setForegroundColour(settings.background.contrasting());
    view->handleTrackChange(TrackChange::timing, true);
    // A zoomed strip keeps its range, and an unzoomed one follows the data. If the end moves from
    // 10 to 12, a shown 0 to 10 becomes 0 to 12, while 2 to 5 is asked for again as it was.
    refreshDomain(asBeforeIf(domain.shown != domain.bounds));
}

void IndexChooserMarkersContainer::refreshDomain(SeenDomain seen)
{
    if (!view) return;
    view->updateDomainFromData(true);
    const double end = view->getDataDomain().upper;
    // Without a finite end above 0 the domain is 0 to 1, so that its extent is never zero.
    domain.bounds = {0, isFiniteValue(end) && end > 0 ? end : 1};
    show(seen == SeenDomain::asBefore ? domain.shown : domain.bounds);
}

void IndexChooserMarkersContainer::refreshEditors(ViewIndex, Stale stale)
{
    if (view && isDataStale(stale)) view->markStale(Stale::data);
    repaintContainer();
}

void IndexChooserMarkersContainer::show(ValueRange shown)
{
    if (showDomain(domain, shown)) refreshEditors(allViews, Stale::data);
}

void IndexChooserMarkersContainer::setDomainZoom(double zoom)
{
    storeZoom(domain, std::max(zoom, leastDomainZoom));
}

void IndexChooserMarkersContainer::setZoomDragState(bool zoomDragging, bool)
{
    domain.zoomDragging = zoomDragging;
    refreshEditors(allViews, Stale::data);
}

void IndexChooserMarkersContainer::zoomDomainAt(int steps, int pixel)
{
    // The pixel can be converted only by the view, so without one there is no zooming.
    if (view) show(zoomedDomain(domain, steps, view->domainAtPixel(pixel), leastDomainZoom));
}

bool IndexChooserMarkersContainer::resetDomainZoom(bool)
{
    if (domain.shown == domain.bounds) return false;
    show(domain.bounds);
    return true;
}

// Only the first marker counts. The comparison with the chooser's own index keeps a selection made
// by containerChanged() from choosing the same buffer again.
void IndexChooserMarkersContainer::selectedIndicesChanged(const std::vector<int>& markers)
{
    if (markers.empty())
        currentBuffer = -1; // its marker is selected again at the next painting
    else if (markers.front() != chooser.getCurrentBufferIndex())
        chooser.bufferChosen(markers.front());
}
