// Tests what a patch script can't show of the `itavo` box: references, other threads, a patch that frees it,
// files, and how often it renders.

#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "editors/framework/interfaces/editorListener.h"
#include "gui/box/screen.h"
#include "tests/gui/box/runningBox.h"

#include <latch>
#include <thread>

TEST_F(RunningBox, aViewHoldsItsTrackOnceHoweverOftenItIsBound)
{
    tell(data, "addbuffer");
    for (const char* text :
         {"bufferindex 2", "bufferindex 1", "addtrack other", "view 1 interface pixels", "reset"})
        tell(box, text);
    EXPECT_EQ(track(0)->refCount, 2);
    EXPECT_EQ(track(1)->refCount, 1);
    host::deleteBox(box);
    EXPECT_EQ(track(0)->refCount, 1);
}

TEST_F(RunningBox, aPatchMayFreeItInAnswerToTheMouse)
{
    for (const char* text : {"tool draw", "outputmouse 1", "outputvalues 1"}) tell(box, text);
    host::paint(box);
    int heard = 0;
    answer = [&](t_symbol*, std::span<t_atom>) {
        heard++;
        host::send(data, 0, gensym("clearall"), 0, nullptr); // needs the lock under which the pencil wrote
        host::deleteBox(box);
    };
    host::sendMouse(box, "mousedown", {50, 75}, eLeftButton);
    host::settle();
    EXPECT_EQ(heard, 1);
}

TEST_F(RunningBox, whileAWriterHasTheContainerTheLastPictureStays)
{
    ASSERT_TRUE(showsValue(0.5));
    for (const char* text : {"bufferchooser visible 1", "bufferchooser size 1"})
        tell(box, text); // it reads, too
    tell(data, "track level set 0 -0.5 -0.5 -0.5");
    std::latch locked(1), painted(1);
    std::jthread writer([&] {
        const TavoWriteGuard guard(container()->lock);
        locked.count_down();
        painted.wait();
    });
    locked.wait();
    tell(box, "forceredraw");
    EXPECT_TRUE(showsValue(0.5));
    tell(box, "patching_rect 0 0 104 102");
    EXPECT_TRUE(showsValue(0.5));
    painted.count_down();
    writer.join();
    host::pass(20);
    EXPECT_TRUE(showsValue(-0.5));
}

TEST_F(RunningBox, noCommitOfAWorkerIsLost)
{
    host::paint(box);
    constexpr int frames = 3000;
    std::atomic<bool> isDone = false;
    std::jthread worker([&] {
        for (int i = 0; i < frames; i++) {
            const float value = -0.5;
            const TavoWriteGuard guard(container()->lock);
            tavoTrack_writeFrames(track(), nullptr, &value, -1, 1, false);
            tavoTrack_changed(track());
        }
        isDone = true;
    });
    while (!isDone) host::pass(120);
    worker.join();
    host::pass(240);
    EXPECT_EQ(x()->settings.domain.upper, frames + 2);
    EXPECT_TRUE(showsValue(-0.5));
}

TEST_F(RunningBox, aPresetThatIsRecalledOnAnotherThreadBringsItsLook)
{
    long ac = 0;
    t_atom* av = nullptr;
    object_method(box, gensym("getvalueof"), &ac, &av);
    tell(box, "view 1 thickness 2");
    std::jthread([&] { object_method(box, gensym("setvalueof"), ac, av); }).join();
    sysmem_freeptr(av);
    host::settle();
    EXPECT_EQ(x()->views->getEditor(ViewIndex(0))->style.thickness, 9);
}

TEST_F(RunningBox, aPresetThatIsStoredOnAnotherThreadHasTheLook)
{
    for (const char* text : {"view 1 thickness 3", "view 1 thickness 5"}) tell(box, text);
    host::pass(50);
    long ac = 0;
    t_atom* av = nullptr;
    std::jthread([&] { object_method(box, gensym("getvalueof"), &ac, &av); }).join();
    for (const char* text : {"view 1 thickness 2", "tabs visible 1"}) tell(box, text);
    object_method(box, gensym("setvalueof"), ac, av);
    sysmem_freeptr(av);
    host::settle();
    EXPECT_EQ(x()->views->getEditor(ViewIndex(0))->style.thickness, 5);
    EXPECT_EQ(x()->settings.tabsVisible, 0);
}

