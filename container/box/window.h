// The floating windows in which boxes show an editor. Bounds are x, y, width and height. Main thread.
#pragma once

#include <max/objects.h>

/** An empty, locked patcher without bars, not yet visible; NULL when the host makes none. */
t_object* tavoWindow_new(const char* title, const int32_t (&bounds)[4]);

/** An `itavo` box that fills the window, or NULL. */
t_object* tavoWindow_addEditor(t_object* window, const int32_t (&bounds)[4]);
