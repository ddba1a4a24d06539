// The getters, setters and consequences of those properties of the box that are more than a field. The table
// names them; the values of setters have passed its checks.
#pragma once

#include "gui/properties/boxProperty.h"

namespace boxAccessors {

using Set = void(ITavo*, EditorAtoms);
using Get = Values(ITavo*);
using Apply = void(ITavo*);

// The look

Set setOrientation;
/** The number of a layout, and perhaps the sizes of the views. */
Set setLayout;
Get answerLayout;
Apply clampOpacity;
/** The views and the widgets take it too. */
Apply spreadBackground;
Apply applySplitVisible;
Get answerSplitVisible;
Apply applyTransposition;
Get answerUnit;

// The domain, the region and the cursor

Set setDomainBounds, setDomainMin, setDomainMax;
Get getDomainMin, getDomainMax;
Set setMainTrack;
Get getMainTrack;
Get answerRegionColour, answerHasRegion;
Apply spreadCursorSize;
Get getCursorPosition, answerCursorShape;

// The views

Set setAutoBounds, setAllAutoBounds;
Set setViewOrder;
Get getViewOrder;
/** The number or the name of a view. */
Set setForemost;
Get getForemost, answerForemost;
Set setViewTrack;
Get getViewTrack;
Set setViewConfig, setAudioViewConfig;
Get getViewConfig, getAudioViewConfig;

// The box

/** The name of a tool, or "interval" and a time. */
Set setTool;
Get answerTool;
Set setFreeze, setRefreshRate, setWindowResize;

}
