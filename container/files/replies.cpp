// What a box answers when a file has been read or written, after the message that asked for it has returned.

#include "container/box/tavoObj.h"
#include "container/files/requests.h"
#include "container/messages/resampling.h"
#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "formats/fileStatus.h"
#include "maxhelpers/liveObjects.h"

#include <max/audio.h>
#include <max/outlets.h>

namespace {

/** The message's name with the buffer, the track if one was asked for, and the file. */
void answer(TavoObj* x, const TavoReply& reply, int buffer)
{
    std::vector<t_atom> atoms;
    if (buffer >= 0) atoms.push_back(tavoAtom_fromLong(buffer + 1));
    if (buffer >= 0 && reply.trackIndex >= 0) atoms.push_back(tavoAtom_fromLong(reply.trackIndex + 1));
    atoms.push_back(tavoAtom_fromSym(reply.file));
    outlet_anything(x->outlet, reply.selector, long(atoms.size()), atoms.data());
}

/** The buffer that was read into: the first of a new content, the last when buffers were appended. */
int bufferRead(const TavoObj* x, const TavoReply& reply)
{
    if (reply.bufferIndex >= 0) return reply.bufferIndex;
    return reply.selector == gensym("readappend") ? tavoObj_numBuffers(x) - 1 : 0;
}

void resampleSounds(MaxTavo* data, const TavoReply& reply)
{
    const MaxTavoHold hold(data);
    TavoFilePlace replaced;
    for (const TavoSound& sound : reply.sounds)
        if (const TavoFilePlace place = maxTavo_resampleSound(data, sound.track.get()); place.buffer >= 0)
            replaced = place;
    if (replaced.buffer < 0) return;
    if (reply.isFolder)
        tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
    else
        tavoContainer_notify(&data->container, TavoTrackReplaced, replaced.buffer, replaced.trackIndex);
}

/** A file stands for a track only when that holds all of it and nothing else. */
void finishSounds(TavoObj* x, const TavoReply& reply)
{
    for (const TavoSound& sound : reply.sounds)
        if (x->externalFiles && sound.isWholeFile && sound.track->owner == tavoObj_container(x))
            tavoObj_markExternalFile(x, sound.track.get());
    if (x->resampleFiles || reply.resample) resampleSounds(x->data, reply);
}

/** What was read may name sound files in place of frames. */
void fetchSounds(TavoObj* x, const TavoReply& reply)
{
    MaxTavo* data = x->data;
    const MaxTavoHold hold(data);
    if (tavoObj_reloadExternalFiles(x, reply.selector, reply.resample))
        tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
}

void answerFolder(TavoObj* x, const TavoReply& reply)
{
    if (reply.atoms.empty()) return;
    std::vector<t_atom> atoms = reply.atoms;
    outlet_anything(x->outlet, reply.selector, x->externalFiles ? long(atoms.size()) : 0, atoms.data());
}

}

TavoFilePlace maxTavo_resampleSound(MaxTavo* data, TavoTrack* track)
{
    TavoContainer* container = &data->container;
    const double rate = sys_getsr();
    TavoHeldTrack copy;
    {
        TavoReadGuard guard(container->lock);
        if (track->owner != container) return {};
        if (float(track->sampleRate) == float(rate))
            tavoFile_setInfo(track, "resampled", tavoAtom_fromLong(1));
        else
            copy.reset(maxTavo_getResampledTrack(data, track->bufferIndex, track->trackIndex, rate, false));
    }
    if (!copy) return {};
    TavoWriteGuard guard(container->lock);
    if (track->owner != container) return {};
    const TavoFilePlace place{track->bufferIndex, track->trackIndex};
    tavoContainer_replaceTrack(container, place.buffer, place.trackIndex, copy.get(), TavoReplaceAlways);
    return place;
}

void tavoObj_onReadDone(void* owner, const TavoReply& reply)
{
    auto* x = static_cast<TavoObj*>(owner);
    if (reply.status != 0) {
        tavoReply_outputError(x->outlet, reply.selector, reply.status, reply.file);
        return;
    }
    const TavoWeakObject box(x);
    if (reply.isAudio || reply.isFolder)
        finishSounds(x, reply);
    else
        fetchSounds(x, reply);
    if (!box) return;
    if (reply.isFolder) return answerFolder(x, reply);
    const int buffer = bufferRead(x, reply);
    tavoObj_selectBufferIndex(x, buffer);
    answer(x, reply, buffer);
}

void tavoObj_onWriteDone(void* owner, const TavoReply& reply)
{
    auto* x = static_cast<TavoObj*>(owner);
    if (reply.status != 0)
        tavoReply_outputError(x->outlet, reply.selector, reply.status, reply.file);
    else
        answer(x, reply, reply.bufferIndex);
}
