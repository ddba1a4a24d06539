// The container box "tavo".
//
// In addition to the common part of all boxes on a container (tavoObj.h), it has an editor window: a patcher
// window with an `itavo` box in it, which the `tavo` box controls with messages. The box keeps the settings
// that it sends to the editor, and sends them again when the window is opened again.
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
    bool editorIsMissing = false; // the class `itavo` isn't installed, which the host has reported

    TavoViewSettings settings;
    int32_t saveGui = 0;       // 1: save settings and window bounds in the patch
    int32_t guiBounds[4] = {}; // x, y, width, height; all 0: not set
};

void tavo_initClass();

// The editor window (editorWindow.cpp). It is opened and closed after the message that asks for it has
// returned.

void tavo_open(TavoBox* x);
void tavo_close(TavoBox* x);
void tavo_closeWindow(TavoBox* x);
/** Hooks that the common part calls (tavoObj.h). */
void tavo_bufferIndexChanged(TavoObj* x);
void tavo_containerChanged(TavoObj* x, MaxTavo* previous);
/** The method "notify", which the host calls for the objects to which the box is attached. */
t_max_err tavo_notify(TavoBox* x, t_symbol* senderName, t_symbol* message, void* sender, void* data);

// Settings, which are sent to the editor at once and whenever the window is opened (editorSettings.cpp)

/** A message that is a setting of the whole editor. The selector is the name of the setting. */
void tavo_guiMessage(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
/** The message "view". Arguments: track (0: all), setting, values */
void tavo_view(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
void tavo_clearGui(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
void tavo_dumpGui(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
/** Sends all kept settings to the editor. */
void tavo_applySettings(TavoBox* x);
/** Sends a message to the editor, if the window is open. */
void tavo_tellEditor(TavoBox* x, const char* message, std::vector<t_atom> atoms);

// Attributes that put the settings into a patch; they are empty unless `saveGui` is on.
t_max_err tavo_getGlobalGuiConfig(TavoBox* x, void* attribute, long* ac, t_atom** av);
void tavo_setGlobalGuiConfig(TavoBox* x, long ac, t_atom* av);
t_max_err tavo_getViewGuiConfig(TavoBox* x, void* attribute, long* ac, t_atom** av);
void tavo_setViewGuiConfig(TavoBox* x, long ac, t_atom* av);
