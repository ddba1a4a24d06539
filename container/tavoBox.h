// The container box "tavo".
//
// It adds an editor window to what all boxes on a container have: a patcher window with an `itavo` box in it, driven
// by messages as a patch would drive it. The settings sent to the editor are kept, so that they outlive the window.
#pragma once

#include "container/tavoObj.h"
#include "container/viewSettings.h"

struct TavoBox
{
    TavoObj obj;

    // The editor window; all NULL while it is closed.
    t_object* editor = nullptr; // the `itavo` box
    t_object* window = nullptr;
    t_object* view = nullptr;

    TavoViewSettings settings;
    int32_t saveGui = 0;
    int32_t guiBounds[4] = {}; // x, y, width, height; 0: not set
};

void tavo_initClass();

// The editor window (editorWindow.cpp)

void tavo_openWindow(TavoBox* x, t_symbol* selector, long ac, t_atom* av);
void tavo_closeWindow(TavoBox* x);
