// Signals are recorded on the audio thread, which must neither allocate memory nor wait for other threads.

#include "core/vocabulary/recording.h"
#include "tests/core/messageFixture.h"
#include "tests/countingAllocator.h"

#include <thread>

TEST(TrackRecordRealTime, allocatesNothingAndWaitsForNobody)
{
    // The same recording goes into a plain track and into a ring.
    for (const char* ring : {"", " @ringtail 64"}) {
        const TestTrack track =
            trackOf(std::string("@maxsize 5000 @timetagged 1 @extradata label @matrixcols 2") + ring);
        track->bufferIndex = track->trackIndex = 0; // as in a container
        int heard = 0;
        tavoTrack_addListener(track.get(), &heard, [](void* count, TavoTrack*, int, int, uint32_t) {
            ++*static_cast<int*>(count);
        });
        std::vector<double> samples(2000, 0.5);
        double* channels[] = {samples.data(), samples.data()};
        t_symbol* label = gensym("x");

        // Both locks are held here while the other thread records. If recording waited for one of
        // them, the join would never return.
        const TavoReadGuard listeners(track->listenerLock);
        const TavoWriteGuard info(track->infoLock);
        // A count of zero proves something only if the allocator does count in this build.
        ASSERT_EQ(allocatorCalls > 0, allocatorCounts) << "making the track was counted";
        int allocated = -1;
        std::thread([&] {
            // The count starts inside the thread, because starting a thread allocates too.
            const int before = allocatorCalls;
            for (int mode : {TavoRecordAppend, TavoRecordInsert, TavoRecordOverwrite, TavoRecordAdd})
                tavoTrack_recordSignal(track.get(), 1000, 1, channels, 2, label, 2000, mode);
            allocated = allocatorCalls - before;
        }).join();
        EXPECT_EQ(allocated, 0) << ring;
        // Each of the four modes calls the listener once.
        EXPECT_EQ(heard, 4) << ring;
        // Appending and inserting add 2000 frames each; the other two modes may write over
        // existing ones.
        EXPECT_GE(track->size, 4000) << ring;
    }
}
