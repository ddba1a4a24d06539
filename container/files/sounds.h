// What follows a read for the sounds in a container: those that came from sound files may be marked as staying
// there, those that the file only names are fetched, and both may be brought to the engine's rate. Main thread.
#pragma once

#include "container/messages/context.h"
#include "container/messages/reply.h"

#include <functional>

/** How the object that asked wants its sounds. */
struct TavoSoundKeeping
{
    TavoContext context;
    const t_symbol* patchFolder = nullptr; // against which relative paths are resolved, if there is one
    std::function<void(int status, t_symbol* file)> onFailure = {}; // of fetching one
};

/** Does all that for a read that has succeeded, and tells the container's listeners. */
void maxTavo_settleSounds(TavoSoundKeeping keeping, const TavoReply& reply);

/** A retained copy at the engine's rate, or NULL. A file that stands for the track stands for it, too. Also
    for a worker thread. */
TavoTrack* maxTavo_followRate(const TavoTrack* track, double rate);

/** Marks a track that was just read from a sound file. */
void tavoTrack_markExternalFile(TavoTrack* track, const t_symbol* patchFolder);
/** Marks every track that holds just what its sound file does, or takes the marks away from all tracks but those
    that still wait for their files. */
void tavoContainer_setExternalFiles(TavoContainer* container, bool on, const t_symbol* patchFolder);

/** Reads the files of all marked tracks that are empty. True when any was read, which the caller tells the
    container's listeners. */
bool maxTavo_reloadExternalFiles(const TavoSoundKeeping& keeping);
