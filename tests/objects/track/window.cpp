// Tests the messages that `tavo.track` sends to the editor in its window. The editor here only records them.

#include "objects/track/trackBox.h"
#include "tests/objects/patch.h"

#include <gtest/gtest.h>

namespace {

using Lines = std::vector<std::string>;

// Puts a class of its own in the place of the editor, which writes down each message it gets as a
// line of text. The tests send something to the track box or its container, let the host settle,
// and compare the lines that have come in. These lines are shared by all tests, so each reading
// also empties them.
Lines heard;
t_class* editorClass = nullptr;

struct TrackWindow : testing::Test, Patch
{
    TrackWindow()
    {
        const auto hear = +[](t_object*, t_symbol* selector, long ac, t_atom* av) {
            heard.push_back(selector->s_name + (" " + host::textOf(ac, av)));
        };
        editorClass = class_new("itavo", asMethod(+[] { return object_alloc(editorClass); }), nullptr,
                                sizeof(t_object), nullptr, 0);
        class_addmethod(editorClass, asMethod(hear), "anything", A_GIMME, 0);
        class_register(gensym("box"), editorClass);
    }

    Lines after(t_object* to, const char* message)
    {
        send(to, message);
        // Must come before the lines are read, so that work which the message has put off is done
        // too.
        host::settle();
        return std::exchange(heard, {});
    }

    // Made before the constructor's body registers the editor class, which is needed only once a
    // window opens. The track "level" doesn't exist yet either.
    t_object* client = box("tavo.track c level");
    TavoTrackBox* x = reinterpret_cast<TavoTrackBox*>(client);
};

}

TEST_F(TrackWindow, showsTheTrackAloneAndFollowsIt)
{
    after(client, "open");
    EXPECT_EQ(x->window, nullptr) << "there is no track yet";

    after(container, "addtrack other");
    after(container, "addtrack level");
    // "level" is the second track here, hence "foremost 2" and view 2. When "other" is removed
    // below, it moves up to 1, and the editor is told again.
    EXPECT_EQ(after(client, "open"), (Lines{"windresize 1", "refer c", "bufferindex 1", "foremost 2",
                                            "view 0 visible 0", "tabs visible 0", "view 2 visible 1"}));
    EXPECT_STREQ(jpatcher_get_title(x->window)->s_name, "track level in tavo c");
    EXPECT_EQ(object_attr_getlong(x->view, gensym("visible")), 1);
    after(client, "trackid other");
    EXPECT_STREQ(jpatcher_get_title(x->window)->s_name, "track other in tavo c");
    after(client, "trackid level");
    EXPECT_EQ(after(container, "removetrack other"),
              (Lines{"refer c", "bufferindex 1", "foremost 1", "view 0 visible 0", "view 1 visible 1"}));

    t_object* window = x->window;
    after(client, "open");
    EXPECT_EQ(x->window, window);
    after(client, "close");
    EXPECT_FALSE(object_islive(window));
}

TEST_F(TrackWindow, theUserMayCloseIt)
{
    after(container, "addtrack level");
    object_method(client, gensym("dblclick"));
    host::settle();
    ASSERT_NE(x->window, nullptr);
    // Frees the window without a word to the box, as happens when the user closes it. The box must
    // notice, send nothing to the lost editor, and tell a new one all seven lines.
    object_free(x->window);
    heard.clear();
    EXPECT_EQ(after(container, "addtrack other"), Lines{});
    EXPECT_EQ(after(client, "open").size(), 7u);
}
