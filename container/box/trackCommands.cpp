// The message "track": selects a track of the current buffer, or runs a command on it.
//
// "track 2" makes the second track current. "track 2 append 0.5" does the same and then runs a command on it.
// "track 0 …" means all tracks. A command is a row of the table in this file, or else one of the messages and
// attributes in core/vocabulary, which all objects that work on tracks share.

#include "container/box/tavoObj.h"
#include "container/messages/addressedTracks.h"
#include "container/messages/arguments.h"
#include "container/messages/bodies.h"
#include "container/messages/lostRoom.h"
#include "container/messages/predefinedTracks.h"
#include "container/messages/resampling.h"
#include "core/container/columnNames.h"
#include "core/container/listeners.h"
#include "core/container/trackTitle.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/room.h"
#include "core/vocabulary/attrKeywords.h"
#include "core/vocabulary/edit.h"
#include "core/vocabulary/mistakes.h"
#include "core/vocabulary/read.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <cstring>
#include <string>

namespace {

/** The arguments of a command: a track (index -1: all tracks of the buffer) and the atoms behind the
    command's name. */
struct Request
{
    TavoObj* x;
    int buffer;
    int trackIndex;
    std::span<const t_atom> atoms;
    TavoWeakObject box = TavoWeakObject(x); // the receiver of an answer may free the box

