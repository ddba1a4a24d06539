// MIDI files, put together byte by byte.

#include "formats/midi/file.h"
#include "formats/midi/callbacks.h"
#include "tests/formats/messageAttrs.h"
#include "tests/memoryFile.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

std::string bytes(std::initializer_list<int> values)
{
    return {values.begin(), values.end()};
}

std::string header(int format, int numTracks, int division = 96)
{
    return "MThd" + bytes({0, 0, 0, 6, 0, format, 0, numTracks, division >> 8, division});
}

std::string track(const std::string& events)
{
    return "MTrk" + bytes({0, 0, 0, int(events.size())}) + events;
}

std::string meta(int delta, int type, const std::string& content = "")
{
    return bytes({delta, 0xFF, type, int(content.size())}) + content;
}

std::string slowTempo(int delta)
{
    return meta(delta, 0x51, bytes({0x0F, 0x42, 0x40})); // a second a quarter note
}

const std::string note = bytes({0, 0x90, 60, 100, 96, 0x80, 60, 64});

int read(TavoContainer* container, const std::string& content, const char* attributes = "")
{
    const MemoryFile file(content);
    MessageAttrs set(attributes);
    TavoFileTarget target{container};
    return tavoMidi_read(target, file.path.c_str(), &set);
}

/** A line for each track: its name and its frames. */
std::string tracksOf(const TavoContainer* container, bool withFrames = true)
{
    std::string text;
    for (int t = 0; t < container->numTracks; ++t) {
        text += (t > 0 ? withFrames ? "\n" : " " : "") + textOf(tavoContainer_getTrackName(container, t));
        if (withFrames) text += " " + framesOf(tavoContainer_getTrack(container, 0, t));
    }
    return text;
}

}

TEST(MidiFile, eventsBecomeFrames)
{
    const std::pair<std::string, const char*> cases[] = {
        // Running status, a note that ends by velocity 0, and two channels
        {header(0, 1) + track(bytes({0,    0x90, 60, 100, 0,    64, 90, 48, 60,   0,  0,
                                     0x99, 36,   80, 48,  0x80, 64, 9,  0,  0x89, 36, 0})),
         "- 0: 60 250 100 1 | 0: 64 500 90 1 | 250: 36 250 80 10"},
        // A key struck twice, and one that is never let go
        {header(0, 1) +
             track(bytes({0, 0x90, 60, 1, 96, 60, 2, 96, 60, 0, 0, 61, 3, 96, 60, 0}) + meta(96, 0x2F)),
         "- 0: 60 500 1 1 | 500: 60 1000 2 1 | 1000: 61 1000 3 1"},
        // Tempo: in the track, in the conductor's, and in a later one
        {header(0, 1) + track(note + slowTempo(0) + note), "- 0: 60 500 100 1 | 500: 60 1000 100 1"},
        {header(1, 2) + track(slowTempo(48)) + track(note + note), "- 0: 60 750 100 1 | 750: 60 1000 100 1"},
        {header(1, 3) + track("") + track(note) + track(slowTempo(0)), "- 0: 60 1000 100 1"},
        {header(0, 1, 0xE728) + track(slowTempo(0) + note), "- 0: 60 96 100 1"},
        {header(0, 1, 0xE328) + track(note), "- 0: 60 80.08 100 1"}, // 29.97 frames a second
        {header(0, 1) + track(bytes({0x87, 0x40, 0xC0, 5})), "- 5000: 5"},
        // What is passed over: a system-exclusive message in two parts, an empty sequence number, a key
        // beyond 127
        {header(0, 1) +
             track(bytes({0, 0xF0, 2, 1, 2, 0, 0xF7, 1, 0xF7, 0, 0x90, 200, 1}) + meta(0, 0) + note),
         "- 0: 60 500 100 1"},
        {header(0, 1) +
             track(meta(0, 3, "Lead Synth") + bytes({0, 0xBF, 7, 99, 0,    0xE0, 1, 64, 0,    0xD0, 4,
                                                     0, 0xC0, 5, 0,  0xA0, 60,   6, 96, 0xB0, 64,   127}) +
                   meta(0, 6, "caf\xe9") + meta(0, 1)),
         "'LeadSynth-text' 500: 'café' | 500: ''\n'LeadSynth-ch1-pp60' 0: 6\n'LeadSynth-ch1-cc64' 500: 127\n"
         "'LeadSynth-ch1-pc' 0: 5\n'LeadSynth-ch1-cp' 0: 4\n'LeadSynth-ch1-pb' 0: 8193\n'LeadSynth-ch16-cc7' "
         "0: 99"},
        // The first track may be a voice instead of the conductor.
        {header(1, 1) + track(note), "- 0: 60 500 100 1"},
        {header(1, 2) + track(meta(0, 3, "Right") + note) + track(meta(0, 3, "Left") + note + note),
         "'Right' 0: 60 500 100 1\n'Left' 0: 60 500 100 1 | 500: 60 500 100 1"},
        {header(1, 2) + track(meta(0, 3, "Melody") + note) + track(meta(0, 3, "Words") + meta(0, 5, "la")),
         "'Melody' 0: 60 500 100 1\n'Melody-text' 0: 'la'"},
        {header(2, 2) + track(note) + track(note), "- 0: 60 500 100 1\n- 0: 60 500 100 1"},
    };
    for (const auto& [content, tracks] : cases) {
        const ContainerPtr container = makeUsedContainer();
        ASSERT_EQ(read(container.get(), content), 0) << tracks;
        EXPECT_EQ(tracksOf(container.get()), tracks);
    }
}

