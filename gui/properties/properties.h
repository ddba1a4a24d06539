// The properties of an `itavo` box and of its views, as the rest of the box uses them. Main thread only.
//
// Each property is one row of a table: those of the whole box in boxTable.cpp, those of views in the editor
// framework. Messages, answers, attributes and the saved look are loops over these rows.
#pragma once

#include "gui/box/itavo.h"

#include <max/dictionaries.h>

/** Adds the attributes that `itavo` has beyond those of `tavo`, and the messages that set properties and ask
    for them. */
void itavo_addProperties(t_class* c);

/** Gives all of the box's settings to its editor container. */
void itavo_applySettings(ITavo* x);
/** Resets the box and its views to the look of new ones. */
void itavo_resetProperties(ITavo* x);

/** Applies one item of a configuration text, such as "thickness 2". An item that doesn't fit is ignored
    without an error. */
void itavo_applyViewTextItem(ITavo* x, ViewIndex view, std::string_view item);

// These functions send a property's value out of the outlet later, from the low-priority queue. They return
// false if there is no such property.

bool itavo_outputProperty(ITavo* x, t_symbol* group, t_symbol* property = nullptr);
/** The message names the view as the attribute "outputviewname" says. */
bool itavo_outputViewProperty(ITavo* x, ViewIndex view, t_symbol* property);

// The look of the box and its views, as the entry "gui" of a dictionary

/** May be called on any thread. Threads other than the main one write the look that `itavo_keepLook` kept
    last. */
void itavo_writeGuiConfig(ITavo* x, t_dictionary* d);
/** The task `keepLook`: keeps a copy of the present look for other threads. */
void itavo_keepLook(ITavo* x);
/** Properties that are missing in the entry get their default or stay as they are. Invalid values are
    ignored. */
void itavo_readGuiConfig(ITavo* x, t_dictionary* d);
