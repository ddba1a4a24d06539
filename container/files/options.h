// What a message says of files behind its own arguments: "@startframe 100 @track level".
//
// Each function takes its options out of the arguments. What is left is for the parser of track attributes.
#pragma once

#include "container/messages/arguments.h"
#include "core/container/info.h"
#include "formats/fileOptions.h"

TavoFileOptions tavoAudioFile_parseOptions(TavoArgs& args);
TavoReadOptions tavoSdif_parseReadOptions(TavoArgs& args);

/** Whether the values of an option say "yes", or a number above 0. */
bool tavoFile_readFlag(std::span<const t_atom> values);
/** "@durationcol", which stays among the arguments. As a track attribute it can't be negative. */
int tavoText_findDurationColumn(TavoArgs& args);

// Which buffer or track index of the container the read options mean; -1: none. The container is locked.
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
