// The engines of a box: one for each buffer. An engine has its own copies of the modules, with the settings
// that the user has made for that buffer. So it follows the buffer when others are inserted, moved or
// removed.

#include "processing/objects/common.h"

#include <max/max.h>

#include <algorithm>

namespace {

constexpr size_t noEngine = SIZE_MAX;

/** Which engine belongs to each buffer: the one whose input track stands there now, or else the one that was
    there, as when the inputs are buffer~ objects, which don't move with the buffers. Engines that are left
    over come behind the last buffer. The caller must hold the container's lock. */
std::vector<size_t> assignEngines(TavoProcBox* x, size_t buffers)
{
    std::vector<size_t> engineOf(buffers, noEngine), others;
    const auto assign = [&](size_t engine, size_t buffer) {
        const bool isFree = buffer < buffers && engineOf[buffer] == noEngine;
        if (isFree) engineOf[buffer] = engine;
        return isFree;
    };
    for (size_t i = 0; i < x->engines.size(); i++) {
        const TavoTrack* track = x->engines[i]->source.find(&x->data->container);
        if (!track || !assign(i, size_t(track->bufferIndex))) others.push_back(i);
    }
    for (const size_t i : others)
        if (!assign(i, i)) engineOf.push_back(i);
    return engineOf;
}

/** Puts the engines into another order, with a new one where it names none. */
void reorderEngines(TavoProcBox* x, const std::vector<size_t>& order)
{
    std::vector<std::unique_ptr<MaxVuroProc>> engines(order.size());
    for (size_t i = 0; i < order.size(); i++)
        if (order[i] == noEngine) engines[i] = x->ofClass->newEngine(*x->control);
    {
        std::lock_guard guard(x->control->lock);
        for (size_t i = 0; i < order.size(); i++)
            if (order[i] != noEngine) engines[i] = std::move(x->engines[order[i]]);
        x->engines = std::move(engines);
    }
    for (size_t i = 0; i < order.size(); i++) x->engines[i]->moveTo(int(i));
}

}

void tavoProc_keepEngines(TavoProcBox* x, size_t count)
{
    while (x->engines.size() > count) {
        if (x->engines.back()->close()) {
            x->endedWithoutInput.push_back(x->engines.size() - 1);
            qelem_set(x->control->reportQueue);
        }
        std::unique_lock guard(x->control->lock);
        const auto gone = std::move(x->engines.back());
        x->engines.pop_back();
        guard.unlock();
        if (gone->showsProgress) tavoProc_showProgress(gone->showsProgress.get(), 1);
    }
    while (x->engines.size() < count) {
        auto made = x->ofClass->newEngine(*x->control);
        std::lock_guard guard(x->control->lock);
        x->engines.push_back(std::move(made));
    }
}

void tavoProc_followBuffers(TavoProcBox* x)
{
    TavoContainer* container = &x->data->container;
    size_t buffers;
    std::vector<size_t> order;
    {
        TavoReadGuard guard(container->lock);
        buffers = size_t(container->numBuffers);
        order = assignEngines(x, buffers);
    }
    // In a sorted order all engines have kept their places, and at most new ones come behind them.
    if (!std::is_sorted(order.begin(), order.end())) reorderEngines(x, order);
    tavoProc_keepEngines(x, buffers);
    TavoReadGuard guard(container->lock);
    const int input = tavoProc_inputTrackIndex(x);
    for (size_t i = 0; i < x->engines.size(); i++)
        if (TavoFollowedTrack& source = x->engines[i]->source; !source.find(container))
            source = TavoFollowedTrack(tavoContainer_getTrack(container, int(i), input));
}
