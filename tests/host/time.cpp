// Clocks, queue elements, deferred calls and audio vectors: what happens when, and in which order.

#include "running.h"

#include <cfloat>
#include <cmath>
#include <utility>

namespace {

class Time : public RunningHost
{};

TEST_F(Time, ClocksFireInTheOrderOfTheirTimes)
{
    std::vector<std::pair<std::string, double>> fired;
    const auto note = [&](const char* name) {
        return Task{[&, name] { fired.emplace_back(name, systimer_gettime()); }};
    };
    Task tasks[] = {note("late"),  note("first at 2"), note("second at 2"),
                    note("moved"), note("unset"),      note("never")};
    std::vector<void*> clocks;
    for (Task& task : tasks) clocks.push_back(task.newClock());

    const double delays[] = {7.25, 2, 2, 1, 1, DBL_MAX};
    for (size_t i = 0; i < clocks.size(); ++i) clock_fdelay(clocks[i], delays[i]);
    clock_delay(clocks[3], 5);
    clock_unset(clocks[4]);
    EXPECT_TRUE(host::pass(7.2));
    EXPECT_EQ(fired.size(), 3u);
    EXPECT_TRUE(host::pass(1000));

    const std::vector<std::pair<std::string, double>> expected = {
        {"first at 2", 2}, {"second at 2", 2}, {"moved", 5}, {"late", 7.25}};
    EXPECT_EQ(fired, expected);
    for (void* clock : clocks) clock_free(clock);
}

TEST_F(Time, OfOneTimeTheClockSetLastFiresLast)
{
    std::string order;
    Task a{[&] { order += 'a'; }}, b{[&] { order += 'b'; }};
    void* clocks[] = {a.newClock(), b.newClock()};
    for (const bool looked : {false, true}) { // the schedule may be looked at while clocks are being set
        clock_delay(clocks[0], 1);
        clock_delay(clocks[1], 1);
        if (looked) host::threadReport();
        clock_delay(clocks[0], 1);
        host::pass(1);
    }
    EXPECT_EQ(order, "baba");
    for (void* clock : clocks) clock_free(clock);
}

TEST_F(Time, AClockOfATenthFiresTenTimesInAMillisecond)
{
    int count = 0;
    void* clock = nullptr;
    Task task{[&] {
        ++count;
        clock_fdelay(clock, 0.1);
    }};
    clock = task.newClock();
    clock_fdelay(clock, 0.1);
    host::pass(1);
    EXPECT_EQ(count, 10);
    clock_free(clock);
}

TEST_F(Time, AClockMayFreeItselfInItsTask)
{
    void* clock = nullptr;
    Task task{[&] { clock_free(clock); }};
    clock = task.newClock();
    clock_delay(clock, 0);
    EXPECT_TRUE(host::settle());
}

TEST_F(Time, TheQueueServesFirstInFirstOutAndElementsOnce)
{
    std::string order;
    Task a{[&] { order += 'a'; }}, b{[&] { order += 'b'; }}, c{[&] { order += 'c'; }},
        d{[&] { order += 'd'; }};
    void* elements[] = {a.newQueueElement(), b.newQueueElement(), c.newQueueElement(), d.newQueueElement()};
    const auto add =
        asMethod(+[](std::string* order, t_symbol* letter, short, t_atom*) { *order += letter->s_name; });
    qelem_set(elements[0]);
    defer_low(&order, add, gensym("1"), 0, nullptr);
    qelem_set(elements[1]);
    qelem_set(elements[0]);
    qelem_set(elements[2]);
    qelem_unset(elements[2]);
    qelem_front(elements[3]);
    defer_medium(&order, add, gensym("0"), 0, nullptr); // at once
    host::settle();
    EXPECT_EQ(order, "0da1b");
    for (void* element : elements) qelem_free(element);
}

TEST_F(Time, CallsFromTheSchedulerReachTheMainThreadInOrder)
{
    std::string order;
    const auto add = asMethod(+[](std::string* order, t_symbol* letter, short, t_atom*) {
        *order += systhread_ismainthread() ? letter->s_name : "?";
    });
    host::onScheduler([&] {
        EXPECT_TRUE(systhread_istimerthread());
        defer_low(&order, add, gensym("1"), 0, nullptr);
        defer_medium(&order, add, gensym("2"), 0, nullptr);
        defer(&order, add, gensym("3"), 0, nullptr);
    });
    host::settle();
    EXPECT_EQ(order, "123");
}

TEST_F(Time, CallsForAnObjectThatIsGoneAreDropped)
{
    static int calls;
    calls = 0;
    const auto count = asMethod(+[](void*, t_symbol*, short, t_atom*) { ++calls; });
    for (int i = 0; i < 20; ++i) { // some of the new objects get the memory of the old ones
        void* x = atomarray_new(0, nullptr);
        defer_low(x, count, gensym(""), 0, nullptr);
        object_free(x);
    }
    void* living = atomarray_new(0, nullptr);
    defer_low(living, count, gensym(""), 0, nullptr);
    host::settle();
    EXPECT_EQ(calls, 1);
    object_free(living);
}

// An audio object that notes at which times its vectors run, and sets a clock and a queue element from there.
struct Probe
{
    t_object header;
    std::vector<std::string>* events;
    void *clock, *element;
    double delay;
};

void perform(Probe* x, t_object*, double**, long, double**, long, long, long, void*)
{
    EXPECT_TRUE(systhread_isaudiothread());
    x->events->push_back("vector " + std::to_string(std::lround(systimer_gettime())));
    clock_fdelay(x->clock, x->delay);
    qelem_set(x->element);
}

TEST_F(Time, VectorsAndClocksAlternateByTheirTimes)
{
    static t_class* const c = class_new("probe~", nullptr, asMethod(z_dsp_free), sizeof(Probe), nullptr, 0);
    class_addmethod(c, asMethod(+[](Probe* x, t_object* dsp64, short*, double, long, long) {
                        dsp_add64(dsp64, &x->header, reinterpret_cast<t_perfroutine64>(perform), 0, nullptr);
                    }),
                    "dsp64", A_CANT, 0);
    class_dspinit(c);

    std::vector<std::string> events;
    const auto note = [&](std::string what) {
        return Task{[&events, what] {
            events.push_back(what + " " + std::to_string(std::lround(systimer_gettime())));
        }};
    };
    Task fromAudio = note("clock"), queued = note("queue"), between = note("between"),
         together = note("together");
    auto probe = static_cast<Probe*>(object_alloc(c));
    probe->events = &events;
    probe->clock = fromAudio.newClock();
    probe->element = queued.newQueueElement();
    z_dsp_setup(&probe->header, 0);
    void* clocks[] = {between.newClock(), together.newClock()};
    clock_delay(clocks[0], 15);
    clock_delay(clocks[1], 20);

    host::startEngine(48000, 480);
    host::pass(20);
    host::stopEngine();
    host::pass(20);
    const std::vector<std::string> expected = {"vector 10",   "queue 10",  "clock 10", "between 15",
                                               "together 20", "vector 20", "queue 20", "clock 20"};
    EXPECT_EQ(events, expected);

    // The same when nothing but a clock stands between two vectors.
    events.clear();
    qelem_free(std::exchange(probe->element, nullptr));
    probe->delay = 3;
    host::startEngine(48000, 480);
    host::pass(20);
    EXPECT_EQ(events, (std::vector<std::string>{"vector 50", "clock 53", "vector 60"}));

    for (void* clock : clocks) clock_free(clock);
    clock_free(probe->clock);
    object_free(probe);
}

// An audio object that leaves a call behind when it joins the chain, which frees another one.
struct Leaver
{
    t_object header;
    t_object* victim;
};

int vectorsOfLeavers = 0;

void leaver_perform(Leaver*, t_object*, double**, long, double**, long, long, long, void*)
{
    ++vectorsOfLeavers;
}

void leaver_dsp64(Leaver* x, t_object* dsp64, short*, double, long, long)
{
    dsp_add64(dsp64, &x->header, reinterpret_cast<t_perfroutine64>(leaver_perform), 0, nullptr);
    const auto free = +[](void* victim, t_symbol*, short, t_atom*) { object_free(victim); };
    if (x->victim) defer_low(std::exchange(x->victim, nullptr), asMethod(free), nullptr, 0, nullptr);
}

TEST_F(Time, AnAudioObjectMayGoBeforeItsFirstVector)
{
    vectorsOfLeavers = 0;
    t_class* c = class_new("leaver~", nullptr, asMethod(z_dsp_free), sizeof(Leaver), nullptr, 0);
    class_addmethod(c, asMethod(leaver_dsp64), "dsp64", A_CANT, 0);
    class_dspinit(c);
    host::startEngine(48000, 480);
    Leaver* pair[2];
    for (Leaver*& x : pair) {
        x = static_cast<Leaver*>(object_alloc(c));
        z_dsp_setup(&x->header, 0);
    }
    pair[0]->victim = &pair[1]->header;
    EXPECT_TRUE(host::pass(20));
    EXPECT_EQ(vectorsOfLeavers, 2);
    object_free(pair[0]);
}

}
