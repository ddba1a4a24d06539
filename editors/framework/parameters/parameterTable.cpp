// Finding the parameters of a view, and binding them to columns.

#include "editors/framework/parameters/parameterTable.h"

ParameterTable::ParameterTable(std::span<const ParameterRow> rows, int leastCode)
    : rows(rows), leastCode(leastCode), parameters(rows.size())
{
    for (int row = 0; row < size(); ++row) {
        (*this)[row].keyword = rows[size_t(row)].keyword;
        if (rows[size_t(row)].rangedPlace >= 0) ranged.push_back(row);
    }
    std::ranges::sort(ranged, {}, [&](int row) { return rows[size_t(row)].rangedPlace; });
    resetColumns();
    resetRanges();
    resetDefaultValues();
}

int ParameterTable::findKeyword(const juce::String& keyword) const
{
    const auto found = std::ranges::find(parameters, keyword, &Parameter::keyword);
    return found == end() ? -1 : int(found - begin());
}

int ParameterTable::find(int column, const juce::String& name, Order order) const
{
    for (const int row : order)
        if (isValid(column) ? (*this)[row].column == column : (*this)[row].isCalled(name)) return row;
    return -1;
}

bool ParameterTable::bind(int row, const juce::String& columnName, int column, int numColumns)
{
    Parameter& parameter = (*this)[row];
    if (columnName.isEmpty() && column == parameter.column) return false;
    const bool hasName = columnName.isNotEmpty() && columnName != Parameter::byNumber;
    const juce::String name = hasName ? columnName : Parameter::byNumber;
    const int number = hasName ? parameter.column : std::min(column, numColumns - 1);
    if (name == parameter.columnName && number == parameter.column) return false;
    parameter.columnName = name;
    parameter.column = number;
    return true;
}

void ParameterTable::resetRanges()
{
    for (size_t row = 0; row < rows.size(); ++row) {
        Parameter& parameter = parameters[row];
        parameter.data = rows[row].data;
        parameter.display = rows[row].display;
        parameter.autoDisplayRange = 0;
    }
}

void ParameterTable::resetDefaultValues()
{
    for (size_t row = 0; row < rows.size(); ++row) {
        parameters[row].defaultValue = rows[row].defaultValue;
        parameters[row].defaultSet = false;
    }
}

void ParameterTable::resetColumns()
{
    for (size_t row = 0; row < rows.size(); ++row) {
        parameters[row].columnName = rows[row].keyword;
        parameters[row].column = rows[row].column;
    }
}
