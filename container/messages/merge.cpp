// "merge" puts tracks side by side, on top of one another or in the order of their times; "join" puts one
// behind the other.
//
// Both copy the first track into a new one that has room for all, and then the other tracks into it. Only
// then does the container change: the new track is added, or replaces the first track while the other tracks
// are removed.

#include "container/data/predefined.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "core/container/trackTitle.h"
#include "core/container/tracks.h"
#include "core/track/alignment.h"
#include "core/track/copies.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/losses.h"
#include "core/track/time.h"

#include <algorithm>
#include <climits>
#include <string>

namespace {

struct Source
{
    TavoTrack* track;
    int trackIndex;
};

/** The arguments of both messages: "buffer track tracks … @bufferindex b … @name n @keep k @mode m".
    The number of the current buffer isn't typed: the box puts it in front. */
struct Request
{
    TavoArgs& args;
    int buffer = 0;                   // the buffer of the first track, which gets the result
    std::vector<Source> sources = {}; // the first track and all further ones that exist
    t_symbol* name;
    t_symbol* mode = nullptr;
    bool joins = false; // for "join", which has no modes, and needs a second track
    bool keep = true;   // false: the source tracks are removed, or emptied if they are predefined
};

/** Takes the option that tells the buffers of the tracks: one for all, or one for each track. False after an
    error. */
bool takeBuffers(TavoArgs& args, std::vector<int>* buffers)
{
    for (const t_atom& atom : tavoArgs_takeOption(args, "@bufferindex")) {
        buffers->push_back(tavoArgs_readBuffer(args, atom));
        if (buffers->back() == TavoInvalid) return false;
    }
    return true;
}

/** False after an error. */
bool read(Request& request, const TavoContainer* container)
{
    TavoArgs& args = request.args;
    int current, trackIndex;
    if (!tavoArgs_getSlot(args, &current, &trackIndex)) return false;
    std::vector<int> buffers;
    if (!takeBuffers(args, &buffers)) return false;
    const auto bufferOf = [&](size_t track) {
        if (buffers.size() == 1) return buffers[0];
        return track < buffers.size() ? buffers[track] : current;
    };
    if (const auto name = tavoArgs_takeOption(args, "@name"); !name.empty() && name[0].a_type == A_SYM)
        request.name = name[0].a_w.w_sym;
    if (!request.joins)
        if (const auto mode = tavoArgs_takeOption(args, "@mode"); !mode.empty() && mode[0].a_type == A_SYM)
            request.mode = mode[0].a_w.w_sym;
    if (!tavoArgs_takeSwitch(args, "@keep", &request.keep)) return false;
    tavoArgs_warnOptions(args);
    if (!tavoArgs_require(args, request.joins ? 1 : 0)) return false;

    request.buffer = bufferOf(0);
    for (size_t i = 0;; i++) {
        if (trackIndex != TavoInvalid)
            if (TavoTrack* track = tavoContainer_getTrack(container, bufferOf(i), trackIndex))
                request.sources.push_back({track, trackIndex});
        if (args.count() < 1) return true;
        trackIndex = tavoArgs_getTrack(args);
    }
}

/** The size of all sources together. */
struct Extent
{
    int64_t frames = 0, rows = 0, cols = 0; // the sums over all sources
    int capacity = 0, mostRows = 0, mostCols = 0;
    bool compatible = true; // all sources are compatible with the first
};

Extent measure(const std::vector<Source>& sources)
{
    Extent all;
    for (const Source& source : sources) {
        const TavoTrack* track = source.track;
        all.frames += track->size;
        all.rows += track->rows;
        all.cols += track->cols;
        all.capacity = std::max(all.capacity, track->capacity);
        all.mostRows = std::max(all.mostRows, track->rows);
        all.mostCols = std::max(all.mostCols, track->cols);
        all.compatible = all.compatible && tavoTrack_isCompatible(sources[0].track, track);
    }
    return all;
}

/** The first track with its frames in another shape; NULL when no track can be so large. */
TavoTrack* convert(const TavoTrack* first, int64_t capacity, int64_t rows, int64_t cols)
{
    if (std::max({capacity, rows, cols}) >= INT_MAX) return nullptr;
    return tavoTrack_newConverted(first, int(capacity), int(rows), int(cols), first->extraType,
                                  first->timeTags != nullptr, first->varRows != nullptr, first->ringTail);
}

/** Room for a number of frames and for as many more, unless the largest source has room for them. */
int64_t capacityFor(int64_t frames, const Extent& all)
{
    if (frames <= all.capacity) return all.capacity;
    return std::max(frames, std::min<int64_t>(2 * frames, INT_MAX - 1));
}

/** Appends frames until the track has n, with the times of the other track's frames. */
void appendFramesLike(TavoTrack* track, const TavoTrack* other, int n)
{
    const int first = track->size;
    if (n <= first) return;
    tavoTrack_appendFrames(track, n - first);
    tavoTrack_commit(track);
    if (!track->timeTags) return;
    // From the last frame back: the new frames all have the time of the old end, and no frame can get a later time
    // than the one behind it.
    for (int i = n - 1; i >= first; i--) tavoTrack_setTimeClamped(track, i, tavoTrack_getFrameTime(other, i));
}

/** Copies the matrices of one track into those of another from a row and column on. */
void copyMatrices(TavoTrack* track, const TavoTrack* from, int row, int col)
{
    if (!from->data) return;
    appendFramesLike(track, from, from->size);
    for (int i = 0; i < from->size; i++) {
        const int rows = from->varRows ? from->varRows[tavoTrack_ringIndex(from, i)] : from->rows;
        tavoTrack_growVarRows(track, i, row + rows, true);
        const float* values = tavoTrack_frameValues(from, i);
        float* place = tavoTrack_frameValues(track, i) + int64_t(row) * track->cols + col;
        for (int r = 0; r < rows; r++, values += from->cols, place += track->cols)
            std::copy_n(values, from->cols, place);
    }
}

// The ways to merge. Each answers the result, or NULL when out of memory.

TavoTrack* mergeCols(const std::vector<Source>& sources, const Extent& all)
{
    TavoTrack* merged = convert(sources[0].track, all.capacity, all.mostRows, all.cols);
    int col = sources[0].track->cols;
    for (size_t i = 1; merged && i < sources.size(); col += sources[i++].track->cols)
        copyMatrices(merged, sources[i].track, 0, col);
    return merged;
}

TavoTrack* mergeRows(const std::vector<Source>& sources, const Extent& all)
{
    TavoTrack* merged = convert(sources[0].track, all.capacity, all.rows, all.mostCols);
    int row = sources[0].track->rows;
    for (size_t i = 1; merged && i < sources.size(); row += sources[i++].track->rows)
        copyMatrices(merged, sources[i].track, row, 0);
    return merged;
}

TavoTrack* mergeTimes(const std::vector<Source>& sources, const Extent& all)
{
    TavoTrack* merged = convert(sources[0].track, capacityFor(all.frames, all), all.mostRows, all.mostCols);
    for (size_t i = 1; merged && i < sources.size(); i++) tavoTrack_mergeByTime(merged, sources[i].track);
    return merged;
}

/** The sample rate of the result: that of the first source that has frames and no time tags. */
double resultingRate(const std::vector<Source>& sources)
{
    const auto counts = [](const Source& source) {
        return source.track->size > 0 && !source.track->timeTags;
    };
    const auto found = std::ranges::find_if(sources, counts);
    return (found == sources.end() ? sources[0] : *found).track->sampleRate;
}

TavoTrack* joinAll(const std::vector<Source>& sources, const Extent& all)
{
    const double rate = resultingRate(sources);
    int64_t frames = 0;
    for (const Source& source : sources)
        frames += tavoTrack_framesToAppend(source.track, frames < 1, 1000 / rate);
    TavoTrack* joined = convert(sources[0].track, capacityFor(frames, all), all.mostRows, all.mostCols);
    if (joined && !joined->timeTags) tavoTrack_setSampleRate(joined, rate);
    for (size_t i = 1; joined && i < sources.size(); i++) {
        tavoTrack_appendTrack(joined, sources[i].track);
        tavoTrack_commit(joined);
    }
    return joined;
}

std::vector<t_symbol*> gatherColNames(const TavoContainer* container, const std::vector<Source>& sources)
{
    std::vector<t_symbol*> names;
    for (const auto& [track, index] : sources)
        for (int i = 0; i < track->cols; i++)
            names.push_back(tavoContainer_getTrackMxColName(container, index, i));
    return names;
}

bool isSpared(const Request& request, int trackIndex)
{
    return maxTavo_isPredefTrack(request.args.context.data, trackIndex);
}

void empty(TavoTrack* track)
{
    tavoTrack_clear(track);
    tavoTrack_changed(track);
}

/** Adds the result as a new track, for when the first track is predefined and must stay. */
int placeBeside(TavoContainer* container, const Request& request, TavoTrack* result)
{
    const Source& first = request.sources[0];
    const TavoTrackHold hold(first.track);
    const int index = tavoContainer_addTrack(container, request.buffer, result, request.name);
    if (index < 0) return index;
    empty(first.track);
    const t_symbol* name = tavoContainer_getTrackName(container, first.trackIndex);
    tavoContext_warn(request.args.context,
                     "Track %s is predefined. It can't be removed after merge whit @keep no",
                     name ? name->s_name : "<unnamed>");
    return index;
}

/** Replaces the first track by the result. When other buffers hold frames at that track index, the result
    gets a track index of its own instead, and the old one keeps its name. */
int placeInstead(TavoContainer* container, const Request& request, TavoTrack* result)
{
    const std::vector<Source>& sources = request.sources;
    std::vector<TavoTrack*> used;
    for (const Source& source : sources) used.push_back(source.track);
    const int first = sources[0].trackIndex;
    const bool isBeside = tavoContainer_getTrackIndex(container, request.name) < 0 &&
                          tavoContainer_holdsOtherFrames(container, first, used);
    const int index =
        isBeside ? tavoContainer_addTrack(container, request.buffer, result, request.name)
                 : tavoContainer_replaceTrack(container, request.buffer, first, result, TavoReplaceAlways);
    if (index < 0) return index;

    std::vector<TavoTrack*> gone;
    for (const Source& source : sources) {
        if (source.track == used[0] && !isBeside) continue;
        if (source.trackIndex == index || isSpared(request, source.trackIndex))
            empty(source.track);
        else
            gone.push_back(source.track);
    }
    tavoContainer_discardTracks(container, gone);
    if (tavoContainer_setTrackName(container, result->trackIndex, request.name) < 0)
        tavoContext_warn(request.args.context, "the result keeps its name (%s is already taken)",
                         request.name->s_name);
    return result->trackIndex;
}

/** Puts the result where it belongs and answers its track index, or -1. */
int place(TavoContainer* container, const Request& request, TavoTrack* result)
{
    if (request.keep) return tavoContainer_addTrack(container, request.buffer, result, request.name);
    return (isSpared(request, request.sources[0].trackIndex) ? placeBeside : placeInstead)(container, request,
                                                                                           result);
}

/** Whether the mode makes one frame of all frames with the same index. Such a frame keeps only the label of
    the first track. */
bool isSideBySide(const Request& request)
{
    return request.mode == gensym("mxcols") || request.mode == gensym("mxrows");
}

bool hasLabels(const TavoTrack* track)
{
    for (int i = 0; i < track->size; i++)
        if (const t_symbol* label = tavoTrack_getExtraSym(track, i); label && *label->s_name) return true;
    return false;
}

/** Warns of labels and time tags for which the result has no place. */
void warnOfLosses(const TavoContainer* container, const Request& request, const TavoTrack* result)
{
    TavoTrackLayout layout = TavoTrackLayout::of(result);
    layout.capacity = INT_MAX; // a ring drops its oldest frames without a warning
    std::string lost;
    for (const auto& [track, index] : request.sources) {
        TavoLosses losses = tavoTrack_findLosses(track, layout);
        if (isSideBySide(request) && track != request.sources[0].track && hasLabels(track))
            losses.set(TavoLossLabels);
        if (losses.any())
            lost += (lost.empty() ? "" : ", ") + tavoLosses_describe(losses) + " of track " +
                    tavoContainer_getTrackTitle(container, index);
    }
    if (!lost.empty()) tavoContext_warn(request.args.context, "merged frames have lost %s", lost.c_str());
}

/** Warns of sources with another sample rate than the result, whose frames get other times. */
void warnOfRates(const TavoContainer* container, const Request& request)
{
    if (request.sources[0].track->timeTags) return;
    const double rate = resultingRate(request.sources);
    std::string others;
    for (const auto& [track, index] : request.sources) {
        if (track->timeTags || track->size < 1 || float(track->sampleRate) == float(rate)) continue;
        others += " " + tavoContainer_getTrackTitle(container, index);
    }
    if (!others.empty())
        tavoContext_warn(request.args.context, "frames of%s are not resampled to %g Hz", others.c_str(),
                         rate);
}

/** Puts the result into the container and gives it column names. `result` is NULL when there was no memory
    for it. `sideBySide`: the sources that give the result its column names, in this order. */
TavoOutcome finish(TavoContainer* container, const Request& request, TavoTrack* result,
                   const std::vector<Source>& sideBySide)
{
    const auto colNames = gatherColNames(container, sideBySide);
    int index = -1;
    if (result) {
        const TavoTrackHold hold(result);
        warnOfRates(container, request);
        warnOfLosses(container, request, result);
        if (!result->timeTags) tavoTrack_setSampleRate(result, resultingRate(request.sources));
        index = place(container, request, result);
    }
    if (index < 0) return tavoBody_refuse(request.args, TavoOutOfMemory);
    tavoContainer_setTrackMxColNames(container, index, colNames.data(), int(colNames.size()));
    return {TavoContentChanged};
}

TavoOutcome merge(TavoContainer* container, const Request& request)
{
    const Extent all = measure(request.sources);
    const bool asCols = request.mode == gensym("mxcols");
    const bool byTime = !isSideBySide(request);
    if (byTime && request.mode && request.mode != gensym("time") && request.mode != gensym("elements"))
        return tavoBody_refuse(request.args, "invalid mode");
    if (byTime && (!request.sources[0].track->timeTags || !all.compatible))
        return tavoBody_refuse(request.args, "impossible to merge by time tracks of incompatible types");
    if (asCols) return finish(container, request, mergeCols(request.sources, all), request.sources);
    TavoTrack* merged = (byTime ? mergeTimes : mergeRows)(request.sources, all);
    return finish(container, request, merged, {request.sources[0]});
}

TavoOutcome join(TavoContainer* container, const Request& request)
{
    if (request.sources.size() < 2) return {};
    const Extent all = measure(request.sources);
    if (!all.compatible)
        return tavoBody_refuse(request.args, "impossible to join tracks of incompatible types");
    return finish(container, request, joinAll(request.sources, all), {request.sources[0]});
}

void run(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, const char* name,
         bool joins, TavoOutcome (*change)(TavoContainer* container, const Request& request))
{
    tavoBody_change(context, selector, ac, av, [=](TavoContainer* container, TavoArgs& args) {
        Request request{.args = args, .name = gensym(name), .joins = joins};
        if (!read(request, container)) return TavoOutcome();
        const bool isAddedByName = request.keep || isSpared(request, request.sources[0].trackIndex);
        if (isAddedByName && tavoArgs_refuseReservedName(args, request.name)) return TavoOutcome();
        return change(container, request);
    });
}

}

void maxTavo_merge(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    run(context, selector, ac, av, "merged", false, merge);
}

void maxTavo_join(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    run(context, selector, ac, av, "joined", true, join);
}
