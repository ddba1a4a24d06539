// Graphs of modules: how their text is read, how parallel branches are joined, and what the host tells its graph.

#include "host/src/control.h"
#include "processing/graph/host.h"
#include "processing/graph/parallel.h"
#include "processing/graph/text.h"

#include <gtest/gtest.h>

#include <deque>

namespace {

// Builds small graphs from text and from hand-made modules, and checks what arrives at their end.
// Parsed trees are turned back into text, with sequences in square brackets and parallel branches
// in angle brackets, so that they can be compared at a glance. For data, a module that keeps the
// last frames stands at the end of the chain, and others derive from it to change the rate or the
// width on the way. The last test needs a running host, since it goes through the graph host that
// the boxes use.
std::string shown(const VuroGraphNode& node)
{
    if (node.type == VuroGraphType::Module) return node.moduleName + "=" + node.instanceName;
    std::string text;
    for (const VuroGraphNode& part : node.parts) text += (text.empty() ? "" : " ") + shown(part);
    return node.type == VuroGraphType::Sequence ? "[" + text + "]" : "<" + text + ">";
}

/** Hands everything on, and keeps the last frames. */
struct Keeper : Vuro
{
    // A negative answer from further on is raised to 0, so that a Keeper reports success even when
    // nobody takes what it hands on.
    int streamAttributes(bool tags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool varSize, double domain, uint32_t maxFrames) override
    {
        return std::max(propagate(&Vuro::streamAttributes, tags, rate, offset, width, height, labels, varSize,
                                  domain, maxFrames),
                        0);
    }
    int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override
    {
        // Replaces what an earlier call has left, so only the latest block is kept: size values
        // for each of count frames.
        kept.assign(values, values + size * count);
        return std::max(propagate(&Vuro::frames, time, weight, values, size, count), 0);
    }

    std::vector<float> kept;
};

}

TEST(GraphText, IsReadIntoATreeOrRefused)
{
    // An empty tree means that the text is refused. Some accepted texts change on the way:
    // brackets around a single branch vanish, so "<<a:b>>" is just a sequence; spaces within names
    // are dropped; and "x" after the closing parenthesis is ignored. A space before "<" counts as
    // a module without a name. After ">" the next module follows directly: "a:<b,c>d" is read, but
    // "<b,c>:d" is not.
    const std::pair<const char*, const char*> cases[] = {{"a", "[a=a]"},
                                                         {"a:b:c", "[a=a b=b c=c]"},
                                                         {"<a:b,c>", "<[a=a b=b] c=c>"},
                                                         {"a:<b,c>d", "[a=a <b=b c=c> d=d]"},
                                                         {"a<b,c>", "[a=a <b=b c=c>]"},
                                                         {"<<a:b>>", "[a=a b=b]"},
                                                         {"fft(first)x:my mod", "[fft=first mymod=mymod]"},
                                                         {" <a,b>", "[= <a=a b=b>]"},
                                                         {"", ""},
                                                         {"a,b", ""},
                                                         {"<a", ""},
                                                         {"a>", ""},
                                                         {"a:", ""},
                                                         {":a", ""},
                                                         {"a::b", ""},
                                                         {"a<>", ""},
                                                         {"<b,c>:d", ""},
                                                         {"<<a>:<b>>", ""},
                                                         {"<a,>", ""},
                                                         {"<,a>", ""}};
    for (const auto& [text, tree] : cases) {
        const auto node = vuroGraph_parse(text);
        EXPECT_EQ(node ? shown(*node) : "", tree) << text;
    }
}

TEST(Branches, MayBeManyAndDeliverMoreThanWasAnnounced)
{
    std::deque<Keeper> branches(100);
    Keeper end;
    VuroParallel parallel(nullptr);
    for (Keeper& branch : branches) parallel.addBranch(&branch);
    parallel.setReceiver(&end, false);
    // Announces one row and at most one frame, while the call below delivers three frames of two
    // rows.
    ASSERT_EQ(parallel.streamAttributes(false, 1000, 0, 1, 1, nullptr, false, 1, 1), 0);

    float values[] = {1, 2, 3, 4, 5, 6}; // three frames of two rows
    ASSERT_EQ(parallel.frames(0, 1, values, 2, 3), 0);
    // Each of the 100 branches hands on six values.
    ASSERT_EQ(end.kept.size(), 600u);
    // Values from all branches for the same frame and row lie side by side. Index 250 is in the
    // third group of 100, so it must be values[2], the first row of the second frame.
    for (size_t i = 0; i < 600; i++) EXPECT_EQ(end.kept[i], values[i / 100]);
}

TEST(Branches, TakeNothingWhileThereAreNone)
{
    // With no branch to take the frames, the answer is -1 and not the 0 of success.
    float value = 0;
    EXPECT_EQ(VuroParallel(nullptr).frames(0, 1, &value, 1, 1), -1);
}

