// Functions that register the classes of this folder. The library's entry point calls them.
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
