// The data, bounds and settings of a score.
//
// The bounds are all pitches, or the octaves or staves that hold notes, or what the user gave. Setting the
// inset drops the user's bounds: that is how a score gets rid of the bounds that it inherits from a view of
// another kind. So in the view's text the bounds stand behind the inset.

#include "editors/views/score/scoreEditor.h"

#include "editors/framework/editor/sampledDomain.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/properties/text.h"

namespace {

constexpr int defaultInset = 4;
constexpr const char *rollName = "pianoroll", *stavesName = "staves";
constexpr ParameterRow parameterRows[] = {{.keyword = "color", .rangedPlace = 0, .display = {false, {0, 1}}}};

/** How the range of the colours follows their column; otherwise it spans all that the column has ever held. */
enum AutoRangeMode
{
    currentExtrema = 1,
    secondExtrema,
    twoDeviations
};

}

std::unique_ptr<WexaEditor> createScoreEditor(const ViewBinding& binding)
{
    return std::make_unique<ScoreEditor>(binding);
}

ScoreEditor::ScoreEditor(const ViewBinding& binding)
    : ParameterEditor(binding, ParameterTable(parameterRows)), finder(score(), data)
{
    style.inset = defaultInset;
    colours.selectionAlpha = 1;
    deriveColours();
    setOwnDefaults();
}

void ScoreEditor::setOwnDefaults()
{
    onStaves = false;
    colourScale = ColourScale::rainbow;
    setColourGradient("red", "yellow");
    params.resetColumns();
    params.resetRanges();
    paramColumnsChanged();
    bounds.user.reset();
    resetCachedLayout();
    updateDomainFromData(true);
}

void ScoreEditor::setDefaultAttributes()
{
    ParameterEditor::setDefaultAttributes();
    setOwnDefaults();
}

void ScoreEditor::copyLook(const WexaEditor& from)
{
    ParameterEditor::copyLook(from);
    const auto& other = static_cast<const ScoreEditor&>(from);
    onStaves = other.onStaves;
    fitsPitches = other.fitsPitches;
    colourScale = other.colourScale;
}

juce::StringArray ScoreEditor::getOwnAttributes() const
{
    StringArray items;
    if (colours.stave != EditorColours::defaultForeground) items.add(attributeItem(*this, "stavecolor"));
    if (style.inset != defaultInset) items.add(attributeItem(*this, "inset"));
    if (!bounds.areAutomatic() && bounds.shown != allPitches) items.add(attributeItem(*this, "bounds"));
    return items;
}

// The data

ValueRange ScoreEditor::getDomainRange(WexaData of)
{
    const Notes notes(score(), of);
    const double end = finder.findEnd(notes);
    const double start = notes.size() > 0 ? getStartOfTimes(notes.frames) : 0;
    return {start, isFiniteValue(end) && end > start ? end : start + 1};
}

void ScoreEditor::setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain)
{
    finder = {static_cast<const WexaScoreInterface&>(*newTable), data.with(newTrack)};
    ParameterEditor::setTrack(newTrack, newTable, retain);
}

void ScoreEditor::handleTrackChange(TrackChange change, bool retain)
{
    selection.prune(getNumElements(data));
    if (resolveColourColumn()) colouring().autoRange = {};
    updateColourRangeFromData();
    ParameterEditor::handleTrackChange(change, retain);
}

// Pitches

double ScoreEditor::toX(double quantity) const
{
    return container.isVerticalOrientation() ? getPitchAxis().toPixel(quantity) : WexaEditor::toX(quantity);
}

double ScoreEditor::toY(double quantity) const
{
    return container.isVerticalOrientation() ? WexaEditor::toY(quantity) : getPitchAxis().toPixel(quantity);
}

double ScoreEditor::fromX(double x) const
{
    return container.isVerticalOrientation() ? getPitchAxis().toPitch(x) : WexaEditor::fromX(x);
}

