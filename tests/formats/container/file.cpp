// Container files: what comes back, the bytes in between, and what was wrong with older files.

#include "formats/container/file.h"

#include "tests/formats/containerText.h"
#include "tests/memoryFile.h"
#include "tests/sdif/bytes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <csignal>
#include <sys/resource.h>

namespace {

int write(const TavoContainer* container, const std::string& path, int buffer = -1, int trackIndex = -1,
          const TavoFileOptions& options = {})
{
    return tavoSdif_writeContainer(container, buffer, trackIndex, path.c_str(), &options);
}

int read(TavoContainer* container, const std::string& path, const TavoReadOptions& options = {},
         int buffer = -1, int trackIndex = -1, int append = 0)
{
    TavoFileTarget target{container, buffer, trackIndex, append != 0};
    return tavoSdif_readContainer(target, path.c_str(), &options);
}

ContainerPtr readBack(const std::string& path, const TavoReadOptions& options = {})
{
    ContainerPtr container = makeContainer();
    EXPECT_EQ(read(container.get(), path, options), 0);
    return container;
}

/** Every track of a container that was read knows the file that it came from; the tests needn't. */
std::string textWithoutFile(const TavoContainer* container)
{
    std::string text = textOf(container);
    const std::string entry = " FileName='test.sdif'";
    for (size_t at; (at = text.find(entry)) != std::string::npos;) text.erase(at, entry.size());
    return text;
}

void setInfo(TavoTrack* track, const char* key, const t_atom& value)
{
    tavoTrack_setInfo(track, gensym(key), &value);
}

}

