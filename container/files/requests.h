// Files into containers and back, on behalf of messages and other objects.
//
// A request finds its file or asks the user for one, chooses a reader or writer by the file's extension and
// runs it. Then errors are posted to the console, the container's listeners are notified, and the completion
// record of the context (reply.h) is posted, which answers the object that sent the message. When the user
// cancels the dialog, none of this happens.
//
// `args` holds the arguments that the message hasn't taken yet: options for readers and writers. Results are
// those of formats/fileStatus.h. Call these functions on the main thread and without holding a container
// lock.
#pragma once

#include "container/messages/arguments.h"
#include "formats/audio/file.h"
#include "formats/fileStatus.h"

#include <vector>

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
    t_symbol* file = nullptr; // NULL: a dialog asks the user, and the chosen file is written here

    // For reading
    bool append = false;      // add the content to the container, instead of replacing what is there
    bool perTrack = false;    // append frames to tracks, instead of buffers to the container
    bool isOneOfMany = false; // the caller reads several files and calls maxTavo_afterReading after the last
    bool orAsText = true;     // read a file as text if it turns out not to be an audio file
    int room = 0;             // the capacity of a new track, if the sound or table fits into it

    // After reading
    TavoFilePlace place = {}; // the place of the file's (last) track
    TavoSound sound = {};     // of an audio file, unless it was moved to the completion record
    /** The track indices that have got frames, in the buffer of `place` or, when all were read, in any. */
    std::vector<int> tracks = {};
};

int maxTavo_readFile(TavoArgs& args, TavoFileRequest& request);
int maxTavo_writeFile(TavoArgs& args, TavoFileRequest& request);

/** Writes each track of a buffer, or of all buffers (-1), to a file of its own (requestsByTrack.cpp). `name`
    is the beginning of the file names, or a folder; when it is NULL, a dialog asks the user. Answers the
    status of the first failure, or 0. */
int maxTavo_writeAllTrackFiles(TavoArgs& args, int buffer, t_symbol* name);

/** Writes the tracks of a buffer as one table of text (requestsAsTable.cpp). When `name` is NULL, a dialog
    asks the user. */
int maxTavo_writeBufferData(const TavoContext& context, int buffer, t_symbol* name);

/** Reads the files of a folder (requestsByFolder.cpp), and answers the status of the last file. The
    completion record is posted when any file was read; its atoms tell into which buffers and tracks. */
int maxTavo_readFolderFiles(TavoArgs& args, int buffer, t_symbol* name);

/** Resamples a track of the container to the audio engine's rate (sounds.cpp). Answers the place of the track
    when a copy has replaced it. Notifies no listeners. */
TavoFilePlace maxTavo_resampleSound(MaxTavo* data, TavoTrack* track);

/** Makes the predefined tracks again, and notifies the container's listeners that files have been read into a
    buffer, or into any buffers (-1). */
void maxTavo_afterReading(const TavoContext& context, int buffer);

/** Ends a request: posts the completion record, if there is one, and answers `status`. */
int maxTavo_completeRequest(const TavoContext& context, const TavoFileRequest& request, int status);
