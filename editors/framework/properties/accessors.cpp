// The getters and setters of properties whose values have a grammar of their own.

#include "editors/framework/properties/accessors.h"

#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"

#include <map>

namespace {

using juce::String;
using juce::StringArray;

const String byIndex = "-";         // in place of the name of a column that was chosen by its index
const String ofColumns = "columns"; // in saved bounds, before those of the columns

bool isAll(EditorAtoms values)
{
    return !values.empty() && values[0].text == "all";
}

Indices validIndicesOf(EditorAtoms values)
{
    Indices indices = integersOf(values);
    std::erase_if(indices, [](int index) { return index < 0; });
    return indices;
}

/** Calls `use` with each complete group, and says whether any call changed something. */
template <typename Use>
bool forGroups(EditorAtoms values, size_t size, Use use)
{
    bool changed = false;
    for (; values.size() >= size; values = values.subspan(size)) changed |= use(values.first(size));
    return changed;
}

/** Parameters and columns are given by index, or with -1 by name. */
int indexIn(const EditorAtom& atom)
{
    return atom.isNumber() ? integerOf(atom) : -1;
}

bool setRanges(WexaEditor& view, EditorAtoms values, bool (WexaEditor::*set)(int, const String&, ValueRange))
{
    return forGroups(values, 3, [&](EditorAtoms triple) {
        return triple[1].isNumber() && triple[2].isNumber() &&
               (view.*set)(indexIn(triple[0]), triple[0].text, {triple[1].number(), triple[2].number()});
    });
}

/** A parameter for which something holds: how a view is asked about it, and how it is named outside. */
struct Parameter
{
    int index;
    String columnName;
    String label;
};

using ParameterTest = bool (WexaEditor::*)(int, const String&, const String&) const;

/** Whether another parameter has the same column, so that only a parameter's own name tells them apart. */
bool sharesColumn(const StringArray& columns, const Indices& indices, int i)
{
    if (columns[i] != byIndex) return std::ranges::count(columns, columns[i]) > 1;
    return size_t(i) < indices.size() && indices[size_t(i)] >= 0 &&
           std::ranges::count(indices, indices[size_t(i)]) > 1;
}

std::vector<Parameter> parametersWhere(const WexaEditor& view, ParameterTest holds, int most)
{
    const StringArray names = view.getParamNames(), columns = view.getParamColumnNames();
    const Indices indices = view.getParamColumnIndices();
    std::vector<Parameter> found;
    for (int i = 0; i < columns.size() && int(found.size()) < most; i++) {
        const int index = size_t(i) < indices.size() ? indices[size_t(i)] : 0;
        if (names[i].isNotEmpty() && sharesColumn(columns, indices, i)) {
            if ((view.*holds)(-1, names[i], names[i])) found.push_back({-1, names[i], names[i]});
        } else if (columns[i] != byIndex) {
            if ((view.*holds)(-1, columns[i], names[i])) found.push_back({-1, columns[i], columns[i]});
        } else if (index >= 0 && (view.*holds)(index, {}, {})) {
            found.push_back({index, {}, names[i]});
        }
    }
    return found;
}

Values rangesOf(const WexaEditor& view, const std::vector<Parameter>& parameters,
                std::optional<ValueRange> (WexaEditor::*get)(int, const String&) const)
{
    Values triples;
    for (const Parameter& parameter : parameters)
        if (const auto range = (view.*get)(parameter.index, parameter.columnName))
            triples.insert(triples.end(), {parameter.label, range->lower, range->upper});
    return triples;
}

}