TEST(ContainerFile, comesBackAsItWas)
{
    struct Case
    {
        const char* what;
        void (*fill)(TavoContainer* container);
    };
    const Case cases[] = {
        {"values", [](TavoContainer* c) { appendNumbers(addTrack(c, "a"), 3); }},
        {"matrices at a rate and an offset",
         [](TavoContainer* c) {
             appendNumbers(addTrack(c, "a", {.rows = 2, .cols = 3, .rate = 44100.0 / 256, .offset = 12.345}),
                           3);
         }},
        {"time tags",
         [](TavoContainer* c) {
             TavoTrack* track = addTrack(c, "a", {.timeTags = true});
             appendNumbers(track, 4);
             const double tags[] = {1001, 1001, 1009.001, 5e6};
             std::copy_n(tags, 4, track->timeTags);
         }},
        {"time tags alone",
         [](TavoContainer* c) {
             TavoTrack* track = addTrack(c, "a", {.rows = 0, .cols = 0, .timeTags = true});
             appendNumbers(track, 3);
             track->timeTags[1] = track->timeTags[2] = 7; // two frames at one time stay two
         }},
        {"row counts",
         [](TavoContainer* c) {
             TavoTrack* track = addTrack(c, "a", {.rows = 3, .cols = 2, .varRows = true});
             appendNumbers(track, 4);
             for (int i = 0; i < 4; ++i) track->varRows[i] = i;
         }},
        {"labels, also none and empty ones",
         [](TavoContainer* c) {
             for (const bool tags : {false, true}) {
                 for (const int cols : {0, 2}) {
                     TavoTrack* track = addTrack(
                         c, nullptr, {.rows = cols / 2, .cols = cols, .extraType = 1, .timeTags = tags});
                     appendNumbers(track, 4);
                     tavoTrack_setLabel(track, 0, gensym("first"));
                     tavoTrack_setLabel(track, 2,
                                        gensym("gr\xc3\xb6\xc3\x9f"
                                               "er"));
                 }
             }
         }},
        {"many frames of values and labels at 1000 Hz",
         [](TavoContainer* c) {
             TavoTrack* track = addTrack(c, "a", {.extraType = 1, .capacity = 5000});
             appendNumbers(track, 4000);
             for (int i = 0; i < 4000; ++i) tavoTrack_setLabel(track, i, gensym("x"));
         }},
        {"an empty track", [](TavoContainer* c) { addTrack(c, "a", {.offset = 12.5}); }},
        {"buffers with names and info",
         [](TavoContainer* c) {
             tavoContainer_setBufferName(c, 0, gensym("first one"));
             tavoContainer_addBuffer(c, nullptr);
             tavoContainer_addBuffer(c, gensym("third"));
             tavoContainer_addBuffer(c, nullptr);
             tavoContainer_putBufferName(c, 3, gensym("third")); // from a file that was read twice
             const t_atom info = tavoAtom_fromSym(gensym("of the third"));
             tavoContainer_setBufferInfo(c, 2, gensym("who"), &info);
             appendNumbers(addTrack(c, "a", {}, 1), 2);
             appendNumbers(addTrack(c, "b", {.timeTags = true}, 2), 2);
             appendNumbers(tavoContainer_getTrack(c, 0, 1), 5);
         }},
        {"other layouts in other buffers",
         [](TavoContainer* c) {
             tavoContainer_setNumBuffers(c, 5);
             addTrack(c, "a", {.extraType = 1});
             nameColumns(c, 0, {"x", "y", "z"});
             const TrackSetup layouts[] = {{},
                                           {.rows = 2, .cols = 3},
                                           {.cols = 2, .timeTags = true},
                                           {.rows = 0, .cols = 0, .extraType = 1, .timeTags = true}};
             for (int b = 1; const TrackSetup& layout : layouts) {
                 TavoTrack* track = newTrack(layout);
                 tavoContainer_replaceTrack(c, b++, 0, track, TavoReplaceAlways);
                 appendNumbers(track, 3);
                 if (track->extraType) tavoTrack_setLabel(track, 1, gensym("here"));
             }
             tavoContainer_addTrack(c, 0, newTrack({.rows = 0, .cols = 0, .timeTags = true}), nullptr);
             tavoContainer_replaceTrack(c, 4, 1, newTrack({.extraType = 1}), TavoReplaceAlways);
             appendNumbers(tavoContainer_getTrack(c, 4, 1), 3);
         }},
        {"info entries",
         [](TavoContainer* c) {
             TavoTrack* track = addTrack(c, "a");
             setInfo(track, "number", tavoAtom_fromFloat(172.265625));
             setInfo(track, "third", tavoAtom_fromFloat(1.0 / 3));
             setInfo(track, "long", tavoAtom_fromLong(123456789012345678));
             setInfo(track, "negative", tavoAtom_fromLong(-5));
             setInfo(track, "text", tavoAtom_fromSym(gensym("several words")));
             setInfo(track, "singer", tavoAtom_fromSym(gensym("Nan")));
             setInfo(track, "far", tavoAtom_fromFloat(INFINITY));
             setInfo(track, "two words", tavoAtom_fromLong(2));
             setInfo(track, "FileName", tavoAtom_fromSym(gensym("voice.wav")));
         }},
        {"column names that no declaration can hold",
         [](TavoContainer* c) {
             const std::vector<const char*> lists[] = {
                 {"Frequency", "Amplitude"},
                 {"two words", "a,b;c{d}e:f", "\\,\t\n"},
                 {"x", "x", "y"},
                 {nullptr, "a", nullptr, "b"},
                 {"unnamed", "", "z"},
                 {nullptr, nullptr, nullptr},
                 {"gr\xc3\xb6\xc3\x9f"
                  "e"},
             };
             for (int t = 0; const auto& names : lists) {
                 addTrack(c, nullptr, {.cols = int(names.size())});
                 nameColumns(c, t++, names);
             }
             addTrack(c, "no matrix", {.rows = 0, .cols = 0, .timeTags = true});
             nameColumns(c, 7, {"kept"});
         }},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        const TemporaryFile file;
        ContainerPtr container = makeContainer();
        test.fill(container.get());
        ASSERT_EQ(write(container.get(), file.path), 0);
        EXPECT_EQ(textWithoutFile(readBack(file.path).get()), textWithoutFile(container.get()));
    }
}

// The bytes. Lines of tables stand in the order of the library's hash tables, which is part of the format.

