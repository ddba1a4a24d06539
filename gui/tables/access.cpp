// Makes locks of a container that nest. A thread can't take the container's own lock twice for writing, nor
// for writing while it holds it for reading. So each thread keeps a list of the locks that it has asked for,
// and holds the real lock in the strongest form on that list. To change from reading to writing, the real
// lock is released for a moment; the storage of a retained track stays where it is meanwhile.

#include "gui/tables/access.h"

#include "container/data/predefined.h"
#include "core/container/listeners.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "gui/tables/fullTrack.h"

#include <max/time.h>

#include <climits>
#include <cmath>
#include <map>

namespace {

enum class Wish
{
    none,
    read,
    write
};

struct Lock
{
    TavoContainer* container;
    Wish wish;
};

struct Commit
{
    TavoContainer* container;
    TavoTrack* track; // retained
    FrameRange frames;
};

thread_local std::vector<Lock> locks;
thread_local std::vector<Commit> commits;

Wish strongestWish(const TavoContainer* container)
{
    Wish wish = Wish::none;
    for (const Lock& lock : locks)
        if (lock.container == container) wish = std::max(wish, lock.wish);
    return wish;
}

void changeLock(TavoContainer* container, Wish from, Wish to)
{
    if (from == to) return;
    if (from != Wish::none) tavoContainer_unlock(container);
    if (to == Wish::read) tavoContainer_lockRead(container);
    if (to == Wish::write) tavoContainer_lockWrite(container);
}

void commitLater(TavoContainer* container, TavoTrack* track, FrameRange frames)
{
    const auto known = std::ranges::find(commits, track, &Commit::track);
    if (known != commits.end()) {
        known->frames = known->frames.joined(frames);
        return;
    }
    tavoTrack_retain(track);
    commits.push_back({container, track, frames});
}

void commitTracksOf(const TavoContainer* container)
{
    for (;;) {
        const auto next = std::ranges::find(commits, container, &Commit::container);
        if (next == commits.end()) return;
        const Commit commit = *next;
        commits.erase(next);
        tavoTrack_noteChange(commit.track, 0, commit.frames.first, commit.frames.count);
        tavoTrack_changed(commit.track);
        tavoTrack_release(commit.track);
    }
}

struct EditedSamples
{
    const t_buffer_obj* buffer = nullptr;
    FrameRange frames;
};

thread_local EditedSamples editedSamples;

struct Notification
{
    int buffer, trackIndex, event;
};

std::map<MaxTavo*, Notification> notifications; // each keeps its `MaxTavo` alive; main thread only

void itavo_flushEditNotification(MaxTavo* data, t_symbol*, short, t_atom*)
{
    const Notification posted = notifications.extract(data).mapped();
    tavoContainer_notify(&data->container, posted.event, posted.buffer, posted.trackIndex);
    if (posted.event == TavoNumBuffersChanged) maxTavo_restorePredefTracks(data);
    maxTavo_unhold(data);
}

}

void itavo_lockContainer(TavoContainer* container, bool forWriting)
{
    const Wish before = strongestWish(container), wish = forWriting ? Wish::write : Wish::read;
    changeLock(container, before, std::max(before, wish));
    locks.push_back({container, wish});
}

bool itavo_tryLockContainer(TavoContainer* container)
{
    if (container && strongestWish(container) == Wish::none && !tavoContainer_tryLockRead(container))
        return false;
    locks.push_back({container, Wish::read});
    return true;
}

void itavo_unlockContainer(TavoContainer* container)
{
    const Wish before = strongestWish(container);
    locks.erase(std::ranges::find(locks.rbegin(), locks.rend(), container, &Lock::container).base() - 1);
    const Wish after = strongestWish(container);
    if (before == Wish::write && after != Wish::write) {
        // Listeners may ask for the lock, which is still held for writing.
        locks.push_back({container, Wish::write});
        commitTracksOf(container);
        locks.pop_back();
    }
    changeLock(container, before, after);
}

