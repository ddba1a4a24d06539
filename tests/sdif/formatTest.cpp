// The bytes of a file, in both directions.

#include "tests/sdif/bytes.h"

#include <gtest/gtest.h>

namespace {

// The array of five takes only literals of four characters and their zero. The first character
// becomes the highest byte, so "1TRC" gives 0x31545243. Characters must be ASCII: a negative char
// would spread its sign over the higher bytes.
constexpr SdifSignature signature(const char (&text)[5])
{
    return SdifSignature(text[0]) << 24 | text[1] << 16 | text[2] << 8 | text[3];
}

/** Two tables, an own type in a completed frame type, streams, and frames of every kind of value. */
Bytes exampleBytes()
{
    // Both directions are measured by these bytes: one test has the library write them, the other
    // has it read them.
    Bytes bytes;
    bytes.fileHeader();
    // "a" falls into bucket 1, "ab" and then "c" into bucket 17, where the newest comes first.
    bytes.chunk("1NVT", 0xFFFFFFFD, "a\t1\nc\tthree\nab\tx y \n");
    // An empty table still has its chunk, with the closing zero as its only character.
    bytes.chunk("1NVT", 0xFFFFFFFD, "");
    bytes.chunk("1TYP", 0xFFFFFFFE,
                "  1MTD  XABC\t{Frequency, Amplitude}\n"
                "  1MTD  1TRC\t{Bandwidth}\n"
                "  1FTD  XFRM\n\t{\n\t  XABC\tPeaks;\n\t  1LAB\tName;\n\t}\n");
    bytes.chunk("1IDS", 0xFFFFFFFC, " 2 synth:part1/voice;\n 5 b:c d;\n");
    // 16 + 16 bytes of headers and six Float4 values of 24 bytes give 56.
    bytes.frame("XFRM", 56, 0.5, 2, 1).matrix("XABC", 4, 2, 3);
    for (float value : {1.f, 2.f, 3.f, 4.f, 5.f, 6.5f}) bytes.f32(value);
    // 16 for the frame, 16 + 16 for the two doubles and 16 + 8 for the padded text give 72.
    bytes.frame("XFRM", 72, 1.5, 2, 2);
    bytes.matrix("XABC", 8, 1, 2).f64(0.25).f64(-1);
    bytes.matrix("1LAB", 0x0301, 1, 3).text("abc").pad();
    // Three values of 2 bytes, 1, -2 and -32768, padded to 8. The string needs its length of 6, as
    // it would otherwise end at its first zero.
    bytes.frame("XFRM", 40, 2, 2, 1)
        .matrix("XABC", 0x0102, 3, 1)
        .text(std::string("\0\1\xFF\xFE\x80\0", 6))
        .pad();
    return bytes;
}

TEST(SdifFormat, writesTheBytesOfTheFormat)
{
    SdifGenInitCond(nullptr);
    const TemporaryFile target;
    SdifFile* file = SdifFOpen(target.path.c_str(), SdifWriteMode);
    ASSERT_TRUE(file);

    SdifNameValuesLNewTable(file->NameValues, SDIF_TABLE_STREAM);
    SdifNameValuesLPutCurrNVT(file->NameValues, "a", "1");
    // The name is taken already: the expected bytes still have the first value, "1".
    SdifNameValuesLPutCurrNVT(file->NameValues, "a", "2");
    // Tabs and line feeds part names and values in the file, so those inside the value become
    // spaces: "x y ".
    SdifNameValuesLPutCurrNVTTranslate(file->NameValues, "ab", "x\ty\n");
    SdifNameValuesLPutCurrNVT(file->NameValues, "c", "three");
    SdifNameValuesLNewTable(file->NameValues, SDIF_TABLE_STREAM);
    SdifString* types = SdifStringNew();
    // Goes in with another order and spacing than the expected bytes have, since the library
    // writes the types in its own order and layout.
    SdifStringAppend(types,
                     "1MTD 1TRC {Bandwidth} 1MTD XABC{Frequency,Amplitude} 1FTD XFRM{XABC Peaks;1LAB Name;}");
    SdifFGetAllTypefromSdifString(file, types);
    SdifStringFree(types);
    // Stream 5 is put before stream 2, but the expected text lists 2 first.
    SdifStreamIDTablePutSID(file->StreamIDsTable, 5, "b", "c d");
    SdifStreamIDTablePutSID(file->StreamIDsTable, 2, "synth", "part1/voice");

    size_t bytes = SdifFWriteGeneralHeader(file) + SdifFWriteAllASCIIChunks(file);
    const float values[] = {1, 2, 3, 4, 5, 6.5f};
    bytes += SdifFWriteFrameAndOneMatrix(file, signature("XFRM"), 2, 0.5, signature("XABC"), SdifFloat4, 2, 3,
                                         values);
    const double doubles[] = {0.25, -1};
    // Size and number of matrices are still 0 here. SdifUpdateFrameHeader fills in 72 and 2 after
    // both matrices are written, and the next frame must then continue at the end of the file.
    SdifFSetCurrFrameHeader(file, signature("XFRM"), 0, 0, 2, 1.5);
    bytes += SdifFWriteFrameHeader(file);
    bytes += SdifFWriteMatrix(file, signature("XABC"), SdifFloat8, 1, 2, doubles);
    bytes += SdifFWriteMatrix(file, signature("1LAB"), SdifChar, 1, 3, "abc");
    EXPECT_EQ(SdifUpdateFrameHeader(file, 72, 2), 0);
    const int16_t integers[] = {1, -2, -32768};
    bytes += SdifFWriteFrameAndOneMatrix(file, signature("XFRM"), 2, 2, signature("XABC"), SdifInt2, 3, 1,
                                         integers);
    // Closed before the content is compared, as written bytes may still wait in a buffer.
    EXPECT_TRUE(sdif::closeFile(file));

    EXPECT_EQ(target.content(), std::string(exampleBytes()));
    EXPECT_EQ(bytes, exampleBytes().size());
}

TEST(SdifFormat, readsTheBytesOfTheFormat)
{
    SdifGenInitCond(nullptr);
    const TemporaryFile source(exampleBytes());
    Reports reports;
    // The characters of 1LAB are delivered as numbers, so "abc" shows as 97 98 99.
    EXPECT_EQ(Transcript::of(source.path), "XFRM 2 0.5\n  XABC 1 2 3; 4 5 6.5\n"
                                           "XFRM 2 1.5\n  XABC 0.25 -1\n  1LAB 97 98 99\n"
                                           "XFRM 2 2\n  XABC 1; -2; -32768\n");
    EXPECT_TRUE(reports.codes.empty());

    SdifFile* file = SdifFOpen(source.path.c_str(), SdifReadMode);
    EXPECT_EQ(SdifFReadGeneralHeader(file), 16u);
    SdifFReadAllASCIIChunks(file);
    // Counts the tables, not their entries: the first has three names and the second none.
    EXPECT_EQ(SdifFNameValueNum(file), 2u);
    // Found in the first table, although the empty one was read after it.
    EXPECT_STREQ(SdifNameValuesLGet(file->NameValues, "ab")->Value, "x y ");
    EXPECT_STREQ(SdifStreamIDTableGetSID(file->StreamIDsTable, 5)->TreeWay, "c d");
    MatrixType* peaks = SdifGetMatrixType(file->MatrixTypesTable, signature("1TRC"));
    // The file declares only Bandwidth for 1TRC. The predefined columns stay in front of it, which
    // makes it the fifth.
    EXPECT_STREQ(SdifMatrixTypeGetColumnName(peaks, 1), "Index");
    EXPECT_STREQ(SdifMatrixTypeGetColumnName(peaks, 5), "Bandwidth");
    SdifFClose(file);
}

TEST(SdifFormat, valuesOfUnknownTypesTakeFourBytes)
{
    SdifGenInitCond(nullptr);
    // Four floats, of which the matrix takes two at 4 bytes a value. At 8 bytes a value it would
    // take all 16 bytes.
    const float values[] = {1, 2, 3, 4};
    for (uint32_t dataType : {0x0108u, 0x0302u}) {
        const TemporaryFile target;
        Reports reports;
        SdifFile* file = SdifFOpen(target.path.c_str(), SdifWriteMode);
        SdifFWriteGeneralHeader(file);
        SdifFWriteFrameAndOneMatrix(file, signature("1TRC"), 1, 0, signature("1TRC"), dataType, 1, 2, values);
        // Rows are kept as Float4 from the start.
        SdifFSetCurrFrameHeader(file, signature("1TRC"), 40, 1, 2, 1);
        SdifFWriteFrameHeader(file);
        SdifFSetCurrMatrixHeader(file, signature("1TRC"), dataType, 1, 2);
        SdifFWriteMatrixHeader(file);
        for (uint32_t column : {1u, 2u}) SdifFSetCurrOneRowCol(file, column, column + 0.5);
        SdifFWriteOneRow(file);
        SdifFClose(file);

        const std::string all = Transcript::of(target.path);
        EXPECT_EQ(all.substr(all.find("1TRC 2")), "1TRC 2 1\n  1TRC 1.5 2.5\n");
        // What is skipped is as long as what was written.
        SdifReadSimple((target.path + "::#2").c_str(), nullptr, nullptr);
        for (unsigned code : reports.codes) EXPECT_EQ(code, unsigned(SdifErrDataType));
    }
}

TEST(SdifFormat, refusesOtherFilesAndVersions)
{
    SdifGenInitCond(nullptr);
    const struct
    {
        Bytes content;
        unsigned code;
    } cases[] = {
        {Bytes().text("RIFF").u32(8).u32(3).u32(1), SdifErrBadHeader},
        {Bytes().text("SDIF").u32(8).u32(2).u32(1), SdifErrFormatVersion},
        {Bytes().text("SDIF").u32(8).u32(4).u32(1), SdifErrFormatVersion},
        {Bytes().text("SDIF"), SdifErrEndOfFile},
    };
    for (const auto& [content, code] : cases) {
        const TemporaryFile source(content);
        Reports reports;
        EXPECT_EQ(SdifReadFile(source.path.c_str(), nullptr, nullptr, nullptr, nullptr, nullptr, nullptr),
                  0u);
        ASSERT_FALSE(reports.codes.empty());
        EXPECT_EQ(reports.codes[0], code);
    }
    // Four bytes more than this version's header has.
    const TemporaryFile longer(Bytes().text("SDIF").u32(12).u32(3).u32(1).u32(7).frame("XXXX", 16, 3, 1, 0));
    Reports reports;
    EXPECT_EQ(Transcript::of(longer.path), "XXXX 1 3\n");
}

TEST(SdifFormat, readsTextsInBracesOfOlderFiles)
{
    SdifGenInitCond(nullptr);
    const std::string names = "{\nname\tvalue\n\nother\tthing\n}";
    const std::string types = "{ 1MTD XABC {a, b} 1FTD XFRM { XABC Rows; } }";
    const std::string streams = "{ 1 src:a b; 2:x; 3 s:t; }";
    // The text stands right behind the frame header, without a matrix, a closing zero or padding.
    // Following frames therefore start at any offset, and only the exact size leads to them.
    const auto size = [](const std::string& text) { return uint32_t(16 + text.size()); };
    Bytes bytes;
    bytes.fileHeader();
    bytes.frame("1NVT", size(names), 0, 0, 0).text(names);
    bytes.frame("1TYP", size(types), 0, 0, 0).text(types);
    bytes.frame("1IDS", size(streams), 0, 0, 0).text(streams);
    bytes.frame("XFRM", 16, 1, 1, 0);
    const TemporaryFile source(bytes);

    Reports reports;
    SdifFile* file = SdifFOpen(source.path.c_str(), SdifReadMode);
    SdifFReadGeneralHeader(file);
    SdifFReadAllASCIIChunks(file);
    EXPECT_STREQ(SdifNameValuesLGet(file->NameValues, "other")->Value, "thing");
    MatrixType* type = SdifGetMatrixType(file->MatrixTypesTable, signature("XABC"));
    ASSERT_TRUE(type);
    EXPECT_EQ(type->NbColumns, 2u);
    EXPECT_TRUE(file->TypeDefRead);
    // Streams 1 and 3: a broken entry is reported and left out, and the one behind it is still
    // read.
    EXPECT_EQ(SdifStreamIDTableGetNbData(file->StreamIDsTable), 2u);
    EXPECT_EQ(SdifFCurrSignature(file), signature("XFRM"));
    EXPECT_EQ(reports.codes, std::vector<unsigned>{SdifErrSyntax}); // stream 2 lacks its space
    SdifFClose(file);
}

TEST(SdifFormat, changesNothingButSizesInPlace)
{
    SdifGenInitCond(nullptr);
    const TemporaryFile target;
    SdifFile* file = SdifFOpen(target.path.c_str(), SdifWriteMode);
    // The stream, 1, comes before the time, 2, while the frame function of Bytes takes the time
    // first.
    SdifFWriteTextFrame(file, signature("XTXT"), 1, 2, signature("XTXT"), "hello", 5);
    EXPECT_EQ(SdifUpdateChunkSize(file, 7), 0);
    // Lands behind the text's own three zeros, so changing the size has returned to the end of the
    // file.
    SdifFWritePadding(file, 2);
    SdifFClose(file);
    EXPECT_EQ(target.content(),
              Bytes().frame("XTXT", 7, 2, 1, 1).matrix("XTXT", 0x0301, 5, 1).text("hello").pad().zeros(2));
}

}
