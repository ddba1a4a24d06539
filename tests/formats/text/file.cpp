// Text tables as they are written by spreadsheets, by scripts and by this package.

#include "formats/text/file.h"
#include "core/container/columnNames.h"
#include "tests/formats/messageAttrs.h"
#include "tests/temporaryFile.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

int read(TavoContainer* container, const std::string& text, const char* attributes = "",
         TavoTextTimes times = {})
{
    const TemporaryFile file(text, "a.txt");
    MessageAttrs set(attributes);
    TavoFileTarget target{container};
    return tavoText_read(target, file.path.c_str(), times, &set);
}

std::string write(const TavoContainer* container)
{
    const TemporaryFile file("", "a.txt");
    EXPECT_EQ(tavoText_write(container, -1, -1, file.path.c_str(), {}, {}), 0);
    return file.content();
}

constexpr const char* marked = "@timetagged 1 @extradata label";

struct Table
{
    std::string text;
    const char* frames;
    const char* attributes = "";
    TavoTextTimes times = {};
};

/** Reads a table, expects its frames, and answers the reader's status. */
int expectFrames(const Table& table)
{
    const ContainerPtr container = makeUsedContainer();
    const int status = read(container.get(), table.text, table.attributes, table.times);
    EXPECT_EQ(framesOf(tavoContainer_getTrack(container.get(), 0, 0)), table.frames) << table.text;
    return status;
}

}

TEST(TextFile, tablesBecomeFrames)
{
    const Table tables[] = {
        {"1 2 3\n4 5 6", "1 2 3 | 4 5 6"},
        {"\xef\xbb\xbf"
         "1\t1.5E3\t-2.5E-02\r\n2\t0\t+3\r\n\r\n",
         "1 1500 -0.025 | 2 0 3"},
        {"1.000000000000000000e+00 1e-05 nan\n-inf 5000000000 .5\n", "1 1e-05 nan | -inf 5e+09 0.5"},
        {"nan.0 1e+20.0 1e999 1e-999 NaN", "nan 1e+20 inf 0 nan"},
        {"1 x 1-2 1.2.3 - () \"7\" 2", "1 2 0 0 0 0 0 0"},
        {"1,2;3", "1 2 3 0 0"},
        {"0,0.5;1,0.7\n2,0.5;3,0.1", "0 0.5 1 0.7 | 2 0.5 3 0.1", "@matrixcols 4 @matrixrows 1"},
        {"1 2\r3\n4 5 6", "1 2 3 | 4 5 6"},
        {"1 2\nend\n3 4", "1 2"},
        {"1 " + std::string(1030, 'x') + " 2", "1 2 0 0"},
        {"1 2 3\n4", "1 2 3 | 4", "@matrixcols 1"},
        {"1 2 3\n4", "1 2 | 4 0", "@matrixcols 2 @matrixrows 1"},
        {"1\n2\n3", "1 | 2", "@maxsize 2"},
        {"0 1.5\n10 2.5\n5 3\nnan 4", "0: 1.5 | 10000: 2.5 | 10000: 3 | 10000: 4", "@timetagged 1", {1000.0}},
        {"36000000.25 1", "36000000.25: 1", "@timetagged 1"},
        {"100 150 7", "100: 50 7", "@timetagged 1", {1.0, -1}},
        {"1 7 0.5", "1000: 7 500", "@timetagged 1", {1000.0, 2}},
        {"on 0 1\n\"two words\" 5 2\na\\ b 6 3", "0: 1 'on' | 5: 2 'two words' | 6: 3 'a b'", marked},
        {"0 1 2 a\n5 3 b\n6 4 5\n", "0: 1 2 'a' | 5: 3 'b' | 6: 4 5 -",
         "@timetagged 1 @extradata label @matrixcols 1"},
    };
    for (const Table& table : tables) EXPECT_GE(expectFrames(table), TavoFileDone) << table.text;
}

