// Graphs of a few nodes, changed by messages and edits and read back as the texts of their frames.

#include "core/graph/nodes.h"

#include "core/container/tracks.h"
#include "core/graph/values.h"
#include "core/track/copies.h"
#include "core/track/extraTypes.h"
#include "core/track/storage.h"
#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <thread>

namespace {

/** A container with a node track of some nodes and a connection track, bound by message. */
struct Graph : testing::Test
{
    // The types come first, because tracks are made with their ids, and binding comes last,
    // because it looks for the connection track by name.
    Graph()
    {
        tavoGraph_registerTypes();
        add("node", "nodes");
        add("connection", "edges");
        tavoTrack_setSize(nodes(), 3);
        tavoTrack_changed(nodes());
        EXPECT_EQ(send("bind edges"), 0);
    }
    ~Graph() override { tavoContainer_free(container); }

    void add(const char* type, const char* name, int capacity = 1000)
    {
        const int id = tavoType_getId(gensym(type));
        tavoContainer_addTrack(container, 0, tavoTrack_new(capacity, 1, 2, id, false, false), gensym(name));
    }

    // The track is looked up on every call, because a new layout puts another track in its slot
    // and a kept pointer would go stale.
    TavoTrack* track(const char* name) { return tavoContainer_getTrackByName(container, 0, gensym(name)); }
    TavoTrack* nodes() { return track("nodes"); }
    TavoTrack* edges() { return track("edges"); }

    long send(const char* message) { return send(nodes(), message); }
    // The first atom is the name of the message and the others are its arguments: "connect 0 1 2"
    // sends connect with three.
    long send(TavoTrack* to, const char* message)
    {
        // With a count of 0 and a null pointer atom_setparse allocates the atoms itself, so they
        // are freed below.
        long count = 0;
        t_atom* atoms = nullptr;
        atom_setparse(&count, &atoms, message);
        const long result = tavoTrack_sendExtraMessage(to, -1, atom_getsym(atoms), int(count - 1),
                                                       count > 1 ? atoms + 1 : nullptr);
        sysmem_freeptr(atoms);
        return result;
    }

    /** The texts of all frames, each in brackets. */
    std::string texts(TavoTrack* of)
    {
        std::string all;
        for (int i = 0; i < of->size; ++i)
            all += std::string("[") + tavoTrack_getExtraSym(of, i)->s_name + "]";
        return all;
    }