namespace {

Bytes containerTable(int buffers, int tracks)
{
    return Bytes().chunk("1NVT", 0xFFFFFFFD,
                         "Tavo.Container.NumTracks\t" + std::to_string(tracks) +
                             "\nTavo.Container.Version\t1.5\nTavo.Container.NumBuffers\t" +
                             std::to_string(buffers) + "\n");
}

Bytes table(const std::string& lines)
{
    return Bytes().chunk("1NVT", 0xFFFFFFFD, lines);
}

/** A frame of one matrix row. */
Bytes rowFrame(const std::string& signature, uint32_t stream, double seconds,
               std::initializer_list<float> values)
{
    Bytes frame;
    const auto columns = uint32_t(values.size());
    frame.frame(signature, 32 + (columns + 1) / 2 * 8, seconds, stream, 1).matrix(signature, 4, 1, columns);
    for (const float value : values) frame.f32(value);
    return frame.pad();
}

/** A file of a buffer with one track, which stands in the first slot. */
Bytes oneTrackFile(const std::string& trackLines, const std::string& types, const Bytes& frames)
{
    Bytes bytes;
    bytes.fileHeader()
        .text(containerTable(1, 1))
        .text(table("Tavo.Buffer.Index\t0\n"))
        .text(table(trackLines));
    if (!types.empty()) bytes.chunk("1TYP", 0xFFFFFFFE, types);
    return bytes.text(frames), bytes;
}

const std::string place = "Tavo.Track.BufferIndex\t0\nTavo.Track.Index\t0\n";

/** The lines of a track's table, from "SampleRate 1000 MxRows 1 ...". */
std::string trackLines(const std::string& entries)
{
    std::istringstream words(entries);
    std::string lines;
    for (std::string name, value; words >> name >> value;)
        lines += "Tavo.Track." + name + "\t" + value + "\n";
    return lines;
}

/** Checks both directions. */
void expectFile(const TavoContainer* container, const Bytes& bytes, const std::string& readBackAs = "")
{
    const TemporaryFile written;
    EXPECT_EQ(write(container, written.path), 0);
    EXPECT_EQ(written.content(), bytes);
    const TemporaryFile made(bytes);
    EXPECT_EQ(textWithoutFile(readBack(made.path).get()),
              readBackAs.empty() ? textOf(container) : readBackAs);
}

}

TEST(ContainerFile, bytesOfValuesAndLabels)
{
    ContainerPtr container = makeContainer();
    TavoTrack* track = addTrack(container.get(), "sound", {.cols = 2, .extraType = 1, .offset = 500});
    nameColumns(container.get(), 0, {"Frequency", "Amplitude"});
    setInfo(track, "note", tavoAtom_fromFloat(0.1));
    appendNumbers(track, 2);
    tavoTrack_setLabel(track, 0, gensym("on"));

    Bytes frames;
    frames.frame("M000", 16 + 24 + 24, 0.5, 0, 2).matrix("M000", 4, 1, 2).f32(1).f32(1);
    frames.matrix("1LAB", 0x0301, 1, 2).text("on").pad();
    frames.text(rowFrame("M000", 0, 0.501, {2, 2}));
    expectFile(container.get(),
               oneTrackFile(
                   "note\t0.1\n" + trackLines("SampleRate 1000 MxRows 1 EndTime 501 TimeTags 0 SampleOffset "
                                              "500 Name sound BufferIndex 0 "
                                              "MxVarRows 0 MxCols 2 Index 0 MaxSize 20 Size 2 NonNumType 1"),
                   "  1MTD  M000\t{Frequency, Amplitude}\n"
                   "  1FTD  M000\n\t{\n\t  M000\tTrack-0-MatrixData;\n\t  1LAB\tTrack-0-Labels;\n\t}\n",
                   frames));
}

