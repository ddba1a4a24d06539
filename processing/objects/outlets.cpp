// What both classes send: frames, progress, and the ends of runs.
//
// What is to be sent is gathered under the control's lock and sent after it. Whoever receives it may free the
// box. The last frames and the last progress of a run leave with its report, so they come before "done".

#include "processing/objects/common.h"

#include "core/container/listeners.h"
#include "core/track/info.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <algorithm>

namespace {

struct News
{
    std::vector<std::pair<size_t, VuroFrameRange>> frames;
    std::vector<t_atom> progress;
    std::vector<std::pair<TavoTrackRef, double>> inputs; // and how much of each is read
};

VuroFrameRange takeNewFrames(VuroProcOutput* output)
{
    TavoTrack* track = output ? output->peekTrack() : nullptr;
    if (!track) return {};
    const VuroFrames frames(track);
    int64_t sent = output->framesOutput;
    if (sent >= frames.end() || !output->framesOutput.compare_exchange_strong(sent, frames.end())) return {};
    const int64_t first = std::max(sent, frames.first);
    return {TavoTrackRef(track), first, int(frames.end() - first)};
}

News gatherNews(TavoProcBox* x)
{
    MaxVuroProcControl& control = *x->control;
    const VuroProgress kind = control.progressOutput;
    const bool isProcess = x->ofClass->kind == TavoClientProcess;
    const bool sendsData = control.dataOutput && control.host.getGraph().top();
    News news;
    if (!sendsData && kind == VuroProgress::Off) return news;

    std::lock_guard guard(control.lock);
    for (size_t i = 0; i < x->engines.size(); i++) {
        MaxVuroProc& engine = *x->engines[i];
        if (sendsData)
            if (VuroFrameRange range = takeNewFrames(engine.output()); range.count > 0)
                news.frames.emplace_back(i, range);
        if (kind != VuroProgress::Off) news.progress.push_back(tavoAtom_fromFloat(engine.getProgress(kind)));
        // A track that is being recorded has no progress, and is not ours to commit.
        if (isProcess && !control.continuous && engine.inputTrack())
            news.inputs.emplace_back(engine.inputTrack(), engine.getProgress(VuroProgress::Input));
    }
    if (kind == VuroProgress::Index && news.progress.size() == 1)
        news.progress[0] = tavoAtom_fromLong(tavoAtom_getInt(news.progress[0]));
    return news;
}

void send(void* outlet, const std::vector<t_atom>& atoms)
{
    if (!atoms.empty()) outlet_atoms(outlet, std::min<long>(std::ssize(atoms), MAX_LIST_ATOMS), atoms.data());
}

}

bool tavoProc_outputFrames(TavoProcBox* x, size_t engine, const VuroFrameRange& range)
{
    const TavoWeakObject alive(x);
    outlet_int(x->bufferOutlet, t_atom_long(engine) + 1);
    const auto size = size_t(tavoTrack_frameSize(range.track.get()));
    std::vector<t_atom> atoms;
    for (int64_t frame = range.first; alive && frame < range.first + range.count; frame++) {
        const VuroFrames frames(range.track.get());
        if (!range.isPadding && (frame < frames.first || frame >= frames.end())) continue;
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
    tavoTrack_setInfo(track, key, &value);
    tavoTrack_changed(track);
}

void tavoProc_outputTick(TavoProcBox* x)
{
    const News news = gatherNews(x);
    if (const TavoClientContainer container(&x->client); container && !news.inputs.empty()) {
        if (container.get()->lock.tryLockRead()) {
            for (const auto& [track, share] : news.inputs) tavoProc_showProgress(track.get(), share);
            container.get()->lock.unlock();
        }
    }
    for (const auto& [engine, range] : news.frames)
        if (!tavoProc_outputFrames(x, engine, range)) return;
    send(x->progressOutlet, news.progress);
}

void tavoProc_report(TavoProcBox* x)
{
    MaxVuroProcControl& control = *x->control;
    std::vector<size_t> ended;
    for (size_t i = 0; i < x->engines.size(); i++)
        if (x->engines[i]->takeReport()) ended.push_back(i);
    if (control.contentChanged.exchange(false) && x->data) {
        control.ownedTrack.changed = -1;
        tavoContainer_notify(&x->data->container, TavoContentChanged, -1, -1);
    }
    if (ended.empty()) return;
    const TavoWeakObject alive(x);
    clock_unset(control.outputClock);
    tavoProc_outputTick(x);
    if (alive) x->ofClass->report(x, ended);
}
