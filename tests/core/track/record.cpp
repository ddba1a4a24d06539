// Making, comparing and freeing track records, and registering extra types.

#include "core/track/record.h"

#include "core/track/extraTypes.h"

#include <gtest/gtest.h>

#include <atomic>
#include <climits>
#include <cstdlib>
#include <memory>
#include <thread>

namespace {

TEST(Track, MakesTheStorageAskedFor)
{
    struct
    {
        int capacity, ringTail, rows, cols, extraType;
        bool tags, varRows;
        int frames, gotRows, gotCols;
    } cases[] = {
        {0, -1, 0, 0, 0, false, true, 0, 0, 0},
        {0, -1, 1, 1, 0, false, false, 256, 1, 1},
        {-5, -1, 0, 0, 1, false, false, 256, 0, 0},
        {10, -1, 3, 0, 0, false, false, 10, 0, 0},
        {100, 8, 2, 3, 0, true, true, 108, 2, 3},
        {100, 0, 1, 1, 0, false, false, 100, 1, 1},
        {10, 2, 0, 0, 1 + 3 * 65536, false, false, 12, 0, 0},
    };
    for (const auto& c : cases) {
        TavoTrack* track =
            tavoTrack_newRing(c.capacity, c.ringTail, c.rows, c.cols, c.extraType, c.tags, c.varRows);
        ASSERT_TRUE(track);
        EXPECT_EQ(tavoTrack_storageFrames(track), c.frames);
        EXPECT_EQ(track->rows, c.gotRows);
        EXPECT_EQ(track->cols, c.gotCols);
        EXPECT_EQ(track->requestedRows, c.rows);
        EXPECT_EQ(track->ringFlag, c.ringTail > 0);
        EXPECT_EQ(track->timeTags != nullptr, c.tags);
        EXPECT_EQ(track->varRows != nullptr, c.varRows);
        EXPECT_EQ(track->extraPerFrame, c.extraType == 0 ? 0 : c.extraType == 1 ? 1 : 3);
        for (int i = 0; i < c.frames * track->extraPerFrame; ++i) EXPECT_EQ(track->extra[i], nullptr);
        tavoTrack_free(track);
    }
}

// Products of these sizes wrap to small or negative numbers in 32 bits.
TEST(Track, RefusesSizesBeyondItsFields)
{
    EXPECT_FALSE(tavoTrack_new(INT_MAX, 1, 1, 0, false, false));
    EXPECT_FALSE(tavoTrack_newRing(INT_MAX - 4, 64, 1, 1, 0, false, false));
    EXPECT_FALSE(tavoTrack_new(16, 65536, 65537, 0, false, false));
    EXPECT_FALSE(tavoTrack_new(INT_MAX - 1, 46340, 46340, 0, false, false));
    EXPECT_FALSE(tavoTrack_new(1 << 30, 0, 0, 1 + 4 * 65536, false, false));
}

TEST(Track, IsCompatibleByLayoutAlone)
{
    const auto make = [](int capacity, int rows, int cols, int extra, bool tags, bool varRows) {
        return std::unique_ptr<TavoTrack, decltype(&tavoTrack_free)>(
            tavoTrack_new(capacity, rows, cols, extra, tags, varRows), &tavoTrack_free);
    };
    const auto track = make(10, 2, 3, 1, true, false);
    EXPECT_TRUE(tavoTrack_isCompatible(track.get(), make(99, 5, 3, 1, true, false).get()));
    EXPECT_FALSE(tavoTrack_isCompatible(track.get(), make(10, 2, 4, 1, true, false).get()));
    EXPECT_FALSE(tavoTrack_isCompatible(track.get(), make(10, 2, 3, 0, true, false).get()));
    EXPECT_FALSE(tavoTrack_isCompatible(track.get(), make(10, 2, 3, 1, false, false).get()));
    EXPECT_FALSE(tavoTrack_isCompatible(track.get(), make(10, 2, 3, 1, true, true).get()));
    EXPECT_FALSE(tavoTrack_isCompatible(track.get(), nullptr));
}

std::atomic<int> freed;

TEST(Track, IsFreedOnceByTwoThreads)
{
    TavoExtraTypeCallbacks callbacks{};
    callbacks.freeUserData = [](void*) { ++freed; };
    const int type = tavoType_add(gensym("counted"), &callbacks, sizeof callbacks);
    constexpr int rounds = 2000;
    freed = 0;

    TavoTrack* tracks[rounds];
    for (TavoTrack*& track : tracks) {
        track = tavoTrack_new(4, 1, 1, type, false, false);
        tavoTrack_retain(track);
        tavoTrack_retain(track);
    }
    const auto release = [&tracks] {
        volatile float sum = 0.f;
        for (TavoTrack* track : tracks) {
            sum = sum + track->data[0]; // the last use on either thread comes before the storage goes
            tavoTrack_release(track);
        }
    };
    std::thread other(release);
    release();
    other.join();
    EXPECT_EQ(freed, rounds);
}

TEST(ExtraTypes, AreFoundByNameAndId)
{
    TavoExtraTypeCallbacks callbacks{};
    callbacks.freeUserData = [](void*) {};
    callbacks.elementToText = [](void*, void*, char*, int) {};
    t_symbol* name = symbol_unique();
    const int first = tavoType_add(name, &callbacks, 2 * sizeof(void*));
    EXPECT_NE(tavoType_getCallbacks(first)->freeUserData, nullptr);
    EXPECT_EQ(tavoType_getCallbacks(first)->elementToText, nullptr);
    const int second = tavoType_add(name, &callbacks, 1000);
    EXPECT_EQ(second, first + 1);
    EXPECT_NE(tavoType_getCallbacks(second)->elementToText, nullptr);
    EXPECT_EQ(tavoType_getId(name), first);
    EXPECT_EQ(tavoType_getName(second), name);
    for (int id : {-1, 256, 512}) EXPECT_EQ(tavoType_getName(id), nullptr);
    EXPECT_EQ(tavoType_getId(gensym("nobody's")), -1);
}

// In a process of its own, for types are never removed.
TEST(ExtraTypesDeathTest, HaveIdsUpTo511)
{
    const auto fillTable = [] {
        int last = 0;
        for (int id; (id = tavoType_add(gensym("one of many"), nullptr, 0)) != TavoExtraTypesFull;) last = id;
        return last == 511 && tavoType_getId(gensym("label")) == TavoExtraLabel;
    };
    EXPECT_EXIT(std::exit(fillTable() ? 0 : 1), testing::ExitedWithCode(0), "");
}

}
