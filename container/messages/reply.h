// Completion records: how a request for a file is answered after its message has returned.
//
// The message makes a record, the operation fills it and posts it before it returns, and a queue element
// delivers it on the main thread, where the record ends. Records that wait belong to a list of the object
// that asked, which frees them when it goes: nobody is called then. When it goes while its own message still
// runs (in a dialog, or because somebody heard of a change), the operation goes on with a record that nobody
// waits for. All of this happens on the main thread.
#pragma once

#include "formats/audio/file.h"

#include <max/objects.h>

#include <vector>

struct TavoReply;
using TavoReplyList = std::vector<TavoReply*>;

/** `owner` is the object that asked. */
using TavoReplyCallback = void (*)(void* owner, const TavoReply& reply);

struct TavoReply
{
    TavoReplyCallback callback = nullptr;
    void* owner = nullptr;
    TavoReplyList* pending = nullptr; // NULL: nobody waits for it any more
    t_symbol* selector = nullptr;     // the message that asked
    std::vector<t_atom> atoms;
    int bufferIndex = -1;
    int trackIndex = -1;
    t_symbol* file = nullptr;      // that was read or written
    bool isAudio = false;          // it was read as an audio file
    bool isFolder = false;         // `file` is one
    std::vector<TavoSound> sounds; // their tracks may have left the container since
    bool resample = false;         // the request asked for the engine's rate
    int status = 0;                // below 0: what went wrong
    void* queue = nullptr;
    bool posted = false;
};

/** A record that waits in the list. */
TavoReply* tavoReply_new(void* owner, TavoReplyList& pending, TavoReplyCallback callback, t_symbol* selector);
/** The operation is over, and the record says how it went. Delivers it soon. */
void tavoReply_post(TavoReply* reply);
/** Takes a record off its list and frees it. */
void tavoReply_free(TavoReply* reply);
/** Who asked is going: frees the records that were posted; the others end with their messages. */
void tavoReply_freeList(TavoReplyList& pending);

/** "fileerror" with the name of a status, the message and the file. Status 0 sends nothing. */
void tavoReply_outputError(void* outlet, t_symbol* selector, int status, t_symbol* file);

/** A record for as long as its message runs: when the operation has not posted it by then, nobody is
    answered. */
class TavoReplyScope
{
public:
    /** Without a callback there is no record. */
    TavoReplyScope(void* owner, TavoReplyList& pending, TavoReplyCallback callback, t_symbol* selector)
        : reply(callback ? tavoReply_new(owner, pending, callback, selector) : nullptr)
    {}
    ~TavoReplyScope()
    {
        if (reply && !reply->posted) tavoReply_free(reply);
    }
    TavoReplyScope(const TavoReplyScope&) = delete;
    TavoReplyScope& operator=(const TavoReplyScope&) = delete;

    TavoReply* const reply;
};
