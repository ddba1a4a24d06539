/*
 * Turns frames of a track into Max atoms and sends them as lists, or leaves them in the caller's
 * list if a range message has no outlet. A Reading describes one kind of content; sendRange joins
 * it with the range of frames in the arguments, and buildList reserves the list and fills it.
 * Sampling builds its list the same way, but from points in time, and the dump sends one list per
 * frame. The list belongs to the caller and is kept for later calls. Places for a prefix stay free
 * at its front until tavoTrackMsg_outputList fills them just before sending.
 */
#include "core/trackRead.h"

#include "core/atomValues.h"
#include "core/trackAttrKeywords.h"
#include "core/trackFrames.h"
#include "core/trackTime.h"

#include <max/outlets.h>

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

constexpr int listGrowth = 64;

int writeValues(const float* frame, const TavoSelection& selection, t_atom* atoms)
{
    // Start, stride and count pick the values out of the frame: 1, 3 and 2 give those at 1 and 4.
    const float* value = frame + selection.start;
    for (int64_t i = 0; i < selection.count; ++i, value += selection.stride)
        tavoAtom_setFloat(&atoms[i], *value);
    return int(selection.count);
}

int writeLabel(const TavoTrack* track, int index, t_atom* atom)
{
    if (track->extraType != TavoExtraLabel) return 0;
    // A frame without a label gives no atom at all, so the answer 0 leaves the caller's write
    // position where it was.
    auto* label = static_cast<t_symbol*>(*tavoTrack_frameExtra(track, index));
    if (!label) return 0;
    atom->a_type = A_SYM;
    atom->a_w.w_sym = label;
    return 1;
}

/** What a message reads of each frame. */
struct Reading
{
    /** Whether the track has such a thing at all. */
    bool (*isThere)(const TavoTrack* track);
    /** The most atoms that a frame can give. */
    int64_t (*atomsPerFrame)(const TavoTrack* track, int row, int col);
    // Answers how many atoms it wrote. That may be fewer than atomsPerFrame says but never more,
    // since the list is reserved by that number.
    int (*write)(const TavoTrack* track, int index, int row, int col, t_atom* atoms);
};

int64_t countValues(const TavoTrack* track, int row, int col)
{
    // Passes -1 in place of a storage frame, so the count is asked for the track and not for one
    // of its frames.
    return tavoTrack_getSelectionLayout(track, -1, row, col).count;
}

constexpr Reading wholeFrames = {
    [](const TavoTrack*) { return true; },
    [](const TavoTrack* track, int row, int col) { return countValues(track, row, col) + 2; },
    tavoTrackMsg_frameToAtoms,
};

constexpr Reading matrices = {
    [](const TavoTrack* track) { return track->data != nullptr; },
    countValues,
    [](const TavoTrack* track, int index, int row, int col, t_atom* atoms) {
        // tavoTrack_frameValuesToAtoms takes a place in storage, so the frame number has to go
        // through the ring first.
        return tavoTrack_frameValuesToAtoms(track, tavoTrack_ringIndex(track, index), row, col, atoms);
    },
};

constexpr Reading times = {
    [](const TavoTrack*) { return true; },
    [](const TavoTrack*, int, int) { return int64_t(1); },
    [](const TavoTrack* track, int index, int, int, t_atom* atoms) {
        tavoAtom_setFloat(atoms, tavoTrack_getFrameTime(track, index));
        return 1;
    },
};

constexpr Reading labels = {
    [](const TavoTrack* track) { return track->extraType == TavoExtraLabel; },
    [](const TavoTrack*, int, int) { return int64_t(1); },
    [](const TavoTrack* track, int index, int, int, t_atom* atoms) {
        return writeLabel(track, index, atoms);
    },
};

/**
    Builds a list item by item behind the places of a prefix and answers the number of atoms, or -1 without memory. For an
    outlet it stops as soon as there is more than one can send.
*/
template <typename Write>
int buildList(int64_t items, int64_t atomsPerItem, bool forOutlet, int* capacity, t_atom** list,
              int prefixCount, Write write)
{
    const int64_t limit = forOutlet ? MAX_LIST_ATOMS : INT_MAX;
    // The loop stops only after the limit has been passed, so the last item can reach up to
    // atomsPerItem beyond it. With a limit of 100 and 30 atoms per item, it ends at 120, within
    // the 130 reserved.
    const int64_t room = std::min(items * atomsPerItem, limit + atomsPerItem) + prefixCount;
    if (!tavoAtomList_reserve(capacity, list, room)) return -1;
    // Taken after the reservation, which may have moved the list to other memory.
    t_atom* const begin = *list + prefixCount;
    t_atom* end = begin;
    // Going past the limit is intended: tavoTrackMsg_outputList recognises by the surplus that the
    // list was cut.
    for (int64_t i = 0; i < items && end - begin <= limit; ++i) end += write(int(i), end);
    return int(end - begin);
}

