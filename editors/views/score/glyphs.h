// The clefs and accidentals of a score, as outlines. They are made in (along, across), so that an `Axes` turns them.
#pragma once

#include <juce_graphics/juce_graphics.h>

/** Clefs are measured in staff spaces: from 0 to this along, and across from the highest line of their staff. */
inline constexpr float clefWidth = 3;

juce::Path makeTrebleClef();
juce::Path makeBassClef();

/** Accidentals are measured in pixels. */
inline constexpr int accidentalWidth = 8, accidentalHeight = 13;

juce::Path makeSharp();
juce::Path makeFlat();
