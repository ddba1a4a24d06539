// The entry point. The host calls it once, on the main thread, when a patch first needs a class of this file.

#include "example.h"

extern "C" void ext_main(void*)
{
    store_initClass();
    example_initClass();
    exampleSignal_initClass();
    examplePad_initClass();
    post("host.example: a model for new classes");
}
