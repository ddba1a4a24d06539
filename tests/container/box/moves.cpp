// A box that moves to another container listens to that container, once, and no longer to the old one.

#include "core/track/listeners.h"
#include "tests/container/runningData.h"

namespace {

class Moves : public RunningBoxes
{
protected:
    /** A container with a track and a box that stays there. */
    static TavoContainer& makeContainer(const char* name)
    {
        send(host::makeBox(name, std::string("tavo ") + name), "addtrack level 10");
        host::settle();
        return maxTavo_findByName(gensym(name))->container;
    }

    static int countListeners(const TavoContainer& container, const void* owner)
    {
        int count = 0;
        for (auto* l = tavoContainer_getTrack(&container, 0, 0)->listeners; l; l = l->next)
            count += l->owner == owner;
        return count;
    }
};

}

TEST_F(Moves, listenersGoAlong)
{
    TavoContainer& west = makeContainer("west");
    TavoContainer& east = makeContainer("east");
    const auto* const others = west.listeners; // the newest stands first
    t_object* box = host::makeBox("box", "tavo west");
    EXPECT_NE(west.listeners, others);

    for (const char* message : {"refer east", "name east"}) {
        SCOPED_TRACE(message);
        send(box, message);
        host::settle();
        EXPECT_EQ(west.listeners, others);
        EXPECT_EQ(countListeners(west, box), 0);
        EXPECT_EQ(countListeners(east, box), 1);

        const auto* const newest = east.listeners;
        for (const char* again : {"refer east", "name east", "refer nowhere"}) send(box, again);
        host::settle();
        EXPECT_EQ(east.listeners, newest);
        EXPECT_EQ(countListeners(east, box), 1);
        send(box, "refer west");
    }
}