namespace accessors {

void setColourPattern(WexaEditor& view, const StringArray& names)
{
    std::vector<juce::Colour> colours;
    for (const String& name : names)
        colours.push_back(juce::Colours::findColourForName(name, view.getForegroundColour()));
    view.setColourPattern(colours, names);
}

void setGradientNames(WexaEditor& view, EditorAtoms values)
{
    const auto nameAt = [&](size_t i, const char* usual) {
        return i < values.size() && values[i].isText() ? values[i].text : String(usual);
    };
    view.setColourGradient(nameAt(0, "black"), nameAt(1, "white"));
}

void setGradientColours(WexaEditor& view, EditorAtoms values)
{
    const size_t numbers = numbersOf(values).size();
    const size_t firstSize = std::min<size_t>(values[0].isText() ? 1 : numbers % 3 ? 4 : 3, values.size());
    const auto start = colourOf(values.first(firstSize), juce::Colours::black);
    const auto end = colourOf(values.subspan(firstSize), juce::Colours::black);
    if (start && end) view.setColourGradientColours(*start, *end);
}

void setProgressMode(WexaEditor& view, const String& mode)
{
    view.overlays.progressMode = ProgressMode::bar;
    if (mode == "rect" || mode == "rectangle") view.overlays.progressMode = ProgressMode::rectangle;
    if (mode == "foreground" || mode == "fgcolor") view.overlays.progressMode = ProgressMode::foreground;
}

void setHighlightMode(WexaEditor& view, const String& mode)
{
    view.overlays.highlightMode = mode == "index" ? HighlightMode::index : HighlightMode::indexAndBuffer;
}

void setDepth(WexaEditor& view, const std::vector<double>& pairs)
{
    const bool isNone = pairs == std::vector<double>{0, 0}; // written by a view whose depth was never set
    if (!isNone) view.setColourMap(pairs);
}

Values getBounds(const WexaEditor& view)
{
    return view.usesColumnBounds() ? toValues(view.getColumnBounds()) : toValues(view.getValueBounds());
}

Values getChosenBounds(const WexaEditor& view)
{
    return view.bounds.areAutomatic() ? toValues(view.getValueBounds()) : getBounds(view);
}

Values getSavedBounds(const WexaEditor& view)
{
    if (view.boundsFollowData()) return {};
    const Values pairs = toValues(view.getOwnColumnBounds());
    if (!pairs.empty() && view.usesColumnBounds()) return pairs;
    Values bounds = toValues(view.getValueBounds());
    if (!pairs.empty()) bounds.emplace_back(ofColumns);
    bounds.insert(bounds.end(), pairs.begin(), pairs.end());
    return bounds;
}

bool setBounds(WexaEditor& view, EditorAtoms values)
{
    const auto word = std::ranges::find(values, ofColumns, &EditorAtom::text);
    const std::vector<double> pairs = numbersOf(values.first(size_t(word - values.begin())));
    if (pairs.size() != 2) return view.setBoundsList(pairs);
    const auto [lower, upper] = std::minmax(pairs[0], pairs[1]);
    const bool changed = view.setBounds(ValueRange{lower, upper > lower ? upper : lower + 1});
    if (word == values.end()) return changed;
    view.setOwnColumnBounds(numbersOf({word, values.end()}));
    return true;
}

void setMinimum(WexaEditor& view, EditorAtoms values)
{
    const double minimum = values[0].number();
    if (beginsWithNumbers(values, 2))
        setBounds(view, toValues(ValueRange{minimum, minimum + values[1].number()}));
    else
        view.setBoundsMin(minimum);
}

void setVisible(WexaEditor& view, bool visible)
{
    const ViewIndex index = view.container.getEditorIndex(&view);
    if (index.value < 0)
        view.setVisibleFlag(visible);
    else if (visible != view.placement.visible)
        view.container.setEditorVisible(index, visible);
}

bool setDomainAlign(WexaEditor& view, const String& name)
{
    const String group = name == "-" ? String() : name;
    return std::exchange(view.domain.align, group) != group;
}

Values getLinkedTrack(const WexaEditor& view)
{
    const String name = view.getLinkedTrackId();
    return name.isEmpty() ? toValues(view.getLinkedTrackNumber()) : toValues(name);
}

void setLinkedTrack(WexaEditor& view, EditorAtoms values)
{
    if (values[0].isInt()) view.setLinkedTrackNumber(values[0].integer);
    if (values[0].text != view.getLinkedTrackId()) view.setLinkedTrackId(values[0].text); // a name would win
}

void setInspector(WexaEditor& view, EditorAtoms values)
{
    const bool hasShare = beginsWithNumbers(values, 2);
    view.setInspectorState(integerOf(values[0]) != 0, hasShare ? values[1].number() : 0.5);
}

Values getVisibleBuffers(const WexaEditor& view)
{
    if (!view.buffers.allBuffersShown) return toValues(view.getVisibleBufferIndices());
    return view.getAllBuffersVisible() ? toValues("all") : Values();
}

bool showsEveryBuffer(const WexaEditor& view)
{
    const Indices& chosen = view.buffers.visibleIndices;
    return view.buffers.allBuffersShown ||
           (!chosen.empty() && std::ranges::min(chosen) >= view.getNumBuffers());
}

void setVisibleBuffers(WexaEditor& view, EditorAtoms values)
{
    view.setVisibleBufferIndices(isAll(values), validIndicesOf(values));
    view.buffers.hiddenByHand = false;
}

void setInactiveBuffers(WexaEditor& view, EditorAtoms values)
{
    view.setInactiveBufferIndices(isAll(values), validIndicesOf(values));
}

void setVisibleIndices(WexaEditor& view, EditorAtoms values)
{
    view.setVisibleIndices(isAll(values), validIndicesOf(values));
}

Values getVisibleColumns(const WexaEditor& view)
{
    std::map<int, String> names; // of those columns that were chosen by name
    for (const String& name : view.getVisibleColumnNames())
        names.emplace(view.getColumnIndexByName(name), name);
    Values columns;
    for (const int index : view.getVisibleIndicesArray())
        columns.push_back(columnOf(names.contains(index) ? names[index] : String(), index));
    return columns;
}

void setVisibleColumns(WexaEditor& view, EditorAtoms values)
{
    Values indices(values.begin(), values.end());
    if (!isAll(values))
        for (EditorAtom& atom : indices)
            if (atom.isText()) atom = view.getColumnIndexByName(atom.text);
    const StringArray names = isAll(values) ? StringArray() : wordsOf(values);
    view.setVisibleColumns(names);
    setVisibleIndices(view, indices);
    if (!names.isEmpty()) view.columns.chosen.assign(values.begin(), values.end());
}

bool setColumnSize(WexaEditor& view, EditorAtoms values)
{
    if (values[0].isNumber())
        view.setColumnSize(integerOf(values[0]));
    else if (values[0].text == "reset")
        view.resetColumnSizes();
    else
        return false;
    return true;
}

Values getColumnSizes(const WexaEditor& view)
{
    Values values = toValues(view.getColumnSizeNames());
    Indices sizes = view.getColumnSizes();
    sizes.resize(values.size());
    for (size_t i = 0; i < values.size(); i++)
        if (values[i].text == byIndex && sizes[i] != -1) values[i] = sizes[i];
    return values;
}

void setColumnSizes(WexaEditor& view, EditorAtoms values)
{
    StringArray names;
    Indices sizes;
    for (; values.size() >= 2; values = values.subspan(2)) {
        if (!values[0].isText() || !values[1].isNumber()) continue;
        names.add(values[0].text);
        sizes.push_back(integerOf(values[1]));
    }
    view.setColumnSizes(names, sizes);
}

EditorAtom columnOf(const String& name, int index)
{
    const bool hasName = name.isNotEmpty() && name != byIndex;
    return hasName || index == -1 ? EditorAtom(name) : EditorAtom(index);
}

Values getParamColumns(const WexaEditor& view)
{
    const StringArray names = view.getParamColumnNames();
    Indices indices = view.getParamColumnIndices();
    indices.resize(size_t(names.size()));
    Values columns;
    for (const int index : indices) columns.push_back(columnOf(names[int(columns.size())], index));
    return columns;
}

bool setParamColumns(WexaEditor& view, EditorAtoms values)
{
    StringArray names;
    Indices indices;
    for (const EditorAtom& atom : values) {
        if (!atom.isNumber() && !atom.isText()) continue;
        names.add(atom.isText() ? atom.text : byIndex);
        indices.push_back(indexIn(atom));
    }
    return view.setParamColumns(names, indices);
}

bool setParamColumnPairs(WexaEditor& view, EditorAtoms values)
{
    return forGroups(values, 2, [&](EditorAtoms pair) {
        return pair[0].isText() && view.setParamColumn(pair[0].text, indexIn(pair[1]), pair[1].text);
    });
}

bool setParamDefaults(WexaEditor& view, EditorAtoms values)
{
    return forGroups(values, 2, [&](EditorAtoms pair) {
        const double number = pair[1].isNumber() ? pair[1].number() : NAN; // views know some words
        return pair[0].isText() && view.setParamDefault(pair[0].text, number, pair[1].text);
    });
}

Values getParamDataRanges(const WexaEditor& view)
{
    return rangesOf(view,
                    parametersWhere(view, &WexaEditor::isParamDataRangeSet, view.getNumParamDataRanges()),
                    &WexaEditor::getParamDataRange);
}

bool setParamDataRanges(WexaEditor& view, EditorAtoms values)
{
    return setRanges(view, values, &WexaEditor::setParamDataRange);
}

Values getParamDisplayRanges(const WexaEditor& view)
{
    return rangesOf(
        view, parametersWhere(view, &WexaEditor::isParamDisplayRangeSet, view.getNumParamDisplayRanges()),
        &WexaEditor::getParamDisplayRange);
}

bool setParamDisplayRanges(WexaEditor& view, EditorAtoms values)
{
    return setRanges(view, values, &WexaEditor::setParamDisplayRange);
}

Values getParamAutoDisplayRanges(const WexaEditor& view)
{
    Values labels;
    for (const Parameter& parameter :
         parametersWhere(view, &WexaEditor::isParamAutoDisplayRange, view.getNumParamAutoDisplayRanges()))
        labels.emplace_back(parameter.label);
    return labels;
}

bool setParamAutoDisplayRanges(WexaEditor& view, EditorAtoms values)
{
    return forGroups(values, 2, [&](EditorAtoms pair) {
        return pair[1].isNumber() &&
               view.setParamAutoDisplayRange(indexIn(pair[0]), pair[0].text, integerOf(pair[1]));
    });
}

void setHighlight(WexaEditor& view, EditorAtoms values)
{
    int buffer = view.listener.getCurrentBufferIndex();
    Indices elements;
    for (size_t i = 0; i < values.size(); i++) {
        if (!values[i].isNumber()) continue;
        if (i > 0 && values[i - 1].text == "@bufferindex")
            buffer = std::max(integerOf(values[i]), 0) - 1;
        else
            elements.push_back(integerOf(values[i]));
    }
    view.setHighlightedIndices(elements, buffer);
}

WexaEditor& getSelectingView(WexaEditor& view)
{
    const std::vector<WexaEditor*> panes = view.getShownSubEditors();
    const auto buffer = size_t(view.listener.getCurrentBufferIndex());
    WexaEditor& shown = buffer < panes.size() ? *panes[buffer] : view;
    return shown.isMultiColumn() ? shown.innermost() : shown;
}

void setSelection(WexaEditor& addressed, EditorAtoms values)
{
    WexaEditor& view = getSelectingView(addressed);
    view.followSelection(); // the new indices are those of the frames as they are now
    const String dimension = values.empty() ? String() : values[0].text;
    if (beginsWithWord(values)) values = values.subspan(1);
    if (!beginsWithNumbers(values)) values = {};
    view.selectForPatch([&] {
        if (dimension.isEmpty())
            view.setSelectedIndices(integersOf(values), false);
        else if (dimension != "bounds")
            view.setSelectedElements(integersOf(values), false, dimension);
        else if (const std::vector<double> times = numbersOf(values); !times.empty())
            view.setSelection({times[0], times[times.size() > 1]});
    });
    view.followSelection();
}

}
