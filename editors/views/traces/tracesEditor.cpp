// The data, parameters and settings of the traces view.
//
// The display range of the colour and the view's "depth" are one range under two names.

#include "editors/views/traces/tracesEditor.h"

#include "editors/framework/editor/sampledDomain.h"
#include "editors/views/traces/traceWalks.h"

namespace {

constexpr const char *linesName = "lines", *stepsName = "steps", *indexColumnName = "Index";
constexpr ValueRange unitRange{0, 1};

constexpr ParameterRow parameterRows[] = {
    {.keyword = "value", .rangedPlace = 2, .display = {false, unitRange}, .column = 0},
    {.keyword = "color", .rangedPlace = 0, .display = {false, unitRange}},
    {.keyword = "thickness", .rangedPlace = 1, .display = {false, unitRange}},
};

}

std::unique_ptr<WexaEditor> createTracesEditor(const ViewBinding& binding)
{
    return std::make_unique<TracesEditor>(binding);
}

TracesEditor::TracesEditor(const ViewBinding& binding)
    : ParameterEditor(binding, ParameterTable(parameterRows))
{
    colours.mapSize = 1;
    paramColumnsChanged();
    updateDomainFromData(true);
    updateBoundsFromDataWith(true, 1);
}

void TracesEditor::setDefaultAttributes()
{
    ParameterEditor::setDefaultAttributes();
    look = {};
    colours.foregroundGradientOn = false;
    params.resetRanges();
    colourMapFromData = true;
    updateColourMapFromData();
}

void TracesEditor::copyLook(const WexaEditor& from)
{
    ParameterEditor::copyLook(from);
    look = static_cast<const TracesEditor&>(from).look;
    colourMapFromData = static_cast<const TracesEditor&>(from).colourMapFromData;
}

// The data

TraceFrames TracesEditor::read(WexaData of) const
{
    return {
        traces(), of, {params[value].column, params[colour].column, params[thickness].column, indexColumn}};
}

ValueRange TracesEditor::getDomainRange(WexaData of)
{
    const FrameAccess frames(traces(), of);
    const int last = std::max(frames.numFrames - 1, 0);
    if (!frames.timeTags) return getSampledDomain(*this, of, last);
    const double start = getStartOfTimes(frames);
    return {start, frames.has(last) && frames.time(last) > start ? frames.time(last) : start + 1};
}

ValueRange TracesEditor::measure(WexaData of, FrameRange range) const
{
    const TraceFrames frames = read(of);
    ValueRange covered = noValues;
    if (frames.size() == 0) return covered;
    range = frames.clip(range);
    for (int frame = range.first; frame < range.end(); ++frame)
        for (int row = 0; row < frames.numRows(frame); ++row)
            if (const TracePoint point = frames.point(frame, row); isFiniteValue(point.value))
                covered = covered.joined(getBand(point, params[thickness]));
    return covered;
}

ValueRange TracesEditor::getValueRange(WexaData of)
{
    return measure(of, {0, getNumElements(of)});
}

void TracesEditor::handleTrackChange(TrackChange change, bool retain)
{
    resolveParamColumns();
    if (change != TrackChange::viewState && change != TrackChange::progress) updateColourMapFromData();
    updateAutoRanges();
    ParameterEditor::handleTrackChange(change, retain);
}

void TracesEditor::dataChanged(TrackChange change, FrameRange frames)
{
    if (frames.first == 0) return handleTrackChange(change, true);
    updateDomainFromData(true);
    widenColourMap(frames);
    updateAutoRanges();
    if (bounds.areAutomatic()) {
        const ValueRange added = measure(data, frames);
        bounds.data = bounds.data.joined(added);
        bounds.shown = bounds.shown.joined(added);
    }
    refresh(Stale::data);
}

void TracesEditor::setDomainScale(double scale)
{
    ParameterEditor::setDomainScale(scale);
    updateDomainFromData(true);
}

void TracesEditor::setDomainShift(double shift)
{
    ParameterEditor::setDomainShift(shift);
    updateDomainFromData(true);
}

// Parameters

/** Looks up the columns that were given by name. If that of the values isn't found, the first column takes its place
    that doesn't hold the numbers of the traces. */
void TracesEditor::resolveParamColumns()
{
    indexColumn = traces().getColumnIndex(data, indexColumnName);
    const int firstValue = indexColumn == 0 ? 1 : 0;
    params.resolve([&](int role) {
        const int column = traces().getColumnIndex(data, params[role].columnName.toRawUTF8());
        return role == value && column < 0 ? firstValue : column;
    });
}

