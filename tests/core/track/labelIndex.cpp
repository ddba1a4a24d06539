// Finding frames by their labels.

#include "core/track/labelIndex.h"

#include "core/track/copies.h"
#include "core/track/info.h"
#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

namespace {

void expectFound(const TestTrack& track, const char* label, int frame, int unique = 1)
{
    int found = 1;
    EXPECT_EQ(tavoTrack_findLabel(track.get(), gensym(label), &found), frame) << label;
    EXPECT_EQ(found, unique) << label;
}

}

TEST(LabelIndex, followsTheCommitsOfItsTrack)
{
    TestTrack track(tavoTrack_new(8, 0, 0, TavoExtraLabel, false, false));
    tavoTrack_setSize(track.get(), 4);
    for (int i = 0; i < 3; ++i) tavoTrack_setLabel(track.get(), i, gensym(i == 1 ? "b" : "a"));
    expectFound(track, "a", -1);
    tavoTrack_enableLabelIndex(track.get(), true);
    expectFound(track, "a", 0, 0);
    expectFound(track, "b", 1);
    expectFound(track, "", -1);

    tavoTrack_removeFrames(track.get(), 0, 1, 0.0);
    tavoTrack_changed(track.get());
    expectFound(track, "a", 1);
    tavoTrack_setLabel(track.get(), 2, gensym("c"));
    tavoTrack_rebuildLabelIndex(track.get());
    expectFound(track, "c", 2);

    const TestTrack copy(tavoTrack_clone(track.get()));
    expectFound(copy, "b", 0);
    tavoTrack_enableLabelIndex(track.get(), false);
    expectFound(track, "b", -1);
}
