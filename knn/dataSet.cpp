// Making data sets. The size of each track is read once: frames that are recorded later are in the next data
// set.

#include "knn/dataSet.h"

#include <max/console.h>

#include <algorithm>
#include <climits>
#include <new>

namespace {

int64_t frameSize(const TavoTrackHead& track)
{
    return track.data ? int64_t(track.rows) * track.cols : 0;
}

int dimensionOf(const TavoTrackHead& track)
{
    return int(std::min<int64_t>(frameSize(track), ZanMaxDimensions));
}

int sizeOf(const TavoTrackHead& track)
{
    return __atomic_load_n(&track.size, __ATOMIC_ACQUIRE);
}

/** The first track with frames tells how large they are, and tracks with other frames are left out. An empty
    track stays whatever its layout is, since the data set has to hear when it is filled. */
void collectTracks(KnnDataSet& data, MaxTavo* container, int trackIndex, const IncludedBuffers& included)
{
    const int numBuffers = tavo_getNumBuffers(container);
    for (int b = 0; b < numBuffers; b++) {
        if (!included.has(b)) continue;
        KnnDataSet::Buffer buffer = {b, {tavo_getTrack(container, b, trackIndex), {}}};
        if (buffer.track) data.buffers.push_back(std::move(buffer));
    }
    if (data.buffers.empty()) return;
    const auto hasFrames = [](const KnnDataSet::Buffer& buffer) { return sizeOf(*buffer.track) > 0; };
    const auto found = std::ranges::find_if(data.buffers, hasFrames);
    const TavoTrackHead& first = *(found == data.buffers.end() ? data.buffers.front() : *found).track;
    data.dimension = dimensionOf(first);
    if (frameSize(first) > data.dimension) data.clippedSize = frameSize(first);
    const size_t numLeftOut = std::erase_if(data.buffers, [&](const KnnDataSet::Buffer& buffer) {
        return hasFrames(buffer) && dimensionOf(*buffer.track) != data.dimension;
    });
    if (numLeftOut > 0) data.error = KnnError::DifferentDimensions;
}

/** Has the tracks tell the data set when their frames change. */
void listen(KnnDataSet& data)
{
    const TavoTrackListener setFlag = [](void* flag, TavoTrackHead*, int32_t, int32_t, uint32_t news) {
        if (news & ~(TavoInfoNews | TavoTimingNews)) *static_cast<std::atomic<bool>*>(flag) = true;
    };
    for (KnnDataSet::Buffer& buffer : data.buffers) {
        buffer.track.get_deleter().flag = data.hasChanged;
        tavoTrk_listen(buffer.track.get(), data.hasChanged.get(), setFlag);
    }
}

/** Adds the frames that a track has now, and answers how many. A track that was empty a moment ago may have
    got frames of another size. */
int addRuns(KnnDataSet& data, std::vector<zan_kdtree_block>& blocks, const KnnDataSet::Buffer& buffer)
{
    const TavoTrackHead& track = *buffer.track;
    if (dimensionOf(track) != data.dimension) return 0;
    const size_t stride = size_t(frameSize(track));
    const int size = sizeOf(track);
    const int head = track.ringTail > 0 ? __atomic_load_n(&track.ringHead, __ATOMIC_ACQUIRE) : 0;
    const int64_t storage = int64_t(track.capacity) + std::max(track.ringTail, 0);
    const int untilEnd = int(std::min<int64_t>(size, storage - head));
    const auto add = [&](int place, int count) {
        if (count < 1) return;
        data.runs.push_back({buffer.index, place});
        blocks.push_back({track.data + size_t(place) * stride, count, stride});
    };
    add(head, untilEnd);
    add(0, size - untilEnd);
    return size;
}

void measureAndBuild(KnnDataSet& data, std::vector<zan_kdtree_block> blocks, int64_t frames)
{
    if (frames > INT_MAX) throw std::bad_alloc();
    auto columns = knnStatistics_measure(blocks, data.dimension);
    if (!columns) {
        data.error = KnnError::IllegalValues;
        data.frameCount = -1;
        return;
    }
    data.tree = zan_kdtree_build(std::move(blocks), data.dimension);
    data.columns = std::move(*columns);
    data.frameCount = int(frames);
}

}

void KnnDataSet::Release::operator()(TavoTrackHead* track) const
{
    if (flag) tavoTrk_listen(track, flag.get(), nullptr);
    tavoTrk_release(track);
}

bool KnnDataSet::isStillRightFor(const KnnDataSet& collected) const
{
    return !buffers.empty() && buffers == collected.buffers && !*hasChanged;
}

KnnDataSet knnDataSet_collect(MaxTavo* container, int trackIndex, const IncludedBuffers& included)
{
    KnnDataSet data;
    if (!container || trackIndex < 0) {
        data.error = container ? KnnError::NoTrack : KnnError::NoContainer;
        return data;
    }
    collectTracks(data, container, trackIndex, included);
    if (data.buffers.empty()) data.error = KnnError::NoBuffers;
    data.columns.resize(size_t(data.dimension));
    return data;
}

void knnDataSet_index(KnnDataSet& data, t_object* speaker)
{
    if (data.buffers.empty()) return;
    if (data.clippedSize > 0)
        object_warn(speaker, "clipping matrix size of %lld to max knn dimension of %d",
                    static_cast<long long>(data.clippedSize), ZanMaxDimensions);

    listen(data); // before the frames are read, so that no change is missed
    std::vector<zan_kdtree_block> blocks;
    int64_t frames = 0;
    for (const KnnDataSet::Buffer& buffer : data.buffers) frames += addRuns(data, blocks, buffer);
    if (frames == 0 || data.dimension == 0) {
        if (frames > 0) object_post(speaker, "tree has 0 dimensions!  Can't build!");
        data.error = KnnError::NoFrames;
        return;
    }
    try {
        measureAndBuild(data, std::move(blocks), frames);
    } catch (const std::bad_alloc&) {
        data.error = KnnError::NoFrames;
        object_error(speaker, "out of memory for update of statistics (%lld bytes requested)",
                     static_cast<long long>(frames * int64_t(sizeof(float))));
    }
}