TEST_F(RunningBox, whoeverHearsOfAnAttributeMayChangeTheContainer)
{
    static TavoContainer* watched;
    static int heard, locked;
    watched = container();
    heard = locked = 0;
    const auto notify = +[](t_object*, t_symbol*, t_symbol* message, void*, void* attribute) {
        if (message != gensym("attr_modified")) return;
        heard += attr_getname(attribute) == gensym("foremost");
        std::jthread([] { watched->lock.tryLockWrite() ? watched->lock.unlock() : void(locked++); }).join();
    };
    for (const char* text : {"addtrack second", "foremost 2"}) tell(box, text);
    t_class* c = class_new("inspector", nullptr, nullptr, sizeof(t_object), nullptr, 0);
    class_addmethod(c, asMethod(notify), "notify", A_CANT, 0);
    class_register(gensym("nobox"), c);
    void* inspector = object_alloc(c);
    object_attach_byptr(box, inspector);
    tell(data, "removetrack level");
    object_free(inspector);
    EXPECT_GT(heard, 0);
    EXPECT_EQ(locked, 0);
}

TEST_F(RunningBox, onlyWhatHasChangedIsRendered)
{
    tell(box, "cursor 0.5");
    host::pass(240);
    host::paint(box);
    // A mark in the background's image stays until the background is rendered again.
    juce::Image background = x()->screen->images[0];
    background.setPixelAt(5, 90, juce::Colours::green);
    tell(box, "cursor 1.5");
    host::pass(500);
    host::paint(box);
    EXPECT_EQ(background.getPixelAt(5, 90), juce::Colours::green);
    EXPECT_LT(host::colourAt(box, {75, 90})->at(1), 128);
    tell(data, "track level set 0 0");
    host::pass(120);
    EXPECT_NE(background.getPixelAt(5, 90), juce::Colours::green);
}

TEST_F(RunningBox, aPictureReplacesTheFileThatWasThere)
{
    const juce::TemporaryFile temporary;
    const juce::File folder = temporary.getFile();
    folder.createDirectory();
    folder.getChildFile("a.png").replaceWithText("older");
    for (const auto& [asked, written] : {std::pair("a", "a.png"), {"b.tif", "b.png"}, {"c.jpg", "c.jpg"}}) {
        tell(box, "writepict " + folder.getChildFile(asked).getFullPathName().toStdString());
        const juce::File file = folder.getChildFile(written);
        juce::FileInputStream in(file);
        ASSERT_EQ(juce::ImageFileFormat::findImageFormatForStream(in)->usesFileExtension(file), true)
            << asked;
        const juce::Image picture = juce::ImageFileFormat::loadFrom(file);
        EXPECT_EQ(picture.getBounds(), juce::Rectangle(100, 100));
        EXPECT_LT(picture.getPixelAt(50, 25).getRed(), 20);
    }
    EXPECT_EQ(folder.getNumberOfChildFiles(juce::File::findFiles), 3);
    folder.deleteRecursively();
}

TEST_F(RunningBox, aPictureShowsMarkedPointsToo)
{
    const juce::TemporaryFile file(".png");
    const auto picture = [&] {
        tell(box, "writepict " + file.getFile().getFullPathName().toStdString());
        juce::MemoryBlock bytes;
        file.getFile().loadFileAsData(bytes);
        return bytes;
    };
    for (const char* text : {"clearall", "addtrack points 4 2", "track points append 10 10 50 50 90 90"})
        tell(data, text);
    for (const char* text : {"view 1 interface scatterplot", "view 1 paramdefault width 20 height 20",
                             "view 1 bounds 0 100", "domain bounds 0 100"})
        tell(box, text);
    const juce::MemoryBlock unmarked = picture();
    tell(box, "view 1 highlight 1");
    EXPECT_NE(picture(), unmarked);
}