FrameData itavo_framesOfTrack(const TavoTrack* track)
{
    if (!track) return {};
    return {.values = track->data,
            .timeTags = track->timeTags,
            .rowCounts = track->varRows,
            .numFrames = track->size,
            .rows = track->rows,
            .cols = track->cols,
            .head = track->ringTail > 0 ? track->ringHead.load(std::memory_order_acquire) : 0,
            .storageFrames = int(tavoTrack_storageFrames(track)),
            .timeOffset = track->ringOffset};
}

int itavo_findColumn(const TavoTrack* track, const char* name)
{
    if (!track || !track->owner) return -1;
    const ContainerLock lock(track->owner);
    return tavoContainer_getTrackMxColIndex(track->owner, track->trackIndex, gensym(name));
}

std::string itavo_getColumnName(const TavoTrack* track, int column, const char* word)
{
    if (track && track->owner) {
        const ContainerLock lock(track->owner);
        if (const t_symbol* name = tavoContainer_getTrackMxColName(track->owner, track->trackIndex, column))
            return name->s_name;
    }
    return word + (" " + std::to_string(column));
}

TrackEdit::TrackEdit(WexaData data)
    : ContainerLock(containerOf(data), true), FrameData(itavo_framesOfTrack(trackOf(data))),
      track(trackOf(data)), container(containerOf(data))
{}

void TrackEdit::changed(FrameRange frames)
{
    tavoTrack_setChangedFlags(track, TavoTrackDataChanged);
    commitLater(container, track, frames);
}

void TrackEdit::changed()
{
    track->size = track->pendingSize; // so that the next edit under the same lock finds the appended frames
    static_cast<FrameData&>(*this) = itavo_framesOfTrack(track);
    commitLater(container, track,
                track->changedCount > 0 ? FrameRange{track->changedFrom, track->changedCount} : all());
}

std::optional<int> itavo_insertTimedFrame(TrackEdit& edit, double time)
{
    if (!edit.timeTags || !std::isfinite(time)) return std::nullopt;
    itavo_warnIfFull(edit, 1);
    const int index = edit.firstAfter(time);
    if (tavoTrack_insertFrames(edit.track, index, 1, 0) < 1) return std::nullopt;
    edit.changed();
    tavoTrack_setTimeClamped(edit.track, index, time);
    tavoTrack_growVarRows(edit.track, index, 1, true);
    return index;
}

FrameData itavo_lockSamples(t_buffer_obj* buffer)
{
    const float* samples = buffer_locksamples(buffer);
    if (!samples) return {};
    const int frames = int(std::min<t_atom_long>(buffer_getframecount(buffer), INT_MAX));
    return {.values = samples,
            .numFrames = frames,
            .rows = 1,
            .cols = int(buffer_getchannelcount(buffer)),
            .storageFrames = frames};
}

void itavo_unlockSamples(t_buffer_obj* buffer, const FrameData& samples)
{
    if (samples.values) buffer_unlocksamples(buffer);
}

std::optional<FrameRange> itavo_getEditedSamples(const t_buffer_obj* buffer)
{
    return editedSamples.buffer == buffer ? std::optional(editedSamples.frames) : std::nullopt;
}

BufferEdit::~BufferEdit()
{
    itavo_unlockSamples(buffer, *this);
    if (edited.count < 1) return;
    editedSamples = {buffer, edited};
    buffer_setdirty(buffer);
    editedSamples = {};
}

MaxTavo* itavo_getData(TavoContainer* container)
{
    return reinterpret_cast<MaxTavo*>(reinterpret_cast<char*>(container) - offsetof(MaxTavo, container));
}

void itavo_postEditNotification(TavoContainer* container, int buffer, int trackIndex, int event)
{
    MaxTavo* data = itavo_getData(container);
    if (!notifications.insert_or_assign(data, Notification{buffer, trackIndex, event}).second) return;
    maxTavo_hold(data);
    defer_low(data, asMethod(&itavo_flushEditNotification), nullptr, 0, nullptr);
}
