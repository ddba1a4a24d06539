// Merging, with containers written as a line of text before and after.

#include "core/container/merge.h"

#include "core/container/buffers.h"
#include "core/container/info.h"
#include "core/container/paste.h"
#include "core/container/tracks.h"
#include "tests/core/containerFixture.h"

#include <sstream>
#include <string>

namespace {

/** Makes a container from a text: "x: a=1 b=2 / : a=3" are two buffers, the first one named x, with two
    tracks. A name that ends with ' is that of a time-tagged track. */
ContainerPtr make(const std::string& text)
{
    ContainerPtr container = makeContainer();
    std::istringstream words(text);
    int buffer = 0;
    for (std::string word; words >> word;) {
        if (word == "/") {
            // The answer is the index of the new buffer, which the words that follow then fill.
            buffer = tavoContainer_addBuffer(container.get(), nullptr);
        } else if (word.back() == ':') {
            // Without its colon the word is the name, and a lone colon leaves the buffer unnamed.
            // Either way the buffer gets its place plus one as info n, so the second buffer of a
            // text has n = 2.
            word.pop_back();
            if (!word.empty()) tavoContainer_setBufferName(container.get(), buffer, gensym(word.c_str()));
            const t_atom info = tavoAtom_fromLong(buffer + 1);
            tavoContainer_setBufferInfo(container.get(), buffer, gensym("n"), &info);
        } else {
            // In "a'=2" the equals sign is at 2 and the character before it is the mark, so the
            // name is the first 2 - 1 = 1 characters, a. There must be a name before the sign, as
            // word[equals - 1] is read.
            const size_t equals = word.find('=');
            const bool tagged = word[equals - 1] == '\'';
            // One frame, which stands at 5 ms if the track is tagged.
            TavoTrack* track = makeTrack({std::stof(word.substr(equals + 1))}, tagged ? Times{5} : Times{});
            // A name that an earlier buffer used leads to the same track, so the tracks are in the
            // order in which their names first appear.
            tavoContainer_addTrack(container.get(), buffer, track,
                                   gensym(word.substr(0, equals - tagged).c_str()));
        }
    }
    return container;
}

/** The way back. Empty tracks have no value. */
std::string textOf(const TavoContainer* container)
{
    std::ostringstream text;
    for (int b = 0; b < container->numBuffers; b++) {
        t_symbol* name = tavoContainer_getBufferName(container, b);
        text << (b ? " / " : "") << (name ? name->s_name : "") << ':';
        for (int t = 0; t < container->numTracks; t++) {
            t_symbol* trackName = tavoContainer_getTrackName(container, t);
            const TavoTrack* track = tavoContainer_getTrack(container, b, t);
            text << ' ' << (trackName ? trackName->s_name : "") << (track->timeTags ? "'=" : "=");
            // Values are written without a space: "b=23" means two frames, 2 and 3. That is only
            // clear as long as the cases use single digits.
            for (const float value : valuesOf(track)) text << value;
        }
    }
    return text.str();
}

}

