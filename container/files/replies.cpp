// What a box answers when a file has been read or written, after the message that asked for it has returned.

#include "container/box/tavoObj.h"
#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "formats/fileStatus.h"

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
    return reply.selector == gensym("readappend") ? tavoObj_container(x)->numBuffers - 1 : 0;
}

}

void tavoObj_onReadDone(void* owner, const TavoReply& reply)
{
    auto* x = static_cast<TavoObj*>(owner);
    if (reply.status != 0) {
        tavoObj_outputFileError(x, reply.selector, reply.status, reply.file);
        return;
    }
    const int buffer = bufferRead(x, reply);
    tavoObj_selectBufferIndex(x, buffer);
    answer(x, reply, buffer);
}

void tavoObj_onWriteDone(void* owner, const TavoReply& reply)
{
    auto* x = static_cast<TavoObj*>(owner);
    if (reply.status != 0)
        tavoObj_outputFileError(x, reply.selector, reply.status, reply.file);
    else
        answer(x, reply, reply.bufferIndex);
}

void tavoObj_outputFileError(TavoObj* x, t_symbol* selector, int status, t_symbol* file)
{
    if (status == 0) return;
    const TavoFileStatusInfo* info = tavoFile_findStatus(status);
    const t_atom atoms[] = {tavoAtom_fromSym(gensym(info ? info->kind : "generic")),
                            tavoAtom_fromSym(selector),
                            tavoAtom_fromSym(file ? file : gensym("no_file_name"))};
    outlet_anything(x->outlet, gensym("fileerror"), 3, atoms);
}
