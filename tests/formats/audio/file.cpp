// Audio files that sox and flac made are read, and ours are read back by them.

#include "formats/audio/file.h"
#include "formats/audio/paths.h"
#include "tests/formats/messageAttrs.h"
#include "tests/temporaryFile.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

namespace {

using Samples = std::vector<float>;

// Compares the reading and writing of sound files with what the command line tools sox and flac
// make of the same files, so both have to be installed. Input comes from two sources: synthesize
// has sox write tones, while wave, chunk, cue and label put a RIFF file together byte by byte. A
// test reads such a file into a container of its own and compares the track with the samples from
// decode, or checks the status and what is left in the container when the bytes are damaged.
void run(const std::string& command)
{
    // A failed ASSERT leaves only this function, so the test goes on after a command that failed.
    ASSERT_EQ(std::system(command.c_str()), 0) << command;
}

/** What sox reads in a file. */
Samples decode(const std::string& path)
{
    const TemporaryFile raw("", "samples.f32");
    // The ending f32 makes sox write bare 32-bit floats without a header, with the channels
    // interleaved.
    run("sox -V1 " + path + " " + raw.path);
    const std::string bytes = raw.content();
    Samples samples(bytes.size() / sizeof(float));
    std::ranges::copy(bytes, reinterpret_cast<char*>(samples.data()));
    return samples;
}

/** Another tone in each channel. */
void synthesize(const std::string& path, int rate, int channels, const std::string& encoding,
                int frames = 5000)
{
    std::string tones;
    // Three channels get 300, 600 and 900 Hz, so channels that were swapped or mixed up show in
    // the comparison.
    for (int c = 1; c <= channels; ++c) tones += " sine " + std::to_string(300 * c);
    const std::string format = " -r " + std::to_string(rate) + " -c " + std::to_string(channels) + " ";
    // The "s" behind the number makes sox count samples and not seconds.
    run("sox -V1" + format + "-n " + encoding + " " + path + " synth " + std::to_string(frames) + "s" +
        tones + " vol 0.9");
}

// The name in the default attributes becomes that of the track; the markers are later looked up as
// "sound-markers".
int read(TavoContainer* container, const std::string& path, const TavoFileOptions& options = {},
         const char* attributes = "@name sound")
{
    MessageAttrs set(attributes);
    TavoFileTarget target{container};
    return tavoAudioFile_read(target, path.c_str(), &set, options);
}

// Gives the track of any index in buffer 0, the first one unless told otherwise.
TavoTrack* first(const ContainerPtr& container, int trackIndex = 0)
{
    return tavoContainer_getTrack(container.get(), 0, trackIndex);
}

void expectSamples(const TavoTrack* track, const Samples& expected, float tolerance)
{
    // Has to end the function when the sizes differ, because the loop reads the track at each
    // index of the expected samples.
    ASSERT_EQ(size_t(track->size * track->cols), expected.size());
    for (size_t i = 0; i < expected.size(); ++i) ASSERT_NEAR(track->data[i], expected[i], tolerance) << i;
}

// Lowest byte first, as RIFF has it, on any machine: 0x20001000 becomes the bytes 00 10 00 20.
std::string number(uint32_t value)
{
    return {char(value), char(value >> 8), char(value >> 16), char(value >> 24)};
}

// The length leaves out the padding byte that brings the next chunk to an even position. Five
// bytes of content are announced as 5 and take 4 + 4 + 5 + 1 = 14.
std::string chunk(const std::string& name, const std::string& content)
{
    return name + number(uint32_t(content.size())) + content + std::string(content.size() % 2, '\0');
}

/** Four frames of one channel at 1000 Hz, and further chunks behind them. */
std::string wave(const std::string& more = "", uint32_t channels = 1, uint32_t bits = 16)
{
    // Pairs of 16-bit fields share one number: format 1 (PCM) with the channels above it, and 2
    // bytes for each frame with the bits above them. The 2 and the byte rate of 2000 stay the same
    // for other channels and bits.
    const std::string format =
        number(1 | channels << 16) + number(1000) + number(2000) + number(2 | bits << 16);
    // The samples are 0x1000, 0x2000, 0x3000 and 0x4000, which divided by 0x8000 are 0.125, 0.25,
    // 0.375 and 0.5.
    return chunk("RIFF", "WAVE" + chunk("fmt ", format) +
                             chunk("data", number(0x20001000) + number(0x40003000)) + more);
}

// Only the last field says where the cue is; the play position in the second one stays 0.
std::string cue(uint32_t identifier, uint32_t offset)
{
    return number(identifier) + number(0) + "data" + number(0) + number(0) + number(offset);
}

// The closing zero counts as content, so the label "on" has a length of 4 + 2 + 1 = 7 and gets a
// padding byte.
std::string label(uint32_t identifier, const std::string& text)
{
    return chunk("labl", number(identifier) + text + '\0');
}

}