double ScoreEditor::fromY(double y) const
{
    return container.isVerticalOrientation() ? WexaEditor::fromY(y) : getPitchAxis().toPitch(y);
}

void ScoreEditor::updatePitchBounds()
{
    bounds.shown = bounds.user.value_or(allPitches);
    if (fitsPitches) {
        const int column = score().getColumnIndex(data, pitchColumnName);
        bounds.shown =
            fitPitchBounds(column < 0 ? noValues : score().getColumnMinMax(data, column), onStaves);
    }
    bounds.data = bounds.shown;
    refresh(Stale::dataAndRuler);
}

bool ScoreEditor::setBounds(ValueRange range)
{
    if (!ParameterEditor::setBounds(range)) return false;
    fitsPitches = bounds.areAutomatic();
    bounds.data = bounds.shown;
    return true;
}

void ScoreEditor::updateBoundsFromDataWith(bool, int mode)
{
    if (mode < 1) return;
    fitsPitches = true;
    updatePitchBounds();
}

void ScoreEditor::resetCachedLayout()
{
    fitsPitches = false;
    updatePitchBounds();
}

bool ScoreEditor::setAutoBounds(int mode)
{
    ParameterEditor::setAutoBounds(mode);
    if (!bounds.areAutomatic()) resetCachedLayout();
    return true;
}

bool ScoreEditor::setMainAutoBounds(int mode)
{
    if (!ParameterEditor::setMainAutoBounds(mode)) return false;
    if (!bounds.areAutomatic()) resetCachedLayout();
    return true;
}

bool ScoreEditor::setDisplayMode(const String& name)
{
    ParameterEditor::setDisplayMode(name);
    if (name != (onStaves ? rollName : stavesName)) return false;
    onStaves = !onStaves;
    updatePitchBounds();
    return true;
}

juce::String ScoreEditor::getDisplayModeName() const
{
    return onStaves ? stavesName : rollName;
}

void ScoreEditor::setInset(int inset)
{
    ParameterEditor::setInset(inset);
    bounds.user.reset();
    updatePitchBounds();
}

// Colours

void ScoreEditor::setColourMode(const String& name)
{
    ParameterEditor::setColourMode(name);
    colourScale = findColourScale(name).value_or(colourScale);
    paramColumnsChanged();
}

/** Looks up the column that colours the notes. True if it is another one now. */
bool ScoreEditor::resolveColourColumn()
{
    const int before = colouring().column;
    params.resolve([this](int) { return score().getColumnIndex(data, colouring().columnName.toRawUTF8()); });
    return colouring().column != before;
}

void ScoreEditor::paramColumnsChanged()
{
    resolveColourColumn();
    colouring().autoRange = {};
    updateColourRangeFromData();
    markStale(Stale::data);
}

void ScoreEditor::paramRangeChanged(int, RangeKind kind)
{
    if (kind == RangeKind::autoDisplay) {
        colouring().display.isSet = colouring().autoDisplayRange > 0;
        updateColourRangeFromData();
    }
    markStale(Stale::data);
}

void ScoreEditor::updateColourRangeFromData()
{
    Parameter& colour = colouring();
    if (colour.column < 0 || (colour.display.isSet && colour.autoDisplayRange == 0)) return;
    const ValueRange current = score().getColumnMinMax(data, colour.column);
    colour.autoRange = colour.autoRange.joined(current);

    ValueRange& range = colour.display.range;
    range = colour.autoRange.extent() == 0 ? ValueRange{-0.5, 0.5} : colour.autoRange;
    if (current == noValues) return;
    if (colour.autoDisplayRange == currentExtrema) {
        range = current;
    } else if (colour.autoDisplayRange == secondExtrema) {
        const ValueRange inner = score().getColumnExtremes(data, colour.column).inner;
        range = inner.extent() < 0 ? current : inner;
    } else if (colour.autoDisplayRange == twoDeviations) {
        const auto [mean, deviation] = score().getColumnMeanStd(data, colour.column);
        range = {mean - 2 * deviation, mean + 2 * deviation};
    }
}
