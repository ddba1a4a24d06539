// Makes, reshapes and removes the output tracks of a box.
//
// A note is an entry in the `auxTable` of a track. The container moves that table to any track that replaces
// this one, which may be the user's. So the entry's value is the `arrival` of the track that is meant, or for
// CameAlong the negative `arrival`.

#include "processing/engine/ownedTracks.h"

#include "container/data/predefined.h"
#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/layout.h"
#include "core/track/time.h"
#include "processing/engine/output.h"

#include <max/max.h>

#include <algorithm>

namespace {

/** The tail of an output ring. A ring at an audio rate gets room for a signal vector, since it is written in
    vectors. */
int ringTailOf(const VuroOutputShape& shape)
{
    constexpr double lowestAudioRate = 8000;
    const bool isAudioRing = shape.ring == 1 && shape.ringTail == 1 && shape.rate >= lowestAudioRate;
    return isAudioRing ? std::max(int(sys_getblksize()), 1) : shape.ringTail;
}

/** Gives a track the rate, the time and the info entries of the result. */
void describe(TavoTrack* track, const VuroOutputShape& shape)
{
    if (track->sampleRate != shape.rate) tavoTrack_setSampleRate(track, shape.rate);
    if (tavoTrack_getShownSize(track) < 1)
        vuroOutput_setTime(track, track->timeTags ? shape.endTime : shape.offset);
    {
        TavoWriteGuard guard(track->infoLock);
        for (size_t i = 0; i + 1 < shape.info.size(); i += 2)
            tavoHash_put(&track->info, shape.info[i], shape.info[i + 1]);
    }
    tavoTrack_changed(track);
}

/** Whether a new kind of result has to wait for the next run, because other buffers still hold frames of the
    present kind: a track is of one kind in all buffers, or its frames can't be pasted from one to another. */
bool keepsKind(const TavoContainer* container, const TavoTrack* track, const VuroOutputShape& shape)
{
    const bool isSameKind = track->cols == shape.cols && !track->timeTags == !shape.timeTagged &&
                            !track->varRows == !shape.varRows && track->extraType == shape.extraType;
    return !isSameKind && tavoContainer_holdsOtherFrames(container, track->trackIndex, {});
}

}

VuroOwnedTracks::Note VuroOwnedTracks::getNote(const TavoTrack* track) const
{
    if (!track) return None;
    t_atom note;
    const TavoReadGuard guard(track->auxTableLock);
    if (!tavoHash_get(&track->auxTable, tavoAtom_fromLong(box), &note)) return None;
    return note.a_w.w_long == track->arrival ? Own : note.a_w.w_long == -track->arrival ? CameAlong : None;
}

void VuroOwnedTracks::setNote(TavoTrack* track, Note note)
{
    const TavoWriteGuard guard(track->auxTableLock);
    tavoHash_put(&track->auxTable, tavoAtom_fromLong(box),
                 tavoAtom_fromLong(note == Own ? track->arrival : -track->arrival));
}

/** Whether the box has made the tracks of an index: then at least one of them has a note. */
bool VuroOwnedTracks::hasMade(const TavoContainer* container, int index)
{
    const std::pair<const TavoTrack*, int64_t> now = {tavoContainer_getTrack(container, 0, index),
                                                      container->arrivals};
    if (notMade == now) return false;
    for (int b = 0; b < container->numBuffers; b++)
        if (getNote(tavoContainer_getTrack(container, b, index)) != None) return true;
    notMade = now;
    return false;
}

bool VuroOwnedTracks::removeFrom(TavoContainer* container, t_symbol* name)
{
    const int index = tavoContainer_getTrackIndex(container, name);
    if (index < 0 || !hasMade(container, index)) return false;
    std::vector<TavoTrack*> own;
    for (int b = 0; b < container->numBuffers; b++) {
        TavoTrack* track = tavoContainer_getTrack(container, b, index);
        if (tavoTrack_getShownSize(track) < 1 || owns(track)) own.push_back(track);
    }
    if (std::ssize(own) == container->numBuffers) return tavoContainer_removeTrack(container, index) >= 0;
    for (TavoTrack* track : own) {
        tavoTrack_clear(track);
        tavoTrack_changed(track);
    }
    return true;
}

void VuroOwnedTracks::noteNewBuffers(const TavoContainer* container, t_symbol* name)
{
    const int index = tavoContainer_getTrackIndex(container, name);
    if (index < 0 || !hasMade(container, index)) return;
    for (int b = 0; b < container->numBuffers; b++) {
        TavoTrack* track = tavoContainer_getTrack(container, b, index);
        if (tavoTrack_getShownSize(track) < 1 && getNote(track) == None) setNote(track, CameAlong);
    }
}