TEST(AudioFile, filesOfOtherProgramsHaveTheirSamples)
{
    const struct
    {
        const char* name;
        int rate, channels;
        const char* encoding;
        // Nearly exact for the lossless rows. The ogg row has its own, as two decoders of a lossy
        // format may round differently.
        float tolerance = 1e-7f;
    } cases[] = {
        {"a.wav", 8000, 1, "-b 8"},     {"a.wav", 44100, 2, "-b 16"},          {"a.WAV", 96000, 5, "-b 24"},
        {"a.wav", 192000, 8, "-b 32"},  {"a.wav", 48000, 3, "-b 32 -e float"}, {"a.aif", 11025, 1, "-b 8"},
        {"a.aiff", 44100, 2, "-b 16"},  {"a.aiff", 88200, 6, "-b 24"},         {"a.aif", 176400, 4, "-b 32"},
        {"a.flac", 8000, 1, "-b 8"},    {"a.flac", 44100, 2, "-b 16"},         {"a.flac", 192000, 7, "-b 24"},
        {"a.ogg", 44100, 2, "", 1e-4f},
    };
    for (const auto& [name, rate, channels, encoding, tolerance] : cases) {
        SCOPED_TRACE(std::string(name) + " " + encoding);
        const TemporaryFile file("", name);
        synthesize(file.path, rate, channels, encoding);
        const ContainerPtr container = makeContainer();
        ASSERT_EQ(read(container.get(), file.path), 0);
        EXPECT_EQ(first(container)->sampleRate, rate);
        EXPECT_EQ(first(container)->cols, channels);
        // Pins down the spare room that reading leaves behind the 5000 frames.
        EXPECT_EQ(first(container)->capacity, 6000);
        expectSamples(first(container), decode(file.path), tolerance);
        EXPECT_EQ(tavoAudioFile_getInfo(file.path.c_str()).numFrames, 5000);
    }
}

TEST(AudioFile, aPartOfAFlacFileIsFound)
{
    const TemporaryFile source("", "a.wav"), file("", "a.flac");
    synthesize(source.path, 48000, 3, "-b 24", 30000);
    run("flac -s -8 --channel-map=none " + source.path + " -o " + file.path);
    const Samples all = decode(source.path);
    // The second frame, one in the middle, and a start that leaves only the last ten frames.
    for (const int start : {1, 12345, 29990}) {
        const ContainerPtr container = makeContainer();
        ASSERT_EQ(
            read(container.get(), file.path, {.startChannel = 1, .numChannels = 1, .startFrame = start}), 0);
        Samples expected;
        // Channel 1 is the second of three interleaved ones, so frame 12345 is found at 3 * 12345
        // + 1 = 37036.
        for (int i = start; i < 30000; ++i) expected.push_back(all[3 * i + 1]);
        expectSamples(first(container), expected, 0.f);
    }
}

