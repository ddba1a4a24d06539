// Where the parameters of a scatter plot have rules of their own: aliases, default values, and sizes.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/properties/text.h"
#include "editors/views/scatter/scatterplotEditor.h"

using namespace scatter;

namespace {

void moveBefore(std::vector<int>& order, Param moved, Param before)
{
    std::erase(order, moved);
    order.insert(std::ranges::find(order, before), moved);
}

std::vector<int> rangedOrderOf(const ParameterTable& params)
{
    return {params.rangedOrder().begin(), params.rangedOrder().end()};
}

bool isColour(int param)
{
    return param == edgeColour || param == fillColour || param == labelColour || param == connectionColour;
}

/** The hue of a colour's name, or the number of a font style. NaN for any other word, and for colours without a
    hue, such as black. */
double valueOfWord(int param, const juce::String& word)
{
    if (isColour(param)) {
        const juce::Colour colour = juce::Colours::findColourForName(word, {});
        return colour.getSaturation() > 0 ? colour.getHue() : NAN;
    }
    const int style = juce::StringArray{"plain", "bold", "italic", "underlined"}.indexOf(word);
    return param == labelFontStyle && style >= 0 ? style : NAN;
}

bool isSize(int param)
{
    return width <= param && param <= fixedHeight;
}

}

int ScatterplotEditor::getNumColumnsFor(int row) const
{
    if (!isOfConnections(row)) return points().getNumColumns(data);
    // A saved text names the columns of connections before it links their track.
    void* linked = points().getConnectionTrack(data, linkedSlot());
    return linked ? points().getNumColumns(data.with(linked)) : std::numeric_limits<int>::max();
}

void ScatterplotEditor::paramColumnsChanged()
{
    handleTrackChange(TrackChange::paramColumns, true);
}

bool ScatterplotEditor::setParamColumns(const StringArray& names, const Indices& columnIndices)
{
    if (!names.isEmpty()) return ParameterEditor::setParamColumns(names, columnIndices);
    StringArray none;
    for (int row = 0; row < params.size(); ++row) none.add(Parameter::byNumber);
    return ParameterEditor::setParamColumns(none, Indices(size_t(params.size()), scatterColumnNone));
}

bool ScatterplotEditor::setParamColumn(const String& param, int column, const String& columnName)
{
    bool changed = false;
    for (const String& keyword : expandAlias(param))
        changed |= ParameterEditor::setParamColumn(keyword, column, columnName);
    return changed;
}

int ScatterplotEditor::findRanged(RangeKind kind, int column, const String& name) const
{
    std::vector<int> order = rangedOrderOf(params);
    if (kind == RangeKind::autoDisplay)
        std::erase_if(order, [](int row) { return row == width || row == height; });
    if (kind == RangeKind::data) {
        moveBefore(order, labelFontStyle, labelFontSize);
        if (!params.isValid(column)) moveBefore(order, labelPosition, connectionStyle);
    }
    return params.find(column, name, order);
}

void ScatterplotEditor::paramRangeChanged(int row, RangeKind kind)
{
    if (kind == RangeKind::display && isSize(row))
        params[row].display.range = asSizes(params[row].display.range);
    handleTrackChange(TrackChange::paramColumns, true);
    // The outermost points need other room now. Bounds that the user gave stay.
    const bool isFixedSize = (row == fixedWidth && domainDimension.isFixed(params)) ||
                             (row == fixedHeight && valueDimension.isFixed(params));
    if (isFixedSize && kind != RangeKind::data && !bounds.user) updateBoundsFromDataWith(true, 1);
}

bool ScatterplotEditor::setParamDefault(const String& param, double value, const String& word)
{
    WexaEditor::setParamDefault(param, value, word);
    const int row = params.find(scatterColumnNone, param, params.rangedOrder());
    if (word.isNotEmpty()) value = valueOfWord(row, word);
    if (row < 0 || !std::isfinite(value) || params[row].defaultValue == value) return false;
    params[row].defaultValue = value;
    params[row].defaultSet = true;
    refresh(Stale::data);
    return true;
}

void ScatterplotEditor::setDefaultAttributes()
{
    WexaEditor::setDefaultAttributes();
    params.resetRanges();
    params.resetDefaultValues();
}

juce::StringArray ScatterplotEditor::getOwnAttributes() const
{
    std::vector<int> order = rangedOrderOf(params);
    moveBefore(order, type, edgeColour);
    String defaults;
    for (const int row : order)
        if (params[row].defaultSet)
            defaults << " " << params[row].keyword << " " << shortestText(params[row].defaultValue);

    StringArray items;
    if (defaults.isNotEmpty()) items.add("paramdefault" + defaults);
    return items;
}
