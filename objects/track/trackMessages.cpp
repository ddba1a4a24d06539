// The messages of `tavo.track` about the track as a whole: its attributes and info list, clearing,
// resampling, and files. All of them need a current track.

#include "objects/track/trackBox.h"

#include "container/files/sounds.h"
#include "container/messages/bodies.h"
#include "container/messages/resampling.h"
#include "core/container/listeners.h"
#include "core/support/atomText.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/storage.h"
#include "core/vocabulary/attrKeywords.h"
#include "core/vocabulary/edit.h"
#include "core/vocabulary/mistakes.h"
#include "core/vocabulary/print.h"
#include "maxhelpers/liveObjects.h"
#include "maxhelpers/mainThread.h"
#include "objects/client/trackAttributes.h"

#include <max/max.h>

#include <climits>

namespace {

using Body = void(TavoTrackBox* x, TavoTrack* track, t_symbol* selector, TavoAtoms atoms);

void acknowledge(TavoTrackBox* x, t_symbol* selector)
{
    outlet_anything(x->infoOutlet, selector, 0, nullptr);
}

void getAttribute(TavoTrackBox* x, TavoTrack* track, t_symbol* selector, TavoAtoms atoms)
{
    const int id = -tavoTrackAttrs_lookupId(selector);
    const std::vector<t_atom> values = tavoTrack_getAttr(track, id, int(atoms.size()), atoms.data());
    if (!values.empty())
        outlet_anything(x->parameterOutlet, tavoTrackAttrs_getKeyword(id), long(values.size()),
                        values.data());
}

void setDimensions(TavoTrackBox* x, TavoTrack* track, t_symbol* selector, TavoAtoms atoms)
{
    if (!tavoTrackClient_storeTrackAttr(&x->client, TavoAttrMatrixDims, atoms, track) && x->client.verbose)
        object_error(&x->client.object, "missing or invalid arguments for message %s", selector->s_name);
}

/** Sends entries of the info list. They are copied first, because a patch may change the list in answer to
    one of them. */
void getInfo(TavoTrackBox* x, TavoTrack* track, t_symbol*, TavoAtoms atoms)
{
    const t_symbol* wanted = tavoAtoms_getSymbol(atoms);
    const std::vector<t_atom> entries = tavoTrack_getAttr(track, TavoAttrInfo, 0, nullptr);
    const TavoWeakObject box(x);
    for (size_t i = 0; i + 1 < entries.size() && box; i += 2) {
        t_symbol* key = tavoAtoms_getSymbol(entries, i);
        if (key && (!wanted || key == wanted)) outlet_anything(x->infoOutlet, key, 1, &entries[i + 1]);
    }
}

void clearInfo(TavoTrackBox*, TavoTrack* track, t_symbol*, TavoAtoms atoms)
{
    if (!atoms.empty()) {
        tavoTrackAttrs_setFromAtoms(track, nullptr, TavoAttrInfo, 1, atoms.data());
        return;
    }
    tavoTrack_clearInfo(track);
    tavoTrack_changed(track);
}

void clear(TavoTrackBox* x, TavoTrack* track, t_symbol* selector, TavoAtoms)
{
    tavotrack_warnOfOtherBuffer(x, track);
    tavoTrackMsg_dispatch(track, tavoTrackMsg_lookupId(selector), 0, nullptr);
    acknowledge(x, selector);
}

void clearLabels(TavoTrackBox* x, TavoTrack* track, t_symbol* selector, TavoAtoms)
{
    if (!track->extra) return;
    tavotrack_warnOfOtherBuffer(x, track);
    for (int i = 0; i < track->size; i++) tavoTrack_clearExtra(track, tavoTrack_ringIndex(track, i), 1);
    tavoTrack_changedWithFlags(track, TavoTrackDataChanged);
    acknowledge(x, selector);
}

void print(TavoTrackBox* x, TavoTrack* track, t_symbol*, TavoAtoms)
{
    tavoTrack_print(&x->client.object, track);
}

void resample(TavoTrackBox* x, TavoTrack* track, t_symbol* selector, TavoAtoms atoms)
{
    const double rate = maxTavo_readRate(atoms);
    if (rate <= 0.0) {
        if (x->client.verbose) object_error(&x->client.object, "%s in resample message", TavoInvalidArgument);
        return;
    }
    const TavoClientContainer container(&x->client);
    if (!container || rate == track->sampleRate) return;
    if (const char* loss = tavoTrack_findResampleLoss(track); loss && x->client.verbose)
        object_warn(&x->client.object, "track %s %s", tavoTrackClient_nameTrack(&x->client).c_str(), loss);
    const TavoWeakObject box(x);
    if (maxTavo_resampleInPlace(container.data, container.bufferIndex, container.trackIndex, rate) < 0) {
        if (x->client.verbose) object_error(&x->client.object, "%s in resample message", TavoOutOfMemory);
        return;
    }
    tavoContainer_notify(container.get(), TavoContentChanged, -1, -1);
    if (box) acknowledge(x, selector);
}

// Files

void onFileDone(void* box, const TavoReply& reply)
{
    void* outlet = static_cast<TavoTrackBox*>(box)->infoOutlet;
    const t_atom file = tavoAtom_fromSym(reply.file);
    if (reply.status == 0)
        outlet_anything(outlet, reply.selector, 1, &file);
    else
        tavoReply_outputError(outlet, reply.selector, reply.status, reply.file);
}

TavoContext contextOn(const TavoClientContainer& container, const TavoTrackBox* x)
{
    return {.data = container.data,
            .verbose = x->client.verbose && container.data->verbose,
            .warn = &container.data->object};
}

void onReadDone(void* box, const TavoReply& reply)
{
    auto* x = static_cast<TavoTrackBox*>(box);
    const TavoWeakObject live(x);
    if (const TavoClientContainer container(&x->client); container && reply.status == 0)
        maxTavo_settleSounds({contextOn(container, x)}, reply);
    if (live) onFileDone(box, reply);
}

template <TavoMessageBody* Request>
void runRequest(TavoTrackBox* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoClientContainer container(&x->client);
    if (!container) return tavoTrackClient_postConnectError(&x->client);
    const auto onDone = Request == maxTavo_writeTrack ? onFileDone : onReadDone;
    const TavoReplyScope scope(x, x->pendingReplies, onDone, selector);
    TavoContext context = contextOn(container, x);
    context.reply = scope.reply;
    Request(context, selector, ac, av);
}

/** Runs a file message for the track. It names the slot where the track is now, even if the message has to
    wait for the main thread. */
template <TavoMessageBody* Request>
void requestFile(TavoTrackBox* x, TavoTrack* track, t_symbol* selector, TavoAtoms atoms)
{
    if (Request == maxTavo_readTrack) tavotrack_warnOfOtherBuffer(x, track);
    std::vector<t_atom> request = {tavoAtom_fromLong(track->bufferIndex + 1),
                                   tavoAtom_fromLong(track->trackIndex + 1)};
    request.insert(request.end(), atoms.begin(), atoms.end());
    maxMethod_onMainThread<runRequest<Request>>(x, selector, long(request.size()), request.data());
}

/** Adds messages. A message with more than `Most` atoms is refused. */
template <Body* Run, long Most = LONG_MAX>
void add(t_class* c, std::initializer_list<const char*> names)
{
    const auto withTrack = +[](TavoTrackBox* x, t_symbol* selector, long ac, t_atom* av) {
        const TavoTrackRef track = tavoTrackClient_requireTrack(&x->client);
        if (track && ac <= Most)
            Run(x, track.get(), selector, {av, size_t(ac)});
        else if (track && x->client.verbose)
            object_error(&x->client.object, "%s in %s message", tavoAtom_describeSurplus(av[Most]).c_str(),
                         selector->s_name);
    };
    for (const char* name : names) class_addmethod(c, asMethod(withTrack), name, A_GIMME, 0);
}

}