TEST(TextFile, cellsStayInTheirColumns)
{
    const Table tables[] = {
        {"1,2,3\n4,,6\n,8,9\n", "1 2 3 | 4 nan 6 | nan 8 9"},
        {"1,2\n3,n/a\n\n,\n5,6\n,\n,\n", "1 2 | 3 nan | nan nan | 5 6"},
        {"1,5;-2\r\n0,25;3,0\r\n", "1.5 -2 | 0.25 3"},
        {"1,5\t2\r3\t\r", "1.5 2 | 3 nan"}, // only carriage returns end the lines
        {"name,Hz\na,440\nb,NA\nc,450\n", "440 | nan | 450"},
        {"Hz,\"dB, rms\",name\n440,-6,oboe\n\"880\",-9 dB,flute\n", "440 -6 | 880 -9"},
        {"low C,0,5\nd'or,10,6\n2 \\, b,20,7\n", "0: 5 'low C' | 10: 6 'd'or' | 20: 7 '2 , b'", marked},
        {"C:\\a\\,0,\"D:\\\"\nC:\\,1,\"at:\\\"b\\\"\"\n,2,C:\\\\a\\, b\n",
         "0 'D:\\' | 1 'at:\"b\"' | 2 'C:\\a, b'", "@extradata label"},
        {"0.5\t1\tTrack 1\n1.5\t2\tsay \"hi\"\n2.5\t3\t\n3.5\t4\t7\n",
         "500: 500 'Track 1' | 1500: 500 'say \"hi\"' | 2500: 500 - | 3500: 500 '7'",
         marked,
         {1000.0, -1}},
        {"0,\"\"\"a\"\", b\"\n1,\"\"\n", "0: '\"a\", b' | 1: ''", marked},
        {"0 s,$5,1 Hz\n10 s,$6,2 Hz\n", "0: 5 1 | 10: 6 2", "@timetagged 1"}, // no titles
        {"s,63 Hz,dB\n0,1,2\n10,3,4\n", "0: 1 2 | 10: 3 4", "@timetagged 1"},
        {"name,s,Hz\n3 low; soft,0,1\nflute,10,2\n", "0: 1 '3 low; soft' | 10: 2 'flute'", marked},
        {"\"3 low\",0,1\n\"2 high\",10,2\n", "0: 1 '3 low' | 10: 2 '2 high'", marked},
        {"0 s,440\n10 s,441\n", "0: 440 - | 10: 441 -", marked},
        {"0,440,low;soft\n1,220,low;loud\n", "0: 440 'low;soft' | 1: 220 'low;loud'", marked},
        // A single odd cell changes neither its column nor the table.
        {"kind;Hz;name\ndrum;55;808 kick\ndrum;200;snare\nbell;880;gong\n",
         "55 '808 kick' | 200 'snare' | 880 'gong'", "@extradata label"},
        {"name,Hz,tempo\nkick,55,-\nloop,60,120 bpm\nsnare,200,-\n",
         "55 nan 'kick' | 60 120 'loop' | 200 nan 'snare'", "@extradata label"},
        {"cue,time,level\n1,0,0.5\n2A,14,0.2\n3,20,1\n", "0: 0.5 '1' | 14: 0.2 '2A' | 20: 1 '3'", marked},
        {"0,12,a\n10,13,b\ntotal,25,c\n", "0: 12 'a' | 10: 13 'b' | 10: 25 'c'", marked},
        {"808,0,1\n909,10,2\nsnare,20,3\n", "0: 1 '808' | 10: 2 '909' | 20: 3 'snare'", marked},
        {"0,1\n10,n/a\n20,3\n", "0: 1 - | 10: nan - | 20: 3 -", marked},
        {"0;12,5 %;998,5\n10;13 %;1.234,5\ntotal;25,5 %;\n", "0: 12.5 998.5 | 10: 13 1234.5 | 10: 25.5 nan",
         "@timetagged 1"},
        {"Name;H\xf6he\nGl\xf6"
         "ckchen;880\nFl\xc3\xb6te;440\n",
         "880 'Glöckchen' | 440 'Flöte'", "@extradata label"},
        {"0,5,440\n10,7,880", "0: 5 440 | 10: 7 880", "@timetagged 1", {1.0, 2}},
        // Commas and tabs that stand between tokens like blanks.
        {"0, 1 2;\n1, 3 4;\n", "0 1 2 0 0 | 1 3 4 0 0"},
        {"1\t\t2\n100000000\t3\n", "1 2 | 1e+08 3"},
        {"0 1 \"a;b\"\n5 2 \"c;d\"\n", "0: 1 'a;b' | 5: 2 'c;d'", marked},
    };
    for (const Table& table : tables) EXPECT_EQ(expectFrames(table), TavoFileDone) << table.text;
}

TEST(TextFile, aQuoteThatIsNeverClosedIsTold)
{
    const std::pair<const char*, int> cases[] = {{"0 1 7\"\n5 2 don't\n", TavoFileDone},
                                                 {"0 1 \"a\n5 2 b\n", TavoFilePartly},
                                                 {"0 1 \"a\n5 2 \"b\n6 3 c\n", TavoFilePartly},
                                                 {"0,1,\"a\n5,2,\"b\n6,3,c\n", TavoFilePartly}};
    for (const auto& [text, status] : cases)
        EXPECT_EQ(read(makeUsedContainer().get(), text, marked), status) << text;
}

TEST(TextFile, aTableThatWordsEndEarlyIsNotTakenForTheWhole)
{
    EXPECT_EQ(read(makeUsedContainer().get(), "1 2\nsecond half\n3 4"), TavoFilePartly);
    EXPECT_EQ(read(makeUsedContainer().get(), "1 2\nend"), TavoFileDone);
    EXPECT_EQ(read(makeUsedContainer().get(), "time value name\n1 2 a", marked), TavoFileTitles);
}

TEST(TextFile, timesThatGoBackAreTold)
{
    const char* timed = "@timetagged 1";
    EXPECT_EQ(read(makeUsedContainer().get(), "name,s,Hz\nbell,5,1\ndrum,2,2\n", timed),
              TavoFileEarlierTimes);
    EXPECT_EQ(read(makeUsedContainer().get(), "s,Hz\n2,1\n2,2\n,3\n5,4\n", timed), TavoFileDone);
}

