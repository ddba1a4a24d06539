// How the atoms of a message are read.

#include "container/messages/arguments.h"
#include "container/messages/trackArguments.h"
#include "core/container/buffers.h"
#include "tests/container/runningData.h"

#include <max/max.h>

namespace {

class Arguments : public RunningData
{
protected:
    Arguments() : data(maxTavo_create(nullptr)), context{.data = data}
    {
        maxTavo_retain(data);
        tavoContainer_setNumBuffers(&data->container, 3);
        tavoContainer_setBufferName(&data->container, 1, gensym("middle"));
    }
    ~Arguments() override { maxTavo_release(data); }

    TavoArgs read(const char* text)
    {
        long ac = 0;
        t_atom* av = nullptr;
        atom_setparse(&ac, &av, text);
        TavoArgs args(context, gensym("try"), ac, av);
        sysmem_freeptr(av);
        return args;
    }

    static std::string textOf(const std::vector<t_atom>& atoms)
    {
        long size = 0;
        char* text = nullptr;
        atom_gettext(long(atoms.size()), atoms.data(), &size, &text, OBEX_UTIL_ATOM_GETTEXT_SYM_NO_QUOTE);
        std::string result = text ? text : "";
        sysmem_freeptr(text);
        return result;
    }

    MaxTavo* data;
    TavoContext context;
};

}

TEST_F(Arguments, buffersByNumberAndName)
{
    const struct
    {
        const char* text;
        TavoIndexRule rule;
        int index;
        const char* error;
    } cases[] = {
        {"3", {}, 2, ""},
        {"1.6", {}, 1, ""},
        {"1.6", {.truncate = true}, 0, ""},
        {"middle", {}, 1, ""},
        {"0", {.lowest = -1}, -1, ""},
        {"0", {}, TavoInvalid, "invalid buffer index 0 in try message"},
        {"4", {}, TavoInvalid, "invalid buffer index 4 in try message"},
        {"1e30", {}, TavoInvalid, "invalid buffer index 2147483647 in try message"},
        {"-", {.dash = true}, 0, ""},
        {"-", {}, TavoInvalid, "invalid buffer name '-' in try message"},
        {"", {.message = "other"}, TavoInvalid, "invalid buffer argument in other message"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        TavoArgs args = read(c.text);
        EXPECT_EQ(tavoArgs_getBuffer(args, c.rule), c.index);
        const auto console = takeConsole();
        EXPECT_EQ(console.empty() ? "" : console[0], c.error);
    }
}

TEST_F(Arguments, anOptionTakesItsOwnValuesWithIt)
{
    TavoArgs args = read("1 2 @name a b @mode x @name c");
    EXPECT_EQ(args.count(), 2);
    EXPECT_EQ(textOf(tavoArgs_takeOption(args, "@name")), "a b");
    EXPECT_EQ(textOf(args.atoms), "1 2 @mode x @name c");
    EXPECT_EQ(textOf(tavoArgs_takeOption(args, "@name")), "c");
    EXPECT_EQ(textOf(args.atoms), "1 2 @mode x");
    EXPECT_EQ(textOf(tavoArgs_takeOption(args, "@none")), "");

    TavoArgs bare = read("1 @last");
    EXPECT_TRUE(tavoArgs_takeOption(bare, "@last").empty());
    EXPECT_EQ(textOf(bare.atoms), "1 @last");
}

TEST_F(Arguments, aSwitchIsANumberOrYesOrNo)
{
    for (const auto& [text, keep] : {std::pair("", true),
                                     {"@keep 1", true},
                                     {"@keep yes", true},
                                     {"@keep 0", false},
                                     {"@keep no", false},
                                     {"@keep 0.9", true}}) {
        TavoArgs args = read(text);
        bool kept = true;
        EXPECT_TRUE(tavoArgs_takeSwitch(args, "@keep", &kept)) << text;
        EXPECT_EQ(kept, keep) << text;
    }
    for (const char* text : {"@keep on", "@keep 0 voice"}) {
        TavoArgs args = read(text);
        bool kept = true;
        EXPECT_FALSE(tavoArgs_takeSwitch(args, "@keep", &kept)) << text;
        EXPECT_TRUE(kept) << text;
        EXPECT_EQ(takeConsole().size(), 1u) << text;
    }
}

TEST_F(Arguments, timesAreSorted)
{
    TavoArgs args = read("3 0.0015s 2ms @name x");
    std::vector<double> times;
    EXPECT_TRUE(tavoArgs_getSortedTimes(args, &times));
    EXPECT_EQ(times, (std::vector{1.5, 2., 3.}));
    for (const char* text : {"end", "1 2sec"}) {
        TavoArgs wrong = read(text);
        EXPECT_FALSE(tavoArgs_getSortedTimes(wrong, &times)) << text;
        EXPECT_EQ(takeConsole().size(), 1u) << text;
    }
}

TEST_F(Arguments, aTrackIsDescribedByNameSizeColumnsAndRows)
{
    TavoArgs args = read("kick 100 3 2 @timetagged 1");
    TavoMessageAttrs attrs(args);
    TavoTrack* track = tavoTrackAttrs_newTrack(&attrs);
    EXPECT_STREQ(tavoTrackAttrs_getName(&attrs)->s_name, "kick");
    EXPECT_EQ(track->capacity, 100);
    EXPECT_EQ(track->cols, 3);
    EXPECT_EQ(track->rows, 2);
    EXPECT_TRUE(track->timeTags);

    TavoArgs changes = read("200");
    TavoMessageAttrs changed(changes, track);
    TavoTrack* other = tavoTrackAttrs_newTrack(&changed, track);
    EXPECT_EQ(other->capacity, 200);
    EXPECT_EQ(other->cols, 3);
    EXPECT_TRUE(other->timeTags);
    tavoTrack_free(track);
    tavoTrack_free(other);
}
