// Selections, the rubber band and timers, apart from any view.

#include "editors/framework/editing/indexSelection.h"
#include "editors/framework/editing/rubberBand.h"
#include "editors/framework/editor/timer.h"

#include <gtest/gtest.h>

TEST(IndexSelection, HoldsEachExistingIndexOnce)
{
    IndexSelection selection;
    selection.assign({4, 1, 4, -2, 10}, false, 10);
    EXPECT_EQ(selection.indices(), (std::vector{1, 4}));
    selection.assign({1, 3, 2, 4, 7, 6, 8, 2000000000, 5}, true, 10);
    EXPECT_EQ(selection.indices(), (std::vector{1, 2, 3, 4, 8, 9}));
    EXPECT_EQ(selection.runsFromLast(), (std::vector<FrameRange>{{8, 2}, {1, 4}}));

    selection.makeRoomAt(3);
    selection.prune(10);
    EXPECT_EQ(selection.indices(), (std::vector{1, 2, 4, 5, 9}));
    EXPECT_FALSE(selection.contains(3) || selection.contains(10) || selection.contains(-1));
}

TEST(RubberBand, TheGrabbedEndFollowsThePointer)
{
    struct Case
    {
        ValueRange before;
        double press;
        std::vector<double> pointer;
        ValueRange after;
    };
    const Case cases[] = {
        {{}, 100, {150, 200}, {100, 200}},
        {{}, 100, {200, 150, 100, 50}, {50, 100}},
        {{}, 100, {60}, {60, 100}},
        {{}, 100, {60, 90, 130}, {100, 130}},
        {{}, 100, {900}, {100, 500}},
        {{100, 200}, 150, {170}, {100, 170}},
        {{100, 200}, 120, {110}, {110, 200}},
        {{100, 200}, 120, {190, 260}, {200, 260}},
        {{100, 200}, 180, {120, 40}, {40, 100}},
        {{0.2, 0.8}, 0.35, {0.4}, {0.4, 0.8}},
    };
    for (const Case& c : cases) {
        RubberBand band;
        band.range = c.before;
        band.press(c.press, true);
        EXPECT_EQ(band.anchor, c.press);
        for (const double pointer : c.pointer) band.drag(pointer, {0, 500});
        EXPECT_EQ(band.range, c.after) << "from " << c.press << " to " << c.pointer.back();
    }
}

namespace {

struct ManualClock : EditorClock
{
    ManualClock() { EditorTimer::setClock(this); }
    ~ManualClock() override { EditorTimer::setClock(nullptr); }
    double now() const override { return time; }
    void setAlarm(double delay) override { alarm = time + delay; }
    void clearAlarm() override { alarm.reset(); }

    void runUntil(double end)
    {
        while (alarm && *alarm <= end) {
            time = *alarm;
            EditorTimer::fireDueTimers();
        }
    }

    double time = 0;
    std::optional<double> alarm;
};

}

TEST(EditorTimer, TicksInOrderAndMayDeleteItself)
{
    ManualClock clock;
    std::vector<double> ticks;
    EditorTimer steady([&] { ticks.push_back(clock.time); });
    EditorTimer once([&] { ticks.push_back(-clock.time); });
    std::unique_ptr<EditorTimer> doomed;
    doomed = std::make_unique<EditorTimer>([&] { doomed.reset(); });
    steady.startTimer(100);
    once.startOnce(150);
    doomed->startTimer(120);

    clock.runUntil(350);
    EXPECT_EQ(ticks, (std::vector<double>{100, -150, 200, 300}));
    EXPECT_EQ(doomed, nullptr);
    steady.stopTimer();
    EXPECT_FALSE(clock.alarm);
}
