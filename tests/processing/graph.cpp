// Graphs of modules: how their text is read, and how parallel branches are joined.

#include "processing/graph/parallel.h"
#include "processing/graph/text.h"

#include <gtest/gtest.h>

#include <deque>

namespace {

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
    int streamAttributes(bool tags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool varSize, double domain, uint32_t maxFrames) override
    {
        return std::max(propagate(&Vuro::streamAttributes, tags, rate, offset, width, height, labels, varSize,
                                  domain, maxFrames),
                        0);
    }
    int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override
    {
        kept.assign(values, values + size * count);
        return std::max(propagate(&Vuro::frames, time, weight, values, size, count), 0);
    }

    std::vector<float> kept;
};

}

TEST(GraphText, IsReadIntoATreeOrRefused)
{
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
    ASSERT_EQ(parallel.streamAttributes(false, 1000, 0, 1, 1, nullptr, false, 1, 1), 0);

    float values[] = {1, 2, 3, 4, 5, 6}; // three frames of two rows
    ASSERT_EQ(parallel.frames(0, 1, values, 2, 3), 0);
    ASSERT_EQ(end.kept.size(), 600u);
    for (size_t i = 0; i < 600; i++) EXPECT_EQ(end.kept[i], values[i / 100]);
}