void tavotrack_warnOfOtherBuffer(TavoTrackBox* x, const TavoTrack* track)
{
    const TavoClientContainer container(&x->client);
    if (x->client.verbose && tavoTrack_getShownSize(track) > 0 && track->bufferIndex != container.bufferIndex)
        object_warn(&x->client.object, "there is no buffer %d: this removes frames of buffer %d",
                    container.bufferIndex + 1, track->bufferIndex + 1);
}

void tavotrack_addTrackMessages(t_class* c)
{
    add<getAttribute>(c, {"getname", "getmaxsize", "getsize", "getringtail", "getringoffset", "getduration",
                          "getmatrixrows", "getmatrixcols", "getmatrixdims", "getmatrixrowsvar",
                          "getmatrixvarrows", "getmatrixcolnames", "getextradata", "gettimetagged",
                          "getsamplerate", "getsampleperiod", "getsampleoffset", "getsilent"});
    add<setDimensions>(c, {"matrixdims"});
    add<getInfo>(c, {"getinfo"});
    add<clearInfo, 1>(c, {"clearinfo"});
    add<clear, 0>(c, {"clear", "clearall"});
    add<clearLabels, 0>(c, {"clearlabels"});
    add<print>(c, {"print"});
    add<resample>(c, {"resample"});
    add<requestFile<maxTavo_readTrack>>(c, {"read"});
    add<requestFile<maxTavo_readTrackAppend>>(c, {"readappend"});
    add<requestFile<maxTavo_writeTrack>>(c, {"write"});
}
