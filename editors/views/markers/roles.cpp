// The table of the roles. Only the colour has ranges.

#include "editors/views/markers/roles.h"

#include "editors/framework/drawing/colours.h"

namespace {

constexpr ParameterRow listedRows[] = {{"duration"}, {"offset"}, {"cue"}, {"cue2"}, {"label"}, {"color", 0}};
constexpr ParameterRow activeRow[] = {{"active"}};

}

ParameterTable makeListedRoles()
{
    return ParameterTable(listedRows, markerColumnBuffer);
}

ParameterTable makeActiveRole()
{
    return ParameterTable(activeRow);
}

MarkerColumns resolveRoles(ParameterTable& listed, ParameterTable& active, const WexaMarkersInterface& table,
                           WexaData data)
{
    const auto name = [&](MarkerRole role) { return listed[role].columnName.toRawUTF8(); };
    MarkerColumns columns =
        table.getColumnIndices(data, {name(durationRole), name(offsetRole), name(cueRole), name(cue2Role),
                                      name(labelRole), name(colourRole), active[0].columnName.toRawUTF8()});
    const auto settle = [](Parameter& parameter, int& found) {
        found = parameter.column = parameter.isBoundByNumber() ? parameter.column : found;
    };
    int* const byRole[] = {&columns.duration, &columns.offset, &columns.cue,
                           &columns.cue2,     &columns.label,  &columns.color};
    for (int role = 0; role < listed.size(); ++role) settle(listed[role], *byRole[role]);
    settle(active[0], columns.active);
    return columns;
}

float colourValueToHue(const Parameter& colour, double value)
{
    constexpr double violet = 0.78f;
    ValueRange range = colour.data.isSet ? colour.data.range : colour.autoRange;
    if (colour.data.isSet) value = range.clamp(value);
    if (range.extent() == 0) range = {range.lower - 0.5, range.upper + 0.5};
    if (colour.display.isSet) value = remap(value, range, colour.display.range);
    const double hue = violet * (range.upper - value) / oneIfZero(range.extent());
    return isFiniteValue(hue) ? float(hue) : 0;
}
