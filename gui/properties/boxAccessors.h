// Functions for those properties of the whole box that do more than store a value in a field: getters,
// setters, and what has to follow a change. The rows of boxTable.cpp name them. Values are checked before a
// setter gets them.
#pragma once

#include "gui/properties/boxProperty.h"

namespace boxAccessors {

using Set = void(ITavo*, EditorAtoms);
using Get = Values(ITavo*);
using Apply = void(ITavo*);

// The look

Set setOrientation;
/** Takes the number of a layout, and optionally the sizes of the views. */
Set setLayout;
Get answerLayout;
Apply clampOpacity;
/** Gives the background colour to the views and the widgets too. */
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
/** The foremost view or, in the layout "mixedsuperposed", the one whose tab is seen. */
ViewIndex viewInFront(ITavo*);
/** Takes the number or the name of a view. */
Set setForemost;
Get getForemost, answerForemost;
Set setViewTrack;
Get getViewTrack;
Set setViewConfig, setAudioViewConfig;
Get getViewConfig, getAudioViewConfig;

// The box

/** Takes the name of a tool, or "interval" and a time. */
Set setTool;
Get answerTool;
Set setFreeze, setRefreshRate, setWindowResize;

}
