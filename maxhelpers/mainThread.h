// Methods and attribute setters that work on the main thread only.
//
// Patches send from the scheduler thread, too. Registered through these, a function runs at once on the main
// thread and waits in its queue elsewhere, in the order of the calls; a call for an object that is gone by
// then is dropped.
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
