// Messages that read tracks. All lists except those of a dump are built by sendItems, which reserves memory
// once and then calls a `write` function for many frames at a time. It answers where it stopped, since frames
// that use fewer rows or have no label give fewer atoms than there is room for.

#include "core/vocabulary/read.h"

#include "core/support/atomValues.h"
#include "core/support/units.h"
#include "core/track/frames.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"

#include <max/outlets.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

namespace {

constexpr int listGrowth = 64;

/** Writes numbers that lie a fixed distance apart. */
t_atom* writeNumbers(const float* values, int64_t count, int64_t stride, t_atom* to)
{
#pragma GCC unroll 8 // without this, the loop counter costs as much as the writing
    for (int64_t i = 0; i < count; ++i) tavoAtom_setFloat(&to[i], values[i * stride]);
    return to + count;
}

/** Turns many frames of a track into atoms. The position of a ring is read once at the start. The track's
    fields are copied here, since the compiler must assume that writing atoms changes them, and would read
    them again for each atom. */
class FrameReader
{
public:
    FrameReader(const TavoTrack* track, int row, int col)
        : track(track), row(row), col(col), selection(tavoTrack_getSelectionLayout(track, -1, row, col)),
          frameSize(tavoTrack_frameSize(track)), first(tavoTrack_ringIndex(track, 0)),
          frames(tavoTrack_storageFrames(track)), data(track->data), timeTags(track->timeTags),
          labels(track->extraType == TavoExtraLabel ? track->extra : nullptr),
          labelsPerFrame(track->extraPerFrame), hasVarRows(track->varRows)
    {}

    int64_t storageIndex(int64_t i) const
    {
        const int64_t index = first + i;
        return index < frames ? index : index - frames;
    }

    t_atom* writeTag(int64_t frame, t_atom* to) const
    {
        if (timeTags) tavoAtom_setFloat(to++, timeTags[frame]);
        return to;
    }

    t_atom* writeValues(int64_t frame, t_atom* to) const
    {
        if (!data) return to;
        const TavoSelection used =
            hasVarRows ? tavoTrack_getSelectionLayout(track, int(frame), row, col) : selection;
        return writeNumbers(data + frame * frameSize + used.start, used.count, used.stride, to);
    }

    /** Writes the selected values of n frames from frame i on. When they are a single value of each frame, or
        whole frames, one loop writes them all. */
    t_atom* writeValuesOf(int64_t i, int64_t n, t_atom* to) const
    {
        const int64_t frame = storageIndex(i);
        const int64_t untilWrap = std::min(n, frames - frame);
        if (untilWrap < n)
            return writeValuesOf(i + untilWrap, n - untilWrap, writeValuesOf(i, untilWrap, to));
        if (!hasVarRows && selection.count == 1)
            return writeNumbers(data + frame * frameSize + selection.start, n, frameSize, to);
        if (!hasVarRows && selection.count == frameSize)
            return writeNumbers(data + frame * frameSize, n * frameSize, 1, to);
        for (int64_t k = 0; k < n; ++k) to = writeValues(frame + k, to);
        return to;
    }

    t_atom* writeFrames(int64_t i, int64_t n, t_atom* to) const
    {
        if (data && !timeTags && !labels) return writeValuesOf(i, n, to);
        for (int64_t k = i; k < i + n; ++k) {
            const int64_t frame = storageIndex(k);
            to = writeLabel(frame, writeValues(frame, writeTag(frame, to)));
        }
        return to;
    }

    t_atom* writeLabel(int64_t frame, t_atom* to) const
    {
        auto* label = labels ? static_cast<t_symbol*>(labels[frame * labelsPerFrame]) : nullptr;
        if (!label) return to;
        to->a_type = A_SYM;
        to->a_w.w_sym = label;
        return to + 1;
    }

private:
    const TavoTrack* track;
    int row, col;
    TavoSelection selection;
    int64_t frameSize;
    int64_t first;
    int64_t frames;
    const float* data;
    const double* timeTags;
    void* const* labels;
    int64_t labelsPerFrame;
    bool hasVarRows;
};

/** Builds a list of items behind the places of the prefix and sends it. When there is no outlet, only answers
    the number of atoms. `write` gets the first item and how many to write. For an outlet, the list ends as
    soon as it is longer than can be sent. */
template <typename Write>
int sendItems(const TavoListOutput& output, int64_t items, int64_t atomsPerItem, Write write)
{
    if (atomsPerItem < 1) items = 0;
    const int64_t limit = output.outlet ? MAX_LIST_ATOMS : INT_MAX;
    const int64_t room = std::min(items * atomsPerItem, limit + atomsPerItem) + output.prefixCount;
    if (!tavoAtomList_reserve(output.capacity, output.list, room)) return 0;

    t_atom* const begin = *output.list + output.prefixCount;
    t_atom* end = begin;
    for (int64_t i = 0; i < items && end - begin <= limit;) {
        const int64_t n = std::min(items - i, (limit - (end - begin)) / atomsPerItem + 1);
        end = write(i, n, end);
        i += n;
    }
    const auto count = int(end - begin);
    if (!output.outlet) return count;
    return tavoTrackMsg_sendList(output, count);
}

/** Builds and sends a list of items that are written one at a time. */
template <typename Write>
auto oneByOne(Write write)
{
    return [=](int64_t i, int64_t n, t_atom* to) {
        for (int64_t k = i; k < i + n; ++k) to = write(k, to);
        return to;
    };
}

/** Times at which a track is sampled. */
struct SamplePoints
{
    double begin;
    double step;
    int64_t count;
};

SamplePoints parseSamplePoints(const TavoTrack* track, int ac, const t_atom* av)
{
    const auto readTime = [=](int i, double* ms) { return i < ac && tavoAtom_parseTime(av[i], ms); };
    double begin = tavoTrack_getFrameTime(track, 0);
    const double end = tavoTrack_getFrameTime(track, track->size - 1);
    double step = track->samplePeriod;
    int64_t count = INT_MAX;

    const bool hasStep = readTime(1, &step);
    if (double asked; readTime(0, &asked)) {
        // With a step, the list begins at the time asked for. Times before the first frame get its values.
        begin = hasStep ? asked : std::max(begin, asked);
        count = 1;
    }
    if (ac > 2 && tavoAtom_isNumber(av[2])) count = tavoAtom_getInt(av[2]);
    if (count < 1) count = INT_MAX;

    if (!(step > 0.0)) return {begin, 0.0, 1};
    // Without the small addition, a rounding error could lose the last step.
    const double steps = std::floor((end - begin) / step + 1e-6);
    return {begin, step, std::max<int64_t>(std::min(count, int64_t(tavoInt_fromNumber(steps + 1.0))), 1)};
}

}

