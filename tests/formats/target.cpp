// Readers decode without the container lock.

#include "formats/audio/file.h"
#include "formats/container/file.h"
#include "formats/json/file.h"
#include "formats/midi/file.h"
#include "formats/sdif/file.h"
#include "formats/text/file.h"
#include "tests/formats/messageAttrs.h"
#include "tests/temporaryFile.h"

#include <gtest/gtest.h>

#include <thread>

// A reader that wanted the lock for writing before it knows that the file is of use would wait here for ever.
TEST(FileTarget, aFileIsRefusedWhileOthersRead)
{
    const ContainerPtr container = makeUsedContainer();
    const TemporaryFile file("only words, and no numbers at all", "a.wav");
    const char* path = file.path.c_str();
    TavoFileTarget target{container.get()};
    TavoReadGuard player(container->lock);
    std::thread([&] {
        EXPECT_LT(tavoSdif_readContainer(target, path, nullptr), 0);
        EXPECT_LT(tavoSdif_read(target, path, nullptr, nullptr), 0);
        EXPECT_LT(tavoJson_read(target, path), 0);
        EXPECT_LT(tavoMidi_read(target, path, nullptr), 0);
        EXPECT_LT(tavoAudioFile_read(target, path, nullptr, {}), 0);
        EXPECT_LT(tavoText_read(target, path, {}, nullptr), 0);
    }).join();
}

TEST(FileTarget, framesRecordedWhileAFileIsDecodedStay)
{
    const ContainerPtr container = makeUsedContainer();
    TavoFileTarget target{container.get(), 0, 0, true};
    TavoTrackLayout layout = TavoTargetTrack(target).layout;
    const TavoOwnedTrack read = tavoFile_newTrack(layout);
    appendNumbers(read.get(), 2);

    appendNumbers(tavoContainer_getTrack(container.get(), 0, 0), 1);
    TavoPlacing placing(target);
    layout.capacity = 1;
    ASSERT_EQ(placing.appendFrames(read.get(), layout, 0.0), TavoFileDone);
    layout.capacity = -1;
    ASSERT_EQ(placing.appendFrames(read.get(), layout, 0.0), TavoFileDone);
    EXPECT_EQ(framesOf(placing.track()), "1 | 2 | 3 | 4 | 1 | 2");
}
