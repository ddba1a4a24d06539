// The getters and setters of those properties that are more than one member of a view. The table names them;
// the values of setters have passed its checks, and count from 0.
#pragma once

#include "editors/framework/properties/property.h"

namespace accessors {

// The look

void setColourPattern(WexaEditor&, const juce::StringArray& names);
void setGradientNames(WexaEditor&, EditorAtoms);
void setGradientColours(WexaEditor&, EditorAtoms);
void setProgressMode(WexaEditor&, const juce::String&);
void setHighlightMode(WexaEditor&, const juce::String&);
void setDepth(WexaEditor&, const std::vector<double>& pairs);

// Bounds and the place among the views

Values getBounds(const WexaEditor&);
/** The view's bounds, or a pair for each column if the user gave such pairs. */
Values getChosenBounds(const WexaEditor&);
/** The bounds on the screen. If columns have bounds of their own, the word "columns" and a pair for each
    column come behind them. Empty while the bounds follow the data. */
Values getSavedBounds(const WexaEditor&);
bool setBounds(WexaEditor&, EditorAtoms);
/** Takes the minimum, and perhaps the extent behind it. */
void setMinimum(WexaEditor&, EditorAtoms);
void setVisible(WexaEditor&, bool);
bool setDomainAlign(WexaEditor&, const juce::String&);
Values getLinkedTrack(const WexaEditor&);
void setLinkedTrack(WexaEditor&, EditorAtoms);
void setInspector(WexaEditor&, EditorAtoms);

// Buffers and columns

/** The word "all" for a view that also draws the buffers that come later. */
Values getVisibleBuffers(const WexaEditor&);
/** Whether no buffers were chosen, or none of the chosen ones is left. */
bool showsEveryBuffer(const WexaEditor&);
void setVisibleBuffers(WexaEditor&, EditorAtoms);
void setInactiveBuffers(WexaEditor&, EditorAtoms);
void setVisibleIndices(WexaEditor&, EditorAtoms);
Values getVisibleColumns(const WexaEditor&);
void setVisibleColumns(WexaEditor&, EditorAtoms);
bool setColumnSize(WexaEditor&, EditorAtoms);
Values getColumnSizes(const WexaEditor&);
void setColumnSizes(WexaEditor&, EditorAtoms);
/** A column by its name where it has one, else by its index. */
EditorAtom columnOf(const juce::String& name, int index);

// Parameters

Values getParamColumns(const WexaEditor&);
bool setParamColumns(WexaEditor&, EditorAtoms);
bool setParamColumnPairs(WexaEditor&, EditorAtoms);
bool setParamDefaults(WexaEditor&, EditorAtoms);
Values getParamDataRanges(const WexaEditor&);
bool setParamDataRanges(WexaEditor&, EditorAtoms);
Values getParamDisplayRanges(const WexaEditor&);
bool setParamDisplayRanges(WexaEditor&, EditorAtoms);
Values getParamAutoDisplayRanges(const WexaEditor&);
bool setParamAutoDisplayRanges(WexaEditor&, EditorAtoms);

// Elements

void setHighlight(WexaEditor&, EditorAtoms);
/** The view in which the user selects elements. When each buffer has a pane, that is the pane of the current
    buffer; when a column is open alone, it is the view of that column. */
WexaEditor& getSelectingView(WexaEditor&);
void setSelection(WexaEditor&, EditorAtoms);

}
