// The class set-ups of this room, for the library's entry point.
#pragma once

/** `tavo.track` */
void tavotrack_initClass();
/** `tavo.record` and `tavo.record~` */
void tavorecord_initClasses();
/** `tavo.play` and `tavo.play~` */
void tavoplay_initClasses();
/** `tavo.javascript` */
void tavojavascript_initClass();
/** `tavotrack.javascript` */
void tavotrackjavascript_initClass();
