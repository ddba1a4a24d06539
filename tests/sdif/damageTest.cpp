// Damaged files, which announce more than they hold, and files that can't be written.

#include "tests/sdif/bytes.h"

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <tuple>
#include <utility>

namespace {

/** The streams and values of a file's frames, one behind the other. Frames of stream 9 are skipped. */
struct Values
{
    // Starts as zeros, so that the unused rest compares equal between two readings. The longest
    // file below stores 15 stream numbers and 313 values; take doesn't look for the end, so longer
    // files need a larger array.
    std::array<float, 1000> all{};
    // Points into this very object: a copy would go on writing to the original's array.
    float* next = all.data();

    // Notes the stream ahead of the values, so a frame that is lost or read twice shifts all that
    // follows. The result is 0 for stream 9, which skips its matrices.
    static int readFrame(SdifFile* file, void* self)
    {
        *static_cast<Values*>(self)->next++ = float(SdifFCurrID(file));
        return SdifFCurrID(file) != 9;
    }
    static int readMatrix(SdifFile* file, int, void* self)
    {
        SdifCopyMatrixDataToFloat4(SdifFCurrMatrixData(file), static_cast<Values*>(self)->take(file));
        return 1;
    }
    // Does the work of readFrame and readMatrix in one step, in the same order, so both ways fill
    // the array alike. For stream 9 it offers no place and notes nothing, so the results only
    // agree if readFrame is still asked about that frame.
    static float* place(SdifFile* file, void* self)
    {
        if (SdifFCurrID(file) == 9) return nullptr;
        readFrame(file, self);
        return static_cast<Values*>(self)->take(file);
    }

private:
    // Returns the present place and moves next behind the matrix: 2 rows of 1 column take two
    // floats, a matrix without rows takes none.
    float* take(SdifFile* file)
    {
        return std::exchange(next, next + SdifFCurrNbRow(file) * SdifFCurrNbCol(file));
    }
};

// Reads a whole file through a transcript and returns the number of bytes read. The transcript's
// text is dropped, but making it fetches each value, so the access to the matrix data is tried as
// well.
size_t readQuietly(const Bytes& bytes, std::vector<unsigned>* codes = nullptr)
{
    SdifGenInitCond(nullptr);
    // Opened once and kept for the whole process, as this function runs hundreds of times.
    static FILE* const nowhere = std::fopen("/dev/null", "w");
    SdifStdErr = nowhere; // every damaged chunk has its notice
    const TemporaryFile source(bytes);
    Reports reports;
    Transcript transcript;
    const size_t read = sdif::readPath(source.path.c_str(), transcript.reader());
    // Put back before returning, so that the notices of later tests are seen again.
    SdifStdErr = stderr;
    if (codes) *codes = reports.codes;
    return read;
}

/** Opens a file and goes to its first matrix header. */
SdifFile* openAtMatrix(const TemporaryFile& source)
{
    // The order is that of the file: general header, header chunks, then the frame header. The
    // caller goes on with SdifFReadMatrixHeader and has to close the file.
    SdifFile* file = SdifFOpen(source.path.c_str(), SdifReadMode);
    SdifFReadGeneralHeader(file);
    SdifFReadAllASCIIChunks(file);
    SdifFReadFrameHeader(file);
    return file;
}

TEST(SdifDamage, rowsOfUnknownTypesFitTheirBuffer)
{
    SdifGenInitCond(nullptr);
    // 600 columns of an unknown matrix type and data type: more than the row buffer holds at first.
    Bytes bytes;
    // The size is the rest of the frame header, the matrix header and 600 values of 4 bytes.
    bytes.fileHeader().frame("XXXX", 16 + 16 + 2400, 0, 0, 1).matrix("????", 0x0908, 1, 600);
    for (int i = 1; i <= 600; ++i) bytes.f32(float(i));
    const TemporaryFile source(bytes);
    Reports reports;
    SdifFile* file = openAtMatrix(source);
    EXPECT_EQ(SdifFReadMatrixHeader(file), 16u);
    // The unknown data type has been replaced by Float4, which gives the row its 600 * 4 = 2400
    // bytes.
    EXPECT_EQ(SdifFCurrDataType(file), uint32_t(SdifFloat4));
    EXPECT_EQ(SdifFReadOneRow(file), 2400u);
    // The last column holds its own number, so the row was kept up to its end.
    EXPECT_EQ(SdifFCurrOneRowCol(file, 600), 600);
    SdifFClose(file);
}

TEST(SdifDamage, announcedSizesAreNotBelieved)
{
    // Some products look harmless once they wrap at 32 bits: 0xFFFFFFFF squared becomes 1, 0x10000
    // * 0x10001 becomes 65536 and 0x40000001 * 4 becomes 4. The file holds just two values, so
    // each pair has to run into the end of the file.
    const struct
    {
        uint32_t rows, columns;
    } sizes[] = {
        {0xFFFFFFFF, 1}, {1, 0xFFFFFFFF}, {0xFFFFFFFF, 0xFFFFFFFF}, {0x10000, 0x10001}, {0x40000001, 4}};
    for (const auto& [rows, columns] : sizes) {
        Bytes bytes;
        bytes.fileHeader().frame("1TRC", 48, 0, 0, 1).matrix("1TRC", 8, rows, columns).f64(1).f64(2);
        std::vector<unsigned> codes;
        readQuietly(bytes, &codes);
        // Exactly one report a file: the first failure ends the reading and isn't repeated for
        // further rows.
        EXPECT_EQ(codes, std::vector<unsigned>{SdifErrEndOfFile}) << rows << " x " << columns;
    }
    // The same for the text of header chunks.
    Bytes bytes;
    bytes.fileHeader()
        .frame("1NVT", 48, 0, 0, 1)
        .matrix("1NVT", 0x0301, 0xFFFFFFFF, 1)
        .text("a\tb\n")
        .zeros(4);
    std::vector<unsigned> codes;
    readQuietly(bytes, &codes);
    EXPECT_EQ(codes, std::vector<unsigned>{SdifErrEndOfFile});
}

TEST(SdifDamage, aCutMatrixKeepsItsCompleteRows)
{
    SdifGenInitCond(nullptr);
    Bytes bytes;
    // Three rows of two values are announced, but five values follow. The third row has only its
    // first value and must not be delivered.
    bytes.fileHeader().frame("1TRC", 80, 0, 0, 1).matrix("1TRC", 4, 3, 2);
    for (float value : {1.f, 2.f, 3.f, 4.f, 5.f}) bytes.f32(value);
    const TemporaryFile source(bytes);
    Reports reports;
    EXPECT_EQ(Transcript::of(source.path), "1TRC 0 0\n  1TRC 1 2; 3 4\n");
    EXPECT_EQ(reports.codes, std::vector<unsigned>{SdifErrEndOfFile});
}

TEST(SdifDamage, theFramesBehindAnUnreadableMatrixAreFound)
{
    SdifGenInitCond(nullptr);
    // Two integers of 8 bytes, which the library takes for values of 4 bytes.
    Bytes bytes;
    // At 4 bytes a value the matrix would end after 8 of its 16 bytes. Only the frame's size, 16 +
    // 16 + 16 = 48, leads to the next frame.
    bytes.fileHeader().frame("XFRM", 48, 0, 0, 1).matrix("XINT", 0x0108, 2, 1).u32(0).u32(5).u32(0).u32(6);
    bytes.frame("1FQ0", 40, 1, 0, 1).matrix("1FQ0", 4, 1, 1).f32(440).zeros(4);
    const TemporaryFile source(bytes);
    const std::string all = Transcript::of(source.path);
    // Looks from the second frame on, as the values delivered for the first one don't matter here.
    EXPECT_EQ(all.substr(all.find("1FQ0")), "1FQ0 0 1\n  1FQ0 440\n");
}

TEST(SdifDamage, everyMatrixOfTheTypesIsRead)
{
    SdifGenInitCond(nullptr);
    Bytes bytes;
    // Each matrix takes 32 bytes: 16 for its header and 13 characters padded to 16.
    bytes.fileHeader().frame("1TYP", 16 + 2 * 32, 0, 0, 2);
    for (const char* type : {"1MTD XABC {a}", "1MTD XDEF {b}"})
        bytes.matrix("1TYP", 0x0301, 13, 1).text(type).pad();
    bytes.frame("1FQ0", 16, 1, 0, 0);
    const TemporaryFile source(bytes);
    SdifFile* file = SdifFOpen(source.path.c_str(), SdifReadMode);
    SdifFReadGeneralHeader(file);
    SdifFReadAllASCIIChunks(file);
    // XDEF stands in the second matrix, so it is missing if the reading stops after the first.
    EXPECT_TRUE(SdifGetMatrixType(file->MatrixTypesTable, SdifStringToSignature("XDEF")));
    // The header chunks end where another signature is met. That signature is already read and
    // stays the current one.
    EXPECT_EQ(SdifFCurrSignature(file), SdifStringToSignature("1FQ0"));
    SdifFClose(file);
}

TEST(SdifDamage, aFrameSmallerThanItsHeaderEndsTheReading)
{
    SdifGenInitCond(nullptr);
    // The size counts the time, the stream and the number of matrices, 16 bytes in all, so less
    // than 16 can't be true.
    for (uint32_t size : {0u, 8u, 15u}) {
        Bytes bytes;
        bytes.fileHeader().frame("1TRC", size, 0, 7, 0).frame("1TRC", 16, 1, 1, 0);
        const TemporaryFile source(bytes);
        Reports reports;
        // Selects stream 1, so that the first frame, of stream 7, has to be skipped by its
        // impossible size.
        const std::string selected = source.path + "::#1";
        // The general header and the signature of the first frame. The second frame, which is
        // selected, is not reached.
        EXPECT_EQ(SdifReadSimple(selected.c_str(), nullptr, nullptr), 16u + 4);
        EXPECT_EQ(reports.codes, std::vector<unsigned>{SdifErrEndOfFile});
    }
}

TEST(SdifDamage, aReadErrorIsNotTheEndOfTheFile)
{
    // Opens well, and fails to read its first page.
    SdifFile* file = sdif::openPath("/proc/self/mem", SdifReadMode);
    if (!file) GTEST_SKIP() << "no such file here";
    Reports reports;
    size_t bytes = 0;
    // The result is 4 although the read fails, so the failure shows in the report.
    EXPECT_EQ(SdifFGetSignature(file, &bytes), 4);
    EXPECT_EQ(reports.codes, std::vector<unsigned>{SdifErrEndOfFile});
    SdifFClose(file);
}

// Expects nothing of the results: the test passes if each reading returns, without a crash or an
// endless loop.
TEST(SdifDamage, everyCutAndEverySizeEndsSoon)
{
    Bytes whole;
    whole.fileHeader();
    whole.chunk("1NVT", 0xFFFFFFFD, "name\tvalue\n");
    whole.chunk("1TYP", 0xFFFFFFFE, "  1MTD  XABC\t{x, y}\n  1FTD  XABC\n\t{\n\t  XABC\tRows;\n\t}\n");
    whole.chunk("1IDS", 0xFFFFFFFC, " 1 a:b;\n");
    for (int i = 0; i < 3; ++i) {
        // The middle frame announces the largest size there is. In each frame two doubles fill the
        // 16 bytes of the four Float4 values.
        whole.frame("XABC", i == 1 ? 0xFFFFFFFF : 48, i, 1, 1).matrix("XABC", 4, 2, 2).f64(1).f64(2);
    }
    // Steps of 7 share no factor with the alignment of 8, so the cuts fall on all positions within
    // a field.
    for (size_t length = 0; length < whole.size(); length += 7) {
        Bytes cut = whole;
        cut.resize(length);
        readQuietly(cut);
    }
    for (size_t place = 0; place + 4 <= whole.size(); place += 4) {
        // Each group of four bytes becomes 0, 0x7F7F7F7F and 0xFFFFFFFF in turn: nothing, a huge
        // positive number, and -1 or the largest unsigned one.
        for (char byte : {'\0', '\x7F', '\xFF'}) {
            Bytes changed = whole;
            changed.replace(place, 4, 4, byte);
            readQuietly(changed);
        }
    }
}

/** Frames that go straight to their place don't disturb those between them, wherever the file ends. */
TEST(SdifDamage, placedFramesAreReadAsAllOthers)
{
    SdifGenInitCond(nullptr);
    Bytes others[5];
    others[0].frame("1FQ0", 100032, 0, 9, 1).matrix("1FQ0", 4, 1, 25000).zeros(100000); // skipped by a seek
    others[1].frame("1FQ0", 40, 0, 2, 1).matrix("1FQ0", 8, 1, 1).f64(3);
    others[2].frame("1FQ0", 1232, 0, 3, 1).matrix("1FQ0", 4, 300, 1).zeros(1200);
    others[3].frame("1FQ0", 56, 0, 4, 2).matrix("1FQ0", 4, 0, 1).matrix("1FQ0", 4, 2, 1).f32(4).f32(5);
    others[4].frame("1FQ0", 40, 0, 9, 1).matrix("1FQ0", 4, 2, 1).f32(6).f32(7);
    Bytes whole;
    whole.fileHeader();
    for (const Bytes& other : others) {
        // Two small frames go before each of the others, so that every change between placed and
        // other frames occurs.
        for (float value : {1.f, 2.f})
            whole.frame("1FQ0", 40, 0, 1, 1).matrix("1FQ0", 4, 1, 1).f32(value).zeros(4);
        whole.text(other);
    }
    // The large frame ends at 16 + 2 * 48 + 100040 = 100152 and the small one behind it at 100200.
    // All cuts are made behind that, where the kinds of frames follow each other closely.
    for (size_t length = whole.size(); length > 100200; length -= 3) {
        const TemporaryFile source(whole.substr(0, length));
        const auto read = [&](auto place) {
            const Reports reports;
            Values values;
            const size_t bytes = sdif::readPath(source.path.c_str(), {.frame = Values::readFrame,
                                                                      .matrixData = Values::readMatrix,
                                                                      .userData = &values,
                                                                      .place = place});
            // The tuple copies the codes and values before their owners go.
            return std::tuple(bytes, reports.codes, values.all);
        };
        ASSERT_EQ(read(Values::place), read(nullptr)) << "cut to " << length;
    }
}

TEST(SdifDamage, aBrokenDeclarationLosesOnlyItsOwnNames)
{
    SdifGenInitCond(nullptr);
    const char* brokenColumns[] = {"my column, x", "a;b, x", "{x", "a:b, x", "a}b, x", "a}, 1MTD, x"};
    // Each text breaks the declaration of M000 in another way. The last one closes its brace early
    // and leaves the keyword 1MTD among the rest, where a new declaration might seem to begin.
    for (const char* columns : brokenColumns) {
        Bytes bytes;
        bytes.fileHeader();
        bytes.chunk("1TYP", 0xFFFFFFFE,
                    "  1MTD  M000\t{" + std::string(columns) + "}\n  1MTD  M001\t{first, second}\n" +
                        "  1FTD  M001\n\t{\n\t  M001\tTrack-1-MatrixData;\n\t}\n");
        bytes.frame("M001", 40, 2, 1, 1).matrix("M001", 4, 1, 2).f32(3).f32(4);
        const TemporaryFile source(bytes);
        Reports reports;
        struct Found
        {
            std::string second;
            int frames = 0;
        } found;
        const sdif::FileReader reader = {
            .openFile =
                [](SdifFile* file, void* found) {
                    // The header chunks have been read when this is called, so the type can be
                    // looked up. The second column is asked for, as it shows that the names were
                    // parted correctly.
                    MatrixType* type =
                        SdifGetMatrixType(file->MatrixTypesTable, SdifStringToSignature("M001"));
                    const char* name = type ? SdifMatrixTypeGetColumnName(type, 2) : nullptr;
                    static_cast<Found*>(found)->second = name ? name : "";
                    return 1;
                },
            .frame = [](SdifFile*, void* found) { return ++static_cast<Found*>(found)->frames; },
            .userData = &found,
        };
        EXPECT_GT(sdif::readPath(source.path.c_str(), reader), 0u);
        EXPECT_EQ(found.second, "second") << columns;
        EXPECT_EQ(found.frames, 1);
        // Other externals get the strict reader, which refuses such a file.
        EXPECT_EQ(SdifReadSimple(source.path.c_str(), nullptr, nullptr), 0u);
    }
}

TEST(SdifDamage, aPathIsOpenedAsItIs)
{
    SdifGenInitCond(nullptr);
    const TemporaryFile other("untouched", "x");
    // Everything from "::" on would be a selection for SdifFOpen. If it were cut off here, the
    // writing would hit the other file, whose content is therefore compared below.
    const std::string path = other.path + "::y.sdif";
    SdifFile* file = sdif::openPath(path.c_str(), SdifWriteMode);
    ASSERT_TRUE(file);
    SdifFWriteGeneralHeader(file);
    EXPECT_TRUE(sdif::closeFile(file));
    EXPECT_EQ(other.content(), "untouched");
    // The size of a general header alone.
    EXPECT_EQ(std::filesystem::file_size(path), 16u);
    EXPECT_EQ(sdif::readPath(path.c_str(), {}), 16u);
}

TEST(SdifDamage, lostWritesAreNoticed)
{
    if (!std::filesystem::exists("/dev/full")) GTEST_SKIP() << "no full device here";
    SdifGenInitCond(nullptr);
    // Few bytes are only lost when the file is closed, many while they are written.
    for (size_t size : {100u, 1000000u}) {
        Reports reports;
        // Opening this device works, but each write to it fails for lack of space.
        SdifFile* file = sdif::openPath("/dev/full", SdifWriteMode);
        ASSERT_TRUE(file);
        const std::string text(size, 'x');
        SdifFWriteTextFrame(file, SdifStringToSignature("XTXT"), 0, 0, SdifStringToSignature("XTXT"),
                            text.data(), size);
        EXPECT_FALSE(sdif::closeFile(file));
        ASSERT_FALSE(reports.codes.empty());
        // Only the first code is compared, as more reports may follow the first lost write.
        EXPECT_EQ(reports.codes[0], unsigned(SdifErrEndOfFile));
    }
}

}
