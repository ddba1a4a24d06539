// Functions with which the box sets and answers the properties of its views.
#pragma once

#include "editors/framework/properties/property.h"
#include "gui/box/itavo.h"

enum class PropertyResult
{
    handled, // also for values that are ignored, and if there are no views
    undefined,
    invalid
};

inline constexpr const char* itavoAudioViewName = "[audio]";

/** Whether this is the name of the audio view or "~", which stands for it. */
bool itavo_namesAudioView(const juce::String& name);
/** The view with this name, or -1. */
ViewIndex itavo_viewOfName(ITavo* x, const juce::String& name);

/** Sets a property of a view. A negative index stands for all views, and an index past the end for the last
    view. */
PropertyResult itavo_applyViewProperty(ITavo* x, ViewIndex view, const juce::String& keyword,
                                       EditorAtoms values);
/** Stores a property of a view, without any message. The values must be checked, with indices that count from
    0. Returns false if nothing changed. */
bool itavo_storeViewProperty(ITavo* x, ViewIndex view, const ViewProperty& property, EditorAtoms values);

/** The property's name as one word: "header_fgcolor". */
juce::String itavo_keyOf(const ViewProperty& property);
/** A property's value in the form that attributes and dictionaries have, but with indices that count from
    0. */
Values itavo_readViewProperty(const WexaEditor& view, const ViewProperty& property);

/** Sends "view", the view's name (without one, its number), the property and its values (answers.cpp). */
bool itavo_answerView(ITavo* x, ViewIndex view, const juce::String& name, const juce::String& keyword,
                      EditorAtoms arguments);
