// The functions that make the tables, each in the file of its kind. Only the registry calls them.
#pragma once

#include "editors/framework/interfaces/waveInterface.h"

WexaWaveInterface itavo_makeWaveTable();
WexaWaveInterface itavo_makeBufferWaveTable();
WexaMultiwaveInterface itavo_makeMultiwaveTable();
WexaMultiwaveInterface itavo_makeBufferMultiwaveTable();
