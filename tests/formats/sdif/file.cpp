// SDIF files of other programs: what their streams and tables become, and the way back.

#include "formats/sdif/file.h"

#include "core/track/attrs.h"
#include "core/track/extraTypes.h"
#include "tests/formats/containerText.h"
#include "tests/memoryFile.h"
#include "tests/sdif/bytes.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

namespace {

struct Request
{
    int buffer = -1;
    int trackIndex = -1;
    const char* selection = nullptr;
    const char* name = nullptr;
    int append = 0;
};

int read(TavoContainer* container, const std::string& path, const Request& request = {})
{
    TavoTrackAttrs attributes;
    tavoTrackAttrs_init(&attributes);
    if (request.name) attributes.name = gensym(request.name);
    TavoFileTarget target{container, request.buffer, request.trackIndex, request.append != 0};
    const int result = tavoSdif_read(target, path.c_str(), request.selection, &attributes);
    tavoTrackAttrs_deinit(&attributes);
    return result;
}

/** A frame of matrices that are complete already. */
Bytes frame(const std::string& signature, uint32_t stream, double seconds,
            std::initializer_list<Bytes> matrices)
{
    Bytes content;
    for (const Bytes& matrix : matrices) content.text(matrix);
    return Bytes(Bytes().frame(signature, uint32_t(16 + content.size()), seconds, stream,
                               uint32_t(matrices.size())))
        .text(content);
}

Bytes matrix(const std::string& signature, uint32_t rows, uint32_t columns,
             std::initializer_list<float> values)
{
    Bytes matrix;
    matrix.matrix(signature, 4, rows, columns);
    for (const float value : values) matrix.f32(value);
    return matrix.pad();
}

Bytes label(const std::string& text)
{
    return Bytes().matrix("1LAB", 0x0301, 1, uint32_t(text.size())).text(text).pad();
}

/** Two streams, frames with and without matrices, labels and a table. */
Bytes manyThings()
{
    Bytes bytes;
    bytes.fileHeader().chunk("1NVT", 0xFFFFFFFD, "TableName\tabout\nGain\t0.5\nSDIF.Own\t1\n");
    bytes.chunk("1TYP", 0xFFFFFFFE, "1MTD XABC {first, second} 1FTD XFRM {XABC Things;}", true);
    bytes.text(frame("1TRC", 1, 0, {matrix("1TRC", 2, 4, {1, 440, 0.5, 0, 2, 880, 0.25, 0})}));
    bytes.text(frame("1MRK", 2, 0.1, {label("on")})).text(frame("1MRK", 2, 0.2, {}));
    bytes.text(frame("1TRC", 1, 0.25, {matrix("1TRC", 1, 4, {1, 441, 0.5, 0})}));
    bytes.text(frame("XFRM", 3, 0.3, {matrix("XABC", 1, 2, {5, 6})}));
    return bytes;
}

const char* const manyTracks =
    "  'n-NVT-about' () 0x0 room 0 rate 1000 FileName='test.sdif' Gain=0.5f SDIF.FrameSignature='1NVT' "
    "SDIF.MatrixSignature='1NVT' TableName='about'\n"
    "  'n-1-1TRC-1TRC' () 2x4 varrows tags room 3 rate 1000 FileName='test.sdif' SDIF.FrameSignature='1TRC' "
    "SDIF.MatrixName='SinusoidalTracks' SDIF.MatrixSignature='1TRC' SDIF.StreamId=1\n"
    "    0: 1 440 0.5 0 / 2 880 0.25 0\n"
    "    250: 1 441 0.5 0\n"
    "  'n-2-1MRK-1LAB' () 0x0 tags extra 1 room 3 rate 1000 FileName='test.sdif' SDIF.FrameSignature='1MRK' "
    "SDIF.MatrixName='Label' SDIF.MatrixSignature='1LAB' SDIF.StreamId=2\n"
    "    100: 'on'\n"
    "    200: -\n"
    "  'n-3-XFRM-XABC' ('first''second') 1x2 tags room 2 rate 1000 FileName='test.sdif' "
    "SDIF.FrameSignature='XFRM' "
    "SDIF.MatrixName='Things' SDIF.MatrixSignature='XABC' SDIF.StreamId=3\n"
    "    300: 5 6\n";

}

TEST(SdifFile, everythingBecomesATrackAndGoesBack)
{
    const TemporaryFile file(manyThings());
    ContainerPtr container = makeContainer();
    ASSERT_EQ(read(container.get(), file.path, {.name = "n"}), 0);
    EXPECT_EQ(textOf(container.get()), std::string("buffer -\n") + manyTracks);

    ASSERT_EQ(tavoSdif_write(container.get(), -1, -1, file.path.c_str()), 0);
    ContainerPtr again = makeContainer();
    ASSERT_EQ(read(again.get(), file.path, {.name = "n"}), 0);
    EXPECT_EQ(textOf(again.get()), std::string("buffer -\n") + manyTracks);
}