bool tavoAtomList_reserve(int* capacity, t_atom** list, int64_t n)
{
    if (*list && *capacity >= n) return true;
    n = (std::max<int64_t>(n, 1) + listGrowth - 1) / listGrowth * listGrowth;
    if (n > INT_MAX) return false;
    auto* grown = static_cast<t_atom*>(sysmem_resizeptr(*list, long(n * sizeof(t_atom))));
    if (!grown) return false;
    *list = grown;
    *capacity = int(n);
    return true;
}

int tavoTrackMsg_outputList(void* outlet, int valueCount, t_atom* list, int prefixCount, const t_atom* prefix)
{
    std::copy_n(prefix, prefixCount, list);
    const int total = prefixCount + valueCount;
    if (total < 1) return 1;
    const int sent = std::min<int>(total, MAX_LIST_ATOMS);
    const bool isMessage = list->a_type == A_SYM;
    const void* accepted = isMessage ? outlet_anything(outlet, list->a_w.w_sym, sent - 1, list + 1)
                                     : outlet_list(outlet, nullptr, sent, list);
    if (!accepted) return 0;
    return sent < total ? -1 : 1;
}

int tavoTrackMsg_sendList(const TavoListOutput& output, int valueCount)
{
    t_atom* sentList = std::exchange(*output.list, nullptr);
    const int sentCapacity = std::exchange(*output.capacity, 0);
    const int result =
        tavoTrackMsg_outputList(output.outlet, valueCount, sentList, output.prefixCount, output.prefix);
    sysmem_freeptr(*output.list); // the array of another query that a patch sent in answer
    *output.list = sentList;
    *output.capacity = sentCapacity;
    return result;
}

int tavoTrackMsg_get(TavoTrack* track, int row, int col, int ac, const t_atom* av,
                     const TavoListOutput& output, bool byTime)
{
    if (!track || track->size < 1) return output.outlet != nullptr;
    int start, count;
    tavoTrackMsg_parseRange(track, ac, av, &start, &count, byTime);
    const FrameReader reader(track, row, col);
    return sendItems(output, count, tavoTrack_getAtomsPerFrame(track, row, col),
                     [&](int64_t i, int64_t n, t_atom* to) { return reader.writeFrames(start + i, n, to); });
}

int tavoTrackMsg_getMatrix(TavoTrack* track, int row, int col, int ac, const t_atom* av,
                           const TavoListOutput& output, bool byTime)
{
    if (!track || track->size < 1 || !track->data) return output.outlet != nullptr;
    int start, count;
    tavoTrackMsg_parseRange(track, ac, av, &start, &count, byTime);
    const FrameReader reader(track, row, col);
    return sendItems(
        output, count, tavoTrack_getSelectionLayout(track, -1, row, col).count,
        [&](int64_t i, int64_t n, t_atom* to) { return reader.writeValuesOf(start + i, n, to); });
}

int tavoTrackMsg_getTime(TavoTrack* track, int ac, const t_atom* av, const TavoListOutput& output,
                         bool byTime)
{
    if (!track || track->size < 1) return output.outlet != nullptr;
    int start, count;
    tavoTrackMsg_parseRange(track, ac, av, &start, &count, byTime);
    return sendItems(output, count, 1, oneByOne([=](int64_t i, t_atom* to) {
                         tavoAtom_setFloat(to, tavoTrack_getFrameTime(track, int(start + i)));
                         return to + 1;
                     }));
}

