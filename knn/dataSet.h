// The frames among which neighbours are looked for: the tracks of one track index in the included buffers.
//
// A data set holds its tracks, so their frames stay where they are whatever happens to the container. It is
// made in two steps: collecting is quick and needs the container, indexing is slow and needs nothing. After
// that it never changes; newer data are another set.
#pragma once

#include "knn/client.h"
#include "knn/statistics.h"

#include <memory>
#include <set>

/** Which buffers count: those that are named, or all others. */
struct IncludedBuffers
{
    bool byDefault = true;
    std::set<int> exceptions; // counted from 0

    bool has(int buffer) const { return byDefault != exceptions.contains(buffer); }
};

/** Why an update left nothing to search. */
enum class KnnError
{
    None = 0,
    DifferentDimensions = 1, // the buffers before the odd one are searched all the same
    IllegalValues = 2,
    NoFrames = 3,
    NoBuffers = 4,
    NoTrack = 6,
    NoContainer = 7
};

struct KnnDataSet
{
    struct Buffer
    {
        int index;
        std::unique_ptr<TavoTrackHead, decltype(&tavoTrk_release)> track;
    };

    /** Frames that lie side by side. A ring that has gone round has two such runs. */
    struct Run
    {
        int buffer;
        int place; // of the first one in the track's storage
    };

    KnnError error = KnnError::None;
    std::vector<Buffer> buffers;
    std::vector<Run> runs; // one for each block of the tree
    int dimension = 0;
    int frameCount = 0;                    // below 1: nothing to search; -1 for illegal values
    std::vector<ColumnStatistics> columns; // as many as dimensions, all zero without frames
    zan_kdtree_t tree;
    int64_t clippedSize = 0; // of frames that have more values than are used
};

KnnDataSet knnDataSet_collect(MaxTavo* container, int trackIndex, const IncludedBuffers& included);

/** Measures the frames that the tracks have now, and builds their tree. What goes wrong on the way is told in
    the name of `speaker`. */
void knnDataSet_index(KnnDataSet& data, t_object* speaker);
