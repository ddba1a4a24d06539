// Tests what the container of the editors offers to code, and no message of the box reaches.

#include "core/track/time.h"
#include "editors/container/cursor.h"
#include "editors/container/domainEngine.h"
#include "editors/container/modifiedSettings.h"
#include "editors/container/toolSet.h"
#include "editors/container/valueAxes.h"
#include "editors/framework/drawing/colours.h"
#include "editors/framework/editing/domainEnd.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/interfaces/waveInterface.h"
#include "editors/widgets/toolbar.h"
#include "gui/properties/properties.h"
#include "gui/tables/registry.h"
#include "tests/gui/box/runningBox.h"

namespace {

using Samples = std::vector<float>;

// Runs a live box and works its container of editors through direct calls, then checks state or
// the pixels of a snapshot. A test reaches the container by editors() and a single editor by
// view(), whose index counts from 0. Data and most views are set up by tell(), which lets the host
// settle before it returns; after a direct call, a test settles or paints by itself where the
// check needs it. The fixture is also the owner that a toolbar asks for its tools and its active
// editor, so a toolbar can be built on it without the box.
class Editors : public RunningBox, public ToolbarOwner
{
protected:
    EditorContainer& editors() const { return x()->views->editors(); }
    WexaEditor& view(int index = 0) const { return *editors().getEditor(ViewIndex(index)); }
    /** How dark a pixel of the whole container is. */
    float darknessAt(int px, int py) const
    {
        // Takes a new snapshot of the whole container for each call, so two calls around a change
        // can be compared. The coordinates are those of the container, not of the box.
        return 1 - editors()
                       .createComponentSnapshot(editors().getLocalBounds())
                       .getPixelAt(px, py)
                       .getBrightness();
    }

    int getToolNumber() const override { return 0; }
    // getToolNumber() offers no tools, so a call here is an error; ADD_FAILURE records it and lets
    // the test run on.
    void chooseTool(int) override { ADD_FAILURE() << "a toolbar without tools chose one"; }
    WexaEditor* getActiveEditor() const override { return &view(); }
    void toolbarDepthChanged() override {}
};

}

TEST_F(Editors, TabsMayStandBelowTheirViews)
{
    // The strip of 20 pixels begins at height - 20, so height - 17 is its fourth row and height -
    // 2 its last but one.
    const int height = editors().getHeight();
    editors().changeSettings([](ContainerSettings& settings) {
        settings.tabs = {
            .visible = true, .size = 20, .position = Edge::bottom, .background = juce::Colours::black};
    });
    EXPECT_GT(darknessAt(30, height - 17), 0.5); // the tab is open towards the view above it …
    EXPECT_LT(darknessAt(30, height - 2), 0.5);  // … and there is room below it
    EXPECT_EQ(view().getY(), 0);
}

TEST_F(Editors, AToolbarWithoutToolsHasTheInterfacesAlone)
{
    const ToolbarSettings settings;
    EditorToolbar toolbar(editors(), *this, settings, false);
    toolbar.setSize(300, 30);
    toolbar.containerChanged();
    // Kept as a std::string, so that the check at the end compares text and not pointers.
    const std::string before = view().getInterface()->name;
    const juce::Point<float> pixel(40, 10); // the second button
    const auto source = juce::Desktop::getInstance().getMainMouseSource();
    // The press is handed straight to the toolbar. The five zeros are pressure, orientation,
    // rotation and the two tilts; the rest says that one click began at this same pixel and was
    // not dragged.
    toolbar.mouseDown({source,
                       pixel,
                       juce::ModifierKeys::leftButtonModifier,
                       0,
                       0,
                       0,
                       0,
                       0,
                       &toolbar,
                       &toolbar,
                       {},
                       pixel,
                       {},
                       1,
                       false});
    host::settle();
    EXPECT_NE(view().getInterface()->name, before);
}

TEST_F(Editors, ModifiedSettingsAreNamed)
{
    // A second container, which shares only the listener with that of the box, so its settings are
    // still untouched when the first check runs.
    EditorContainer container(editors().getListener());
    EXPECT_TRUE(getModifiedSettings(container).tabs.empty());
    container.changeSettings([](ContainerSettings& settings) {
        settings.vertical = true;
        settings.opacity = 1;
        settings.domainRuler.background = juce::Colours::red;
    });
    const ModifiedSettings modified = getModifiedSettings(container);
    const auto textOf = [](const ModifiedSettings::Names& names) {
        std::string text;
        // Puts a space after each name, the last one too, which is why the expected texts end in
        // one. They hold the names of properties, such as orientation for the field vertical.
        for (const std::string name : names) text += name + ' ';
        return text;
    };
    EXPECT_EQ(textOf(modified.container), "orientation opacity ");
    EXPECT_EQ(textOf(modified.domainRuler), "bgcolor ");
}

