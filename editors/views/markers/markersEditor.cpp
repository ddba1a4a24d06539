// The markers view and its data: what it keeps of them, how it finds markers, and its inspector.
//
// Times are in order, but ends are not: a long marker may begin far before the view. So the view keeps the
// reach of its markers, and widens every search by it.

#include "editors/views/markers/markersEditor.h"

#include "editors/framework/drawing/visibleRange.h"
#include "editors/framework/interfaces/container.h"

MarkersEditor::MarkersEditor(const ViewBinding& binding) : ParameterEditor(binding, makeListedRoles())
{
    MarkersEditor::updateDomainFromData(true);
}

ValueRange MarkersEditor::getDomainRange(WexaData of)
{
    const double first = markers().getMarkerTime(of, 0), end = markers().getEndTime(of, fields);
    const double start = isFiniteValue(first) ? std::min(first, 0.0) : 0, ringOffset = getRingTimeOffset(of);
    return {ringOffset > 0 ? ringOffset : start, isFiniteValue(end) && end > 0 ? end : 1};
}

void MarkersEditor::setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain)
{
    if (inspector) inspector->getTable().setTrack(newTrack, inspector->getTable().getInterface(), retain);
    WexaEditor::setTrack(newTrack, newTable, retain);
}

void MarkersEditor::handleTrackChange(TrackChange change, bool retain)
{
    selection.prune(getNumElements(data));
    if (inspector) inspector->getTable().handleTrackChange(change, retain);
    WexaEditor::handleTrackChange(change, retain);
}

void MarkersEditor::updateDomainFromData(bool retain)
{
    updateMarkerColumns();
    WexaEditor::updateDomainFromData(retain);
}

void MarkersEditor::updateMarkerColumns()
{
    const DataRead read(markers(), data);
    fields = resolveRoles(params, activeRole, markers(), data);
    ValueRange& hues = params[colourRole].autoRange;
    hues = noValues;
    for (const ShownTrack& shown : getShownTracks())
        hues = hues.joined(markers().getColumnRange(shown.data, fields.color));

    reach = {};
    for (const ShownTrack& shown : getShownTracks(true)) {
        if (fields.offset >= 0) reach = reach.joined(markers().getColumnRange(shown.data, fields.offset));
        if (fields.duration != markerColumnTime) // such durations end at the next marker
            reach.upper = std::max(reach.upper, markers().getColumnRange(shown.data, fields.duration).upper);
    }
}

FrameRange MarkersEditor::getMarkersAround(WexaData of, ValueRange times) const
{
    return getVisibleRange(getNumElements(of), {times.lower - reach.upper, times.upper - reach.lower},
                           [&](int i) { return markers().getMarkerTime(of, i); });
}

void MarkersEditor::visitMarkers(WexaData of, const IndexSelection& some, const MarkerVisitor& visit) const
{
    const std::vector<FrameRange> runs = some.runsFromLast();
    for (const FrameRange run : runs | std::views::reverse) markers().visitMarkers(of, run, fields, visit);
}

std::optional<Marker> MarkersEditor::getMarker(int index) const
{
    std::optional<Marker> found;
    markers().visitMarkers(data, {index, 1}, fields, [&](int, const Marker& marker) { found = marker; });
    return found;
}

std::optional<int> MarkersEditor::getMarkerAtPixel(double along) const
{
    constexpr double tolerance = 3; // pixels
    if (along > 0) along -= 1;
    const double time = domainAtPixel(along);
    const ValueRange near{domainAtPixel(along - tolerance), domainAtPixel(along + tolerance)};

    std::optional<int> hit;
    const DataRead read(markers(), data);
    markers().visitMarkers(data, getMarkersAround(data, near), fields, [&](int i, const Marker& marker) {
        const double end = marker.time + std::max({0.0, marker.duration, marker.offset});
        const bool reachesBack = marker.time > time && marker.time + marker.offset < time;
        if ((marker.time <= near.upper && end >= near.lower) || reachesBack) hit = i;
    });
    return hit;
}

void MarkersEditor::makeInspector()
{
    const WexaGuiInterface* rows = markers().getInspectorInterface();
    std::unique_ptr<WexaEditor> made = rows ? container.createEditor(data, rows) : nullptr;
    if (!made) return;
    made->selectionListeners.add(this);
    made->interactionListeners.add(this);
    inspector = std::make_unique<MarkersInspector>(*this, std::move(made));
}

void MarkersEditor::setInspectorState(bool open, double share)
{
    open = open && style.inspectorVisible;
    if (open && !inspector) makeInspector();
    inspectorShare = ValueRange{0, 1}.clamp(share);
    if (!inspector) return;
    const bool opens = open && !inspector->isVisible();
    if (!open) inspector->getTable().focusLost(focusChangedDirectly);
    inspector->setVisible(open);
    resized();
    if (opens) showSelection();
    refresh(Stale::nothing);
}

void MarkersEditor::setInspectorVisible(bool allowed)
{
    WexaEditor::setInspectorVisible(allowed);
    if (!allowed) setInspectorState(false, inspectorShare);
}

void MarkersEditor::setForemost(bool on)
{
    WexaEditor::setForemost(on);
    if (!on) setInspectorState(false, inspectorShare);
}

void MarkersEditor::resized()
{
    WexaEditor::resized();
    if (!inspector) return;
    juce::Rectangle<int> area = getLocalBounds();
    inspector->setBounds(
        area.removeFromBottom(placement.visible ? juce::roundToInt(inspectorShare * getHeight()) : 0));
}

bool MarkersEditor::interactionKeyPressed(const juce::KeyPress& key)
{
    if (!key.isKeyCode(juce::KeyPress::spaceKey)) return false;
    setInspectorState(false, usualInspectorShare);
    container.refreshDomain(SeenDomain::asBefore);
    container.refreshEditors(allViews, Stale::data);
    return true;
}

std::unique_ptr<WexaEditor> createMarkersEditor(const ViewBinding& binding)
{
    return std::make_unique<MarkersEditor>(binding);
}
