// Mouse and keys: what the host tells a box that draws, on the main thread.
//
// The host calls the following methods (A_CANT), if the class has them. Points are in the box's own units:
//   "mousedown", "mousedrag", "mouseup", "mousemove", "mouseenter", "mouseleave", "mousedoubleclick",
//   "mousedragdelta": void (box, t_object* view, t_pt point, long modifiers)
//   "mousewheel":     void (box, t_object* view, t_pt point, long modifiers, double dx, double dy)
//   "key":            long (box, t_object* view, long keycode, long modifiers, long textcharacter)
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct pt
{
    double x, y;
} t_pt;

enum
{
    eCommandKey = 1,
    eShiftKey = 2,
    eControlKey = 4,
    eAltKey = 8,
    eLeftButton = 16,
    eRightButton = 32,
    eMiddleButton = 64,
    ePopupMenu = 128
};

/** The code of a key that has a character is that character, of a letter its small form. */
enum
{
    JKEY_SPACEBAR = -2,
    JKEY_ESC = -3,
    JKEY_RETURN = -4,
    JKEY_TAB = -5,
    JKEY_DELETE = -6,
    JKEY_BACKSPACE = -7,
    JKEY_INSERT = -8,
    JKEY_UPARROW = -9,
    JKEY_DOWNARROW = -10,
    JKEY_LEFTARROW = -11,
    JKEY_RIGHTARROW = -12,
    JKEY_PAGEUP = -13,
    JKEY_PAGEDOWN = -14,
    JKEY_HOME = -15,
    JKEY_END = -16,
    JKEY_F1 = -17,      // and downwards to F16
    JKEY_NUMPAD0 = -33, // and downwards to 9
    JKEY_NUMPADADD = -43,
    JKEY_NUMPADSUBTRACT = -44,
    JKEY_NUMPADMULTIPLY = -45,
    JKEY_NUMPADDIVIDE = -46,
    JKEY_NUMPADSEPARATOR = -47,
    JKEY_NUMPADDECIMALPOINT = -48,
    JKEY_NUMPADEQUALS = -49,
    JKEY_NUMPADDELETE = -50,
    JKEY_PLAYPAUSE = -51,
    JKEY_STOP = -52,
    JKEY_NEXTTRACK = -53,
    JKEY_PREVTRACK = -54
};

enum
{
    JMOUSE_CURSOR_NONE = 0,
    JMOUSE_CURSOR_ARROW = 1 // further shapes follow, up to 18
};
/** The shape of the mouse cursor over the box. */
void jmouse_setcursor(t_object* view, t_object* box, long shape);

/** While it is on, a drag calls "mousedragdelta" with the distance since the last event in place of
    "mousedrag", and no edge of the screen stops it. */
void jbox_set_mousedragdelta(t_object* box, char on);

#ifdef __cplusplus
}
#endif