TEST(ContainerMerge, everyWay)
{
    struct Case
    {
        const char* before;
        const char* read;
        // The first two choose the target in the container, the next two the source in what was
        // read, and -1 leaves the choice open. append keeps what is there; perTrack then pairs
        // tracks by position, so c, d and e read into a and b extend these two and e is dropped.
        int buffer, track, readBuffer, readTrack, append, perTrack;
        // 0 for success, negative if something could not be done. A negative result doesn't mean
        // that nothing changed: there are cases with -2 whose container is replaced and one whose
        // container stays as it was.
        int result;
        const char* after;
    };
    // Tracks are matched by name first. Reading "y: b=2 a=3" into buffer 1 puts 3 into a and adds
    // b, which is empty in buffer 0. A buffer whose name is taken may be appended without one, and
    // a tagged track that meets an untagged namesake goes into a new track such as a_compat,
    // unless a target buffer was given, which is refused with -4.
    const Case cases[] = {
        // replacing
        {"x: a=1", "y: b=2 / : b=3", -1, -1, -1, -1, 0, 0, 0, "y: b=2 / : b=3"},
        {"x: a=1", "y: b=2 / : b=3", -1, -1, 1, -1, 0, 0, 0, ": b=3"},
        {"x: a=1", "y: b=2 c=4 / : b=3", -1, -1, 1, 0, 0, 0, -2, ": b=3"},
        {"x: a=1", "y: b=2 c=4 / : b=3 c=5", -1, -1, -1, 1, 0, 0, -2, "y: c=4 / : c=5"},
        {"x: a=1", "y: a=2", -1, 0, -1, -1, 0, 0, -2, "x: a=1"},
        {"x: a=1 / z: a=7", "y: b=2 a=3", 1, -1, -1, -1, 0, 0, 0, "x: a=1 b= / y: a=3 b=2"},
        {"x: a=1 / z: a=7", "y: a'=2", 1, -1, -1, -1, 0, 0, 0, "x: a'=1 / y: a'=2"},
        {"x: a=1 b=7", "y: a=2 b=3", 0, -1, -1, 1, 0, 0, 0, "x: a=1 b=3"},
        {"x: a=1 b=2", "y: c=3", 0, 1, -1, -1, 0, 0, 0, "x: a=1 b=3"},
        {"x: a=1", "y: a=2 / z: a=3", 0, -1, 1, -1, 0, 0, 0, "z: a=3"},
        // appending
        {"x: a=1 b=2", "y: c=3", 0, 1, -1, -1, 1, 0, 0, "x: a=1 b=23"},
        {"x: a=1 b=2", "y: c=3 d=4 e=5", 0, -1, -1, -1, 1, 1, 0, "x: a=13 b=24"},
        {"x: a=1", "y: a=2 / z: a=3", 0, -1, 1, -1, 1, 1, 0, "x: a=13"},
        {"x: a=1", "y: a=2 / z: a=3", 0, -1, -1, -1, 1, 0, 0, "x: a=1 / y: a=2 / z: a=3"},
        {"x: a=1", "y: a=2 / z: a=3", -1, -1, -1, -1, 1, 0, 0, "x: a=1 / y: a=2 / z: a=3"},
        {"x: a=1", "y: a'=2", 0, -1, -1, -1, 1, 0, -4, "x: a=1"},
        {"x: a=1", "x: a'=2", -1, -1, -1, -1, 1, 0, 0, "x: a=1 a_compat'=2"},
        {": a=1", ": a'=2", -1, -1, -1, -1, 1, 0, 0, ": a=1 a_compat'=2"},
        {"x: a=1 b=2", "x: b=3 c=4 / y: b=5 c=6", -1, -1, -1, -1, 1, 0, -0,
         "x: a=1 b=2 / : a=4 b=3 / y: a=6 b=5"},
        {"x: a=1", "x: a=3 c=4 / y: a=5 c=6", -1, -1, -1, -1, 1, 0, 0, "x: a=3 c=4 / y: a=5 c=6"},
        {"x: a=1 / y: a=2", "y: a=3 c=4", -1, -1, -1, -1, 1, 0, 0, "x: a=1 c= / y: a=3 c=4"},
        {"x: a=1", "y: a=3 c=4", -1, -1, -1, -1, 1, 0, 0, "x: a=1 c= / y: a=3 c=4"},
        {"x: a=1 / y: a=2", "y: a=3 c=4 / : a=5 c=6", -1, -1, -1, -1, 1, 0, 0,
         "x: a=1 c= / y: a=3 c=4 / : a=5 c=6"},
        {": a=1", ": a=2 c=3", -1, -1, -1, -1, 1, 0, 0, ": a=1 c= / : a=2 c=3"},
        {"x: a=1 / y: a=2", "z: c=4 a=5", -1, 0, -1, -1, 1, 0, 0, "x: a=1 c= = / y: a=2 c= = / z: a= c=4 =5"},
        {"x: a=1", "y: c=4 / z: c=5", -1, 0, -1, -1, 1, 0, 0, "x: a=1 c= / y: a= c=4 / z: a= c=5"},
        {"x:", "y: c=4 / z: c=5", -1, 0, -1, -1, 1, 0, 0, "x: c= / y: c=4 / z: c=5"},
    };
    for (const Case& test : cases) {
        // All cases share the expectations below, so the trace tells which one failed.
        SCOPED_TRACE(std::string(test.before) + " + " + test.read + " -> " + test.after);
        ContainerPtr container = make(test.before);
        ContainerPtr read = make(test.read);
        EXPECT_EQ(tavoContainer_merge(container.get(), read.get(), test.buffer, test.track, test.readBuffer,
                                      test.readTrack, test.append, test.perTrack),
                  test.result);
        // Freed before the result is read, so tracks that were merged must belong to the container
        // by now.
        read.reset();
        EXPECT_EQ(textOf(container.get()), test.after);
        expectWhole(container.get());
    }
}

