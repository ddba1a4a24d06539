// The operations on the parameters of a view, and the texts that tell their settings.
//
// A text names each range by its parameter, never by its column, which several parameters may share.

#include "editors/framework/parameters/parameterEditor.h"

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/parameters/columnWords.h"

namespace {

using juce::String;
using juce::StringArray;

// The member pointer picks the field, so keywords and column names share one loop. Word i belongs
// to row i.
StringArray listOf(const ParameterTable& params, String Parameter::*word)
{
    StringArray words;
    for (const Parameter& parameter : params) words.add(parameter.*word);
    return words;
}

}

// Tells the view nothing: callers pass a true result on through `paramColumnsChanged`, which lets
// a batch end in one notice.
bool ParameterEditor::bind(int row, const String& columnName, int column)
{
    // The guard lives until the result has been computed, so it covers `getNumColumnsFor` as well.
    const DataRead guard(*getInterface(), data);
    return params.bind(row, columnName, column, getNumColumnsFor(row));
}

void ParameterEditor::copyLook(const WexaEditor& from)
{
    WexaEditor::copyLook(from);
    // The cast is unchecked: `from` must itself be a `ParameterEditor`. Ranges and modes come
    // along with the columns, since the whole table is assigned.
    params = static_cast<const ParameterEditor&>(from).params;
}

// Names go to rows by position. Surplus names are ignored, and rows beyond the last name keep
// their binding. A name without an index is bound with 0: three names and two indices give the
// third row 0.
bool ParameterEditor::setParamColumns(const StringArray& names, const Indices& columnIndices)
{
    bool changed = false;
    for (int row = 0; row < std::min(names.size(), params.size()); ++row)
        changed |= bind(row, names[row], size_t(row) < columnIndices.size() ? columnIndices[size_t(row)] : 0);
    if (changed) paramColumnsChanged();
    return changed;
}

bool ParameterEditor::setParamColumn(const String& param, int column, const String& columnName)
{
    const int row = params.findKeyword(param);
    // False means either an unknown keyword or a binding that changed nothing.
    if (row < 0 || !bind(row, columnName, column)) return false;
    paramColumnsChanged();
    return true;
}

bool ParameterEditor::setRange(RangeKind kind, int column, const String& name, ValueRange range)
{
    const int row = findRanged(kind, column, name);
    if (row < 0) return false;
    // An upper end below the lower one is raised to it, so {5, 2} becomes {5, 5}, without extent.
    range.upper = std::max(range.lower, range.upper);
    // With {0, 1} stored but not set, a request for {0, 1} gets past the test below and sets it.
    // The same request again returns false.
    ParameterRange& stored = kind == RangeKind::data ? params[row].data : params[row].display;
    // A range that is stored but not set can still be chosen. One without extent can't: it means "no range".
    if (stored.range == range && (stored.isSet || range.extent() == 0)) return false;
    stored = {true, range};
    paramRangeChanged(row, kind);
    return true;
}

bool ParameterEditor::setParamDataRange(int index, const String& param, ValueRange range)
{
    return setRange(RangeKind::data, index, param, range);
}

bool ParameterEditor::setParamDisplayRange(int index, const String& param, ValueRange range)
{
    return setRange(RangeKind::display, index, param, range);
}

bool ParameterEditor::setParamAutoDisplayRange(int index, const String& param, int mode)
{
    const int row = findRanged(RangeKind::autoDisplay, index, param);
    // The row is tested first because -1 can't index the table. The exchange then stores the new
    // mode and compares the old one with it.
    if (row < 0 || std::exchange(params[row].autoDisplayRange, mode) == mode) return false;
    // A mode other than 0 also puts the display range in use. Going back to 0 leaves it set.
    if (mode != 0) params[row].display.isSet = true;
    paramRangeChanged(row, RangeKind::autoDisplay);
    return true;
}

void ParameterEditor::forgetParamRanges()
{
    WexaEditor::forgetParamRanges();
    params.resetRanges();
    paramColumnsChanged();
}

StringArray ParameterEditor::getParamNames() const
{
    return listOf(params, &Parameter::keyword);
}

StringArray ParameterEditor::getParamColumnNames() const
{
    return listOf(params, &Parameter::columnName);
}

Indices ParameterEditor::getParamColumnIndices() const
{
    Indices indices;
    for (const Parameter& parameter : params) indices.push_back(parameter.column);
    return indices;
}

int ParameterEditor::getParamIndex(const String& param) const
{
    const int row = params.findKeyword(param);
    return row < 0 ? -1 : params[row].column;
}

String ParameterEditor::getParamColumnName(const String& param) const
{
    const int row = params.findKeyword(param);
    return row < 0 ? String() : params[row].columnName;
}

