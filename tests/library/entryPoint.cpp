// Tests how the main library starts if another build of it or older externals are already loaded.

#include "tavo.cpp"

#include "tests/container/runningData.h"

namespace {

using Lines = std::vector<std::string>;

const std::string removal =
    "  Please remove all older versions of Tavo from your search path and restart Max...";
const Lines banner = {"Tavo for Max, version 1.10.12 ", "Tavo JavaScript support enabled"};

class EntryPoint : public RunningData
{
protected:
    ~EntryPoint() override
    {
        bind("_TavoSharedDataClass", nullptr);
        bind("_AudioBufferArrayTable", nullptr);
    }

    static void bind(const char* name, void* thing) { gensym(name)->s_thing = static_cast<t_object*>(thing); }

    OtherBuild other = {.unused = {}, .minor = 4, .major = 1, .patch = 7};
};

}

TEST_F(EntryPoint, anOlderContainerStopsItAndIsReportedOnce)
{
    bind("_TavoSharedDataClass", &other);
    ext_main(nullptr);
    EXPECT_EQ(takeConsole(), (Lines{"Tavo 1.10.12 container version missmatch.",
                                    "  Tavo has detected that an older version of the Tavo container (1.4.7) "
                                    "has been loaded.",
                                    removal}));
    ext_main(nullptr);
    EXPECT_EQ(takeConsole(), Lines{});
}

TEST_F(EntryPoint, anOlderExternalIsReportedWhenItComes)
{
    ext_main(nullptr);
    host::pass(20000);
    EXPECT_EQ(takeConsole(), banner);
    bind("_AudioBufferArrayTable", &other);
    host::pass(5000);
    EXPECT_EQ(takeConsole(),
              (Lines{"Tavo 1.10.12 external version missmatch.",
                     "  Tavo has detected that an incompatible tavo.granular~ or tavo.concat~ external has "
                     "been loaded.",
                     "  Externals prior to version 1.5 are not able to connect to a newer Tavo container.",
                     removal}));
    host::pass(20000);
    EXPECT_EQ(takeConsole(), Lines{});
}

TEST_F(EntryPoint, aContainerOfThisGenerationIsNoReasonToWatch)
{
    other.minor = 5;
    bind("_TavoSharedDataClass", &other);
    bind("_AudioBufferArrayTable", &other);
    ext_main(nullptr);
    host::pass(10000);
    EXPECT_EQ(takeConsole(), banner);
}
