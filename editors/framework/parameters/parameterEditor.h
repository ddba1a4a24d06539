// The base class of views with parameters. It implements every operation on parameters with a
// `ParameterTable`.
//
// The derived view says how many columns there are, and is called when something was set. Where it has a rule
// of its own, it overrides the operation.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/parameters/parameterTable.h"

class ParameterEditor : public WexaEditor
{
public:
    ParameterEditor(const ViewBinding& binding, ParameterTable table)
        : WexaEditor(binding), params(std::move(table))
    {}

    void copyLook(const WexaEditor&) override;

    /** Parameters beyond the end of the list stay as they are. */
    bool setParamColumns(const StringArray& names, const Indices& columnIndices) override;
    bool setParamColumn(const String& param, int column, const String& columnName) override;
    /** For both kinds of range, an upper end below the lower one is raised to it. */
    bool setParamDataRange(int index, const String& param, ValueRange) override;
    bool setParamDisplayRange(int index, const String& param, ValueRange) override;
    /** Switching it on also makes the display range count as set. */
    bool setParamAutoDisplayRange(int index, const String& param, int mode) override;

    void forgetParamRanges() override;

    bool hasParameterColumns() const override { return true; }
    StringArray getParamNames() const override;
    int getParamIndex(const String& param) const override;
    Indices getParamColumnIndices() const override;
    StringArray getParamColumnNames() const override;
    String getParamColumnName(const String& param) const override;
    std::optional<ValueRange> getParamDataRange(int index, const String& param) const override;
    std::optional<ValueRange> getParamDisplayRange(int index, const String& param) const override;
    bool isParamDataRangeSet(int index, const String& columnName, const String& param) const override;
    bool isParamDisplayRangeSet(int index, const String& columnName, const String& param) const override;
    bool isParamAutoDisplayRange(int index, const String& columnName, const String& param) const override;
    bool hasNoParamColumns() const override;
    int getNumParamDataRanges() const override;
    int getNumParamDisplayRanges() const override;
    int getNumParamAutoDisplayRanges() const override;
    String getParamColumnsString() const override;
    String getParamDataRangesString() const override;
    String getParamDisplayRangesString() const override;
    String getParamAutoDisplayRangesString() const override;

protected:
    enum class RangeKind
    {
        data,
        display,
        autoDisplay
    };

    /** How many columns a parameter can choose from. The data are locked. */
    virtual int getNumColumnsFor(int row) const = 0;
    /** Called when a parameter has got another column: call `params.resolve`, and read the data again. */
    virtual void paramColumnsChanged() = 0;
    /** Called when a range was set. For `autoDisplay`, the view fills in the display range itself. */
    virtual void paramRangeChanged(int row, RangeKind) = 0;
    /** The row that a setter of ranges means, or -1. */
    virtual int findRanged(RangeKind, int column, const String& name) const
    {
        return params.find(column, name, params.rangedOrder());
    }

    ParameterTable params;

private:
    bool bind(int row, const String& columnName, int column);
    bool setRange(RangeKind, int column, const String& name, ValueRange);
    int findAsked(int column, const String& columnName, const String& param) const;
    bool isInUse(int row, ParameterRange Parameter::*) const;
    int countRanges(ParameterRange Parameter::*) const;
    String rangesText(ParameterRange Parameter::*) const;
};
