// Giving a predefined track its declared layout. A missing track is inserted first. Then the layout is
// applied in all buffers, so that the empty copies in the other buffers become rings and get their sizes,
// too. A declaration is applied again whenever a file is read or another track is declared, so it must not
// remove frames, except those for which a ring has no room.

#include "container/data/predefinedLayout.h"

#include "container/messages/trackArguments.h"
#include "core/container/tracks.h"
#include "core/support/hashSets.h"
#include "core/track/alignment.h"
#include "core/track/frames.h"
#include "core/track/losses.h"
#include "core/track/time.h"

#include <algorithm>
#include <string>

namespace {

constexpr int layoutAttributes[] = {TavoAttrMaxSize,   TavoAttrMatrixRows,    TavoAttrMatrixCols,
                                    TavoAttrExtraData, TavoAttrMatrixVarRows, TavoAttrRingTail,
                                    TavoAttrTimeTagged};

int givenOr(TavoTrackAttrs* set, int id, int32_t present)
{
    tavoTrackAttrs_getLong(set, id, &present);
    return present;
}

std::string describe(TavoLosses lost, const TavoTrackAttrs* set, int index)
{
    const std::string name = set->name ? set->name->s_name : std::to_string(index + 1);
    return "the declaration of track " + name + " has removed " + tavoLosses_describe(lost);
}

/** Called when a plain track has become a ring again. A file holds a ring that has dropped frames as a plain
    track, whose offset is the time of the oldest frame. This gives the ring its declared offset, at which the
    next take begins; the frames keep their times. */
void applyOffset(TavoTrack* ring, TavoTrackAttrs* set)
{
    if (ring->timeTags) return;
    const double begin = tavoTrack_getBeginTime(ring);
    double offset = 0.0;
    tavoTrackAttrs_getFloat(set, TavoAttrSampleOffset, &offset);
    tavoTrack_setSampleOffset(ring, offset);
    tavoTrack_setBeginTime(ring, begin);
}

/** The track that stands in the slot afterwards; NULL without memory. */
TavoTrack* applyLayout(TavoContainer* container, int buffer, int index, TavoTrackAttrs* set, TavoLosses* lost)
{
    TavoTrack* track = tavoContainer_getTrack(container, buffer, index);
    const auto isGiven = [set](int id) { return tavoTrackAttrs_countValues(set, id) > 0; };
    if (std::ranges::none_of(layoutAttributes, isGiven)) return track;

    // A new track may store "no ring tail" as another number, which must not count as a difference in every
    // pass.
    const int tail = givenOr(set, TavoAttrRingTail, track->ringTail);
    int capacity = givenOr(set, TavoAttrMaxSize, 0);
    // A duration may be more frames at the rate of a track that already has frames.
    if (track->size > 0 && set->maxSizeUnit != TavoUnitNone)
        capacity =
            std::max(capacity, tavoUnit_toFrames(set->maxSizeValue, set->maxSizeUnit, track->sampleRate));
    if (capacity < 1 || (tail < 1 && capacity < track->size)) capacity = track->capacity;
    const int rows = givenOr(set, TavoAttrMatrixRows, track->rows > 0 ? track->rows : track->requestedRows);
    const int cols = givenOr(set, TavoAttrMatrixCols, track->cols > 0 ? track->cols : track->requestedCols);
    const bool staysBare = !track->data && (rows < 1 || cols < 1);
    const TavoTrackLayout layout = {
        .capacity = capacity,
        .rows = staysBare ? 0 : rows,
        .cols = staysBare ? 0 : cols,
        .extraType = givenOr(set, TavoAttrExtraData, track->extraType),
        .timeTags = givenOr(set, TavoAttrTimeTagged, track->timeTags != nullptr) != 0,
        .varRows = givenOr(set, TavoAttrMatrixVarRows, track->varRows != nullptr) != 0,
        .ringTail = tail < 1 && track->ringTail < 1 ? track->ringTail : tail};
    *lost |= tavoTrack_findLosses(track, layout);
    const bool mayHaveDroppedFrames = track->size > 0 && track->size >= track->capacity;
    const bool becomesRing = track->ringTail < 1 && layout.ringTail > 0;
    track = tavoContainer_setTrackLayout(container, buffer, index, layout);
    if (track && becomesRing && mayHaveDroppedFrames) applyOffset(track, set);
    return track;
}

void applySettings(TavoTrack* track, TavoTrackAttrs* set)
{
    const int declared = givenOr(set, TavoAttrSize, 0);
    const bool isFilled = track->pendingSize > std::max(declared, 0);
    if (declared > track->pendingSize) tavoTrack_setSize(track, declared);
    (isFilled ? tavoTrackAttrs_applyInfo : tavoTrackAttrs_applyToTrack)(set, track);
    if (double ms; tavoTrackAttrs_getFloat(set, TavoAttrEndTime, &ms)) tavoTrack_setEndTime(track, ms);
    if (set->silent >= 0) track->silent = set->silent != 0;
}

/** Brings the track of one buffer into the declared form. NULL without memory. */
TavoTrack* form(TavoContainer* container, TavoTrackAttrs* set, int buffer, int index, TavoLosses* lost)
{
    TavoTrack* track = applyLayout(container, buffer, index, set, lost);
    if (track) applySettings(track, set);
    return track;
}

/** Inserts a new track. Answers its index, or -1 when out of memory. */
int insert(TavoContainer* container, TavoTrackAttrs* set, int index)
{
    set->ringTail = tavoTrackAttrs_fitRingTail(set->ringTail, set->ring, set->sampleRate,
                                               set->maxSize > 0 ? set->maxSize : TavoDefaultCapacity);
    TavoTrack* track = tavoTrack_newFromAttrs(set);
    if (!track) return -1;
    const TavoTrackHold hold(track);
    return tavoContainer_insertTrack(container, 0, index, track, set->name);
}

}

