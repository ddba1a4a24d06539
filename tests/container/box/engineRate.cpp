// Edits that meet the worker which brings tracks to the audio engine's rate, and clients on threads of their
// own.

#include "container/client/interface.h"
#include "core/track/listeners.h"
#include "tests/container/runningData.h"

#include <max/max.h>

#include <thread>

namespace {

// Changes the engine's rate while tracks are edited or read, and checks which rate and contents
// the tracks end up with. The fixture makes three tracks at 44100 Hz, and changeRate() has them
// converted. Results are taken over only in host::settle() or host::pass(), so whatever a test
// does before that meets a conversion still under way. client() supplies the functions that other
// threads use, taken from the method table of the class `Tavo`.
class EngineRate : public RunningBoxes
{
protected:
    EngineRate()
    {
        for (const std::string name : {"one", "two", "three"}) {
            send(box, "addtrack " + name + " 2000 @samplerate 44100 @info resampled 1");
            // 441 values at 44100 Hz are 10 ms. The size must not be 0, as a reader below looks at
            // the last value.
            send(box, "track " + name + " size 441");
        }
        host::settle();
    }

    /** Starts the worker. What it makes comes in when the main thread next serves its queue. */
    void changeRate(double rate)
    {
        // Only the rate and the vector size of 64 are given. The second call looks at the rate at
        // once instead of at the next tick.
        tavoObj_dsp64(x, nullptr, nullptr, rate, 64, 0);
        tavoObj_followEngineRate(x);
    }
    TavoTrack* track(const char* name)
    {
        return tavoContainer_getTrackByName(&data->container, 0, gensym(name));
    }

    template <typename Result, typename... Args>
    static auto client(const char* name)
    {
        t_class* c = class_findbyname(gensym("nobox"), gensym("Tavo"));
        // The cast checks nothing: Result and Args must match the function's real signature
        // exactly.
        return reinterpret_cast<Result (*)(Args...)>(reinterpret_cast<void*>(class_method(c, gensym(name))));
    }

    t_object* box = host::makeBox("", "tavo c");
    TavoObj* x = reinterpret_cast<TavoObj*>(box);
    MaxTavo* data = x->data;
};

TEST_F(EngineRate, OverwritesNothingThatChangedMeanwhile)
{
    // The conversion starts with the order one, two, three; the edits turn it into new, three,
    // two. A result stored by position would land in the wrong track. `two` still gets its result
    // after the move, while that of `three` is dropped because the track changed meanwhile, so it
    // stays at 44100 until the next look.
    changeRate(48000);
    send(box, "removetrack one");
    send(box, "inserttrack 1 new");
    send(box, "movetrack two 3");
    tavoTrack_changed(track("three"));
    host::settle();
    EXPECT_EQ(track("new")->size, 0);
    EXPECT_EQ(track("two")->sampleRate, 48000);
    EXPECT_EQ(track("three")->sampleRate, 44100);

    tavoObj_followEngineRate(x); // as at the next tick
    host::settle();
    EXPECT_EQ(track("three")->sampleRate, 48000);
}

TEST_F(EngineRate, IsLookedAtOnceASecond)
{
    // The tick takes the host's own rate, not the doubled one given here, so the fall back to
    // sys_getsr() shows when it ran: not yet after 999 ms, but by 1001.
    changeRate(sys_getsr() * 2);
    host::pass(999);
    EXPECT_EQ(track("one")->sampleRate, sys_getsr() * 2);
    host::pass(2);
    EXPECT_EQ(track("one")->sampleRate, sys_getsr());
}

TEST_F(EngineRate, EndsAtTheLatestRateAndOutlivesItsBox)
{
    changeRate(48000);
    changeRate(96000);
    host::settle();
    EXPECT_EQ(track("one")->sampleRate, 96000);

    changeRate(48000);
    // The box goes while a conversion is pending. The worker may finish, but must not keep the
    // container alive.
    object_free(box);
    host::settle();
    EXPECT_FALSE(object_islive(data));
}

TEST_F(EngineRate, ChangesWhileClientsReadAndEdit)
{
    const auto tryTrack = client<TavoTrack*, MaxTavo*, int32_t, int32_t>("xTryTrack");
    const auto getTrack = client<TavoTrack*, MaxTavo*, int32_t, int32_t>("xGetTrack");
    const auto getIndex = client<int32_t, MaxTavo*, t_symbol*>("xGetTrackIndex");
    const auto getInfo = client<int32_t, TavoTrack*, t_symbol*, t_atom*>("xTrkGetInfo");
    const auto release = client<int32_t, TavoTrack*>("xTrkRelease");
    const auto read = [&](const std::stop_token& stop, auto get) {
        while (!stop.stop_requested()) {
            TavoTrack* held = get(data, 0, getIndex(data, gensym("two")));
            t_atom info;
            // A get may yield null, so only a track that was obtained is asked for its info.
            if (held && getInfo(held, gensym("resampled"), &info)) {
                // Nothing writes into the fixture's tracks, so their last value is 0 before and
                // after a conversion.
                EXPECT_EQ(held->data[held->size - 1], 0);
            }
            release(held);
            std::this_thread::sleep_for(std::chrono::microseconds(50)); // readers go before writers
        }
    };
    {
        const std::jthread trying([&](const std::stop_token& stop) { read(stop, tryTrack); });
        const std::jthread waiting([&](const std::stop_token& stop) { read(stop, getTrack); });
        std::thread editing([&] {
            for (int i = 0; i < 200; i++) {
                xReplaceTrack(data, -1, 1, 4000 + i, 1, 1, 0, 0, 0, -1);
                xRemoveTrack(data, xAddTrackEmpty(data, -1, nullptr, 8, 1, 1, 0, 0, 0));
            }
        });
        for (int i = 0; i < 20; i++) {
            // The last round has i = 19, which is odd, so the final rate is 48000.
            changeRate(i % 2 ? 48000 : 44100);
            host::settle();
        }
        // A std::thread must be joined by hand; the two readers are stopped and joined by their
        // destructors at the end of the block.
        editing.join();
    }
    // One more look catches tracks that the editing thread made after the last conversion began.
    tavoObj_followEngineRate(x);
    host::settle();
    for (const char* name : {"one", "two", "three"}) EXPECT_EQ(track(name)->sampleRate, 48000) << name;
}

}
