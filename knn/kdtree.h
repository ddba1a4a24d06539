// A kd-tree: finds, among many vectors, those that lie nearest to another one.
//
// The vectors stay where they are, in blocks of memory that belong to someone else; the tree only orders
// their addresses. It is balanced by height and not by count: each node splits at the mean of one dimension,
// and a leaf holds whatever is left, a handful on average. All distances are squared. A built tree is only
// read, so any number of threads may search it.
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
    float plane = 0;     // what lies at or below it is on the left
    float leftEdge = 0;  // the largest value on the left …
    float rightEdge = 0; // … and the smallest on the right
};

struct zan_kdtree_t
{
    int ndim = 0;
    int height = 1;
    std::vector<zan_kdtree_block> blocks;
    std::vector<zan_kdtree_index> dataIndex; // leaf after leaf
    std::vector<zan_kdtree_node> nodes;
    std::vector<int> leafStarts; // in the data index; one more than there are leaves
};

/** Indexes the first `ndim` values of each vector. The blocks hold fewer than 2^31 vectors together. */
zan_kdtree_t zan_kdtree_build(std::vector<zan_kdtree_block> blocks, int ndim);

struct zan_kdtree_query
{
    const float* target = nullptr;
    const float* sigma =
        nullptr;           // divides each difference; a dimension whose sigma isn't above 0 doesn't count
    float radius = 0;      // squared; 0: no limit
    int activeColumn = -1; // vectors that have 0 there are passed over
};

/** Finds as many of the nearest vectors as the outputs hold, which is at least one, and answers how many there
    are. The nearest comes first. Allocates nothing. */
int zan_kdtree_search_knn(const zan_kdtree_t& tree, const zan_kdtree_query& query,
                          std::span<zan_kdtree_index> found, std::span<float> distances);
