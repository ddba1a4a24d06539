// Completion records: how a request for a file is answered after its message has returned.
//
// The message makes a record. The file operation fills it in and posts it before it returns. A queue element
// then calls the callback of the record and frees it. The object that sent the message keeps a list of its
// pending records. When the object is freed, so are they, and no callback is called. If it is freed while its
// own message still runs (in a dialog, or because a listener of a change deletes it), the operation goes on
// with a record that has lost its owner. All of this happens on the main thread.
#pragma once

#include "formats/audio/file.h"

#include <max/objects.h>

#include <vector>

struct TavoReply;
using TavoReplyList = std::vector<TavoReply*>;

/** `owner` is the object that sent the message. */
using TavoReplyCallback = void (*)(void* owner, const TavoReply& reply);

struct TavoReply
{
    TavoReplyCallback callback = nullptr;
    void* owner = nullptr;
    TavoReplyList* pending = nullptr; // the owner's list; NULL: the owner was freed
    t_symbol* selector = nullptr;     // the message that is answered
    std::vector<t_atom> atoms;
    int bufferIndex = -1;
    int trackIndex = -1;
    t_symbol* file = nullptr;      // the file that was read or written
    bool isAudio = false;          // the file was read as an audio file
    bool isFolder = false;         // `file` is a folder
    std::vector<TavoSound> sounds; // their tracks may have left the container since
    bool resample = false;         // bring the sounds to the audio engine's rate
    int status = 0;                // a TavoFileStatus; below 0: an error
    void* queue = nullptr;
    bool posted = false;
};

/** Makes a record and adds it to the list of its owner. */
TavoReply* tavoReply_new(void* owner, TavoReplyList& pending, TavoReplyCallback callback, t_symbol* selector);
/** Called at the end of the operation, when the record is filled in: the callback will be called soon. */
void tavoReply_post(TavoReply* reply);
/** Takes a record off its list and frees it. */
void tavoReply_free(TavoReply* reply);
/** Called when the object that sent the messages is freed: frees its posted records. A record whose message
    still runs is freed at the end of that message. */
void tavoReply_freeList(TavoReplyList& pending);

/** "fileerror" with the name of a status, the message and the file. Status 0 sends nothing. */
void tavoReply_outputError(void* outlet, t_symbol* selector, int status, t_symbol* file);

/** Makes a record for a message, and frees it at the end of the message unless the operation has posted it by
    then. */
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
