// Options for readers and writers of files, behind a message's own arguments: "@startframe 100 @track level".
//
// Each function removes its options from the arguments. Those that are left are for the parser of track
// attributes.
#pragma once

#include "container/messages/arguments.h"
#include "core/container/info.h"
#include "formats/fileOptions.h"

/** The arguments of a message that reads or writes files. Unlike other messages it may have options in front
    of the file's name: "@buffer 2 all.tavo" is read as "all.tavo @buffer 2". */
struct TavoFileArgs : TavoArgs
{
    TavoFileArgs(const TavoContext& from, const t_symbol* message, long ac, const t_atom* av);

    int firstMoved = 0; // index of the first positional atom that stood behind an option
};

/** Takes the name of the file, or NULL if there is none. More words behind it mean that a name with blanks
    lacks its quotes. A message that reads warns of this. One that writes is refused, since it could overwrite
    another file: then the answer is false. */
bool tavoArgs_takeFile(TavoFileArgs& args, t_symbol** file, bool writes);

TavoFileOptions tavoAudioFile_parseOptions(TavoArgs& args);
TavoReadOptions tavoSdif_parseReadOptions(TavoArgs& args);

/** Removes an option that is a switch, and answers whether it is on. A word other than "yes" and "no" counts
    as off, with a warning. */
bool tavoArgs_takeFlag(TavoArgs& args, const char* keyword);
/** Reads "@durationcol" and leaves it among the arguments, since it is also a track attribute. Unlike the
    attribute, the value may be negative here. */
int tavoText_findDurationColumn(TavoArgs& args);

/** Name and info of the buffer that a file is read into. */
struct TavoMessageBufferAttrs : TavoBufferAttrs
{
    explicit TavoMessageBufferAttrs(TavoArgs& args);
    ~TavoMessageBufferAttrs();
    TavoMessageBufferAttrs(const TavoMessageBufferAttrs&) = delete;
    TavoMessageBufferAttrs& operator=(const TavoMessageBufferAttrs&) = delete;
};
