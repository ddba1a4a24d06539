// Files into containers and back, on behalf of messages and other objects.
//
// A request finds its file or asks the user for one, chooses reader or writer by the file's extension, runs
// it, and then tells everyone: the console what went wrong, the listeners of
// the container what changed, and who asked by the completion record of the context. A dialog that the user
// cancelled is the one end that nobody hears of.
//
// The arguments given are those that the message has not yet taken: options for readers and writers. Results
// are those of formats/fileStatus.h. Everything here is for the main thread, and for who holds no container
// lock.
#pragma once

#include "container/messages/arguments.h"
#include "formats/audio/file.h"
#include "formats/fileStatus.h"

/** A buffer and a track index, from 0. */
struct TavoFilePlace
{
    int buffer = -1;
    int trackIndex = -1;
};

struct TavoFileRequest
{
    int buffer = -1;          // from 0; -1: all
    int trackIndex = -1;      // from 0; -1: all
    t_symbol* file = nullptr; // NULL: the user is asked, and the answer stands here afterwards

    // For reading
    bool append = false;      // to what is there, not in its place
    bool perTrack = false;    // appended by track, not by buffer
    bool isOneOfMany = false; // who asks calls maxTavo_afterReading behind the last of them
    bool orAsText = true;     // a file that turns out to be no sound

    // After reading
    TavoFilePlace place = {}; // where the file's (last) track went
    TavoSound sound = {};     // of an audio file, unless the completion record has taken it
};

int maxTavo_readFile(TavoArgs& args, TavoFileRequest& request);
int maxTavo_writeFile(TavoArgs& args, TavoFileRequest& request);

/** Writes each track of each buffer to a file of its own (requestsByTrack.cpp). The next argument is the
    name from which theirs are made, or a folder. Answers the first failure, or 0. */
int maxTavo_writeAllTrackFiles(TavoArgs& args);

/** Writes the tracks of a buffer as one table of text (requestsAsTable.cpp). Without a name the user is
    asked. */
int maxTavo_writeBufferData(const TavoContext& context, int buffer, t_symbol* name);

/** Reads the files of a folder (requestsByFolder.cpp), and answers the last one's result. The completion
    record is posted when any was read; its atoms say where they went, unless the last one failed. */
int maxTavo_readFolderFiles(TavoArgs& args, int buffer, t_symbol* name);

/** Brings a track of the container to the engine's rate (replies.cpp). Answers the place of a copy that replaced
    it, and tells nobody. */
TavoFilePlace maxTavo_resampleSound(MaxTavo* data, TavoTrack* track);

/** Makes the predefined tracks again, and tells the listeners that files have been read into a buffer, or into
    any (-1). */
void maxTavo_afterReading(const TavoContext& context, int buffer);

/** Posts the completion record, if there is one, and answers the status: the end of every request. */
int maxTavo_completeRequest(const TavoContext& context, const TavoFileRequest& request, int status);
