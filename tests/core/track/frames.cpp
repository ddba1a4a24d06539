// Rings that are written in random portions, and edits that a plain list of frames goes through, too.

#include "core/track/frames.h"

#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/labelIndex.h"
#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <numeric>
#include <random>
#include <thread>

namespace {

// Both ends are included, so a last number one below the first gives an empty list.
std::vector<float> sequence(int first, int last)
{
    std::vector<float> numbers(size_t(last - first + 1));
    std::iota(numbers.begin(), numbers.end(), float(first));
    return numbers;
}

// Rings

struct Ring
{
    int capacity, tail;
    bool tagged;
};

// Frames of two by two values with a label and a row count, so that everything a frame can hold
// has to move with it.
struct TrackRing : testing::TestWithParam<Ring>
{
    TestTrack track{tavoTrack_newRing(GetParam().capacity, GetParam().tail, 2, 2, TavoExtraLabel,
                                      GetParam().tagged, true)};

    /** Frame n holds n four times; with time tags it stands at 10 n ms. */
    void write(int first, int count)
    {
        std::vector<float> values;
        std::vector<double> tags;
        for (int i = first; i < first + count; ++i) {
            values.insert(values.end(), 4, float(i));
            tags.push_back(10. * i);
        }
        // A stride of -1 says that the input has whole frames, one behind the other. Without tags
        // the pointer must be null.
        tavoTrack_writeFrames(track.get(), GetParam().tagged ? tags.data() : nullptr, values.data(), -1,
                              count, false);
        // A portion becomes visible at once, also one larger than the ring.
        tavoTrack_commit(track.get());
    }
};

// Among these are tails longer than the ring itself and rings of a single frame, where every write
// pushes out all that was visible.
INSTANTIATE_TEST_SUITE_P(Rings, TrackRing,
                         testing::Values(Ring{4, 1, false}, Ring{4, 1, true}, Ring{5, 3, false},
                                         Ring{5, 3, true}, Ring{7, 16, true}, Ring{1, 16, true},
                                         Ring{1, 1, false}));

// Whatever the portions, readers see the newest frames in order, and each keeps its time.
TEST_P(TrackRing, HoldsTheNewestFrames)
{
    const auto [capacity, tail, tagged] = GetParam();
    std::mt19937 random(7);
    int written = 0;
    while (written < 300) {
        // Portions of 1 to 9 frames are at times more than capacity and tail together, so a single
        // write can go round the whole storage.
        const int count = 1 + int(random() % 9);
        write(written, count);
        written += count;
        const int size = std::min(written, capacity);
        ASSERT_EQ(track->size, size);
        for (int i = 0; i < size; ++i) {
            const int number = written - size + i;
            ASSERT_EQ(tavoTrack_frameValues(track.get(), i)[0], float(number));
            // Index 3 is the last value of the two by two; with the first one checked above, it
            // shows that the frame came over whole.
            ASSERT_EQ(tavoTrack_frameValues(track.get(), i)[track->cols + 1], float(number));
            // Row counts lie in storage order, so the frame number must be turned into a place
            // first, which the accessors for values do themselves.
            ASSERT_EQ(track->varRows[tavoTrack_ringIndex(track.get(), i)], 2);
            // Without tags a frame stands at its own number in ms, as the default rate is 1000
            // frames a second. Frames that went still count.
            ASSERT_DOUBLE_EQ(tavoTrack_getFrameTime(track.get(), i), tagged ? 10. * number : number);
        }
        const int gone = written - size;
        const TavoRingPlace place = tavoTrack_getRingPlace(track.get());
        ASSERT_EQ(place.framesGone, gone);
        // A place worked out from a position taken earlier must agree with the direct way as long
        // as nothing is written in between.
        ASSERT_EQ(tavoTrack_storageIndex(track.get(), place, size - 1),
                  tavoTrack_ringIndex(track.get(), size - 1));
        if (gone > 1) {
            // With 5 frames gone, 0 to 4, the offset is 5 without tags, and with tags it is 30,
            // the time of frame 3. Below two there is no such frame, hence the condition.
            ASSERT_EQ(track->ringOffset, tagged ? 10. * (gone - 2) : gone);
        }
    }
    const double offset = track->ringOffset;
    // Moves the frames to the start of the storage. What readers see, and the time line, must
    // stay.
    tavoTrack_linearizeRing(track.get());
    EXPECT_EQ(track->ringHead, 0);
    EXPECT_EQ(track->ringOffset, offset);
    EXPECT_EQ(valuesOf(track), sequence(written - capacity, written - 1));

    // A straightened ring goes on as it was.
    write(written, 2);
    EXPECT_EQ(tavoTrack_frameValues(track.get(), capacity - 1)[0], float(written + 1));
    // Clearing also starts the time line anew, so the next frame can be number 0 again.
    tavoTrack_clear(track.get());
    EXPECT_EQ(track->ringOffset, 0.);
    write(0, 1);
    EXPECT_EQ(valuesOf(track), sequence(0, 0));
}

TEST_P(TrackRing, LeavesNoLabelOfAFrameThatWent)
{
    const int capacity = GetParam().capacity;
    write(0, capacity);
    for (int i = 0; i < capacity; ++i) tavoTrack_setLabel(track.get(), i, gensym("old"));
    // Enough single writes to use every place of the storage again: capacity 4 and tail 1 make 13
    // writes for 5 places. A label that was not taken away would turn up on a new frame.
    for (int i = 0; i < 3 * capacity + GetParam().tail; ++i) write(capacity + i, 1);
    for (int i = 0; i < capacity; ++i) EXPECT_EQ(*tavoTrack_frameExtra(track.get(), i), nullptr);
}

#ifndef __SANITIZE_THREAD__
// Frames are shared without a lock: what makes it work is the tail, in which a frame that just left stays
// readable. So a frame must come whole unless the writer went further than the tail meanwhile.
TEST(TrackRingThreads, ReadersFindWholeFramesWhileAWriterMovesOn)
{
    constexpr int capacity = 256, tail = 512, width = 16, total = 400000;
    TestTrack track(tavoTrack_newRing(capacity, tail, 1, width, 0, false, false));
    std::atomic<int> begun{0}; // write calls, the present one included
    std::atomic<bool> full{false};

    std::thread writer([&] {
        float frame[width];
        for (int n = 0; n < total; ++n) {
            // All values of a frame are equal, so a frame read half old and half new gives itself
            // away.
            std::fill_n(frame, width, float(n));
            // Counted before the write, so the number may run one ahead of the finished frames but
            // never behind them. The limits further down rely on this.
            begun = n + 1;
            tavoTrack_writeFrames(track.get(), nullptr, frame, width, 1, false);
            // Commits are needed only until the ring is full; from then on each write moves it on
            // by itself.
            if (n < capacity) tavoTrack_commit(track.get());
            if (n == capacity) full = true;
            // Lets the reader have a turn even where both threads share one processor.
            if (n % 64 == 0) std::this_thread::yield();
        }
    });
    int judged = 0, wrong = 0;
    while (!full) std::this_thread::yield();
    for (int i = 0; begun < total; i = (i + 1) % capacity) {
        const int before = begun;
        // Through volatile every value is really read in its turn, while the writer may be
        // changing it.
        const volatile float* frame = tavoTrack_frameValues(track.get(), i);
        float values[width];
        for (int c = 0; c < width; ++c) values[c] = frame[c];
        const int after = begun;
        // The writer may have come round to this place during the reading, so the frame may
        // rightly be mixed and proves nothing.
        if (after - before >= tail) continue;
        ++judged;
        const float number = values[0];
        const bool whole = std::all_of(values, values + width, [=](float v) { return v == number; });
        // With w frames written, frame i holds w - capacity + i, and w lies between before - 1 and
        // after. If both are 1000, frame 0 must be 743 or 744. A float holds all these numbers
        // exactly.
        const bool inTime =
            number >= float(before - 1 - capacity + i) && number <= float(after - capacity + i);
        if (!whole || !inTime) ++wrong;
    }
    writer.join();
    EXPECT_EQ(wrong, 0);
    // If nearly every reading were skipped, no error could show; this makes sure that enough were
    // judged.
    EXPECT_GT(judged, 100);
}
#endif

// Writing

TEST(TrackFrames, WritesFramesOfAnyWidth)
{
    const float input[] = {1, 2, 3, 4, 5, 6, 7, 8};
    struct
    {
        // The stride is the number of input values for each frame of four. With 3, the last value
        // stays 0 and the row begun counts as used, which makes 2 rows. With 6, the two values too
        // many are skipped.
        int stride, n;
        std::vector<float> frames;
        int rows;
    } cases[] = {
        {-1, 2, {1, 2, 3, 4, 5, 6, 7, 8}, 2},
        {2, 2, {1, 2, 0, 0, 3, 4, 0, 0}, 1},
        {3, 2, {1, 2, 3, 0, 4, 5, 6, 0}, 2},
        {6, 1, {1, 2, 3, 4}, 2},
    };
    for (const auto& c : cases)
        for (bool accumulate : {false, true}) {
            TestTrack track(tavoTrack_new(4, 2, 2, 0, true, true));
            std::fill_n(track->data, 16, 9.f); // new frames begin from nothing
            tavoTrack_writeFrames(track.get(), nullptr, input, c.stride, c.n, accumulate);
            // Written frames stay invisible to readers until the commit.
            EXPECT_EQ(track->size, 0);
            tavoTrack_commit(track.get());
            EXPECT_EQ(track->size, c.n);
            EXPECT_EQ(std::vector(track->data, track->data + 4 * c.n), c.frames);
            EXPECT_EQ(track->varRows[0], c.rows);
        }
}

TEST(TrackFrames, AddsToWhatARingHeldThere)
{
    // Capacity and tail make three places of two values. Six ones fill them all in each round, so
    // the second round finds a 1 everywhere and makes it 2.
    TestTrack track(tavoTrack_newRing(2, 1, 1, 2, 0, false, false));
    const float ones[] = {1, 1, 1, 1, 1, 1};
    for (int i = 0; i < 2; ++i) {
        tavoTrack_writeFrames(track.get(), nullptr, ones, -1, 3, true);
        tavoTrack_commit(track.get());
    }
    EXPECT_EQ(valuesOf(track), (std::vector<float>{2, 2}));
}

TEST(TrackFrames, WritesBehindFramesNotYetCommitted)
{
    TestTrack track = makeUntimed(0, 1000., 0., 4);
    const float values[] = {1, 2, 3, 4, 5, 6};
    tavoTrack_writeFrames(track.get(), nullptr, values, 1, 2, false);
    // Two of the four places are taken by frames still pending, so only 3 and 4 fit, and 5 and 6
    // are dropped.
    tavoTrack_writeFrames(track.get(), nullptr, values + 2, 1, 4, false);
    tavoTrack_commit(track.get());
    EXPECT_EQ(valuesOf(track), sequence(1, 4)) << "a full track without a ring tail takes nothing";
}

// Editing

struct Frame
{
    std::vector<float> values = std::vector<float>(6);
    int rows = 0;
    double tag = 0;
    t_symbol* label = nullptr;
    // Labels are compared as pointers, which is enough because gensym returns the same symbol for
    // the same text.
    bool operator==(const Frame&) const = default;
};

// Row counts, tags and labels are read by frame number, which holds only because this track is no
// ring.
Frame frameOf(const TavoTrack* track, int i)
{
    const float* values = tavoTrack_frameValues(track, i);
    return {
        {values, values + 6}, track->varRows[i], track->timeTags[i], static_cast<t_symbol*>(track->extra[i])};
}

void fill(TavoTrack* track, int i, int number)
{
    std::fill_n(track->data + 6 * i, 6, float(number));
    track->varRows[i] = 1 + number % 2;
    tavoTrack_setLabel(track, i, gensym(std::to_string(number).c_str()));
}

// All that a frame holds stays together through any edits.
TEST(TrackFrames, EditsLikeAListOfFrames)
{
    constexpr int capacity = 40;
    TestTrack track(tavoTrack_new(capacity, 2, 3, TavoExtraLabel, true, true));
    // Switched on before the first edit, so the index has to keep up with every insertion and
    // removal.
    tavoTrack_enableLabelIndex(track.get(), true);
    std::vector<Frame> model;
    std::mt19937 random(3);
    for (int step = 0; step < 4000; ++step) {
        const int size = int(model.size()), room = capacity - size;
        // Positions run from -5 to 44, beyond both ends, and a count of 0 occurs, too.
        const int at = int(random() % 50) - 5, n = int(random() % 8);
        if (random() % 2) {
            // A position outside the track means its end. Only as many frames are opened as there
            // is room for.
            const bool inside = at >= 0 && at < size;
            const int opened = std::min(n, room), place = inside ? at : size;
            ASSERT_EQ(tavoTrack_insertFrames(track.get(), at, n, 2.), opened);
            tavoTrack_commit(track.get());
            Frame blank;
            if (place > 0) blank.tag = model[size_t(place - 1)].tag;
            model.insert(model.begin() + place, size_t(opened), blank);
            // Only the frames behind the gap move in time, and none if no frame was opened.
            for (int i = place + opened; opened && i < size + opened; ++i) model[size_t(i)].tag += 2.;
            for (int i = place; i < place + opened; ++i) {
                fill(track.get(), i, step);
                model[size_t(i)] = frameOf(track.get(), i);
            }
        } else {
            const int first = std::min(std::max(at, 0), size);
            // What lies before the start is taken off the count: 5 frames from -2 remove the first
            // 3. A range wholly outside removes nothing, hence the limit at 0.
            const int removed = std::max(std::min(at < 0 ? n + at : n, size - first), 0);
            ASSERT_EQ(tavoTrack_removeFrames(track.get(), at, n, -1.), removed);
            model.erase(model.begin() + first, model.begin() + first + removed);
            if (removed)
                for (size_t i = size_t(first); i < model.size(); ++i) model[i].tag -= 1.;
        }
        ASSERT_EQ(track->size, int(model.size()));
        for (int i = 0; i < track->size; ++i) ASSERT_EQ(frameOf(track.get(), i), model[size_t(i)]) << step;
    }
    tavoTrack_changed(track.get());
    for (const Frame& frame : model) {
        const auto same = [&](const Frame& other) { return other.label == frame.label; };
        int unique;
        EXPECT_EQ(tavoTrack_findLabel(track.get(), frame.label, &unique),
                  std::ranges::find_if(model, same) - model.begin());
        // The frames of one insertion share a label, so duplicates are common: the search must
        // give the first of them and say that it is not the only one.
        EXPECT_EQ(unique, std::ranges::count_if(model, same) == 1);
    }
}

TEST(TrackFrames, TellsWhatChanged)
{
    TestTrack track = makeUntimed(5, 1000., 0., 10);
    tavoTrack_commit(track.get());
    // The record is checked before the commit, which clears it and makes appended frames visible.
    // So after an append the size is still the old one.
    const auto expect = [&](uint32_t flags, int from, int count, int size) {
        EXPECT_EQ(track->changedFlags, flags);
        EXPECT_EQ(track->changedFrom, from);
        EXPECT_EQ(track->changedCount, count);
        EXPECT_EQ(track->size, size);
        tavoTrack_commit(track.get());
    };
    tavoTrack_appendFrames(track.get(), 2);
    expect(TavoTrackFramesAppended, 5, 2, 5);
    // Inserting at the very end is reported as appending.
    tavoTrack_insertFrames(track.get(), 7, 1, 0.);
    expect(TavoTrackFramesAppended, 7, 1, 7);
    tavoTrack_insertFrames(track.get(), 0, 1, 0.);
    // Unlike an append, an insertion further in shows in the size at once: 8 frames become 9
    // before the commit.
    expect(TavoTrackFramesInserted, 0, 1, 9);
    tavoTrack_removeFrames(track.get(), -2, 5, 0.);
    expect(TavoTrackFramesRemoved, 0, 3, 6);
    // Cut to the capacity of 10. setSize makes its four new frames visible itself.
    EXPECT_EQ(tavoTrack_setSize(track.get(), 99), 10);
    expect(TavoTrackFramesAppended, 6, 4, 10);
    // A full track takes nothing and reports no change.
    EXPECT_EQ(tavoTrack_appendFrames(track.get(), 1), 0);
    expect(0, 0, 0, 10);
    EXPECT_EQ(tavoTrack_setSize(track.get(), -1), 0);
    expect(TavoTrackFramesRemoved, 0, 10, 0);
}

TEST(TrackFrames, RemovesRepeatedTimes)
{
    TestTrack track(tavoTrack_new(10, 1, 1, TavoExtraLabel, true, false));
    const double tags[] = {0, 0, 0, 5, 5, 7, 8, 8};
    tavoTrack_setSize(track.get(), 8);
    for (int i = 0; i < 8; ++i) {
        track->timeTags[i] = tags[i];
        track->data[i] = float(i);
        tavoTrack_setLabel(track.get(), i, gensym(std::to_string(i).c_str()));
    }
    EXPECT_EQ(tavoTrack_removeRepeatedTimes(track.get()), 4);
    EXPECT_EQ(tagsOf(track), (std::vector<double>{0, 5, 7, 8}));
    // The first frame of each run of equal times stays, with its own value and label.
    EXPECT_EQ(valuesOf(track), (std::vector<float>{0, 3, 5, 6}));
    EXPECT_EQ(track->extra[3], gensym("6"));
    // The places that became free must not keep labels of frames that moved forward.
    EXPECT_EQ(track->extra[4], nullptr);
    EXPECT_EQ(tavoTrack_removeRepeatedTimes(track.get()), 0);
}

}

TEST(TrackFrames, RefusesWrongNumbers)
{
    EXPECT_EQ(tavoTrack_wrapIndex(makeUntimed(0).get(), 0), -1);
    const TestTrack track = makeUntimed(3);
    // Negative numbers count from the end, so -1 is the last of three frames and -3 the first. -4
    // and 3 lie outside and give -1, as does any index of an empty track.
    const int wrapped[] = {-1, 0, 1, 2, 0, 1, 2, -1};
    for (int i = -4; i < 4; i++) EXPECT_EQ(tavoTrack_wrapIndex(track.get(), i), wrapped[i + 4]) << i;
}