TEST(SdifFile, selectionsAndPlaces)
{
    const TemporaryFile file(manyThings());
    const auto names = [](const TavoContainer* container) {
        std::string text;
        for (int t = 0; t < container->numTracks; ++t) {
            const t_symbol* name = tavoContainer_getTrackName(container, t);
            text += std::string(name ? name->s_name : "-") + " ";
            for (int b = 0; b < container->numBuffers; ++b)
                text += std::to_string(tavoContainer_getTrack(container, b, t)->size) + " ";
        }
        return text;
    };
    const std::pair<Request, std::string> cases[] = {
        {{.selection = "#1", .name = "n"}, "n 2 "},
        {{.selection = "#1,3@0.2-9", .name = "n"}, "n-1-1TRC-1TRC 1 n-3-XFRM-XABC 1 "},
        {{.selection = "1NVT", .name = "n"}, "n-NVT-about 0 "},
        {{.selection = "#1"}, "- 2 "},
        {{.buffer = 0, .selection = "#1", .name = "n"}, "old 1 n 2 "},
        {{.selection = "#1", .name = "n", .append = 1}, "old 1 0 n 0 2 "},
    };
    for (const auto& [request, expected] : cases) {
        ContainerPtr container = makeContainer();
        appendNumbers(addTrack(container.get(), "old"), 1);
        EXPECT_EQ(read(container.get(), file.path, request), 0);
        EXPECT_EQ(names(container.get()), expected);
    }
}

TEST(SdifFile, intoOneTrack)
{
    const TemporaryFile file(manyThings());
    ContainerPtr container = makeContainer();
    appendNumbers(addTrack(container.get(), "t"), 1);
    ASSERT_EQ(read(container.get(), file.path, {.buffer = 0, .trackIndex = 0, .selection = "#3"}), 0);
    EXPECT_EQ(textOf(container.get()),
              "buffer -\n  't' ('first''second') 1x2 tags room 2 rate 1000\n    300: 5 6\n");
    ASSERT_EQ(
        read(container.get(), file.path, {.buffer = 0, .trackIndex = 0, .selection = "#1", .append = 1}), 0);
    EXPECT_EQ(textOf(container.get()), "buffer -\n  't' ('first''second') 1x2 tags room 4 rate 1000\n"
                                       "    300: 5 6\n    300: 1 440\n    550: 1 441\n");
}

TEST(SdifFile, labelsAreAppended)
{
    const TemporaryFile file(manyThings());
    ContainerPtr container = makeContainer();
    TavoTrack* track =
        addTrack(container.get(), "words", {.rows = 0, .cols = 0, .extraType = 1, .timeTags = true});
    appendNumbers(track, 1);
    ASSERT_EQ(
        read(container.get(), file.path, {.buffer = 0, .trackIndex = 0, .selection = "#2", .append = 1}), 0);
    track = tavoContainer_getTrack(container.get(), 0, 0);
    EXPECT_EQ(track->size, 3);
    EXPECT_EQ(tavoTrack_getExtraSym(track, 1), gensym("on"));
}

TEST(SdifFile, timesNeverGoBack)
{
    Bytes bytes;
    bytes.fileHeader();
    for (const double seconds : {1.0, 0.5, 0.7})
        bytes.text(frame("1FQ0", 0, seconds, {matrix("1FQ0", 1, 4, {1, 2, 3, 4})}));
    const TemporaryFile file(bytes);
    ContainerPtr container = makeContainer();
    ASSERT_EQ(read(container.get(), file.path), 0);
    const TavoTrack* track = tavoContainer_getTrack(container.get(), 0, 0);
    EXPECT_EQ(std::vector<double>(track->timeTags, track->timeTags + 3),
              (std::vector<double>{1000, 1000, 1200}));
}

TEST(SdifFile, aFileWithoutDataChangesNothing)
{
    const std::pair<Bytes, int> cases[] = {
        {Bytes().fileHeader(), TavoFileEmpty},
        {Bytes().text("RIFF and something behind it"), TavoFileInvalidFormat},
        {Bytes().text("SDIF"), TavoFileNoContent},
        // Only what is in the file asks for memory.
        {Bytes().fileHeader().frame("1TRC", 0xFFFFFFFF, 0, 0, 1).matrix("1TRC", 4, 0x7FFFFFFF, 4).zeros(64),
         TavoFileEmpty},
    };
    for (const auto& [bytes, result] : cases) {
        const TemporaryFile file(bytes);
        ContainerPtr container = makeContainer();
        appendNumbers(addTrack(container.get(), "kept"), 1);
        for (const int trackIndex : {-1, 0}) {
            EXPECT_EQ(read(container.get(), file.path, {.buffer = trackIndex, .trackIndex = trackIndex}),
                      result);
            EXPECT_EQ(textOf(container.get()), "buffer -\n  'kept' () 1x1 room 20 rate 1000\n    0: 1\n");
        }
    }
    EXPECT_EQ(read(makeContainer().get(), "/nowhere/x.sdif"), TavoFileCannotOpen);
}