TEST(ContainerFile, bytesOfBuffersAndARing)
{
    ContainerPtr container = makeContainer();
    tavoContainer_setBufferName(container.get(), 0, gensym("x"));
    tavoContainer_addBuffer(container.get(), nullptr);
    // Frames 3 and 4 of the recording are what is left.
    TavoTrack* ring = addTrack(container.get(), nullptr, {.ringTail = 1, .capacity = 2});
    for (const float value : {1.f, 2.f, 3.f, 4.f}) tavoTrack_writeFrames(ring, nullptr, &value, 1, 1, false);
    tavoTrack_commit(ring);
    TavoTrack* tagged = addTrack(container.get(), "t", {.rows = 0, .cols = 0, .timeTags = true}, 1);
    appendNumbers(tagged, 2);

    Bytes bytes;
    bytes.fileHeader().text(containerTable(2, 2));
    bytes.text(table("Tavo.Buffer.Index\t0\nTavo.Buffer.Name\tx\n"));
    bytes.text(table(
        trackLines("SampleRate 1000 MxRows 1 EndTime 3 TimeTags 0 SampleOffset 0 BufferIndex 0 MxVarRows 0 "
                   "MxCols 1 Index 0 MaxSize 2 Size 2 NonNumType 0")));
    bytes.text(
        table(trackLines("SampleRate 1000 MxRows 0 EndTime 0 TimeTags 1 SampleOffset 0 Name t BufferIndex 0 "
                         "MxVarRows 0 MxCols 0 Index 1 MaxSize 20 Size 0 NonNumType 0")));
    bytes.text(table("Tavo.Buffer.Index\t1\n"));
    bytes.text(table(
        trackLines("SampleRate 1000 MxRows 1 EndTime -1 SampleOffset 0 BufferIndex 1 MxVarRows 0 MxCols 1 "
                   "Index 0 MaxSize 2 Size 0")));
    bytes.text(table(
        trackLines("SampleRate 1000 MxRows 0 EndTime 2.5 SampleOffset 0 BufferIndex 1 MxVarRows 0 MxCols 0 "
                   "Index 1 MaxSize 20 Size 2")));
    bytes.chunk("1TYP", 0xFFFFFFFE,
                "  1MTD  M000\t{unnamed}\n  1FTD  M000\n\t{\n\t  M000\tTrack-0-MatrixData;\n\t}\n");
    bytes.frame("M001", 16, 0, 10001, 0);
    bytes.text(rowFrame("M000", 0, 0.002, {3}));
    bytes.frame("M001", 16, 0.0025, 10001, 0);
    bytes.text(rowFrame("M000", 0, 0.003, {4}));
    expectFile(container.get(), bytes,
               "buffer 'x'\n"
               "  - () 1x1 room 2 rate 1000\n    2: 3\n    3: 4\n"
               "  't' () 0x0 tags room 20 rate 1000\n"
               "buffer -\n"
               "  - () 1x1 room 2 rate 1000\n"
               "  't' () 0x0 tags room 20 rate 1000\n    0:\n    2.5:\n");
}

// Files that others made, or earlier versions.

