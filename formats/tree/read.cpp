// Reads a container from a tree. The tree may be damaged or made by hand. Its numbers of buffers, tracks and
// frames are only believed as far as there are lists with data for them. If there isn't enough memory for the
// capacity that the tree announces, the track only gets room for the frames that it has.

#include "core/container/buffers.h"
#include "core/container/info.h"
#include "core/container/merge.h"
#include "core/support/atomValues.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "formats/fileRange.h"
#include "formats/target.h"
#include "formats/tree/tree.h"

#include <algorithm>
#include <numeric>

namespace {

using List = std::unique_ptr<TavoTreeList>;
using Object = std::unique_ptr<TavoTreeObject>;

/** At most this many buffers or tracks are made when the tree only gives their number and no data for
    them. */
constexpr int maxUndescribed = 1 << 14;

constexpr double defaultRate = 1000.0; // Hz

/** Stands for an object that isn't there. */
struct MissingObject : TavoTreeObject
{
    double number(const char*, double missing) const override { return missing; }
    t_symbol* text(const char*) const override { return nullptr; }
    List list(const char*) const override { return nullptr; }
};

int sizeOf(const List& list)
{
    return list ? list->size() : 0;
}

Object objectAt(const List& list, int i)
{
    Object object = i < sizeOf(list) ? list->object(i) : nullptr;
    return object ? std::move(object) : std::make_unique<MissingObject>();
}

int countOf(const TavoTreeObject& object, const char* key, int missing = 0)
{
    return std::max(tavoInt_fromNumber(object.number(key, missing)), 0);
}

double finiteOr(double value, double otherwise)
{
    return std::isfinite(value) ? value : otherwise;
}

/** An empty name is none. */
t_symbol* asName(t_symbol* text)
{
    return text && *text->s_name ? text : nullptr;
}

void readInfo(const List& list, TavoHashTable* info)
{
    for (int i = 0; i + 1 < sizeOf(list); i += 2)
        if (t_symbol* key = list->text(i)) tavoHash_put(info, tavoAtom_fromSym(key), list->value(i + 1));
}

/** The lists with the frames of a track in one buffer, as far as the track's layout needs them. */
struct Frames
{
    Frames(const TavoTreeObject& object, const TavoTrackLayout& layout)
        : rowCounts(layout.varRows ? object.list("mxVarRows") : nullptr),
          values(layout.rows > 0 && layout.cols > 0 ? object.list("mxData") : nullptr),
          times(layout.timeTags ? object.list("timeTags") : nullptr),
          elements(layout.extraType != TavoExtraNone ? object.list("nonNumerics") : nullptr)
    {
        const int64_t frameSize = int64_t(layout.rows) * layout.cols;
        const int withValues = values ? int((values->size() + frameSize - 1) / frameSize) : 0;
        held = std::max({sizeOf(rowCounts), withValues, sizeOf(times), sizeOf(elements)});
        count = std::min(countOf(object, "size"), held);
    }

    List rowCounts, values, times, elements;
    int held;  // by the longest of the lists
    int count; // as far as "size" says
};

std::vector<double> readTimes(const Frames& frames)
{
    std::vector<double> times(frames.count);
    double before = 0.0;
    for (int i = 0; i < frames.count; ++i) {
        if (i < sizeOf(frames.times)) before = finiteOr(frames.times->number(i), before);
        times[i] = before;
    }
    return times;
}

/** The index of each frame once they are sorted by time; empty when they already are. Files of other programs
    may have frames in any order. */
std::vector<int> sortByTime(const std::vector<double>& times)
{
    if (std::ranges::is_sorted(times)) return {};
    std::vector<int> order(times.size()), places(times.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](int i) { return times[i]; });
    for (size_t i = 0; i < order.size(); ++i) places[order[i]] = int(i);
    return places;
}

/** Fills the track. A ring without room for all frames gets the last ones. Answers how many are left out. */
int readFrames(const Frames& frames, TavoTrack* track)
{
    const int dropped = frames.count - tavoTrack_setSize(track, frames.count);
    const std::vector<double> times = track->timeTags ? readTimes(frames) : std::vector<double>();
    const std::vector<int> places = sortByTime(times);
    const int numValues = sizeOf(frames.values);
    int next = 0;
    for (int i = 0; i < frames.count; ++i) {
        const int place = (places.empty() ? i : places[i]) - dropped;
        int rows = track->rows;
        if (track->varRows)
            rows = i < sizeOf(frames.rowCounts)
                       ? std::clamp(tavoInt_fromNumber(frames.rowCounts->number(i)), 0, track->rows)
                       : 0;
        const int first = next;
        next = std::min<int64_t>(numValues, next + int64_t(rows) * track->cols);
        if (place < 0) continue;
        if (track->varRows) track->varRows[place] = rows;
        if (track->timeTags) track->timeTags[place] = times[i];
        if (i < sizeOf(frames.elements)) tavoTrack_setExtraFromAtom(track, place, frames.elements->text(i));
        float* values = tavoTrack_frameValues(track, place);
        for (int v = first; v < next; ++v) values[v - first] = float(frames.values->number(v));
    }
    return dropped;
}