TEST(SdifFile, whatIsWritten)
{
    const TemporaryFile file("old", "x");
    ContainerPtr container = makeContainer();
    EXPECT_EQ(tavoSdif_write(container.get(), -1, -1, file.path.c_str()), TavoFileNoContent);
    TavoTrack* track = addTrack(container.get(), "a", {.cols = 2, .timeTags = true});
    appendNumbers(track, 1);
    nameColumns(container.get(), 0, {"one two", "three"});
    EXPECT_EQ(tavoSdif_write(container.get(), -1, -1, file.path.c_str()), TavoFileInvalidTracks);

    const auto set = [&](const char* key, const t_atom& value) {
        tavoTrack_setInfo(track, gensym(key), &value);
    };
    set("SDIF.StreamId", tavoAtom_fromLong(7));
    EXPECT_EQ(tavoSdif_write(container.get(), -1, -1, file.path.c_str()), TavoFileNoContent);
    EXPECT_EQ(file.content(), "old");

    // The path is taken as it stands.
    set("SDIF.FrameSignature", tavoAtom_fromSym(gensym("XABC")));
    const std::string path = file.path + "::1TRC";
    EXPECT_EQ(tavoSdif_write(container.get(), -1, -1, path.c_str()), 0);
    EXPECT_EQ(file.content(), "old");
    std::ifstream stream(path, std::ios::binary);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(stream), {}),
              Bytes()
                  .fileHeader()
                  .chunk("1TYP", 0xFFFFFFFE,
                         "  1MTD  XABC\t{one_two, three}\n  1FTD  XABC\n\t{\n\t  XABC\tunnamed;\n\t}\n")
                  .text(frame("XABC", 7, 0, {matrix("XABC", 1, 2, {1, 1})})));
    ContainerPtr back = makeContainer();
    EXPECT_EQ(read(back.get(), path), 0);
    EXPECT_EQ(back->numTracks, 1);
}

/** A matrix type stands once in the frames of a stream, so a second track of that type gets the next free
    stream. Types name the matrices stream by stream. */
TEST(SdifFile, tracksThatShareAStream)
{
    const TemporaryFile file;
    ContainerPtr container = makeContainer();
    const auto add = [&](int stream, const char* matrix, float value) {
        TavoTrack* track = addTrack(container.get(), nullptr, {.timeTags = true});
        const double time = 0;
        tavoTrack_writeFrames(track, &time, &value, -1, 1, false);
        tavoTrack_commit(track);
        const auto set = [=](const char* key, const t_atom& atom) {
            tavoTrack_setInfo(track, gensym(key), &atom);
        };
        set("SDIF.StreamId", tavoAtom_fromLong(stream));
        set("SDIF.FrameSignature", tavoAtom_fromSym(gensym("XFRM")));
        set("SDIF.MatrixSignature", tavoAtom_fromSym(gensym(matrix)));
        set("SDIF.MatrixName", tavoAtom_fromSym(gensym(matrix)));
    };
    add(1, "XAAA", 1);
    add(2, "XBBB", 2);
    add(1, "XCCC", 3);
    EXPECT_EQ(tavoSdif_write(container.get(), -1, -1, file.path.c_str()), TavoFileDone);
    add(1, "XAAA", 4);
    EXPECT_EQ(tavoSdif_write(container.get(), -1, -1, file.path.c_str()), TavoFileDone);

    std::string types;
    for (const char* name : {"XAAA", "XBBB", "XCCC"})
        types += std::string("  1MTD  ") + name + "\t{unnamed}\n";
    types += "  1FTD  XFRM\n\t{\n\t  XAAA\tXAAA;\n\t  XCCC\tXCCC;\n\t  XBBB\tXBBB;\n\t}\n";
    EXPECT_EQ(file.content(),
              Bytes()
                  .fileHeader()
                  .chunk("1TYP", 0xFFFFFFFE, types)
                  .text(frame("XFRM", 1, 0, {matrix("XAAA", 1, 1, {1}), matrix("XCCC", 1, 1, {3})}))
                  .text(frame("XFRM", 2, 0, {matrix("XBBB", 1, 1, {2})}))
                  .text(frame("XFRM", 3, 0, {matrix("XAAA", 1, 1, {4})})));
}

TEST(SdifFile, damagedFiles)
{
    const std::string whole = manyThings();
    std::FILE* const notices = SdifStdErr = std::fopen("/dev/null", "w");
    const auto tryFile = [](const std::string& bytes) {
        const MemoryFile damaged(bytes);
        for (const int trackIndex : {-1, 0}) {
            ContainerPtr container = makeContainer();
            addTrack(container.get(), nullptr);
            if (read(container.get(), damaged.path, {.buffer = trackIndex, .trackIndex = trackIndex}) >= 0) {
                EXPECT_GT(container->numTracks, 0);
            }
        }
    };
    for (size_t size = 0; size < whole.size(); size += 7) tryFile(whole.substr(0, size));
    for (const uint32_t value : {0u, 0x7FFFFFFFu, 0xFFFFFFFFu}) {
        for (size_t at = 0; at + 4 <= whole.size(); at += 4) {
            std::string bytes = whole;
            tryFile(bytes.replace(at, 4, Bytes().u32(value)));
        }
    }
    SdifStdErr = nullptr;
    std::fclose(notices);
}