TEST(ContainerFile, readsWhatIsThere)
{
    struct Case
    {
        const char* what;
        std::string trackLines;
        std::string types;
        Bytes frames;
        std::string track; // or empty, when the file can't be read
        int result = 0;
    };
    const std::string labels =
        place + "Tavo.Track.NonNumType\t1\nTavo.Track.MxRows\t0\nTavo.Track.MxCols\t0\n";
    const std::string tags = place + "Tavo.Track.TimeTags\t1\n";
    const auto labelFrame = [](uint32_t rows, uint32_t columns, const std::string& text) {
        const auto size = uint32_t(32 + (text.size() + 7) / 8 * 8);
        return Bytes().frame("M000", size, 0, 0, 1).matrix("1LAB", 0x0301, rows, columns).text(text).pad();
    };
    const Case cases[] = {
        {"defaults", place, "", rowFrame("M000", 0, 0.25, {7}), "() 1x1 room 256 rate 1000\n    250: 7\n"},
        {"a label shorter than its matrix", labels, "", labelFrame(1, 8, std::string("abc\0\0\0\0\0", 8)),
         "() 0x0 extra 1 room 256 rate 1000\n    0: 'abc'\n"},
        {"a label without a row", labels, "", labelFrame(0, 8, ""),
         "() 0x0 extra 1 room 256 rate 1000\n    0: ''\n"},
        {"a label in a column", labels, "", labelFrame(3, 1, "abc"),
         "() 0x0 extra 1 room 256 rate 1000\n    0: 'abc'\n"},
        {"a label that the file doesn't hold", labels, "",
         Bytes().frame("M000", 0xFFFFFFFF, 0, 0, 1).matrix("1LAB", 0x0301, 1, 0x7FFFFFFF).text("abc"),
         "() 0x0 extra 1 room 256 rate 1000\n", TavoFilePartly},
        {"a frame fewer than the table says", place + "Tavo.Track.Size\t2\n", "", rowFrame("M000", 0, 0, {1}),
         "() 1x1 room 256 rate 1000\n    0: 1\n", TavoFilePartly},
        {"a broken declaration costs names only", place + "Tavo.Track.MxCols\t2\n",
         "  1MTD  M000\t{two words, a;b}\n  1FTD  M000\n\t{\n\t  M000\tTrack-0-MatrixData;\n\t}\n",
         rowFrame("M000", 0, 0, {1, 2}), "() 1x2 room 256 rate 1000\n    0: 1 2\n"},
        {"fewer rows than the track has", place + "Tavo.Track.MxRows\t2\n", "",
         Bytes(rowFrame("M000", 0, 0, {1})).frame("M000", 32, 0, 0, 1).matrix("M000", 4, 2, 1).f32(2).f32(3),
         "() 2x1 varrows room 256 rate 1000\n    0: 1\n    1: 2 / 3\n"},
        {"more rows, or other columns", place, "",
         Bytes()
             .frame("M000", 32, 0, 0, 1)
             .matrix("M000", 4, 2, 1)
             .f32(2)
             .f32(3)
             .text(rowFrame("M000", 0, 0, {1, 2})),
         "() 1x1 room 256 rate 1000\n    0: 0\n    1: 0\n"},
        {"a time that goes back, and one that is none", tags, "",
         Bytes(rowFrame("M000", 0, 2, {1}))
             .text(rowFrame("M000", 0, 1, {2}))
             .text(rowFrame("M000", 0, NAN, {3})),
         "() 1x1 tags room 256 rate 1000\n    2000: 1\n    2000: 2\n    2000: 3\n"},
        {"more frames than the track holds", place + "Tavo.Track.MaxSize\t1\n", "",
         Bytes(rowFrame("M000", 0, 0, {1})).text(rowFrame("M000", 0, 1, {2})),
         "() 1x1 room 1 rate 1000\n    0: 1\n"},
        {"frames of no track", place, "",
         Bytes(rowFrame("M001", 1, 0, {1})).text(rowFrame("M000", 10000, 0, {1})),
         "() 1x1 room 256 rate 1000\n"},
        {"a type of elements that isn't registered here",
         tags + "Tavo.Track.NonNumType\t300\n",
         "",
         {},
         "() 1x1 tags room 256 rate 1000\n"},
        {"no rate", place + "Tavo.Track.SampleRate\tfast\n", "", {}, "() 1x1 room 256 rate 1000\n"},
        {"a matrix larger than any memory",
         place + "Tavo.Track.MxRows\t65536\nTavo.Track.MxCols\t65536\n",
         "",
         {},
         "",
         TavoFileOutOfMemory},
        {"sizes that a product would hide",
         place + "Tavo.Track.MxRows\t4294967297\n",
         "",
         {},
         "",
         TavoFileOutOfMemory},
        {"no track in reach",
         "Tavo.Track.BufferIndex\t1\nTavo.Track.Index\t0\n",
         "",
         {},
         "",
         TavoFileNoContent},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        const TemporaryFile file(oneTrackFile(test.trackLines, test.types, test.frames));
        ContainerPtr container = makeContainer();
        ASSERT_EQ(read(container.get(), file.path), test.result);
        EXPECT_EQ(textWithoutFile(container.get()),
                  test.track.empty() ? "buffer -\n" : "buffer -\n  - " + test.track);
    }
}

