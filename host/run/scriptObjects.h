// Objects without a box, made and called as the host's JavaScript engine would: the words ".new" and ".call".
//
// They have names as boxes do, and belong to the script until it deletes them or ends.
#pragma once

#include "session.h"

/** NULL when the script has no such object. */
t_object* findScriptObject(const std::string& name);
/** The script's name for the object; empty when it isn't an object of the script. Any thread may call
    this. */
std::string nameOfScriptObject(const t_object* x);
void freeScriptObjects();

/** name class argument … */
void newScriptObject(Session& session, const std::vector<t_atom>& atoms, const std::string& text);
/** [result =] name method argument … */
void callScriptObject(Session& session, const std::vector<t_atom>& atoms, const std::string& text);
