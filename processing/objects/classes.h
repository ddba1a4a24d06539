// The class set-ups of this room, for the library's entry point.
#pragma once

/** `tavo.process` */
void tavoprocess_initClass();
/** `tavo.model` */
void tavomodel_initClass();
