// The answers of a box after a file has been read or written. They are sent after the message itself has
// returned.

#include "container/box/tavoObj.h"
#include "container/files/sounds.h"
#include "core/support/hash.h"
#include "maxhelpers/liveObjects.h"

#include <max/outlets.h>

namespace {

/** Sends the message's name with the buffer, the track if the message was for a track, and the file. */
void answer(TavoObj* x, const TavoReply& reply, int buffer)
{
    std::vector<t_atom> atoms;
    if (buffer >= 0) atoms.push_back(tavoAtom_fromLong(buffer + 1));
    if (buffer >= 0 && reply.trackIndex >= 0) atoms.push_back(tavoAtom_fromLong(reply.trackIndex + 1));
    atoms.push_back(tavoAtom_fromSym(reply.file));
    outlet_anything(x->outlet, reply.selector, long(atoms.size()), atoms.data());
}

/** The buffer for the answer: the first one when everything was replaced, the last one when buffers were
    appended. */
int bufferRead(const TavoObj* x, const TavoReply& reply)
{
    if (reply.bufferIndex >= 0) return reply.bufferIndex;
    return reply.selector == gensym("readappend") ? tavoObj_numBuffers(x) - 1 : 0;
}

void answerFolder(TavoObj* x, const TavoReply& reply)
{
    if (reply.atoms.empty()) return;
    std::vector<t_atom> atoms = reply.atoms;
    outlet_anything(x->outlet, reply.selector, x->externalFiles ? long(atoms.size()) : 0, atoms.data());
}

}

void tavoObj_onReadDone(void* owner, const TavoReply& reply)
{
    auto* x = static_cast<TavoObj*>(owner);
    if (reply.status != 0) {
        tavoReply_outputError(x->outlet, reply.selector, reply.status, reply.file);
        return;
    }
    const TavoWeakObject box(x);
    maxTavo_settleSounds(tavoObj_getSoundKeeping(x, reply.selector), reply);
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
