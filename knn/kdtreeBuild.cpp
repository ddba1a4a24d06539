// Building a kd-tree, depth first, so that the vectors of a node are still in the cache when its children are
// split.
//
// Each node copies the values of one dimension and works on the copy. So each vector is read only once for
// each level of the tree, and a thread that writes to the vectors meanwhile can't make the partition run out
// of its range.

#include "knn/kdtree.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();

/** The statistics of a node's values in one dimension. */
struct Spread
{
    float least = infinity;
    float most = -infinity;
    double sum = 0;

    bool exists() const { return least < most && std::isfinite(sum); }
};

class Builder
{
public:
    explicit Builder(zan_kdtree_t& built) : tree(built), values(built.dataIndex.size()) {}

    /** Splits the vectors [start, end) recursively, down to the leaves. */
    void split(int node, int level, int start, int end)
    {
        const int inner = int(tree.nodes.size());
        if (node >= inner) {
            tree.leafStarts[node - inner] = start;
            return;
        }
        const int middle = divide(tree.nodes[node], level, start, end);
        split(2 * node + 1, level + 1, start, middle);
        split(2 * node + 2, level + 1, middle, end);
    }

private:
    /** Splits a node's vectors in two and answers where the right half begins. If all are equal, it is the
        middle. */
    int divide(zan_kdtree_node& node, int level, int start, int end)
    {
        if (start == end) return start;
        node.dimension = level % tree.ndim;
        Spread spread = gather(node.dimension, start, end);
        for (int tried = 0; tried < tree.ndim && !spread.exists(); tried++) {
            node.dimension = (node.dimension + tree.height) % tree.ndim;
            spread = gather(node.dimension, start, end);
        }
        node.plane = float(spread.sum / (end - start));
        if (spread.exists()) return partition(node, start, end);
        node.leftEdge = spread.most;
        node.rightEdge = spread.least;
        return start + (end - start + 1) / 2;
    }

    Spread gather(int dimension, int start, int end)
    {
        Spread spread;
        for (int i = start; i < end; i++) {
            const auto [block, index] = tree.dataIndex[i];
            const float value = values[i] = tree.blocks[block].vector(index)[dimension];
            spread.least = std::min(spread.least, value);
            spread.most = std::max(spread.most, value);
            spread.sum += value;
        }
        return spread;
    }

    /** Moves the vectors below the mean to the left. Because of rounding, one side may stay empty: its edge
        is then infinitely far away. */
    int partition(zan_kdtree_node& node, int start, int end)
    {
        float leftEdge = -infinity, rightEdge = infinity;
        int left = start, right = end;
        for (;;) {
            for (; left < right && values[left] <= node.plane; left++)
                leftEdge = std::max(leftEdge, values[left]);
            for (; left < right && values[right - 1] > node.plane; right--)
                rightEdge = std::min(rightEdge, values[right - 1]);
            if (left == right) break;
            std::swap(values[left], values[right - 1]);
            std::swap(tree.dataIndex[left], tree.dataIndex[right - 1]);
        }
        node.leftEdge = leftEdge;
        node.rightEdge = rightEdge;
        return left;
    }

    zan_kdtree_t& tree;
    std::vector<float> values; // one value for each entry of the data index
};

}

zan_kdtree_t zan_kdtree_build(std::vector<zan_kdtree_block> blocks, int ndim, int height)
{
    zan_kdtree_t tree;
    if (ndim < 1) return tree;
    tree.ndim = ndim;
    tree.blocks = std::move(blocks);

    size_t count = 0;
    for (const zan_kdtree_block& block : tree.blocks) count += size_t(block.count);
    tree.dataIndex.reserve(count);
    for (int b = 0; b < int(tree.blocks.size()); b++)
        for (int i = 0; i < tree.blocks[b].count; i++) tree.dataIndex.push_back({b, i});

    const int greatest = int(std::bit_width(count)) - 1;   // the logarithm
    const int wanted = height > 0 ? height : greatest - 1; // four to eight vectors a leaf
    tree.height = std::max(std::min(wanted, greatest), 1);
    const size_t leaves = size_t(1) << (tree.height - 1);
    tree.nodes.resize(leaves - 1);
    tree.leafStarts.assign(leaves + 1, int(count));
    Builder(tree).split(0, 0, 0, int(count));
    return tree;
}