TEST(Graph, ReportsToAnotherHost)
{
    struct Host : Vuro::Parent
    {
        void streamAttributesChanged(Vuro*, Vuro::Attr*) override {}
        void signalError(Vuro*, std::string message) override { told += "error " + message + " "; }
        void signalWarning(Vuro*, std::string message) override { told += "warning " + message + " "; }

        std::string told;
    } other;
    // Halves the rate on its way through, so that the branch it stands in no longer fits its
    // neighbour.
    struct Halving : Keeper
    {
        int streamAttributes(bool tags, double rate, double offset, uint32_t width, uint32_t height,
                             const char** labels, bool varSize, double domain, uint32_t maxFrames) override
        {
            return Keeper::streamAttributes(tags, rate / 2, offset, width, height, labels, varSize, domain,
                                            maxFrames);
        }
    };
    struct Factory : VuroModuleFactory
    {
        std::unique_ptr<Vuro> create(const std::string& name, Vuro::Parent*) override
        {
            // Both pointers become one to a Keeper, the common base, before they are returned as a
            // Vuro.
            return name == "half" ? std::make_unique<Halving>() : std::make_unique<Keeper>();
        }
    } factory;
    VuroGraph graph;
    ASSERT_TRUE(graph.instantiate(*vuroGraph_parse("a:<half:b,c>"), factory, nullptr));
    // The modules were made without a parent, so the new one has to reach those that exist
    // already, within the branches too. The warnings sent from each module below show that it
    // does.
    graph.top()->setParent(&other);
    for (const VuroGraph::Instance& module : graph.instances()) module.module->signalWarning(module.name);
    // The first branch passes through "half" and ends at 500, the second stays at 1000, so joining
    // them fails.
    graph.top()->streamAttributes(false, 1000, 0, 1, 1, nullptr, false, 1, 1);
    // The host adds one space after each message; the other two at the end belong to the error
    // message itself.
    EXPECT_EQ(other.told, "warning a warning half warning b warning c "
                          "error Incompatible parallel streams: Streams differ in rate (500 and 1000).   ");
}

namespace {

// Adds one column, labelled "more" and filled with 0, to whatever comes in. The labels must be an
// array of at least width entries, since they are copied without a check for null.
struct Widener : Keeper
{
    explicit Widener(Parent* host) { parent = host; }
    int streamAttributes(bool tags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool varSize, double domain, uint32_t maxFrames) override
    {
        std::vector<const char*> all(labels, labels + width);
        all.push_back("more");
        return Keeper::streamAttributes(tags, rate, offset, width + 1, height, all.data(), varSize, domain,
                                        maxFrames);
    }
    // Hands on a single frame, whatever the count, so it is meant for calls with one frame of one
    // row.
    int frames(double time, double weight, float* values, uint32_t size, uint32_t) override
    {
        std::vector<float> wider(values, values + size);
        wider.push_back(0);
        return Keeper::frames(time, weight, wider.data(), size + 1, 1);
    }
};

// Keeps a host running for one test and ignores what it puts out or posts.
struct Running : testing::Test, host::Observer
{
    Running() { host::start(*this); }
    ~Running() override { host::stop(); }
    void output(t_object*, int, t_symbol*, long, const t_atom*) override {}
    void console(host::Line, t_object*, const std::string&) override {}
};

}

TEST_F(Running, AGraphIsToldAnyFormatAndFeedsAReceiver)
{
    vuro_registerModule<Widener>("vuro.widener");
    MaxVuroHost graphHost(nullptr, "vuro");
    Keeper end;
    // The graph names the module without "vuro.", the prefix under which it was registered above;
    // the graph host was given "vuro" for this.
    ASSERT_TRUE(graphHost.setGraph("widener:<widener,widener>", &end));
    constexpr int width = 1500;
    // The rate of 0 and the single label for 1500 columns are incomplete on purpose. The host must
    // put in a positive rate and call the other columns "unnamed".
    graphHost.setInputFormat({.rate = 0, .width = width, .labels = {"pitch"}});
    EXPECT_GT(graphHost.getInputFormat().rate, 0);
    std::vector<std::string> labels = {"pitch"};
    labels.resize(width, "unnamed");
    // Two wideners lie on each path, one before the branches and one within, so each branch ends
    // with 1502 columns.
    labels.resize(width + 2, "more");
    // A copy is needed because a vector can't insert a range of its own elements. The two branches
    // are joined side by side, which makes 3004 labels, and as many values in the frame below.
    const std::vector<std::string> branch = labels;
    labels.insert(labels.end(), branch.begin(), branch.end());
    EXPECT_EQ(graphHost.getOutputFormat().labels, labels);
    std::vector<float> values(width);
    graphHost.getGraph().top()->frames(0, 1, values.data(), width, 1);
    EXPECT_EQ(end.kept.size(), labels.size());
}
