// Searching a kd-tree. The side of each plane on which the target lies is searched first. The other side is
// skipped if all of it is further away than the worst neighbour found so far.
//
// The least distance of a branch is summed over all dimensions in which the branch doesn't contain the
// target. If only the last plane were used, a search in twenty dimensions would visit most of the tree.

#include "knn/kdtree.h"

#include <algorithm>
#include <array>
#include <limits>

namespace {

/** The distances of branches and vectors are summed in different orders. This factor keeps rounding errors
    from excluding a branch. */
constexpr float roundingAllowance = 0.9999f;

/** The nearest vectors found so far, in order. Until there are as many as wanted, the search radius counts as
    the worst distance. */
class Results
{
public:
    Results(std::span<zan_kdtree_index> indices, std::span<float> kept, float limit)
        : found(indices), distances(kept), radius(limit)
    {
        distances[0] = radius;
    }

    float worst() const { return distances[last]; }
    int count() const { return int(last) + (worst() < radius); }
    bool takes(float distance) const { return distance <= worst() && distance < radius; }

    /** Inserts a vector at its place; behind those of equal distance. */
    void add(zan_kdtree_index index, float distance)
    {
        size_t place = last;
        if (last + 1 < distances.size()) distances[++last] = distances[place];
        for (; place > 0 && distances[place - 1] > distance; place--) {
            distances[place] = distances[place - 1];
            found[place] = found[place - 1];
        }
        distances[place] = distance;
        found[place] = index;
    }

private:
    std::span<zan_kdtree_index> found;
    std::span<float> distances;
    float radius;
    size_t last = 0;
};

class Search
{
public:
    Search(const zan_kdtree_t& searched, const zan_kdtree_query& query, Results& best)
        : tree(searched), results(best), activeColumn(std::min(query.activeColumn, tree.ndim - 1))
    {
        // Dimensions that don't count are divided by infinity, so that the loops need no test.
        for (int d = 0; d < tree.ndim; d++) {
            const float scale = query.sigma ? query.sigma[d] : 1;
            const bool counts = scale > 0;
            sigma[d] = counts ? scale : std::numeric_limits<float>::infinity();
            target[d] = counts ? query.target[d] : 0;
            apart[d] = 0;
        }
    }

    /** Searches a branch. `bound` is the sum of `apart`: no vector of the branch is nearer than that. */
    void visit(size_t n, float bound)
    {
        if (n >= tree.nodes.size()) return visitLeaf(n - tree.nodes.size());
        if (8 * n + 14 < tree.nodes.size()) { // prefetches the nodes three levels down, which are contiguous
            __builtin_prefetch(&tree.nodes[8 * n + 7]);
            __builtin_prefetch(&tree.nodes[8 * n + 14]);
        }
        const zan_kdtree_node& node = tree.nodes[n];
        const int d = node.dimension;
        const bool isLeft = target[d] < node.plane;
        visit(2 * n + (isLeft ? 1 : 2), bound);

        const float gap =
            std::max(isLeft ? node.rightEdge - target[d] : target[d] - node.leftEdge, 0.f) / sigma[d];
        const float before = apart[d];
        apart[d] = std::max(before, gap * gap);
        bound += apart[d] - before;
        if (bound * roundingAllowance <= results.worst()) visit(2 * n + (isLeft ? 2 : 1), bound);
        apart[d] = before;
    }

private:
    const float* vectorAt(int i) const
    {
        return tree.blocks[tree.dataIndex[i].block].vector(tree.dataIndex[i].index);
    }

    void visitLeaf(size_t leaf)
    {
        const int start = tree.leafStarts[leaf], end = tree.leafStarts[leaf + 1];
        // Prefetches all vectors at once, since they are scattered in memory.
        for (int i = start; i < end; i++) {
            __builtin_prefetch(vectorAt(i));
            __builtin_prefetch(vectorAt(i) + tree.ndim - 1);
        }
        for (int i = start; i < end; i++) {
            const float* vector = vectorAt(i);
            if (activeColumn >= 0 && vector[activeColumn] == 0) continue;
            const float distance = distanceTo(vector);
            if (results.takes(distance)) results.add(tree.dataIndex[i], distance);
        }
    }

    float term(const float* vector, int d) const
    {
        const float scaled = (vector[d] - target[d]) / sigma[d];
        return scaled * scaled;
    }

    /** Uses four sums, which the processor can calculate in parallel. */
    float distanceTo(const float* vector) const
    {
        std::array<float, 4> sums = {};
        int d = 0;
        for (; d + 4 <= tree.ndim; d += 4)
            for (int lane = 0; lane < 4; lane++) sums[lane] += term(vector, d + lane);
        float sum = (sums[0] + sums[1]) + (sums[2] + sums[3]);
        for (; d < tree.ndim; d++) sum += term(vector, d);
        return sum;
    }

    const zan_kdtree_t& tree;
    Results& results;
    const int activeColumn;
    float target[ZanMaxDimensions];
    float sigma[ZanMaxDimensions];
    float apart[ZanMaxDimensions]; // squared distance of the visited branch in each dimension
};

}

int zan_kdtree_search_knn(const zan_kdtree_t& tree, const zan_kdtree_query& query,
                          std::span<zan_kdtree_index> found, std::span<float> distances)
{
    if (tree.dataIndex.empty()) return 0;
    Results results(found, distances, query.radius == 0 ? std::numeric_limits<float>::max() : query.radius);
    Search(tree, query, results).visit(0, 0);
    return results.count();
}
