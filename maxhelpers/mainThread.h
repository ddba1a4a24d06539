// Methods and attribute setters that work on the main thread only.
//
// Patches also send messages from the scheduler thread. A function that is registered through these templates
// is called at once on the main thread. On other threads the call is put into the main thread's queue, in the
// order of the calls, and is dropped if the object has been freed by then.
#pragma once

#include <max/threads.h>
#include <max/time.h>

/** For methods with atoms: void (object, selector, long count, atoms). */
template <auto Method, typename Object>
void maxMethod_onMainThread(Object* x, t_symbol* selector, long ac, t_atom* av)
{
    const auto later =
        +[](Object* y, t_symbol* s, short count, t_atom* atoms) { Method(y, s, count, atoms); };
    if (systhread_ismainthread())
        Method(x, selector, ac, av);
    else
        defer_medium(x, asMethod(later), selector, short(ac), av);
}

/** For attribute setters: void (object, long count, atoms). */
template <auto Set, typename Object>
t_max_err maxSetter_onMainThread(Object* x, void*, long ac, t_atom* av)
{
    maxMethod_onMainThread<[](Object* y, t_symbol*, long n, t_atom* atoms) { Set(y, n, atoms); }>(x, nullptr,
                                                                                                  ac, av);
    return MAX_ERR_NONE;
}
