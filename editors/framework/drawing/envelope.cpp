// Filling and reading the envelope cache. A cell is made when the last of its frames has come, and again when
// one of them changes. Cells that reach beyond the frames that exist are neither made nor asked for, so
// storage that a recorder is about to write is never read.

#include "editors/framework/drawing/envelope.h"

#include <cstdint>
#include <cstring>
#include <map>
#include <numeric>

namespace {

constexpr int finestCell = 256; // frames; the cache is about a thirtieth of the size of its track
constexpr int cellsJoined = 4;

int64_t cellLength(size_t level)
{
    int64_t length = finestCell;
    while (level-- > 0) length *= cellsJoined;
    return length;
}

void addSample(Envelope& envelope, float sample)
{
    if (!std::isfinite(sample)) return;
    const bool isNegative = sample < 0;
    const float square = sample * sample;
    envelope.add({sample, sample, isNegative ? 0 : square, isNegative ? square : 0, !isNegative, isNegative});
}

constexpr int numLanes = 4;
using Floats = float __attribute__((vector_size(numLanes * sizeof(float))));
using Ints = int __attribute__((vector_size(numLanes * sizeof(int))));

/** The envelopes of four neighbouring samples at once, down a table. Wrong where a sample is not finite. */
struct Lanes
{
    Lanes(const float* first, int rows, int rowLength) : count(rows)
    {
        for (int row = 0; row < rows; ++row, first += rowLength) {
            Floats x;
            std::memcpy(&x, first, sizeof x);
            const Ints isNegative = x < 0, square = Ints(x * x);
            min = x < min ? x : min;
            max = x > max ? x : max;
            positiveSquares += Floats(square & ~isNegative);
            negativeSquares += Floats(square & isNegative);
            negatives -= isNegative;
        }
    }

    Envelope operator[](int i) const
    {
        return {min[i], max[i], positiveSquares[i], negativeSquares[i], count - negatives[i], negatives[i]};
    }

    Floats min = Floats{} + Envelope().min, max = Floats{} + Envelope().max;
    Floats positiveSquares{}, negativeSquares{};
    Ints negatives{};
    int count;
};

/** Adds frames that lie side by side in memory to the envelopes of all their channels. */
void addFrames(const float* samples, int numFrames, int numChannels, Envelope* envelopes)
{
    // Seen as a table whose rows are as long as this, each column of the samples belongs to one channel.
    const int rowLength = std::lcm(numChannels, numLanes), framesInRow = rowLength / numChannels;
    const int rows = numFrames / framesInRow;
    int channel = 0;
    const auto nextEnvelope = [&]() -> Envelope& {
        if (channel == numChannels) channel = 0;
        return envelopes[channel++];
    };
    for (int column = 0; rows > 0 && column < rowLength; column += numLanes) {
        const Lanes lanes(samples + column, rows, rowLength);
        for (int lane = 0; lane < numLanes; ++lane) {
            Envelope& envelope = nextEnvelope();
            if (const Envelope found = lanes[lane];
                std::isfinite(found.positiveSquares + found.negativeSquares))
                envelope.add(found);
            else
                for (int64_t row = 0; row < rows; ++row)
                    addSample(envelope, samples[row * rowLength + column + lane]);
        }
    }
    for (int64_t i = int64_t(rows) * rowLength; i < int64_t(numFrames) * numChannels; ++i)
        addSample(nextEnvelope(), samples[i]);
}

}

/** Frames by where they lie in storage, or cells of one level; the end is not among them. */
struct EnvelopeCache::Places
{
    int64_t first, end;

    static Places of(const FrameData& frames, FrameRange run)
    {
        return {frames.place(run.first), int64_t(frames.place(run.first)) + run.count};
    }
    bool isEmpty() const { return first >= end; }
    Places within(Places other) const { return {std::max(first, other.first), std::min(end, other.end)}; }
    Places cellsInside(int64_t length) const { return {(first + length - 1) / length, end / length}; }
    Places cellsTouched(int64_t length) const { return {first / length, (end + length - 1) / length}; }
};

std::shared_ptr<EnvelopeCache> EnvelopeCache::of(const WexaGuiInterface& table, WexaData data)
{
    static std::map<const void*, std::weak_ptr<EnvelopeCache>> caches;
    static size_t sizeToPruneAt = 0;
    if (caches.size() >= sizeToPruneAt) {
        std::erase_if(caches, [](const auto& entry) { return entry.second.expired(); });
        sizeToPruneAt = 2 * caches.size() + 1;
    }
    std::weak_ptr<EnvelopeCache>& known = caches[data.track];
    std::shared_ptr<EnvelopeCache> cache = known.lock();
    if (!cache) known = cache = std::make_shared<EnvelopeCache>(table.watchChanges(data));
    return cache;
}

