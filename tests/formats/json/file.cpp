// Containers as JSON and back, and documents that no writer of ours made.

#include "formats/json/file.h"
#include "tests/formats/messageAttrs.h"
#include "tests/temporaryFile.h"

#include <gtest/gtest.h>
#include <juce_core/juce_core.h>

#include <cmath>

namespace {

int read(TavoContainer* container, const std::string& text, int buffer = -1, int trackIndex = -1,
         bool append = false)
{
    const TemporaryFile file(text, "a.json");
    TavoFileTarget target{container, buffer, trackIndex, append};
    return tavoJson_read(target, file.path.c_str());
}

std::string write(const TavoContainer* container, int buffer = -1, const TavoFileOptions& options = {})
{
    const TemporaryFile file("", "a.json");
    EXPECT_EQ(tavoJson_write(container, buffer, -1, file.path.c_str(), options), 0);
    return file.content();
}

/** A document of one track in one buffer. */
std::string document(const std::string& definition, const std::string& buffer, const std::string& top = "")
{
    return R"({"format": "tavojson1", "numBuffers": 1, "numTracks": 1, )" + top +
           R"( "tracks": [{"mxRows": 1, "mxCols": 1, )" + definition +
           R"( "buffers": [{"sampleRate": 100, )" + buffer + "}]}]}";
}

ContainerPtr everyKindOfTrack()
{
    ContainerPtr container = makeContainer();
    appendNumbers(addTrack(container.get(), "plain", {.cols = 3, .rate = 44100, .offset = 12.5}), 4);
    nameColumns(container.get(), 0, {"x", nullptr, "z"});
    TavoTrack* peaks =
        addTrack(container.get(), nullptr, {.rows = 3, .cols = 2, .timeTags = true, .varRows = true});
    appendNumbers(peaks, 3);
    peaks->varRows[0] = 1;
    peaks->varRows[1] = 0;
    TavoTrack* words =
        addTrack(container.get(), "wörter", {.rows = 0, .cols = 0, .extraType = 1, .timeTags = true});
    appendNumbers(words, 2);
    tavoTrack_setLabel(words, 0, gensym("a \"b\"\n\\ [🎵"));
    tavoTrack_setLabel(words, 1, gensym("12"));
    appendNumbers(addTrack(container.get(), "ring", {.timeTags = true, .ringTail = 2, .capacity = 4}), 9);

    tavoContainer_addBuffer(container.get(), gensym("second"));
    appendNumbers(tavoContainer_setTrackMxDims(container.get(), 1, 0, 2, 5), 2);
    const t_atom values[] = {tavoAtom_fromLong(INT64_MIN),
                             tavoAtom_fromFloat(2.0),
                             tavoAtom_fromFloat(1e-9),
                             tavoAtom_fromFloat(3e30),
                             tavoAtom_fromSym(gensym("12.05.2024")),
                             tavoAtom_fromSym(gensym("-"))};
    for (const t_atom& value : values) {
        t_symbol* key = gensym(("key" + std::to_string(&value - values)).c_str());
        tavoTrack_setInfo(peaks, key, &value);
        tavoContainer_setBufferInfo(container.get(), 1, key, &value);
    }
    return container;
}

}

TEST(JsonFile, everyKindOfTrackComesBack)
{
    const ContainerPtr container = everyKindOfTrack(), back = makeUsedContainer();
    ASSERT_EQ(read(back.get(), write(container.get())), 0);
    EXPECT_EQ(textOf(back.get()), textOf(container.get()));
    EXPECT_EQ(tavoContainer_getTrack(back.get(), 0, 3)->ringTail, 2);

    tavoContainer_removeAllTracks(container.get());
    ASSERT_EQ(read(back.get(), write(container.get())), 0);
    EXPECT_EQ(textOf(back.get()), textOf(container.get()));
}

TEST(JsonFile, theTextIsThatOfJuce)
{
    const ContainerPtr container = makeContainer();
    TavoTrack* track = addTrack(container.get(), "näme", {.capacity = 400});
    addTrack(container.get(), nullptr);
    std::vector<float> values = {0.f, -0.f, NAN, INFINITY, 1e-5f, 999999.f, 1e6f, 1e10f};
    for (int i = -150; i < 150; ++i) values.push_back(std::pow(1.7f, float(i)) * (i % 2 ? 1 : -1));
    tavoTrack_writeFrames(track, nullptr, values.data(), -1, int(values.size()), false);
    tavoTrack_commit(track);

    const std::string text = write(container.get());
    const juce::var parsed = juce::JSON::parse(juce::String(text));
    juce::Array<juce::var>& list = *parsed["tracks"][0]["buffers"][0]["mxData"].getArray();
    for (int i = 0; i < list.size(); ++i) list.set(i, std::isinf(values[i]) ? 1e100 : double(values[i]));
    EXPECT_EQ(text, juce::JSON::toString(parsed).toStdString());

    const ContainerPtr back = makeContainer();
    ASSERT_EQ(read(back.get(), text), 0);
    values[2] = 0.f;
    const float* data = tavoContainer_getTrack(back.get(), 0, 0)->data;
    EXPECT_EQ(std::vector(data, data + values.size()), values);
}

