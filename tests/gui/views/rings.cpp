// A view shows, selects and copies the frames of a ring like those of its twin: a plain track that holds the
// same frames at the same times.

#include "core/track/frames.h"
#include "core/track/time.h"
#include "tests/gui/box/runningBox.h"

namespace {

constexpr int size = 8, dropped = 5;
constexpr double period = 8; // ms

class RingViews : public RunningBox
{
protected:
    using Colours = std::vector<std::array<int, 3>>;

    /** What a box shows, and what a drag and the clipboard keys make of it. */
    struct Seen
    {
        Colours picture;
        std::vector<int> selected;
        ValueRange times;
        std::vector<float> copied;

        bool operator==(const Seen&) const = default;
    };

    /** Shows a ring or its twin, and returns what is seen. Another track has a marker before the first frame,
        so the views begin earlier than the frames. */
    Seen look(const std::string& view, bool isRing, bool vertical)
    {
        const std::string name = (isRing ? "ring_" : "twin_") + view + (vertical ? "_down" : "");
        t_object* const tavo = host::makeBox(name, "tavo " + name);
        tell(tavo, "addtrack r " + std::to_string(isRing ? size : size + 2) +
                       " 2 @sampleperiod 8 @info gui " + view +
                       (isRing ? " @ring 1" : " @sampleoffset " + std::to_string(dropped * period)));
        for (int i = isRing ? 0 : dropped; i < dropped + size; ++i)
            tell(tavo, "track r append " + std::to_string(i % 4 * 0.25) + " " + std::to_string(i % 3 * 0.25));
        tell(tavo, "addtrack marks 8 @timetagged 1 @info gui markers");
        tell(tavo, "track marks append 0 1 60 1 120 1");

        t_object* const shown =
            host::makeBox("v" + name, "itavo " + name + " @patching_rect 0 0 130 130 @layout juxtaposed");
        for (const char* text :
             {"visiblecomponents none", "cursor visible 0", "domain reset", "domain bounds 0 128"})
            tell(shown, text);
        if (vertical) tell(shown, "orientation vertical");
        host::paint(shown);
        const t_pt press = vertical ? t_pt{100, 61} : t_pt{61, 20},
                   release = vertical ? t_pt{100, 90} : t_pt{90, 20};
        host::sendMouse(shown, "mousedown", press, eLeftButton);
        host::settle();
        host::sendMouse(shown, "mousedrag", release, eLeftButton);
        host::sendMouse(shown, "mouseup", release, eLeftButton);
        host::settle();
        host::sendKey(shown, 'c', eCommandKey, 'c');
        host::settle();

        Seen seen;
        host::paint(shown);
        for (double y = 0; y < 130; ++y)
            for (double x = 0; x < 130; ++x) seen.picture.push_back(*host::colourAt(shown, {x, y}));
        const WexaEditor& editor = *reinterpret_cast<ITavo*>(shown)->views->getEditor(ViewIndex(0));
        seen.selected = editor.getSelectionData();
        seen.times = editor.getSelection().domain;
        if (TavoTrack* copy = tavoClipboard_retainFirstTrack()) {
            seen.copied.assign(copy->data, copy->data + copy->size * 2);
            tavoTrack_release(copy);
        }
        return seen;
    }
};

}

TEST_F(RingViews, aRingThatHasGoneRoundLooksLikeAPlainTrack)
{
    for (const std::string view : {"wave", "multiwave", "sonogram", "traces", "summary"}) {
        for (const bool vertical : {false, true}) {
            const Seen twin = look(view, false, vertical);
            EXPECT_TRUE(look(view, true, vertical) == twin) << view << (vertical ? ", vertical" : "");
            EXPECT_EQ(twin.selected.empty(), view == "summary") << view;
        }
    }
}
