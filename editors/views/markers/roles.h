// The parameters of the markers view, or roles: which column of a track holds which field of its markers, and
// how the colour field becomes a hue.
//
// A parameter is fed by the column of its own name until it is given another one. "active" has a table of its
// own, because the lists in which users give columns end before it.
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

/** The hue of a marker, from violet for the least value to red for the greatest. */
float colourValueToHue(const Parameter& colour, double value);
