// Patchers, boxes and patch files, with a box class made for it: what a box finds while it is made, and saved
// attributes with arrays in them.

#include <filesystem>
#include <fstream>

#include "running.h"

namespace {

struct Box
{
    t_object header;
    t_symbol* text;    // of the box's dictionary
    t_object* patcher; // while its new routine ran
    // -1 until the setter has run, so "set to nothing", which is 0, can be told from "never set".
    long count;        // of what its "content" was set to
    t_symbol* name;
    double value;
};

// Null until the first fixture makes the class; later tests in the same process use it again.
t_class* boxClass;
std::vector<std::string> heard;

// "#D" points to the box's dictionary only while this routine runs, and is null again afterwards,
// so the text has to be fetched here.
void* box_new(t_symbol*, long, t_atom*)
{
    auto* x = (Box*)object_alloc(boxClass);
    x->count = -1;
    dictionary_getsym((t_dictionary*)gensym("#D")->s_thing, gensym("text"), &x->text);
    object_obex_lookup(x, gensym("#P"), &x->patcher);
    return x;
}

/** [2, ["inner", 0.5]], for one box nothing at all. */
t_max_err box_getContent(Box* x, void*, long* ac, t_atom** av)
{
    // A box without a host has no name to ask for, so o_host is checked first. For the box "empty"
    // the getter succeeds but leaves the count and the atoms as they were.
    if (x->header.o_host && host::nameOf(&x->header) == "empty") return MAX_ERR_NONE;
    t_atom inner[2];
    atom_setsym(&inner[0], gensym("inner"));
    atom_setfloat(&inner[1], 0.5);
    // The two atoms are for the caller, who frees them.
    const t_max_err error = atom_alloc_array(2, ac, av, nullptr);
    if (error) return error;
    atom_setlong(*av, 2);
    // The array needs copies of its own, because inner ends with this function.
    return atom_setobj(*av + 1, atomarray_new(2, inner));
}

t_max_err box_setContent(Box* x, void*, long ac, t_atom* av)
{
    x->count = ac;
    long count = 0;
    t_atom* atoms = nullptr;
    // Whatever doesn't look like [2, ["inner", 0.5]] is accepted but leaves only its count behind:
    // no atoms at all give 0.
    if (ac < 2 || atomarray_getatoms((t_atomarray*)atom_getobj(av + 1), &count, &atoms) || count < 2)
        return MAX_ERR_NONE;
    // After a trip through a file this is a string object, being a text in an array within an
    // array. atom_getsym gives the symbol either way.
    x->name = atom_getsym(atoms);
    x->value = atom_getfloat(atoms + 1);
    return MAX_ERR_NONE;
}

t_max_err box_notify(Box*, t_symbol*, t_symbol* message, void* sender, void* data)
{
    std::string what = std::string(object_classname(sender)->s_name) + " " + message->s_name;
    // data is taken for the attribute only with this message, so it isn't touched with any other.
    if (message == gensym("attr_modified")) what += std::string(" ") + attr_getname(data)->s_name;
    heard.push_back(what);
    return MAX_ERR_NONE;
}

class Patches : public RunningHost
{
protected:
    // The host is already running here, as the base class has started it. The class is made once
    // and kept, because boxClass outlives the fixture.
    Patches()
    {
        if (boxClass) return;
        boxClass = class_new("test.box", asMethod(&box_new), nullptr, sizeof(Box), nullptr, A_GIMME, 0);
        class_addattr(boxClass, attribute_new("content", gensym("atom"), 0, asMethod(&box_getContent),
                                              asMethod(&box_setContent)));
        // "save" is an attribute of the attribute, and makes savePatch write the content into the
        // file.
        class_attr_addattr_parse(boxClass, "content", "save", gensym("long"), 0, "1");
        class_addmethod(boxClass, asMethod(&box_notify), "notify", A_CANT, 0);
        class_register(gensym("box"), boxClass);
    }
    // Removing a file that no test has written is no error.
    ~Patches() override { std::filesystem::remove(file); }

    // The process number keeps test programs that run at the same time from sharing a file.
    const std::string file =
        std::filesystem::temp_directory_path() / ("patches-" + std::to_string(getpid()) + ".json");
};

}

