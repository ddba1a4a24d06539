// Sounds that stay in their files: a track with the info entry "ExternalFile" is saved without its frames,
// and read again when the container comes back.
//
// The file is looked for at its old absolute path, then at its old path relative to the patch, then on the
// search path. Only the last attempt reports a failure. When the file is found, the track's info entries get
// its new path. A track whose file isn't found stays empty and keeps its info entries, so that nothing is
// lost when the container is saved again.

#include "container/files/sounds.h"

#include "container/files/requests.h"
#include "container/messages/addressedTracks.h"
#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/track/alignment.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/resampled.h"
#include "core/track/time.h"
#include "formats/audio/originals.h"
#include "formats/audio/paths.h"
#include "formats/valueText.h"

#include <max/audio.h>

#include <filesystem>
#include <string>

namespace {

/** An info entry as a text, or NULL. The entry may be a number, since a name like "2024" is read back from
    files as one. */
t_symbol* infoText(const TavoTrack* track, const char* key)
{
    t_atom value;
    if (!tavoTrack_getInfo(track, gensym(key), &value)) return nullptr;
    if (value.a_type == A_LONG) return gensym(tavoValue_toText(int64_t(value.a_w.w_long)).c_str());
    if (value.a_type == A_FLOAT) return gensym(tavoValue_toText(value.a_w.w_float).c_str());
    return value.a_type == A_SYM ? value.a_w.w_sym : nullptr;
}

bool infoFlag(const TavoTrack* track, const char* key)
{
    int32_t value = 0;
    tavoTrack_getInfoLong(track, gensym(key), &value);
    return value > 0;
}

void storeRelativeFilePath(TavoTrack* track, const t_symbol* patchFolder)
{
    const t_symbol* folder = infoText(track, "FilePath");
    if (folder && patchFolder && !tavoAudioFile_isInMaxFolder(folder))
        tavoFile_setInfo(track, "RelativeFilePath",
                         tavoAtom_fromSym(tavoAudioFile_makeRelativePath(folder, patchFolder)));
}

void markExternalFile(TavoTrack* track, const t_symbol* patchFolder)
{
    tavoFile_setInfo(track, "ExternalFile", tavoAtom_fromLong(1));
    storeRelativeFilePath(track, patchFolder);
}

/** Reads the sound file of a track into a new track with the same room. NULL when it can't be read. */
TavoOwnedTrack readFileOf(const TavoTrack* track)
{
    const TavoOwnedContainer scratch(tavoContainer_new());
    if (!scratch) return nullptr;
    TavoFileTarget target{scratch.get()};
    TavoSound sound;
    tavoAudioFile_read(target, tavoAudioFile_pathOf(track).c_str(), nullptr, {.room = track->capacity},
                       &sound);
    return std::move(sound.track);
}

/** Whether a track holds exactly the content of its sound file. For a track that was saved with its frames
    this isn't known, so its file is read once more. */
bool holdsItsFile(const TavoTrack* track)
{
    if (!infoFlag(track, "AudioFile")) return false;
    return tavoAudioFile_isOriginal(track) || (readFileOf(track) && tavoAudioFile_isOriginal(track));
}

/** The sound of a track as it is in its file, with the settings of the track. NULL when the track itself is
    at the file's rate, or holds something else than its file. */
TavoOwnedTrack getUnresampled(const TavoTrack* track)
{
    if (!infoFlag(track, "resampled") || !tavoAudioFile_isOriginal(track)) return nullptr;
    const double rate = tavoAudioFile_getInfo(tavoAudioFile_pathOf(track).c_str()).sampleRate;
    TavoOwnedTrack read = rate == track->sampleRate ? nullptr : readFileOf(track);
    if (!read) return nullptr;
    tavoTrack_copySettings(read.get(), track);
    tavoTrack_setSampleRate(read.get(), rate);
    tavoTrack_setBeginTime(read.get(), tavoTrack_getBeginTime(track));
    tavoTrack_commit(read.get());
    return read;
}

/** Reads the sound file of one track. Notifies no listeners. */
struct Reload
{
    const TavoContext& context;
    const TavoTrack* saved;
    TavoFileRequest request;
    t_symbol* name = infoText(saved, "FileName");

