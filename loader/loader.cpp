// The external file "tavo.track". It has no class of its own and only makes the host load the main library.
//
// The host looks for the class "tavo.track" in a file of the same name, but the class is in the main library.
// So this file asks the host for a `tavo` box, which makes it load the main library, and that registers all
// classes of the package.

#include <max/objects.h>

extern "C" void ext_main(void*)
{
    if (void* box = newinstance(gensym("tavo"), 0, nullptr)) object_free(box);
}