    TavoContainer* container = tavoContainer_new();
};

TEST_F(Graph, ConnectsNodesByMessage)
{
    // Every step works on what the steps before it left, so their order matters. A node's text is
    // its label and then its targets, the newest first: "connect 0 1 2" adds the connections 0 1
    // and 0 2, and node 0 reads "2 1". Existing connections aren't doubled, and targets that are
    // no nodes are skipped, but a missing source gives -2. "disconnect 0" takes the connections to
    // node 0 as well as those from it, and without arguments all of them go, while labels stay.
    struct
    {
        const char* message;
        long result;
        const char *nodes, *edges;
    } steps[] = {
        {"label 0 start", 0, "[start ][][]", ""},
        {"label 9 far", -2, "[start ][][]", ""},
        {"connect 0 1 2", 0, "[start 2 1 ][][]", "[0 1][0 2]"},
        {"connect 0 1 2 7 x", 0, "[start 2 1 ][][]", "[0 1][0 2]"},
        {"connect 2 0 2", 0, "[start 2 1 ][][2 0 ]", "[0 1][0 2][2 0][2 2]"},
        {"connect 5 0", -2, "[start 2 1 ][][2 0 ]", "[0 1][0 2][2 0][2 2]"},
        {"disconnect 0 1", 0, "[start 2 ][][2 0 ]", "[0 2][2 0][2 2]"},
        {"disconnect 0", 0, "[start ][][2 ]", "[2 2]"},
        {"connect 1 0", 0, "[start ][0 ][2 ]", "[2 2][1 0]"},
        {"disconnect", 0, "[start ][][]", ""},
        {"bind nowhere", -2, "[start ][][]", ""},
        {"bind 99", 0, "[start ][][]", ""},
    };
    for (const auto& step : steps) {
        EXPECT_EQ(send(step.message), step.result) << step.message;
        EXPECT_EQ(texts(nodes()), step.nodes) << step.message;
        EXPECT_EQ(texts(edges()), step.edges) << step.message;
    }
}

TEST_F(Graph, FollowsEditsOfItsTracks)
{
    send("connect 0 1 2");
    send("connect 1 2");
    // Connection 2 is the one from 1 to 2. Its label shows below that it stays the same connection
    // while its numbers change.
    send(edges(), "label 2 last");
    // The new node 1 moves the old nodes 1 and 2 to 2 and 3, and the connections follow: 0 1
    // becomes 0 2, and 1 2 becomes 2 3.
    tavoTrack_insertFrames(nodes(), 1, 1, 0.);
    tavoTrack_changed(nodes());
    EXPECT_EQ(texts(nodes()), "[3 2 ][][3 ][]");
    EXPECT_EQ(texts(edges()), "[0 2][0 3][last 2 3]");
    // This removes the connection 0 2, so node 0 loses that target too.
    tavoTrack_removeFrames(edges(), 0, 1, 0.);
    EXPECT_EQ(texts(nodes()), "[3 ][][3 ][]");
    // Nodes 0 and 1 go, and with them the connection 0 3. The nodes 2 and 3 become 0 and 1, so the
    // last connection reads 0 1.
    tavoTrack_removeFrames(nodes(), 0, 2, 0.);
    tavoTrack_changed(nodes());
    EXPECT_EQ(texts(nodes()), "[1 ][]");
    EXPECT_EQ(texts(edges()), "[last 0 1]");
    tavoTrack_clear(nodes());
    EXPECT_EQ(edges()->size, 0);
}

TEST_F(Graph, ReadsTexts)
{
    // The first word is the label. The x is no number and is skipped, and the targets are written
    // back with the newest first.
    tavoTrack_setExtraFromAtom(nodes(), 0, gensym("hub 2 x 1"));
    EXPECT_EQ(texts(nodes()), "[hub 1 2 ][][]");
    // A text replaces the label and all targets. Here 0x1 is read as the number 1, so no label is
    // left, and there is no node 9.
    tavoTrack_setExtraFromAtom(nodes(), 0, gensym("0x1 9"));
    EXPECT_EQ(texts(nodes()), "[1 ][][]");
    // A connection's text also moves its ends: what led to node 1 now leads to node 2, and the
    // text of node 0 shows it.
    tavoTrack_setExtraFromAtom(edges(), 0, gensym("edge 0 2"));
    EXPECT_EQ(texts(nodes()), "[2 ][][]");
    EXPECT_EQ(texts(edges()), "[edge 0 2]");
}

TEST_F(Graph, HoldsNumbersBesideItsElements)
{
    send("connect 0 1");
    TavoGraph* graph = tavoGraph_lockWrite(nodes(), edges());
    ASSERT_TRUE(graph);
    // The frame in the connection track and the head of the node's list are one and the same
    // element.
    EXPECT_EQ(tavoGraph_getConnection(graph, 0), tavoGraph_getNode(graph, 0)->outgoing);
    // An index outside the values of a connection reads as 0.
    EXPECT_EQ(tavoGraph_getConnectionValue(graph, 0, 99), 0.f);
    tavoGraph_setMatrixValue(graph, 1, 0, 3.f);
    EXPECT_EQ(tavoGraph_getMatrixValue(graph, 1, 0), 3.f);
    tavoGraph_unlock(graph);
}

// Whatever a label looks like, what is written for a node or a connection is read as the same.
TEST_F(Graph, ReadsAnyLabelThatItWrites)
{
    for (const char* name : {"hub", "two words", "take 2", "2nd", "42", "0x1", "-", "\"so called\"", "\"42\"",
                             "\"", "an \"inner\" part", " "}) {
        // The label is passed as an atom, because parsing a message would split "two words" and
        // turn "42" into a number.
        t_atom arguments[] = {tavoAtom_fromLong(0), tavoAtom_fromSym(gensym(name))};
        for (TavoTrack* to : {nodes(), edges()}) {
            send("connect 0 1");
            tavoTrack_sendExtraMessage(to, -1, gensym("label"), 2, arguments);
            const std::string before = texts(to);
            t_symbol* text = tavoTrack_getExtraSym(to, 0);
            // Another label and other ends make sure that the text is really read back below, not
            // just left in place.
            tavoTrack_setExtraFromAtom(to, 0, gensym("other 0 0"));
            EXPECT_NE(texts(to), before);
            tavoTrack_setExtraFromAtom(to, 0, text);
            TavoGraph* graph = tavoGraph_lockRead(nodes(), edges());
            const TavoNode* first = tavoGraph_getNode(graph, 0);
            // Node 0 has a single connection, so the head of its list is frame 0 of the connection
            // track.
            const t_symbol* label = to == nodes() ? first->label : first->outgoing->label;
            EXPECT_STREQ(label->s_name, name);
            tavoGraph_unlock(graph);
            EXPECT_EQ(texts(to), before);
            send("disconnect");
        }
    }
    tavoTrack_setExtraFromAtom(nodes(), 0, gensym("\"hub\" 2"));
    EXPECT_EQ(texts(nodes()), "[\"\"hub\"\" 2 ][][]") << "quotes that a word doesn't need are its own";
}

// Half a number would name another node when the text is read again.
TEST_F(Graph, WritesWholeNumbersOnly)
{
    // The targets 100 to 199 must exist, or they would be skipped.
    tavoTrack_setSize(nodes(), 400);
    std::string message = "connect 0";
    for (int i = 100; i < 200; ++i) message += " " + std::to_string(i);
    send(message.c_str());
    const std::string text = tavoTrack_getExtraSym(nodes(), 0)->s_name;
    // Each number takes four characters with its space, and 255 / 4 gives 63 whole ones. The
    // newest come first, so they run from 199 down to 137.
    EXPECT_EQ(text.size(), 63u * 4) << "of 255 characters, the whole numbers";
    EXPECT_EQ(text.substr(text.size() - 5), " 137 ");
}

TEST_F(Graph, FindsItsLinksAgain)
{
    send("connect 0 1 2");
    send("connect 2 2");
    const std::string before = texts(nodes());
    // Without a name the nodes let go of their connections, but the frames of the connection track
    // stay, so binding it again brings back the same texts.
    EXPECT_EQ(send("bind"), 0);
    EXPECT_EQ(texts(nodes()), "[][][]");
    EXPECT_EQ(texts(edges()), "[0 1][0 2][2 2]");
    EXPECT_EQ(send("bind edges"), 0);
    EXPECT_EQ(texts(nodes()), before);

    // A new layout is a new track; whoever shows it binds it again.
    send("label 1 kept");
    const std::string labelled = texts(nodes());
    tavoContainer_setTrackMaxSize(container, 0, 0, 2000);
    tavoContainer_setTrackMaxSize(container, 0, 1, 2000);
    TavoGraph* graph = tavoGraph_lockRead(nodes(), edges());
    ASSERT_TRUE(graph);
    // Node 2 is connected to itself. The link must lead to the node in the new track, not to the
    // one in the old.
    EXPECT_EQ(tavoGraph_getNodeIndex(graph, tavoGraph_getNode(graph, 2)->outgoing->to), 2);
    EXPECT_EQ(tavoGraph_getNode(graph, 3), nullptr);
    tavoGraph_unlock(graph);
    EXPECT_EQ(texts(nodes()), labelled);

    add("connection", "others");
    // Tracks that aren't bound to each other give no graph, and then there is nothing to unlock.
    EXPECT_EQ(tavoGraph_lockRead(nodes(), track("others")), nullptr);
    EXPECT_EQ(tavoGraph_lockRead(edges(), edges()), nullptr);
}

// A copy may empty places behind the last frame. Frames opened there later need no more room than there is.
TEST_F(Graph, OpensFramesWhereACopyHasBeen)
{
    add("node", "few", 4);
    TavoTrack* few = track("few");
    tavoTrack_setSize(few, 2);
    // Places 2 and 3 are within the capacity of 4 but behind the two frames in use. Opening them
    // next fills the track to its last place.
    tavoTrack_blankFrames(few, 2, 2);
    EXPECT_EQ(tavoTrack_appendFrames(few, 2), 2);
    tavoTrack_changed(few);
    EXPECT_EQ(texts(few), "[][][][]");
}

TEST_F(Graph, LosesConnectionsThatLeaveARing)
{
    const int type = tavoType_getId(gensym("connection"));
    TavoTrack* recent = tavoTrack_newRing(3, 4, 1, 2, type, false, false);
    tavoContainer_addTrack(container, 0, recent, gensym("recent"));
    send("bind");
    send("bind recent");
    // Three connections fill the ring, so each frame written afterwards pushes out the oldest:
    // first 0 0, then 0 1.
    send("connect 0 0 1 2");
    const float value = 0.f;
    tavoTrack_writeFrames(recent, nullptr, &value, 1, 1, false);
    EXPECT_EQ(texts(nodes()), "[2 1 ][][]");
    tavoTrack_writeFrames(recent, nullptr, &value, 1, 1, false);
    EXPECT_EQ(texts(nodes()), "[2 ][][]");
    tavoTrack_clear(recent);
    EXPECT_EQ(texts(nodes()), "[][][]");
}

TEST_F(Graph, IsEditedFromBothTracksWhileItIsRead)
{
    std::atomic<bool> done{false};
    // The reader counts each node's list under the read lock. A half-done edit would show as a
    // count that differs from numOutgoing. The tracks stay bound throughout, so there is a graph
    // to lock each time.
    std::thread reader([&] {
        while (!done) {
            TavoGraph* graph = tavoGraph_lockRead(nodes(), edges());
            for (int i = 0; i < 3; ++i) {
                const TavoNode* node = tavoGraph_getNode(graph, i);
                int outgoing = 0;
                // Only links that start at this node count, so a list that strays into another
                // node's links is noticed too.
                for (const auto* c = node->outgoing; c; c = c->nextOutgoing) outgoing += c->from == node;
                EXPECT_EQ(outgoing, node->numOutgoing);
            }
            tavoGraph_unlock(graph);
        }
    });
    for (int i = 0; i < 3000; ++i) {
        send("connect 0 0 1 2");
        // This edits from the connection track, the messages around it from the node track. The
        // start moves through 0, 1 and 2, so links are taken from different places in the list.
        tavoTrack_removeFrames(edges(), i % 3, 2, 0.);
        send("disconnect 0");
    }
    // The reader loops until it sees this, so joining first would wait forever.
    done = true;
    reader.join();
    EXPECT_EQ(edges()->size, 0);
}

}
