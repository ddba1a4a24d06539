// The kd-tree, held against a search through all vectors.

#include "tests/knn/bruteForce.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(KdTree, FindsWhatBruteForceFinds)
{
    const struct
    {
        int count, ndim, clusters;
        size_t k;
        float radius;
    } cases[] = {{1, 2, 0, 3, 0},     {7, 1, 0, 7, 0},     {1000, 3, 0, 1, 0},     {1000, 3, 0, 256, 0.05f},
                 {3000, 8, 5, 10, 0}, {3000, 20, 0, 5, 0}, {3000, 5, 3, 20, 1e-9f}};
    for (const auto& [count, ndim, clusters, k, radius] : cases) {
        const int stride = ndim + 1; // the last value of each vector is not the tree's
        const auto points = makePoints(count, stride, clusters, 2),
                   targets = makePoints(20, stride, clusters, 3);
        const zan_kdtree_block first = {points.data(), count / 3, size_t(stride)};
        const zan_kdtree_t tree = zan_kdtree_build(
            {first, {}, {first.vector(first.count), count - first.count, first.stride}}, ndim);
        std::vector<float> sigma(ndim, 1);
        sigma[0] = 0.3f;
        if (ndim > 2) sigma[1] = 0;
        for (size_t i = 0; i < targets.size(); i += stride)
            EXPECT_TRUE(agreesWithBruteForce(tree, {&targets[i], sigma.data(), radius}, k))
                << count << " " << ndim;
    }
}

TEST(KdTree, TakesAnyHeightAndNeedsNoSigmas)
{
    const auto points = makePoints(1000, 3, 0, 2);
    const std::vector<float> ones(3, 1);
    const float* target = points.data();
    for (const auto& [asked, height] : {std::pair(1, 1), {4, 4}, {100, 9}, {0, 8}}) {
        const zan_kdtree_t tree = zan_kdtree_build({{points.data(), 1000, 3}}, 3, asked);
        EXPECT_EQ(tree.height, height);
        EXPECT_TRUE(agreesWithBruteForce(tree, {target, ones.data()}, 10));
        zan_kdtree_index found[10], same[10];
        float distances[10];
        zan_kdtree_search_knn(tree, {.target = target}, found, distances);
        zan_kdtree_search_knn(tree, {.target = target, .sigma = ones.data()}, same, distances);
        EXPECT_EQ(found[9].index, same[9].index);
    }
}

TEST(KdTree, LosesNoVectorWhereNothingCanBeSplit)
{
    const float above = std::nextafter(1.f, 2.f), sigma = 1;
    std::vector<float> equal(200, 1.f), nearlyEqual(200, above); // the second's mean rounds to its maximum
    nearlyEqual[77] = 1;
    for (const auto& values : {equal, nearlyEqual}) {
        const zan_kdtree_t tree = zan_kdtree_build({{values.data(), 200, 1}}, 1);
        for (const float target : {0.5f, 1.f, above, 3.f})
            for (const size_t k : {1, 200}) EXPECT_TRUE(agreesWithBruteForce(tree, {&target, &sigma}, k));
    }
}
