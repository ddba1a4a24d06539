// Commits, info lists and labels of single tracks; listeners write down what they hear.

#include "core/track/info.h"

#include "core/track/extraTypes.h"
#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

namespace {

struct Heard
{
    int listener;
    uint32_t flags;
    bool operator==(const Heard&) const = default;
};
std::vector<Heard> heard;

template <int listener>
void hear(void*, TavoTrack*, int, int, uint32_t flags)
{
    heard.push_back({listener, flags});
}

TEST(TrackListeners, HearEachBatchOnceTheLatestFirst)
{
    heard.clear();
    TestTrack track = makeUntimed(4);
    int owner = 0, other = 0;
    tavoTrack_addListener(track.get(), &owner, hear<1>);
    tavoTrack_addListener(track.get(), &other, hear<2>);
    tavoTrack_changed(track.get());
    EXPECT_TRUE(heard.empty()) << "a track outside a container calls nobody";

    tavoTrack_commit(track.get());
    track->bufferIndex = track->trackIndex = 0;
    tavoTrack_appendFrames(track.get(), 1);
    tavoTrack_setChangedFlags(track.get(), TavoTrackDataChanged);
    tavoTrack_changed(track.get());
    EXPECT_EQ(heard, (std::vector<Heard>{{2, 3}, {1, 3}}));
    EXPECT_EQ(track->changedFlags, 0u);

    heard.clear();
    tavoTrack_setSilent(track.get(), true);
    tavoTrack_appendFrames(track.get(), 1);
    tavoTrack_changed(track.get());
    EXPECT_EQ(track->size, 6);
    tavoTrack_changedWithFlags(track.get(), TavoTrackRecordingRestarted);
    EXPECT_TRUE(heard.empty());
    tavoTrack_addListener(track.get(), &other, hear<3>);
    tavoTrack_removeListener(track.get(), &other);
    EXPECT_FALSE(tavoTrack_hasListener(track.get(), &other, hear<3>));
    tavoTrack_setSilent(track.get(), false);
    EXPECT_EQ(heard, (std::vector<Heard>{{1, 512 + 2}}));
}

TEST(TrackListeners, HearNothingOfEarlierCommits)
{
    TestTrack track = makeUntimed(4);
    track->bufferIndex = track->trackIndex = 0;
    tavoTrack_insertFrames(track.get(), 0, 1, 0);
    tavoTrack_changed(track.get());
    heard.clear();
    int owner = 0;
    tavoTrack_addListener(track.get(), &owner, hear<1>);
    tavoTrack_changedRange(track.get(), 0, 1);
    EXPECT_EQ(heard, (std::vector<Heard>{{1, TavoTrackDataChanged}}));
}

TEST(TrackListeners, LearnTheRangeThatTheTrackHas)
{
    const int cases[][4] = {{8, 5, 8, 2}, {10, 1, 10, 0}, {12, 1, 9, 1}, {-3, 4, 0, 4}};
    for (const auto& [from, count, gotFrom, gotCount] : cases) {
        TestTrack track = makeUntimed(10);
        tavoTrack_changedRange(track.get(), from, count);
        EXPECT_EQ(track->changedFrom, gotFrom);
        EXPECT_EQ(track->changedCount, gotCount);
    }
}

TEST(TrackInfo, IsAListOfKindsOfValues)
{
    TestTrack track = makeUntimed(1);
    t_symbol *unit = gensym("unit"), *gain = gensym("gain"), *absent = gensym("absent");
    t_atom value = tavoAtom_fromSym(gensym("Hz"));
    tavoTrack_setInfo(track.get(), unit, &value);
    value = tavoAtom_fromFloat(2.9);
    tavoTrack_setInfo(track.get(), gain, &value);

    int32_t number = -1;
    double real = -1;
    t_symbol* symbol = nullptr;
    EXPECT_TRUE(tavoTrack_getInfoLong(track.get(), gain, &number));
    EXPECT_EQ(number, 2);
    EXPECT_FALSE(tavoTrack_getInfoLong(track.get(), unit, &number));
    EXPECT_EQ(number, 2);
    EXPECT_TRUE(tavoTrack_getInfoFloat(track.get(), gain, &real));
    EXPECT_EQ(real, 2.9);
    EXPECT_TRUE(tavoTrack_getInfoSym(track.get(), unit, &symbol));
    EXPECT_EQ(symbol, gensym("Hz"));

    tavoTrack_commit(track.get());
    tavoTrack_setInfoAt(track.get(), 2, absent, &value);
    EXPECT_EQ(track->changedFlags, 0u);
    tavoTrack_setInfo(track.get(), absent, nullptr);
    EXPECT_EQ(track->changedFlags, uint32_t(TavoTrackInfoChanged));
    EXPECT_EQ(tavoTrack_getChangedInfoKey(track.get()), absent);

    tavoTrack_setInfoAt(track.get(), 0, absent, &value);
    EXPECT_TRUE(tavoTrack_getInfoAt(track.get(), 0, &symbol, &value));
    EXPECT_EQ(symbol, absent);
    tavoTrack_setInfoAt(track.get(), 0, nullptr, nullptr);
    EXPECT_EQ(track->info.count, 1);
    EXPECT_EQ(tavoTrack_getChangedInfoKey(track.get()), nullptr);
}

TEST(TrackLabels, OutsideTheTrackMeanItsEnds)
{
    TestTrack track(tavoTrack_new(8, 0, 0, TavoExtraLabel, false, false));
    t_symbol *a = gensym("a"), *b = gensym("b");
    tavoTrack_setSize(track.get(), 4);
    for (int i = 0; i < 3; ++i) tavoTrack_setLabel(track.get(), i, i == 1 ? b : a);
    tavoTrack_setLabel(track.get(), 0, b);
    EXPECT_EQ(tavoTrack_getExtraSym(track.get(), -5), b);
    EXPECT_EQ(tavoTrack_getExtraSym(track.get(), 99), nullptr);
    tavoTrack_setExtraFromAtom(track.get(), 99, a);
    EXPECT_EQ(tavoTrack_getExtraSym(track.get(), 3), a);
}

}
