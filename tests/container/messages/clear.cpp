// Clearing more than a message clears: the frames of all buffers, and the clipboard.

#include "container/box/tavoObj.h"
#include "container/messages/bodies.h"
#include "core/container/buffers.h"
#include "core/track/frames.h"
#include "tests/container/runningData.h"

TEST_F(RunningBoxes, allFramesGoAndTheTracksStay)
{
    t_object* box = host::makeBox("box", "tavo cleared");
    for (const char* text :
         {"addtrack a", "addbuffer", "track a append 1 2", "bufferindex 1", "track a append 3"})
        send(box, text);
    host::settle();
    MaxTavo* data = reinterpret_cast<TavoObj*>(box)->data;
    send(box, "track a copy");
    host::settle();
    EXPECT_TRUE(tavoClipboard_hasFrames());
    tavoClipboard_free();
    EXPECT_FALSE(tavoClipboard_hasFrames());

    maxTavo_clearAllTracks({data});
    EXPECT_TRUE(tavoContainer_isEmpty(&data->container));
    EXPECT_EQ(data->container.numBuffers, 2);
    EXPECT_EQ(tavoContainer_getTrackIndex(&data->container, gensym("a")), 0);
}
