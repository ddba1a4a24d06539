// Files into containers and back, on behalf of messages and other objects.
//
// A request finds its file or asks the user for one, chooses reader or writer by the file's extension, runs
// it while the container is locked, and then tells everyone: the console what went wrong, the listeners of
// the container what changed, and who asked by the completion record of the context. A dialog that the user
// cancelled is the one end that nobody hears of.
//
// The arguments given are those that the message has not yet taken: options for readers and writers. Results
// are those of formats/fileStatus.h. Everything here is for the main thread, and for who holds no container
// lock.
#pragma once

#include "container/messages/arguments.h"
#include "formats/fileStatus.h"

struct TavoFileRequest
{
    int buffer = -1;          // from 0; -1: all
    int trackIndex = -1;      // from 0; -1: all
    t_symbol* file = nullptr; // NULL: the user is asked, and the answer stands here afterwards

    // For reading
    bool append = false;   // to what is there, not in its place
    bool perTrack = false; // appended by track, not by buffer
};

int maxTavo_readFile(TavoArgs& args, TavoFileRequest& request);
int maxTavo_writeFile(TavoArgs& args, TavoFileRequest& request);

/** Writes each track of each buffer to a file of its own (requestsByTrack.cpp). The next argument is the
    name from which theirs are made, or a folder. Answers the first failure, or 0. */
int maxTavo_writeAllTrackFiles(TavoArgs& args);

/** Posts the completion record, if there is one, and answers the status: the end of every request. */
int maxTavo_completeRequest(const TavoContext& context, const TavoFileRequest& request, int status);
