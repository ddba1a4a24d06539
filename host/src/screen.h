// How a program plays the screen, the mouse and the keyboard for boxes that draw. Main thread only.
#pragma once

#include <array>
#include <optional>
#include <string>

#include <max/ui.h>

namespace host {

/** The box itself if it draws; otherwise the box that draws in a window opened by it; otherwise NULL. */
t_object* drawingBoxOf(t_object* box);

// The top patcher can be shown in a second view. Pictures, the mouse and keys are those of the view in front.
t_object* frontView();
/** Opens the second view if need be. */
void bringToFront(bool secondView);
void closeSecondView();

/** Paints the box on white, in each view. From now on it is on the screen: painted again whenever it asks for
    that. */
void paint(t_object* box);
bool isOnScreen(t_object* box);
/** Red, green and blue at a point of the latest picture, in the box's units; nothing outside it. */
std::optional<std::array<int, 3>> colourAt(t_object* box, t_pt point);
/** The latest picture as a PNG file. */
bool writePicture(t_object* box, const std::string& path);

/** `name` is that of a mouse method, but not "mousewheel" or "mousedragdelta". */
void sendMouse(t_object* box, const std::string& name, t_pt point, long modifiers);
void sendWheel(t_object* box, t_pt point, long modifiers, double dx, double dy);
void sendKey(t_object* box, long code, long modifiers, long character);
/** The shape that the box gave the mouse cursor last. */
long cursorOf(t_object* box);

}