TEST_F(Editors, ATimeIsBroughtToAPixel)
{
    tell(data, "track level size 100");
    editors().setDomain({20, 60});
    // The start stays at 20 and the time 40 goes to a quarter of the length. A quarter then spans
    // 20, the whole 80, and the end comes to 100.
    adjustZoomForEnd(view(), 40, view().getAxes().length / 4.);
    EXPECT_DOUBLE_EQ(editors().getVisibleDomainStart(), 20);
    EXPECT_NEAR(editors().getVisibleDomainEnd(), 100, 1e-6);
}

TEST_F(Editors, AnotherEditorTakesThePlaceOfTheOpenOne)
{
    tell(data, "addtrack curves 10 3 @timetagged 1");
    // Two frames of a time and three values each: 1 2 3 at time 0 and 3 2 1 at time 50.
    tell(data, "track curves append 0 1 2 3 50 3 2 1");
    // Messages count views from 1 and ViewIndex from 0, so this is view(1) below.
    tell(box, "view 2 interface multibpf");
    WexaEditor& curves = view(1);
    EXPECT_EQ(curves.setParentEditor(nullptr), nullptr);
    host::paint(box);
    // Five pixels above the lower edge lies the third column, so the editor that opens has column
    // index 2.
    curves.toolDoubleClickAt({50, curves.getHeight() - 5}, true, false);
    WexaEditor* open = curves.getOpenedEditor();
    ASSERT_TRUE(open);
    ASSERT_EQ(open->getColumnIndex(), 2);
    auto next = editors().createEditor(open->data, open->getInterface());
    // The plain pointer is taken before the move empties next, and identifies the new editor
    // afterwards.
    WexaEditor* shown = next.get();
    // The call gives back the editor that was open. The returned pointer is a temporary which ends
    // with this statement, so open is not used after it.
    EXPECT_EQ(curves.setParentEditor(std::move(next)).get(), open);
    EXPECT_EQ(curves.getOpenedEditor(), shown);
    // Nobody told the new editor its column: it takes it over from the one it replaces.
    EXPECT_EQ(shown->getColumnIndex(), 2);
}

TEST_F(Editors, ShadesOfColumnsFollowTheirWeights)
{
    const auto alphaOf = [&](int column) {
        return getColumnColour(view(), ColourMode::foreshades, column, 0).getFloatAlpha();
    };
    // Gives a single weight, for column 0. Column 1 has none and gets the lowest shade, about
    // 0.03.
    view().setHighlight({0.5});
    EXPECT_NEAR(alphaOf(0), 0.5, 0.01);
    EXPECT_NEAR(alphaOf(1), 0.03, 0.01); // never quite out of sight
}

TEST_F(Editors, TheFullDescriptionNamesDefaultsToo)
{
    EXPECT_TRUE(view().getFullInterfaceDescription().startsWith("interface wave"));
    // Neither the fixture nor this test sets a font size, so the 10 has to come from the defaults.
    EXPECT_TRUE(view().getFullInterfaceDescription().contains("fontsize 10"));
}

TEST_F(Editors, BoundsAndDomainAreWrittenApart)
{
    const auto darkRows = [&](int from, int to) {
        int count = 0;
        // A row counts once if either of two nearby pixels is dark, so a gap in a character at one
        // of them does not hide the row.
        for (int py = from; py < to; ++py) count += darknessAt(4, py) > 0.1 || darknessAt(6, py) > 0.1;
        return count;
    };
    // The samples are all 0.5, far below a range of 8 to 9, so nothing of the line can be mistaken
    // for text.
    view().setBounds(ValueRange{8, 9}); // the line is out of sight
    EXPECT_EQ(darkRows(0, 24), 0);
    editors().changeViews(ViewIndex(0), {.views = RefreshedViews::addressed}, [](WexaEditor& shown) {
        shown.setShowExtraInfo(true);
        shown.setShowValueAxis(true);
    });
    // The two texts have rows of their own, 0 to 11 and 13 to 23; row 12 is not looked at.
    EXPECT_GT(darkRows(0, 12), 0);
    EXPECT_GT(darkRows(13, 24), 0);
}

TEST_F(Editors, ATableMayBeRegisteredUnderItsOwnName)
{
    // Static because the view keeps the address of this very table, as the checks below show, and
    // the box lives on until the fixture is destroyed, after the locals of the test are gone.
    static WexaWaveInterface table =
        static_cast<const WexaWaveInterface&>(*itavo_findGuiInterface(gensym("wave")));
    table.name = "mine";
    table.getSample = [](WexaData, int, int) { return 0.25f; };
    itavo_registerGuiInterface("mine", table);
    EXPECT_TRUE(itavo_trackSupportsInterface(track(), gensym("mine")));
    x()->views->changeViewInterface(ViewIndex(0), table);
    host::settle();
    EXPECT_EQ(view().getInterface(), &table);
    tell(data, "addtrack other"); // the view is bound anew, and stays
    EXPECT_EQ(view().getInterface(), &table);
}

