// The settings of an `itavo` box as a whole: what its attributes hold, with the values of a new box.
//
// They are read and written on the main thread. The editor container has most of them a second time: it gets
// them from here, and tells the box when the mouse changes one. So what is saved is what is seen.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <max/atoms.h>

#include <array>
#include <map>
#include <vector>

/** Red, green, blue and alpha, each from 0 to 1. */
using Rgba = std::array<double, 4>;

struct ITavoSettings
{
    static constexpr Rgba white{1, 1, 1, 1}, black{0, 0, 0, 1}, red{1, 0, 0, 1};

    int32_t orientation = 0; // 1: vertical
    int32_t layout = 0;
    Rgba background = white;
    float opacity = 0;
    int32_t opacityProgressive = 0;
    int32_t usePlaceholders = 1;
    int32_t foremost = 0;  // a view index
    int32_t viewTrack = 0; // the view that the "view_" attributes address
    ValueRange domain{0, 1};
    int32_t mainTrackNumber = -1;
    t_symbol* mainTrackName = nullptr;
    int32_t alignViewBounds = 0;
    int32_t autoBounds = 0;

    t_symbol* tool = gensym("edit"); // in a frozen box, which is locked, the tool that it will return to
    int32_t mouseWheelScroll = 0;
    int32_t continuousEditing = 0;

    int32_t freeze = 0;
    float refreshRate = 120;       // ms; 0: never
    float chosenRefreshRate = 120; // by the user, while "autorefreshrate" has another one in use
    int32_t autoRefreshRate = 0;
    int32_t windResize = 0;

    int32_t outputValues = 0;
    int32_t outputMouse = 0;
    int32_t outputKeys = 0;
    int32_t outputSelection = 0;
    int32_t outputTimeSelection = 0;
    int32_t outputViewName = 0;

    int32_t toolbarVisible = 1; // 2: retractable
    int32_t toolbarPosition = 1;
    int32_t toolbarSize = 30;
    Rgba toolbarBackground = white;
    int32_t toolbarTransposition = 0;

    int32_t tabsVisible = 1;
    int32_t tabsPosition = 0;
    int32_t tabsSize = 20;
    Rgba tabsBackground = white;
    Rgba tabsForeground = black;

    int32_t bufferChooserVisible = 1;
    int32_t bufferChooserPosition = 1;
    int32_t bufferChooserSize = 15;
    t_symbol* bufferChooserShape = gensym("buttons");
    Rgba bufferChooserForeground = black;
    Rgba bufferChooserBackground = white;

    int32_t scrollbarVisible = 1;
    int32_t scrollbarSize = 10;
    Rgba scrollbarColour = white;

    int32_t domainRulerVisible = 1;
    int32_t domainRulerPosition = 0;
    int32_t domainRulerSize = 15;
    int32_t domainRulerGrid = 0;
    Rgba domainRulerBackground = white;
    Rgba domainRulerForeground = black;
    int32_t domainRulerUnit = 3; // automatic

    int32_t rangeRulerVisible = 1;
    int32_t rangeRulerSize = 30;
    int32_t rangeRulerGrid = 0;

    ValueRange region;
    Rgba regionColour{0.8, 0.7, 0.7, 1};
    int32_t regionVisible = 1;

    double cursorPosition = -1;
    double cursorValue = 0;
    t_symbol* cursorShape = gensym("bar");
    int32_t cursorVisible = 1;
    int32_t cursorSize = 3;
    float cursorCircleWidth = 3;
    float cursorCircleHeight = 3;
    int32_t cursorCircleFilled = 1;
    Rgba cursorCircleEdgeColour = red;
    Rgba cursorCircleFillColour = red;
    int32_t cursorSizeUnit = 0; // 1: values of the data
    Rgba cursorColour = red;
    int32_t cursorFollowMouse = 0;
    int32_t cursorNoRingOffset = 0;
    int32_t cursorNearest = 0;
    Rgba cursorNearestColour = red;

    int32_t splitVisible = 1;
    int32_t splitSize = 2;
    Rgba splitColour = black;

    std::vector<t_symbol*> viewOrder;  // names of views
    std::vector<t_symbol*> viewConfig; // for each track slot, the text for its next view
    /** The texts that views have taken from `viewConfig`, by the names of the views, until the box is
        painted. Many patches clear their container when they open and add the same tracks again, whose views
        get these texts. */
    std::map<t_symbol*, t_symbol*> takenViewConfig;
    t_symbol* audioViewConfig = nullptr;
};
