// The SDIF library without files: lists and tables, types, selections, records in memory, and how errors are
// reported.

#include "tests/sdif/bytes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

namespace {

class SdifLibrary : public testing::Test
{
protected:
    // The members exist before this body runs, so whatever the loading of the predefined types
    // reports is collected as well.
    SdifLibrary() { SdifGenInitCond(nullptr); }
    Reports reports;
};

constexpr SdifSignature signature(const char (&text)[5])
{
    return SdifSignature(text[0]) << 24 | text[1] << 16 | text[2] << 8 | text[3];
}

TEST_F(SdifLibrary, hashTablesKeepTheOrderOfTheFormat)
{
    // The size of 3 includes the closing zero.
    EXPECT_EQ(SdifHashChar("ab", 3, 31), 17u);
    // The byte counts as the signed value -1, which is 4294967295 as an unsigned number and falls
    // into bucket 3.
    EXPECT_EQ(SdifHashChar("\xFF", 1, 31), uint32_t(-1) % 31);
    HashTable* table = SdifCreateHashTable(127, SdifIntegerKeys, nullptr);
    char data[] = "data";
    // 130, 3 and 257 all leave 3 when divided by 127. They are put in mixed order, with data that
    // numbers the expected one: 3, 130, 257. That is neither the order of putting nor the newest
    // first, as it is for texts.
    SdifHashTablePutInt4(table, 130, data + 1);
    SdifHashTablePutInt4(table, 3, data);
    SdifHashTablePutInt4(table, 257, data + 2);
    // The key is taken already, so the first data stays and the number of entries remains 3.
    SdifHashTablePutInt4(table, 3, data + 3);
    EXPECT_EQ(SdifHashTableGetNbData(table), 3u);
    HashTableIterator iterator;
    SdifHashTableIteratorInitLoop(&iterator, table);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(SdifHashTableIteratorGetNext(&iterator), data + i);
    EXPECT_FALSE(SdifHashTableIteratorIsNext(&iterator));
    SdifKillHashTable(table);
}

TEST_F(SdifLibrary, largeHashTablesFindTheirTextsAndKeepTheOrder)
{
    // So few buckets for 500 texts make long chains, in which both the search and the order are
    // tried.
    constexpr uint32_t buckets = 3;
    HashTable* table = SdifCreateHashTable(buckets, SdifTextKeys, nullptr);
    std::vector<std::string> texts;
    // The vector is filled before any address is taken: growing later would move the strings,
    // whose addresses are the table's data.
    for (int i = 0; i < 500; ++i) texts.push_back("text " + std::to_string(i));
    const auto sizeOf = [](const std::string& text) { return uint32_t(text.size() + 1); };
    for (std::string& text : texts) SdifHashTablePutChar(table, text.c_str(), sizeOf(text), &text);
    SdifHashTablePutChar(table, "text 7", 7, nullptr); // the first entry stays
    EXPECT_EQ(SdifHashTableGetNbData(table), texts.size());
    for (std::string& text : texts)
        EXPECT_EQ(SdifHashTableSearchChar(table, text.c_str(), sizeOf(text)), &text);
    // The beginning of every text, but the key of none.
    EXPECT_EQ(SdifHashTableSearchChar(table, "text", 5), nullptr);

    HashTableIterator iterator;
    SdifHashTableIteratorInitLoop(&iterator, table);
    // The expected order is bucket after bucket, and within each the newest first. The iterator is
    // never set back, so one missing or misplaced entry makes the following comparisons fail.
    for (uint32_t bucket = 0; bucket < buckets; ++bucket)
        for (size_t i = texts.size(); i-- > 0;)
            if (SdifHashChar(texts[i].c_str(), sizeOf(texts[i]), buckets) == bucket) {
                EXPECT_EQ(SdifHashTableIteratorGetNext(&iterator), &texts[i]);
            }
    SdifKillHashTable(table);
}

TEST_F(SdifLibrary, listsIterateAndForget)
{
    char data[] = "012345";
    List* list = SdifCreateList(nullptr);
    for (int i = 1; i < 5; ++i) SdifListPutTail(list, data + i);
    // Goes in front of the four others, so the list runs from "0" to "4".
    SdifListPutHead(list, data);
    SdifListInitLoop(list);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(SdifListGetNext(list), data + i);
    SdifKillListCurr(list); // "2": "3" is the current one now
    EXPECT_EQ(SdifListGetCurr(list), data + 3);
    EXPECT_EQ(SdifListGetNext(list), data + 4);
    EXPECT_FALSE(SdifListIsNext(list));
    // Behind the end there is nothing but a null pointer and a report. The current element stays
    // the tail, which the next call removes.
    EXPECT_EQ(SdifListGetNext(list), nullptr);
    EXPECT_EQ(reports.codes, std::vector<unsigned>{SdifErrIndex});
    SdifKillListCurr(list); // the tail
    EXPECT_EQ(SdifListGetTail(list), data + 3);
    // "0", "1" and "3" are left.
    EXPECT_EQ(SdifListGetNbData(list), 3u);
    SdifKillList(list);
}

TEST_F(SdifLibrary, predefinedTypesOutliveTheThreadThatLoadsThem)
{
    // The fixture has loaded the types in this thread already. They must go first, so that the
    // other thread really loads them.
    SdifGenKill();
    // Joined at once: the thread has ended before its types are used.
    std::thread([] { SdifGenInitCond(nullptr); }).join();
    MatrixType* type = SdifGetMatrixType(gSdifPredefinedTypes->MatrixTypesTable, signature("1TRC"));
    ASSERT_TRUE(type);
    EXPECT_STREQ(SdifMatrixTypeGetColumnName(type, 4), "Phase");
    // A number behind the last column gives a null pointer.
    EXPECT_EQ(SdifMatrixTypeGetColumnName(type, 5), nullptr);
    FrameType* markers = SdifGetFrameType(gSdifPredefinedTypes->FrameTypesTable, signature("1MRK"));
    EXPECT_EQ(SdifFrameTypeGetNthComponent(markers, 7)->MtrxS, signature("ITMI"));
    EXPECT_TRUE(reports.codes.empty()); // the built-in declarations are well formed
}

TEST_F(SdifLibrary, aTypeIsDeclaredOnce)
{
    // In this mode no file is opened, and "types" is only a name.
    SdifFile* file = SdifFOpen("types", SdifNoStreamMode);
    const char* text = "1MTD ABCD {x, y} 1FTD ABCD {ABCD m;} 1MTD 1TRC {Index, Bandwidth}";
    // The first round declares ABCD and adds Bandwidth to 1TRC, with one report, since Index is
    // there already. In the second round each of the three declarations meets a type that is
    // fixed. That makes four reports in all.
    for (int i = 0; i < 2; ++i) {
        SdifString* string = SdifStringNew();
        SdifStringAppend(string, text);
        SdifFGetAllTypefromSdifString(file, string);
        SdifStringFree(string);
    }
    const std::vector<unsigned> expected = {SdifErrExists, SdifErrTypeFixed, SdifErrTypeFixed,
                                            SdifErrTypeFixed};
    EXPECT_EQ(reports.codes, expected);
    SdifString* written = SdifStringNew();
    SdifFAllMatrixTypeToSdifString(file, written);
    // Only what was added is written: the predefined columns of 1TRC and the refused Index are
    // left out.
    EXPECT_STREQ(written->Str, "  1MTD  1TRC\t{Bandwidth}\n  1MTD  ABCD\t{x, y}\n");
    SdifStringFree(written);
    SdifFClose(file);
}

TEST_F(SdifLibrary, wideTypesKnowTheirColumns)
{
    MatrixType* type = SdifCreateMatrixType(signature("WIDE"), nullptr);
    // Each name is the number of its column, so the results can be checked by sight. With so many
    // columns, a search through all names at each insertion would be felt.
    for (int i = 1; i <= 20000; ++i) SdifMatrixTypeInsertTailColumnDef(type, std::to_string(i).c_str());
    EXPECT_EQ(SdifMatrixTypeGetNumColumnDef(type, "1"), 1u);
    EXPECT_EQ(SdifMatrixTypeGetNumColumnDef(type, "20000"), 20000u);
    // The name exists already, so no column is added.
    EXPECT_EQ(SdifMatrixTypeInsertTailColumnDef(type, "33"), nullptr);
    SdifKillMatrixType(type);
}

TEST_F(SdifLibrary, typesFilesReplaceTheBuiltInTypes)
{
    const TemporaryFile types(
        "SDIF\n1NVT\n{\nAuthor\tme; \n}\n1TYP\n{\n1MTD ABCD {x, y}\n1FTD ABCD {ABCD m;}\n}\nENDF");
    SdifFile* file = SdifFOpen("types", SdifNoStreamMode);
    // Takes the type before the predefined ones are replaced. The pointer is used again after
    // that, when the old tables are no longer the current ones.
    MatrixType* peaks = SdifTestMatrixType(file, signature("1TRC"));
    setenv("SDIFTYPES", types.path.c_str(), 1);
    // Loads anew even though types are present, and finds the file through the environment
    // variable. That is unset right afterwards, so that no later loading uses it.
    SdifGenInit(nullptr);
    unsetenv("SDIFTYPES");
    EXPECT_TRUE(SdifGetFrameType(gSdifPredefinedTypes->FrameTypesTable, signature("ABCD")));
    EXPECT_FALSE(SdifGetMatrixType(gSdifPredefinedTypes->MatrixTypesTable, signature("1TRC")));
    // The semicolon and the space behind the value are dropped.
    EXPECT_STREQ(SdifNameValuesLGet(gSdifPredefinedTypes->NameValues, "Author")->Value, "me");
    EXPECT_TRUE(reports.codes.empty());
    EXPECT_STREQ(SdifMatrixTypeGetColumnName(peaks, 4), "Phase"); // files keep the types that they began with
    SdifFClose(file);
    // The predefined types belong to the whole process, so the built-in ones are put back for the
    // tests that follow.
    SdifGenInit(nullptr);
    EXPECT_TRUE(SdifGetMatrixType(gSdifPredefinedTypes->MatrixTypesTable, signature("1TRC")));
}

TEST_F(SdifLibrary, selectionsReadTheirText)
{
    // The result is 2 for an empty selection, 1 for a good one and 0 for a bad one. A bad one
    // keeps what was read before the mistake: "#1-2-3" leaves "1 - 2". Names are cut to four
    // characters, so LongName becomes Long. Numbers must fit a signed 32-bit integer, which
    // 3000000000 doesn't.
    const struct
    {
        const char* text;
        int result;
        const char* printed; // stream, frame, matrix, column, row, time
    } cases[] = {
        {"", 2, "any|any|any|any|any|any"},
        {"1FQ0", 1, "any|1FQ0|any|any|any|any"},
        {"#1-3:1TRC/1TRC@0.5-2", 1, "1 - 3|1TRC|1TRC|any|any|0.5 - 2"},
        {" #4+1 , 9 : LongName, 1FQ0 _2,4-5 .3", 1, "4 + 1, 9|Long, 1FQ0|any|3|2, 4 - 5|any"},
        {"@1.5+0.5#1#2", 1, "1, 2|any|any|any|any|1.5 + 0.5"},
        {"#1::x", 1, "1|any|any|any|any|any"},
        {":1FQ0-1TRC", 0, "any|any|any|any|any|any"},
        {"#1-2-3", 0, "1 - 2|any|any|any|any|any"},
        {"#1 2", 0, "1|any|any|any|any|any"},
        {"#-1", 0, "any|any|any|any|any|any"},
        {"#3000000000", 0, "any|any|any|any|any|any"},
        {".Name", 0, "any|any|any|any|any|any"},
    };
    for (const auto& [text, result, printed] : cases) {
        SdifSelection* selection = SdifCreateSelection();
        // 11 is the length of the file name.
        SdifInitSelection(selection, "folder/file", 11);
        testing::internal::CaptureStderr();
        EXPECT_EQ(SdifReplaceSelection(text, selection), result) << text;
        // A message appears on stderr exactly when the text is refused.
        EXPECT_EQ(testing::internal::GetCapturedStderr().empty(), result != 0) << text;

        char* buffer = nullptr;
        size_t size = 0;
        // The stream sets buffer and size when it is closed, so the text is only used after
        // fclose. The memory then belongs to this test, which frees it.
        FILE* stream = open_memstream(&buffer, &size);
        SdifPrintSelection(stream, selection, 0);
        fclose(stream);
        std::string lines = buffer;
        free(buffer);
        EXPECT_EQ(lines.substr(0, lines.find('\n')), "selection: file folder/file  basename file");
        std::string lists;
        // Takes what follows the colon and space of each line and joins it with bars, for
        // comparison with a single string. The loop ends at the last line feed, so the printed
        // text has to end with one.
        for (size_t line = lines.find('\n'); line + 1 < lines.size(); line = lines.find('\n', line + 1)) {
            const size_t begin = lines.find(':', line) + 2;
            lists += (lists.empty() ? "" : "|") + lines.substr(begin, lines.find('\n', begin) - begin);
        }
        EXPECT_EQ(lists, printed) << text;
        SdifFreeSelection(selection);
    }
}

TEST_F(SdifLibrary, selectionsPickFrames)
{
    SdifSelection* selection = SdifCreateSelection();
    // Only the last "::" starts the selection; single colons and an earlier pair stay in the file
    // name. The selection asks for streams 2 to 5, given backwards, and 9, for frames 1TRC, for
    // times from 1 to 2 or at 4, and for rows 2, 4 and 5.
    EXPECT_STREQ(SdifGetFilenameAndSelection("a:b::c::#5-2,9:1TRC@1-2,4_2,4-5", selection), "a:b::c");
    const auto selects = [selection](const char* type, uint32_t stream, double time) {
        FrameHeader header = {SdifStringToSignature(type), 16, 0, stream, time};
        return SdifFrameIsSelected(&header, selection) != 0;
    };
    EXPECT_TRUE(selects("1TRC", 2, 1));
    // This stream number passes although it isn't listed.
    EXPECT_TRUE(selects("1TRC", 0xFFFFFFFF, 4));
    EXPECT_TRUE(selects("1TRC", 9, 1.5));
    EXPECT_FALSE(selects("1TRC", 6, 1.5));
    EXPECT_FALSE(selects("1TRC", 10, 1.5));
    EXPECT_FALSE(selects("1TRC", 2, 3));
    // Comparisons with NaN are false, so it lies in no range.
    EXPECT_FALSE(selects("1TRC", 2, std::nan("")));
    EXPECT_FALSE(selects("1FQ0", 2, 1));
    // The rows are counted one by one: 2, 4 and 5.
    EXPECT_EQ(selection->rowMask.num, 3u);
    SdifFreeSelection(selection);
}

TEST_F(SdifLibrary, valuesAreConverted)
{
    // Fractions are cut towards zero, so -1.7 becomes -1. Small integer types keep the low bits:
    // 300 - 256 = 44, 200 - 256 = -56, and -1 becomes 65535. For Int4 a value that is too large
    // becomes the largest one. The last type is unknown and keeps fractions, as Float4 does.
    const struct
    {
        uint32_t type;
        double put, got;
    } cases[] = {
        {SdifFloat4, 0.1, 0.1f}, {SdifFloat8, 0.1, 0.1}, {SdifInt2, -1.7, -1},   {SdifUInt1, 300.9, 44},
        {SdifInt1, 200, -56},    {SdifChar, -1, -1},     {SdifUInt2, -1, 65535}, {SdifInt4, 1e300, INT32_MAX},
        {SdifUInt4, 4e9, 4e9},   {0x0301 + 1, 0.5, 0.5},
    };
    for (const auto& [type, put, got] : cases) {
        MatrixData* matrix = SdifCreateMatrixData(signature("XABC"), type, 2, 3);
        // The last element of the matrix, which a mistake in the order of rows and columns would
        // miss.
        SdifMatrixDataPutValue(matrix, 2, 3, put);
        EXPECT_EQ(SdifMatrixDataGetValue(matrix, 2, 3), got) << type;
        // Its neighbour still has the zero that new matrices are filled with.
        EXPECT_EQ(SdifMatrixDataGetValue(matrix, 2, 2), 0);
        SdifKillMatrixData(matrix);
    }
    MatrixData* matrix = SdifCreateMatrixData(signature("XABC"), SdifFloat4, 2, 3);
    // Indices start at 1, so row 0 is outside, as is column 4 of 3. Both give the largest unsigned
    // 32-bit number, and a report.
    EXPECT_EQ(SdifMatrixDataGetValue(matrix, 0, 1), 4294967295.0);
    EXPECT_EQ(SdifMatrixDataGetValue(matrix, 1, 4), 4294967295.0);
    SdifKillMatrixData(matrix);
    // The number of bytes doesn't fit 64 bits. It must fail instead of wrapping to a small amount
    // of memory.
    EXPECT_EQ(SdifCreateMatrixData(0, SdifFloat8, 0xFFFFFFFF, 0xFFFFFFFF), nullptr);
    const std::vector<unsigned> expected = {SdifErrIndex, SdifErrIndex, SdifErrMemory};
    EXPECT_EQ(reports.codes, expected);
}

TEST_F(SdifLibrary, framesTakeTheirMatricesInOrder)
{
    HashTable* types = gSdifPredefinedTypes->FrameTypesTable;
    FrameData* frame = SdifCreateFrameData(types, signature("1NOI"), 1, 0);
    MatrixData* matrix = SdifCreateMatrixData(signature("1DIS"), SdifFloat4, 1, 2);
    // The second place can't be filled while the first is empty.
    EXPECT_FALSE(SdifFrameDataPutNthMatrixData(frame, 2, matrix));
    EXPECT_TRUE(SdifFrameDataPutComponentMatrixData(types, frame, "NoiseDistribution", matrix));
    // The frame's own 16 bytes, and 16 + 2 * 4 = 24 for the matrix.
    EXPECT_EQ(frame->Header->Size, 16u + 24);
    EXPECT_EQ(SdifFrameDataGetNthMatrixData(frame, 1), matrix);
    EXPECT_FALSE(SdifFrameDataPutNthMatrixData(frame, 2, matrix)); // the type has one component
    // The matrix isn't killed separately, since the frame has taken it.
    SdifKillFrameData(types, frame);
}

TEST_F(SdifLibrary, queriesCountWhatIsThere)
{
    Bytes bytes;
    bytes.fileHeader();
    for (uint32_t i = 0; i < 6; ++i) {
        // Streams 1 and 2 take turns for 1TRC, with 1, 1, 2, 2, 3 and 3 rows. The matrices have no
        // columns and so no data.
        bytes.frame("1TRC", 40, i, 1 + i % 2, 1).matrix("1TRC", 4, 1 + i / 2, 0).frame("1FQ0", 16, i, 3, 0);
        // Goes back over the 1FQ0 frame, the matrix header and the 1TRC frame header, then past
        // the signature, and so reaches the size of 1TRC. It becomes 16 + 16 = 32, which fits a
        // matrix without data.
        bytes.replace(bytes.size() - 24 - 16 - 24 + 4, 4, Bytes().u32(32));
    }
    const TemporaryFile source(bytes);
    SdifQueryTree* tree = SdifCreateQueryTree(1);
    EXPECT_EQ(SdifQuery(source.path.c_str(), nullptr, tree), bytes.size());
    // Three pairs of frame type and stream, and a matrix type below each of the two 1TRC ones.
    // Elements stand in the order of their first appearance, so number 4 is the matrix of stream
    // 2, below number 3.
    ASSERT_EQ(tree->NbElements, 5);
    EXPECT_EQ(tree->NbMatrixElements, 2);
    EXPECT_EQ(tree->EndTime, 5);
    const SdifQueryElement& second = tree->Elements[4];
    EXPECT_EQ(second.Parent, 3);
    EXPECT_EQ(tree->Elements[second.Parent].StreamID, 2u);
    // Stream 2 has its frames at times 1, 3 and 5, with 1, 2 and 3 rows.
    EXPECT_EQ(second.Count, 3u);
    EXPECT_EQ(second.NbRowMax, 3);
    SdifFreeQueryTree(tree);
}

TEST(SdifErrors, goToTheCallbacksWithTheirPlace)
{
    SdifGenInitCond(nullptr);
    // Static, because the callbacks are plain function pointers and their lambdas can't capture
    // anything. The test does without the fixture, whose Reports would keep the messages from
    // these callbacks.
    static std::string message;
    static int exits;
    const SdifErrorFunc remember = [](unsigned, int, const char* text, SdifFile*, SdifError*, const char*,
                                      int) { message += text; };
    SdifSetErrorFunc(remember);
    SdifSetWarningFunc(remember);
    SdifSetExitFunc([] { ++exits; });

    // Two messages come from one call, in this order: the unknown mode as an error, then the
    // failed opening as a warning. The error names the file without its selection, the warning has
    // the whole argument.
    EXPECT_EQ(SdifFOpen("missing::#1", 5), nullptr);
    EXPECT_EQ(
        message,
        "*Sdif* Error 15:\n  SdifFile: missing\n--> Bad mode at sdif file opening (5), this mode doesn't "
        "exist\n\n"
        "*Sdif* Warning 24:\n  SdifFile: (no sdiffile)--> File not found or permission denied: "
        "\"missing::#1\"\n\n");
    EXPECT_EQ(exits, 0);

    SdifFile* file = SdifFOpen("types", SdifNoStreamMode);
    // The earlier failure belongs to no open file, so this one starts without an error.
    EXPECT_EQ(SdifFLastErrorTag(file), unsigned(SdifErrNone));
    // Sets the current frame header, which the next message shows as the place of the error.
    SdifFSetCurrFrameHeader(file, signature("1TRC"), 16, 2, 3, 0.5);
    message.clear();
    SdifTestFrameType(file, signature("????"));
    // The question marks are escaped because two of them followed by a quote would be a trigraph.
    EXPECT_EQ(message, "*Sdif* Error 6:\n  SdifFile: types\n"
                       "  FramH : 1TRC   Size: 0x0010   NbMatrix: 2   NumID: 3   Time: 0.5\n"
                       "--> Frame Type '\?\?\?\?' (0x3f3f3f3f) undefined\n\n");
    EXPECT_EQ(SdifFLastErrorTag(file), unsigned(SdifErrUndefined));
    {
        // A private path takes everything for itself, and nothing ends the process.
        Reports reports;
        SdifKillStr(nullptr);
        EXPECT_EQ(reports.codes, std::vector<unsigned>{SdifErrFreeNull});
    }
    EXPECT_EQ(exits, 0);
    // The same call as above, but no Reports is alive now: the error reaches the exit function.
    // Without the counting one, it could end the test process.
    SdifKillStr(nullptr);
    EXPECT_EQ(exits, 1);
    SdifFClose(file);
    // Takes the counting function away again, so that later tests don't run with it.
    SdifSetExitFunc(nullptr);
}

}