void VuroOwnedTracks::passTo(VuroOwnedTracks& heir, const TavoContainer* container, t_symbol* name)
{
    const int index = tavoContainer_getTrackIndex(container, name);
    for (int b = 0; b < container->numBuffers && index >= 0; b++) {
        TavoTrack* track = tavoContainer_getTrack(container, b, index);
        if (const Note note = getNote(track); note != None) heir.setNote(track, note);
    }
    heir.notMade = {};
    heir.namesGiven.merge(namesGiven);
}

TavoTrack* VuroOwnedTracks::make(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames)
{
    if (maxTavo_getPredefStatus(data, -1, shape.name) != 0) return nullptr;
    const int ringTail = ringTailOf(shape);
    const TavoTrackRef track(tavoTrack_newRing(frames, ringTail, shape.rows, shape.cols, shape.extraType,
                                               shape.timeTagged, shape.varRows));
    if (!track || tavoContainer_addTrack(&data->container, buffer, track.get(), shape.name) < 0)
        return nullptr;
    // The results in other buffers may be longer, so their tracks are no rings before they are shaped.
    for (int b = 0; b < data->container.numBuffers && ringTail > 0; b++)
        if (b != buffer) tavoContainer_setTrackRingTail(&data->container, b, track->trackIndex, -1);
    setNote(track.get(), Own);
    changed = track->trackIndex;
    return track.get();
}

/** Gives the track of a single buffer the layout of the result. The inputs of other buffers may differ, and
    their engines would undo each other's changes without end. Returns NULL if memory runs out. */
TavoTrack* VuroOwnedTracks::reshape(TavoContainer* container, TavoTrack* track, const VuroOutputShape& shape,
                                    int frames)
{
    const TavoTrackRef before(track);
    track = tavoContainer_setTrackLayout(container, track->bufferIndex, track->trackIndex,
                                         {.capacity = std::max(frames, track->capacity),
                                          .rows = shape.rows,
                                          .cols = shape.cols,
                                          .extraType = shape.extraType,
                                          .timeTags = shape.timeTagged != 0,
                                          .varRows = shape.varRows != 0,
                                          .ringTail = ringTailOf(shape)});
    if (track && track != before.get()) changed = track->trackIndex;
    return track;
}

/** Whether the output has the column names that it should have. Names that the box has given it are taken
    away when the result has none; the user's stay. */
bool VuroOwnedTracks::hasNames(const TavoContainer* container, int index, const VuroOutputShape& shape) const
{
    t_symbol** names = tavoContainer_getTrackMxColNames(container, index);
    const std::vector<t_symbol*> present(names,
                                         names + tavoContainer_getTrackNumMxColNames(container, index));
    if (present == shape.colNames) return true;
    const auto given = namesGiven.find(shape.name);
    return shape.colNames.empty() && (given == namesGiven.end() || given->second != present);
}

/** Gives the columns the names of the result. Returns false if that has to wait for the next run: the tracks
    of all buffers share their column names, and some still have frames. */
bool VuroOwnedTracks::nameColumns(TavoContainer* container, int index, const VuroOutputShape& shape,
                                  VuroShaping shaping)
{
    if (hasNames(container, index, shape)) return true;
    if (shaping == VuroShaping::IfEmpty && tavoContainer_holdsOtherFrames(container, index, {})) return false;
    tavoContainer_setTrackMxColNames(container, index, shape.colNames.data(), int(shape.colNames.size()));
    namesGiven[shape.name] = shape.colNames;
    changed = index;
    return true;
}

TavoTrack* VuroOwnedTracks::setup(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames,
                                  VuroShaping shaping, bool* isShaped)
{
    TavoContainer* container = &data->container;
    if (buffer >= container->numBuffers) return nullptr;
    const int index = tavoContainer_getTrackIndex(container, shape.name);
    TavoTrack* track =
        index < 0 ? make(data, buffer, shape, frames) : tavoContainer_getTrack(container, buffer, index);
    *isShaped = shaping == VuroShaping::Always || !track ||
                (tavoTrack_getShownSize(track) < 1 && !keepsKind(container, track, shape));
    if (!track || !*isShaped) return track;
    // When the box made its track, the container added empty tracks to the other buffers. They may be
    // reshaped, too, but belong to the user if the user fills them before a run does.
    const bool wasOwn = owns(track);
    if (wasOwn || (tavoTrack_getShownSize(track) < 1 && hasMade(container, index))) {
        track = reshape(container, track, shape, frames);
        if (!track) return nullptr;
        *isShaped = wasOwn || shaping == VuroShaping::Always;
        setNote(track, *isShaped ? Own : CameAlong);
    }
    describe(track, shape);
    *isShaped &= nameColumns(container, track->trackIndex, shape, shaping);
    return track;
}