TEST(MidiFile, namesAreMadeOfThePrefixAndTheTrack)
{
    const std::string events = note + meta(0, 5, "la") + bytes({0, 0xB0, 7, 1});
    const std::string named = track(meta(0, 4, "Bass") + meta(0, 3, "later") + events);
    const std::pair<std::string, const char*> cases[] = {
        {header(0, 1) + track(events), "'p' 'p-text' 'p-ch1-cc7'"},
        {header(1, 3) + track(meta(0, 3, "Song")) + named + track(events),
         "'p-Bass' 'p-Bass-text' 'p-Bass-ch1-cc7' 'p-2' 'p-2-text' 'p-2-2-ch1-cc7'"},
        {header(1, 3) + track("") + named + named, "'p-Bass' 'p-Bass-text' 'p-Bass-ch1-cc7' - - -"},
    };
    for (const auto& [content, names] : cases) {
        const ContainerPtr container = makeContainer();
        ASSERT_EQ(read(container.get(), content, "@name p"), 0);
        EXPECT_EQ(tracksOf(container.get(), false), names);
    }
}

TEST(MidiFile, beatsStandAtTheirExactTimes)
{
    const std::string program = bytes({0xC0, 5});
    const std::pair<std::string, double> cases[] = {
        // Thirteen beats of 625 ms
        {meta(0, 0x51, bytes({0x09, 0x89, 0x68})) + bytes({0x8C, 0x18}) + program, 8125.0},
        // One beat of 500.006 ms, and one of a second
        {meta(0, 0x51, bytes({0x07, 0xA1, 0x26})) + slowTempo(120) + bytes({120}) + program, 1500.006},
    };
    for (const auto& [events, time] : cases) {
        const ContainerPtr container = makeContainer();
        ASSERT_EQ(read(container.get(), header(0, 1, 120) + track(events)), 0);
        EXPECT_EQ(tavoContainer_getTrack(container.get(), 0, 0)->timeTags[0], time);
    }
}

TEST(MidiFile, lengthsEndWithTheFile)
{
    for (const std::string& end : {bytes({0, 0xF0, 0xFF, 0xFF, 0xFF, 0x7F, 1}),
                                   bytes({0, 0xFF, 0x7F, 0xFF, 0xFF, 0xFF, 0x7F}), bytes({0, 0x90, 61})}) {
        const ContainerPtr container = makeContainer();
        EXPECT_EQ(read(container.get(), header(0, 1) + track(note + end)), TavoFilePartly);
        EXPECT_EQ(tracksOf(container.get()), "- 0: 60 500 100 1");
    }
}

