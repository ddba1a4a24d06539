// Statistics of a track's columns. One loop over the frames handles several columns at once, so that memory
// isn't read again for each column. A track with a single column is read as if it had several, whose results
// are combined in the end. On tracks with row counts, a value counts only in the frames that use its row.

#include "core/vocabulary/statistics.h"

#include "core/support/rankSelection.h"
#include "core/track/frames.h"
#include "core/vocabulary/read.h"

#include <max/outlets.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

namespace {

constexpr int maxLanes = 16;
constexpr double missing = std::numeric_limits<double>::quiet_NaN();

/** The frames that readers see: one block of storage, or two when a ring has wrapped. */
struct Frames
{
    struct Block
    {
        const float* data;
        int64_t count;
        const int32_t* usedRows; // of each frame; NULL when all frames use all rows
    };

    explicit Frames(const TavoTrack* track)
        : frameSize(tavoTrack_frameSize(track)), size(track->size), cols(track->cols)
    {
        const int64_t first = tavoTrack_ringIndex(track, 0);
        const int64_t atEnd = std::min(size, tavoTrack_storageFrames(track) - first);
        const int32_t* rows = track->varRows;
        blocks[0] = {track->data + first * frameSize, atEnd, rows ? rows + first : nullptr};
        blocks[1] = {track->data, size - atEnd, rows};
    }

    /** Whether frame i of a block uses the row of a value. */
    bool uses(const Block& block, int64_t i, int64_t value) const
    {
        return !block.usedRows || value < int64_t(block.usedRows[i]) * cols;
    }

    /** How many frames use the row of a value. */
    int64_t count(int64_t value) const
    {
        if (!blocks[0].usedRows) return size;
        int64_t n = 0;
        for (const Block& block : blocks)
            for (int64_t i = 0; i < block.count; ++i) n += uses(block, i, value);
        return n;
    }

