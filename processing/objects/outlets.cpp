// Sends what `tavo.process` and `tavo.model` have in common: frames, progress, and the ends of runs.
//
// Data are gathered while the control's lock is held, and sent after it was released, because a patch may
// free the box in answer. The last frames and the last progress of a run are sent with its report, so they
// come before "done". The container's listeners are notified once, when the last engine has ended.

#include "processing/objects/common.h"

#include "core/container/listeners.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <algorithm>

namespace {

struct News
{
    std::vector<std::pair<int, VuroFrameRange>> frames; // each with the index of its buffer
    std::vector<t_atom> progress;
};

VuroFrameRange takeNewFrames(VuroProcOutput& output)
{
    TavoTrack* track = output.peekTrack();
    if (!track) return {};
    const VuroFrames frames(track);
    int64_t sent = output.framesOutput;
    if (sent >= frames.end() || !output.framesOutput.compare_exchange_strong(sent, frames.end())) return {};
    const int64_t first = std::max(sent, frames.first);
    return {TavoTrackRef(track), first, int(frames.end() - first)};
}

/** The input tracks, each with the share of it that has been read. Only a run that is still going shows less
    than 1: however it ends, the views show no progress afterwards. */
std::vector<std::pair<TavoTrackRef, double>> gatherInputProgress(TavoProcBox* x)
{
    MaxVuroProcControl& control = *x->control;
    std::vector<std::pair<TavoTrackRef, double>> inputs;
    std::lock_guard guard(control.lock);
    for (const auto& engine : x->engines) {
        const double share = engine->getProgress(VuroProgress::Input);
        const bool isShown = control.hasOutput() && share < 1;
        const TavoTrackRef track(isShown ? engine->trackInProgress() : nullptr);
        const TavoTrackRef before = std::exchange(engine->showsProgress, track);
        if (before && before.get() != track.get()) inputs.emplace_back(before, 1);
        if (track) inputs.emplace_back(track, share);
    }
    return inputs;
}

/** Shows how much of the inputs has been read. If the container is locked, this is left to the next tick, so
    that the scheduler thread doesn't wait. */
void showInputProgress(TavoProcBox* x)
{
    const TavoClientContainer container(&x->client);
    if (!container || !container.get()->lock.tryLockRead()) return;
    for (const auto& [track, share] : gatherInputProgress(x)) tavoProc_showProgress(track.get(), share);
    container.get()->lock.unlock();
}

News gatherNews(TavoProcBox* x)
{
    MaxVuroProcControl& control = *x->control;
    const VuroProgress kind = control.progressOutput;
    const bool sendsData = control.dataOutput && control.host.getGraph().top();
    News news;
    if (!control.hasOutput()) return news;

    std::lock_guard guard(control.lock);
    for (const auto& engine : x->engines) {
        if (sendsData)
            engine->forOutputs([&](int buffer, VuroProcOutput& output) {
                if (VuroFrameRange range = takeNewFrames(output); range.count > 0)
                    news.frames.emplace_back(buffer, range);
            });
        if (kind != VuroProgress::Off) news.progress.push_back(tavoAtom_fromFloat(engine->getProgress(kind)));
    }
    if (kind == VuroProgress::Index && news.progress.size() == 1)
        news.progress[0] = tavoAtom_fromLong(tavoAtom_getInt(news.progress[0]));
    return news;
}

void tellContainer(TavoProcBox* x, TavoContainerEvent event)
{
    if (!x->data) return;
    x->isNotifying = true;
    tavoContainer_notify(&x->data->container, event, -1, -1);
    x->isNotifying = false;
}

void send(void* outlet, const std::vector<t_atom>& atoms)
{
    if (!atoms.empty()) outlet_atoms(outlet, std::min<long>(std::ssize(atoms), MAX_LIST_ATOMS), atoms.data());
}

/** Warns that a track doesn't fit the result, once for each run and not for each buffer. */
void warnOfCut(TavoProcBox* x)
{
    if (!x->control->resultWasCut.exchange(false) || std::exchange(x->toldOfCut, true)) return;
    object_warn(
        x->object(),
        "track %s doesn't fit the result: remove it, or give it the size, columns and time tags of the "
        "result",
        x->outputName->s_name);
}

}

bool tavoProc_outputFrames(TavoProcBox* x, int buffer, const VuroFrameRange& range)
{
    const TavoWeakObject alive(x);
    outlet_int(x->bufferOutlet, buffer + 1);
    std::vector<t_atom> atoms;
    for (int64_t frame = range.first; alive && frame < range.first + range.count; frame++) {
        const VuroFrames frames(range.track.get());
        if (!range.isPadding && (frame < frames.first || frame >= frames.end())) continue;
        const int32_t* rows = range.isPadding ? nullptr : frames.varRows(frame);
        // A frame without rows is sent as one of zeros, so that a patch answers each frame.
        const int numRows = rows ? std::clamp(*rows, 1, std::max(range.track->rows, 1)) : range.track->rows;
        const auto size = size_t(numRows) * size_t(range.track->cols);
        atoms.clear();
        if (range.track->timeTags) atoms.push_back(tavoAtom_fromFloat(*frames.timeTags(frame)));
        for (size_t i = 0; i < size; i++)
            atoms.push_back(tavoAtom_fromFloat(range.isPadding ? 0 : frames.values(frame)[i]));
        send(x->dataOutlet, atoms);
    }
    return bool(alive);
}

void tavoProc_showProgress(TavoTrack* track, double share)
{
    static t_symbol* const key = gensym("progress");
    if (double shown; tavoTrack_getInfoFloat(track, key, &shown) && shown == share) return;
    const t_atom value = tavoAtom_fromFloat(share);
    const TavoGateGuard gate(track); // another box's worker may be writing to this track
    tavoTrack_setInfo(track, key, &value);
    tavoTrack_changed(track);
}

void tavoProc_outputTick(TavoProcBox* x)
{
    const News news = gatherNews(x);
    showInputProgress(x);
    for (const auto& [buffer, range] : news.frames)
        if (!tavoProc_outputFrames(x, buffer, range)) return;
    send(x->progressOutlet, news.progress);
}

void tavoProc_report(TavoProcBox* x)
{
    MaxVuroProcControl& control = *x->control;
    warnOfCut(x);
    std::vector<size_t> ended = std::exchange(x->endedWithoutInput, {});
    std::ranges::sort(ended);
    for (size_t i = 0; i < x->engines.size(); i++)
        if (x->engines[i]->takeReport()) ended.push_back(i);
    const bool isOver = !ended.empty() && std::ranges::none_of(x->engines, &MaxVuroProc::isRunning);
    if (control.contentChanged.exchange(false)) {
        control.ownedTracks.changed = -1;
        tellContainer(x, TavoContentChanged);
    } else if (isOver) {
        tellContainer(x, TavoAllTracksContentChanged); // no new tracks, so views keep their zoom
    }
    if (ended.empty()) return;
    const TavoWeakObject alive(x);
    clock_unset(control.outputClock);
    tavoProc_outputTick(x);
    if (alive) x->ofClass->report(x, ended);
}
