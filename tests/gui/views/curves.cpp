// Tests curves with more points, or stranger ones, than a patch script can contain.

#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "editors/container/toolSet.h"
#include "tests/gui/box/runningBox.h"

namespace {

/** The box shows a time-tagged track with the values -1 to 1; point i lies at i ms. */
class CurveBox : public RunningBox
{
protected:
    void show(const std::vector<float>& values)
    {
        tell(data, "addtrack level 100000 1 @timetagged 1");
        for (size_t i = 0; i < values.size(); ++i) {
            const double time = double(i);
            tavoTrack_writeFrames(track(), &time, &values[i], -1, 1, false);
        }
        tavoTrack_changed(track());
        host::paint(box);
        host::pass(200);
        for (const char* text :
             {"view 1 interface bpf", "view 1 thickness 1", "view 1 bounds -1 1", "outputvalues 1"})
            tell(box, text);
    }

    void mouse(const char* event, double x, double y) const
    {
        host::sendMouse(box, event, {x, y}, eLeftButton);
        host::settle();
    }

    bool isInked(double x, double y) const
    {
        host::paint(box);
        return host::colourAt(box, {x + 1, y + 1})->at(1) < 200;
    }
};

}

TEST_F(CurveBox, aLongEditCommitsOnceAndIsToldInWholePoints)
{
    show(std::vector<float>(2000, 0));
    int commits = 0;
    tavoTrack_addListener(track(), &commits, [](void* count, auto...) { ++*static_cast<int*>(count); });
    std::vector<long> lengths;
    answer = [&](t_symbol*, std::span<t_atom> atoms) {
        lengths.push_back(long(atoms.size()) - 2);
    }; // behind the view's number and the word

    tell(box, "view 1 selection bounds 0 1099");
    mouse("mousedown", 25, 50);
    mouse("mousedrag", 25, 25);
    mouse("mouseup", 25, 25);
    EXPECT_EQ(commits, 1);
    EXPECT_EQ(lengths, (std::vector<long>{1020, 1020, 1020, 240}));
    EXPECT_EQ(tavoTrack_frameValues(track(), 1099)[0], 0.5f);

    lengths.clear();
    host::sendKey(box, JKEY_DELETE, 0, 0);
    host::settle();
    EXPECT_EQ(lengths, (std::vector<long>{1022, 78}));
    EXPECT_EQ(track()->size, 900);
    tavoTrack_removeListener(track(), &commits);
}

TEST_F(CurveBox, oneOfManyPointsInAPixelIsNeverLost)
{
    std::vector<float> values(50'000, 0);
    values[25'100] = 0.8f;
    values[10'000] = NAN;
    values[10'001] = INFINITY;
    show(values);
    for (const std::string shape : {"lines", "envelope", "steps", "linesteps", "peaks", "zeropeaks"}) {
        tell(box, "view 1 shape " + shape);
        EXPECT_TRUE(isInked(50, 20)) << shape;
        EXPECT_FALSE(isInked(48, 20) || isInked(52, 20) || isInked(50, 5) || isInked(20, 20)) << shape;
    }
}

TEST_F(CurveBox, aValueThatCantBeDrawnIsPinnedToTheTopAndNoBound)
{
    show({2e9f, 3e9f, NAN, 4e9f, 4e9f});
    tell(box, "view 1 autobounds minmax");
    EXPECT_EQ(x()->views->getEditor(ViewIndex(0))->getValueBounds(), (ValueRange{2e9, 4e9}));
    tell(box, "view 1 shape peaks");
    EXPECT_TRUE(isInked(50, 30));
    EXPECT_FALSE(isInked(25, 30));
}

TEST_F(CurveBox, theContinuousPencilDrawsEveryFivePixels)
{
    show({0, 0});
    x()->views->editors().tools().setTool(int(ToolKind::continuousDraw));
    mouse("mousedown", 20, 20);
    mouse("mousedrag", 24, 24);
    EXPECT_EQ(track()->size, 3);
    mouse("mousedrag", 25, 24);
    mouse("mousedrag", 40, 30);
    mouse("mouseup", 40, 30);
    EXPECT_EQ(track()->size, 5);
    EXPECT_EQ(x()->views->getEditor(ViewIndex(0))->getSelectionData(), (Indices{1, 2, 3}));
}