TEST_F(Patches, BoxFindsItsTextAndPatcherWhileItIsMade)
{
    auto* x = (Box*)host::makeBox("a", "test.box \"two words\"");
    ASSERT_TRUE(x);
    EXPECT_STREQ(x->text->s_name, "test.box \"two words\"");
    EXPECT_EQ(x->patcher, host::topPatcher());
    // The dictionary is there only for the new routine.
    EXPECT_EQ(gensym("#D")->s_thing, nullptr);
}

TEST_F(Patches, SavedAttributesMayHoldArraysOrNothing)
{
    host::makeBox("full", "test.box");
    host::makeBox("empty", "test.box");
    ASSERT_TRUE(host::savePatch(file));
    // Both boxes go, so those found after openPatch must come from the file.
    host::deleteBox(host::findBox("full"));
    host::deleteBox(host::findBox("empty"));
    ASSERT_TRUE(host::openPatch(file));

    const auto* full = (Box*)host::findBox("full");
    ASSERT_TRUE(full);
    EXPECT_EQ(full->count, 2);
    EXPECT_EQ(full->name, gensym("inner"));
    EXPECT_EQ(full->value, 0.5);
    // 0 and not -1: the attribute without a value was saved, and its setter was called with no
    // atoms.
    EXPECT_EQ(((Box*)host::findBox("empty"))->count, 0);
    EXPECT_STREQ(jpatcher_get_filepath(host::topPatcher())->s_name, file.c_str());
}

TEST_F(Patches, BrokenPatchFilesAreOpenedAsFarAsTheyMakeSense)
{
    // Entries that aren't dictionaries, a box without a text, an open quote, a word for a
    // coordinate, a cord between an outlet and an inlet that don't exist, and one without a
    // destination. All are passed over, and the last box is still made.
    std::ofstream(file) << R"({"patcher": {"boxes": [7, {"box": 1}, {"box": {}}, {"box": {"text": "\"open"}},
        {"box": {"id": "x", "text": "test.box", "varname": "good", "patching_rect": ["a"]}}],
        "lines": [{"patchline": {"source": ["x", 9], "destination": ["x", -1]}}, {"patchline": {"source": ["y", 0]}}]}})";
    EXPECT_TRUE(host::openPatch(file));
    EXPECT_TRUE(host::findBox("good"));
}

TEST_F(Patches, WindowTellsWhereItIsAndFreesItsBoxes)
{
    t_dictionary* attributes = dictionary_new();
    t_atom rect[4];
    const double values[] = {10, 20, 400, 300};
    atom_setdouble_array(4, rect, 4, values);
    dictionary_appendatoms(attributes, gensym("defrect"), 4, rect);
    dictionary_appendsym(attributes, gensym("title"), gensym("Untitled"));
    auto* window = (t_object*)object_new(gensym("nobox"), gensym("jpatcher"), attributes);
    // The window has taken what it needs from the dictionary, and the title is checked after this.
    object_free(attributes);
    t_object* box = newobject_sprintf(window, "@maxclass test.box @patching_rect 0 0 %d %d", 400, 300);
    ASSERT_TRUE(box);
    t_object* view = jpatcher_get_firstview(window);
    // The listener is made by makeBox and not in the window, so it is still there to hear the
    // window's end.
    t_object* listener = host::makeBox("listener", "test.box");
    for (t_object* x : {window, view, box}) object_attach_byptr(x, listener);

    EXPECT_STREQ(jpatcher_get_title(window)->s_name, "Untitled");
    EXPECT_EQ(box->b_patching_rect.width, 400);
    EXPECT_EQ(host::nameOf(box), "");
    object_method(window, gensym("vis"));
    EXPECT_EQ(object_attr_getlong(view, gensym("visible")), 1);

    heard.clear();
    object_attr_setvalueof(window, gensym("rect"), 4, rect);
    // One change is told twice, first by the view and then by the patcher.
    EXPECT_EQ(heard,
              (std::vector<std::string>{"patcherview attr_modified rect", "jpatcher attr_modified rect"}));
    heard.clear();
    // The window frees its box and its view, so the test must not. The patcher tells its end
    // first, then the box, and the view comes last.
    object_free(window);
    EXPECT_FALSE(object_islive(box));
    EXPECT_EQ(heard, (std::vector<std::string>{"jpatcher willfree", "jpatcher free", "test.box willfree",
                                               "test.box free", "patcherview willfree", "patcherview free"}));
}
