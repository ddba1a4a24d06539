// How the host hears that a box's state has changed.

#include "tests/container/runningData.h"

#include <max/max.h>

namespace {

// Counts how often a box tells an attached object that it was `modified`, while the host's time is
// moved on by hand. notify() raises `told`, and toldWithin() lets the given milliseconds pass,
// returns the count and sets it back to 0. With `frees` set, notify() also frees the sender while
// it is still telling. Both variables outlive a test, so the fixture resets them.
int told = 0;
bool frees = false; // the box that told

void notify(void*, t_symbol*, t_symbol* message, void* sender, void*)
{
    if (message != gensym("modified")) return;
    told++;
    if (frees) object_free(sender);
}

class Snapshots : public RunningBoxes
{
protected:
    Snapshots()
    {
        t_class* c = class_new("host of states", nullptr, nullptr, sizeof(t_object), nullptr, 0);
        class_addmethod(c, asMethod(&notify), "notify", A_CANT, 0);
        listener = object_alloc(c);
        box = host::makeBox("box", "tavo snapped");
        object_attach_byptr(box, listener);
        told = 0;
        frees = false;
    }
    ~Snapshots() override { object_free(listener); }

    void edit() { send(box, "addbuffer"); }
    int toldWithin(double ms)
    {
        host::pass(ms);
        return std::exchange(told, 0);
    }

    void* listener;
    t_object* box;
};

}

TEST_F(Snapshots, comeAtMostOncePerPeriodAndOnlyAfterChanges)
{
    edit();
    EXPECT_EQ(toldWithin(3000), 0);
    object_attr_setlong(box, gensym("parameter_enable"), 1);
    // The edit made before `parameter_enable` was on is not lost, but told now.
    EXPECT_EQ(toldWithin(3000), 1);
    edit();
    edit();
    // Two edits within one period are told once.
    EXPECT_EQ(toldWithin(3000), 1);

    object_attr_setfloat(box, gensym("snaprate"), 100);
    edit();
    EXPECT_EQ(toldWithin(100), 1);
    object_attr_setfloat(box, gensym("snaprate"), 0);
    edit();
    EXPECT_EQ(toldWithin(3000), 0);
    object_attr_setfloat(box, gensym("snaprate"), 100);
    // The edit made at rate 0 was kept and is told once the rate is positive again, without a new
    // edit.
    EXPECT_EQ(toldWithin(100), 1);
}

TEST_F(Snapshots, neverComeAtRateZero)
{
    object_attr_setfloat(box, gensym("snaprate"), 0);
    object_attr_setlong(box, gensym("parameter_enable"), 1);
    edit();
    EXPECT_EQ(toldWithin(3000), 0);
}

TEST_F(Snapshots, mayEndTheBox)
{
    frees = true;
    object_attr_setlong(box, gensym("parameter_enable"), 1);
    edit();
    EXPECT_EQ(toldWithin(3000), 1);
    EXPECT_EQ(maxTavo_findByName(gensym("snapped")), nullptr);
}
