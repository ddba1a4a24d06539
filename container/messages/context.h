// On whose behalf a message runs, and how its problems are reported.
//
// The same bodies serve boxes, editors and scripting objects. What they need of whoever asks stands in one
// small record, so that a body never knows the asking object's class.
#pragma once

#include "container/data/maxTavo.h"

#include <max/console.h>

struct TavoReply;

struct TavoContext
{
    MaxTavo* data;
    int bufferIndex = 0; // the current ones of who asks
    int trackIndex = 0;
    bool verbose = true;           // otherwise errors and warnings are not posted
    bool soundsStayInFiles = true; // a sound file that holds a whole track stands for it in what is saved
    bool resampleSounds = false;   // sounds that are read are brought to the engine's rate
    t_object* warn = nullptr;      // whom errors and warnings name
    TavoReply* reply = nullptr;    // of a request that is answered later; NULL: no answer is wanted

    TavoContainer* container() const { return &data->container; }
};

// Console texts, when the context is verbose.
void tavoContext_error(const TavoContext& context, const char* format, ...) MAX_PRINTF(2, 3);
void tavoContext_warn(const TavoContext& context, const char* format, ...) MAX_PRINTF(2, 3);

/** "PROBLEM in MESSAGE message to Tavo container NAME". Without a selector nobody is told. */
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
