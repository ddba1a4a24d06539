// Sets up an engine: its inputs, the format that its graph makes of them, and its outputs.
//
// A box asks for this after every change of its container, so most set-ups find nothing to do, and then leave
// the present run undisturbed. Modules and buffer~ objects are called without holding the container's lock.

#include "processing/engine/runs.h"

#include "container/data/predefined.h"

#include <max/console.h>

#include <algorithm>

/** The track or buffer~ that the settings ask for as output. The caller must hold the container's lock. */
const void* MaxVuroProc::wantedOutput(const Lane& lane)
{
    if (settings.outputBuffer) {
        const t_buffer_obj* buffer = audioBufferArrayRef_peekBuffer(&control.outputBuffers, lane.buffer);
        if (!audioBufferArray_isPlaceholder(buffer)) return buffer;
    }
    const TavoContainer* container = &settings.data->container;
    return tavoContainer_getTrack(container, lane.buffer,
                                  tavoContainer_getTrackIndex(container, userShape.name));
}

bool MaxVuroProc::isSetUpFor(const VuroSettings& wanted)
{
    if (formatChanged || !settings.asksTheSame(wanted)) return false;
    TavoReadGuard containerGuard(wanted.data->container.lock);
    std::lock_guard guard(control.lock);
    return std::ranges::all_of(lanes, [&](Lane& lane) {
        if (vuroInput_look(wanted.data, lane.buffer, wanted.inputTrack) != lane.input.format()) return false;
        TavoTrack* track = lane.input.peekTrack();
        if (dependsOnSize() && track && VuroFrames(track).size != lane.size) return false;
        if (takeOtherResults(lane)) return false;
        return !isValid || wantedOutput(lane) == lane.output.target();
    });
}

/** Binds the inputs. Returns false if one is missing. */
bool MaxVuroProc::bindInputs()
{
    TavoReadGuard containerGuard(settings.data->container.lock);
    std::lock_guard guard(control.lock);
    while (std::ssize(lanes) > settings.numBuffers) lanes.pop_back();
    while (std::ssize(lanes) < settings.numBuffers)
        lanes.emplace_back(this, settings.firstBuffer + int(lanes.size()));
    for (Lane& lane : lanes) {
        lane.input.bindInput(settings.data, lane.buffer, settings.inputTrack);
        lane.size = lane.input.frames().size;
    }
    return std::ranges::all_of(lanes, [](const Lane& lane) { return lane.input.format().source; });
}

void MaxVuroProc::moveTo(int buffer)
{
    if (lanes.empty() || lanes.front().buffer == buffer) return;
    const Pause pause(*this);
    std::lock_guard guard(control.lock);
    settings.firstBuffer = lanes.front().buffer = buffer;
    wasInterrupted = true;
}

VuroOutputShape MaxVuroProc::announcedFor(const Lane& lane) const
{
    return announced.movedTo(lane.input.format(), lanes.front().input.format());
}

/** How many frames the output needs for a full input and `more` frames. */
int MaxVuroProc::framesFor(const Lane& lane, int more) const
{
    const VuroInputFormat& input = lane.input.format();
    const double padding = input.hasTimeTags ? 0 : settings.prepad;
    return announcedFor(lane).framesFor(input, padding + more, shapeOf(lane).maxSize);
}

/** Whether the box follows a ring continuously, but its output is no ring. The output then keeps the results
    of frames that the ring has dropped, until as many new ones have come, and needs room for both. */
bool MaxVuroProc::keepsDropped(const Lane& lane) const
{
    return control.continuous && lane.input.format().ringTail > 0 && shapeOf(lane).ringTail < 1;
}

bool MaxVuroProc::bindTrack(Lane& lane, int frames, VuroShaping shaping)
{
    TavoContainer* container = &settings.data->container;
    TavoWriteGuard containerGuard(container->lock);
    const TavoTrack* named = tavoContainer_getTrack(container, lane.buffer,
                                                    tavoContainer_getTrackIndex(container, userShape.name));
    // The input has the output's name if it was renamed while a worker was running.
    const bool isInput = named && named == lane.input.peekTrack();
    const VuroOutputShape shape = shapeOf(lane);
    VuroOwnedTracks& owned = control.ownedTracks;
    TavoTrack* track =
        isInput ? nullptr : owned.setup(settings.data, lane.buffer, shape, frames, shaping, &lane.isShaped);
    std::lock_guard guard(control.lock);
    isChanged |= track != lane.output.peekTrack();
    lane.output.bind(track, announcedFor(lane), shape, !owned.owns(track));
    return track;
}

bool MaxVuroProc::bindOutput(Lane& lane, VuroShaping shaping)
{
    if (settings.outputBuffer && vuroOutput_findBuffer(&control.outputBuffers, lane.buffer, shapeOf(lane))) {
        std::lock_guard guard(control.lock);
        const void* before = lane.output.target();
        lane.output.bind(&control.outputBuffers, lane.buffer);
        isChanged |= lane.output.target() != before;
        return true;
    }
    if (bindTrack(lane, framesFor(lane, keepsDropped(lane) ? lane.input.format().capacity : 0), shaping))
        return true;
    // No error for a predefined track, which the container will make later.
    if (maxTavo_getPredefStatus(settings.data, -1, userShape.name) != 0) return false;
    object_error(control.object, "out of memory while reallocating %s output track for buffer %d",
                 userShape.name->s_name, lane.buffer + 1);
    hasFailed = true;
    return false;
}

void MaxVuroProc::setup(const VuroSettings& wanted, const VuroOutputShape& user, bool retry)
{
    const bool mayStay = isValid || (hasFailed && !retry);
    if (mayStay && isSetUpFor(wanted)) return;

    const Pause pause(*this);
    wasInterrupted = isChanged = true;
    settings = wanted;
    userShape = user;
    announced = {};
    hasFailed = false;
    isValid = bindInputs();
    if (isValid && !setupStream()) {
        object_error(control.object, "error in Vuro stream parameters for buffer %d",
                     settings.firstBuffer + 1);
        isValid = false;
        hasFailed = true;
    }
    formatChanged = false;
    for (Lane& lane : lanes) isValid = isValid && bindOutput(lane, VuroShaping::IfEmpty);
    if (control.continuous && !settings.startsByItself)
        state = ProcHalted; // the result of another buffer goes into the only buffer~ now
    else if (state != ProcHalted || control.continuous)
        requestRun();
}
