// Watches that tell a view's caches which frames of a track or a buffer~ have changed.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

std::unique_ptr<ChangeWatch> itavo_watchTrack(WexaData data);
std::unique_ptr<ChangeWatch> itavo_watchBuffer(WexaData data);