TEST(TextFile, titlesNameTheColumns)
{
    const ContainerPtr container = makeContainer();
    tavoContainer_setNumBuffers(container.get(), 2);
    const auto textOfAll = [](TavoColumnNameSpan names) {
        std::string all;
        for (const t_symbol* name : names) all += textOf(name) + " ";
        return all;
    };
    const struct
    {
        const char *titles, *names;
        const char* leftOut = "";
        int buffer = 0;
        const char* attributes = "";
    } steps[] = {
        {"pitch,level", "'pitch' 'level' "},
        {"pitch,length,level", "'pitch' 'length' 'level' "}, // a new column
        {"level,pitch,length", "'level' 'pitch' 'length' "}, // another order
        {"level,length", "'level' 'length' "},               // a column less
        // Names of the user's own stay.
        {"level,length", "'level' 'size' ", "", 0, "@matrixcolnames level size"},
        {"level,length", "'level' 'size' ", "'length' "},
        // Names also stay when frames in other buffers go by them, even if the table has no such column.
        {"size,level,pitch", "'level' 'size' ", "'size' 'level' 'pitch' ", 1},
        {"level,size,pitch", "'level' 'size' 'pitch' ", "", 1},
        {"level,size", "'level' 'size' 'pitch' ", "", 1},
    };
    for (const auto& step : steps) {
        const TemporaryFile file(std::string(step.titles) + "\n1,2,3\n", "a.csv");
        MessageAttrs set(step.attributes);
        TavoFileTarget target{container.get(), step.buffer, container->numTracks > 0 ? 0 : -1};
        EXPECT_EQ(tavoText_read(target, file.path.c_str(), {}, &set), TavoFileDone) << step.titles;
        EXPECT_EQ(textOfAll(tavoContainer_getColumnNames(container.get(), 0)), step.names) << step.titles;
        EXPECT_EQ(textOfAll(target.leftOut), step.leftOut) << step.titles;
    }
}

TEST(TextFile, aRefusedFileChangesNothing)
{
    const std::pair<std::string, int> cases[] = {{"time value\n1 2", TavoFileNoContent},
                                                 {" \n", TavoFileNoContent},
                                                 {std::string("1\0 2", 4), TavoFileInvalidFormat}};
    for (const auto& [text, status] : cases) {
        const ContainerPtr container = makeUsedContainer();
        EXPECT_EQ(read(container.get(), text), status) << text;
        EXPECT_EQ(textOf(container.get()), textOf(makeUsedContainer().get()));
    }
}

TEST(TextFile, whatIsWrittenComesBack)
{
    const std::pair<float, const char*> frames[] = {{3.f, "plain"},  {NAN, "a1"},     {-INFINITY, "a,b"},
                                                    {1e20f, "it's"}, {0.5f, "$;"},    {-0.f, "nan"},
                                                    {2.f, "()"},     {1.f, "\"\\ \n"}};
    const ContainerPtr container = makeContainer(), back = makeContainer();
    TavoTrack* track =
        addTrack(container.get(), nullptr, {.extraType = 1, .timeTags = true, .ringTail = 1, .capacity = 8});
    appendNumbers(track, 11);
    for (int i = 0; i < 8; ++i) {
        tavoTrack_frameValues(track, i)[0] = frames[i].first;
        tavoTrack_setLabel(track, i, gensym(frames[i].second));
    }
    const std::string text = write(container.get());
    EXPECT_TRUE(text.starts_with("7.5 3.0 plain\n10.0 nan \"a1\"\n12.5 -inf \"a,b\"\n")) << text;
    ASSERT_EQ(read(back.get(), text, marked), 0);
    EXPECT_EQ(framesOf(tavoContainer_getTrack(back.get(), 0, 0)), framesOf(track));
    EXPECT_EQ(tavoText_write(container.get(), 0, 0, "/dev/full", {}, {}), TavoFileReadWrite);
}

TEST(TextFile, noTokenIsLostBetweenBuffers)
{
    const ContainerPtr container = makeContainer(), back = makeContainer();
    TavoTrack* track =
        addTrack(container.get(), nullptr, {.cols = 2, .extraType = 1, .timeTags = true, .capacity = 9000});
    appendNumbers(track, 9000);
    for (int i = 0; i < 9000; ++i) {
        tavoTrack_frameValues(track, i)[1] = std::sin(float(i)) * 1e-4f;
        // Every hundredth label is a long note, now and then without anything that needs quotes.
        tavoTrack_setLabel(track, i,
                           gensym(std::string(i % 100 ? 1 : 1023 + i, i % 500 ? '\\' : 'a').c_str()));
    }
    ASSERT_EQ(read(back.get(), write(container.get()), marked), 0);
    EXPECT_TRUE(write(back.get()) == write(container.get()));
}
