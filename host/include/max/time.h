// Clocks, queue elements and deferred calls.
//
// Clocks run on the scheduler thread, in the order of their times. Queue elements and deferred calls run on
// the main thread, in the order in which they came. Setting a clock or a queue element may happen on an audio
// thread: it allocates nothing and waits for nothing.
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

/** `task` is called with `x` on the scheduler thread. */
void* clock_new(void* x, method task);
/** Milliseconds from now; 0 is at once. Setting again replaces the earlier time. */
void clock_delay(void* clock, long ms);
/** As clock_delay, with fractions of a ms. With the largest double, the clock never runs. */
void clock_fdelay(void* clock, double ms);
void clock_unset(void* clock);
/** When the task is running on another thread, waits for its end. NULL is allowed. */
void clock_free(void* clock);
/** Scheduler time in ms. */
void clock_getftime(double* ms);
double systimer_gettime(void);

/** `task` is called with `x` once on the main thread, however often the element was set before. */
void* qelem_new(void* x, method task);
void qelem_set(void* q);
/** Sets the element, which then runs before all others that are set. */
void qelem_front(void* q);
void qelem_unset(void* q);
/** When the task is running on another thread, waits for its end. NULL is allowed. */
void qelem_free(void* q);

/** Calls task(x, selector, count, atoms) on the main thread; the atoms are copied. `defer` and `defer_medium`
    call at once when they are on the main thread, and elsewhere keep the order of the calls; `defer_low`
    always calls later. A call for an object that is gone is dropped. */
void* defer(void* x, method task, t_symbol* selector, short ac, t_atom* av);
void* defer_medium(void* x, method task, t_symbol* selector, short ac, t_atom* av);
void* defer_low(void* x, method task, t_symbol* selector, short ac, t_atom* av);

#ifdef __cplusplus
}
#endif