/** What all messages for a range of frames do. */
int sendRange(const Reading& reading, const TavoTrack* track, int row, int col, int ac, const t_atom* av,
              void* outlet, int* capacity, t_atom** list, int prefixCount, const t_atom* prefix, bool byTime)
{
    int start, count;
    tavoTrackMsg_parseRange(track, ac, av, &start, &count, byTime);
    const int atoms =
        buildList(count, reading.atomsPerFrame(track, row, col), outlet, capacity, list, prefixCount,
                  [&](int i, t_atom* to) { return reading.write(track, start + i, row, col, to); });
    if (atoms < 0) return 0;
    // Without an outlet the atoms stay in the list behind the prefix places, which aren't filled,
    // and the caller gets their number.
    return outlet ? tavoTrackMsg_sendList(outlet, atoms, capacity, list, prefixCount, prefix) : atoms;
}

bool canRead(const Reading& reading, const TavoTrack* track)
{
    return track && track->size > 0 && reading.isThere(track);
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
    // The arguments are begin, step and count. Each is tested by itself, so one that isn't a
    // number keeps its default.
    const auto hasNumber = [=](int i) { return i < ac && tavoAtom_isNumber(av[i]); };
    const int last = track->size - 1;
    double begin = track->timeTags ? tavoTrack_getTimeTag(track, 0) : track->offsetOrEndTime;
    const double end =
        track->timeTags ? tavoTrack_getTimeTag(track, last) : begin + last * track->samplePeriod;
    double step = track->samplePeriod;
    int64_t count = INT_MAX;

    if (hasNumber(0)) {
        // Sampling can't start before the first frame. A begin without a count asks for a single
        // point.
        begin = std::max(begin, tavoAtom_getNumber(av[0]));
        count = 1;
    }
    if (hasNumber(1)) step = tavoAtom_getNumber(av[1]);
    if (hasNumber(2)) count = tavoAtom_getInt(av[2]);
    // A count of zero or less means as many points as fit up to the end of the track.
    if (count < 1) count = INT_MAX;

    // Written this way round, the test also catches NaN. Without a usable step there is only the
    // point at begin.
    if (!(step > 0.0)) return {begin, 0.0, 1};
    // A number of steps that comes out a hair too small would lose the last frame.
    const double steps = std::floor((end - begin) / step + 1e-6);
    // One more point than steps, as both ends count: from 0 to 100 by 25 there are 4 steps and 5
    // points. If begin lies after the end, the lower bound still leaves one point.
    return {begin, step, std::max<int64_t>(std::min(count, int64_t(tavoInt_fromNumber(steps + 1.0))), 1)};
}

}

bool tavoAtomList_reserve(int* capacity, t_atom** list, int64_t n)
{
    if (*list && *capacity >= n) return true;
    // Rounds up to multiples of 64, so 70 atoms reserve 128 and small growth needs no new memory.
    // Even a request for 0 gives a list that isn't null.
    n = (std::max<int64_t>(n, 1) + listGrowth - 1) / listGrowth * listGrowth;
    if (n > INT_MAX) return false;
    auto* grown = static_cast<t_atom*>(sysmem_resizeptr(*list, long(n * sizeof(t_atom))));
    // On failure the caller's list and capacity are left as they were.
    if (!grown) return false;
    *list = grown;
    *capacity = int(n);
    return true;
}

