// Track attributes written as in messages, for sets and for a track that stands in a container.

#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/track/info.h"
#include "tests/core/containerFixture.h"
#include "tests/core/messageFixture.h"

#include <max/audio.h>

#include <climits>

namespace {

/** A set filled as by a message, whose warnings come out of the console. */
class ParsedSet
{
public:
    // The set must be initialised before anything is parsed into it.
    explicit ParsedSet(const std::string& text, t_object* owner = nullptr)
    {
        tavoTrackAttrs_initWithOwner(&set, owner);
        add(text);
    }
    ~ParsedSet() { tavoTrackAttrs_deinitWithOwner(&set); }

    // May be called again: a further message adds to the same set, while taken holds the answer to
    // the latest call only.
    void add(const std::string& text)
    {
        const std::vector<t_atom> atoms = atomsOf(text);
        taken = tavoTrackAttrs_parseArgs(&set, gensym("test"), int(atoms.size()), atoms.data());
    }

    // Asks for the number of atoms first, to make room for them. An attribute that was not given,
    // or was refused, reads as empty text.
    std::string get(const char* name)
    {
        const int id = tavoTrackAttrs_lookupId(gensym(name));
        std::vector<t_atom> atoms(size_t(tavoTrackAttrs_getNumAtoms(&set, id)));
        return host::textOf(tavoTrackAttrs_getAtoms(&set, atoms.data(), id), atoms.data());
    }

    TavoTrackAttrs set;
    int taken = 0;
};

// The query begins with the get form of a keyword, whose id is negative, so the sign is turned to
// reach the attribute itself. Further atoms are arguments, as the frame number in "getmatrixrows
// -1".
std::string get(const TavoTrack* track, const std::string& query)
{
    const std::vector<t_atom> atoms = atomsOf(query);
    const int id = -tavoTrackAttrs_lookupId(atom_getsym(&atoms[0]));
    const auto values = tavoTrack_getAttr(track, id, int(atoms.size()) - 1, atoms.data() + 1);
    return host::textOf(long(values.size()), values.data());
}

// The first atom is the keyword and the rest are its values. Returns 1 if the attribute was taken
// and 0 if it was refused.
int set(TavoTrack* track, const std::string& text)
{
    const std::vector<t_atom> atoms = atomsOf(text);
    const int id = tavoTrackAttrs_lookupId(atom_getsym(&atoms[0]));
    return tavoTrackAttrs_setFromAtoms(track, nullptr, id, int(atoms.size()) - 1, atoms.data() + 1);
}

}

TEST(TrackAttrs, haveThreeKeywords)
{
    // Ids begin at 1, since 0 is the answer for a keyword that is not known, and the negative ids
    // are used for queries.
    for (int id = 1; id < TavoNumTrackAttrs; ++id) {
        const std::string name = tavoTrackAttrs_getKeyword(id)->s_name;
        EXPECT_EQ(tavoTrackAttrs_lookupId(gensym(name.c_str())), id);
        EXPECT_EQ(tavoTrackAttrs_lookupId(gensym(("@" + name).c_str())), id);
        EXPECT_EQ(tavoTrackAttrs_lookupId(gensym(("get" + name).c_str())), -id);
    }
    EXPECT_EQ(tavoTrackAttrs_lookupId(gensym("@matrixrowsvar")), TavoAttrMatrixVarRows);
    EXPECT_EQ(tavoTrackAttrs_lookupId(gensym("colour")), 0);
    EXPECT_EQ(tavoTrackAttrs_lookupId(gensym("<unknown>")), 0);
}

