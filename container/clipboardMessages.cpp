// Copy, cut and paste of a track or of a whole buffer, and new tracks and buffers from the clipboard.
//
// Tracks and buffers have the same commands. A track of -1 stands for the whole buffer.
#include "container/arguments.h"
#include "container/clipboard.h"
#include "container/messageBodies.h"
#include "container/tavoObj.h"
#include "core/atomValues.h"
#include "core/containerBuffers.h"
#include "core/containerListeners.h"
#include "core/containerPaste.h"
#include "core/containerTracks.h"
#include "core/trackCopy.h"
#include "core/trackFrames.h"
#include "core/trackListeners.h"
#include "core/trackTime.h"

#include <algorithm>

namespace {

// Turns clipboard messages into calls of the `tavoObj_` clipboard functions. A copy, cut or paste
// first resolves its arguments to a Place while the container is locked, then lets go of the lock
// and passes on buffer, track, start and duration. The message gives a start and an end, from
// which the duration is computed here. Commands that make a new track or buffer begin with the
// clipboard's content instead and report an error when it has none. Where clipboard and container
// are locked together, the clipboard comes first.
enum class Target
{
    Track,
    Buffer
};

/** The place that a command begins with. */
struct Place
{
    int buffer = 0;
    int trackIndex = -1;
};

/** Takes the place; the container is locked. False after an error. */
bool takePlace(TavoArgs& args, Target target, Place* place)
{
    // A track command gets both indices from its arguments. A buffer command needs at least one
    // argument, takes just the buffer from it and leaves `trackIndex` at -1, which later code
    // tests to tell the two apart.
    if (target == Target::Track) return tavoArgs_getSlot(args, &place->buffer, &place->trackIndex);
    if (!tavoArgs_require(args, 1)) return false;
    place->buffer = tavoArgs_getBuffer(args);
    return place->buffer != TavoInvalid;
}

// The caller holds the lock, and `place` comes from a successful takePlace under that same lock,
// so its indices still fit the container.
double lastTime(const TavoContainer* container, const Place& place)
{
    if (place.trackIndex < 0) return tavoContainer_getBufferLastTime(container, place.buffer);
    return tavoTrack_getLastTime(tavoContainer_getTrack(container, place.buffer, place.trackIndex));
}

/** "[start] [end]" */
void copy(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Target target, bool cut)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    Place place;
    double last, start = 0;
    {
        TavoReadGuard guard(container->lock);
        if (!takePlace(args, target, &place)) return;
        last = lastTime(container, place);
    }
    // A missing number leaves its variable as it was, so the range defaults to everything from 0
    // to `last`. With `last` at 1000, "200 700" gives start 200 and duration 500, "200" alone
    // gives duration 800, and the reversed "700 200" gives 0 instead of -500.
    double end = last;
    tavoArgs_getNumber(args, &start);
    const bool toEnd = !tavoArgs_getNumber(args, &end);
    const double duration = std::max(end - start, 0.0);
    if (!cut) {
        // The last argument compares values, so "0 1000" on a track that ends at 1000 counts as a
        // full copy, just like no numbers at all. `toEnd`, which the cut uses, depends on whether
        // an end was given.
        tavoObj_copyToClipboard(context, place.buffer, place.trackIndex, start, duration,
                                start == 0 && end == last);
        return;
    }
    if (!tavoObj_cutToClipboard(context, place.buffer, place.trackIndex, start, duration, toEnd)) return;
    t_atom from = tavoAtom_fromFloat(start);
    // Listeners hear of a cut only when it succeeded, and get its start time as the one extra
    // value. A copy has returned before this, since it sends no notification from here.
    tavoContainer_notify(container, target == Target::Track ? TavoTrackCutted : TavoBufferCutted,
                         place.buffer, place.trackIndex, 1, &from);
}

