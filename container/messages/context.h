// The context of a message: which container it works on, for which object, and how problems are reported.
//
// Boxes, editors and scripting objects run the same message bodies. A body gets everything that it needs of
// the calling object in this small record, so that it needn't know the object's class.
#pragma once

#include "container/data/maxTavo.h"

#include <max/console.h>

struct TavoReply;

struct TavoContext
{
    MaxTavo* data;
    int bufferIndex = 0;           // the calling object's current buffer
    int trackIndex = 0;            // and current track
    bool verbose = true;           // false: errors and warnings are not posted
    bool soundsStayInFiles = true; // a track that holds a whole sound file is saved as its path
    bool resampleSounds = false;   // sounds that are read are resampled to the audio engine's rate
    t_object* warn = nullptr;      // the object that errors and warnings name
    TavoReply* reply = nullptr;    // the completion record of a file request; NULL: no answer is wanted
    bool* refused = nullptr;       // receives whether the message was refused; may be NULL
    /** The folder of the calling object's patch, for relative paths. NULL: the patch has no file yet. */
    const t_symbol* patchFolder = nullptr;

    TavoContainer* container() const { return &data->container; }
};

// Post a text to the console if the context is verbose.
void tavoContext_error(const TavoContext& context, const char* format, ...) MAX_PRINTF(2, 3);
void tavoContext_warn(const TavoContext& context, const char* format, ...) MAX_PRINTF(2, 3);

/** Posts "PROBLEM in MESSAGE message to Tavo container NAME". Does nothing when `selector` is NULL. */
void tavoContext_report(const TavoContext& context, const t_symbol* selector, const char* problem);

/** The ending of a noun that follows this count in a text. */
constexpr const char* tavoPlural(int count)
{
    return count == 1 ? "" : "s";
}

// The problems that all messages share.
constexpr const char* TavoMissingArgument = "missing argument";
constexpr const char* TavoInvalidArgument = "invalid or missing argument";
constexpr const char* TavoOutOfMemory = "out of memory";
