// Edit messages: a table of frames before, message and frames after, all as text.

#include "core/track/info.h"
#include "core/track/time.h"
#include "tests/core/messageFixture.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

struct EditCase
{
    const char* what;
    const char* attributes;
    const char* frames;
    const char* message;
    const char* result;
};

class TrackEdit : public testing::TestWithParam<EditCase>
{};

const EditCase editCases[] = {
    {"a time stays in front of the next frame", "@timetagged 1 @matrixcols 2", "0 1 1 10 2 2 20 3 3 30 4 4",
     "set 2 35 7 8", "0. 1. 1. / 10. 2. 2. / 30. 7. 8. / 30. 4. 4."},
    {"and behind the one before", "@timetagged 1", "0 1 10 2 20 3", "set 2 5 7", "0. 1. / 10. 2. / 10. 7."},
    {"set ends at the last frame", "@maxsize 9", "1 2 3", "set -1 7 8 9", "1. 2. 7."},
    {"another kind of atom leaves its place", "@matrixcols 3", "1 2 3 4 5 6", "set 0 7 x 9 8",
     "7. 2. 9. / 8. 5. 6."},
    {"setmatrix leaves times and labels", "@timetagged 1 @extradata label", "0 1 a 10 2 b",
     "setmatrix 0 7 8 9", "0. 7. a / 10. 8. b"},
    {"settime", "@timetagged 1", "0 1 10 2 20 3", "settime 0 5 99", "5. 1. / 20. 2. / 20. 3."},
    {"a number is a label, too", "@extradata label", "1 a 2 b 3 c", "setlabel 0 x 5 z",
     "1. x / 2. \"5\" / 3. z"},
    {"numbers that fill only a frame with a label", "@timetagged 1 @extradata label", "0 1 a", "append 9 2 5",
     "0. 1. a / 9. 2. \"5\""},
    {"a zero stands for no label", "@timetagged 1 @extradata label", "0 1 a", "set 0 9 2 0", "9. 2. a"},
    {"a time with a unit is no label", "@timetagged 1 @extradata label", "", "append 1s 1 2s 2 3s 3",
     "1000. 1. / 2000. 2. / 3000. 3."},
    {"but may be one", "@timetagged 1 @extradata label", "", "append 1s 1 2s", "1000. 1. 2s"},
    {"times of a span have units", "@timetagged 1", "0 1 10 2 20 3", "removepoints 5ms 0.015s",
     "0. 1. / 20. 3."},
    {"insert beyond the end appends", "", "1 2", "insert 100 7", "1. / 2. / 7."},
    {"insert counts from the end", "", "1 2", "insert -1 7", "1. / 7. / 2."},
    {"insert into an empty track", "", "", "insert -1 7", "7."},
    {"a full track takes nothing more", "@maxsize 3", "1 2", "append 3 4 5", "1. / 2. / 3."},
    {"remove before the begin is shorter", "", "1 2 3", "remove -2 3", "2. / 3."},
    {"remove beyond the end is shorter", "", "1 2 3", "remove 1 10", "1."},
    {"remove nothing", "", "1 2 3", "remove 0 0", "1. / 2. / 3."},
    {"remove alone takes the first", "", "1 2 3", "remove", "2. / 3."},
    {"time doesn't run backwards", "@timetagged 1", "", "appendpoints 10 1 -5 2", "10. 1. / 10. 2."},
    {"equal times keep their order", "@timetagged 1", "0 9 10 9", "insertpoints 5 1 5 2",
     "0. 9. / 5. 1. / 5. 2. / 10. 9."},
    {"removepoints takes a span", "@timetagged 1", "0 1 10 2 20 3 30 4", "removepoints 5 20",
     "0. 1. / 30. 4."},
    {"removepoints behind the last frame", "@timetagged 1", "0 1 10 2", "removepoints 1000",
     "0. 1. / 10. 2."},
    {"repeated times go", "@timetagged 1", "0 1 0 2 1 3 1 4 1 5 2 6", "removepoints repeatedtimes",
     "0. 1. / 1. 3. / 2. 6."},
    {"fill", "@timetagged 1 @samplerate 100 @extradata label", "0 1 a 0 2 b", "fill 100 0.5 x",
     "100. 0.5 x / 110. 0.5 x"},
    {"times alone don't fill frames", "@timetagged 1", "0 1 0 2", "fill 100", "0. 1. / 0. 2."},
    {"clear takes no frame", "@timetagged 1", "0 1 10 2", "clear 1", "0. 1. / 10. 2."},
    {"a frame uses the rows that it gets", "@matrixcols 3 @matrixrows 4 @matrixvarrows 1",
     "1 2 3 4 5 6 7 8 9 10 11 12", "set 0 1 2 3 4 5", "1. 2. 3. 4. 5. 6."},
};

TEST_P(TrackEdit, givesFrames)
{
    const EditCase& test = GetParam();
    const TestTrack track = trackOf(test.attributes, test.frames);
    send(track, test.message);
    std::string expected = test.result;
    // One value a frame reads better without dividers in the table.
    if (expected.find('/') == std::string::npos && track->size > 1)
        for (size_t blank = 0; (blank = expected.find(' ', blank)) != std::string::npos; blank += 3)
            expected.replace(blank, 1, " / ");
    EXPECT_EQ(framesOf(track), expected) << test.what;
}

INSTANTIATE_TEST_SUITE_P(Messages, TrackEdit, testing::ValuesIn(editCases));

}

