// Tests the common part of the boxes that work on tracks, where a patch script can't show it.

#include "host/src/patchers.h"
#include "objects/client/trackHandOver.h"
#include "tests/objects/patch.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// Sends messages to track boxes in a running host and looks at what they leave behind. One test
// changes a box's reference on a second thread while the main thread makes and frees the
// containers it refers to. Another follows the reference counts of tracks through a hand-over. The
// last two check that a patcher gets one hidden box and that the assist texts suit the outlets.
struct TrackClient : testing::Test, Patch
{};

}

TEST_F(TrackClient, containersComeAndGoWhileAnotherThreadChangesTheReference)
{
    t_object* client = box("tavo.track one 1 @verbose 0");
    std::atomic<bool> over = false;
    std::thread other([&] {
        // The flag is read only between rounds of five messages. So the client ends on "refer one"
        // and "bufferindex 1", whenever the loop below finishes, and the last check can rely on
        // the name "one".
        while (!over)
            for (const char* message :
                 {"refer two", "getsize", "bufferindex 2", "refer one", "bufferindex 1"}) {
                send(client, message);
                std::this_thread::yield();
            }
    });
    for (int i = 0; i < 200; i++) {
        t_object* made = box(i % 2 ? "tavo one" : "tavo two");
        send(made, "addtrack a");
        host::deleteBox(made);
    }
    over = true;
    other.join();
    send(box("tavo one"), "addtrack a");
    EXPECT_EQ(object_attr_getlong(client, gensym("connected")), 1);
}

TEST_F(TrackClient, theReaderOfAHandOverKeepsItsTrackUntilItTakesTheNext)
{
    for (const char* name : {"a", "b", "d"}) send(container, std::string("addtrack ") + name);
    int heard = 0;
    TavoTrackHandOver handOver(
        &heard, [](void* count, TavoTrack*, int, int, uint32_t) { ++*static_cast<int*>(count); });
    const auto references = [&] {
        return std::vector<int>{track(0)->refCount, track(1)->refCount, track(2)->refCount};
    };

    EXPECT_TRUE(handOver.setTrack(track(0)));
    EXPECT_FALSE(handOver.setTrack(track(0)));
    EXPECT_EQ(handOver.swapIn(), track(0));
    handOver.setTrack(track(1));
    handOver.setTrack(track(2));
    handOver.collect();
    // The container holds one reference to each track. Track 0 has a second one because the reader
    // took it, and track 2 because it waits to be taken. Track 1 was replaced before any swapIn(),
    // so collect() let it go.
    EXPECT_EQ(references(), (std::vector{2, 1, 2})) << "what was never taken has gone";
    EXPECT_EQ(handOver.swapIn(), track(2));
    EXPECT_EQ(references(), (std::vector{2, 1, 2})) << "the reader releases nothing";
    handOver.collect();
    EXPECT_EQ(references(), (std::vector{1, 1, 2}));

    // All three tracks change, but only track 2, the last one set, still has the listener.
    for (int i = 0; i < 3; i++) tavoTrack_changed(track(i));
    EXPECT_EQ(heard, 1);
}

TEST_F(TrackClient, aPatcherGetsOneHiddenBox)
{
    const std::vector<t_object*>& all = host::top().boxes;
    t_object* client = box("tavo.track");
    const size_t before = all.size();
    tavo_ensureHiddenBox(client, "");
    tavo_ensureHiddenBox(container, "");
    ASSERT_EQ(all.size(), before + 1);
    EXPECT_EQ(object_classname(all.back()), gensym("tavo"));
}

TEST_F(TrackClient, assistTextsFollowTheOutletsThatABoxHas)
{
    const std::tuple<const char*, long, const char*> cases[] = {
        {"tavo.play", 2, "event track index"},
        {"tavo.play c @outputindex 1", 2, "event index"},
        {"tavo.play c @outputindex 1 @outputlabels yes", 2, "event label"},
        {"tavo.play~ c @channels 3", 2, "(signal) channel 3"},
        {"tavo.play~", 2, "event position"},
        {"tavo.record~ 2", 1, "outputs a bang when the track is full"},
        {"tavo.track", 3, ""},
    };
    for (const auto& [text, outlet, expected] : cases) {
        t_object* made = box(text);
        constexpr long isOutlet = 2;
        // The "?" makes sure that the last case passes only if the method writes an empty text.
        char told[512] = "?";
        object_method(made, gensym("assist"), nullptr, isOutlet, outlet, told);
        EXPECT_STREQ(told, expected) << text;
    }
}
