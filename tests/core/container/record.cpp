// Names, look-ups and the lock of a container, tried on fresh ones with few tracks.

#include "core/container/record.h"

#include "core/container/buffers.h"
#include "core/container/tracks.h"
#include "tests/core/containerFixture.h"

#include <atomic>
#include <chrono>
#include <thread>

TEST(Container, beginsWithOneEmptyBuffer)
{
    ContainerPtr container = makeContainer();
    expectWhole(container.get());
    EXPECT_EQ(container->numBuffers, 1);
    EXPECT_EQ(container->numTracks, 0);
    // Even though a buffer out of range falls back to the nearest, there is no track to find.
    EXPECT_EQ(tavoContainer_getTrack(container.get(), 5, 0), nullptr);
    EXPECT_TRUE(tavoContainer_isEmpty(container.get()));
    EXPECT_EQ(tavoContainer_getBufferLastTime(container.get(), 0), 0.0);
}

TEST(Container, namesAreUniqueAndFollowTheirBuffers)
{
    ContainerPtr container = makeContainer();
    t_symbol *x = gensym("x"), *y = gensym("y");
    tavoContainer_setNumBuffers(container.get(), 3);
    EXPECT_EQ(tavoContainer_setBufferName(container.get(), 0, x), 0);
    // Giving a buffer the name it has is no clash. The same name for another buffer is refused,
    // and so is a buffer that doesn't exist.
    EXPECT_EQ(tavoContainer_setBufferName(container.get(), 0, x), 0);
    EXPECT_EQ(tavoContainer_setBufferName(container.get(), 2, x), -1);
    EXPECT_EQ(tavoContainer_setBufferName(container.get(), 3, y), -1);
    EXPECT_EQ(tavoContainer_setBufferName(container.get(), 2, y), 2);

    // x moves to the end and the buffers behind it slide down by one, which takes y from 2 to 1.
    tavoContainer_moveBuffer(container.get(), 0, 2);
    EXPECT_EQ(tavoContainer_getBufferIndex(container.get(), x), 2);
    EXPECT_EQ(tavoContainer_getBufferIndex(container.get(), y), 1);
    // A null name takes the name away and frees it for another buffer.
    EXPECT_EQ(tavoContainer_setBufferName(container.get(), 2, nullptr), 2);
    EXPECT_EQ(tavoContainer_getBufferIndex(container.get(), x), -1);
    EXPECT_EQ(tavoContainer_setBufferName(container.get(), 0, x), 0);
    EXPECT_EQ(tavoContainer_getBufferIndex(container.get(), nullptr), -1);
}

TEST(Container, renamingForEverKeepsNoOldNames)
{
    ContainerPtr container = makeContainer();
    for (int i = 0; i < 1000; i++)
        ASSERT_EQ(tavoContainer_setBufferName(container.get(), 0, gensym(std::to_string(i).c_str())), 0);
    // Old names may linger for a while, but their number must stay bounded instead of reaching
    // 1000.
    EXPECT_LT(container->bufferNamePlaces.count, 100);
    EXPECT_EQ(tavoContainer_getBufferIndex(container.get(), gensym("999")), 0);
    // The name just replaced must not be found, whether or not its entry is still in the table.
    EXPECT_EQ(tavoContainer_getBufferIndex(container.get(), gensym("998")), -1);
}

TEST(Container, columnNames)
{
    ContainerPtr container = makeContainer();
    tavoContainer_addTrack(container.get(), 0, makeTrack({1}), gensym("a"));
    t_symbol* names[] = {gensym("freq"), gensym("amp")};
    EXPECT_EQ(tavoContainer_setTrackMxColNames(container.get(), 0, names, 2), 1);
    // There is no track 1. The next line asks for column 2 of two, and setting a single name
    // doesn't lengthen the list.
    EXPECT_EQ(tavoContainer_setTrackMxColNames(container.get(), 1, names, 2), 0);
    EXPECT_EQ(tavoContainer_setTrackMxColName(container.get(), 0, 2, names[0]), 0);
    EXPECT_EQ(tavoContainer_getTrackMxColIndex(container.get(), 0, names[1]), 1);

    const t_atom atoms[] = {tavoAtom_fromSym(names[1]), tavoAtom_fromLong(3)};
    // Replaces both names. An atom that isn't a symbol gives a column without a name, so the 3
    // leaves null at its place.
    EXPECT_EQ(tavoContainer_setTrackMxColNamesFromAtoms(container.get(), 0, atoms, 2), 1);
    EXPECT_EQ(tavoContainer_getTrackMxColName(container.get(), 0, 0), names[1]);
    EXPECT_EQ(tavoContainer_getTrackMxColName(container.get(), 0, 1), nullptr);
}