    int readFrom(t_symbol* file, bool verbose)
    {
        TavoContext reading = context;
        reading.verbose &= verbose;
        TavoArgs args(reading, gensym("readtrack"), 0, nullptr);
        request.file = file;
        return maxTavo_readFile(args, request);
    }

    bool readFromSavedPlaces()
    {
        const t_symbol *folder = infoText(saved, "FilePath"), *relative = infoText(saved, "RelativeFilePath");
        if (!folder) return false;
        t_symbol* beside = nullptr; // where the file stands when the patch was moved or copied with it
        if (relative && context.patchFolder && tavoAudioFile_isRelativePath(name)) {
            const std::string path = std::string(relative->s_name) + "/" + name->s_name;
            beside = tavoAudioFile_makeAbsolutePath(gensym(path.c_str()), context.patchFolder);
        }
        t_symbol* old = gensym((std::string(folder->s_name) + name->s_name).c_str());
        if (readFrom(old, false) != TavoFileDone) return beside && readFrom(beside, false) == TavoFileDone;
        std::error_code ignored;
        if (beside && std::filesystem::exists(beside->s_name, ignored) &&
            !std::filesystem::equivalent(old->s_name, beside->s_name, ignored))
            tavoContext_warn(context, "file '%s' is read, and not the one of the patch's own folder, '%s'",
                             old->s_name, beside->s_name);
        return true;
    }

    /** Answers a TavoFileStatus. After a success `request` has the sound. */
    int run()
    {
        const bool isInPlace = readFromSavedPlaces();
        if (const int status = isInPlace ? TavoFileDone : readFrom(name, true)) return status;
        TavoTrack* track = request.sound.track.get();
        if (!track) return TavoFileDone;
        t_symbol *folder = infoText(track, "FilePath"), *fileName = infoText(track, "FileName");
        tavoTrack_copyInfo(track, saved);
        tavoFile_setInfo(track, "FilePath", tavoAtom_fromSym(folder));
        tavoFile_setInfo(track, "FileName", tavoAtom_fromSym(fileName));
        storeRelativeFilePath(track, context.patchFolder);
        if (!context.soundsStayInFiles) tavoTrack_setInfo(track, gensym("ExternalFile"), nullptr);
        tavoTrack_setBeginTime(track, tavoTrack_getBeginTime(saved));
        tavoTrack_changed(track);
        if (!isInPlace && infoText(saved, "FilePath"))
            tavoContext_warn(context,
                             "external audio files loaded from different FilePaths than those stored in the "
                             ".tavo file. \n Saving the tavo content the old filpaths will be lost.");
        return TavoFileDone;
    }
};

void resampleSounds(MaxTavo* data, const TavoReply& reply)
{
    TavoFilePlace replaced;
    for (const TavoSound& sound : reply.sounds)
        if (const TavoFilePlace place = maxTavo_resampleSound(data, sound.track.get()); place.buffer >= 0)
            replaced = place;
    if (replaced.buffer < 0) return;
    if (reply.isFolder)
        tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
    else
        tavoContainer_notify(&data->container, TavoTrackReplaced, replaced.buffer, replaced.trackIndex);
}

}

TavoTrack* maxTavo_followRate(const TavoTrack* track, double rate)
{
    // Resampling may have removed high tones, so the sound is taken from its file again.
    TavoOwnedTrack source = getUnresampled(track);
    TavoTrack* copy = source && source->sampleRate == rate
                          ? source.release()
                          : tavoTrack_newResampled(source ? source.get() : track, rate);
    if (copy) tavoAudioFile_noteCopy(copy, track);
    return copy;
}

