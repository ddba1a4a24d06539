// The messages that a box sends to the editor in its window. The editor of this test only writes them down.

#include "tests/container/runningData.h"

#include <max/max.h>

namespace {

std::vector<std::string> heard;

struct Editor
{
    t_object object;
    MaxTavo* data;
};

t_class* editorClass = nullptr;

void* newEditor(t_symbol*, long, t_atom*)
{
    return object_alloc(editorClass);
}

void hear(Editor*, t_symbol* selector, long ac, t_atom* av)
{
    // A size of 0 and a null pointer ask atom_gettext() to allocate the text itself, so it has to
    // be freed below.
    long size = 0;
    char* text = nullptr;
    atom_gettext(ac, av, &size, &text, 0);
    // Without arguments the line is just the selector, as for `reset`, and `text` is not read.
    heard.push_back(std::string(selector->s_name) + (ac ? " " : "") + (ac ? text : ""));
    sysmem_freeptr(text);
}

void setContainer(Editor* x, MaxTavo* data, t_ptr_int buffer)
{
    x->data = data;
    heard.push_back(std::string("setcontainer ") + data->name->s_name + " " + std::to_string(buffer));
}

class EditorWindow : public RunningBoxes
{
protected:
    EditorWindow()
    {
        editorClass = class_new("itavo", asMethod(&newEditor), nullptr, sizeof(Editor), nullptr, A_GIMME, 0);
        class_addmethod(editorClass, asMethod(&hear), "anything", A_GIMME, 0);
        // A_CANT lets the box pass a typed pointer, which could not travel through the atoms of
        // hear().
        class_addmethod(editorClass, asMethod(&setContainer), "setcontainer", A_CANT, 0);
        class_register(gensym("box"), editorClass);
        box = host::makeBox("box", "tavo seen");
        x = reinterpret_cast<TavoBox*>(box);
        heard.clear();
    }

    void send(const char* text)
    {
        RunningBoxes::send(box, text);
        host::settle();
    }
    static std::vector<std::string> take() { return std::exchange(heard, {}); }

    t_object* box;
    TavoBox* x;
};

using Lines = std::vector<std::string>;
// These lines come first at each opening. They carry defaults, so a stored setting such as
// `bufferchooser visible 0` has to follow them to win.
const Lines greeting = {"windresize 1", "bufferchooser visible 1", "bufferchooser size 20",
                        "rangeruler visible 1", "domainruler visible 1"};

Lines greetingWith(Lines more)
{
    more.insert(more.begin(), greeting.begin(), greeting.end());
    return more;
}

}

TEST_F(EditorWindow, itOpensWithWhatWasSetBefore)
{
    send("numbuffers 3");
    send("addtrack level");
    send("bufferchooser visible 0");
    send("view level paramcol x 2");
    send("view level interface bpf");
    // Without a window nobody is told; the settings are only stored.
    EXPECT_TRUE(take().empty());
    send("buffer 2");
    send("open");
    // The track `level` has become number 1, and `interface` comes before `paramcol` although it
    // was sent later.
    EXPECT_EQ(take(), greetingWith({"setcontainer seen 2", "bufferchooser visible 0", "view 1 interface bpf",
                                    "view 1 paramcol x 2"}));
    EXPECT_STREQ(jpatcher_get_title(x->window)->s_name, "tavo seen");
}

TEST_F(EditorWindow, itFollowsTheBox)
{
    send("open");
    take();
    send("addbuffer");
    send("bgcolor 0. 0. 0. 1.");
    send("name renamed");
    send("cleargui");
    // The new buffer becomes the current one, hence index 2, and a new name is announced by
    // repeating setcontainer.
    EXPECT_EQ(take(), (Lines{"bufferindex 2", "bgcolor 0. 0. 0. 1.", "setcontainer renamed 2", "reset"}));
    host::makeBox("other", "tavo other");
    send("refer other");
    EXPECT_EQ(take(), (Lines{"bufferindex 1", "setcontainer other 1"}));
}

TEST_F(EditorWindow, theUserMayCloseIt)
{
    send("open");
    // Frees the window behind the box's back. The box must forget both pointers, or the next
    // `open` would use a dead window.
    object_free(x->window);
    EXPECT_EQ(x->window, nullptr);
    EXPECT_EQ(x->editor, nullptr);
    send("open");
    EXPECT_TRUE(x->editor);
    t_object* window = x->window;
    send("close");
    EXPECT_FALSE(object_islive(window));
    send("close");
}

TEST_F(EditorWindow, itOpensWhereItWas)
{
    send("open");
    t_atom rect[4];
    // Four different values, 100 to 103, would reveal exchanged sides.
    for (int i = 0; i < 4; i++) atom_setlong(rect + i, 100 + i);
    object_attr_setvalueof(x->window, gensym("rect"), 4, rect);
    send("close");
    EXPECT_EQ(x->guiBounds[0], 100);
    EXPECT_EQ(x->guiBounds[3], 103);
}
