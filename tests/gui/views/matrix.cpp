// Tests that what is typed into a table can be taken back, which only code can ask for.

#include "core/track/frames.h"
#include "tests/gui/box/runningBox.h"

namespace {

class Table : public RunningBox
{
protected:
    Table()
    {
        for (const char* text : {"removetrack 1", "addtrack t 20 2 @timetagged 1", "track t append 10 1 2",
                                 "track t append 20 3 4", "track t append 30 5 6"})
            tell(data, text);
        tell(box, "view 1 interface matrix");
        view().setUndoTarget(&manager, false);
        host::paint(box);
    }

    WexaEditor& view() const { return *x()->views->getEditor(ViewIndex(0)); }
    /** Types into the selected row's cell; column 0 holds the times. */
    void type(int row, int column, const std::string& text)
    {
        view().setSelectedIndices({row}, false);
        view().setSelectedElements({column}, false, "column");
        const auto press = [&](int key, int character) {
            view().keyPressed(juce::KeyPress(key, 0, juce::juce_wchar(character)));
        };
        press(juce::KeyPress::returnKey, 0);
        for (const char c : text) press(c, c);
        press(juce::KeyPress::returnKey, 0);
        host::settle();
    }
    std::string content() const
    {
        std::string text;
        for (int i = 0; i < track()->size; ++i)
            for (const double value : {track()->timeTags[i], double(tavoTrack_frameValues(track(), i)[0]),
                                       double(tavoTrack_frameValues(track(), i)[1])})
                text += std::to_string(int(value)) + ' ';
        return text;
    }

    juce::UndoManager manager;
};

}

TEST_F(Table, TypedCellsAreTakenBackWhereTheirFramesAreNow)
{
    type(1, 1, "7");
    type(0, 0, "25"); // goes behind the second frame
    EXPECT_EQ(content(), "20 7 4 25 1 2 30 5 6 ");
    tell(data, "track t insert 0 5 0 0");
    view().undo();
    EXPECT_EQ(content(), "5 0 0 10 1 2 20 7 4 30 5 6 ");
    view().undo();
    EXPECT_EQ(content(), "5 0 0 10 1 2 20 3 4 30 5 6 ");
    view().redo();
    EXPECT_EQ(content(), "5 0 0 10 1 2 20 7 4 30 5 6 ");
}

TEST_F(Table, TimesAreTakenBackThatMoveTheLastFrame)
{
    type(0, 1, "7");
    type(2, 0, "5"); // the last frame becomes the first
    view().undo();
    EXPECT_EQ(content(), "10 7 2 20 3 4 30 5 6 ");
    type(0, 0, "50"); // and the first the last
    view().undo();
    view().undo();
    EXPECT_EQ(content(), "10 1 2 20 3 4 30 5 6 ");
}

TEST_F(Table, NothingIsTakenBackWhenTheFrameIsGone)
{
    type(1, 1, "7");
    tell(data, "track t remove 1 1");
    view().undo();
    EXPECT_EQ(content(), "10 1 2 30 5 6 ");
    EXPECT_FALSE(manager.canUndo() || manager.canRedo());
}

TEST_F(Table, CellsThatAreTypedAfterALossAreTakenBackEachInItsPlace)
{
    type(1, 1, "7");
    tell(data, "track t remove 1 1");
    type(0, 1, "8");
    type(1, 1, "9");
    view().undo();
    view().undo();
    EXPECT_EQ(content(), "10 1 2 30 5 6 ");
}