    TavoContainer* container() const { return tavoObj_container(x); }
    t_symbol* symbol() const
    {
        return !atoms.empty() && atoms[0].a_type == A_SYM ? atoms[0].a_w.w_sym : nullptr;
    }
};

/** Sends an answer: "track", the track's number and some atoms. */
void answer(const Request& request, int trackIndex, std::vector<t_atom> atoms)
{
    if (!request.box) return;
    atoms.insert(atoms.begin(), tavoAtom_fromLong(trackIndex + 1));
    outlet_anything(request.x->outlet, gensym("track"), long(atoms.size()), atoms.data());
}

template <typename Act>
void forEachTrack(const Request& request, Act act)
{
    tavoContainer_forEachTrack(request.container(), request.buffer, request.trackIndex, act);
}

// The commands.

/** Whether the command is for a single track. If not, reports an error. */
bool requireOne(const Request& request)
{
    if (request.trackIndex >= 0) return true;
    tavoContext_error(tavoObj_context(request.x), "invalid track index %d in %s message", 0, "track");
    return false;
}

/** Whether a command has more atoms than the `taken` ones that it uses. Reports the first surplus atom. */
bool refuseRest(const Request& request, int taken)
{
    const TavoContext context = tavoObj_dataContext(request.x);
    TavoArgs args(context, gensym("track"), long(request.atoms.size()), request.atoms.data());
    args.next = taken;
    return tavoArgs_refuseRest(args);
}

void tavoObj_trackDump(const Request& request)
{
    if (!requireOne(request)) return;
    int capacity = 0;
    t_atom* list = nullptr;
    forEachTrack(request, [&](TavoTrack* track, int, int) {
        tavoTrackMsg_dump(track, int(request.atoms.size()), request.atoms.data(), request.x->outlet,
                          request.x->outlet, &capacity, &list, [&] { return bool(request.box); });
    });
    sysmem_freeptr(list);
}

void tavoObj_trackGet(const Request& request)
{
    if (!requireOne(request)) return;
    const auto range = request.atoms.subspan(request.symbol() ? 1 : 0);
    const TavoContext context = tavoObj_dataContext(request.x);
    int capacity = 0;
    t_atom* list = nullptr;
    forEachTrack(request, [&](TavoTrack* track, int, int) {
        const int sent = tavoTrackMsg_get(track, TavoAll, TavoAll, int(range.size()), range.data(),
                                          {request.x->outlet, &capacity, &list}, false);
        if (sent < 0) tavoContext_warn(context, "get: output list clipped because too long!");
        if (sent == 0 && track->size > 0) tavoContext_warn(context, "get: output list too long");
    });
    sysmem_freeptr(list);
}

void tavoObj_trackGetInfo(const Request& request)
{
    t_symbol* key = request.symbol();
    const t_atom info = tavoAtom_fromSym(gensym("info"));
    forEachTrack(request, [&](TavoTrack* track, int, int index) {
        if (t_atom value; key) {
            if (tavoTrack_getInfo(track, key, &value))
                answer(request, index, {info, tavoAtom_fromSym(key), value});
            return;
        }
        std::vector<std::pair<t_atom, t_atom>> entries;
        {
            TavoReadGuard guard(track->infoLock);
            for (const TavoHashEntry& entry : track->info) entries.emplace_back(entry.key, entry.value);
        }
        for (const auto& [entryKey, value] : entries) answer(request, index, {info, entryKey, value});
    });
}

void tavoObj_trackClearInfo(const Request& request)
{
    if (request.trackIndex < 0 || refuseRest(request, 1)) return;
    forEachTrack(request, [&](TavoTrack* track, int, int) {
        if (!request.atoms.empty()) { // a key without a value removes its entry
            tavoTrackAttrs_setFromAtoms(track, nullptr, TavoAttrInfo, 1, request.atoms.data());
            return;
        }
        tavoTrack_clearInfo(track);
        tavoTrack_changed(track);
    });
}

std::string nameTrack(const TavoContainer* container, int index)
{
    TavoReadGuard guard(container->lock);
    return tavoContainer_getTrackTitle(container, index);
}

/** Warns that a track can't store all of a message, if there is such a loss (core/vocabulary/mistakes.h). */
void warnOfLoss(const TavoContext& context, int index, const char* loss)
{
    if (loss && *loss)
        tavoContext_warn(context, "track %s %s", nameTrack(context.container(), index).c_str(), loss);
}

void tavoObj_trackResample(const Request& request)
{
    if (!requireOne(request)) return;
    const TavoContext context = tavoObj_dataContext(request.x);
    t_symbol* selector = gensym("track");
    const double rate = maxTavo_readRate(request.atoms);
    if (rate <= 0) return tavoContext_report(context, selector, TavoInvalidArgument);
    forEachTrack(request, [&](TavoTrack* track, int, int index) {
        warnOfLoss(context, index, tavoTrack_findResampleLoss(track));
    });
    const int result = maxTavo_resampleInPlace(context.data, request.buffer, request.trackIndex, rate);
    if (result < 0) tavoContext_report(context, selector, TavoOutOfMemory);
    if (result > 0) tavoContainer_notify(request.container(), TavoContentChanged, -1, -1);
}

/** Warns of frames for which a track had no room, if there are any. */
void warnOfLeftOut(const TavoContext& context, int index, int frames)
{
    if (frames > 0)
        tavoContext_warn(context, TavoFullTrackWarning, nameTrack(context.container(), index).c_str(),
                         frames);
}

/** Warns when new column names of a track also rename the columns of frames in other buffers. */
void warnOfRenaming(const Request& request, int buffer, int index)
{
    std::vector<t_symbol*> names;
    for (const t_atom& atom : request.atoms) names.push_back(atom.a_type == A_SYM ? atom.a_w.w_sym : nullptr);
    bool renamesOthers;
    {
        TavoReadGuard guard(request.container()->lock);
        renamesOthers = tavoContainer_wouldRenameColumns(request.container(), buffer, index, names);
    }
    if (renamesOthers)
        tavoContext_warn(tavoObj_context(request.x), TavoRenamedColumnsWarning,
                         nameTrack(request.container(), index).c_str());
}

/** Runs a message that edits frames. The container is locked for reading, so that no other track can take the
    track's slot meanwhile. */
void tavoObj_trackMessage(const Request& request, int id)
{
    const TavoContext context = tavoObj_context(request.x);
    TavoContainer* container = request.container();
    const int count = int(request.atoms.size());
    const t_atom* atoms = request.atoms.data();
    std::string mistake; // a mistake for one track stops the message for all
    forEachTrack(request, [&](TavoTrack* track, int, int) {
        if (mistake.empty()) mistake = tavoTrackMsg_findMistake(track, id, TavoAll, TavoAll, count, atoms);
    });
    if (!mistake.empty()) return tavoContext_error(context, "%s in track message", mistake.c_str());

    forEachTrack(request, [&](TavoTrack*, int buffer, int index) {
        int leftOut;
        std::string loss;
        bool isRefused = false;
        {
            TavoReadGuard guard(container->lock);
            TavoTrack* track = tavoContainer_getTrack(container, buffer, index);
            if (!track) return;
            // A message to all tracks is meant for those that can take it, so the others cause no warning.
            if (request.trackIndex >= 0)
                loss = tavoTrackMsg_takeLoss(track, id, TavoAll, TavoAll, count, atoms);
            if (id == TavoMsgExtraMess)
                isRefused = !tavoTrackMsg_extraMessage(track, count, atoms);
            else
                tavoTrackMsg_dispatch(track, id, count, atoms);
            leftOut = tavoTrack_takeLeftOut(track);
        }
        warnOfLoss(context, index, loss.c_str());
        warnOfLeftOut(context, index, leftOut);
        if (isRefused)
            tavoContext_error(context, "extramess refused by track %s", nameTrack(container, index).c_str());
    });
}

void tavoObj_trackSetProperty(const Request& request, int id)
{
    const TavoContext context = tavoObj_dataContext(request.x);
    bool done = true;
    forEachTrack(request, [&](TavoTrack* track, int buffer, int index) {
        if (tavoPredef_refuseAttribute(context, index, id, request.atoms)) return;
        if (id == TavoAttrMatrixColNames) warnOfRenaming(request, buffer, index);
        if (request.trackIndex >= 0) warnOfLoss(context, index, tavoTrackAttr_findLoss(track, id));
        const TavoRoomWatch room(track);
        done &= tavoTrackAttrs_setFromAtoms(track, nullptr, id, int(request.atoms.size()),
                                            request.atoms.data()) != 0;
        warnOfLeftOut(tavoObj_context(request.x), index, tavoTrack_takeLeftOut(track));
        room.warn(context);
    });
    if (!done)
        tavoContext_warn(tavoObj_context(request.x),
                         "invalid or missing arguments for track attribute %s in track message",
                         tavoTrackAttrs_getKeyword(id)->s_name);
}

void tavoObj_trackGetProperty(const Request& request, int id)
{
    forEachTrack(request, [&](TavoTrack* track, int, int index) {
        auto list = tavoTrack_getAttr(track, id, int(request.atoms.size()), request.atoms.data());
        list.insert(list.begin(), tavoAtom_fromSym(tavoTrackAttrs_getKeyword(id)));
        answer(request, index, std::move(list));
    });
}

struct Command
{
    const char* name;
    TavoMessageBody* body;                    // works on the data object; gets the buffer and the track first
    void (*answer)(const Request&) = nullptr; // instead of `body`: works on the box
    TavoReplyCallback onReply = nullptr;      // for file requests: sends the answer later
};

constexpr Command commands[] = {
    {"print", maxTavo_print},
    {"dump", nullptr, tavoObj_trackDump},
    {"get", nullptr, tavoObj_trackGet},
    {"read", maxTavo_readTrack, nullptr, tavoObj_onReadDone},
    {"readappend", maxTavo_readTrackAppend, nullptr, tavoObj_onReadDone},
    {"write", maxTavo_writeTrack, nullptr, tavoObj_onWriteDone},
    {"crop", maxTavo_cropTrack},
    {"copy", maxTavo_trackCopy},
    {"cut", maxTavo_trackCut},
    {"insertblank", maxTavo_insertBlank},
    {"paste", maxTavo_trackPaste},
    {"pastereplace", maxTavo_trackPasteReplace},
    {"resetring", maxTavo_trackResetRing},
    {"resample", nullptr, tavoObj_trackResample},
    {"clearinfo", nullptr, tavoObj_trackClearInfo},
    {"getinfo", nullptr, tavoObj_trackGetInfo},
};

const Command* findCommand(const t_symbol* name)
{
    for (const Command& command : commands)
        if (std::strcmp(name->s_name, command.name) == 0) return &command;
    return nullptr;
}

void run(const Request& request, const Command& command)
{
    if (command.answer) {
        command.answer(request);
        return;
    }
    std::vector<t_atom> atoms = {tavoAtom_fromLong(request.buffer + 1),
                                 tavoAtom_fromLong(request.trackIndex + 1)};
    atoms.insert(atoms.end(), request.atoms.begin(), request.atoms.end());
    t_symbol* selector = gensym(command.onReply ? command.name : "track");
    const TavoReplyScope scope(request.x, request.x->pendingReplies, command.onReply, selector);
    TavoContext context = tavoObj_dataContext(request.x);
    context.reply = scope.reply;
    command.body(context, selector, long(atoms.size()), atoms.data());
}

void run(const Request& request, t_symbol* name)
{
    if (const Command* command = findCommand(name))
        run(request, *command);
    else if (const int message = tavoTrackMsg_lookupId(name))
        tavoObj_trackMessage(request, message);
    else if (const int attribute = tavoTrackAttrs_lookupId(name); attribute > 0)
        tavoObj_trackSetProperty(request, attribute);
    else if (attribute < 0)
        tavoObj_trackGetProperty(request, -attribute);
    else
        tavoContext_error(tavoObj_context(request.x), "invalid track message '%s'", name->s_name);
}

}

void tavoObj_track(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoContext context = tavoObj_context(x);
    if (ac < 1) {
        tavoContext_error(context, "invalid or missing argument in track message");
        return;
    }
    int index;
    {
        const TavoArgs args(context, selector, 0, av);
        TavoReadGuard guard(tavoObj_container(x)->lock);
        index = tavoArgs_readTrack(args, *av, {.lowest = -1, .truncate = true, .message = "track"});
    }
    if (index == TavoInvalid) return;
    if (index >= 0) tavoObj_setTrackIndex(x, index);
    if (ac > 1 && av[1].a_type == A_SYM)
        run({x, context.bufferIndex, index, std::span(av, size_t(ac)).subspan(2)}, av[1].a_w.w_sym);
}
