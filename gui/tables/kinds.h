// Functions that make the tables, each defined in the file of its kind. Only the registry calls them.
#pragma once

#include "editors/framework/interfaces/curveInterface.h"
#include "editors/framework/interfaces/imageInterface.h"
#include "editors/framework/interfaces/markersInterface.h"
#include "editors/framework/interfaces/scatterplotInterface.h"
#include "editors/framework/interfaces/scoreInterface.h"
#include "editors/framework/interfaces/tracesInterface.h"

#include "editors/framework/interfaces/matrixInterface.h"
#include "editors/framework/interfaces/waveInterface.h"

WexaWaveInterface itavo_makeWaveTable();
WexaWaveInterface itavo_makeBufferWaveTable();
WexaMultiwaveInterface itavo_makeMultiwaveTable();
WexaMultiwaveInterface itavo_makeBufferMultiwaveTable();

WexaMarkersInterface itavo_makeMarkersTable();
WexaMarkersInterface itavo_makeBufferMarkersTable();

WexaBpfInterface itavo_makeBpfTable();
WexaMultibpfInterface itavo_makeMultibpfTable();
WexaSplineInterface itavo_makeSplineTable();

WexaScoreInterface itavo_makeScoreTable();
WexaTracesInterface itavo_makeTracesTable();
WexaScatterplotInterface itavo_makeScatterplotTable();

WexaPixelsInterface itavo_makePixelsTable();
WexaPixelsInterface itavo_makeBufferPixelsTable();
WexaImageInterface itavo_makeSonogramTable();

WexaMatrixInterface itavo_makeMatrixTable();
WexaMatrixInterface itavo_makeBufferMatrixTable();
WexaMatrixInterface itavo_makeInfoTable();
WexaMatrixInterface itavo_makeBuffersInfoTable();
WexaMatrixInterface itavo_makeSummaryTable();
WexaMatrixInterface itavo_makeBuffersSummaryTable();