/** What only a number asks for isn't touched: a gigabyte of rows for one frame with fewer. */
TEST(ContainerFile, roomThatIsOnlyAnnouncedCostsNothing)
{
    const TemporaryFile file(oneTrackFile(place + "Tavo.Track.MxRows\t2\nTavo.Track.MaxSize\t250000000\n", "",
                                          rowFrame("M000", 0, 0, {1})));
    const auto residentMegabytes = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss / 1024;
    };
    const long before = residentMegabytes();
    ContainerPtr container = makeContainer();
    const int result = read(container.get(), file.path); // a small machine may refuse to reserve it
    EXPECT_TRUE(result == 0 || result == TavoFileOutOfMemory);
    EXPECT_LT(residentMegabytes() - before, 500);
}

TEST(ContainerFile, whatIsNoContainerFile)
{
    const std::pair<Bytes, int> cases[] = {
        {Bytes().text("RIFF and something behind it"), TavoFileInvalidFormat},
        {Bytes().text("SDIF"), TavoFileInvalidFormat},
        {Bytes().fileHeader(), TavoFileReadWrite},
        {Bytes().fileHeader().text(table("Tavo.Container.NumBuffers\t1\n")), TavoFileReadWrite},
        {Bytes().fileHeader().text(containerTable(1, 1)), TavoFileNoContent},
        {Bytes().text("SDIF").u32(8).u32(4).u32(1), TavoFileNoContent},
    };
    for (const auto& [bytes, result] : cases) {
        const TemporaryFile file(bytes);
        ContainerPtr container = makeContainer();
        appendNumbers(addTrack(container.get(), "kept"), 1);
        EXPECT_EQ(read(container.get(), file.path), result);
        EXPECT_EQ(container->numTracks, 1);
    }
    EXPECT_EQ(read(makeContainer().get(), "/nowhere/x.tavo"), TavoFileInvalidFormat);
}

// Choosing parts.

TEST(ContainerFile, partsOfAContainerAndOfAFile)
{
    ContainerPtr container = makeContainer();
    tavoContainer_setBufferName(container.get(), 0, gensym("x"));
    tavoContainer_addBuffer(container.get(), gensym("y"));
    for (const char* name : {"a", "b"}) {
        for (int buffer = 0; buffer < 2; ++buffer) {
            TavoTrack* track = buffer == 0 ? addTrack(container.get(), name)
                                           : tavoContainer_getTrackByName(container.get(), 1, gensym(name));
            appendNumbers(track, buffer + 1);
        }
        nameColumns(container.get(), container->numTracks - 1, {name});
    }
    const TemporaryFile file;

    // Each track as its names, columns and size: "x.a(a)1".
    const auto brief = [](const TavoContainer* c) {
        std::ostringstream text;
        for (int b = 0; b < c->numBuffers; ++b) {
            const t_symbol* buffer = tavoContainer_getBufferName(c, b);
            for (int t = 0; t < c->numTracks; ++t) {
                const t_symbol* column = tavoContainer_getTrackMxColName(c, t, 0);
                text << (buffer ? buffer->s_name : "") << '.' << tavoContainer_getTrackName(c, t)->s_name
                     << '(' << (column ? column->s_name : "") << ')' << tavoContainer_getTrack(c, b, t)->size
                     << ' ';
            }
        }
        return text.str();
    };
    const std::tuple<int, int, std::string> written[] = {
        {-1, -1, "x.a(a)1 x.b(b)1 y.a(a)2 y.b(b)2 "},
        {1, -1, "y.a(a)2 y.b(b)2 "},
        {7, 1, "y.b(b)2 "},
        {-1, 0, "x.a(a)1 y.a(a)2 "},
    };
    for (const auto& [buffer, trackIndex, expected] : written) {
        EXPECT_EQ(write(container.get(), file.path, buffer, trackIndex), 0);
        EXPECT_EQ(brief(readBack(file.path).get()), expected);
    }

    ASSERT_EQ(write(container.get(), file.path), 0);
    const std::pair<TavoReadOptions, std::string> chosen[] = {
        {{.trackName = gensym("b"), .bufferNumber = 2}, "y.b(b)2 "},
        {{.trackName = gensym("b"), .trackNumber = 1, .bufferName = gensym("x")}, "x.a(a)1 "},
        {{.bufferName = gensym("y")}, "y.a(a)2 y.b(b)2 "},
    };
    for (const auto& [options, expected] : chosen)
        EXPECT_EQ(brief(readBack(file.path, options).get()), expected);
    const TavoReadOptions nobody{.trackName = gensym("nobody"), .trackNumber = 9};
    EXPECT_EQ(read(makeContainer().get(), file.path, nobody), TavoFileNoContent);

    // Into one track of a container, which had no column names there.
    ContainerPtr target = makeContainer();
    addTrack(target.get(), "c");
    EXPECT_EQ(read(target.get(), file.path, {.trackNumber = 2, .bufferNumber = 2}, 0, 0), 0);
    EXPECT_EQ(brief(target.get()), ".c(b)2 ");
    // A layout that doesn't fit.
    ContainerPtr other = makeContainer();
    addTrack(other.get(), "a", {.cols = 2});
    EXPECT_EQ(read(other.get(), file.path, {}, 0, -1, 1), TavoFileDoesNotFit);
}

