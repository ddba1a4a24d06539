// The settings of an `itavo` box as a whole: what its attributes hold, with the values of a new box.
//
// They are read and written on the main thread. The editor container has most of them a second time, and
// tells the box when the mouse changes one.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <max/atoms.h>

#include <vector>

struct ITavoSettings
{
    int32_t orientation = 0; // 1: vertical
    int32_t foremost = 0;    // a view index
    int32_t viewTrack = 0;   // the view that the "view_" attributes address
    t_symbol* tool = gensym("edit");
    ValueRange domain{0, 1};
    ValueRange region;
    int32_t alignViewBounds = 0;
    int32_t autoBounds = 0;

    int32_t freeze = 0;
    float refreshRate = 120; // ms; 0: never
    int32_t autoRefreshRate = 0;
    int32_t windResize = 0;

    int32_t outputValues = 0;
    int32_t outputMouse = 0;
    int32_t outputKeys = 0;
    int32_t outputSelection = 0;
    int32_t outputTimeSelection = 0;
    int32_t outputViewName = 0;

    double cursorPosition = -1;
    double cursorValue = 0;
    int32_t cursorVisible = 1;
    t_symbol* cursorShape = gensym("bar");
    int32_t cursorNoRingOffset = 0;

    int32_t bufferChooserVisible = 1;
    int32_t bufferChooserPosition = 1;

    std::vector<t_symbol*> viewOrder;  // names of views
    std::vector<t_symbol*> viewConfig; // a configuration text for each track slot
    t_symbol* audioViewConfig = nullptr;
};
