// What a patch can't show of the helper library: callers' arrays, wrong formats, and what happens between a
// call and its deferred part.

#include "maxhelpers/attributes/state.h"
#include "maxhelpers/buffers.h"
#include "maxhelpers/documentation/page.h"
#include "maxhelpers/messages/text.h"
#include "maxhelpers/methods/object.h"

#include "host/src/control.h"

#include <gtest/gtest.h>
#include <max/max.h>

using namespace dovramax;

namespace {

using Lines = std::vector<std::string>;

/** A host with a box `x` that has the attributes c (order 1), b (none) and a (order 3). */
class Helpers : public testing::Test, host::Observer
{
protected:
    Helpers()
    {
        host::start(*this);
        static t_class* c = [] {
            const auto make = +[]() -> void* {
                auto* made = static_cast<t_object*>(NewObject(c));
                CreateDumpOutlet(made);
                return made;
            };
            t_class* made = class_new("helped", asMethod(make), nullptr, sizeof(t_object), nullptr, 0);
            for (const char* name : {"b", "c", "a"})
                class_addattr(made, attribute_new(name, gensym("long"), 0, nullptr, nullptr));
            class_attr_addattr_parse(made, "c", "order", gensym("long"), 0, "1");
            class_attr_addattr_parse(made, "a", "order", gensym("long"), 0, "3");
            class_register(gensym("box"), made);
            return made;
        }();
        host::perform([&] { x = host::makeBox("x", "helped"); });
        for (const char* name : {"a", "b", "c"}) SetLongAttribute(x, gensym(name), 7);
    }
    ~Helpers() override { host::stop(); }

    void output(t_object*, int, t_symbol*, long ac, const t_atom* av) override { sent.assign(av, av + ac); }
    void console(host::Line, t_object*, const std::string& text) override { lines.push_back(text); }

    t_object* x = nullptr;
    std::vector<t_atom> sent;
    Lines lines;
};

}

TEST_F(Helpers, AGetterThatAnswersANegativeCountIsReported)
{
    const auto odd = +[](t_object*, void*, long* ac, t_atom** av) -> t_max_err {
        *ac = -1;
        *av = nullptr;
        return MAX_ERR_NONE;
    };
    object_addattr(x, attribute_new("odd", gensym("long"), 0, asMethod(odd), nullptr));
    long ac = 0;
    t_atom* av = nullptr;
    dovramax_getvalueof(x, &ac, &av);
    sysmem_freeptr(av);
    EXPECT_EQ(lines, Lines{"dovramax_getvalueof : error in object_attr_getvalueof odd (tmpac=-1)"});
}

/** An integer of 64 bits arrives whole, and an attribute without a value is left out. */
TEST_F(Helpers, AllAttributesAreDumped)
{
    const auto none = +[](t_object*, void*, long* ac, t_atom** av) -> t_max_err {
        *ac = 0;
        *av = nullptr;
        return MAX_ERR_NONE;
    };
    object_addattr(x, attribute_new("files", gensym("symbol"), 0, asMethod(none), nullptr));
    SetLongAttribute(x, gensym("a"), 3000000000);
    DumpAttributes(x, GetDumpOutlet(x));
    ASSERT_EQ(sent.size(), 9u);
    EXPECT_EQ(sent[1].a_w.w_long, 3000000000);
    EXPECT_EQ(lines, Lines());
}

TEST_F(Helpers, AttributesWithoutAnOrderComeLast)
{
    EXPECT_EQ(GetStorableAttributes(x, SortByOrder), (Lines{"c", "a", "b"}));
}

TEST_F(Helpers, TheStoredStateStopsAtTheEndOfACallersArray)
{
    t_atom atoms[3] = {};
    t_atom* av = atoms;
    long ac = 2;
    dovramax_getvalueof(x, &ac, &av);
    EXPECT_EQ(ac, 2);
    EXPECT_EQ(atom_getlong(&atoms[1]), 7);
    EXPECT_EQ(atoms[2].a_type, A_NOTHING);
}

TEST_F(Helpers, AnAtomOfAnUnknownTypeLeavesItsAttributeAlone)
{
    t_atom atoms[3];
    atom_setlong(&atoms[0], 1);
    atom_setobj(&atoms[1], x);
    atom_setlong(&atoms[2], 3);
    dovramax_setvalueof(x, 3, atoms);
    DumpAttributes(x, GetDumpOutlet(x));
    EXPECT_EQ(host::textOf(std::ssize(sent), sent.data()), "a 1 , b 7 , c 3 ,");
    EXPECT_EQ(lines, Lines{"unknown atom type in dovramax_setvalueof"});
}

TEST_F(Helpers, AnUnknownFormatCharacterMakesNoAtom)
{
    MaxMessage message;
    message.OutletAnythingSingleMessage(GetDumpOutlet(x), gensym("s"), "fxs", 3, 0.5, gensym("%s"));
    EXPECT_EQ(sent.size(), 2u);
    message.AppendMessage(message);
    message.Post(true);
    EXPECT_EQ(lines,
              (Lines{"unexpected atom type in MaxMessage::OutletAnythingSingleMessage", "0.5 %s 0.5 %s "}));
    message.AppendFormatted("iii", 3, 7, 8, 9);
    message.OutletAnythingSingleMessage(GetDumpOutlet(x), gensym("s"), "i-i", 3, 1, 3);
    EXPECT_EQ(host::textOf(std::ssize(sent), sent.data()), "1 8 3"); // the atom at its place stays
    dovramax_dumpout_anything(x, gensym("s"), "?i", 2, 5);
    EXPECT_EQ(host::textOf(std::ssize(sent), sent.data()), "5");
}

TEST_F(Helpers, OfALongMessageTheFirstAtomsAreSent)
{
    const std::vector<float> values(70000, 1);
    dovramax_dumpout_floats(x, gensym("s"), 70000, values.data());
    EXPECT_EQ(sent.size(), 32767u);
    sent.clear();
    MaxMessage message;
    message.AppendFloats(values.data(), 40000);
    message.OutletList(GetDumpOutlet(x), true);
    EXPECT_EQ(sent.size(), 32767u);
}

TEST_F(Helpers, ADeferredWriteFindsTheBufferThatHasTheNameThen)
{
    const float values[] = {1, 2, 3};
    const auto writeAndReplace = [&](const char* replacement) {
        host::perform([&] {
            SetSamples(gensym("sound"), values, 3, 0);
            host::deleteBox(host::findBox("b"));
            if (replacement) host::makeBox("b", replacement);
        });
    };
    host::perform([] { host::makeBox("b", "buffer~ sound 10"); });
    writeAndReplace("buffer~ sound 1 2");
    double read[3] = {};
    EXPECT_TRUE(GetSamples(gensym("sound"), read, 3, 0));
    EXPECT_EQ(read[2], 3);
    writeAndReplace(nullptr);
    EXPECT_EQ(lines, Lines{"setSamples_deferred : invalid buffer~"});
}

TEST(Xml, KeepsTheMarkupOfDescriptionsOnly)
{
    const std::pair<const char*, const char*> cases[] = {{"<i>a</b><br   /></br/>", "<i>a</b><br   /></br/>"},
                                                         {"<br><x>", "&lt;br&gt;&lt;x&gt;"},
                                                         {"\"'&<br ", "&quot;&apos;&amp;&lt;br "},
                                                         {"</", "&lt;/"}};
    for (const auto& [text, encoded] : cases) EXPECT_EQ(xmlencode(text), encoded);
}