TEST(AudioFile, otherProgramsReadTheSameSamplesInOurs)
{
    for (const auto& [rate, channels] : {std::pair(8000, 1), {44100, 2}, {192000, 8}}) {
        const TemporaryFile source("", "source.wav");
        // Samples of 16 bits fit exactly into the lossless formats, which allows a tolerance of 0
        // below.
        synthesize(source.path, rate, channels, "-b 16");
        const ContainerPtr container = makeContainer();
        ASSERT_EQ(read(container.get(), source.path), 0);
        for (const std::string name : {"b.wav", "b.AIFF", "b.flac", "b.ogg"}) {
            SCOPED_TRACE(name + " " + std::to_string(rate));
            if (name == "b.ogg" && channels > 2) continue; // beyond what the codec promises
            const std::string path = source.folder / name;
            ASSERT_EQ(tavoAudioFile_write(container.get(), -1, -1, path.c_str(), {}), 0);
            // For ogg, 0.3 says little about a single sample, but the number of samples still has
            // to be exact.
            expectSamples(first(container), decode(path), name == "b.ogg" ? 0.3f : 0.f);
            EXPECT_EQ(tavoAudioFile_getInfo(path.c_str()).sampleRate, rate);
        }
        // Has flac decode the whole file and check it against the checksums inside, which
        // comparing samples doesn't do.
        run("flac -s -t " + std::string(source.folder / "b.flac"));
    }
}

TEST(AudioFile, aRingIsWrittenInOrderAndStaysAsItIs)
{
    const ContainerPtr container = makeContainer();
    TavoTrack* ring = addTrack(container.get(), "ring", {.ringTail = 1, .capacity = 4});
    // Seven values for four places: only 0.25, 7, -7 and NAN are left, in this order.
    const float values[] = {0.f, 0.f, 0.f, 0.25f, 7.f, -7.f, NAN};
    for (const float& value : values) tavoTrack_writeFrames(ring, nullptr, &value, -1, 1, false);
    tavoTrack_commit(ring);
    const int head = tavoTrack_getRingHead(ring);
    // Guards the test itself: the ring has to have wrapped to somewhere inside its memory, or
    // frames written in the order of memory might pass too.
    ASSERT_GT(head, 1);
    const TemporaryFile file("", "ring.wav");
    ASSERT_EQ(tavoAudioFile_write(container.get(), 0, 0, file.path.c_str(), {}), 0);
    // In 16 bits 7 is held at the highest sample, 32767 / 32768, and -7 at -1, while NAN becomes
    // 0.
    EXPECT_EQ(decode(file.path), (Samples{0.25f, 32767.f / 32768.f, -1.f, 0.f}));
    EXPECT_EQ(tavoTrack_getRingHead(ring), head);
}

TEST(AudioFile, labelsFindTheirCues)
{
    // The cues are out of order in the file, but the markers are expected by position. In the
    // second case no cue has the identifier 1 or 2, so the labels go by place in the file: the
    // first cue is 7 and the second is 9.
    const std::string threeCues = cue(7, 1) + cue(9, 3) + cue(8, 2);
    const struct
    {
        std::string chunks;
        const char* markers;
    } cases[] = {
        {chunk("cue ", number(3) + threeCues) + chunk("LIST", "adtl" + label(9, "last") + label(7, "on")),
         "1: 7 'on' | 2: 8 '' | 3: 9 'last'"},
        {chunk("cue ", number(3) + threeCues) + chunk("LIST", "adtl" + label(1, "a") + label(2, "b")),
         "1: 7 'a' | 2: 8 '' | 3: 9 'b'"},
        {chunk("cue ", number(2000000000) + cue(1, UINT32_MAX)), "-1: 1 ''"},
        {chunk("cue ", number(5)), ""},
    };
    // The last two cases announce more cues than they hold. One cue gives one marker and none
    // gives none, whatever the count says, and an offset of UINT32_MAX comes back as -1.
    for (const auto& [chunks, markers] : cases) {
        const TemporaryFile file(wave(chunks), "a.wav");
        const ContainerPtr container = makeContainer();
        ASSERT_EQ(read(container.get(), file.path, {.loadMarkers = 1}), 0);
        EXPECT_EQ(framesOf(tavoContainer_getTrackByName(container.get(), 0, gensym("sound-markers"))),
                  markers);

        // Without a track of markers, the info entries carry the cues into the next file.
        ASSERT_EQ(tavoAudioFile_write(container.get(), 0, 0, file.path.c_str(), {}), 0);
        ASSERT_EQ(read(container.get(), file.path, {.loadMarkers = 1}), 0);
        EXPECT_EQ(framesOf(first(container, 1)), markers);
    }
}