TEST(ContainerFile, partsOfATrack)
{
    ContainerPtr container = makeContainer();
    TavoTrack* track = addTrack(container.get(), "a");
    appendNumbers(track, 20);
    appendNumbers(addTrack(container.get(), "tagged", {.timeTags = true}), 3);
    const TemporaryFile file;
    const auto firstAndSize = [&](const TavoFileOptions& options) {
        EXPECT_EQ(write(container.get(), file.path, -1, -1, options), 0);
        ContainerPtr back = readBack(file.path);
        EXPECT_EQ(tavoContainer_getTrack(back.get(), 0, 1)->size, 3);
        const TavoTrack* part = tavoContainer_getTrack(back.get(), 0, 0);
        return std::pair(part->size ? tavoTrack_getFrameTime(part, 0) : -1.0, int(part->size));
    };
    EXPECT_EQ(firstAndSize({.startFrame = 10, .numFrames = 5}), std::pair(10.0, 5));
    EXPECT_EQ(firstAndSize({.startFrame = 18, .numFrames = 5}), std::pair(18.0, 2));
    EXPECT_EQ(firstAndSize({.startFrame = 90}), std::pair(-1.0, 0));

    // Its audio is in a file of its own; only a part of it goes into this one.
    setInfo(track, "ExternalFile", tavoAtom_fromLong(1));
    EXPECT_EQ(firstAndSize({}), std::pair(-1.0, 0));
    EXPECT_NE(file.content().find("Tavo.Track.Size\t0\n"), std::string::npos);
    EXPECT_EQ(firstAndSize({.startFrame = 10}), std::pair(10.0, 10));
}

/** Frames find their buffer by a number of 32 bits. */
TEST(ContainerFile, moreBuffersThanAFileCanTellApart)
{
    const TemporaryFile file("old");
    ContainerPtr container = makeContainer();
    addTrack(container.get(), "a", {.capacity = 1});
    ASSERT_EQ(tavoContainer_resize(container.get(), 429497, 1), 0);
    EXPECT_EQ(write(container.get(), file.path), TavoFileInvalidTracks);
    EXPECT_EQ(file.content(), "old");
}

// The file that was there before.

TEST(ContainerFile, aFailedWriteLeavesTheOldFile)
{
    const TemporaryFile file("old");
    const auto folderSize = [&] {
        return std::distance(std::filesystem::directory_iterator(file.folder),
                             std::filesystem::directory_iterator());
    };
    ContainerPtr container = makeContainer();
    EXPECT_EQ(write(container.get(), file.path), TavoFileNoContent);

    appendNumbers(addTrack(container.get(), "a", {.capacity = 10000}), 10000);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small = {100000, before.rlim_max};
    const auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_EQ(write(container.get(), file.path), TavoFileReadWrite);
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, oldHandler);

    EXPECT_EQ(file.content(), "old");
    EXPECT_EQ(folderSize(), 1);
    EXPECT_EQ(write(container.get(), file.folder / "nowhere" / "x.tavo"), TavoFileCannotOpen);
    EXPECT_EQ(write(container.get(), file.folder), TavoFileCannotOpen);
    EXPECT_EQ(write(container.get(), "/dev/full"), TavoFileReadWrite);
    EXPECT_TRUE(std::filesystem::is_character_file("/dev/full"));

    // A link leads to the file that is replaced, which keeps its rights.
    std::filesystem::permissions(file.path, std::filesystem::perms(0640));
    const std::string link = file.folder / "link.tavo";
    std::filesystem::create_symlink("test.sdif", link);
    EXPECT_EQ(write(container.get(), link), 0);
    EXPECT_TRUE(std::filesystem::is_symlink(link));
    EXPECT_EQ(std::filesystem::status(file.path).permissions(), std::filesystem::perms(0640));
    EXPECT_EQ(readBack(file.path)->numTracks, 1);
    EXPECT_EQ(folderSize(), 2);
}