// Durations become frames only when the value is asked for, so the order of @maxsize and
// @samplerate doesn't matter: 2s at 44100 Hz is 88200 either way, and 2000 without a rate. 100h
// would be 15876000000 frames and is limited to the largest int32.
TEST(TrackAttrs, areReadFromMessages)
{
    // Where two attributes say the same, @samplerate wins over @sampleperiod in either order, but
    // a repeated attribute takes its last value. @matrixdims names columns before rows. In @info a
    // name without a value is dropped, and a column name that is no symbol reads as the number of
    // its column. An unknown keyword ends the reading, so the @ring behind @colour is not seen.
    struct
    {
        const char* text;
        const char* name;
        // Empty where the attribute must count as not given, as for a size of 0 or a word that is
        // no number.
        const char* value;
    } cases[] = {
        {"100 3 @size 10", "size", "10"},
        {"@maxsize 2s", "maxsize", "2000"},
        {"@maxsize 2s @samplerate 44100", "maxsize", "88200"},
        {"@samplerate 44100 @maxsize 2s", "maxsize", "88200"},
        {"@samplerate 44100 @maxsize 10ms", "maxsize", "441"},
        {"@samplerate 44100 @maxsize 100h", "maxsize", "2147483647"},
        {"@maxsize 0", "maxsize", ""},
        {"@maxsize long", "maxsize", ""},
        {"@samplerate -5", "samplerate", "0."},
        {"@sampleperiod 0", "sampleperiod", "1."},
        {"@sampleperiod 20ms @samplerate 100", "samplerate", "100."},
        {"@samplerate 100 @sampleperiod 20ms", "samplerate", "100."},
        {"@sampleperiod 20ms @sampleperiod 10ms", "samplerate", "100."},
        {"@sampleoffset -1.5s", "sampleoffset", "-1500."},
        {"@matrixdims 3 2", "matrixrows", "2"},
        {"@matrixdims 3 2", "matrixdims", "3 2"},
        {"@size 50 @samplerate 100", "duration", "500."},
        {"@ring yes", "ringtail", "1"},
        {"@ring 0", "ringtail", "0"},
        {"@ring perhaps", "ring", ""},
        {"@ringtail 5", "ring", "1"},
        {"@ringtail -2", "ringtail", ""},
        {"@extradata label", "extradata", "label"},
        {"@extradata colour", "extradata", ""},
        {"@info a 1 b", "info", "a 1"},
        {"@matrixcolnames x 5 y", "matrixcolnames", "x 1 y"},
        {"@size 10 @colour 5 @ring 1", "ring", ""},
    };
    // Each case gets a set of its own, so nothing carries over from the one before.
    for (const auto& test : cases) EXPECT_EQ(ParsedSet(test.text).get(test.name), test.value) << test.text;
}

TEST(TrackAttrs, convertAudioSamples)
{
    // The rate is asked from Max instead of being fixed, because audio samples are converted by
    // whatever rate it runs at.
    const double rate = sys_getsr();
    // With the track at the audio rate, a sample is a frame. The comparison is exact, as a
    // rounding error could lose a frame.
    EXPECT_EQ(tavoUnit_toFrames(1024, TavoUnitAsp, rate), 1024);
    EXPECT_NEAR(tavoUnit_toMs(rate, TavoUnitAsp), 1000.0, 1e-9);
}

TEST(TrackAttrs, warnOfWhatIsInvalidOrUnused)
{
    Outlets& outlets = Outlets::get();
    ParsedSet parsed("@size 10 @name @timescale 2. @endtime 5 @colour 1 @ring 1", outlets.box);
    // Size, timescale and endtime are counted. @name has no value, and @colour ends the reading
    // before @ring.
    EXPECT_EQ(parsed.taken, 3);
    int32_t size;
    EXPECT_EQ(tavoTrackAttrs_getMsgLong(&parsed.set, TavoAttrSize, &size), 1);
    // Goes into the same set, so the check for unused attributes covers both messages.
    parsed.add("@maxsize 5");
    tavoTrackAttrs_warnUnused(&parsed.set, gensym("test"));
    const std::vector<std::string> expected = {
        "invalid or missing arguments for track attribute @name in test message",
        "invalid track attribute '@colour' in test message",
        "invalid track attribute 'maxsize' or 'maxduration' in test message",
        "invalid track attribute 'timescale' in test message",
    };
    // Compares the whole list, so a warning too many fails as well as a missing one. maxsize
    // stands before timescale though it was added later: the order is not that of the messages.
    EXPECT_EQ(outlets.lines, expected);
}