// Answers the stored range even while it isn't set; nothing comes back only when no row matches.
// `isParamDataRangeSet` tells the two cases apart.
std::optional<ValueRange> ParameterEditor::getParamDataRange(int index, const String& param) const
{
    const int row = params.find(index, param, params.rangedOrder());
    return row < 0 ? std::nullopt : std::optional(params[row].data.range);
}

std::optional<ValueRange> ParameterEditor::getParamDisplayRange(int index, const String& param) const
{
    const int row = params.find(index, param, params.rangedOrder());
    return row < 0 ? std::nullopt : std::optional(params[row].display.range);
}

// A valid column decides alone, and both names are ignored. Otherwise the keyword picks the row,
// which counts only if it also goes by `columnName`.
int ParameterEditor::findAsked(int column, const String& columnName, const String& param) const
{
    if (params.isValid(column)) return params.find(column, {}, params.rangedOrder());
    const int row = params.findKeyword(param);
    return row >= 0 && params[row].isCalled(columnName) ? row : -1;
}

// Accepts the -1 of a failed search, as the row is tested before it is used as an index. A range
// that is set doesn't count while its parameter has no column.
bool ParameterEditor::isInUse(int row, ParameterRange Parameter::*range) const
{
    return row >= 0 && (params[row].*range).isSet && params.hasColumn(row);
}

bool ParameterEditor::isParamDataRangeSet(int index, const String& columnName, const String& param) const
{
    return isInUse(findAsked(index, columnName, param), &Parameter::data);
}

bool ParameterEditor::isParamDisplayRangeSet(int index, const String& columnName, const String& param) const
{
    return isInUse(findAsked(index, columnName, param), &Parameter::display);
}

// Unlike the two range queries above, this doesn't ask whether the parameter has a column.
bool ParameterEditor::isParamAutoDisplayRange(int index, const String& columnName, const String& param) const
{
    const int row = findAsked(index, columnName, param);
    return row >= 0 && params[row].autoDisplayRange != 0;
}

// A parameter counts as having no chosen column when its column name equals its own keyword. A
// single row that differs makes this false.
bool ParameterEditor::hasNoParamColumns() const
{
    return getParamColumnNames() == getParamNames();
}

// Goes through the rows of `rangedOrder`, whereas the count of automatic ranges below takes in the
// whole table.
int ParameterEditor::countRanges(ParameterRange Parameter::*range) const
{
    return int(std::ranges::count_if(params.rangedOrder(), [&](int row) { return isInUse(row, range); }));
}

int ParameterEditor::getNumParamDataRanges() const
{
    return countRanges(&Parameter::data);
}

int ParameterEditor::getNumParamDisplayRanges() const
{
    return countRanges(&Parameter::display);
}

int ParameterEditor::getNumParamAutoDisplayRanges() const
{
    return int(std::ranges::count_if(params, [](const Parameter& p) { return p.autoDisplayRange != 0; }));
}

// Gives one word per row, in row order. A column 2 called "my pitch" is written as 2, because its
// name would split into two words. Without a column to number, the name is written as it is.
String ParameterEditor::getParamColumnsString() const
{
    StringArray words;
    for (int row = 0; row < params.size(); ++row) {
        const Parameter& parameter = params[row];
        const bool byNumber = parameter.isBoundByNumber() || !fitsIntoText(parameter.columnName);
        words.add(byNumber && params.hasColumn(row) ? String(parameter.column) : parameter.columnName);
    }
    return words.joinIntoString(" ");
}

// Each range in use adds its keyword, lower end and upper end. Rows that are skipped leave no gap,
// so a reader has to go by the keywords, not by position.
String ParameterEditor::rangesText(ParameterRange Parameter::*which) const
{
    StringArray entries;
    for (int row = 0; row < params.size(); ++row) {
        if (!isInUse(row, which)) continue;
        const ValueRange range = (params[row].*which).range;
        entries.add(params[row].keyword + " " + shortestText(range.lower) + " " + shortestText(range.upper));
    }
    return entries.joinIntoString(" ");
}

String ParameterEditor::getParamDataRangesString() const
{
    return rangesText(&Parameter::data);
}

String ParameterEditor::getParamDisplayRangesString() const
{
    return rangesText(&Parameter::display);
}

// Pairs of keyword and mode: "size" with mode 1 adds "size 1". If all modes are 0, the text is
// empty.
String ParameterEditor::getParamAutoDisplayRangesString() const
{
    StringArray entries;
    for (const Parameter& parameter : params)
        if (parameter.autoDisplayRange != 0)
            entries.add(parameter.keyword + " " + String(parameter.autoDisplayRange));
    return entries.joinIntoString(" ");
}
