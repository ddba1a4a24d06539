// The properties of views, as the box sets and answers them.
#pragma once

#include "editors/framework/properties/property.h"
#include "gui/box/itavo.h"

enum class PropertyResult
{
    handled, // also what is ignored, and anything while there are no views
    undefined,
    invalid
};

inline constexpr const char* itavoAudioViewName = "[audio]";

/** Its name, or "~". */
bool itavo_namesAudioView(const juce::String& name);
/** -1 when there is none. */
ViewIndex itavo_viewOfName(ITavo* x, const juce::String& name);

/** Sets a property of a view: of all for a negative index, of the last for one past the end. */
PropertyResult itavo_applyViewProperty(ITavo* x, ViewIndex view, const juce::String& keyword,
                                       EditorAtoms values);
/** The same with values that are checked and count from 0. Tells nobody; false when nothing changed. */
bool itavo_storeViewProperty(ITavo* x, ViewIndex view, const ViewProperty& property, EditorAtoms values);

/** The property's name as one word: "header_fgcolor". */
juce::String itavo_keyOf(const ViewProperty& property);
/** Its value as attributes and dictionaries have it, but counted from 0. */
Values itavo_readViewProperty(const WexaEditor& view, const ViewProperty& property);

/** Sends "view", the view's name (without one, its number), the property and its values (answers.cpp). */
bool itavo_answerView(ITavo* x, ViewIndex view, const juce::String& name, const juce::String& keyword,
                      EditorAtoms arguments);
