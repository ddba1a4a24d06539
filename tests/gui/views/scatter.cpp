// Tests what a patch script can't count of a scatter plot: commits, atoms, the tracks that it keeps alive,
// and the points that it draws from a stored image.

#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "tests/gui/box/runningBox.h"

namespace {

/** A track of points that all lie in the middle of the picture. */
class Scatter : public RunningBox
{
protected:
    void show(int count)
    {
        tell(data, "removetrack level");
        tell(data, "addtrack points 20000 3 @matrixcolnames x y size");
        const float frame[] = {50, 50, 9};
        for (int i = 0; i < count; ++i) tavoTrack_writeFrames(track(), nullptr, frame, -1, 1, false);
        tavoTrack_changed(track());
        host::pass(200);
        for (const char* text :
             {"view 1 interface scatterplot", "view 1 paramcol size size", "cursor visible 0",
              "domain bounds 0 100", "view 1 bounds 0 100", "outputvalues 1"})
            tell(box, text);
        host::paint(box);
    }
};

}

TEST_F(Scatter, movingManyPointsCommitsOnceAndTellsOfTheFirst)
{
    show(10000);
    x()->views->getEditor(ViewIndex(0))->selectAll();
    std::vector<long> lengths;
    answer = [&](t_symbol* selector, std::span<t_atom> atoms) {
        if (selector == gensym("view")) lengths.push_back(long(atoms.size()));
    };
    const uint32_t before = track()->commits;
    host::sendMouse(box, "mousedown", {50, 50}, eLeftButton);
    host::sendMouse(box, "mousedrag", {60, 50}, eLeftButton);
    host::sendMouse(box, "mouseup", {60, 50}, eLeftButton);
    host::settle();

    EXPECT_EQ(track()->commits - before, 1u);
    EXPECT_EQ(tavoTrack_frameValues(track(), 9999)[0], 60);
    EXPECT_EQ(lengths, std::vector<long>{1 + 512}); // behind the view's number
}

TEST_F(Scatter, stampedPointsHaveTheirPlaceSizeAndColours)
{
    show(1000);
    tell(box, "view 1 paramdefault fillcolor 0");
    host::paint(box);
    EXPECT_GT(host::colourAt(box, {50, 50})->at(0), 240);
    EXPECT_LT(host::colourAt(box, {50, 50})->at(1), 10);
    EXPECT_LT(host::colourAt(box, {45, 50})->at(0), 10); // the edge
    EXPECT_EQ(host::colourAt(box, {43, 50})->at(1), 255);
}

TEST_F(Scatter, letsGoOfTracksThatAreNoLongerShown)
{
    show(1);
    tell(data, "addbuffer");
    const int before = track(1)->refCount;
    tell(box, "view 1 allbuffersvisible 1");
    EXPECT_GT(track(1)->refCount, before);
    tell(box, "view 1 allbuffersvisible 0");
    EXPECT_EQ(track(1)->refCount, before);
}