// Without attributes a track gets 256 frames of one value. A row count of 0 takes the columns
// along to 0, whereas 0 rows in @matrixdims are raised to 1.
TEST(TrackAttrs, makeTracks)
{
    struct
    {
        const char* text;
        // A ringTail of -1 means that the track is no ring. This differs from the attribute, which
        // reads as 0 after "@ring 0".
        int capacity, rows, cols, ringTail;
    } cases[] = {
        {"", 256, 1, 1, -1},
        {"@matrixcols 3", 256, 1, 3, -1},
        {"@matrixrows 0", 256, 0, 0, -1},
        {"@matrixdims 3 0", 256, 1, 3, -1},
        {"@maxsize 10 @ringtail 4", 10, 1, 1, 4},
        {"@maxsize 10 @ring 0", 10, 1, 1, -1},
    };
    for (const auto& test : cases) {
        ParsedSet parsed(test.text);
        const TestTrack track(tavoTrack_newFromAttrs(&parsed.set));
        EXPECT_EQ(track->capacity, test.capacity) << test.text;
        EXPECT_EQ(track->rows, test.rows) << test.text;
        EXPECT_EQ(track->cols, test.cols) << test.text;
        EXPECT_EQ(track->ringTail, test.ringTail) << test.text;
    }
    // The size, limited to the largest int32, is still too much for a track: there is none, rather
    // than a smaller one.
    ParsedSet endless("@samplerate 44100 @maxsize 100h");
    EXPECT_EQ(tavoTrack_newFromAttrs(&endless.set), nullptr);
    const TestTrack byDefault(tavoTrack_newFromAttrs(nullptr));
    EXPECT_EQ(byDefault->capacity, 256);
}

TEST(TrackAttrs, copyAndReset)
{
    ParsedSet from("@size 5 @info a 1 @matrixcolnames x y @name n");
    ParsedSet to("@info b 2 @matrixcolnames z");
    // Copying replaces info and column names as a whole; neither "b 2" nor "z" survives beside the
    // new ones.
    tavoTrackAttrs_copy(&to.set, &from.set);
    EXPECT_EQ(to.get("info") + to.get("matrixcolnames") + to.get("name") + to.get("size"), "a 1x yn5");
    tavoTrackAttrs_reset(&to.set);
    EXPECT_EQ(to.get("info") + to.get("matrixcolnames") + to.get("name") + to.get("size"), "");
    // After a reset, ring reads as 0, not as empty text.
    EXPECT_EQ(to.get("ring"), "0");
}

namespace {

// A container with a track in each of two buffers, which records the events that changes to the
// first track cause.
class LiveTrack : public testing::Test
{
protected:
    // The tracks are added before the listener, so each test starts with an empty list of events.
    // The callback captures nothing and gets the fixture back through the pointer it was
    // registered with.
    void SetUp() override
    {
        container = makeContainer();
        tavoContainer_setNumBuffers(container.get(), 2);
        tavoContainer_addTrack(container.get(), 1, makeTrack({1, 2, 3}), gensym("first"));
        tavoContainer_addTrack(container.get(), 0, makeTrack({7}), gensym("second"));
        tavoContainer_addListener(container.get(), this,
                                  [](void* test, TavoContainer* changed, int32_t buffer, int32_t track,
                                     int32_t event, int32_t, void*) {
                                      // Whoever hears of a change may look at it: the container is not locked
                                      // any more.
                                      ASSERT_TRUE(changed->lock.tryLockWrite());
                                      // The trial took the lock, so it has to be given back, or
                                      // the next change would wait for it forever.
                                      changed->lock.unlock();
                                      static_cast<LiveTrack*>(test)->events.push_back({event, buffer, track});
                                  });
    }

    // Looks the track up anew at each call, because many attributes put another track in its place
    // and a pointer kept from before would still mean the old one.
    TavoTrack* track() { return tavoContainer_getTrack(container.get(), 1, 0); }

    using Event = std::vector<int>;
    ContainerPtr container;
    // Each entry is event, buffer, track. A change that is not tied to one buffer or track has -1
    // there.
    std::vector<Event> events;
};

}

