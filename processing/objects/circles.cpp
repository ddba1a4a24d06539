// Boxes in a circle: the output of each is the input of the next, and that of the last is the first one's.
//
// Were they all to follow their inputs, they would set each other up, or feed each other's runs, without end.
// Circles are looked for when they matter, among the boxes as they stand now. All of this is for the main thread.

#include "processing/objects/common.h"

#include "core/container/tracks.h"

#include <algorithm>
#include <utility>

namespace {

std::vector<TavoProcBox*> boxes;

/** From where to where a box works. Each end is a track of the first buffer, the name of buffer~ objects, or NULL. */
struct Link
{
    const void* input;
    const void* output;
};

/** As the box's settings have it. */
Link wantedLink(const TavoProcBox* x)
{
    const TavoContainer* container = &x->data->container;
    TavoReadGuard guard(container->lock);
    const int input = tavoProc_inputTrackIndex(x);
    Link link = {tavoContainer_getTrack(container, 0, input),
                 tavoContainer_getTrackByName(container, 0, x->outputName)};
    if (input == VuroAudioInput) link.input = x->data->name;
    if (const t_symbol* name = x->control->outputBuffers.name; name && name->s_thing) link.output = name;
    return link;
}

/** A box goes on with its old tracks until its update comes, also when they were renamed or removed. */
Link boundLink(TavoProcBox* x)
{
    std::lock_guard guard(x->control->lock);
    MaxVuroProc& engine = *x->engines.front();
    return {engine.inputTrack(), engine.output() ? engine.output()->peekTrack() : nullptr};
}

bool isRunning(const TavoProcBox* x)
{
    return x->control->continuous || std::ranges::any_of(x->engines, &MaxVuroProc::isRunning);
}

}

void tavoProc_enlist(TavoProcBox* x)
{
    boxes.push_back(x);
}

void tavoProc_delist(TavoProcBox* x)
{
    std::erase(boxes, x);
}

bool tavoProc_isInCircle(const TavoProcBox* x, bool ofRunning)
{
    if (!x->data) return false;
    std::vector<Link> links;
    for (TavoProcBox* box : boxes) {
        if (box == x || box->engines.empty() || !(ofRunning ? isRunning(box) : !box->isOffline)) continue;
        links.push_back(wantedLink(box));
        if (ofRunning) links.push_back(boundLink(box));
    }
    const Link own = wantedLink(x);
    for (std::vector<const void*> reached = {own.output}; !reached.empty();) {
        const void* place = reached.back();
        reached.pop_back();
        for (Link& link : links) {
            if (!place || link.input != place) continue;
            if (link.output && link.output == own.input) return true;
            reached.push_back(std::exchange(link, {}).output); // each is followed once
        }
    }
    return false;
}