TEST(MidiFile, tracksBehindTheEndAreMissing)
{
    for (const char* end : {"", "MT"}) {
        const ContainerPtr container = makeContainer();
        EXPECT_EQ(read(container.get(), header(1, 3) + track("") + track(note) + end), TavoFilePartly);
        EXPECT_EQ(tracksOf(container.get()), "- 0: 60 500 100 1");
    }
}

TEST(MidiFile, aRefusedFileChangesNothing)
{
    const std::pair<std::string, int> cases[] = {
        {"1 2 3", TavoFileInvalidFormat},
        {header(0, 1, 0) + track(note), TavoFileReadWrite},
        {header(1, 2) + track(note) + "XFIH", TavoFileReadWrite},
        {header(0, 1) + track(bytes({0, 60, 100})), TavoFileReadWrite},
        {header(0, 1) + track(note + bytes({0, 0xF0, 1, 1}) + note), TavoFileReadWrite},
        {header(0, 1) + track(note + bytes({0, 0xF3, 1})), TavoFileReadWrite},
        {header(1, 1) + track(slowTempo(0)), TavoFileNoContent},
        {header(1, 2) + track(slowTempo(0)) + track(""), TavoFileEmpty},
    };
    const ContainerPtr container = makeUsedContainer();
    for (const auto& [content, status] : cases) EXPECT_EQ(read(container.get(), content), status);
    TavoFileTarget target{container.get()};
    EXPECT_EQ(tavoMidi_read(target, "/no/such.mid", nullptr), TavoFileCannotOpen);
    EXPECT_EQ(textOf(container.get()), textOf(makeUsedContainer().get()));
}

TEST(MidiFile, eventsGoToCallbacks)
{
    // The later track's tempo counts for the first one, an event that is too short is passed over, one that is too long
    // shifts nothing, and the parts of a message are joined.
    const std::string all = header(1, 3) +
                            track(meta(0, 0x58, bytes({6, 3, 24, 8, 9})) + meta(0, 0x59, "\xFF")) +
                            track(bytes({96, 0xF0, 2, 1, 2, 0, 0xF7, 2, 3, 0xF7}) + meta(0, 1, "hi") + note) +
                            track(slowTempo(0) + meta(0, 0x59, bytes({255, 1})));
    std::ostringstream said;
    using Event = TavoMidiCallbacks::Event;
    TavoMidiCallbacks callbacks;
    callbacks.header = [&](int format, int tracks) { said << "format " << format << " tracks " << tracks; };
    callbacks.trackStart = [&](int track) { said << " | " << track; };
    callbacks.timeSignature = [&](Event, int n, int d, int, int) { said << ' ' << n << '/' << d; };
    callbacks.keySignature = [&](Event, int sharps, bool minor) {
        said << " key " << sharps << ' ' << minor;
    };
    callbacks.data = [&](Event event, int type, std::string_view data) {
        said << ' ' << event.time << ": " << type << " of " << data.size();
    };
    callbacks.channelEvent = [&](Event event) { said << ' ' << event.time << ": " << int(event.data1); };
    const auto eventsOf = [&](const std::string& content) {
        TavoMidiFile file;
        EXPECT_EQ(tavoMidiFile_readAll(content, &file), TavoFileDone);
        said.str("");
        tavoMidiFile_callBack(file, callbacks);
        return said.str();
    };
    EXPECT_EQ(eventsOf(all),
              "format 1 tracks 2 | 0 6/8 | 0 1000: 0 of 4 1000: 1 of 2 1000: 60 2000: 60 | 1 key 255 1");
    // The tracks of format 2 are pieces of their own, which follow each other.
    EXPECT_EQ(eventsOf(header(2, 2) + track(note) + track(slowTempo(0) + note)),
              "format 2 tracks 2 | 0 0: 60 500: 60 | 1 0: 60 1000: 60");
}
