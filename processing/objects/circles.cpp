// Boxes in a circle: the output of each is the input of the next, and that of the last is the first one's.
//
// Were they all to follow their inputs, they would set each other up, or start each other's runs, without end.
// Circles are looked for when they matter, among the boxes as they stand now. All of this is for the main thread.

#include "processing/objects/common.h"

#include "core/container/tracks.h"

#include <algorithm>

namespace {

std::vector<TavoProcBox*> boxes;

/** A track index of the container of a name, or the buffer~ objects of that name. */
struct Place
{
    t_symbol* name;
    int track;

    bool operator==(const Place&) const = default;
};

Place inputOf(const TavoProcBox* x)
{
    TavoReadGuard guard(x->data->container.lock);
    return {x->data->name, tavoProc_inputTrackIndex(x)};
}

Place outputOf(const TavoProcBox* x)
{
    if (t_symbol* name = x->control->outputBuffers.name; name && name->s_thing) return {name, VuroAudioInput};
    TavoReadGuard guard(x->data->container.lock);
    return {x->data->name, tavoContainer_getTrackIndex(&x->data->container, x->outputName)};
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

bool tavoProc_isInCircle(const TavoProcBox* x, bool ofContinuous)
{
    if (!x->data) return false;
    std::vector<TavoProcBox*> others = boxes;
    std::erase_if(others, [=](const TavoProcBox* box) {
        return box == x || box->engines.empty() || box->isOffline ||
               (ofContinuous && !box->control->continuous);
    });
    const Place input = inputOf(x);
    for (std::vector<Place> reached = {outputOf(x)}; !reached.empty();) {
        const Place place = reached.back();
        reached.pop_back();
        if (place.track == -1) continue;
        for (TavoProcBox*& box : others) {
            if (!box || inputOf(box) != place) continue;
            if (reached.emplace_back(outputOf(std::exchange(box, nullptr))) == input) return true;
        }
    }
    return false;
}
