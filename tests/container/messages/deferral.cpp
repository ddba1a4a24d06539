// Messages from the scheduler thread whose box is gone before the main thread comes to them.

#include "core/container/buffers.h"
#include "tests/container/runningData.h"

#include <thread>

using Deferral = RunningBoxes;

TEST_F(Deferral, theWorkIsDoneForThoseWhoStay)
{
    t_object* gone = host::makeBox("gone", "tavo common");
    host::makeBox("stays", "tavo common");
    MaxTavo* data = maxTavo_findByName(gensym("common"));
    host::onScheduler([=] {
        send(gone, "addbuffer");
        send(gone, "getnumbuffers");
    });
    host::deleteBox(gone);
    host::settle();
    EXPECT_EQ(data->container.numBuffers, 2);
    EXPECT_EQ(data->users, 1);
    EXPECT_EQ(data->holds, 0);
}

TEST_F(Deferral, theContainerEndsWithTheLastMessageForIt)
{
    t_object* gone = host::makeBox("gone", "tavo alone");
    MaxTavo* data = maxTavo_findByName(gensym("alone"));
    host::onScheduler([=] { send(gone, "addbuffer"); });
    host::deleteBox(gone);
    EXPECT_TRUE(object_islive(data));
    host::settle();
    EXPECT_FALSE(object_islive(data));
}

TEST_F(Deferral, aRowOfMessagesMeansTheSameAsOnTheMainThread)
{
    t_object* box = host::makeBox("box", "tavo ordered");
    TavoObj* x = &reinterpret_cast<TavoBox*>(box)->obj;
    host::onScheduler([=] {
        send(box, "addbuffer");
        send(box, "addbuffer");
        send(box, "clearbuffers");
        send(box, "addbuffer");
    });
    host::settle();
    EXPECT_EQ(tavoObj_container(x)->numBuffers, 2);
    EXPECT_EQ(tavoObj_bufferIndex(x), 1);
}

TEST_F(Deferral, messagesComeWhileTheBoxMoves)
{
    host::makeBox("west", "tavo west");
    host::makeBox("east", "tavo east");
    t_object* box = host::makeBox("box", "tavo west");
    std::atomic<bool> over = false;
    std::thread other([&] {
        while (!over)
            for (const char* message : {"addbuffer", "clearbuffers", "getnumbuffers"})
                object_method_typed(box, gensym(message), 0, nullptr, nullptr);
    });
    for (int i = 0; i < 200; i++) {
        send(box, i % 2 ? "refer west" : "refer east");
        send(box, i % 2 ? "verbose 0" : "verbose 1");
        host::settle(0);
    }
    over = true;
    other.join();
    host::deleteBox(box); // while its last messages wait
    host::settle();
    EXPECT_EQ(maxTavo_findByName(gensym("west"))->users, 1);
    EXPECT_EQ(maxTavo_findByName(gensym("west"))->holds, 0);
}