TEST_F(RunningBox, messagesOfTheEditorsAreCutToTheirLimits)
{
    tell(box, "outputvalues 1");
    std::vector<long> lengths;
    answer = [&](t_symbol*, std::span<t_atom> atoms) { lengths.push_back(long(atoms.size())); };
    const std::vector<EditorAtom> many(5000, "word");
    WexaEditorListener& listener = *x()->views->editors().getListener();
    listener.outputAtoms(many);
    listener.outputEditorValues(ViewIndex(0), many);
    listener.postEditorMessage(ViewIndex(0), many);
    host::settle();
    EXPECT_EQ(lengths, (std::vector<long>{1023, 1023, 1024})); // without their selectors
}

TEST_F(RunningBox, aSelectionThatIsTooLongIsCutWithAWarning)
{
    for (const char* text :
         {"addtrack points 5000 @timetagged 1", "track points size 5000", "outputselection 1"})
        tell(box, text);
    WexaEditor& view = *x()->views->getEditor(ViewIndex(1));
    view.selectAll();
    long length = 0;
    answer = [&](t_symbol*, std::span<t_atom> atoms) { length = long(atoms.size()); };
    view.listener.selectionChanged(view, {}, {});
    host::settle();
    EXPECT_EQ(length, 4096);
    EXPECT_EQ(posted, std::vector<std::string>{"selection too big, output length clipped to 4094!"});
}

TEST_F(RunningBox, theFirst512TracksGetAView)
{
    host::deleteBox(box);
    for (int i = 1; i < 600; i++) tell(data, "addtrack 2");
    box = host::makeBox("box", "itavo shown @embed 1");
    tell(data, "track 600 append 1");
    EXPECT_EQ(x()->views->getNumEditors(), 512);
    long savedLooks = 0;
    t_atom* texts = nullptr;
    object_attr_getvalueof(box, gensym("viewconfig"), &savedLooks, &texts);
    sysmem_freeptr(texts);
    EXPECT_EQ(savedLooks, 512);
    EXPECT_EQ(posted, std::vector<std::string>{"itavo is showing first 512 of 600 tracks"});
}

TEST_F(RunningBox, theInspectorOffersWhatSuitsTheCurrentView)
{
    const auto choices = [&](const char* attribute) {
        long ac = 0, size = 0;
        t_atom* av = nullptr;
        char* text = nullptr;
        object_attr_getvalueof(object_attr_get(box, gensym(attribute)), gensym("enumvals"), &ac, &av);
        atom_gettext(ac, av, &size, &text, 0);
        const std::string all = text;
        sysmem_freeptr(text);
        sysmem_freeptr(av);
        return all;
    };
    tell(data, "addtrack second");
    EXPECT_EQ(choices("view_track"), "level second");
    EXPECT_EQ(choices("view_interface"), "wave multiwave matrix pixels sonogram traces info summary");
    EXPECT_TRUE(object_attr_getdisabled(box, gensym("view_colormode")));
    tell(box, "view 1 interface pixels");
    EXPECT_FALSE(object_attr_getdisabled(box, gensym("view_colormode")));
    EXPECT_TRUE(object_attr_getdisabled(box, gensym("view_thickness")));
    EXPECT_EQ(choices("view_colormode"), "fgcolor rainbow binary");
}

TEST_F(RunningBox, aPresetOf64ViewsIsLaidOutOnce)
{
    struct Counter : juce::ComponentListener
    {
        void componentMovedOrResized(juce::Component&, bool, bool) override { count++; }
        int count = 0;
    } moves;
    for (int i = 1; i < 64; i++) tell(data, "addtrack 2");
    for (const char* text : {"patching_rect 0 0 600 900", "visiblecomponents all", "layout juxtaposed"})
        tell(box, text);
    long ac = 0;
    t_atom* av = nullptr;
    EXPECT_EQ(int(t_ptr_int(object_method(box, gensym("getvalueof"), &ac, &av))), -1);
    for (const char* text : {"visiblecomponents none", "layout superposed", "view 0 thickness 2"})
        tell(box, text);

    WexaEditor& first = *x()->views->getEditor(ViewIndex(0));
    first.addComponentListener(&moves);
    object_method(box, gensym("setvalueof"), ac, av);
    host::settle();
    first.removeComponentListener(&moves);
    sysmem_freeptr(av);
    EXPECT_EQ(moves.count, 1);
    EXPECT_EQ(first.style.thickness, 9);
}
