// Queries written as messages, and the lines that leave the outlet of a box.

#include "tests/core/messageFixture.h"

namespace {

struct Query
{
    int capacity = 0;
    t_atom* list = nullptr;
    ~Query() { sysmem_freeptr(list); }

    int get(const TestTrack& track, const std::string& message, void* outlet)
    {
        const std::vector<t_atom> atoms = atomsOf(message);
        const std::string name = atom_getsym(&atoms[0])->s_name;
        const int ac = int(atoms.size()) - 1;
        const t_atom* av = atoms.data() + 1;
        const bool byTime = name.ends_with("at");
        TavoTrack* t = track.get();
        if (name.starts_with("getmatrix"))
            return tavoTrackMsg_getMatrix(t, TavoAll, TavoAll, ac, av, {outlet, &capacity, &list}, byTime);
        if (name.starts_with("gettime"))
            return tavoTrackMsg_getTime(t, ac, av, {outlet, &capacity, &list}, byTime);
        if (name.starts_with("getlabel"))
            return tavoTrackMsg_getLabel(t, ac, av, {outlet, &capacity, &list}, byTime);
        if (name == "sample")
            return tavoTrackMsg_sample(t, TavoAll, TavoAll, ac, av, {outlet, &capacity, &list});
        return tavoTrackMsg_get(t, TavoAll, TavoAll, ac, av, {outlet, &capacity, &list}, byTime);
    }
};

struct ReadCase
{
    const char* attributes;
    const char* frames;
    const char* message;
    const char* sent;
};

}

TEST(TrackRead, sendsRangesOfFrames)
{
    const ReadCase cases[] = {
        {"", "1 2 3 4", "get", "1. 2. 3. 4."},
        {"", "1 2 3 4", "get 3", "4."},
        {"", "1 2 3 4", "get 1 2", "2. 3."},
        {"", "1 2 3 4", "get 0 -1", "1. 2. 3."},
        {"", "1 2 3 4", "get -2 99", "3. 4."},
        {"@timetagged 1", "10 1 20 2 30 3", "getat 5", "10. 1."},
        {"@timetagged 1", "10 1 20 2 30 3", "getat 25", "20. 2."},
        {"@timetagged 1", "10 1 20 2 30 3", "getat 99", "30. 3."},
        {"@timetagged 1", "10 1 20 2 30 3", "gettime 1 0", "20. 30."},
        {"@samplerate 100 @sampleoffset 5", "1 2 3", "gettime", "5. 15. 25."},
        {"@extradata label", "1 a 2 0 3 c", "get", "1. a 2. 3. c"},
        {"@extradata label", "1 a 2 0 3 c", "getlabel", "a c"},
        {"@extradata label", "1 a 2 0 3 c", "getmatrix 1 2", "2. 3."},
        {"@matrixcols 0 @matrixrows 0 @extradata label", "a b", "get 0", "a "},
        {"@matrixcols 2 @matrixrows 3 @matrixvarrows 1 @maxsize 1", "1 2 3 4", "getmatrix", "1. 2. 3. 4."},
        {"@maxsize 3 @ringtail 2 @timetagged 1", "10 1 20 2 30 3 40 4", "get 0 2", "20. 2. 30. 3."},
        {"", "0 10 20 30", "sample", "0. 10. 20. 30."},
        {"", "0 10 20 30", "sample 1.5", "15."},
        {"", "0 10 20 30", "sample 0.5 1", "5."},
        {"", "0 10 20 30", "sample 0.5 1 0", "5. 15. 25."},
        {"", "0 10 20 30", "sample 99", "30."},
        {"@timetagged 1", "0 0 10 10 20 40", "sample 15 5 9", "25. 40."},
    };
    Outlets& outlets = Outlets::get();
    for (const ReadCase& test : cases) {
        outlets.lines.clear();
        const TestTrack track = trackOf(test.attributes, test.frames);
        EXPECT_EQ(Query().get(track, test.message, outlets.left), 1) << test.message;
        EXPECT_EQ(outlets.lines, std::vector<std::string>{test.sent}) << test.message;
    }
}

TEST(TrackRead, cutsWhatAnOutletCannotSend)
{
    Outlets& outlets = Outlets::get();
    const TestTrack track = makeUntimed(40000);
    Query query;
    EXPECT_EQ(query.get(track, "get", outlets.left), -1);
    ASSERT_EQ(outlets.lines.size(), 1u);
    EXPECT_TRUE(outlets.lines[0].ends_with(" 32766.")); // frame 32766 is the last of 32767
    EXPECT_EQ(query.get(track, "getmatrix", nullptr), 40000);
    EXPECT_EQ(atom_getfloat(&query.list[39999]), 39999.0);
}

// A patch may answer a list with another question to the same box.
TEST(TrackRead, maySendWhileItsListIsOnItsWay)
{
    Outlets& outlets = Outlets::get();
    const TestTrack track = makeUntimed(2000);
    Query query;
    outlets.answer = [&] { query.get(track, "get", outlets.left); };
    query.get(track, "get 1 2", outlets.left);
    ASSERT_EQ(outlets.lines.size(), 3u);
    EXPECT_EQ(outlets.lines[2], "received 1. 2.");
    query.get(track, "get 5", outlets.left);
    EXPECT_EQ(outlets.lines[3], "5.");
}

TEST(TrackRead, dumpsFrameByFrame)
{
    Outlets& outlets = Outlets::get();
    Query query;
    const TestTrack track = trackOf("@timetagged 1", "10 1 20 2");
    EXPECT_EQ(
        tavoTrackMsg_dump(track.get(), 0, nullptr, outlets.left, outlets.right, &query.capacity, &query.list),
        1);
    const std::vector<std::string> expected = {"right: index 0", "10. 1.", "right: index 1", "20. 2.",
                                               "right: dumpdone "};
    EXPECT_EQ(outlets.lines, expected);

    outlets.lines.clear();
    tavoTrackMsg_dump(trackOf("").get(), 0, nullptr, outlets.left, outlets.right, &query.capacity,
                      &query.list);
    EXPECT_TRUE(outlets.lines.empty());
}