TEST_F(Editors, ARingGoesOnAtItsOldTime)
{
    tell(data, "addtrack level 3 @ring 1");
    tell(data, "track level append 1 2 3");
    const WexaGuiInterface& table = *view().getInterface();
    // The three frames now have the times 500, 501 and 502. The next one gets 503 and pushes out
    // the oldest, so the ring then starts at 501.
    table.setRingTimeOffset(view().data, 500);
    EXPECT_EQ(tavoTrack_getFrameTime(track(), 0), 500);
    tell(data, "track level append 4");
    EXPECT_EQ(tavoTrack_getFrameTime(track(), 2), 503);
    EXPECT_EQ(view().getRingTimeOffset(view().data), 501);
}

TEST_F(Editors, SelectedSamplesAreDeletedAndZerosFillTheEnd)
{
    tell(data, "addtrack level 10 2");
    for (const char* text : {"track level append 1 -1", "track level append 2 -2", "track level append 3 -3"})
        tell(data, text);
    // The cases build on each other. Of the frames (1, -1), (2, -2), (3, -3), multiwave deletes
    // the first two with both columns, which moves (3, -3) to the front. On that, wave deletes two
    // frames of the first column alone: its 3 goes and the -3 beside it stays.
    const std::pair<const char*, Samples> cases[] = {{"multiwave", {3, -3, 0, 0, 0, 0}},
                                                     {"wave", {0, -3, 0, 0, 0, 0}}};
    for (const auto& [interface, left] : cases) {
        tell(box, std::string("view 1 interface ") + interface);
        // The selection begins before the first frame and its end is exclusive, so just the frames
        // 0 and 1 are deleted.
        view().setSelectedIndices({-5, 2}, true);
        view().deleteSelection();
        host::settle();
        EXPECT_EQ(Samples(track()->data, track()->data + 6), left) << interface;
        view().clearSelection();
        view().deleteSelection(); // changes nothing
    }
}

TEST_F(Editors, TheBoxAnswersItsPropertiesToCode)
{
    editors().setDomain({20, 60});
    std::vector<std::string> answers;
    // Called by the receiver that the fixture connects to the first outlet. It refers to the local
    // answers, and the fixture drops it before the host stops.
    answer = [&](t_symbol* selector, std::span<t_atom> atoms) {
        answers.push_back(selector->s_name + (" " + host::textOf(long(atoms.size()), atoms.data())));
    };
    EXPECT_TRUE(itavo_outputProperty(x(), gensym("domain"), gensym("range")));
    EXPECT_TRUE(itavo_outputProperty(x(), gensym("ruler"), gensym("size")));
    EXPECT_FALSE(itavo_outputProperty(x(), gensym("ruler"), gensym("nothing")));
    host::settle();
    // The range is 60 - 20 = 40. The unknown property returned false and sent nothing, so there
    // are two answers and not three.
    EXPECT_EQ(answers, (std::vector<std::string>{"domain range 40.", "ruler size 15"}));
    editors().getListener()->postError("it failed");
    // Compares the whole list, so this also fails if the host posted anything since the fixture
    // was started.
    EXPECT_EQ(posted, std::vector<std::string>{"it failed"});
}

TEST_F(Editors, ListenersOutsideHearOnceOfABatch)
{
    struct Outside : WexaContainerListener
    {
        void containerChanged() override { ++changes; }
        int changes = 0;
    } outside;
    editors().addContainerListener(&outside);
    // Adding the same listener again has no effect: the tool change below is heard once, and one
    // removal at the end is enough.
    editors().addContainerListener(&outside);
    editors().tools().setTool(2);
    EXPECT_EQ(outside.changes, 1);
    {
        // Holds notifications back until its scope ends. The count is still 1 inside after two
        // refreshes, and rises by one for both when the batch is destroyed.
        const EditorContainer::Batch batch(editors());
        editors().refreshEditors(allViews, Stale::dataAndRuler);
        editors().refreshEditors(allViews, Stale::dataAndRuler);
        EXPECT_EQ(outside.changes, 1);
    }
    EXPECT_EQ(outside.changes, 2);
    // Needed before outside goes out of scope, since the container of the box lives longer than
    // this local.
    editors().removeContainerListener(&outside);
}