TEST(JsonFile, aStringIsANumberWhenAllOfItIsOne)
{
    const ContainerPtr container = makeContainer();
    ASSERT_EQ(
        read(container.get(), document("", R"("info": ["a", "12", "b", "1.2.3", "c", "1e3", "d", 5000000000,
                                                             "e", 99999999999999999999, "odd"])")),
        0);
    EXPECT_EQ(textOf(tavoContainer_getTrack(container.get(), 0, 0)->info),
              " a=12 b='1.2.3' c=1000f d=5000000000 e=1e+20f");
}

TEST(JsonFile, onlyWhatADocumentHoldsCounts)
{
    const struct
    {
        std::string text;
        const char* frames;
        int status = TavoFileDone;
    } cases[] = {
        {document("", R"("maxSize": 1e12, "size": 2000000000, "mxData": [1, 2])"), "1 | 2"},
        {document("", R"("maxSize": 2, "size": 9, "mxData": [1, 2, 3, 4])"), "1 | 2 | 3 | 4"},
        {document("", R"("maxSize": 2, "size": 9, "ringTail": 1, "mxData": [1, 2, 3, 4])"), "3 | 4"},
        {document("", R"("maxSize": -5, "size": 1, "ringTail": 2147483647, "mxData": [1, 2])"), "1",
         TavoFilePartly},
        {document("", R"("size": 1, "mxData": [1])", R"("numBuffers": 2000000000, "numTracks": 2000000000,)"),
         "1"},
        {document(R"("hasVarRows": true,)",
                  R"("mxRows": 2, "size": 3, "mxVarRows": [99, -4, 1], "mxData": [1, 2, 3, 4])"),
         "1 2 | | 3"},
        {document(R"("hasTimeTags": 1,)",
                  R"("size": 4, "timeTags": [5, 2, 1e999], "mxData": [1, null, "3", true])"),
         "2: 0 | 2: 3 | 2: 1 | 5: 1"},
    };
    for (const auto& [text, frames, status] : cases) {
        const ContainerPtr container = makeUsedContainer();
        ASSERT_EQ(read(container.get(), text), status) << text;
        EXPECT_EQ(container->numBuffers * container->numTracks, 1);
        EXPECT_EQ(framesOf(tavoContainer_getTrack(container.get(), 0, 0)), frames);
    }
}

TEST(JsonFile, aRefusedFileChangesNothing)
{
    std::string overlongBrackets = "[";
    for (int i = 0; i < 100000; ++i) overlongBrackets += "\xc1\x9b";
    const std::pair<std::string, int> cases[] = {
        {"1 2 3", TavoFileCannotOpen},
        {" ", TavoFileCannotOpen},
        {"[-", TavoFileCannotOpen},
        {std::string(1000000, '['), TavoFileCannotOpen},
        {overlongBrackets, TavoFileCannotOpen},
        {document("", "").substr(0, 80), TavoFileCannotOpen},
        {"[1]", TavoFileInvalidFormat},
        {R"({"format": "TavoJSON1"})", TavoFileInvalidFormat},
        {R"({"format": "tavojson1"})", TavoFileEmpty},
        {document("", R"("mxRows": 2000000000, "mxCols": 2000000000)"), TavoFileOutOfMemory},
    };
    for (const auto& [text, status] : cases) {
        const ContainerPtr container = makeUsedContainer();
        EXPECT_EQ(read(container.get(), text), status) << text.substr(0, 80);
        EXPECT_EQ(textOf(container.get()), textOf(makeUsedContainer().get()));
    }
}

TEST(JsonFile, anExternalTrackHasFramesOnlyInAPart)
{
    const ContainerPtr container = makeUsedContainer(), back = makeContainer();
    tavoFile_setInfo(tavoContainer_getTrack(container.get(), 0, 0), "ExternalFile", tavoAtom_fromLong(1));
    EXPECT_EQ(write(container.get()).find("mxData"), std::string::npos);
    ASSERT_EQ(read(back.get(), write(container.get(), -1, {.startFrame = 1})), 0);
    EXPECT_EQ(framesOf(tavoContainer_getTrack(back.get(), 0, 0)), "2 | 3");
}

TEST(JsonFile, aFileThatIsTooLargeIsCalledSo)
{
    const TemporaryFile file("{}", "a.json");
    std::filesystem::resize_file(file.path, (int64_t(1) << 30) + 1);
    const ContainerPtr container = makeContainer();
    TavoFileTarget target{container.get()};
    EXPECT_EQ(tavoJson_read(target, file.path.c_str()), TavoFileTooLarge);
}

TEST(JsonFile, aFullDiskIsAFailure)
{
    EXPECT_EQ(tavoJson_write(makeUsedContainer().get(), -1, -1, "/dev/full", {}), TavoFileReadWrite);
}

TEST(JsonFile, manyFilesShareTheIndicesOfUnnamedTracks)
{
    const TemporaryFile file(document("", R"("size": 1, "mxData": [7])"), "a.json");
    const ContainerPtr container = makeContainer();
    for (int i = 0; i < 3; ++i) {
        TavoFileTarget target{.container = container.get(), .append = true, .isOneOfMany = true};
        ASSERT_EQ(tavoJson_read(target, file.path.c_str()), 0);
        EXPECT_EQ(framesOf(tavoContainer_getTrack(container.get(), i, 0)), "7");
    }
    EXPECT_EQ(container->numBuffers, 3);
    EXPECT_EQ(container->numTracks, 1);
}
