// Points to search among, and the slow way to their nearest, with which the tree is compared.
#pragma once

#include "knn/kdtree.h"

#include <algorithm>
#include <random>

/** Evenly spread from 0 to 1, or in as many tight clusters as asked for. The centres are always the same. */
inline std::vector<float> makePoints(size_t count, int ndim, int clusters, unsigned seed)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<float> anywhere;
    std::normal_distribution<float> nearby(0, 0.02f);
    std::vector<float> centres(size_t(clusters) * ndim), points;
    for (float& value : centres) value = anywhere(random);
    random.seed(seed);
    for (size_t i = 0; i < count; i++) {
        const size_t centre = clusters ? random() % clusters * ndim : 0;
        for (int d = 0; d < ndim; d++)
            points.push_back(clusters ? centres[centre + d] + nearby(random) : anywhere(random));
    }
    return points;
}

inline double distanceBetween(const float* vector, const zan_kdtree_query& query, int ndim)
{
    double sum = 0;
    for (int d = 0; d < ndim; d++) {
        const double scaled = query.sigma[d] > 0 ? (double(vector[d]) - query.target[d]) / query.sigma[d] : 0;
        sum += scaled * scaled;
    }
    return sum;
}

/** Whether the tree finds k different vectors, which are as near as it says, and as the k nearest are. */
inline bool agreesWithBruteForce(const zan_kdtree_t& tree, const zan_kdtree_query& query, size_t k)
{
    std::vector<double> all;
    for (const zan_kdtree_block& block : tree.blocks)
        for (int i = 0; i < block.count; i++)
            all.push_back(distanceBetween(block.vector(i), query, tree.ndim));
    if (query.radius > 0) std::erase_if(all, [&](double distance) { return distance >= query.radius; });
    const size_t expected = std::min(k, all.size());
    std::partial_sort(all.begin(), all.begin() + expected, all.end());

    std::vector<zan_kdtree_index> found(k);
    std::vector<float> distances(k);
    if (size_t(zan_kdtree_search_knn(tree, query, found, distances)) != expected) return false;
    std::vector<const float*> seen;
    for (size_t i = 0; i < expected; i++) {
        const float* vector = tree.blocks[found[i].block].vector(found[i].index);
        const auto isRight = [&](double distance) { return std::abs(distance - all[i]) <= 1e-5 * all[i]; };
        if (!isRight(distances[i]) || !isRight(distanceBetween(vector, query, tree.ndim))) return false;
        if (std::ranges::count(seen, vector) > 0) return false;
        seen.push_back(vector);
    }
    return true;
}
