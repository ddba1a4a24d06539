// Tests the text field as a field of several lines, which no view of the package uses.

#include "editors/widgets/textField.h"
#include "tests/gui/box/runningBox.h"

namespace {

using Key = juce::KeyPress;

struct Field : RunningBox, EditorTextFieldListener
{
    Field()
    {
        text.setBounds(0, 0, 100, 60);
        text.setMultiLine(true);
        text.setReturnKeyStartsNewLine(true);
        text.addListener(this);
    }
    void editorTextFieldTextChanged(EditorTextField&) override { told += "changed "; }
    void editorTextFieldEscapeKeyPressed(EditorTextField&) override { told += "escape "; }
    void editorTextFieldFocusLost(EditorTextField&) override { told += "left "; }

    EditorTextField text{*x()->views->editors().getListener()};
    std::string told;
};

}

TEST_F(Field, LinesAreBrokenAtWordsAndTheCaretMovesBetweenThem)
{
    text.insertTextAtCaret("first\r\nsecond line that is too long");
    const int height = text.getTextHeight();
    EXPECT_GE(height, 3 * 14);
    EXPECT_LE(text.getTextWidth(), 100);

    text.setCaretPosition(8); // after "se"
    for (const int key : {Key::upKey, Key::endKey}) text.keyPressed(Key(key));
    EXPECT_EQ(text.getCaretPosition(), 5);
    text.keyPressed(Key(Key::returnKey));
    EXPECT_TRUE(text.getText().startsWith("first\n\nsecond"));
    EXPECT_GT(text.getTextHeight(), height);
    for (const int key : {Key::pageDownKey, Key::pageDownKey, Key::homeKey}) text.keyPressed(Key(key));
    EXPECT_EQ(text.getText()[text.getCaretPosition() - 1], ' '); // a broken line's start

    text.setMultiLine(false);
    text.setText({});
    text.insertTextAtCaret("a\nb");
    EXPECT_EQ(text.getText(), "a b");
    const int oneLine = text.getTextHeight();
    text.setText("a\nb"); // as a label may hold it
    EXPECT_EQ(text.getTextHeight(), oneLine);
}

TEST_F(Field, UndoBringsTheFontsBack)
{
    text.insertTextAtCaret("small");
    const int height = text.getTextHeight();
    text.setFont(juce::Font(30));
    text.insertTextAtCaret("LARGE");
    EXPECT_GT(text.getTextHeight(), height);
    text.keyPressed(Key('z', juce::ModifierKeys::commandModifier, 0));
    EXPECT_EQ(text.getTextHeight(), height);
    text.applyFontToAllText(juce::Font(30));
    EXPECT_GT(text.getTextHeight(), height);
}

TEST_F(Field, ListenersHearAtOnceAndNoMoreWhenTheFieldIsDeleted)
{
    text.insertTextAtCaret("a");
    text.keyPressed(Key(Key::escapeKey));
    text.focusLost(juce::Component::focusChangedDirectly);
    EXPECT_EQ(told, "changed escape left ");

    struct Deleter : EditorTextFieldListener
    {
        void editorTextFieldTextChanged(EditorTextField& field) override { delete &field; }
    } deleter;
    auto* other = new EditorTextField(*x()->views->editors().getListener());
    other->addListener(this);
    other->addListener(&deleter);
    told.clear();
    other->insertTextAtCaret("a");
    EXPECT_EQ(told, "");
}

TEST_F(Field, AnEmptyFieldShowsItsHint)
{
    const auto hasRed = [&] {
        const juce::Image picture = text.createComponentSnapshot(text.getLocalBounds());
        for (int i = 0; i < 100 * 60; ++i)
            if (const juce::Colour colour = picture.getPixelAt(i % 100, i / 100);
                colour.getRed() > 200 && colour.getBlue() < 50)
                return true;
        return false;
    };
    text.setTextToShowWhenEmpty("name", juce::Colours::red);
    text.focusGained(juce::Component::focusChangedDirectly);
    EXPECT_TRUE(hasRed());
    text.insertTextAtCaret("x");
    EXPECT_FALSE(hasRed());
}

TEST_F(Field, LosingTheFocusEndsAStepOfUndoAndHidesTheCaret)
{
    text.keyPressed(Key('a', {}, 'a'));
    text.needsRedraw = false;
    text.focusLost(juce::Component::focusChangedDirectly);
    EXPECT_TRUE(text.needsRedraw);
    text.focusGained(juce::Component::focusChangedDirectly);
    text.keyPressed(Key('b', {}, 'b'));
    text.keyPressed(Key('z', juce::ModifierKeys::commandModifier, 0));
    EXPECT_EQ(text.getText(), "a");
}

TEST_F(Field, ABarOfTimesKeepsItsPlace)
{
    ViewScrollBar bar(false, [] {});
    bar.setBounds(0, 0, 200, 10);
    bar.setRange({1000, 2000}, 100, 10);
    bar.setCurrentRangeStart(1500);
    bar.setRange({1000, 2000}, 200, 10);
    EXPECT_EQ(bar.getStart(), 1500);
    bar.setRange({1000, 1600}, 200, 10);
    EXPECT_EQ(bar.getStart(), 1400);
}