// A resize that can't have its memory copies no names.
TEST(Container, columnNamesBeyondMemoryAreRefused)
{
    if (!canLimitMemory) GTEST_SKIP();
    ContainerPtr container = makeContainer();
    tavoContainer_addTrack(container.get(), 0, makeTrack({1}), nullptr);
    tavoContainer_setTrackNumMxColNames(container.get(), 0, 1);
    // Looks straight at the stored array, to see that a refused resize leaves its count and
    // content alone.
    TavoSymbolArray& names = container->colNames.items[0];
    t_symbol* name = gensym("x");
    MemoryLimit limit(16);
    // Two thousand million pointers can't be had under the limit. There is one name behind the
    // pointer, so copying before the refusal would read far beyond it.
    EXPECT_EQ(tavoContainer_setTrackMxColNames(container.get(), 0, &name, 2000000000), 0);
    EXPECT_EQ(names.count, 1);
    EXPECT_EQ(names.items[0], nullptr);
}

TEST(Container, findsTracksOutsideTheRange)
{
    ContainerPtr container = makeContainer();
    tavoContainer_setNumBuffers(container.get(), 2);
    TavoTrack* first = makeTrack({1});
    TavoTrack* second = makeTrack({2, 3});
    tavoContainer_addTrack(container.get(), 0, first, gensym("a"));
    tavoContainer_addTrack(container.get(), 1, second, gensym("a"));
    // A buffer out of range falls back to the nearest: -3 gives buffer 0 and 9 gives buffer 1.
    EXPECT_EQ(tavoContainer_getTrack(container.get(), -3, 0), first);
    EXPECT_EQ(tavoContainer_getTrack(container.get(), 9, 0), second);
    EXPECT_EQ(tavoContainer_getTrackByName(container.get(), 1, gensym("a")), second);
    EXPECT_EQ(tavoContainer_getBufferIndexOfTrack(container.get(), second), 1);
    EXPECT_EQ(tavoContainer_getTrackIndexOfTrack(container.get(), second), 0);
    EXPECT_FALSE(tavoContainer_isEmpty(container.get()));
    // The time of the last frame and not the duration: two frames at 0 and 1 ms give 1.
    EXPECT_EQ(tavoContainer_getBufferLastTime(container.get(), 1), 1.0);

    // Tagged, while the container's tracks are not. Without a name it therefore finds no slot, but
    // with the name a it gets that track's slot.
    TrackPtr stranger(makeTrack({1}, {5}));
    EXPECT_EQ(tavoContainer_getTrackIndexOfTrack(container.get(), stranger.get()), -1);
    EXPECT_EQ(tavoContainer_findTrackSlot(container.get(), stranger.get(), nullptr), -1);
    EXPECT_EQ(tavoContainer_findTrackSlot(container.get(), stranger.get(), gensym("a")), 0);
}

// Drawing code reads a container while it reads it already; a writer that waits must not stop it.
TEST(Container, readsNestWhileAWriterWaits)
{
    ContainerPtr container = makeContainer();
    tavoContainer_lockRead(container.get());
    // Atomic, because the writer sets it while this thread reads it.
    std::atomic<bool> written = false;
    std::thread writer([&] {
        TavoWriteGuard guard(container->lock);
        written = true;
    });
    // Gives the writer time to get to the lock and wait there. Without the pause the nested reads
    // could come first and would show nothing about a waiting writer.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    // A success holds the lock once more and needs an unlock of its own.
    EXPECT_TRUE(tavoContainer_tryLockRead(container.get()));
    tavoContainer_lockRead(container.get());
    EXPECT_FALSE(written);
    // One unlock for each of the three holds. With one too few the writer would wait for ever and
    // so would join().
    for (int i = 0; i < 3; i++) tavoContainer_unlock(container.get());
    writer.join();
    EXPECT_TRUE(written);
}
