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
};

TavoFileOptions tavoAudioFile_parseOptions(TavoArgs& args);
TavoReadOptions tavoSdif_parseReadOptions(TavoArgs& args);

/** Whether the values of an option say "yes", or a number above 0. */
bool tavoFile_readFlag(std::span<const t_atom> values);
/** Reads "@durationcol" and leaves it among the arguments, since it is also a track attribute. Unlike the
    attribute, the value may be negative here. */
int tavoText_findDurationColumn(TavoArgs& args);

// The buffer and the track index of the container that the read options mean, or -1. The container is locked.
int tavoReadOptions_getBuffer(const TavoReadOptions& options, const TavoContainer* container);
int tavoReadOptions_getTrack(const TavoReadOptions& options, const TavoContainer* container);

/** Name and info of the buffer that a file is read into. */
struct TavoMessageBufferAttrs : TavoBufferAttrs
{
    explicit TavoMessageBufferAttrs(TavoArgs& args);
    ~TavoMessageBufferAttrs();
    TavoMessageBufferAttrs(const TavoMessageBufferAttrs&) = delete;
    TavoMessageBufferAttrs& operator=(const TavoMessageBufferAttrs&) = delete;
};
