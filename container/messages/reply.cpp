// Completion records. `posted` says which code frees a record: a posted record is freed when it is delivered
// or its owner is freed, any other by the TavoReplyScope of its message. Posting a record that has lost its
// owner does nothing.

#include "container/messages/reply.h"
#include "core/support/hash.h"
#include "formats/fileStatus.h"

#include <max/outlets.h>
#include <max/time.h>

#include <utility>

namespace {

void destroy(TavoReply* reply)
{
    qelem_free(reply->queue);
    delete reply;
}

/** Takes the record off its list before it calls back: the callback may free the owner, or send the next
    message. */
void deliver(TavoReply* reply)
{
    std::erase(*reply->pending, reply);
    reply->callback(reply->owner, *reply);
    destroy(reply);
}

}

TavoReply* tavoReply_new(void* owner, TavoReplyList& pending, TavoReplyCallback callback, t_symbol* selector)
{
    auto* reply = new TavoReply;
    reply->callback = callback;
    reply->owner = owner;
    reply->pending = &pending;
    reply->selector = selector;
    reply->queue = qelem_new(reply, asMethod(&deliver));
    pending.push_back(reply);
    return reply;
}

void tavoReply_post(TavoReply* reply)
{
    if (!reply->pending) return;
    reply->posted = true;
    qelem_set(reply->queue);
}

void tavoReply_free(TavoReply* reply)
{
    if (reply->pending) std::erase(*reply->pending, reply);
    destroy(reply);
}

void tavoReply_freeList(TavoReplyList& pending)
{
    for (TavoReply* reply : std::exchange(pending, {})) {
        reply->pending = nullptr;
        if (reply->posted) destroy(reply);
    }
}

void tavoReply_outputError(void* outlet, t_symbol* selector, int status, t_symbol* file)
{
    if (status == 0) return;
    const TavoFileStatusInfo* info = tavoFile_findStatus(status);
    const t_atom atoms[] = {tavoAtom_fromSym(gensym(info ? info->kind : "generic")),
                            tavoAtom_fromSym(selector),
                            tavoAtom_fromSym(file ? file : gensym("no_file_name"))};
    outlet_anything(outlet, gensym("fileerror"), 3, atoms);
}
