// How a scatter plot follows its data: the columns of its parameters, its clouds, and their ranges and extents.

#include "editors/views/scatter/scatterplotEditor.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"

using namespace scatter;

namespace {

/** The point that reaches furthest to one side. */
struct Outermost
{
    double reach = -std::numeric_limits<double>::infinity();
    int point = -1;

    void offer(double otherReach, int other)
    {
        if (otherReach > reach && std::isfinite(otherReach)) *this = {otherReach, other};
    }
};

}

ScatterplotEditor::ScatterplotEditor(const ViewBinding& binding) : ParameterEditor(binding, makeParameters())
{
    updateDomainFromData(true);
    updateBoundsFromDataWith(true, 1);
}

int64_t ScatterplotEditor::countShownPoints() const
{
    int64_t count = data.track ? getNumElements(data) : 0;
    for (const ShownTrack& shown : getShownTracks(buffers.drawInvisible)) count += getNumElements(shown.data);
    return count;
}

void ScatterplotEditor::readData()
{
    const DataRead read(points(), data);
    const int64_t count = countShownPoints();
    if (tooManyPoints == count) return; // trying again would only take time
    tooManyPoints.reset();
    if (placement.linkedTrackId.isNotEmpty())
        placement.linkedTrackNumber =
            points().getTrackIndexByName(data, placement.linkedTrackId.toRawUTF8()).value;
    const Codes codes = resolveParamColumns();
    try {
        gatherClouds(codes);
        followSelection();
    } catch (const std::bad_alloc&) {
        clouds.clear();
        ownCloud = nullptr;
        tooManyPoints = count;
        listener.outOfMemory(data.track);
    }
    updateDataRanges();
    dropWhatIsGone();
}

Codes ScatterplotEditor::resolveParamColumns()
{
    const WexaData linked = data.with(points().getConnectionTrack(data, linkedSlot()));
    params.resolve([&](int param) -> int {
        const String& name = params[param].columnName;
        if (isOfConnections(param)) return std::max(points().findColumn(linked, name.toRawUTF8()), -1);
        if (param == labelText && name == "label") return scatterColumnLabel;
        const int code = points().findColumn(data, name.toRawUTF8());
        return code == scatterColumnNone && param <= Param::y ? param : code;
    });

    Codes codes;
    for (int param = 0; param < params.size(); ++param)
        codes[size_t(param)] = params.hasColumn(param) ? params[param].column : scatterColumnNone;
    codes[active] = points().findColumn(data, keywordOf(active));
    // A point needs a place: without a column of its own, x is the first column and y the second.
    for (const Param param : {Param::x, Param::y})
        if (const int code = codes[param];
            code == scatterColumnNone || code == scatterColumnLabel || code >= points().getNumColumns(data))
            codes[param] = param;
    return codes;
}

void ScatterplotEditor::gatherClouds(const Codes& codes)
{
    std::map<void*, std::unique_ptr<Cloud>> known;
    std::map<int, void*> tracksBefore; // by buffer
    for (auto& [buffer, cloud] : std::exchange(clouds, {})) {
        tracksBefore[buffer] = cloud->data().track;
        known[cloud->data().track] = std::move(cloud);
    }
    std::map<int, int> places; // the present number of each buffer, by its former one

    const auto gather = [&](int buffer, WexaData of) {
        std::unique_ptr<Cloud>& cloud = clouds[buffer];
        if (cloud) return;
        cloud = std::move(known[of.track]);
        const bool isNew = !cloud;
        if (isNew) cloud = std::make_unique<Cloud>(points(), of);
        cloud->isShown = !getAllBuffersVisible() || isBufferVisible(of);
        const auto isOfBuffer = [&](Pick pick) { return pick.buffer == buffer; };
        const bool hasMoved = !isNew && cloud->buffer() != buffer; // into the place of another buffer
        if (!isNew)
            places[cloud->buffer()] = buffer;
        else if (const auto& former = known[tracksBefore[buffer]]; former && former->goesOnIn(of.track))
            places[buffer] = buffer;
        if ((hasMoved || isNew) && drag && isOfBuffer(drag->anchor)) forgetGesture();
        if (cloud->update(buffer, codes, linkedSlot()) || isNew) selectedConnections.removeIf(isOfBuffer);
    };
    ownCloud = nullptr;
    if (!data.track) return;
    const int ownBuffer = points().getBufferIndex(data);
    gather(ownBuffer, data);
    ownCloud = clouds[ownBuffer].get();
    for (const ShownTrack& shown : getShownTracks(buffers.drawInvisible)) gather(shown.buffer, shown.data);
    followBuffers(places);
}