void maxTavo_checkSoundRates(MaxTavo* data)
{
    data->engineRate.wanted = sys_getsr();
    data->engineRate.again = true;
}

TavoFilePlace maxTavo_resampleSound(MaxTavo* data, TavoTrack* track)
{
    TavoContainer* container = &data->container;
    const double rate = sys_getsr();
    TavoOwnedTrack copy;
    {
        TavoReadGuard guard(container->lock);
        if (track->owner != container) return {};
        if (float(track->sampleRate) == float(rate))
            tavoFile_setInfo(track, "resampled", tavoAtom_fromLong(1));
        else
            copy.reset(maxTavo_followRate(track, rate));
    }
    if (!copy) return {};
    TavoWriteGuard guard(container->lock);
    if (track->owner != container) return {};
    const TavoFilePlace place{track->bufferIndex, track->trackIndex};
    tavoContainer_replaceTrack(container, place.buffer, place.trackIndex, copy.get(), TavoReplaceAlways);
    return place;
}

void maxTavo_settleSounds(TavoSoundKeeping keeping, const TavoReply& reply)
{
    MaxTavo* data = keeping.context.data;
    const MaxTavoHold hold(data);
    keeping.context.resampleSounds |= reply.resample;
    if (!reply.isAudio) {
        if (maxTavo_reloadExternalFiles(keeping))
            tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
        maxTavo_checkSoundRates(data);
    }
    // A track can be saved as a reference to its file only when it holds the whole file and nothing else.
    for (const TavoSound& sound : reply.sounds)
        if (keeping.context.soundsStayInFiles && sound.isWholeFile && sound.track->owner == &data->container)
            markExternalFile(sound.track.get(), keeping.context.patchFolder);
    if (keeping.context.resampleSounds) resampleSounds(data, reply);
}

void tavoContainer_noteRelativePaths(TavoContainer* container, const t_symbol* patchFolder)
{
    tavoContainer_forEachTrack(container, -1, -1, [=](TavoTrack* track, int, int) {
        // The file of an empty track wasn't found, so its old path may still be the right one.
        if (tavoTrack_isMarkedExternal(track) && tavoTrack_getShownSize(track) > 0)
            storeRelativeFilePath(track, patchFolder);
    });
}

void tavoContainer_setExternalFiles(TavoContainer* container, bool on, const t_symbol* patchFolder)
{
    tavoContainer_forEachTrack(container, -1, -1, [=](TavoTrack* track, int, int) {
        if (on && holdsItsFile(track))
            markExternalFile(track, patchFolder);
        else if (!on && infoFlag(track, "ExternalFile") && !tavoTrack_isReference(track))
            tavoTrack_setInfo(track, gensym("ExternalFile"), nullptr);
    });
}

bool maxTavo_reloadExternalFiles(const TavoSoundKeeping& keeping)
{
    const TavoContext& context = keeping.context;
    const MaxTavoHold hold(context.data);
    bool reloaded = false;
    tavoContainer_forEachTrack(context.container(), -1, -1, [&](TavoTrack* saved, int buffer, int index) {
        if (!tavoTrack_isReference(saved) || !infoText(saved, "FileName")) return;
        Reload reload{context,
                      saved,
                      {.buffer = buffer,
                       .trackIndex = index,
                       .isOneOfMany = true,
                       .orAsText = false,
                       .room = saved->capacity}};
        const int status = reload.run();
        if (status != TavoFileDone && keeping.onFailure) keeping.onFailure(status, reload.name);
        reloaded |= status == TavoFileDone;
        TavoTrack* track = reload.request.sound.track.get();
        if (track && context.resampleSounds && maxTavo_resampleSound(context.data, track).buffer >= 0)
            tavoContainer_notify(context.container(), TavoTrackReplaced, buffer, index);
    });
    return reloaded;
}