// The cases build on each other. The second "maxsize 50" changes nothing and so tells nobody,
// "size 100h" stops at the 2000 frames made just before, and "matrixrows -1 1" needs the variable
// rows switched on in the line above it. "info a" without a value removes that entry.
TEST_F(LiveTrack, takesAttributes)
{
    struct
    {
        const char* message;
        const char* query;
        const char* value;
        std::vector<Event> events;
    } cases[] = {
        {"maxsize 50", "getmaxsize", "50", {{TavoTrackReplaced, 1, 0}}},
        {"maxsize 50", "getmaxsize", "50", {}},
        {"maxsize 2s", "getmaxsize", "2000", {{TavoTrackReplaced, 1, 0}}},
        {"size 2", "getsize", "2", {}},
        {"size 100h", "getsize", "2000", {}},
        {"matrixdims 3 2", "getmatrixdims", "3 2", {{TavoTrackReplaced, 1, 0}}},
        {"matrixcols 2", "getmatrixdims", "2 2", {{TavoTrackReplaced, 1, 0}}},
        {"matrixcolnames x", "getmatrixcolnames", "x 1", {{TavoTrackMxColNamesChanged, -1, 0}}},
        {"matrixvarrows yes", "getmatrixvarrows", "1", {{TavoTrackReplaced, 1, 0}}},
        {"matrixrows -1 1", "getmatrixrows -1", "1", {}},
        {"extradata label", "getextradata", "label", {{TavoTrackReplaced, 1, 0}}},
        {"samplerate 100", "getsampleperiod", "10.", {}},
        {"sampleperiod 20ms", "getsamplerate", "50.", {}},
        {"sampleoffset 1s", "getsampleoffset", "1000.", {}},
        {"ringtail 4", "getring", "1", {{TavoTrackReplaced, 1, 0}}},
        {"timetagged 1", "gettimetagged", "1", {{TavoTrackReplaced, 1, 0}}},
        {"endtime 1h", "getendtime", "3600000.", {}},
        {"info a 1 b 2", "getinfo", "a 1 b 2", {}},
        {"info a", "getinfo", "b 2", {}},
        {"name other", "getname", "other", {{TavoTrackNameChanged, -1, 0}}},
        {"index 1", "getname", "second", {{TavoContentChanged, -1, -1}}},
    };
    for (const auto& test : cases) {
        // Leaves only the events of this one message to compare.
        events.clear();
        TavoTrack* before = track();
        // The message may replace the track while set() still works with the old pointer, so the
        // hold has to last beyond that call.
        const TavoTrackHold hold(before);
        EXPECT_EQ(set(before, test.message), 1) << test.message;
        // Asks the track that is in the container now, which may not be the one that took the
        // message.
        EXPECT_EQ(get(track(), test.query), test.value) << test.message;
        EXPECT_EQ(events, test.events) << test.message;
    }
}

// The container lock must be taken before the info lock, so no thread may wait for it while holding the info
// lock.
TEST_F(LiveTrack, tellsItsNameWithoutLockingItsInfo)
{
    TavoRwLock& lock = track()->infoLock;
    // If the query waited for this lock, the test would hang here, as its own thread holds it.
    lock.lockWrite();
    EXPECT_EQ(get(track(), "getname"), "first");
    // Proves that the lock was held all the time and would have kept a reader out.
    EXPECT_FALSE(lock.tryLockRead());
    lock.unlock();
}

TEST_F(LiveTrack, refusesWhatCannotBe)
{
    // Each test has a fresh container, so these tracks have no variable rows and no ring. "name
    // second" is taken by the other track, and the last three lack their values.
    for (const char* message : {"maxsize 0", "maxsize 3000000h", "name second", "name 5", "extradata colour",
                                "matrixrows 0 1", "ringoffset 5", "timescale 2", "size", "info", "ring"}) {
        EXPECT_EQ(set(track(), message), 0) << message;
        EXPECT_TRUE(events.empty()) << message;
    }
    EXPECT_EQ(get(track(), "getname"), "first");
    // A refused message must leave the frames untouched, too.
    EXPECT_EQ(valuesOf(track()), (Values{1, 2, 3}));
}