// The container has one buffer, so y and z become buffers 1 and 2. z was the second buffer in its
// own text and brings n = 2; info made up from its new place would be 3.
TEST(ContainerMerge, infoGoesWithItsBuffer)
{
    ContainerPtr container = make("x: a=1");
    ContainerPtr read = make("y: a=2 / z: a=3");
    tavoContainer_merge(container.get(), read.get(), -1, -1, -1, -1, 1, 0);
    read.reset();
    t_atom number;
    ASSERT_EQ(tavoContainer_getBufferInfo(container.get(), gensym("n"), &number, 2), 1);
    EXPECT_EQ(atom_getlong(&number), 2);
}

TEST(ContainerMerge, appendedFramesFollowInTime)
{
    ContainerPtr container = makeContainer();
    // Room for two frames only, so both appends have to make the track grow, up to six frames in
    // the end.
    tavoContainer_addTrack(container.get(), 0, makeTrack({1, 2}, {0, 500}, -1, 2), nullptr);
    // The first round appends tagged frames and the second untagged ones, to the same tagged
    // track.
    for (const Times& tags : {Times{0, 10}, Times{}}) {
        ContainerPtr read = makeContainer();
        tavoContainer_addTrack(read.get(), 0, makeTrack({3, 4}, tags), nullptr);
        EXPECT_EQ(tavoContainer_mergeTrack(container.get(), 0, 0, read.get(), 0, 0, 1), 0);
    }
    const TavoTrack* track = tavoContainer_getTrack(container.get(), 0, 0);
    // What is appended starts at the time of the last frame: 0 and 10 become 500 and 510. The
    // untagged frames have no times and get one each millisecond from there, 510 and 511.
    EXPECT_EQ(timesOf(track), (Times{0, 500, 500, 510, 510, 511}));
    EXPECT_EQ(valuesOf(track), (Values{1, 2, 3, 4, 3, 4}));
}

TEST(ContainerMerge, columnNamesComeWithATrackWhereThereAreNone)
{
    for (const int append : {0, 1}) {
        ContainerPtr container = make("x: a=1 b=2");
        // The number of names has to be set first, since tavoContainer_setTrackMxColName() refuses
        // a column beyond it.
        tavoContainer_setTrackNumMxColNames(container.get(), 1, 1);
        tavoContainer_setTrackMxColName(container.get(), 1, 0, gensym("kept"));
        // Merges into both tracks in turn. Track 0 has no column names and takes those that come
        // along, while track 1 keeps its own.
        for (int t = 0; t < 2; t++) {
            ContainerPtr read = make("y: c=3");
            tavoContainer_setTrackNumMxColNames(read.get(), 0, 1);
            tavoContainer_setTrackMxColName(read.get(), 0, 0, gensym("loudness"));
            tavoContainer_merge(container.get(), read.get(), 0, t, -1, -1, append, 0);
        }
        EXPECT_EQ(tavoContainer_getTrackMxColName(container.get(), 0, 0), gensym("loudness"));
        EXPECT_EQ(tavoContainer_getTrackMxColName(container.get(), 1, 0), gensym("kept"));
    }
}
