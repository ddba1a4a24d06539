// Sounds that stay in their sound files when a container is saved, and what happens to sounds after a file
// has been read. Main thread.
//
// A track that holds a whole sound file can be marked with the info entry "ExternalFile". It is then saved
// without its frames, and these are read from the sound file again when the container is restored.
#pragma once

#include "container/messages/context.h"
#include "container/messages/reply.h"

#include <functional>

/** How an object wants sounds to be handled. */
struct TavoSoundKeeping
{
    TavoContext context;
    std::function<void(int status, t_symbol* file)> onFailure = {}; // called when a sound file can't be read
};

/** Call this after files were read. As `keeping` says, it marks the sounds that were read, reads the sound
    files of marked tracks that are still empty, and resamples sounds to the audio engine's rate. Then
    notifies the container's listeners. */
void maxTavo_settleSounds(TavoSoundKeeping keeping, const TavoReply& reply);

/** A retained copy of a track at the audio engine's rate, or NULL. If the track is marked, so is the copy.
    May be called on any thread. */
TavoTrack* maxTavo_followRate(const TavoTrack* track, double rate);

/** Call this after tracks were restored from a file, a dictionary or a patch: soon afterwards, sounds that
    follow the audio engine's rate are resampled to it if they have another rate. */
void maxTavo_checkSoundRates(MaxTavo* data);

/** Call this before a container is saved: updates the relative paths from the patch to the files of marked
    sounds, since the patch may have been saved for the first time, or in another folder. */
void tavoContainer_noteRelativePaths(TavoContainer* container, const t_symbol* patchFolder);
/** With `on`, marks every track that holds exactly the content of its sound file. Else removes the marks,
    except from tracks whose frames haven't been read from their files yet. */
void tavoContainer_setExternalFiles(TavoContainer* container, bool on, const t_symbol* patchFolder);

/** Reads the sound files of all marked tracks that are empty. True when any file was read: the caller then
    notifies the container's listeners. */
bool maxTavo_reloadExternalFiles(const TavoSoundKeeping& keeping);
