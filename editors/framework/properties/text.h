// The settings of a view as one line of text: items such as "thickness 3" or "header fgcolor 255 0 0 1", with
// commas between them. Numbers are those that messages take, so an item means the same wherever it is read.
#pragma once

#include "editors/framework/properties/values.h"

class WexaEditor;

/** The item of one of the view's properties, for `getOwnAttributes`. */
juce::String attributeItem(const WexaEditor&, const juce::String& propertyName);

/** Adds the bounds that are on the screen to a text of settings. They come last, because other items may
    reset them. Bounds that the view takes from its data are left out. */
juce::String withSavedBounds(const WexaEditor&, const juce::String& text);

/** Removes each list of buffers that names one beyond `numBuffers`: it was made for another container. */
juce::String withoutMissingBuffers(int numBuffers, const juce::String& text);

struct TextItem
{
    juce::String keyword;
    Values values; // with the second word of a property that has one
};

/** Where the value is a name, all the rest of the item is that name. */
TextItem readTextItem(const juce::String& item);
