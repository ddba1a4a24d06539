// The frames that are searched for neighbours: those of the tracks at one track index in the included
// buffers.
//
// A data set retains its tracks, so their memory is valid whatever happens to the container. It is made in
// two steps: collecting the tracks is quick and needs the container, indexing their frames is slow and needs
// no lock. After that the data set never changes: an update makes a new one. The tracks tell it when their
// frames have changed, so an update that finds the same tracks unchanged can keep it.
#pragma once

#include "knn/client.h"
#include "knn/statistics.h"

#include <atomic>
#include <memory>
#include <set>

/** Which buffers are searched: either only the listed ones, or all except these. */
struct IncludedBuffers
{
    bool byDefault = true;
    std::set<int> exceptions; // counted from 0

    bool has(int buffer) const { return byDefault != exceptions.contains(buffer); }
};

/** Why an update left nothing to search, or not all that is included. */
enum class KnnError
{
    None = 0,
    DifferentDimensions = 1, // only the tracks that differ from the first are left out
    IllegalValues = 2,
    NoFrames = 3,
    NoBuffers = 4,
    NoTrack = 6,
    NoContainer = 7
};

struct KnnDataSet
{
    using Flag = std::shared_ptr<std::atomic<bool>>;

    /** Releases a track, and ends its listening if it sets a flag. */
    struct Release
    {
        Flag flag;
        void operator()(TavoTrackHead* track) const;
    };

    struct Buffer
    {
        int index;
        std::unique_ptr<TavoTrackHead, Release> track;

        bool operator==(const Buffer&) const = default;
    };

    /** Frames that are contiguous in memory. A ring that has wrapped has two such runs. */
    struct Run
    {
        int buffer;
        int place; // the storage index of the first frame
    };

    KnnError error = KnnError::None;
    std::vector<Buffer> buffers;
    std::vector<Run> runs; // one for each block of the tree
    int dimension = 0;
    int frameCount = 0;                    // below 1: nothing to search; -1 for illegal values
    std::vector<ColumnStatistics> columns; // as many as dimensions, all zero without frames
    zan_kdtree_t tree;
    int64_t clippedSize = 0; // the size of frames that have more values than can be used
    Flag hasChanged = std::make_shared<std::atomic<bool>>(false); // set when a track has other frames

    /** Whether an index of the other data set, which was just collected, would be the same as this one's. */
    bool isStillRightFor(const KnnDataSet& collected) const;
};

KnnDataSet knnDataSet_collect(MaxTavo* container, int trackIndex, const IncludedBuffers& included);

/** Calculates the statistics of the frames that the tracks have now, and builds their search tree. `speaker`
    is named in error messages. */
void knnDataSet_index(KnnDataSet& data, t_object* speaker);
