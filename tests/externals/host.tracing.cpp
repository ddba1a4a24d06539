// An external that prints to the process's standard output while it is loaded.

#include <max/max.h>

#include <cstdio>

extern "C" void ext_main(void*)
{
    std::printf("a trace\n");
}