/** A clipboard with one track goes into one track, one with a buffer into all of them. */
void paste(const TavoContext& context, const Place& place, double time, double duration)
{
    TavoTrack* source = nullptr;
    double sourceDuration;
    {
        const TavoClipboardGuard clipboard;
        sourceDuration = clipboard->duration;
        // The kinds differ when a single track meets a whole buffer or the reverse. In both cases
        // the clipboard's first track becomes the source. When the kinds match, `source` stays
        // NULL and the plain clipboard paste below does the work.
        if (clipboard->isTrack != (place.trackIndex >= 0))
            source = tavoContainer_getTrack(&clipboard->container, 0, 0);
        // The reference keeps the track alive after the guard ends, when other content may replace
        // the clipboard. It is given back at the end of this function.
        if (source) tavoTrack_retain(source);
    }
    if (!source) {
        tavoObj_pasteTrackFromClipboard(context, place.buffer, place.trackIndex, time, duration, false);
        return;
    }
    const bool isBuffer = place.trackIndex < 0;
    // For a whole buffer, `isBuffer` is true and the track index is the context's own, because the
    // place has none. Otherwise only the track of the place is meant.
    tavoObj_pasteBufferFromClipboard(context, place.buffer, isBuffer ? context.trackIndex : place.trackIndex,
                                     time, duration, source, 0, sourceDuration, isBuffer, false);
    tavoTrack_release(source);
}

/** "[time] [end]". A replacement goes into the emptied place. */
void paste(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Target target,
           bool replace)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    Place place;
    {
        TavoReadGuard guard(container->lock);
        if (!takePlace(args, target, &place)) return;
    }
    // This check has to come before the clearing below: a clipboard that can't be pasted must not
    // cost the user the old content.
    if (replace && !tavoObj_canPasteFromClipboard(context, place.buffer, place.trackIndex)) return;
    double time = 0;
    {
        TavoWriteGuard guard(container->lock);
        if (target == Target::Buffer) {
            // The whole buffer is emptied, even when the message gives a time range. `time` stays
            // 0 for buffers, with or without a replacement.
            if (replace) tavoContainer_clearBuffer(container, place.buffer);
        } else {
            TavoTrack* track = tavoContainer_getTrack(container, place.buffer, place.trackIndex);
            if (replace) tavoTrack_clear(track);
            // The begin time is read after the clearing, so it is that of the emptied track. A
            // plain paste starts from the end of the track instead.
            time = replace ? tavoTrack_getBeginTime(track) : tavoTrack_getEndTime(track, -1);
        }
    }
    if (args.count() < 1 && target == Target::Track) {
        paste(context, place, time, -1); // behind a frame that stands at the very end
        return;
    }
    // Given numbers override the default time. "500 800" pastes at 500 with duration 300, while
    // "500" alone or "500 200" gives duration 0.
    tavoArgs_getNumber(args, &time);
    double end = time;
    tavoArgs_getNumber(args, &end);
    paste(context, place, time, std::max(end - time, 0.0));
}

/** The options of "addbufferpaste". */
struct NewBuffer
{
    t_symbol* name = nullptr;
    int position = -1; // behind the last one
    bool fit = false;  // tracks only as large as what they hold
};

// Accepts the symbol "yes" or a number equal to 1. Anything else, such as "no", 0 or 2, counts as
// no. Symbols can be compared by pointer because gensym returns the same one for equal text.
bool isYes(const t_atom& atom)
{
    if (atom.a_type == A_SYM) return atom.a_w.w_sym == gensym("yes");
    return tavoAtom_isNumber(atom) && tavoAtom_getNumber(atom) == 1;
}

// An option that is absent or has a value of the wrong type keeps its default, without an error.
NewBuffer readNewBuffer(TavoArgs& args)
{
    NewBuffer made;
    if (const auto v = tavoArgs_takeOption(args, "@buffername"); !v.empty() && v[0].a_type == A_SYM)
        made.name = v[0].a_w.w_sym;
    if (const auto v = tavoArgs_takeOption(args, "@bufferindex"); !v.empty() && tavoAtom_isNumber(v[0]))
        made.position = std::max(tavoAtom_getRounded(v[0]), 0) - 1;
    if (const auto v = tavoArgs_takeOption(args, "@fitmaxsize"); !v.empty()) made.fit = isYes(v[0]);
    return made;
}

/** Copies the clipboard's tracks into the only buffer of a container without any. */
void fillFirstBuffer(TavoContainer* container, const TavoContainer* content, const NewBuffer& made)
{
    // The caller holds the container's write lock and the clipboard, so neither side changes
    // during the loop.
    for (int t = 0; t < content->numTracks; t++) {
        const TavoTrack* source = tavoContainer_getTrack(content, 0, t);
        TavoTrack* track = made.fit
                               ? tavoTrack_newConverted(source, source->size + 1, source->rows, source->cols,
                                                        source->extraType, source->timeTags != nullptr,
                                                        source->varRows != nullptr, source->ringTail)
                               : tavoTrack_clone(source);
        // A track that can't be made is left out and the others are still added.
        if (!track) continue;
        const TavoTrackHold hold(track);
        const int index = tavoContainer_addTrack(container, 0, track, tavoContainer_getTrackName(content, t));
        // Column names are kept per track. `t` counts the clipboard's tracks and `index` the
        // container's, and the two can differ once a track has been left out.
        tavoContainer_setColNameListAt(&container->colNames, index, &content->colNames, t);
    }
    if (made.name) tavoContainer_setBufferName(container, 0, made.name);
}

