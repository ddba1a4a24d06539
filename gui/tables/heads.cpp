// Makes the heads of tables. Every head starts as a copy of `plainHead`, which is for data without any
// abilities, and replaces the functions for what its data can do.

#include "gui/tables/heads.h"

#include "container/data/audioBuffers.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "gui/tables/access.h"
#include "gui/tables/registry.h"
#include "gui/tables/watches.h"

namespace {

class BlindWatch final : public ChangeWatch
{
    std::optional<FrameRange> take(const FrameData& now) override { return now.all(); }
};

WexaGuiInterface plainHead(const char* name, const char* kind)
{
    return {
        .name = name,
        .kind = kind,
        .lock = [](WexaData, bool) {},
        .tryLock = [](WexaData) { return true; },
        .unlock = [](WexaData) {},
        .retain = [](WexaData) {},
        .release = [](WexaData) {},
        .identify = [](WexaData data) { return int64_t(reinterpret_cast<intptr_t>(data.track)); },
        .getSampleData = [](WexaData) { return FrameData{}; },
        .releaseSampleData = [](WexaData, const FrameData&) {},
        .watchChanges = [](WexaData) -> std::unique_ptr<ChangeWatch> {
            return std::make_unique<BlindWatch>();
        },
        .holdElement = [](WexaData, int) { return std::unique_ptr<ElementGrip>(); },
        .followFrames = [](WexaData) { return std::unique_ptr<FrameFollower>(); },
        .isTimeTagged = [](WexaData) { return false; },
        .getSampleTiming = [](WexaData) { return SampleTiming{}; },
        .getRingTimeOffset = [](WexaData) { return 0.0; },
        .setRingTimeOffset = [](WexaData, double) {},
        .getNumBuffers = [](WexaData) { return 1; },
        .getBufferIndex = [](WexaData) { return 0; },
        .getTrackIndex = [](WexaData) { return TrackSlot(0); },
        .getTrackOfBuffer = [](WexaData data, int) { return data.track; },
        .getTrackAt = [](WexaData data, TrackSlot, int) { return data.track; },
        .getProgress = [](WexaData, TrackSlot, int) { return -1.0; },
        .getInterfaces = [](WexaData) { return std::vector<InterfaceChoice>(); },
        .getTrackDrawingInterfaces = [](WexaData) { return std::vector<const char*>(); },
        .getInterface = [](const char* other) { return itavo_findGuiInterface(gensym(other)); },
    };
}

// Tracks

void retainTrack(WexaData data)
{
    if (data.track) tavoTrack_retain(trackOf(data));
}

void releaseTrack(WexaData data)
{
    if (data.track) tavoTrack_release(trackOf(data));
}

/** Reports all frames as changed: after a change of the timing alone, views only read the track's period and
    offset. */
void setRingTimeOffset(WexaData data, double offset)
{
    if (!data.track || trackOf(data)->ringTail < 1 || !std::isfinite(offset)) return;
    TrackEdit edit(data);
    std::atomic_ref(edit.track->ringOffset)
        .store(offset, std::memory_order_relaxed); // a player may be reading it
    edit.changed(edit.all());
}

SampleTiming getTimingOfTrack(WexaData data)
{
    const TrackRead lock(data);
    if (!data.track) return {};
    return {trackOf(data)->samplePeriod, tavoTrack_getSampleOffset(trackOf(data))};
}

int getNumBuffers(WexaData data)
{
    const ContainerLock lock(containerOf(data));
    return data.container ? containerOf(data)->numBuffers : 1;
}

TrackSlot getTrackIndex(WexaData data)
{
    return itavo_getTrackSlot(containerOf(data), trackOf(data));
}

int getBufferIndex(WexaData data)
{
    const ContainerLock lock(containerOf(data));
    if (getTrackIndex(data).value < 0) return -1;
    return tavoContainer_getBufferIndexOfTrack(containerOf(data), trackOf(data));
}

void* getTrackAt(WexaData data, TrackSlot slot, int buffer)
{
    const ContainerLock lock(containerOf(data));
    return data.container ? tavoContainer_getTrack(containerOf(data), buffer, slot.value) : nullptr;
}

double getProgress(WexaData data, TrackSlot slot, int buffer)
{
    const ContainerLock lock(containerOf(data));
    const auto* track = static_cast<TavoTrack*>(getTrackAt(data, slot, buffer));
    t_atom progress;
    const bool isSet = track && tavoTrack_getInfo(track, gensym("progress"), &progress);
    return isSet && progress.a_type == A_FLOAT ? atom_getfloat(&progress) : -1;
}

// buffer~ objects

const AudioBufferArrayRef* familyOf(WexaData data)
{
    return static_cast<const AudioBufferArrayRef*>(data.container);
}

SampleTiming getTimingOfBuffer(WexaData data)
{
    constexpr double usualRate = 44.1; // frames a ms
    const double rate = buffer_getmillisamplerate(bufferOf(data));
    return {1 / (rate > 0 ? rate : usualRate)};
}

int getNumMembers(WexaData data)
{
    return data.container ? audioBufferArrayRef_getNumBuffers(familyOf(data)) : 1;
}

void* getMember(WexaData data, int buffer)
{
    const bool exists = data.container && buffer < getNumMembers(data);
    return exists ? audioBufferArrayRef_peekBuffer(familyOf(data), buffer) : nullptr;
}

int getMemberIndex(WexaData data)
{
    for (int buffer = 0; data.container && buffer < getNumMembers(data); ++buffer)
        if (getMember(data, buffer) == data.track) return buffer;
    return -1;
}

}

