// Runs the perform routines while the main thread clears, resizes and replaces the tracks that they record
// and play.

#include "core/track/gate.h"
#include "objects/play/signalPlayer.h"
#include "objects/record/recorder.h"
#include "tests/countingAllocator.h"
#include "tests/objects/patch.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

namespace {

// Calls the perform routines on threads of its own, against tracks that the main thread changes or
// locks at the same time. The first test counts the allocator calls of such a thread while tracks
// are resized, cleared, read and moved. The second holds the locks that a routine might wait for,
// and then checks that each recorded sample arrives. The recorder and the players work on one
// shared vector of samples, so it has to be filled anew for each round of calls.
struct RealTime : testing::Test, Patch
{
    RealTime() { host::startEngine(48000, 64); } // its time stands still: the tests run the vectors
    std::vector<double> samples = std::vector<double>(64, 0.5);
};

}

TEST_F(RealTime, nothingIsAllocatedFreedOrPostedWhileTracksChange)
{
    // The process id keeps test processes that run at the same time from sharing the file.
    const std::string file = testing::TempDir() + "realTime" + std::to_string(getpid()) + ".tavo";
    addSound("take", 500, 48000, [](int) { return 0.25; });
    // Its rate differs from the engine's 48000, so that one of the players needs a resampled copy.
    addSound("slow", 500, 44100, [](int) { return 0.25; });
    send(container, "writetrack 1 " + file);
    t_object* recorder = box("tavo.record~ c take @record 1");
    t_object* players[] = {box("tavo.play~ c take @channels 1 @loop 1 @play 1"),
                           box("tavo.play~ c slow @channels 1 @loop 1 @play 1")};
    host::settle();

    std::atomic<int> vectors = 0;
    std::atomic<bool> over = false;
    int calls = -1;
    double heard = 0;
    std::thread audio([&] {
        // Read inside the thread, so that the start of the thread isn't counted.
        const int before = allocatorCalls;
        for (; !over; vectors++, std::this_thread::yield()) {
            std::ranges::fill(samples, 0.5);
            performOnce(tavorecord_perform64, recorder, samples);
            for (t_object* player : players) performOnce(tavoplay_perform64, player, samples);
            heard += samples[0];
        }
        calls = allocatorCalls - before;
    });
    const auto awaitVector = [&] {
        // One vector may have been under way since before the change. The second one to finish has
        // surely begun after it.
        for (const int seen = vectors; vectors < seen + 2;) std::this_thread::yield();
    };
    for (int round = 0; round < 10; round++)
        for (const std::string name : {"take", "slow"})
            for (const std::string& change :
                 {"addtrack " + name + " 20000 @samplerate 48000", "track " + name + " clear",
                  "track " + name + " readappend " + file, "modifytrack " + name + " 30000",
                  "readtrack " + name + " " + file, std::string("movetrack 1 2")}) {
                send(container, change);
                // Sent after each change, so that the recorder goes on even if the change or a
                // full track has ended the recording.
                send(recorder, "record 1");
                host::settle();
                awaitVector();
            }
    over = true;
    audio.join();
    std::filesystem::remove(file);

    EXPECT_EQ(calls, 0);
    EXPECT_GT(heard, 0);
    EXPECT_EQ(posted, std::vector<std::string>{});
}

TEST_F(RealTime, noLockIsWaitedForAndNoSampleIsLost)
{
    send(container, "addtrack take 1000 @samplerate 48000");
    t_object* recorder = box("tavo.record~ c take @record 1");
    t_object* player = box("tavo.play~ c take @channels 1 @loop 1 @play 1");
    const auto vector = [&](double value) {
        // A thread of its own meets the locks that the test holds as a real audio thread would. If
        // a routine waited for one of them, join() would never return.
        std::thread([&] {
            std::ranges::fill(samples, value);
            performOnce(tavorecord_perform64, recorder, samples);
            performOnce(tavoplay_perform64, player, samples);
        }).join();
    };
    {
        const std::scoped_lock locks(maxTavo_registryMutex(),
                                     reinterpret_cast<TavoTrackClient*>(recorder)->lock,
                                     reinterpret_cast<TavoTrackClient*>(player)->lock);
        const TavoWriteGuard guard(content()->lock), listeners(track()->listenerLock);
        vector(1);
        // With the gate held, vectors 2 and 3 can't go into the track, so its size stays at the 64
        // frames of vector 1. They are kept, and follow once the gate is open.
        const TavoGateGuard gate(track());
        vector(2);
        vector(3);
        EXPECT_EQ(track()->size, 64);
    }
    vector(4);
    ASSERT_EQ(track()->size, 256);
    // The 256 frames are four vectors in order: frame 130 belongs to the third, as 130 / 64 + 1 =
    // 3.
    for (int i = 0; i < 256; i++) ASSERT_EQ(track()->data[i], i / 64 + 1) << i;
}
