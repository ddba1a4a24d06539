// The properties of an `itavo` box and of its views, as the rest of the box uses them. Main thread only.
//
// Each property is one row of a table: those of the whole box in boxTable.cpp, those of views in the editor
// framework. Messages, answers, attributes and the saved look are loops over these rows.
#pragma once

#include "gui/box/itavo.h"

#include <max/dictionaries.h>

/** The attributes of the class beyond those of the common part, and the messages that set and ask. */
void itavo_addProperties(t_class* c);

/** Gives all of the box's settings to its editor container. */
void itavo_applySettings(ITavo* x);
/** The box and its views look like new ones. */
void itavo_resetProperties(ITavo* x);

/** One item of a configuration text, such as "thickness 2". What doesn't fit changes nothing, silently. */
void itavo_applyViewTextItem(ITavo* x, ViewIndex view, std::string_view item);

// Values out of the outlet, later. False when there is none of that name.

bool itavo_outputProperty(ITavo* x, t_symbol* group, t_symbol* property = nullptr);
/** Names the view as the attribute "outputviewname" says. */
bool itavo_outputViewProperty(ITavo* x, ViewIndex view, t_symbol* property);

// The whole look, as the entry "gui" of a dictionary

/** Any thread. Others than the main one get the look that was kept last. */
void itavo_writeGuiConfig(ITavo* x, t_dictionary* d);
/** The body of the task `keepLook`. */
void itavo_keepLook(ITavo* x);
/** What the entry lacks takes its default or stays; what makes no sense is passed over. */
void itavo_readGuiConfig(ITavo* x, t_dictionary* d);