TEST(ContainerFile, colonsBelongToThePath)
{
    const TemporaryFile file("old", "x");
    ContainerPtr container = makeContainer();
    appendNumbers(addTrack(container.get(), "a"), 1);
    const std::string path = file.path + "::y.tavo";
    EXPECT_EQ(write(container.get(), path), 0);
    EXPECT_EQ(file.content(), "old");
    EXPECT_EQ(readBack(path)->numTracks, 1);
}

// Damaged files end with a code or with what could be read.

TEST(ContainerFile, damagedFiles)
{
    ContainerPtr container = makeContainer();
    tavoContainer_addBuffer(container.get(), gensym("second"));
    TavoTrack* track =
        addTrack(container.get(), "a", {.rows = 2, .cols = 2, .extraType = 1, .varRows = true});
    appendNumbers(track, 3);
    tavoTrack_setLabel(track, 1, gensym("label"));
    appendNumbers(addTrack(container.get(), "b", {.timeTags = true}, 1), 3);
    nameColumns(container.get(), 0, {"x y", "z"});
    const TemporaryFile file;
    ASSERT_EQ(write(container.get(), file.path), 0);
    const std::string whole = file.content();
    std::FILE* const notices = SdifStdErr = std::fopen("/dev/null", "w");

    const auto tryFile = [&](const std::string& bytes) {
        const MemoryFile damaged(bytes);
        ContainerPtr into = makeContainer();
        if (read(into.get(), damaged.path) < 0) return 0;
        int64_t frames = 0;
        for (int64_t i = 0; i < int64_t(into->numBuffers) * into->numTracks; ++i)
            frames += into->slots[i]->size;
        EXPECT_LE(frames, 6 + 1);
        return int(frames);
    };
    int mostFrames = 0;
    for (size_t size = 0; size < whole.size(); size += 7)
        mostFrames = std::max(mostFrames, tryFile(whole.substr(0, size)));
    EXPECT_EQ(mostFrames, 5);
    // Every size, count, type and signature stands on four bytes of its own.
    for (const uint32_t value : {0u, 0x7FFFFFFFu, 0xFFFFFFFFu}) {
        for (size_t at = 0; at + 4 <= whole.size(); at += 4) {
            std::string bytes = whole;
            tryFile(bytes.replace(at, 4, Bytes().u32(value)));
        }
    }
    // Numbers in the tables.
    for (const char* number : {"-1", "0", "999999999", "99999999999999999999", "x"}) {
        for (size_t tab = whole.find('\t'); tab != std::string::npos; tab = whole.find('\t', tab + 1)) {
            std::string bytes = whole;
            const size_t room = whole.find_first_of("\n}", tab) - tab - 1;
            tryFile(bytes.replace(tab + 1, room, std::string(number).substr(0, room)));
        }
    }
    SdifStdErr = nullptr;
    std::fclose(notices);
}

/** The library reads them when it starts, which is when a process writes its first file. */
TEST(ContainerFile, errorsInTheUsersTypesAreNoWriteErrors)
{
    const TemporaryFile types("SDIF 1TYP { }", "types"), file;
    setenv("SDIFTYPES", types.path.c_str(), 1);
    const ContainerPtr container = makeContainer();
    appendNumbers(addTrack(container.get(), "a"), 3);
    EXPECT_EQ(write(container.get(), file.path), TavoFileDone);
    unsetenv("SDIFTYPES");
}