TEST(AudioFile, aMarkerWithoutALabelCostsTheNextOneNothing)
{
    const ContainerPtr container = makeContainer();
    TavoTrack* sound = addTrack(container.get(), "sound");
    appendNumbers(sound, 10);
    // A cue left in the info entries. It's missing from the markers expected below, since a track
    // of markers takes its place.
    tavoFile_setInfo(sound, "meta_Cue7Offset", tavoAtom_fromLong(1));
    TavoTrack* markers =
        addTrack(container.get(), "markers", {.extraType = TavoExtraLabel, .timeTags = true});
    appendNumbers(markers, 3);
    // Only the middle marker gets a label, so a text that slips to a neighbour is noticed.
    tavoTrack_setLabel(markers, 1, gensym("zwei Töne"));
    for (const char* name : {"a.wav", "a.aiff"}) {
        const TemporaryFile file("", name);
        ASSERT_EQ(tavoAudioFile_write(container.get(), 0, 0, file.path.c_str(),
                                      {.writeMarkers = 1, .markersIndex = 1}),
                  0);
        const ContainerPtr back = makeContainer();
        ASSERT_EQ(read(back.get(), file.path, {.loadMarkers = 1}), 0);
        EXPECT_EQ(framesOf(first(back, 1)), "0: 1 '' | 2: 2 'zwei Töne' | 5: 3 ''") << name;
        // The chunks for markers must not change the sound, which still has its ten samples.
        EXPECT_EQ(decode(file.path).size(), 10u);
    }
}

TEST(AudioFile, aFileThatEndsEarlyGivesWhatItHas)
{
    for (const char* name : {"a.wav", "a.aiff", "a.flac"}) {
        SCOPED_TRACE(name);
        const TemporaryFile file("", name);
        synthesize(file.path, 44100, 2, "-b 16", 40000);
        // Decoded before the file is cut, to have the whole sound for comparison.
        Samples samples = decode(file.path);
        std::filesystem::resize_file(file.path, std::filesystem::file_size(file.path) / 2);
        const ContainerPtr container = makeContainer();
        ASSERT_EQ(read(container.get(), file.path), TavoFilePartly);
        // Half of 40000 frames would be 20000, but a compressed file needn't have half its frames
        // in half its bytes, so 15000 to 21000 are accepted.
        EXPECT_NEAR(first(container)->size, 18000, 3000);
        samples.resize(size_t(2 * first(container)->size));
        expectSamples(first(container), samples, 0.f);
    }
}

TEST(AudioFile, aDamagedPageOfAnOggFileIsNoticed)
{
    const TemporaryFile whole("", "a.ogg");
    synthesize(whole.path, 44100, 1, "-C 10", 441000);
    // The container and the file are temporaries that last to the end of the whole expression, so
    // both are there until read returns.
    const auto statusOf = [](const std::string& bytes, const TavoFileOptions& options = {}) {
        return read(makeContainer().get(), TemporaryFile(bytes, "b.ogg").path, options);
    };
    const std::string bytes = whole.content();
    EXPECT_EQ(statusOf(bytes), TavoFileDone);
    EXPECT_EQ(statusOf(bytes + "notes of another program"), TavoFileDone);
    EXPECT_EQ(statusOf(bytes.substr(0, bytes.size() / 2)), TavoFilePartly);

    std::string flipped = bytes;
    // Each page of an Ogg file has a checksum, so a single changed bit is enough.
    flipped[bytes.size() / 2] ^= 1;
    EXPECT_EQ(statusOf(flipped), TavoFilePartly);
    // The damage is near the middle of 441000 frames, so neither the first 1000 nor those from
    // 400000 on come close to it.
    EXPECT_EQ(statusOf(flipped, {.numFrames = 1000}), TavoFileDone);    // a part before the damage,
    EXPECT_EQ(statusOf(flipped, {.startFrame = 400000}), TavoFileDone); // and one behind it
}