int tavoTrackMsg_outputList(void* outlet, int valueCount, t_atom* list, int prefixCount, const t_atom* prefix)
{
    // The caller must have left prefixCount places free at the front, with the values right behind
    // them.
    std::copy_n(prefix, prefixCount, list);
    const int total = prefixCount + valueCount;
    // Must come before the type of the first atom is read, since an empty list has none.
    if (total < 1) return 0;
    const int sent = std::min<int>(total, MAX_LIST_ATOMS);
    // A leading symbol becomes the name of the message and isn't among its arguments, hence one
    // atom less from the second place on.
    const bool isMessage = list->a_type == A_SYM;
    const void* accepted = isMessage ? outlet_anything(outlet, list->a_w.w_sym, sent - 1, list + 1)
                                     : outlet_list(outlet, nullptr, sent, list);
    if (!accepted) return 0;
    // The result is 0 if the outlet didn't accept the list, -1 if it was cut to what an outlet can
    // send, and 1 if all of it went out.
    return sent < total ? -1 : 1;
}

int tavoTrackMsg_sendList(void* outlet, int valueCount, int* capacity, t_atom** list, int prefixCount,
                          const t_atom* prefix)
{
    // Sending runs the receivers before it returns, and one of them may query with the same list.
    // Taking the list away from its owner meanwhile makes such a query build its own, instead of
    // overwriting or moving the atoms being sent.
    t_atom* sentList = std::exchange(*list, nullptr);
    const int sentCapacity = std::exchange(*capacity, 0);
    const int result = tavoTrackMsg_outputList(outlet, valueCount, sentList, prefixCount, prefix);
    sysmem_freeptr(*list); // made by a query that came in answer
    *list = sentList;
    *capacity = sentCapacity;
    return result;
}

int tavoTrackMsg_get(TavoTrack* track, int row, int col, int ac, const t_atom* av, void* outlet,
                     int* capacity, t_atom** list, int prefixCount, const t_atom* prefix, bool byTime)
{
    // Nothing to read is no failure: with an outlet the answer is 1, without one it is the number
    // of atoms, 0.
    if (!canRead(wholeFrames, track)) return outlet ? 1 : 0;
    return sendRange(wholeFrames, track, row, col, ac, av, outlet, capacity, list, prefixCount, prefix,
                     byTime);
}

int tavoTrackMsg_getMatrix(TavoTrack* track, int row, int col, int ac, const t_atom* av, void* outlet,
                           int* capacity, t_atom** list, int prefixCount, const t_atom* prefix, bool byTime)
{
    if (!canRead(matrices, track)) return outlet ? 1 : 0;
    return sendRange(matrices, track, row, col, ac, av, outlet, capacity, list, prefixCount, prefix, byTime);
}

int tavoTrackMsg_getTime(TavoTrack* track, int ac, const t_atom* av, void* outlet, int* capacity,
                         t_atom** list, int prefixCount, const t_atom* prefix, bool byTime)
{
    if (!canRead(times, track)) return outlet ? 1 : 0;
    return sendRange(times, track, TavoAll, TavoAll, ac, av, outlet, capacity, list, prefixCount, prefix,
                     byTime);
}

int tavoTrackMsg_getLabel(TavoTrack* track, int ac, const t_atom* av, void* outlet, int* capacity,
                          t_atom** list, int prefixCount, const t_atom* prefix, bool byTime)
{
    if (!canRead(labels, track)) return 1;
    return sendRange(labels, track, TavoAll, TavoAll, ac, av, outlet, capacity, list, prefixCount, prefix,
                     byTime);
}

int tavoTrackMsg_sample(TavoTrack* track, int row, int col, int ac, const t_atom* av, void* outlet,
                        int* capacity, t_atom** list, int prefixCount, const t_atom* prefix)
{
    if (!track || track->size < 2 || !track->data) return 1;
    const SamplePoints points = parseSamplePoints(track, ac, av);
    const int atoms = buildList(points.count, countValues(track, row, col), outlet, capacity, list,
                                prefixCount, [&](int i, t_atom* to) {
                                    // Computed from begin each time and not by adding up steps, so
                                    // rounding errors don't accumulate over a long list.
                                    const double time = points.begin + i * points.step;
                                    return tavoTrack_sampleToAtoms(track, time, row, col, to);
                                });
    return atoms < 0 ? 0 : tavoTrackMsg_sendList(outlet, atoms, capacity, list, prefixCount, prefix);
}

