// Which references keep a container, how it is found, and what happens to it when its last user has left.

#include "tests/container/runningData.h"

using References = RunningData;
using Lines = std::vector<std::string>;

// Only the beginning of the second name is compared, as the number after `unnamed-` is free.
// Asking for null gives a container without a name.
TEST_F(References, unnamedContainersGetNumbers)
{
    User a, b, c;
    a.own("unnamed");
    b.own("unnamed");
    EXPECT_EQ(a.chosen(), "unnamed");
    EXPECT_EQ(b.chosen().substr(0, 8), "unnamed-");
    EXPECT_NE(a.data, b.data);
    c.own(nullptr);
    EXPECT_EQ(c.data->name, nullptr);
}

TEST_F(References, theLastUserLeavesItsTracksForTheNext)
{
    User a, b;
    a.own("left");
    MaxTavo* data = a.data;
    // The track is what makes the data worth saving when its last user turns to another container.
    addTrack(data, "level");
    a.own("elsewhere");
    EXPECT_EQ(takeConsole(), Lines{"saved data of unreferred Tavo container 'left'"});

    EXPECT_EQ(b.own("left", false), 1);
    EXPECT_EQ(b.data, data);
    // The count is 1 and not 2, as the first user gave up its share when it left.
    EXPECT_EQ(data->users, 1);
    EXPECT_EQ(data->container.numTracks, 1);
    EXPECT_EQ(takeConsole(), Lines{"recovered unreferred Tavo container data from 'left'"});
}

TEST_F(References, anonymousDataIsKeptUnderANameAndHandedBackWithout)
{
    User a, b;
    a.own(nullptr);
    MaxTavo* data = a.data;
    addTrack(data);
    a.own("elsewhere");
    // Copied as a string, because data->name is null again after the recovery.
    const std::string kept = data->name->s_name;
    EXPECT_EQ(takeConsole(), Lines{"saved data of unreferred Tavo container under '" + kept + "'"});
    b.own(kept.c_str());
    EXPECT_EQ(b.data, data);
    EXPECT_EQ(data->name, nullptr);
    EXPECT_EQ(takeConsole(), Lines{"recovered data of unreferred Tavo container '" + kept + "'"});
}

TEST_F(References, aContainerWithoutTracksGoesWithItsLastUser)
{
    User a;
    a.own("empty");
    a.own("elsewhere");
    // With no track there is nothing to save: the container goes at once, without a line on the
    // console.
    EXPECT_EQ(maxTavo_findByName(gensym("empty")), nullptr);
    EXPECT_TRUE(takeConsole().empty());
}

TEST_F(References, aHoldKeepsTheMemoryAndNothingElse)
{
    User a;
    a.own("held");
    MaxTavo* data = a.data;
    addTrack(data);
    {
        const MaxTavoHold hold(data);
        // The last user leaves. The name is free at once, but the memory stays until `hold` ends
        // with the block.
        maxTavo_release(data);
        EXPECT_EQ(maxTavo_findByName(gensym("held")), nullptr);
        EXPECT_TRUE(object_islive(data));
    }
    EXPECT_FALSE(object_islive(data));
}

TEST_F(References, onlyAContainerIsFoundByItsName)
{
    t_object* other = reinterpret_cast<t_object*>(dictionary_new());
    // Binds an object of another class to the name with `-tavo` added; being bound there must not
    // be enough to pass for a container.
    globalsymbol_bind(other, "taken-tavo", 0);
    EXPECT_EQ(maxTavo_findByName(gensym("taken")), nullptr);
    object_free(other);
}

TEST_F(References, aNameThatIsTakenOverAtOnceStays)
{
    // Static, because a lambda that serves as a plain function pointer cannot capture a local.
    static User heir;
    heir = {};
    const auto takeOver = +[](void*, t_symbol*, t_symbol* message, void*, void*) {
        // Takes the name in the midst of its release. What the release still does afterwards must
        // not undo the heir's binding.
        if (message == gensym("globalsymbol_unbinding")) heir.own("handed on");
    };
    t_class* c = class_new("heir", nullptr, nullptr, sizeof(t_object), nullptr, 0);
    class_addmethod(c, asMethod(takeOver), "notify", A_CANT, 0);
    auto* client = static_cast<t_object*>(object_alloc(c));

    User a;
    a.own("handed on");
    MaxTavo* slot = nullptr;
    // The client has to follow the name, or it would not be notified of the unbinding.
    maxTavo_refSet(&slot, client, gensym("handed on"));
    maxTavo_release(a.data);
    ASSERT_TRUE(heir.data);
    EXPECT_EQ(maxTavo_findByName(gensym("handed on")), heir.data);
    object_free(client);
    // Released by hand, as the static heir outlives the test.
    maxTavo_release(heir.data);
}

TEST_F(References, aClientWithoutOwnershipFollowsTheName)
{
    auto* client = reinterpret_cast<t_object*>(dictionary_new());
    MaxTavo* slot = nullptr;
    maxTavo_refSet(&slot, client, gensym("later"));
    // Following a name that does not exist yet is allowed; the slot stays null until refConnect()
    // finds the container.
    EXPECT_EQ(slot, nullptr);
    User a;
    a.own("later");
    maxTavo_refConnect(&slot, client, gensym("later"));
    EXPECT_EQ(slot, a.data);
    // The client is not counted as a user, so it does not keep the container.
    EXPECT_EQ(a.data->users, 1);
    maxTavo_refSet(&slot, client, nullptr);
    EXPECT_EQ(slot, nullptr);
    object_free(client);
}

TEST_F(References, aClientHearsOnlyOfTheNameThatItFollows)
{
    static int heard;
    heard = 0;
    t_class* c = class_new("follower", nullptr, nullptr, sizeof(t_object), nullptr, 0);
    // Counts every notification of whatever kind, so one from a name no longer followed would
    // show.
    class_addmethod(c, asMethod(+[](void*, t_symbol*, t_symbol*, void*, void*) { heard++; }), "notify",
                    A_CANT, 0);
    auto* client = static_cast<t_object*>(object_alloc(c));

    // The container of the first name appears later, that of the second gets another name.
    User renamed, late;
    renamed.own("second");
    MaxTavo* slot = nullptr;
    maxTavo_refSet(&slot, client, gensym("first"));
    // Each call replaces the name followed before, so in the end only `third` counts.
    maxTavo_refSet(&slot, client, gensym("second"));
    maxTavo_rename(renamed.data, gensym("other"));
    maxTavo_refSet(&slot, client, gensym("third"));
    // Forgets what the preparations caused; only the three names taken below are tested.
    heard = 0;
    late.own("first");
    late.own("second");
    EXPECT_EQ(heard, 0);
    late.own("third");
    EXPECT_EQ(heard, 1);
    // Stops following before the client is freed, so that no notification is sent to a dead
    // object.
    maxTavo_refSet(&slot, client, nullptr);
    object_free(client);
}