// A patch may have divided by zero.
TEST(TrackEdit, keepsTimesInOrderWhateverIsCalculated)
{
    const double noNumber = std::numeric_limits<double>::quiet_NaN();
    for (const char* message :
         {"set 0", "settime 0", "insert 0", "append", "insertpoints", "fill", "filltime"}) {
        for (const double time : {noNumber, HUGE_VAL}) {
            const TestTrack track = trackOf("@timetagged 1", "5 1 10 2");
            std::vector<t_atom> atoms = atomsOf(message);
            const int id = tavoTrackMsg_lookupId(atom_getsym(&atoms[0]));
            atoms.resize(atoms.size() + 2);
            atom_setfloat(&atoms.end()[-2], time);
            atom_setfloat(&atoms.end()[-1], 7);
            tavoTrackMsg_dispatch(track.get(), id, int(atoms.size()) - 1, atoms.data() + 1);
            const std::vector<double> tags = tagsOf(track);
            EXPECT_TRUE(std::is_sorted(tags.begin(), tags.end())) << message;
            EXPECT_LE(tags.back(), 10.0) << message;
        }
    }
}

TEST(TrackEdit, selectsRowsAndColumns)
{
    struct
    {
        int row, col;
        const char* result;
    } cases[] = {
        {1, 2, "1. 2. 3. 4. 5. 7."},
        {1, TavoAll, "1. 2. 3. 7. 8. 9."},
        {TavoAll, 0, "7. 2. 3. 8. 5. 6."},
        {99, 99, "1. 2. 3. 4. 5. 7."},
    };
    const std::vector<t_atom> atoms = atomsOf("0 7 8 9");
    for (const auto& test : cases) {
        const TestTrack track = trackOf("@maxsize 1 @matrixcols 3 @matrixrows 2", "1 2 3 4 5 6");
        tavoTrackMsg_set(track.get(), test.row, test.col, 4, atoms.data());
        EXPECT_EQ(framesOf(track), test.result);
    }
}

TEST(TrackEdit, countsRingFramesFromTheOldest)
{
    const TestTrack track = trackOf("@maxsize 3 @ringtail 2 @extradata label", "1 a 2 b 3 c 4 d 5 e");
    ASSERT_EQ(framesOf(track), "3. c / 4. d / 5. e");
    send(track, "set 0 7 x");
    send(track, "setlabel -1 z");
    EXPECT_EQ(framesOf(track), "7. x / 4. d / 5. z");
    send(track, "append 6"); // without a label it has none, whatever stood there
    EXPECT_EQ(framesOf(track), "4. d / 5. z / 6.");
    send(track, "remove 0 1");
    EXPECT_EQ(framesOf(track), "5. z / 6.");
}

TEST(TrackEdit, keepsTheTimesBehindFramesThatARingHasNoRoomFor)
{
    const TestTrack track = trackOf("@maxsize 4 @ringtail 2", "1 2 3 4 5 6");
    send(track, "insert 1 10 11 12");
    EXPECT_EQ(framesOf(track), "12. / 4. / 5. / 6.");
    EXPECT_EQ(tavoTrack_getFrameTime(track.get(), 3), 8.0);
    send(track, "insert 0 10 11");
    EXPECT_EQ(framesOf(track), "12. / 4. / 5. / 6.");
    EXPECT_EQ(tavoTrack_getFrameTime(track.get(), 3), 10.0);
}

TEST(TrackEdit, appendsToRingsInOrderOfTime)
{
    const TestTrack track = trackOf("@maxsize 3 @ringtail 1 @timetagged 1", "10 1 5 2 x 3 30 4");
    EXPECT_EQ(framesOf(track), "10. 2. / 10. 3. / 30. 4.");
}

TEST(TrackEdit, appendsLongMessagesToRings)
{
    std::vector<t_atom> atoms(30000);
    for (size_t i = 0; i < atoms.size(); ++i) atom_setlong(&atoms[i], t_atom_long(i));
    const TestTrack narrow = trackOf("@maxsize 20000 @ringtail 8");
    tavoTrackMsg_append(narrow.get(), TavoAll, TavoAll, int(atoms.size()), atoms.data());
    for (int i = 0; i < 20000; ++i) ASSERT_EQ(tavoTrack_frameValues(narrow.get(), i)[0], float(10000 + i));

    // Frames wider than what is handed to a ring at once.
    const TestTrack wide = trackOf("@maxsize 2 @ringtail 1 @matrixcols 10000");
    tavoTrackMsg_append(wide.get(), TavoAll, TavoAll, int(atoms.size()), atoms.data());
    EXPECT_EQ(wide->size, 2);
    for (int i = 0; i < 10000; ++i) ASSERT_EQ(tavoTrack_frameValues(wide.get(), 1)[i], float(20000 + i));
}

TEST(TrackEdit, commitsOnceWithAllThatChanged)
{
    struct
    {
        const char* message;
        std::vector<uint32_t> flags;
    } cases[] = {
        {"set 0 0 1", {TavoTrackDataChanged}},
        {"insertpoints 5 1 99 2", {TavoTrackFramesInserted | TavoTrackFramesAppended}},
        {"insertpoints 5 1", {TavoTrackFramesInserted}},
        {"appendpoints 1 1 1 1", {TavoTrackFramesAppended}},
        {"remove 7", {}},
        {"removepoints 1000 2000", {}},
        {"clear", {TavoTrackCleared}},
    };
    for (const auto& test : cases) {
        const TestTrack track = trackOf("@timetagged 1", "0 1 10 2");
        tavoTrack_commit(track.get());
        track->bufferIndex = track->trackIndex = 0; // as in a container
        std::vector<uint32_t> flags;
        tavoTrack_addListener(track.get(), &flags, [](void* owner, TavoTrack*, int, int, uint32_t changed) {
            static_cast<std::vector<uint32_t>*>(owner)->push_back(changed);
        });
        send(track, test.message);
        EXPECT_EQ(flags, test.flags) << test.message;
    }
}