int tavoTrackMsg_dump(TavoTrack* track, int, const t_atom*, void* dataOutlet, void* infoOutlet, int* capacity,
                      t_atom** list)
{
    if (!track || track->size < 1) return 1;
    const TavoTrackSymbols& symbols = tavoTrackSymbols();
    int result = 0;
    for (int i = 0; i < track->size; ++i) {
        t_atom index;
        atom_setlong(&index, i);
        outlet_anything(infoOutlet, symbols.index, 1, &index);
        // Receivers of the index may have shortened the track or changed the list, so both are
        // checked again after it was sent and before the frame is read.
        if (i >= track->size ||
            !tavoAtomList_reserve(capacity, list, wholeFrames.atomsPerFrame(track, TavoAll, TavoAll)))
            break;
        const int atoms = tavoTrackMsg_frameToAtoms(track, i, TavoAll, TavoAll, *list);
        result = tavoTrackMsg_sendList(dataOutlet, atoms, capacity, list, 0, nullptr);
    }
    // Also sent if the loop ended early, so a receiver that waits for the end of the dump always
    // gets it.
    outlet_anything(infoOutlet, symbols.dumpdone, 0, nullptr);
    return result;
}

int tavoTrackMsg_parseRange(const TavoTrack* track, int ac, const t_atom* av, int* start, int* count,
                            bool byTime)
{
    const int size = track->size;
    *start = 0;
    int64_t n = size;
    // A start without a count means one frame. The index can come back as -1, for example from
    // tavoTrack_clampIndex on an empty track, and is then raised to 0.
    if (ac > 0 && tavoAtom_isNumber(av[0])) {
        *start = byTime ? tavoTrack_getCurrentIndex(track, tavoAtom_getNumber(av[0]), -1)
                        : tavoTrack_clampIndex(track, tavoAtom_getInt(av[0]));
        *start = std::max(*start, 0);
        n = 1;
    }
    if (ac > 1 && tavoAtom_isNumber(av[1])) {
        n = tavoAtom_getInt(av[1]);
        // Zero and negative counts are taken from the size. With 10 frames and a start of 2, 0
        // becomes 10 and is cut to the 8 that remain, while -4 becomes 6.
        if (n <= 0) n += size;
    }
    *count = int(std::clamp<int64_t>(n, 0, size - *start));
    return *count;
}

int tavoTrackMsg_frameToAtoms(const TavoTrack* track, int index, int row, int col, t_atom* atoms)
{
    t_atom* next = atoms;
    const int frame = tavoTrack_ringIndex(track, index);
    if (track->timeTags) tavoAtom_setFloat(next++, track->timeTags[frame]);
    next += tavoTrack_frameValuesToAtoms(track, frame, row, col, next);
    // The label is looked up by frame number, whereas the tag and the values above are read at the
    // place in storage.
    next += writeLabel(track, index, next);
    return int(next - atoms);
}

int tavoTrack_frameValuesToAtoms(const TavoTrack* track, int storageFrame, int row, int col, t_atom* atoms)
{
    if (!track->data) return 0;
    return writeValues(track->data + storageFrame * tavoTrack_frameSize(track),
                       tavoTrack_getSelectionLayout(track, storageFrame, row, col), atoms);
}

int tavoTrack_sampleToAtoms(const TavoTrack* track, double time, int row, int col, t_atom* atoms)
{
    if (track->size < 1 || !track->data) return 0;
    double fraction = 0.0;
    const int index = tavoTrack_getInterIndex(track, time, -1, &fraction);
    const int frame = tavoTrack_ringIndex(track, index);
    // Exactly on a frame, that frame is enough. The one after it is only looked up for a real
    // fraction, as the last frame has none behind it.
    if (fraction == 0.0) return tavoTrack_frameValuesToAtoms(track, frame, row, col, atoms);

    const int next = tavoTrack_ringIndex(track, index + 1);
    const TavoSelection selection = tavoTrack_getSelectionLayout(track, frame, row, col);
    const TavoSelection nextSelection = tavoTrack_getSelectionLayout(track, next, row, col);
    const int64_t frameSize = tavoTrack_frameSize(track);
    const float* a = track->data + frame * frameSize + selection.start;
    const float* b = track->data + next * frameSize + selection.start;
    // Frames can differ in their number of used rows, so only values that both have are mixed.
    // Start and stride of the first frame serve for both. With 2 and 4 at a fraction of 0.25, the
    // result is 2 * 0.75 + 4 * 0.25 = 2.5.
    const int64_t count = std::min(selection.count, nextSelection.count);
    for (int64_t i = 0; i < count; ++i)
        tavoAtom_setFloat(&atoms[i],
                          a[i * selection.stride] * (1.0 - fraction) + b[i * selection.stride] * fraction);
    return int(count);
}
