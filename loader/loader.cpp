// The external file "tavo.track". It has no class of its own.
//
// The host looks for a class in the file of its name, and that class lives in the main library. Asking for a
// `tavo` box makes the host load that library, which registers all classes of the package.

#include <max/objects.h>

extern "C" void ext_main(void*)
{
    if (void* box = newinstance(gensym("tavo"), 0, nullptr)) object_free(box);
}
