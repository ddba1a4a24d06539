// The class `itavo`, for the library's entry point.
#pragma once

void itavo_initClass();
