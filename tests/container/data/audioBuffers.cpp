// References to a family of buffer~ objects, and edits of their samples that no message of the box reaches.

#include "container/clipboard/audioBuffer.h"
#include "tests/container/runningData.h"

#include <max/max.h>

namespace {

using AudioBuffers = RunningBoxes;

// Holds one reference to a family of buffers and collects the codes that it reports, in order. The
// reference is given the holder's address, so a Holder has to stay where it was made.
struct Holder
{
    explicit Holder(const char* name)
    {
        audioBufferArrayRef_init(
            &ref, this, [](void* owner, int code) { static_cast<Holder*>(owner)->codes.push_back(code); });
        audioBufferArrayRef_setName(&ref, gensym(name));
    }
    ~Holder() { audioBufferArrayRef_release(&ref); }

    AudioBufferArrayRef ref;
    std::vector<int> codes;
};

TEST_F(AudioBuffers, StayForAllHoldersWhateverOneAsksFor)
{
    Holder reader("x");
    audioBufferArrayRef_setNumBuffers(&reader.ref, 300);
    t_object* last = host::makeBox("", "buffer~ x.300 10");
    Holder other("x");
    // Asking for one buffer must not take away the 300 that the other holder needs.
    audioBufferArrayRef_setNumBuffers(&other.ref, 1);
    // Indices count from 0 but names from 1, so 299 is `x.300`.
    EXPECT_EQ(audioBufferArrayRef_getBuffer(&reader.ref, 299), last);
    EXPECT_EQ(audioBufferArrayRef_getBuffer(&reader.ref, 300), nullptr);

    t_buffer_obj* missing = audioBufferArrayRef_getBuffer(&reader.ref, 0);
    // For reading, a missing buffer is replaced by a placeholder; for writing there is none, hence
    // the null below.
    EXPECT_TRUE(missing && audioBufferArray_isPlaceholder(missing));
    EXPECT_EQ(audioBufferArrayRef_getWritableBuffer(&reader.ref, 0), nullptr);

    buffer_setdirty(last); // not the current one
    audioBufferArrayRef_getBuffer(&reader.ref, 299);
    buffer_setdirty(last);
    EXPECT_EQ(reader.codes, (std::vector<int>{AudioBufferBound, AudioBufferModified}));

    t_object* whole = host::makeBox("", "buffer~ x 10");
    // A buffer with the plain name `x` goes before the numbered ones.
    EXPECT_EQ(audioBufferArrayRef_getCurrentBuffer(&reader.ref), whole);
}

TEST_F(AudioBuffers, GiveAndLoseRangesOfAllChannels)
{
    t_object* buffer = host::makeBox("", "buffer~ x");
    send(buffer, "sr 44100");
    // 88200 frames at 44100 Hz are 2000 ms.
    send(buffer, "sizeinsamps 88200 2");
    float* samples = buffer_locksamples(buffer);
    // Each sample holds its own index, so channel c of frame f is 2 * f + c.
    for (int i = 0; i < 2 * 88200; i++) samples[i] = float(i);
    buffer_unlocksamples(buffer);

    ASSERT_TRUE(tavoClipboard_copyAudioBuffer(buffer, 1000, 500, false));
    const TavoTrack* copy = tavoContainer_getTrack(&TavoClipboardGuard()->container, 0, 0);
    EXPECT_EQ(copy->size, 22050);
    // The copy starts at 1000 ms, frame 44100, whose second channel is 2 * 44100 + 1 = 88201.
    EXPECT_EQ(copy->data[1], 88201);

    tavoAudioBuffer_deleteRange(buffer, 1000, 500);
    EXPECT_EQ(tavoAudioBuffer_getDuration(buffer), 1500);
    // The 22050 frames removed hold 44100 samples, so the value now at this place is higher by
    // that number.
    EXPECT_EQ(buffer_locksamples(buffer)[88201], 88201 + 44100);
    buffer_unlocksamples(buffer);
}

}