    int64_t frameSize;
    int64_t size;
    int64_t cols;
    Block blocks[2];
};

// What is gathered over the values of one column. NaN never counts as the smallest or largest value.

struct Sum
{
    double sum = 0.0;
    void add(float x) { sum += x; }
    void add(const Sum& other) { sum += other.sum; }
};

/** Sums for the mean and deviation. They are taken over the differences from the column's first value:
    otherwise small differences between large values would be lost to rounding. */
struct Moments
{
    double origin = 0.0;
    double sum = 0.0;
    double squares = 0.0;
    void add(float x)
    {
        const double distance = x - origin;
        sum += distance;
        squares += distance * distance;
    }
    void add(const Moments& other)
    {
        sum += other.sum;
        squares += other.squares;
    }
};

struct Least
{
    float value = std::numeric_limits<float>::infinity();
    void add(float x) { value = x < value ? x : value; }
    void add(const Least& other) { add(other.value); }
};

struct Greatest
{
    float value = -std::numeric_limits<float>::infinity();
    void add(float x) { value = x > value ? x : value; }
    void add(const Greatest& other) { add(other.value); }
};

/** Passes a column's first value on, before any value is added. */
template <typename Gathered>
void begin(Gathered&, float)
{}

void begin(Moments& column, float first)
{
    column.origin = first;
}

template <typename Gathered>
void gatherColumns(const Frames& frames, int64_t start, int64_t stride, std::span<Gathered> columns)
{
    for (const Frames::Block& block : frames.blocks) {
        const float* frame = block.data + start;
        for (int64_t i = 0; i < block.count; ++i, frame += frames.frameSize)
            for (size_t c = 0; c < columns.size() && frames.uses(block, i, start + int64_t(c) * stride); ++c)
                columns[c].add(frame[c * stride]);
    }
}

template <typename Gathered>
void gatherSingleValues(const Frames& frames, Gathered& column)
{
    Gathered lanes[maxLanes];
    std::fill_n(lanes, maxLanes, column);
    for (const Frames::Block& block : frames.blocks) {
        const float* x = block.data;
        const float* const end = x + block.count;
        for (; end - x >= maxLanes; x += maxLanes)
            for (int lane = 0; lane < maxLanes; ++lane) lanes[lane].add(x[lane]);
        for (; x != end; ++x) column.add(*x);
    }
    for (const Gathered& lane : lanes) column.add(lane);
}

/** Answers one number for each of up to `maxLanes` columns. */
using Statistic = bool(const Frames& frames, int64_t start, int64_t stride, std::span<double> results);

template <typename Gathered, double finish(const Gathered& column, double size)>
bool gather(const Frames& frames, int64_t start, int64_t stride, std::span<double> results)
{
    Gathered columns[maxLanes];
    for (size_t i = 0; i < results.size(); ++i)
        begin(columns[i], frames.blocks[0].data[start + int64_t(i) * stride]);
    if (frames.frameSize == 1 && !frames.blocks[0].usedRows)
        gatherSingleValues(frames, columns[0]);
    else
        gatherColumns(frames, start, stride, std::span(columns, results.size()));
    for (size_t i = 0; i < results.size(); ++i) {
        const int64_t count = frames.count(start + int64_t(i) * stride);
        results[i] = count > 0 ? finish(columns[i], double(count)) : 0.0;
    }
    return true;
}

double mean(const Sum& column, double size)
{
    return column.sum / size;
}

double deviation(const Moments& column, double size)
{
    const double mean = column.sum / size; // relative to the column's first value
    const double variance = column.squares / size - mean * mean;
    return variance <= 0.0 ? 0.0 : std::sqrt(variance);
}

double minimum(const Least& column, double)
{
    return std::isinf(column.value) && column.value > 0.f ? std::numeric_limits<double>::max() : column.value;
}

double maximum(const Greatest& column, double)
{
    return std::isinf(column.value) && column.value < 0.f ? std::numeric_limits<double>::lowest()
                                                          : column.value;
}

/** Works on a copy of each column, since zan_selection reorders the values. Missing values (NaN) are left
    out: they have no rank. */
bool median(const Frames& frames, int64_t start, int64_t stride, std::span<double> results)
{
    auto* column = static_cast<float*>(sysmem_newptr(long(frames.size * sizeof(float))));
    if (!column) return false;
    for (double& result : results) {
        float* value = column;
        for (const Frames::Block& block : frames.blocks)
            for (int64_t i = 0; i < block.count; ++i)
                if (frames.uses(block, i, start)) *value++ = block.data[start + i * frames.frameSize];
        const bool isUsed = value > column;
        const auto count = int(std::remove_if(column, value, [](float x) { return std::isnan(x); }) - column);
        result = count > 0 ? zan_selection(column, count, (count - 1) * 0.5) : isUsed ? missing : 0.0;
        start += stride;
    }
    sysmem_freeptr(column);
    return true;
}

int send(const char* answerWithoutFrames, Statistic* statistic, const TavoTrack* track, int row, int col,
         const TavoListOutput& output)
{
    if (!track || !track->data || (!output.outlet && track->size < 1)) return output.outlet != nullptr;
    const TavoSelection places = tavoTrack_getSelectionLayout(track, -1, row, col);
    // One atom more than an outlet takes tells that the list was cut.
    const int64_t count = output.outlet ? std::min<int64_t>(places.count, MAX_LIST_ATOMS + 1) : places.count;
    if (!tavoAtomList_reserve(output.capacity, output.list, std::max<int64_t>(count, 1) + output.prefixCount))
        return 0;
    if (track->size < 1) {
        atom_setsym(*output.list, gensym(answerWithoutFrames));
        return tavoTrackMsg_sendList({output.outlet, output.capacity, output.list}, 1);
    }

    const Frames frames(track);
    double results[maxLanes];
    for (int64_t i = 0; i < count; i += maxLanes) {
        const std::span part(results, size_t(std::min<int64_t>(maxLanes, count - i)));
        if (!statistic(frames, places.start + i * places.stride, places.stride, part)) return 0;
        for (size_t k = 0; k < part.size(); ++k)
            atom_setfloat(*output.list + output.prefixCount + i + k, part[k]);
    }
    if (!output.outlet) return int(count);
    return tavoTrackMsg_sendList(output, int(count));
}

}

// Each statistic: its message, the answer of an empty track, and how it is computed.
#define STATISTIC(message, answerWithoutFrames, ...)                                                         \
    int message(TavoTrack* track, int row, int col, int, const t_atom*, const TavoListOutput& output)        \
    {                                                                                                        \
        return send(answerWithoutFrames, __VA_ARGS__, track, row, col, output);                              \
    }

STATISTIC(tavoTrackMsg_getMean, "nomean", gather<Sum, mean>)
STATISTIC(tavoTrackMsg_getMedian, "nomedian", median)
STATISTIC(tavoTrackMsg_getStddev, "nostddev", gather<Moments, deviation>)
STATISTIC(tavoTrackMsg_getMin, "nomin", gather<Least, minimum>)
STATISTIC(tavoTrackMsg_getMax, "nomax", gather<Greatest, maximum>)
