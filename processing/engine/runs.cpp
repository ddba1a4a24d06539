// Starts, continues and ends the runs of an engine. A thread that finds another thread at work sets the flag
// `again` and returns. The working thread checks this flag after its turn. So a recorder's thread never waits
// here, and no wake-up is lost.

#include "processing/engine/runs.h"

#include <max/max.h>

#include <algorithm>
#include <optional>

MaxVuroProc::Pause::Pause(MaxVuroProc& paused) : engine(paused)
{
    engine.pauses++;
    systhread_mutex_lock(engine.turn);
    for (Lane& lane : engine.lanes) lane.output.shareWith(nullptr);
}

MaxVuroProc::Pause::~Pause()
{
    systhread_mutex_unlock(engine.turn);
    engine.pauses--;
}

MaxVuroProc::MaxVuroProc(MaxVuroProcControl& box) : control(box)
{
    systhread_mutex_new(&turn, SYSTHREAD_MUTEX_NORMAL);
    control.host.copyGraph(graph, this);
}

MaxVuroProc::~MaxVuroProc()
{
    systhread_mutex_free(turn);
}

bool MaxVuroProc::hasInput() const
{
    return !lanes.empty() &&
           std::ranges::all_of(lanes, [](const Lane& lane) { return lane.input.format().source; });
}

void MaxVuroProc::requestRun()
{
    // Training that is refused has no format, and leaves the last result as it is.
    const VuroShaping shaping = announced.cols < 0 ? VuroShaping::IfEmpty : VuroShaping::Always;
    for (Lane& lane : lanes)
        if (!lane.isShaped || keepsDropped(lane)) isValid = isValid && bindOutput(lane, shaping);
    const State before = state.exchange(isValid ? ProcStart : ProcHalted);
    if (!isValid) { // the error was reported, and "alldone" doesn't wait for this buffer
        if (before != ProcHalted && !control.continuous) return reportEnd();
        ending |= Finished;
        return;
    }
    forgetFinish();
    for (Lane& lane : lanes) isChanged |= lane.output.prepare(shapeOf(lane), framesFor(lane));
}

void MaxVuroProc::start()
{
    const Pause pause(*this);
    requestRun();
}

void MaxVuroProc::halt()
{
    const Pause pause(*this);
    const State before = state.exchange(ProcHalted);
    if (before == ProcHalted) return;
    if (!control.continuous) {
        if (before == ProcRunning) finish();
        reportEnd();
    } else if (control.hasOutput()) {
        clock_fdelay(control.outputClock, 0); // so that views stop showing its progress
    }
}

bool MaxVuroProc::close()
{
    bool isToReport;
    {
        const Pause pause(*this);
        isToReport = (state != ProcHalted && !control.continuous) || ending & ToReport;
        isValid = false;
        state = ProcHalted;
        std::lock_guard guard(control.lock);
        lanes.clear();
    }
    control.crew.forget(*this);
    return isToReport;
}

bool MaxVuroProc::takeReport()
{
    const bool hasEnded = ending.fetch_and(~ToReport) & ToReport;
    if (!lanes.empty()) lanes.front().output.settle();
    return hasEnded;
}

void MaxVuroProc::wakeAfterInterruption()
{
    if (std::exchange(wasInterrupted, false)) wake();
}

void MaxVuroProc::wake()
{
    if (state == ProcHalted) return;
    const bool isSync = control.priority == VuroPrioritySync;
    if (runsOnClock() || (!isSync && systhread_isaudiothread())) {
        waitsForClock = true;
        clock_fdelay(control.wakeClock, 0);
    } else if (isSync) {
        while (work(false)) {
        }
        announceOutput();
    } else {
        control.crew.wake(*this);
    }
}

bool MaxVuroProc::work(bool onWorker)
{
    again = true;
    if (pauses > 0 || systhread_mutex_trylock(turn) != 0) return false;
    again = false;
    for (Lane& lane : lanes) lane.output.shareWith(onWorker ? &settings.data->container : nullptr);
    const bool hasMore = takeTurn(onWorker);
    systhread_mutex_unlock(turn);
    if (onWorker) announceOutput();
    return hasMore || again;
}

bool MaxVuroProc::takeTurn(bool onWorker)
{
    if (!isValid || formatChanged) return false;
    if (State asked = ProcStart; state.compare_exchange_strong(asked, ProcRunning)) rewind();
    if (state == ProcHalted) return false;
    const Turn left = advance();
    for (Lane& lane : lanes)
        if (lane.output.takeCut()) control.resultWasCut = true;
    if (settings.outputBuffer || control.resultWasCut) qelem_set(control.reportQueue);
    if (left == Turn::More || formatChanged || state == ProcStart) return true;
    return !control.continuous && !endUnlessChanged(onWorker);
}

/** Whether the container still has the tracks that the engine reads and writes. */
bool MaxVuroProc::areTracksInPlace() const
{
    const auto isInPlace = [&](const TavoTrack* track) {
        return !track || track->owner == &settings.data->container;
    };
    return std::ranges::all_of(lanes, [&](const Lane& lane) {
        return isInPlace(lane.input.peekTrack()) && isInPlace(lane.output.peekTrack());
    });
}

/** Whether the output of a run holds other frames than its results: a paste has brought some along, together
    with those for the input. Returns true only once for each paste. In an output that another box writes,
    too, such frames are taken for that box's results. */
bool MaxVuroProc::takeOtherResults(const Lane& lane)
{
    return !control.sharesOutput && isRunning() && inputWasPasted && lane.output.hasFurtherFrames() &&
           inputWasPasted.exchange(false);
}

/** Ends a run that has used up its input. Returns false if the input was changed meanwhile, so that the run
    has to start again. */
bool MaxVuroProc::endUnlessChanged(bool onWorker)
{
    {
        std::optional<TavoReadGuard> guard;
        if (onWorker) {
            // A change of the container holds this lock until the tracks' listeners have heard of it.
            guard.emplace(settings.data->container.lock);
            if (!areTracksInPlace()) requestSetup();
        }
        if (std::ranges::any_of(lanes, [this](const Lane& lane) { return takeOtherResults(lane); })) {
            isChanged = true;
            restart();
        }
        State running = ProcRunning;
        if (formatChanged || !state.compare_exchange_strong(running, ProcHalted)) return false;
    }
    finish();
    reportEnd();
    return true;
}

void MaxVuroProc::reportEnd()
{
    if (systhread_ismainthread()) lanes.front().output.settle();
    ending = ToReport | Finished;
    qelem_set(control.reportQueue);
}

/** Has the box send new output during a run. The output at the end of a run is sent with its report. */
void MaxVuroProc::announceOutput()
{
    if (control.hasOutput() && state != ProcHalted) clock_fdelay(control.outputClock, 0);
}

void MaxVuroProc::inputTrackChanged(void* engine, TavoTrack* track, int, int, uint32_t flags)
{
    static_cast<MaxVuroProc*>(engine)->inputChanged(track, flags);
}

void MaxVuroProc::requestSetup()
{
    formatChanged = true;
    qelem_set(control.updateQueue);
}

void MaxVuroProc::streamAttributesChanged(Vuro*, Vuro::Attr*)
{
    requestSetup();
}

void MaxVuroProc::signalError(Vuro*, std::string message)
{
    object_error(control.object, "%s", message.c_str());
}

void MaxVuroProc::signalWarning(Vuro*, std::string message)
{
    object_warn(control.object, "%s", message.c_str());
}