TEST(AudioFile, damagedHeadersAreSurvived)
{
    // Bytes 4 to 7 hold the length of the whole file; with the largest number there, it no longer
    // shows where the chunks end.
    const auto longer = [](std::string bytes) { return bytes.replace(4, 4, number(UINT32_MAX)); };
    const struct
    {
        std::string bytes;
        int status;
    } cases[] = {
        {longer(wave("LIST" + number(4000000000) + "adtl")), 0},
        {longer(wave("LIST" + number(5) + "adtlx")), 0},
        {longer(wave("bext" + number(4000000000))), 0},
        {wave("", 30000), TavoFileCannotOpen},
        {wave("", 0), TavoFileCannotOpen},
        {wave("", 1, 12), TavoFileCannotOpen},
        {wave("", 1, 200), TavoFileCannotOpen},
        {wave().substr(0, 30), TavoFileCannotOpen},
        {wave().substr(0, 44), TavoFileReadWrite}, // the sound has only just begun
        {wave(std::string(99, '\0')), 0},
    };
    // Damage behind the samples costs nothing, while a format that can't be used is refused. The
    // cut at 30 falls inside the format chunk, and the one at 44 = 12 + 24 + 8 just before the
    // first sample.
    for (const auto& [bytes, status] : cases) {
        const TemporaryFile file(bytes, "a.wav");
        // Holds the frames 1, 2 and 3 beforehand, so a read that fails can be seen to leave them
        // alone.
        const ContainerPtr container = makeUsedContainer();
        EXPECT_EQ(read(container.get(), file.path), status);
        EXPECT_EQ(framesOf(first(container)), status == 0 ? "0.125 | 0.25 | 0.375 | 0.5" : "1 | 2 | 3");
    }
}

TEST(AudioFile, aChainOfSoundsThatLosesAChannelIsRefused)
{
    const TemporaryFile stereo("", "a.ogg"), mono("", "b.ogg");
    synthesize(stereo.path, 44100, 2, "");
    synthesize(mono.path, 44100, 1, "");
    // Ogg streams may follow each other in one file, so joining the bytes makes a proper chain
    // whose second part has one channel.
    const TemporaryFile chain(stereo.content() + mono.content(), "c.ogg");
    EXPECT_EQ(read(makeContainer().get(), chain.path), TavoFileCannotOpen);
}

TEST(AudioFile, aRecordingThatWasNeverEndedHasItsSamples)
{
    for (const std::string name : {"a.wav", "a.aif"}) {
        const TemporaryFile whole("", name);
        synthesize(whole.path, 44100, 2, "-b 16");
        std::string bytes = whole.content();
        const size_t samples = bytes.find(name == "a.wav" ? "data" : "SSND");
        // Clears the length of the whole file and that of the chunk with the samples, as if the
        // writer had not come back to fill them in.
        for (const size_t length : {size_t(4), samples + 4}) bytes.replace(length, 4, 4, '\0');
        // The number of frames in an AIFF file comes behind the chunk's name, its length and the
        // channels: 4 + 4 + 2 = 10.
        if (name == "a.aif") bytes.replace(bytes.find("COMM") + 10, 4, 4, '\0');
        const TemporaryFile open(bytes, name);
        const ContainerPtr container = makeContainer();
        ASSERT_EQ(read(container.get(), open.path), TavoFilePartly) << name;
        expectSamples(first(container), decode(whole.path), 0);
    }
    // But a sound may be empty.
    const TemporaryFile empty(chunk("RIFF", wave().substr(8, 28) + chunk("data", "") + chunk("LIST", "INFO")),
                              "a.wav");
    // The 28 bytes from position 8 are "WAVE" and the format chunk. Here another chunk follows the
    // length of 0 directly, so the sound counts as empty and not as one that was left open.
    EXPECT_EQ(read(makeContainer().get(), empty.path), TavoFileEmpty);
}

