// Copies of whole containers.

#include "core/container/copies.h"

#include "core/container/buffers.h"
#include "core/container/tracks.h"
#include "tests/core/containerFixture.h"

// Fills a container with a track and a second, named buffer, copies it and frees the source before
// looking, so a copy that still pointed into the source's tracks or names would read freed memory.
TEST(ContainerCopies, areWholeAndTheirOwn)
{
    ContainerPtr container = makeContainer(), copy = makeContainer();
    tavoContainer_addTrack(container.get(), 0, makeTrack({1, 2}), gensym("a"));
    tavoContainer_addBuffer(container.get(), gensym("x"));
    EXPECT_EQ(tavoContainer_copyFrom(copy.get(), container.get()), 1);
    container.reset();
    expectWhole(copy.get());
    EXPECT_EQ(tavoContainer_getBufferIndex(copy.get(), gensym("x")), 1);
    EXPECT_EQ(valuesOf(tavoContainer_getTrackByName(copy.get(), 0, gensym("a"))), (Values{1, 2}));
}
