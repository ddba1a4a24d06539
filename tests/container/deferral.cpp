// Messages from the scheduler thread whose box is gone before the main thread comes to them.
#include "container/clipboard.h"
#include "container/tavoBox.h"
#include "core/containerBuffers.h"
#include "runningData.h"

namespace {

class Deferral : public RunningData
{
protected:
    Deferral()
    {
        tavoClipboard_init();
        tavo_initClass();
    }
};

void send(t_object* box, const char* message)
{
    host::send(box, 0, gensym(message), 0, nullptr);
}

}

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
