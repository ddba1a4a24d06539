// Tests which locks the objects for scripts hold while they change a container. A listener of a track checks
// them, since it is called during the change.

#include "tests/objects/patch.h"

#include <gtest/gtest.h>

#include <future>

namespace {

struct Bridge : testing::Test, Patch
{
    Bridge()
    {
        addSound("a", 10, 1000, [](int i) { return i; });
        js = host::makeForScripts("tavo.javascript", atomsOf("c"));
    }
    ~Bridge() override { object_free(js); }

    /** Calls the function at each commit of the track while the message runs. */
    void during(t_object* to, const char* message, std::function<void()> look)
    {
        const TavoTrackHold hold(track());
        TavoTrack* watched = track();
        tavoTrack_addListener(watched, &look, [](void* f, TavoTrack*, int, int, uint32_t) {
            (*static_cast<std::function<void()>*>(f))();
        });
        send(to, message);
        tavoTrack_removeListener(watched, &look);
    }

    t_object* js;
};

}

TEST_F(Bridge, nobodyReadsWhileABufferIsCut)
{
    int excluded = 0;
    during(js, "cutbuffer 1 2 4", [&] {
        excluded += std::async(std::launch::async, [&] {
                        const bool entered = tavoContainer_tryLockRead(content());
                        if (entered) tavoContainer_unlock(content());
                        return !entered;
                    }).get();
    });
    EXPECT_EQ(excluded, 1);
    EXPECT_EQ(track()->size, 8);
}

TEST_F(Bridge, aTrackOfTheClipboardIsHeldWhileItIsPasted)
{
    send(container, "track a maxsize 100");
    t_object* bridge = host::makeForScripts("tavotrack.javascript", atomsOf("c 1 a"));
    // A buffer into a track, and a track into a buffer.
    for (const bool intoTrack : {true, false}) {
        send(intoTrack ? js : bridge, intoTrack ? "copybuffer 1" : "copy");
        const TavoTrack* source = tavoContainer_getTrack(&TavoClipboardGuard()->container, 0, 0);
        int references = 0;
        during(intoTrack ? bridge : js, intoTrack ? "paste" : "pastebuffer 1",
               [&] { references = source->refCount; });
        EXPECT_EQ(references, 2) << intoTrack;
    }
    object_free(bridge);
}
