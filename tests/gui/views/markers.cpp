// Tests views with more markers than a patch script can contain.

#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "editors/framework/interfaces/listeners.h"
#include "tests/gui/box/runningBox.h"

namespace {

/** The box shows markers with a duration and a label; marker i lies at i ms, and 100 ms make a pixel. */
class MarkersBox : public RunningBox, public WexaEditorSelectionListener
{
protected:
    MarkersBox()
    {
        tell(data, "removetrack level");
        tell(data, "addtrack marks 10001 1 @timetagged 1 @extradata label @matrixcolnames duration");
        const float duration = 0;
        for (double time = 0; time <= 10'000; ++time)
            tavoTrack_writeFrames(track(), &time, &duration, -1, 1, false);
        tavoTrack_changed(track());
        host::paint(box);
        host::pass(200);
    }

    WexaEditor& view() const { return *x()->views->getEditor(ViewIndex(0)); }
    void selectedIndicesChanged(const Indices&) override { ++selections; }

    int selections = 0;
};

}

TEST_F(MarkersBox, aLongMoveTellsEveryListenerOnce)
{
    tell(box, "view 1 set label 5 sought");
    tell(box, "view 1 selection bounds 0 1099");
    tell(box, "outputvalues 1");
    int commits = 0;
    tavoTrack_addListener(track(), &commits, [](void* count, auto...) { ++*static_cast<int*>(count); });
    view().selectionListeners.add(this);
    std::vector<long> lengths;
    answer = [&](t_symbol*, std::span<t_atom> atoms) {
        lengths.push_back(long(atoms.size()) - 2);
    }; // behind the view's number and the word

    host::sendMouse(box, "mousedown", {5, 50}, eLeftButton);
    host::sendMouse(box, "mousedrag", {25, 50}, eLeftButton);
    host::sendMouse(box, "mouseup", {25, 50}, eLeftButton);
    host::settle();
    EXPECT_EQ(commits, 1);
    EXPECT_EQ(selections, 1);
    EXPECT_EQ(lengths, (std::vector<long>{1022, 1022, 156}));
    // The moved marker comes after the one that has the same time.
    EXPECT_EQ(*tavoTrack_frameExtra(track(), 2005 - 1100 + 5 + 1), gensym("sought"));
    EXPECT_TRUE(std::is_sorted(track()->timeTags, track()->timeTags + track()->size));
    view().selectionListeners.clear();
    tavoTrack_removeListener(track(), &commits);
}

TEST_F(MarkersBox, oneOfManyMarkersInAPixelIsNeverLost)
{
    tell(box, "view 1 selection bounds 5100 9999");
    view().deleteSelection();
    tell(box, "view 1 set duration 5050 3000");
    host::pass(200);
    host::paint(box);
    EXPECT_EQ(host::colourAt(box, {70, 80})->at(0), 204);
    EXPECT_EQ(host::colourAt(box, {90, 80})->at(0), 255);
}
