// Recording frames and signals in every mode, into short tracks that are read back as text.

#include "core/vocabulary/recording.h"
#include "tests/core/messageFixture.h"

#include <numeric>

namespace {

int recordOne(const TestTrack& track, double time, const std::string& values, int mode, int index = -1)
{
    const std::vector<t_atom> atoms = atomsOf(values);
    return tavoTrack_recordFrame(track.get(), time, int(atoms.size()), atoms.data(), gensym("x"), mode,
                                 &index);
}

/** One channel of samples first, first + 1, … */
int recordVector(const TestTrack& track, double time, int n, int mode, double first = 100.0,
                 double period = 1.0)
{
    std::vector<double> samples(static_cast<size_t>(n));
    std::iota(samples.begin(), samples.end(), first);
    double* channels[] = {samples.data()};
    return tavoTrack_recordSignal(track.get(), time, period, channels, 1, gensym("x"), n, mode);
}

}

TEST(TrackRecord, recordsFramesByMode)
{
    struct
    {
        double time;
        int mode, index;
        const char* frames;
    } cases[] = {
        {5, TavoRecordAppend, -1, "0. 1. / 10. 2. / 10. 7."}, // time doesn't run backwards
        {5, TavoRecordInsert, -1, "0. 1. / 5. 7. / 10. 2."},
        {99, TavoRecordInsert, -1, "0. 1. / 10. 2. / 99. 7."},
        {5, TavoRecordOverwrite, 1, "0. 1. / 5. 7."},
        {5, TavoRecordAdd, 1, "0. 1. / 5. 9."},
    };
    for (const auto& test : cases) {
        const TestTrack track = trackOf("@timetagged 1", "0 1 10 2");
        EXPECT_EQ(recordOne(track, test.time, "7", test.mode, test.index), 1);
        EXPECT_EQ(framesOf(track), test.frames);
    }
}

TEST(TrackRecord, stopsWhenFullUnlessItIsARing)
{
    const TestTrack track = trackOf("@maxsize 2", "1 2");
    EXPECT_EQ(recordOne(track, 0, "3", TavoRecordAppend), 0);
    EXPECT_EQ(recordOne(track, 0, "3", TavoRecordOverwrite, 2), 0);
    EXPECT_EQ(framesOf(track), "1. / 2.");

    const TestTrack ring = trackOf("@maxsize 2 @ringtail 1 @extradata label", "1 a 2 b");
    EXPECT_EQ(recordOne(ring, 0, "3", TavoRecordAppend), 1);
    EXPECT_EQ(framesOf(ring), "2. b / 3. x");
}

TEST(TrackRecord, usesTheRowsThatTheValuesFill)
{
    for (const char* ring : {"", " @ringtail 3"}) {
        const TestTrack track =
            trackOf(std::string("@maxsize 2 @matrixcols 3 @matrixrows 4 @matrixvarrows 1") + ring);
        for (int i = 0; i < 2; ++i) recordOne(track, 0, "1 2 3 4", TavoRecordAppend);
        EXPECT_EQ(framesOf(track), "1. 2. 3. 4. 0. 0. / 1. 2. 3. 4. 0. 0.") << ring;
    }
    // A full ring: the frame lies behind the capacity.
    const TestTrack ring = trackOf("@maxsize 1 @matrixrows 2 @matrixvarrows 1 @ringtail 1");
    for (const char* values : {"1", "2 3", "4"}) recordOne(ring, 0, values, TavoRecordAppend);
    EXPECT_EQ(framesOf(ring), "4.");
}

TEST(TrackRecord, tagsSamplesInOrder)
{
    const TestTrack track = trackOf("@timetagged 1", "100 1");
    EXPECT_EQ(recordVector(track, 97, 4, TavoRecordAppend, 5, 2.0), 5);
    EXPECT_EQ(tagsOf(track), (std::vector<double>{100, 100, 100, 101, 103}));
}

TEST(TrackRecord, overdubsAndGoesOnBehindTheEnd)
{
    const TestTrack track = makeUntimed(20, 1000.0, 0.0, 50);
    EXPECT_EQ(recordVector(track, 10, 64, TavoRecordOverwrite), 50);
    EXPECT_EQ(track->size, 50);
    EXPECT_EQ(track->data[9], 9.f);
    EXPECT_EQ(track->data[10], 100.f);
    EXPECT_EQ(track->data[49], 139.f);
    EXPECT_EQ(recordVector(track, 48, 64, TavoRecordAdd), 50);
    EXPECT_EQ(track->data[48], 238.f);
    EXPECT_EQ(recordVector(track, 50, 64, TavoRecordOverwrite), 0); // full
}

TEST(TrackRecord, overdubsBehindTheLastTag)
{
    const TestTrack track = trackOf("@timetagged 1", "0 1 10 2");
    EXPECT_EQ(recordVector(track, 20, 3, TavoRecordOverwrite, 5), 5);
    EXPECT_EQ(tagsOf(track), (std::vector<double>{0, 10, 20, 21, 22}));
    EXPECT_EQ(framesOf(track), "0. 1. / 10. 2. / 20. 5. / 21. 6. / 22. 7.");
}

// The recorder adds up the lengths of vectors; the sum soon is no frame's time any more.
TEST(TrackRecord, overdubsWithoutGapsOrOverlaps)
{
    constexpr double rate = 44100.0;
    constexpr int n = 64;
    constexpr int vectors = int(rate * 90 / n);
    const TestTrack track = makeUntimed(0, rate, 0.0, vectors * n);
    double time = 0.0;
    for (int i = 0; i < vectors; ++i, time += n * 1000.0 / rate)
        ASSERT_EQ(recordVector(track, time, n, TavoRecordOverwrite), (i + 1) * n);
}

TEST(TrackRecord, recordsSignalsIntoRings)
{
    const TestTrack ring = trackOf("@maxsize 6000 @ringtail 64 @timetagged 1");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(recordVector(ring, i * 5000.0, 5000, TavoRecordAppend, i * 5000.0), 1);
    ASSERT_EQ(ring->size, 6000);
    for (int i = 0; i < 6000; ++i) {
        ASSERT_EQ(tavoTrack_frameValues(ring.get(), i)[0], float(9000 + i));
        ASSERT_EQ(tavoTrack_getTimeTag(ring.get(), i), 9000.0 + i);
    }
}