bool tavoPredef_makeTrack(TavoContainer* container, TavoTrackAttrs* set, int index,
                          TavoPredefChanges* changes)
{
    if (index < 0) index = tavoContainer_getTrackIndex(container, set->name);
    if (index > container->numTracks) return true;
    if (index < 0 || index == container->numTracks ||
        tavoContainer_getTrackName(container, index) != set->name) {
        index = insert(container, set, index);
        if (index < 0) return false;
        changes->created++;
    }
    TavoLosses lost;
    for (int b = 0; b < container->numBuffers; b++) {
        const int64_t arrivals = container->arrivals;
        TavoTrack* track = form(container, set, b, index, &lost);
        if (!track) return false;
        changes->created += container->arrivals != arrivals;
        tavoTrack_retain(track);
        changes->touched.push_back(track);
    }
    tavoTrackAttrs_applyColNames(set, container, index);
    if (lost.any()) changes->warnings.push_back(describe(lost, set, index));
    return true;
}

TavoTrack* tavoPredef_formTrack(TavoContainer* container, TavoTrackAttrs* set, int buffer, int index)
{
    TavoLosses lost; // an empty track loses nothing
    return form(container, set, buffer, index, &lost);
}

bool tavoPredef_differ(TavoTrackAttrs* a, TavoTrackAttrs* b)
{
    for (int id = TavoAttrMaxSize; id < TavoNumTrackAttrs; id++) {
        int32_t m, n;
        double x, y;
        if (tavoTrackAttrs_getLong(a, id, &m) && tavoTrackAttrs_getLong(b, id, &n) && m != n) return true;
        if (tavoTrackAttrs_getFloat(a, id, &x) && tavoTrackAttrs_getFloat(b, id, &y) && x != y) return true;
    }
    if (a->silent >= 0 && b->silent >= 0 && a->silent != b->silent) return true;
    const std::span names(a->colNames.items, a->colNames.count), others(b->colNames.items, b->colNames.count);
    if (!names.empty() && !others.empty() && !std::ranges::equal(names, others)) return true;
    return tavoHash_diff(&a->info, &b->info, nullptr) > 0;
}