/** Makes the buffer for a paste. `empty` becomes its index when it still has to be filled. False after an
    error. */
bool addBuffer(const TavoArgs& args, const TavoContainer* content, const NewBuffer& made, int* empty)
{
    TavoContainer* container = args.context.container();
    TavoWriteGuard guard(container->lock);
    // This case must come first, since the next test rejects any container without tracks.
    // `*empty` keeps the caller's value here, and the requested position isn't used. A container
    // without tracks but with three buffers gets the error instead.
    if (container->numTracks < 1 && container->numBuffers == 1) {
        fillFirstBuffer(container, content, made);
        return true;
    }
    if (container->numTracks < 1 || !tavoContainer_isCompatible(container, content)) {
        tavoContext_error(args.context, "addbufferpaste: incompatible tracks structure from clipboard");
        return false;
    }
    *empty = tavoContainer_insertBuffer(container, made.position, made.name, made.fit);
    if (*empty < 0) tavoContext_report(args.context, args.selector, TavoOutOfMemory);
    return *empty >= 0;
}

}

// The eight `maxTavo_` commands from here on differ only in their target and in the last flag,
// which means cut for `copy` and replace for `paste`.
void maxTavo_trackCopy(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    copy(context, selector, ac, av, Target::Track, false);
}

void maxTavo_trackCut(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    copy(context, selector, ac, av, Target::Track, true);
}

void maxTavo_trackPaste(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    paste(context, selector, ac, av, Target::Track, false);
}

void maxTavo_trackPasteReplace(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    paste(context, selector, ac, av, Target::Track, true);
}

void maxTavo_bufferCopy(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    copy(context, selector, ac, av, Target::Buffer, false);
}

void maxTavo_bufferCut(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    copy(context, selector, ac, av, Target::Buffer, true);
}

void maxTavo_bufferPaste(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    paste(context, selector, ac, av, Target::Buffer, false);
}

void maxTavo_bufferPasteReplace(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    paste(context, selector, ac, av, Target::Buffer, true);
}

void tavoObj_addTrackPaste(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoContext context = tavoObj_dataContext(x);
    TavoTrack* model = nullptr;
    {
        const TavoClipboardGuard clipboard;
        model = tavoContainer_getTrack(&clipboard->container, 0, 0);
        // Retained so that the model outlives the guard and can be used without holding the
        // clipboard while the track is made.
        if (model) tavoTrack_retain(model);
    }
    if (!model) {
        tavoContext_error(tavoObj_context(x), "no clip board content");
        return;
    }
    // The buffer goes in front of the user's arguments, counted from 1 as in a typed message:
    // buffer index 0 becomes 1.
    std::vector<t_atom> atoms = {tavoAtom_fromLong(context.bufferIndex + 1)};
    atoms.insert(atoms.end(), av, av + ac);
    maxTavo_addTrackFromTemplate(context, selector, long(atoms.size()), atoms.data(), model);
    tavoTrack_release(model);
}

void tavoObj_addBufferPaste(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoContext context = tavoObj_context(x);
    TavoArgs args(context, selector, ac, av);
    const NewBuffer made = readNewBuffer(args);
    int buffer = -1;
    {
        const TavoClipboardGuard clipboard;
        if (clipboard->container.numTracks < 1) {
            tavoContext_error(context, "no clip board content");
            return;
        }
        // The clipboard stays held from the test for content through the making of the buffer, so
        // the structure that is checked is the one that was found.
        if (!addBuffer(args, &clipboard->container, made, &buffer)) return;
    }
    tavoContainer_notify(context.container(), TavoContentChanged, -1, -1);
    // Still -1 when the container's first buffer was filled directly. Its content is then
    // complete, so a further paste would be redundant, and the selection stays as it is.
    if (buffer < 0) return;
    tavoObj_pasteTrackFromClipboard(context, buffer, -1, 0, 0, false);
    tavoObj_selectBufferIndex(x, buffer);
}
