// A box that watches how much memory the process has allocated: "mark" notes it, and "check BYTES" answers
// "steady" unless it has grown by more than that since.

#include <malloc.h>

#include <max/max.h>

extern "C" size_t __sanitizer_get_current_allocated_bytes() __attribute__((weak));

namespace {

struct Watcher
{
    t_object object;
    void* outlet;
    t_atom_long marked;
};

t_class* watcherClass;

/** Sanitizers bring an allocator of their own. */
t_atom_long allocatedBytes()
{
    if (__sanitizer_get_current_allocated_bytes)
        return t_atom_long(__sanitizer_get_current_allocated_bytes());
    const struct mallinfo2 heap = mallinfo2();
    return t_atom_long(heap.uordblks + heap.hblkhd);
}

void* create()
{
    auto* x = static_cast<Watcher*>(object_alloc(watcherClass));
    x->outlet = outlet_new(x, nullptr);
    return x;
}

void mark(Watcher* x)
{
    x->marked = allocatedBytes();
}

void check(Watcher* x, t_atom_long allowed)
{
    const t_atom_long growth = allocatedBytes() - x->marked;
    t_atom bytes;
    atom_setlong(&bytes, growth);
    if (growth > allowed)
        outlet_anything(x->outlet, gensym("grown"), 1, &bytes);
    else
        outlet_anything(x->outlet, gensym("steady"), 0, nullptr);
}

}

extern "C" void ext_main(void*)
{
    watcherClass = class_new("host.memory", asMethod(create), nullptr, sizeof(Watcher), nullptr, 0);
    class_addmethod(watcherClass, asMethod(mark), "mark", 0);
    class_addmethod(watcherClass, asMethod(check), "check", A_LONG, 0);
    class_register(gensym("box"), watcherClass);
}
