// What lies behind and beside the notes: the lines of a piano roll and its keyboard, or the staves and their clefs.
#pragma once

#include "editors/framework/editor/settings.h"
#include "editors/views/score/pitchAxis.h"

void drawPitchGrid(juce::Graphics&, const PitchAxis&, const EditorColours&);
void drawPitchRuler(juce::Graphics&, const Axes& ruler, const PitchAxis&, const EditorColours&);