TEST(AudioFile, aWriteThatFailsLeavesTheOldFile)
{
    const ContainerPtr container = makeContainer();
    // FLAC holds at most eight channels, so nine make the write fail although the format is known.
    appendNumbers(addTrack(container.get(), "wide", {.cols = 9, .rate = 44100}), 3);
    for (const auto& [name, status] :
         {std::pair("a.xyz", TavoFileInvalidFormat), {"a.flac", TavoFileReadWrite}}) {
        const TemporaryFile file("old", name);
        EXPECT_EQ(tavoAudioFile_write(container.get(), 0, 0, file.path.c_str(), {}), status);
        EXPECT_EQ(file.content(), "old");
        // The old file has to be the only one in the folder, with no half-written one beside it.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file.folder), {}), 1);
    }
    const TemporaryFile full("", "full.wav");
    // The device can be opened, but each write to it fails as on a full disk.
    std::filesystem::create_symlink("/dev/full", full.path);
    EXPECT_EQ(tavoAudioFile_write(container.get(), 0, 0, full.path.c_str(), {}), TavoFileReadWrite);
}

TEST(AudioFile, whatIsWrittenHasItsChannelsAndItsRate)
{
    // No file that was written has a rate of 0, so the column of rates can hold this too.
    constexpr int refused = 0;
    // A rate just below 48000 is rounded. In AIFF 2 Hz is accepted and 1 Hz isn't, and 256
    // channels are one more than Vorbis can count in its single byte.
    const std::tuple<const char*, int, double, int> cases[] = {
        {"a.wav", 300, 48000, 48000}, {"a.wav", 1, 47999.9999, 48000}, {"a.wav", 1024, 2e6, refused},
        {"a.aif", 300, 2, 2},         {"a.aif", 1, 1, refused},        {"a.ogg", 256, 48000, refused}};
    for (const auto& [name, channels, rate, written] : cases) {
        SCOPED_TRACE(testing::Message() << name << " " << channels << " " << rate);
        const ContainerPtr container = makeContainer();
        TavoTrack* track = addTrack(container.get(), "wide", {.cols = channels, .rate = rate});
        appendNumbers(track, 3);
        // Steps of 1 / 4096 are 8 / 32768, so 16 bits hold them exactly. With 300 channels the
        // highest is 899 / 4096, well below 1.
        for (int i = 0; i < 3 * channels; ++i) track->data[i] = float(i) / 4096;
        const TemporaryFile file("", name);
        ASSERT_EQ(tavoAudioFile_write(container.get(), 0, 0, file.path.c_str(), {}),
                  written == refused ? TavoFileReadWrite : TavoFileDone);
        if (written == refused) continue;
        const TavoAudioFileInfo info = tavoAudioFile_getInfo(file.path.c_str());
        EXPECT_EQ(info.numChannels, channels);
        EXPECT_EQ(info.sampleRate, written);
        expectSamples(track, decode(file.path), 0);
    }
}

TEST(AudioFile, pathsGoFromAFolderAndBack)
{
    const t_symbol* folder = gensym("/home/patches/");
    EXPECT_STREQ(tavoAudioFile_makeRelativePath(gensym("/home/sounds/"), folder)->s_name, "../sounds");
    EXPECT_STREQ(tavoAudioFile_makeAbsolutePath(gensym("../sounds/a.wav"), folder)->s_name,
                 "/home/sounds/a.wav");
    // A leading slash doesn't make the path absolute here: it is put behind the folder.
    EXPECT_STREQ(tavoAudioFile_makeAbsolutePath(gensym("/sounds/a.wav"), folder)->s_name,
                 "/home/patches/sounds/a.wav");
    EXPECT_TRUE(tavoAudioFile_isInMaxFolder(gensym("Disk:/sounds")));
}
