// The bodies of the container messages, by family.
//
// A message body is the function that does a message's work on a data object, on the main thread. It takes
// the container lock itself, releases it, and then notifies listeners. It reports problems with its arguments
// and leaves the container as it was. The atoms belong to the host and must not be changed: a body that
// removes options uses a TavoArgs, which has a copy. When the selector is NULL, problems with arguments
// aren't reported.
//
// The comments give the arguments of each message. "buffer" and "track" are a number (from 1) or a name.
// Bodies marked with * get the current buffer of the box in front of the message's own atoms.
#pragma once

#include "container/messages/context.h"

struct TavoTrack;

using TavoMessageBody = void(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av);

// Buffers (buffers.cpp)

TavoMessageBody maxTavo_addBuffer;       // [name]
TavoMessageBody maxTavo_insertBuffer;    // buffer [name]
TavoMessageBody maxTavo_moveBuffer;      // buffer position
TavoMessageBody maxTavo_copyBuffer;      // buffer [name]
TavoMessageBody maxTavo_removeBuffer;    // buffer
TavoMessageBody maxTavo_infoBuffer;      // buffer (0: all) key value
TavoMessageBody maxTavo_renameBuffer;    // buffer name
TavoMessageBody maxTavo_clearBufferInfo; // buffer [key]
TavoMessageBody maxTavo_clearBuffer;     // buffer
TavoMessageBody maxTavo_clearBuffers;    // nothing

// Tracks (tracks.cpp). A description is "[name] [maxsize] [columns] [rows] @attribute value …".

TavoMessageBody maxTavo_addTrack;     // * buffer description
TavoMessageBody maxTavo_appendTrack;  // description
TavoMessageBody maxTavo_insertTrack;  // * buffer position description
TavoMessageBody maxTavo_moveTrack;    // * buffer track destination
TavoMessageBody maxTavo_removeTrack;  // * buffer track
TavoMessageBody maxTavo_removeTracks; // * buffer track [count]
TavoMessageBody maxTavo_replaceTrack; // * buffer track description
TavoMessageBody maxTavo_modifyTrack;  // * buffer track description
TavoMessageBody maxTavo_copyTrack;    // * buffer track description
TavoMessageBody maxTavo_cropTrack;    // * buffer (0: all) track (0: all) [factor]
/** Adds a copy of the given track, with room for further frames. Arguments: buffer @attribute value … */
void maxTavo_addTrackFromTemplate(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av,
                                  TavoTrack* model);

// Names from the first buffer or track on (names.cpp)

TavoMessageBody maxTavo_nameBuffers; // names …
TavoMessageBody maxTavo_nameTracks;  // names …

// Splitting and joining (split.cpp, merge.cpp)

TavoMessageBody maxTavo_splitTrack; // * buffer track times … options
TavoMessageBody maxTavo_crop;       // * buffer track start [end] options
TavoMessageBody maxTavo_merge;      // * buffer track tracks … options
TavoMessageBody maxTavo_join;       // * buffer track tracks … options

// Clearing (clear.cpp) and printing (print.cpp)

TavoMessageBody maxTavo_clearAll;   // nothing
TavoMessageBody maxTavo_clear;      // nothing
TavoMessageBody maxTavo_clearTrack; // * buffer track
/** Removes the frames of all tracks. Buffers, tracks and notes stay. */
void maxTavo_clearAllTracks(const TavoContext& context);
TavoMessageBody maxTavo_printAll;   // nothing
TavoMessageBody maxTavo_printDebug; // nothing
TavoMessageBody maxTavo_print;      // * buffer (0: all)
TavoMessageBody maxTavo_printTrack; // * buffer track

// Files (files/messages.cpp). Without a file argument, a dialog asks the user for one. Options of readers and
// writers may follow.

TavoMessageBody maxTavo_readAll;         // [file]
TavoMessageBody maxTavo_readAppend;      // [file]
TavoMessageBody maxTavo_readBuffer;      // * buffer [file]
TavoMessageBody maxTavo_readTrack;       // * buffer track [file]
TavoMessageBody maxTavo_readTrackAppend; // * buffer [track (0: all)] [file]
TavoMessageBody maxTavo_readFolder;      // * buffer [folder]
TavoMessageBody maxTavo_writeData;       // * buffer [file]
TavoMessageBody maxTavo_writeAll;        // [file] @buffer … @track …
TavoMessageBody maxTavo_writeBuffer;     // * buffer [file]
TavoMessageBody maxTavo_writeTrack;      // * buffer track [file] @buffer …
TavoMessageBody maxTavo_writeAllTracks;  // [file or folder] @buffer …

// Sub-commands of "buffer" and "track" for copy and paste (clipboard/messages.cpp) and for time
// (time.cpp)

TavoMessageBody maxTavo_bufferCopy;         // buffer [start] [end]
TavoMessageBody maxTavo_bufferCut;          // buffer [start] [end]
TavoMessageBody maxTavo_bufferPaste;        // buffer [time] [end]
TavoMessageBody maxTavo_bufferPasteReplace; // buffer [time]
TavoMessageBody maxTavo_bufferInsertBlank;  // buffer time duration

TavoMessageBody maxTavo_trackCopy;         // buffer track [start] [end]
TavoMessageBody maxTavo_trackCut;          // buffer track [start] [end]
TavoMessageBody maxTavo_trackPaste;        // buffer track [time] [end]
TavoMessageBody maxTavo_trackPasteReplace; // buffer track [time]
TavoMessageBody maxTavo_trackResetRing;    // buffer track
TavoMessageBody maxTavo_insertBlank;       // buffer track time duration