TEST_F(Editors, SuspendedLayersAreReportedOnceAtTheEnd)
{
    std::vector<EditorLayer> changed;
    // Puts the callback of the test in place and keeps the one that was set. It must go back at
    // the end, as the lambda refers to the local changed.
    const auto report =
        std::exchange(editors().onLayerChanged, [&](EditorLayer layer) { changed.push_back(layer); });
    editors().setRepaintSuspended(true);
    // Three repaints while suspended leave a single entry for the background once the suspension
    // is lifted.
    for (int i = 0; i < 3; ++i) editors().repaintContainer();
    EXPECT_TRUE(changed.empty());
    editors().setRepaintSuspended(false);
    EXPECT_EQ(changed, std::vector{EditorLayer::background});
    editors().onLayerChanged = report;
}

TEST_F(Editors, ViewsAreTakenOutAlive)
{
    EditorContainer other(editors().getListener());
    EditorContainer::Editors views;
    views.push_back(other.createEditor(view().data, view().getInterface()));
    const WexaEditor* moved = views[0].get();
    other.setEditors(std::move(views));
    // The editors come back with their ownership: same address, no parent component, and none left
    // in the container.
    views = other.removeAllEditors();
    ASSERT_EQ(views.size(), 1u);
    EXPECT_EQ(views[0].get(), moved);
    EXPECT_EQ(moved->getParentComponent(), nullptr);
    EXPECT_EQ(other.getNumEditors(), 0);
}

TEST_F(Editors, TheDomainScrollsByPixels)
{
    tell(data, "track level size 100");
    editors().setDomain({20, 60});
    // Half the length stands for half of the 40 shown, so a positive distance moves the domain 20
    // towards earlier times, from 20–60 to 0–40.
    editors().domainEngine().scrollDomainByPixels(view().getAxes().length / 2);
    EXPECT_DOUBLE_EQ(editors().getDomain().shown.lower, 0);
    EXPECT_DOUBLE_EQ(editors().getDomain().shown.upper, 40);
}

TEST_F(Editors, TheCommonRangeLeavesTablesOut)
{
    tell(data, "addtrack words");
    tell(data, "track words append 100");
    tell(box, "view 2 interface matrix");
    tell(box, "view 1 bounds 3 5");
    // The matrix in view 2 adds nothing to the range, so the bounds of view 1 are all of it. It is
    // found even without alignment, while the aligned range exists only after the message below.
    EXPECT_EQ(editors().valueAxes().getCommonValueRange(), (ValueRange{3, 5}));
    EXPECT_FALSE(editors().valueAxes().getAlignedRange());
    tell(box, "alignviewbounds 1");
    EXPECT_TRUE(editors().valueAxes().getAlignedRange());
}

TEST_F(Editors, TheFrameOfTheForemostViewCanBeHidden)
{
    tell(data, "addtrack other");
    tell(box, "layout juxtaposed");
    host::paint(box);
    // Looks at the last column of pixels inside the view, as getRight() is already one past it.
    // The bounds are read anew at each call.
    const auto isFramed = [&] { return darknessAt(view(1).getRight() - 1, view(1).getY() + 5) > 0.1; };
    editors().setForemostEditor(ViewIndex(1));
    EXPECT_TRUE(isFramed());
    editors().changeSettings([](ContainerSettings& settings) { settings.foremostFrameShown = false; });
    EXPECT_FALSE(isFramed());
}

TEST_F(Editors, OfTwoCursorsTheOneThatIsHitMoves)
{
    tell(data, "track level size 100");
    tell(box, "domain bounds 0 100");
    tell(box, "tool cursor");
    // With cursorGrabOnly, a drag moves a cursor only if it starts on it.
    editors().changeSettings(
        [](ContainerSettings& settings) { settings.secondCursor = settings.cursorGrabOnly = true; });
    editors().cursor().setCursorPosition(20, 0);
    editors().secondCursor().setCursorVisible(true);
    editors().secondCursor().setCursorPosition(60, 0);
    const auto drag = [&](double from, double to) {
        const auto pixelOf = [&](double time) { return t_pt{view().pixelOfDomain(time), 50}; };
        host::sendMouse(box, "mousedown", pixelOf(from), eLeftButton);
        host::sendMouse(box, "mousedrag", pixelOf(to), eLeftButton);
        host::sendMouse(box, "mouseup", pixelOf(to), 0);
        host::settle();
    };
    // Starts on the second cursor, at 60, and takes it to 80. The next drag starts at 40, which is
    // 20 from the first cursor and 40 from the second, so neither moves.
    drag(60, 80);
    drag(40, 50); // beside both
    EXPECT_NEAR(editors().cursor().get().position, 20, 1);
    EXPECT_NEAR(editors().secondCursor().get().position, 80, 1);
    EXPECT_NEAR(x()->settings.cursorPosition, 20, 1); // the box knows of the first one only

    // Set by code, the position reaches the settings of the box at once and exactly, without a
    // settle or the rounding to pixels that the drags bring.
    editors().cursor().setCursorDomainPosition(30);
    EXPECT_EQ(x()->settings.cursorPosition, 30);
}
