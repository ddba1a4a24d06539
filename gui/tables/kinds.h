// The functions that make the tables, each in the file of its kind. Only the registry calls them.
#pragma once

#include "editors/framework/interfaces/imageInterface.h"
#include "editors/framework/interfaces/waveInterface.h"

WexaWaveInterface itavo_makeWaveTable();
WexaWaveInterface itavo_makeBufferWaveTable();
WexaMultiwaveInterface itavo_makeMultiwaveTable();
WexaMultiwaveInterface itavo_makeBufferMultiwaveTable();

WexaPixelsInterface itavo_makePixelsTable();
WexaPixelsInterface itavo_makeBufferPixelsTable();
WexaSonogramInterface itavo_makeSonogramTable();
