// A kd-tree: finds the nearest neighbours of a vector among many vectors.
//
// The tree doesn't copy the vectors: it only refers to blocks of memory that belong to the caller. All leaves
// have the same depth, but not the same number of vectors: each node splits its vectors at the mean of one
// dimension, and a leaf holds the rest, a handful on average. All distances are squared. Searching doesn't
// change the tree, so any number of threads may search it at once.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

constexpr int ZanMaxDimensions = 256;

struct zan_kdtree_block
{
    const float* values = nullptr;
    int count = 0;     // vectors
    size_t stride = 0; // floats from one to the next

    const float* vector(int i) const { return values + size_t(i) * stride; }
};

struct zan_kdtree_index
{
    int block = 0;
    int index = 0;
};

/** An inner node n, whose children are 2n + 1 and 2n + 2. */
struct zan_kdtree_node
{
    int dimension = 0;
    float plane = 0;     // vectors at or below this value are on the left
    float leftEdge = 0;  // the largest value on the left
    float rightEdge = 0; // the smallest value on the right
};

struct zan_kdtree_t
{
    int ndim = 0;
    int height = 1;
    std::vector<zan_kdtree_block> blocks;
    std::vector<zan_kdtree_index> dataIndex; // the vectors of all leaves, one leaf after the other
    std::vector<zan_kdtree_node> nodes;
    std::vector<int> leafStarts; // where each leaf begins in `dataIndex`, and the end of the last
};

/** Indexes the first `ndim` values of each vector. The blocks hold fewer than 2^31 vectors together. A small
    height makes few large leaves, which are quicker to build, for data that is searched only once; 0 leaves
    the choice to the tree. */
zan_kdtree_t zan_kdtree_build(std::vector<zan_kdtree_block> blocks, int ndim, int height = 0);

struct zan_kdtree_query
{
    const float* target = nullptr;
    /** Divides each difference; a dimension whose sigma isn't above 0 doesn't count. Without sigmas, every
        dimension counts as it is. */
    const float* sigma = nullptr;
    float radius = 0;      // squared; 0: no limit
    int activeColumn = -1; // vectors with 0 in this column are skipped; -1: none
};

/** Finds the nearest vectors, at most as many as fit into the outputs (at least one), and answers how many it
    found. The nearest comes first. Allocates nothing. */
int zan_kdtree_search_knn(const zan_kdtree_t& tree, const zan_kdtree_query& query,
                          std::span<zan_kdtree_index> found, std::span<float> distances);