WexaGuiInterface itavo_trackHead(const char* name)
{
    WexaGuiInterface head = itavo_singleTrackHead(name);
    head.getNumBuffers = &getNumBuffers;
    head.getBufferIndex = &getBufferIndex;
    head.getTrackAt = &getTrackAt;
    head.getTrackOfBuffer = [](WexaData data, int buffer) {
        return getTrackAt(data, getTrackIndex(data), buffer);
    };
    return head;
}

WexaGuiInterface itavo_singleTrackHead(const char* name)
{
    WexaGuiInterface head = plainHead(name, name);
    head.lock = [](WexaData data, bool forWriting) { itavo_lockContainer(containerOf(data), forWriting); };
    head.tryLock = [](WexaData data) { return itavo_tryLockContainer(containerOf(data)); };
    head.unlock = [](WexaData data) { itavo_unlockContainer(containerOf(data)); };
    head.retain = &retainTrack;
    head.release = &releaseTrack;
    head.identify = [](WexaData data) { return data.track ? trackOf(data)->arrival : 0; };
    head.getSampleData = [](WexaData data) { return itavo_framesOfTrack(trackOf(data)); };
    head.watchChanges = &itavo_watchTrack;
    head.holdElement = &itavo_holdFrame;
    head.followFrames = &itavo_followFrames;
    head.isTimeTagged = [](WexaData data) { return data.track && trackOf(data)->timeTags; };
    head.getSampleTiming = &getTimingOfTrack;
    head.getRingTimeOffset = [](WexaData data) { return data.track ? TrackRead(data).timeOffset : 0; };
    head.setRingTimeOffset = &setRingTimeOffset;
    head.getTrackIndex = &getTrackIndex;
    head.getProgress = &getProgress;
    head.getInterfaces = [](WexaData data) { return itavo_getInterfacesOfTrack(trackOf(data)); };
    head.getTrackDrawingInterfaces = [](WexaData data) {
        return itavo_getInterfacesOfSlots(containerOf(data), true);
    };
    return head;
}

WexaGuiInterface itavo_bufferHead(const char* name, const char* kind)
{
    WexaGuiInterface head = plainHead(name, kind);
    head.getSampleData = [](WexaData data) { return itavo_lockSamples(bufferOf(data)); };
    head.releaseSampleData = [](WexaData data, const FrameData& samples) {
        itavo_unlockSamples(bufferOf(data), samples);
    };
    head.watchChanges = &itavo_watchBuffer;
    head.getSampleTiming = &getTimingOfBuffer;
    head.getNumBuffers = &getNumMembers;
    head.getBufferIndex = &getMemberIndex;
    head.getTrackOfBuffer = &getMember;
    head.getTrackAt = [](WexaData data, TrackSlot, int buffer) {
        return data.container && buffer < getNumMembers(data) ? getMember(data, buffer) : data.track;
    };
    head.getInterfaces = [](WexaData) { return itavo_getInterfacesOfBuffers(); };
    return head;
}

WexaGuiInterface itavo_containerHead(const char* name)
{
    WexaGuiInterface head = plainHead(name, name);
    head.lock = [](WexaData data, bool forWriting) {
        itavo_lockContainer(static_cast<TavoContainer*>(data.track), forWriting);
    };
    head.tryLock = [](WexaData data) {
        return itavo_tryLockContainer(static_cast<TavoContainer*>(data.track));
    };
    head.unlock = [](WexaData data) { itavo_unlockContainer(static_cast<TavoContainer*>(data.track)); };
    return head;
}

void itavo_removeFrames(WexaData data, FrameRange frames)
{
    TrackEdit edit(data);
    frames = edit.clip(frames);
    if (frames.count > 0 && tavoTrack_removeFrames(edit.track, frames.first, frames.count, 0) > 0)
        edit.changed();
}
