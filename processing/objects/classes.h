// Functions that register the classes of this folder. The library's entry point calls them.
#pragma once

/** `tavo.process` */
void tavoprocess_initClass();
/** `tavo.model` */
void tavomodel_initClass();
