// An external that asks for a class of its own file while it is being loaded, and registers only another one.

#include <max/max.h>

extern "C" void ext_main(void*)
{
    post(newinstance(gensym("host.loop"), 0, nullptr) ? "made itself" : "loaded once");
    t_class* c =
        class_new("host.other", asMethod(+[]() -> void* { return nullptr; }), nullptr, 0, nullptr, 0);
    class_register(gensym("box"), c);
}