int tavoTrackMsg_getLabel(TavoTrack* track, int ac, const t_atom* av, const TavoListOutput& output,
                          bool byTime)
{
    if (!track || track->size < 1 || track->extraType != TavoExtraLabel) return 1;
    int start, count;
    tavoTrackMsg_parseRange(track, ac, av, &start, &count, byTime);
    const FrameReader reader(track, TavoAll, TavoAll);
    return sendItems(output, count, 1, oneByOne([=](int64_t i, t_atom* to) {
                         return reader.writeLabel(reader.storageIndex(start + i), to);
                     }));
}

int tavoTrackMsg_sample(TavoTrack* track, int row, int col, int ac, const t_atom* av,
                        const TavoListOutput& output)
{
    if (!track || track->size < 2 || !track->data) return 1;
    SamplePoints points = parseSamplePoints(track, ac, av);
    // Frames without rows in use give no atoms, so the length of the list wouldn't end the loop.
    if (output.outlet) points.count = std::min<int64_t>(points.count, MAX_LIST_ATOMS + 1);
    return sendItems(output, points.count, tavoTrack_getSelectionLayout(track, -1, row, col).count,
                     oneByOne([=](int64_t i, t_atom* to) {
                         const double time = points.begin + i * points.step;
                         return to + tavoTrack_sampleToAtoms(track, time, row, col, to);
                     }));
}

int tavoTrackMsg_dump(TavoTrack* track, int, const t_atom*, void* dataOutlet, void* infoOutlet, int* capacity,
                      t_atom** list, const std::function<bool()>& isWanted)
{
    if (!track || track->size < 1) return 1;
    const auto isOver = [&] { return isWanted && !isWanted(); };
    const TavoTrackSymbols& symbols = tavoTrackSymbols();
    int result = 1;
    for (int i = 0; i < track->size; ++i) {
        t_atom index;
        atom_setlong(&index, i);
        outlet_anything(infoOutlet, symbols.index, 1, &index);
        if (isOver()) return 0;
        if (i >= track->size) break; // the receiver of "index" has removed the frame
        result = 0;
        if (!tavoAtomList_reserve(capacity, list, tavoTrack_getAtomsPerFrame(track, TavoAll, TavoAll))) break;
        const int atoms = tavoTrackMsg_frameToAtoms(track, i, TavoAll, TavoAll, *list);
        result = tavoTrackMsg_sendList({dataOutlet, capacity, list}, atoms);
        if (isOver()) return result;
    }
    outlet_anything(infoOutlet, symbols.dumpdone, 0, nullptr);
    return result;
}

int tavoTrackMsg_parseRange(const TavoTrack* track, int ac, const t_atom* av, int* start, int* count,
                            bool byTime)
{
    const int size = track->size;
    *start = 0;
    int64_t n = size;
    double time = 0.0;
    if (ac > 0 && (byTime ? tavoAtom_parseTime(av[0], &time) : tavoAtom_isNumber(av[0]))) {
        *start = byTime ? tavoTrack_getCurrentIndex(track, time, -1)
                        : tavoTrack_clampIndex(track, tavoAtom_getInt(av[0]));
        *start = std::max(*start, 0);
        n = 1;
    }
    if (ac > 1 && tavoAtom_isNumber(av[1])) {
        n = tavoAtom_getInt(av[1]);
        if (n <= 0) n += size;
    }
    *count = int(std::clamp<int64_t>(n, 0, size - *start));
    return *count;
}

int tavoTrackMsg_frameToAtoms(const TavoTrack* track, int index, int row, int col, t_atom* atoms)
{
    const FrameReader reader(track, row, col);
    const int64_t frame = reader.storageIndex(index);
    t_atom* end = reader.writeLabel(frame, reader.writeValues(frame, reader.writeTag(frame, atoms)));
    return int(end - atoms);
}

int tavoTrack_frameValuesToAtoms(const TavoTrack* track, int storageFrame, int row, int col, t_atom* atoms)
{
    return int(FrameReader(track, row, col).writeValues(storageFrame, atoms) - atoms);
}

int tavoTrack_sampleToAtoms(const TavoTrack* track, double time, int row, int col, t_atom* atoms)
{
    if (track->size < 1 || !track->data) return 0;
    double fraction = 0.0;
    const int index = tavoTrack_getInterIndex(track, time, -1, &fraction);
    const int frame = tavoTrack_ringIndex(track, index);
    if (fraction == 0.0) return tavoTrack_frameValuesToAtoms(track, frame, row, col, atoms);

    const int next = tavoTrack_ringIndex(track, index + 1);
    const TavoSelection selection = tavoTrack_getSelectionLayout(track, frame, row, col);
    const TavoSelection nextSelection = tavoTrack_getSelectionLayout(track, next, row, col);
    const int64_t frameSize = tavoTrack_frameSize(track);
    const float* a = track->data + frame * frameSize + selection.start;
    const float* b = track->data + next * frameSize + selection.start;
    const int64_t count = std::min(selection.count, nextSelection.count);
    for (int64_t i = 0; i < count; ++i)
        tavoAtom_setFloat(&atoms[i],
                          a[i * selection.stride] * (1.0 - fraction) + b[i * selection.stride] * fraction);
    return int(count);
}
