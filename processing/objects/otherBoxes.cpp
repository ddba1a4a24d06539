// How boxes get in each other's way: two may write into one track, and several may form a circle, in which
// the output of each box is the input of the next, and the output of the last is the input of the first.
//
// If all boxes of a circle followed their inputs, they would set each other up, or start each other's runs,
// without end. Circles are searched when it matters, among the present settings of all boxes. All of this is
// for the main thread.

#include "processing/objects/common.h"

#include <max/console.h>

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

std::vector<TavoProcBox*> boxes;

/** What a box reads or writes, sorted by address: a track of the first buffer, or several buffer~ objects and
    their common name. */
using Places = std::vector<const void*>;

bool meet(const Places& a, const Places& b)
{
    return std::ranges::any_of(a, [&](const void* place) { return std::ranges::binary_search(b, place); });
}

/** The input and the output of a box. */
struct Link
{
    Places input;
    Places output;
};

Places placeOf(const TavoTrack* track)
{
    return track ? Places{track} : Places();
}

/** The buffer~ objects that the box's engines use, and their common name. Single objects are listed because a
    box that writes to "c.2" changes nothing for a box that reads "c.1". */
Places placesOf(const TavoProcBox* x, const AudioBufferArrayRef* family)
{
    Places places = {family->name};
    const int first = x->selectedOnly ? std::max(x->bufferIndex, 0) : 0;
    const int end = x->selectedOnly ? first + 1 : x->data->container.numBuffers;
    for (int i = first; i < end; i++)
        if (const t_buffer_obj* buffer = audioBufferArrayRef_peekBuffer(family, i);
            !audioBufferArray_isPlaceholder(buffer))
            places.push_back(buffer);
    std::ranges::sort(places);
    return places;
}

/** The link that the box's settings ask for. */
Link wantedLink(const TavoProcBox* x)
{
    const TavoContainer* container = &x->data->container;
    TavoReadGuard guard(container->lock);
    const int input = tavoProc_inputTrackIndex(x);
    const AudioBufferArrayRef* written = &x->control->outputBuffers;
    return {input == VuroAudioInput ? placesOf(x, &x->data->audioBuffers)
                                    : placeOf(tavoContainer_getTrack(container, 0, input)),
            written->name && written->name->s_thing
                ? placesOf(x, written)
                : placeOf(tavoContainer_getTrackByName(container, 0, x->outputName))};
}

/** The link that the box has now. It keeps its old tracks until its next update, even if they were renamed or
    removed. */
Link boundLink(TavoProcBox* x)
{
    std::lock_guard guard(x->control->lock);
    MaxVuroProc& engine = *x->engines.front();
    return {placeOf(engine.inputTrack()), placeOf(engine.output() ? engine.output()->peekTrack() : nullptr)};
}

/** The track of the first buffer that the box writes, or NULL. */
const TavoTrack* writtenTrack(TavoProcBox* x)
{
    std::lock_guard guard(x->control->lock);
    const VuroProcOutput* output = x->engines.empty() ? nullptr : x->engines.front()->output();
    return output ? output->peekTrack() : nullptr;
}

bool isRunning(const TavoProcBox* x)
{
    return x->control->continuous || std::ranges::any_of(x->engines, &MaxVuroProc::isRunning);
}

/** Notes for each box that writes into the track whether results of another box may be there. They may if
    another of these boxes is running, or was running at some time since the box was started. */
void noteOtherResults(const TavoTrack* track)
{
    std::vector<TavoProcBox*> writers;
    std::ranges::copy_if(boxes, std::back_inserter(writers),
                         [=](TavoProcBox* box) { return track && writtenTrack(box) == track; });
    for (TavoProcBox* box : writers) {
        const bool isJoined = std::ranges::any_of(
            writers, [=](const TavoProcBox* other) { return other != box && isRunning(other); });
        // After a change of the container, other boxes may get this track only in a moment: they are known by
        // its name.
        const bool hasOthers = std::ranges::any_of(boxes, [=](const TavoProcBox* other) {
            return other != box && other->data == box->data && other->outputName == box->outputName;
        });
        std::atomic<bool>& shares = box->control->sharesOutput;
        shares = isJoined || (shares && hasOthers);
    }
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

TavoProcBox* tavoProc_findOtherWriter(const TavoProcBox* x, const TavoTrack* track)
{
    const auto found = std::ranges::find_if(
        boxes, [&](TavoProcBox* box) { return track && box != x && writtenTrack(box) == track; });
    return found != boxes.end() ? *found : nullptr;
}

void tavoProc_noteSharing(TavoProcBox* x)
{
    const TavoTrack* track = writtenTrack(x);
    noteOtherResults(track);
    const TavoProcBox* other = tavoProc_findOtherWriter(x, track);
    const bool isMistake = other && !x->isNamed && !other->isNamed &&
                           std::ranges::find(boxes, other) < std::ranges::find(boxes, x);
    if (std::exchange(x->toldOfSharing, isMistake) || !isMistake) return;
    object_warn(x->object(), "track %s is written by another box: give this one a @name",
                x->outputName->s_name);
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
    for (std::vector<Places> reached = {own.output}; !reached.empty();) {
        const Places places = std::move(reached.back());
        reached.pop_back();
        for (Link& link : links) {
            if (!meet(places, link.input)) continue;
            if (meet(link.output, own.input)) return true;
            reached.push_back(std::exchange(link, {}).output); // cleared, so that each link is followed once
        }
    }
    return false;
}
