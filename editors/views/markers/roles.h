// The parameters of the markers view, or roles: which column of a track holds which field of its markers, and
// how the colour field becomes a hue.
//
// Each looks for a column of its own name until it is given another. "active" stands in a table apart,
// because lists of columns end before it.
#pragma once

#include "editors/framework/interfaces/markersInterface.h"
#include "editors/framework/parameters/parameterTable.h"

enum MarkerRole : int
{
    durationRole,
    offsetRole,
    cueRole,
    cue2Role,
    labelRole,
    colourRole
};

ParameterTable makeListedRoles();
ParameterTable makeActiveRole();

/** Looks the names up in the track, and answers all columns. */
MarkerColumns resolveRoles(ParameterTable& listed, ParameterTable& active, const WexaMarkersInterface&,
                           WexaData);

/** From violet for the least value to red for the greatest. */
float colourValueToHue(const Parameter& colour, double value);
