// "splittrack" cuts a track into pieces at given times, "crop" keeps one span of it.

#include "container/data/predefined.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "container/messages/timeSpans.h"
#include "core/container/paste.h"
#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/record.h"
#include "core/track/time.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>
#include <span>
#include <string>

namespace {

constexpr double noTime = std::numeric_limits<double>::infinity();

/** What differs between "splittrack" and "crop". */
struct Message
{
    const char* name; // of the result, unless "@name" gives another one
    int mostTimes = INT_MAX;
    bool replacesNamesake = false; // the result replaces a track of the same name, unless that is its source
};

/** The arguments of both messages: "buffer track times … @bufferindex b @name n @keep k". */
struct Request
{
    TavoArgs& args;
    int buffer = 0;
    int trackIndex = 0;
    std::vector<double> times = {}; // ascending
    std::string name;
    bool keep = true;
    TavoTrack* source = nullptr;
};

/** False after an error. */
bool read(Request& request, const TavoContainer* container, int mostTimes)
{
    TavoArgs& args = request.args;
    if (!tavoArgs_getSlot(args, &request.buffer, &request.trackIndex)) return false;
    if (const auto buffer = tavoArgs_takeOption(args, "@bufferindex"); !buffer.empty()) {
        request.buffer = tavoArgs_readBuffer(args, buffer[0]);
        if (request.buffer == TavoInvalid) return false;
    }
    if (const auto name = tavoArgs_takeOption(args, "@name"); !name.empty() && name[0].a_type == A_SYM)
        request.name = name[0].a_w.w_sym->s_name;
    if (!tavoArgs_takeSwitch(args, "@keep", &request.keep)) return false;
    tavoArgs_warnOptions(args);
    request.source = tavoContainer_getTrack(container, request.buffer, request.trackIndex);
    if (!request.source || !tavoArgs_getSortedTimes(args, &request.times, mostTimes)) return false;
    if (tavoArgs_refuseRest(args)) return false;
    if (request.times.empty()) tavoBody_refuse(args, TavoMissingArgument);
    return !request.times.empty();
}

/** Runs `change`, which answers false when out of memory. */
template <typename Change>
void run(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, const Message& message,
         Change change)
{
    tavoBody_change(context, selector, ac, av, [=](TavoContainer* container, TavoArgs& args) {
        Request request{.args = args, .name = message.name};
        if (!read(request, container, message.mostTimes)) return TavoOutcome();
        if (message.replacesNamesake && request.keep &&
            tavoArgs_refuseReservedName(args, gensym(request.name.c_str())))
            return TavoOutcome();
        return change(container, request) ? TavoOutcome{TavoContentChanged}
                                          : tavoBody_refuse(args, TavoOutOfMemory);
    });
}

/** Copies the column names of the source's track index. */
void takeColNames(TavoContainer* container, int trackIndex, int source)
{
    tavoContainer_setColNameListAt(&container->colNames, trackIndex, &container->colNames, source);
}

/** New tracks, which are freed unless a container takes them. */
struct Pieces : std::vector<TavoTrack*>
{
    ~Pieces()
    {
        for (TavoTrack* piece : *this) tavoTrack_release(piece);
    }
};

bool cut(const Request& request, Pieces& pieces)
{
    double start = -noTime;
    for (size_t i = 0; i <= request.times.size(); i++) {
        const double end = i < request.times.size() ? request.times[i] : noTime;
        TavoTrack* piece = tavoTrack_copySpan(request.source, {.start = start, .end = end, .exact = true},
                                              request.source->capacity);
        if (!piece) return false;
        tavoTrack_retain(piece);
        pieces.push_back(piece);
        // With this end, joining the pieces again gives the frames their old times.
        if (std::isfinite(end))
            tavoTrack_setEndTime(piece, std::max(end - (std::isfinite(start) ? start : 0), 0.0));
        start = end;
    }
    return true;
}

/** Removes the source, or empties it if an object has declared it. */
void removeSource(TavoContainer* container, const Request& request)
{
    if (!maxTavo_isPredefTrack(request.args.context.data, request.trackIndex))
        return tavoContainer_discardTracks(container, {&request.source, 1});
    tavoTrack_clear(request.source);
    tavoTrack_changed(request.source);
}

/** Whether a track index has the column names of the source. */
bool hasColNames(const TavoContainer* container, const Request& request, int index)
{
    for (int i = 0; i < request.source->cols; i++)
        if (tavoContainer_getTrackMxColName(container, index, i) !=
            tavoContainer_getTrackMxColName(container, request.trackIndex, i))
            return false;
    return true;
}

t_symbol* nameOfPiece(const Request& request, size_t piece)
{
    return gensym((request.name + "-" + std::to_string(piece + 1)).c_str());
}

/** The index of the piece's namesake, which is the existing track that has its name, or -1. A track that an
    object has declared is no namesake, since it takes no pieces. */
int findNamesake(const TavoContainer* container, const Request& request, size_t piece)
{
    const int index = tavoContainer_getTrackIndex(container, nameOfPiece(request, piece));
    return index >= 0 && maxTavo_isPredefTrack(request.args.context.data, index) ? -1 : index;
}

/** Whether a piece can go into its namesake. That track must have no frames in this buffer, and its frames in
    other buffers must be of the same kind. */
bool fitsNamesake(const TavoContainer* container, const Request& request, const TavoTrack* piece, int index)
{
    const TavoTrack* track = tavoContainer_getTrack(container, request.buffer, index);
    if (!track || track == request.source || track->pendingSize > 0) return false;
    return !tavoContainer_holdsOtherFrames(container, index, {}) ||
           (tavoTrack_isCompatible(track, piece) && hasColNames(container, request, index));
}

/** Whether every piece that has a namesake fits it. Then the pieces go there, so several buffers that are
    split alike share their track indices. Otherwise no piece does, so the pieces of two tracks of a buffer
    never mix, even if a piece of the first track is empty. */
bool allFitNamesakes(const TavoContainer* container, const Request& request, const Pieces& pieces)
{
    for (size_t i = 0; i < pieces.size(); i++) {
        const int namesake = findNamesake(container, request, i);
        if (namesake >= 0 && !fitsNamesake(container, request, pieces[i], namesake)) return false;
    }
    return true;
}

/** Puts a piece into its namesake, or adds a track for it, which stays unnamed if the name is taken. Answers
    the track index, or -1 when out of memory. */
int placePiece(TavoContainer* container, const Request& request, TavoTrack* piece, t_symbol* name,
               int newIndex, bool intoNamesake)
{
    const int index = intoNamesake
                          ? tavoContainer_addTrack(container, request.buffer, piece, name)
                          : tavoContainer_insertTrack(container, request.buffer, newIndex, piece, name);
    if (index >= 0) takeColNames(container, index, request.trackIndex);
    return index;
}

/** Warns of pieces that got no name, since an older track with frames has it. */
void warnOfTakenNames(const TavoContainer* container, const Request& request, const Pieces& pieces)
{
    const auto isNameless = [container](const TavoTrack* piece) {
        return !tavoContainer_getTrackName(container, piece->trackIndex);
    };
    if (const int count = int(std::ranges::count_if(pieces, isNameless)))
        tavoContext_warn(request.args.context,
                         "%d of %d pieces have no name (others are called %s-1 and so on)", count,
                         int(pieces.size()), request.name.c_str());
}

bool split(TavoContainer* container, const Request& request)
{
    Pieces pieces;
    if (!cut(request, pieces)) return false;
    // No piece may come between the predefined tracks at the front.
    int next = std::max(request.trackIndex + 1, maxTavo_getPredefRun(request.args.context.data));
    const bool allFit = allFitNamesakes(container, request, pieces);
    for (size_t i = 0; i < pieces.size(); i++) {
        const int index = placePiece(container, request, pieces[i], nameOfPiece(request, i), next,
                                     allFit && findNamesake(container, request, i) >= 0);
        if (index < 0) {
            tavoContainer_discardTracks(container, std::span(pieces).first(i));
            return false;
        }
        next = std::max(next, index + 1);
    }
    warnOfTakenNames(container, request, pieces);
    if (!request.keep) removeSource(container, request);
    return true;
}

bool crop(TavoContainer* container, const Request& request)
{
    const double end = request.times.size() > 1 ? request.times[1] : noTime;
    TavoTrack* cropped = tavoTrack_copySpan(
        request.source, {.start = request.times[0], .end = end, .exact = true}, request.source->capacity);
    if (!cropped) return false;
    const TavoTrackHold hold(cropped);
    if (!request.keep)
        return tavoContainer_replaceTrack(container, request.buffer, request.trackIndex, cropped,
                                          TavoReplaceAlways) >= 0;
    t_symbol* name = gensym(request.name.c_str());
    const int index = tavoContainer_addTrack(container, request.buffer, cropped, name);
    if (index >= 0) takeColNames(container, index, request.trackIndex);
    return index >= 0;
}

}

void maxTavo_splitTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    run(context, selector, ac, av, {.name = "splitted"}, split);
}

void maxTavo_crop(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    run(context, selector, ac, av, {.name = "cropped", .mostTimes = 2, .replacesNamesake = true}, crop);
}
