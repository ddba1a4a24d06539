// The parameters of a view: things like colour or size, each fed by a column of the track.
//
// A view lists its parameters as constant rows, in the order in which users give their columns; the table
// keeps what has been set for each. A column is chosen by name, which the view looks up again whenever the
// track changes, or by number, and then its name is "-". A number can outlive its column: check it at every
// access.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <juce_core/juce_core.h>
#include <span>
#include <vector>

/** A range that counts only once it is set. */
struct ParameterRange
{
    bool isSet = false;
    ValueRange range;
};

/** What a parameter starts as. Its column is at first the one with the parameter's own name. */
struct ParameterRow
{
    const char* keyword;
    int rangedPlace = -1; // its turn when a range's parameter is searched; -1: it has no ranges
    double defaultValue = 0;
    ParameterRange data = {};
    ParameterRange display = {};
    int column = -1;
};

struct Parameter
{
    static inline const juce::String byNumber = "-";

    bool isBoundByNumber() const { return columnName == byNumber; }
    bool isCalled(const juce::String& name) const { return name == columnName || name == keyword; }

    juce::String keyword, columnName;
    int column = -1;
    ParameterRange data;      // values are clamped to it, and it replaces `autoRange`
    ParameterRange display;   // what the values are mapped to
    int autoDisplayRange = 0; // not 0: the display range follows the data
    ValueRange autoRange;     // of the values in the column; the view keeps it up to date
    double defaultValue = 0;  // without a column
    bool defaultSet = false;
};

class ParameterTable
{
public:
    /** Indices of rows. */
    using Order = std::span<const int>;

    /**
        The rows must outlive the table. Column numbers from `leastCode` to -2 are codes for values that are
        no column, such as the time.
    */
    explicit ParameterTable(std::span<const ParameterRow>, int leastCode = 0);

    Parameter& operator[](int row) { return parameters[size_t(row)]; }
    const Parameter& operator[](int row) const { return parameters[size_t(row)]; }
    auto begin() { return parameters.begin(); }
    auto end() { return parameters.end(); }
    auto begin() const { return parameters.begin(); }
    auto end() const { return parameters.end(); }
    int size() const { return int(parameters.size()); }
    Order rangedOrder() const { return ranged; }

    bool isValid(int column) const { return column != -1 && column >= leastCode; }
    bool hasColumn(int row) const { return isValid((*this)[row].column); }

    /** The row of the parameter with this keyword, or -1. */
    int findKeyword(const juce::String&) const;
    /**
        The first row, in the given order, that has this column; for an invalid column, the first whose column
        or keyword has this name. -1 if there is none.
    */
    int find(int column, const juce::String& name, Order) const;

    /**
        Gives a parameter its column: by name or, if the name is empty, by number. A number that is too high
        means the last column. True if anything changed.
    */
    bool bind(int row, const juce::String& columnName, int column, int numColumns);
    /** Gives each parameter that is bound by name the column that `columnOf(row)` answers. */
    template <typename ColumnOf>
    void resolve(ColumnOf columnOf)
    {
        for (int row = 0; row < size(); ++row)
            if (!(*this)[row].isBoundByNumber()) (*this)[row].column = columnOf(row);
    }

    /** Back to the rows' ranges. */
    void resetRanges();
    void resetDefaultValues();
    void resetColumns();

private:
    std::span<const ParameterRow> rows;
    int leastCode;
    std::vector<Parameter> parameters;
    std::vector<int> ranged;
};
