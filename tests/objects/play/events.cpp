// Tests when `tavo.play` sends its events, and what a patch may do in answer to them.

#include "tests/objects/patch.h"

#include <gtest/gtest.h>

namespace {

// Plays tracks of numbered events in the host's simulated time and notes when each one comes out.
// The tests hear events in two ways: onOutput sees each output of a box, while a listener box is
// connected like any other and can act on the player in the middle of an event. Time moves on with
// host::pass(), so an hour needs no waiting.
struct EventPlayer : testing::Test, Patch
{
    /** A box that calls the function for each number that reaches it. */
    t_object* listener(std::function<void()> function)
    {
        // The class takes plain function pointers, which can't capture anything, so the function
        // is kept in a static. A second call of listener() replaces it for the boxes made before,
        // too.
        static std::function<void()> react;
        static t_class* c;
        react = std::move(function);
        c = class_new("listener", asMethod(+[] { return object_alloc(c); }), nullptr, sizeof(t_object),
                      nullptr, 0);
        class_addmethod(c, asMethod(+[](t_object*, double) { react(); }), "float", A_FLOAT, 0);
        class_register(gensym("box"), c);
        return box("listener");
    }
};

}

TEST_F(EventPlayer, anHourGoesByWithoutDrift)
{
    constexpr double rate = 7, speed = 0.7;
    constexpr int frames = int(3600 * rate * speed);
    addSound("beats", frames, rate, [](int i) { return i; });
    t_object* player = box("tavo.play c @speed 0.7");
    host::pass(123.456);
    const double start = systimer_gettime();
    int events = 0;
    double worst = 0;
    onOutput = [&](t_object*, int outlet, const t_atom* av) {
        if (outlet != 0) return;
        events++;
        // The number that arrives equals the frame, so frame 49 is due 49 * 1000 / 7 / 0.7 = 10000
        // ms after the start.
        worst =
            std::max(worst, std::abs(systimer_gettime() - start - atom_getfloat(av) * 1000 / rate / speed));
    };
    send(player, "play 1");
    host::pass(3600001);
    EXPECT_EQ(events, frames);
    EXPECT_LT(worst, 0.002) << "ms";
}

TEST_F(EventPlayer, whoGetsAnEventMayRestartOrFreeThePlayer)
{
    addSound("beats", 10, 10, [](int i) { return i; });
    t_object* player = box("tavo.play c");
    std::vector<double> times;
    onOutput = [&](t_object*, int outlet, const t_atom*) {
        if (outlet == 0) times.push_back(systimer_gettime());
    };
    int events = 0;
    host::connect(player, 2, listener([&] {
                      // The second event comes at 100 ms and restarts the player at 500 ms of the
                      // track, where another event lies, so 100 appears twice below. The fifth
                      // call frees the player, and no later time is noted.
                      if (++events == 2) {
                          send(player, "play 0");
                          send(player, "play 1 500");
                      }
                      if (events == 5) object_free(player);
                  }),
                  0);
    const double start = systimer_gettime();
    send(player, "play 1");
    host::pass(2000);
    EXPECT_EQ(times, (std::vector<double>{start, start + 100, start + 100, start + 200}));
}

TEST_F(EventPlayer, aPlayerAtRestLetsRemovedTracksGo)
{
    addSound("beats", 10, 10, [](int i) { return i; });
    // Keeps the track alive after "clear", so that its count can still be read; this is the one
    // reference that may remain.
    const TavoTrackHold hold(track());
    const TavoTrack* removed = track();
    box("tavo.play c @play 1");
    host::pass(2000);
    send(container, "clear");
    host::settle();
    EXPECT_EQ(removed->refCount, 1);
}
