// Tests the rules of the keys for copy, cut and paste in every kind of view that has them.

#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "tests/gui/box/runningBox.h"

namespace {

/** The frames of a track as pairs of time and value. */
using Content = std::vector<std::pair<double, float>>;

Content contentOf(const TavoTrack* track)
{
    Content content;
    for (int i = 0; i < track->size; ++i)
        content.emplace_back(tavoTrack_getFrameTime(track, i), tavoTrack_frameValues(track, i)[0]);
    return content;
}

struct Case
{
    const char* view;
    const char* shape;
    const char* selection; // a message to the view
    std::vector<int> taken;
};

class ClipboardKeys : public RunningBox
{
protected:
    /** Shows a track of six frames, of which some have the same time if the track has time tags. A second
        track must not change. */
    void show(const std::string& view, const std::string& shape)
    {
        const bool isSampled = view == "wave" || view == "multiwave";
        tell(data, "removetrack 1");
        tell(data, "addtrack t 20 2 @sampleperiod 10 @matrixcolnames pitch duration @info gui " + view +
                       (isSampled ? " @sampleoffset 5" : " @timetagged 1"));
        const double times[] = {0, 0, 40, 40, 60, 90};
        for (int i = 0; i < 6; ++i) {
            const float values[] = {float(60 + i), 2};
            tavoTrack_writeFrames(track(), isSampled ? nullptr : &times[i], values, -1, 1, false);
        }
        tavoTrack_changed(track());
        host::settle();
        if (!shape.empty()) tell(box, "view 1 shape " + shape);
        tell(box, "domain reset");
        host::paint(box);
        host::sendMouse(box, "mousedown", {30, 2}, eLeftButton);
        host::sendMouse(box, "mouseup", {30, 2}, 0);
        host::settle();
    }

    void key(char letter)
    {
        host::sendKey(box, letter, eCommandKey, letter);
        host::settle();
    }

    static Content clip()
    {
        TavoTrack* copy = tavoClipboard_retainFirstTrack();
        const Content content = copy ? contentOf(copy) : Content();
        if (copy) tavoTrack_release(copy);
        return content;
    }
};

}

TEST_F(ClipboardKeys, takeWhatIsSelectedAndPutItBack)
{
    const Case cases[] = {
        {"wave", "lines", "selection 1 3", {1, 2}},
        {"wave", "lines", "selection 3 5", {3, 4, 5}}, // a drag ends at the last sample
        {"wave", "zerosteps", "selection 3 5", {3, 4}},
        {"multiwave", "steps", "selection 5 6", {5}},
        {"multiwave", "lines", "selection bounds 15 35", {1, 2}},
        {"bpf", "", "selection 1", {1}},
        {"bpf", "", "selection 5", {5}},
        {"multibpf", "", "selection 1 2", {1, 2}},
        {"multibpf", "", "selection bounds 15 50", {2, 3}},
        {"markers", "", "selection 3", {3}}, // not the next marker, which has the same time
        {"markers", "", "selection 3 4 5", {3, 4, 5}},
        {"score", "", "selection 2", {2}},
        {"score", "", "selection 0 5", {0, 1, 2, 3, 4, 5}},
        {"wave", "lines", "region 25 45", {2, 3}},
        {"multiwave", "lines", "region 35 55", {3, 4, 5}},
        {"wave", "lines", "region 0 30", {0, 1, 2}}, // with the time before the first sample
        {"markers", "", "region 20 40", {2, 3}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(std::string(test.view) + " " + test.shape + ": " + test.selection);
        const auto select = [&] {
            const std::string text = test.selection;
            tell(box, text.starts_with("region") ? text : "view 1 " + text);
        };
        show(test.view, test.shape);
        const Content before = contentOf(track());

        select();
        key('c');
        const Content copied = clip();
        EXPECT_EQ(copied.size(), test.taken.size());
        key('v');
        EXPECT_EQ(contentOf(track()), before) << "a copy was pasted over itself";

        select();
        key('x');
        EXPECT_EQ(clip(), copied);
        std::vector<float> left, expected;
        for (const auto& [time, value] : contentOf(track())) left.push_back(value);
        for (int i = 0; i < 6; ++i)
            if (std::ranges::count(test.taken, i) == 0) expected.push_back(before[size_t(i)].second);
        EXPECT_EQ(left, expected);
        key('v');
        EXPECT_EQ(contentOf(track()), before) << "a cut was pasted";
    }
}
