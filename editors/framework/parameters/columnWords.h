// How the texts of views name the columns of a track.
#pragma once

#include <juce_core/juce_core.h>

/** Whether a text can hold this name: as one word, without a comma, that isn't a number. Else the text has the
    column's number. */
bool fitsIntoText(const juce::String& columnName);