/** Selected points move with their buffer, and are deselected when it is removed. */
void ScatterplotEditor::followBuffers(const std::map<int, int>& places)
{
    const auto hasStayed = [&](Pick pick) {
        const auto place = places.find(pick.buffer);
        return place != places.end() && place->second == pick.buffer;
    };
    if (std::ranges::all_of(selectedPoints, hasStayed)) return;
    for (const Pick pick : std::exchange(selectedPoints, {}))
        if (const auto place = places.find(pick.buffer); place != places.end())
            selectedPoints.add({place->second, pick.index});
}

void ScatterplotEditor::updateDataRanges()
{
    for (const int param : params.rangedOrder()) {
        ValueRange range = noValues;
        for (const auto& [buffer, cloud] : clouds)
            if (cloud->isShown) range = range.joined(cloud->rangeOf(Param(param)));
        if (range.extent() == 0 && param != angle) range = {range.lower - 0.5, range.upper + 0.5};

        Parameter& parameter = params[param];
        parameter.autoRange = range == noValues ? ValueRange() : range;
        if (parameter.autoDisplayRange == 0 || range == noValues) continue;
        parameter.display.range = param == fixedWidth || param == fixedHeight ? asSizes(range) : range;
    }
}

void ScatterplotEditor::dropWhatIsGone()
{
    const auto isGone = [&](Pick pick) {
        const auto found = clouds.find(pick.buffer);
        return found == clouds.end() || !found->second->isShown || !found->second->has(pick.index);
    };
    selectedPoints.removeIf(isGone);
    selectedConnections.removeIf([&](Pick pick) { return isGone({pick.buffer, 0}); });
    if (drag && isGone(drag->anchor)) forgetGesture();
}

const Cloud* ScatterplotEditor::findCloud(WexaData of) const
{
    const auto found = clouds.find(points().getBufferIndex(of));
    return found != clouds.end() && found->second->data() == of ? found->second.get() : nullptr;
}

ValueRange ScatterplotEditor::getExtent(WexaData of, const Dimension& dimension, int pixels) const
{
    const Cloud* cloud = findCloud(of);
    if (!cloud) return {0, 1};
    const Figures figures = figuresOf(*cloud);
    const bool isFixed = dimension.isFixed(params);
    Outermost low, high;
    for (int point = 0; point < cloud->size(); ++point) {
        const double place = cloud->value(dimension.position, point),
                     half = isFixed ? 0 : figures.side(dimension, point) / 2;
        low.offer(half - place, point);
        high.offer(place + half, point);
    }
    if (high.point < 0) return {0, 1};
    const ValueRange extent = between(0 - low.reach, high.reach); // a minus alone makes -0
    if (!isFixed || pixels < 1) return extent;

    const auto margin = [&](int point) {
        return figures.side(dimension, point) / 2 * oneIfZero(extent.extent()) / pixels;
    };
    return {extent.lower - margin(low.point), extent.upper + margin(high.point)};
}

ValueRange ScatterplotEditor::getDomainRange(WexaData of)
{
    return getExtent(of, domainDimension, getAxes().length);
}

ValueRange ScatterplotEditor::getValueRange(WexaData of)
{
    return getExtent(of, valueDimension, getAxes().breadth);
}

void ScatterplotEditor::updateDomainFromData(bool)
{
    const DataRead read(points(), data);
    readData();
    WexaEditor::updateDomainFromData(false);
}

void ScatterplotEditor::updateBoundsFromDataWith(bool, int mode)
{
    const DataRead read(points(), data);
    readData();
    WexaEditor::updateBoundsFromDataWith(false, mode);
}

/**
    Points whose size is given in pixels span other ranges when the view's size changes. A part of the domain
    that the user has chosen stays.
*/
void ScatterplotEditor::resized()
{
    ParameterEditor::resized();
    const DomainState& shared = container.getDomain();
    if (domainDimension.isFixed(params)) container.refreshDomain(asBeforeIf(shared.shown != shared.bounds));
    if (bounds.areAutomatic() && valueDimension.isFixed(params)) updateBoundsFromData(true);
}

bool ScatterplotEditor::setAllBuffersVisible(bool on)
{
    if (!WexaEditor::setAllBuffersVisible(on)) return false;
    handleTrackChange(TrackChange::everything, true);
    return true;
}

void ScatterplotEditor::setLinkedTrackId(const String& name)
{
    WexaEditor::setLinkedTrackId(name);
    handleTrackChange(TrackChange::linkedTrack, true);
}

void ScatterplotEditor::setLinkedTrackNumber(int number)
{
    WexaEditor::setLinkedTrackId({}); // or it would win
    WexaEditor::setLinkedTrackNumber(number);
    handleTrackChange(TrackChange::linkedTrack, true);
}

std::unique_ptr<WexaEditor> createScatterplotEditor(const ViewBinding& binding)
{
    return std::make_unique<ScatterplotEditor>(binding);
}