void EnvelopeCache::update(const FrameData& now)
{
    frames = now;
    std::optional<FrameRange> changed = watch->take(now);
    if (!isComplete) changed = now.all();
    if (!changed || !frames.values) return;
    isComplete = false;
    frames.forEachRun(frames.all(), [&](FrameRange run) {
        const int first = std::max(run.first, changed->first), end = std::min(run.end(), changed->end());
        if (first < end) renew(Places::of(frames, run), Places::of(frames, {first, end - first}));
    });
    isComplete = true;
}

void EnvelopeCache::renew(Places run, Places changed)
{
    const int64_t numChannels = frames.stride();
    for (size_t level = 0; cellLength(level) <= run.end; ++level) {
        const Places cells =
            changed.cellsTouched(cellLength(level)).within(run.cellsInside(cellLength(level)));
        if (cells.isEmpty()) return;
        if (level == levels.size()) levels.emplace_back();
        std::vector<Envelope>& stored = levels[level];
        stored.resize(std::max(stored.size(), size_t(cells.end * numChannels)));
        for (int64_t cell = cells.first; cell < cells.end; ++cell) {
            Envelope* envelopes = &stored[size_t(cell * numChannels)];
            std::fill_n(envelopes, numChannels, Envelope());
            if (level == 0) {
                addFrames(frames.values + cell * finestCell * numChannels, finestCell, int(numChannels),
                          envelopes);
                continue;
            }
            const Envelope* finer = &levels[level - 1][size_t(cell * cellsJoined * numChannels)];
            for (int i = 0; i < cellsJoined; ++i)
                for (int64_t c = 0; c < numChannels; ++c) envelopes[c].add(*finer++);
        }
    }
}

void EnvelopeCache::gather(Places places, int firstChannel, int numChannels, Envelope* envelopes) const
{
    const int64_t stride = frames.stride();
    const auto addSamples = [&](Places part) {
        const float* samples = frames.values + part.first * stride;
        if (numChannels == stride)
            return addFrames(samples, int(part.end - part.first), numChannels, envelopes);
        for (int64_t i = 0; i < part.end - part.first; ++i)
            addSample(*envelopes, samples[i * stride + firstChannel]);
    };
    const auto addCells = [&](size_t level, Places cells) {
        for (int64_t cell = cells.first; cell < cells.end; ++cell)
            for (int c = 0; c < numChannels; ++c)
                envelopes[c].add(levels[level][size_t(cell * stride + firstChannel + c)]);
    };

    Places cells = places.cellsInside(finestCell);
    if (cells.isEmpty()) return addSamples(places);
    addSamples({places.first, cells.first * finestCell});
    addSamples({cells.end * finestCell, places.end});
    for (size_t level = 0;; ++level) {
        const Places coarser = cells.cellsInside(cellsJoined);
        if (coarser.isEmpty()) return addCells(level, cells);
        addCells(level, {cells.first, coarser.first * cellsJoined});
        addCells(level, {coarser.end * cellsJoined, cells.end});
        cells = coarser;
    }
}

void EnvelopeCache::getEnvelopes(FrameRange range, Envelope* channels) const
{
    std::fill_n(channels, frames.stride(), Envelope());
    frames.forEachRun(range,
                      [&](FrameRange run) { gather(Places::of(frames, run), 0, frames.stride(), channels); });
}

Envelope EnvelopeCache::getEnvelopeAt(int channel, FrameRange range) const
{
    Envelope envelope;
    frames.forEachRun(range, [&](FrameRange run) { gather(Places::of(frames, run), channel, 1, &envelope); });
    return envelope;
}

int EnvelopeCache::getNearestCut(int frame, double length) const
{
    // A cut moves by half the length at most, or half a pixel on the screen, and never past the next cut.
    if (frame <= 0 || frame >= frames.numFrames || length < finestCell) return frame;
    int64_t cell = finestCell;
    while (double(cell * cellsJoined * 2) <= length) cell *= cellsJoined;
    const int64_t place = frames.place(frame);
    return int(std::clamp<int64_t>(frame + (place + cell / 2) / cell * cell - place, 0, frames.numFrames));
}
