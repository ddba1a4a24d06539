// The container box "tavo".
//
// It adds an editor window to what all boxes on a container have: a patcher window with an `itavo` box in it,
// driven by messages as a patch would drive it. The settings sent to the editor are kept, so that they
// outlive the window.
#pragma once

#include "container/box/tavoObj.h"
#include "container/box/viewSettings.h"

struct TavoBox
{
    TavoObj obj;

    // The editor window; all NULL while it is closed.
    t_object* window = nullptr;
    t_object* view = nullptr;
    t_object* editor = nullptr;   // the `itavo` box
    bool editorIsMissing = false; // there is no such class, and the host has said so

    TavoViewSettings settings;
    int32_t saveGui = 0;       // settings and bounds go into the patch
    int32_t guiBounds[4] = {}; // x, y, width, height; 0: not set
};

void tavo_initClass();

// The editor window (editorWindow.cpp). Opening and closing wait until the message that asks for it is over.

void tavo_open(TavoBox* x);
void tavo_close(TavoBox* x);
void tavo_closeWindow(TavoBox* x);
/** The hooks of the common part. */
void tavo_bufferIndexChanged(TavoObj* x);
void tavo_containerChanged(TavoObj* x, MaxTavo* previous);
/** The host's "notify". */
t_max_err tavo_notify(TavoBox* x, t_symbol* senderName, t_symbol* message, void* sender, void* data);

// What the editor is told, now and when it opens (editorSettings.cpp)

/** A setting of the whole editor: the message is the setting's name. */
void tavo_guiMessage(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
/** "view", a track (0: all) and a setting of its view. */
void tavo_view(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
void tavo_clearGui(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
void tavo_dumpGui(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
/** Sends all that is kept to the editor. */
void tavo_applySettings(TavoBox* x);
/** Sends a message to the editor, if the window is open. */
void tavo_tellEditor(TavoBox* x, const char* message, std::vector<t_atom> atoms);

// Attributes that put the settings into a patch; they are empty unless `saveGui` is on.
t_max_err tavo_getGlobalGuiConfig(TavoBox* x, void* attribute, long* ac, t_atom** av);
void tavo_setGlobalGuiConfig(TavoBox* x, long ac, t_atom* av);
t_max_err tavo_getViewGuiConfig(TavoBox* x, void* attribute, long* ac, t_atom** av);
void tavo_setViewGuiConfig(TavoBox* x, long ac, t_atom* av);