/** The layout, changed by what the object defines. */
TavoTrackLayout readDefinition(const TavoTreeObject& object, TavoTrackLayout layout)
{
    layout.rows = countOf(object, "mxRows", layout.rows);
    layout.cols = countOf(object, "mxCols", layout.cols);
    if (t_symbol* type = object.text("nonNumType")) layout.extraType = std::max(tavoType_getId(type), 0);
    layout.timeTags = object.number("hasTimeTags", layout.timeTags) != 0;
    layout.varRows = object.number("hasVarRows", layout.varRows) != 0;
    return layout;
}

/** Clears `isWhole` when the lists hold more frames than "size" lets it read. */
TavoOwnedTrack readTrackBuffer(const TavoTreeObject& object, TavoTrackLayout definition, bool& isWhole)
{
    // Some writers don't tell when the track of a buffer has row counts and the definition has none. But its
    // values are packed by them, so the list of row counts decides.
    if (object.list("mxData")) definition.varRows = object.list("mxVarRows") != nullptr;
    TavoTrackLayout layout = readDefinition(object, definition);
    layout.capacity = countOf(object, "maxSize");
    if (const int ringTail = countOf(object, "ringTail")) layout.ringTail = ringTail;
    const Frames frames(object, layout);
    isWhole &= frames.held == frames.count;
    // Other programs may have added frames without raising "maxSize".
    if (layout.ringTail < 1) layout.capacity = std::max(layout.capacity, frames.count);

    TavoOwnedTrack track = tavoFile_newTrack(layout);
    if (!track) {
        layout.capacity = std::max(frames.count, 1);
        layout.ringTail = std::min(layout.ringTail, layout.capacity);
        track = tavoFile_newTrack(layout);
    }
    if (!track) return nullptr;
    const int dropped = readFrames(frames, track.get());
    const double rate = finiteOr(object.number("sampleRate", 0), 0);
    tavoTrack_setSampleRate(track.get(), rate > 0 ? rate : defaultRate);
    tavoFile_setTime(track.get(), {.sampleOffset = finiteOr(object.number("sampleOffset", 0), 0),
                                   .ringOffset = object.number("ringOffset", 0)});
    if (!track->timeTags) track->ringOffset += dropped * track->samplePeriod;
    readInfo(object.list("info"), &track->info);
    tavoTrack_commit(track.get());
    return track;
}

bool readTrack(const TavoTreeObject& object, TavoContainer* container, int trackIndex, bool& isWhole)
{
    tavoContainer_setTrackName(container, trackIndex, asName(object.text("name")));
    const List names = object.list("mxColNames");
    tavoContainer_setTrackNumMxColNames(container, trackIndex, sizeOf(names));
    for (int col = 0; col < sizeOf(names); ++col)
        tavoContainer_setTrackMxColName(container, trackIndex, col, asName(names->text(col)));

    const TavoTrackLayout definition = readDefinition(object, {.rows = 0, .cols = 0});
    const List buffers = object.list("buffers");
    for (int b = 0; b < container->numBuffers; ++b) {
        const TavoOwnedTrack track = readTrackBuffer(*objectAt(buffers, b), definition, isWhole);
        if (!track) return false;
        tavoContainer_putTrack(container, b, trackIndex, track.get());
    }
    return true;
}

}

TavoFileStatus tavoTree_read(const TavoTreeObject& tree, TavoContainer* fresh)
{
    const List names = tree.list("bufferNames"), infos = tree.list("bufferInfos"),
               tracks = tree.list("tracks");
    const int numTracks = std::min(countOf(tree, "numTracks", sizeOf(tracks)), sizeOf(tracks));
    int heldBuffers = std::max({sizeOf(names), sizeOf(infos), numTracks > 0 ? 1 : maxUndescribed});
    int64_t heldTracks = 0;
    for (int t = 0; t < numTracks; ++t) {
        const int count = sizeOf(objectAt(tracks, t)->list("buffers"));
        heldBuffers = std::max(heldBuffers, count);
        heldTracks += count;
    }
    const int numBuffers = std::clamp(countOf(tree, "numBuffers"), 1, heldBuffers);
    if (int64_t(numBuffers) * numTracks > heldTracks + maxUndescribed) return TavoFileOutOfMemory;
    if (tavoContainer_resize(fresh, numBuffers, numTracks) != TavoDone) return TavoFileOutOfMemory;

    for (int b = 0; b < numBuffers; ++b) {
        if (b < sizeOf(names)) tavoContainer_setBufferName(fresh, b, asName(names->text(b)));
        if (b < sizeOf(infos)) readInfo(infos->list(b), tavoContainer_getBufferInfoTable(fresh, b));
    }
    bool isWhole = true;
    for (int t = 0; t < numTracks; ++t)
        if (!readTrack(*objectAt(tracks, t), fresh, t, isWhole)) return TavoFileOutOfMemory;
    return isWhole ? TavoFileDone : TavoFilePartly;
}

void tavoTree_takeOver(TavoContainer* container, TavoContainer* read)
{
    const bool hasTracks = read->numTracks > 0;
    tavoContainer_takeOver(container, read);
    if (hasTracks) return;
    // The core can only take over buffers together with their tracks.
    const int numBuffers = tavoContainer_setNumBuffers(container, read->numBuffers);
    for (int b = 0; b < numBuffers; ++b) tavoContainer_mergeBuffer(container, b, read, b);
}