bool TracesEditor::setParamColumns(const StringArray& names, const Indices& columnIndices)
{
    if (names.isEmpty()) return false;
    StringArray allNames = names;
    Indices allColumns = columnIndices;
    allColumns.resize(size_t(names.size()));
    allColumns.resize(size_t(params.size()), -1);
    while (allNames.size() < params.size()) allNames.add(Parameter::byNumber);
    return ParameterEditor::setParamColumns(allNames, allColumns);
}

void TracesEditor::paramColumnsChanged()
{
    resolveParamColumns();
    updateColourMapFromData();
    updateAutoRanges();
    updateBoundsFromData(true);
    markStale(Stale::dataAndRuler);
}

void TracesEditor::forgetParamRanges()
{
    colourMapFromData = true;
    ParameterEditor::forgetParamRanges();
}

/** Where parameters share a column or a name, the first in these orders is meant. */
int TracesEditor::findRanged(RangeKind kind, int column, const String& name) const
{
    if (kind == RangeKind::data)
        return params.find(column, name, std::array<int, 3>{value, colour, thickness});
    if (kind == RangeKind::display) return params.find(column, name, std::array<int, 2>{colour, thickness});
    return params.find(column, name,
                       column < 0 ? std::array<int, 3>{thickness, value, colour}
                                  : std::array<int, 3>{value, thickness, colour});
}

void TracesEditor::paramRangeChanged(int row, RangeKind kind)
{
    if (row == colour && kind == RangeKind::display) {
        colourMapFromData = false;
        spreadColoursOver(params[colour].display.range);
    } else {
        updateAutoRanges();
        updateBoundsFromData(true); // leaves room for the thickness that is drawn
    }
    markStale(Stale::data);
}

/** Reads only the columns whose range is in use. */
void TracesEditor::updateAutoRanges()
{
    for (const Role role : {value, colour, thickness}) {
        Parameter& parameter = params[role];
        if (parameter.autoDisplayRange == 0 && !(role == thickness && parameter.display.isSet)) continue;
        ValueRange range = traces().getValueRange(data, parameter.column, {0, getNumElements(data)});
        if (role != value || range == noValues) range = range.joined({0, 0});
        parameter.autoRange = range.extent() == 0 ? ValueRange{range.lower - 0.5, range.upper + 0.5} : range;
        if (parameter.autoDisplayRange == 0) continue;
        parameter.display.range = parameter.autoRange;
        if (role == colour) spreadColoursOver(parameter.autoRange);
    }
}

void TracesEditor::spreadColoursOver(ValueRange range)
{
    params[colour].display.range = range;
    colours.map = {range};
}

void TracesEditor::updateColourMapFromData()
{
    colourValues = noValues;
    widenColourMap({0, getNumElements(data)});
}

/** Unless the user has set a depth, the colours span the values of all frames, and now also of these. */
void TracesEditor::widenColourMap(FrameRange frames)
{
    if (!colourMapFromData) return;
    colourValues = colourValues.joined(traces().getValueRange(data, params[colour].column, frames));
    spreadColoursOver(colourValues == noValues ? unitRange : colourValues);
}

void TracesEditor::setColourMap(const std::vector<double>& pairs)
{
    if (pairs.size() < 2) return;
    ParameterEditor::setColourMap(pairs);
    colourMapFromData = false;
    params[colour].display.isSet = true;
    spreadColoursOver({pairs[0], pairs[1]});
    markStale(Stale::data);
}

// The look

bool TracesEditor::setDisplayMode(const String& name)
{
    ParameterEditor::setDisplayMode(name);
    if (name != (look.steps ? linesName : stepsName)) return false;
    look.steps = !look.steps;
    markStale(Stale::data);
    return true;
}

juce::String TracesEditor::getDisplayModeName() const
{
    return look.steps ? stepsName : linesName;
}

void TracesEditor::setColourMode(const String& name)
{
    ParameterEditor::setColourMode(name);
    const std::optional<ColourScale> scale = findColourScale(name);
    if (scale && scale != ColourScale::gradient) look.colourScale = *scale;
    markStale(Stale::data);
}

void TracesEditor::setForegroundColourGradient(bool on)
{
    colours.foregroundGradientOn = on;
    markStale(Stale::data);
}

/** The grid lies over the traces. */
void TracesEditor::drawTrackContents(Graphics& g)
{
    ParameterEditor::drawTrackContents(g);
    drawDomainGrid(g);
}

void TracesEditor::drawBackground(Graphics& g)
{
    if (!isShownSuperposed()) g.fillAll(colours.background);
}

void TracesEditor::drawInDisplayMode(Graphics& g, WexaData of)
{
    const TraceFrames frames = read(of);
    TracePen pen(g, *this, of, look, params[colour], params[thickness]);
    if (frames.timeTags) return drawTaggedTraces(pen, frames, getPlot());
    drawSampledTraces(pen, frames, getFrameScale(of), getAxes().length);
}
