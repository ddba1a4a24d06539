// Sounds that stay in their files: a track with the info entry "ExternalFile" is saved without its frames, and
// read again when the container comes back.
//
// The file is looked for where it was, then where it was as seen from the patch, then on the search path. Only
// the last attempt reports its failure. A track whose file isn't found stays empty and keeps its entries, so that
// saving again forgets nothing.

#include "container/box/tavoObj.h"
#include "container/files/requests.h"
#include "container/messages/addressedTracks.h"
#include "core/container/listeners.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "formats/audio/paths.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <cmath>
#include <string>
#include <utility>

namespace {

/** NULL when the track has no such text. */
t_symbol* infoText(const TavoTrack* track, const char* key)
{
    t_symbol* text = nullptr;
    tavoTrack_getInfoSym(track, gensym(key), &text);
    return text;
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

/** Whether the track is as long and as wide as the sound file that it came from, at whatever rate. Of a part of
    a file, or of several, the frames have to be saved. */
bool holdsItsFile(const TavoTrack* track)
{
    const t_symbol *folder = infoText(track, "FilePath"), *name = infoText(track, "FileName");
    if (!folder || !name || !infoFlag(track, "AudioFile")) return false;
    const TavoAudioFileInfo file =
        tavoAudioFile_getInfo((std::string(folder->s_name) + name->s_name).c_str());
    if (file.numChannels != track->cols || file.numFrames < 1) return false;
    const double ratio = track->sampleRate / file.sampleRate;
    return track->size == file.numFrames ||
           (ratio != 1 && std::abs(track->size - file.numFrames * ratio) <= ratio + 1);
}

/** One track on its way back. Reading tells nobody. */
struct Reload
{
    const TavoContext& context;
    const t_symbol* patchFolder;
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
        if (readFrom(gensym((std::string(folder->s_name) + name->s_name).c_str()), false) == TavoFileDone)
            return true;
        if (!relative || !patchFolder || !tavoAudioFile_isRelativePath(name)) return false;
        const std::string path = std::string(relative->s_name) + "/" + name->s_name;
        return readFrom(tavoAudioFile_makeAbsolutePath(gensym(path.c_str()), patchFolder), false) ==
               TavoFileDone;
    }

    /** Answers the status. After a success the request has the sound. */
    int run()
    {
        const bool isInPlace = readFromSavedPlaces();
        if (const int status = isInPlace ? TavoFileDone : readFrom(name, true)) return status;
        TavoTrack* track = request.sound.track.get();
        if (!track) return TavoFileDone;
        const t_atom foundIn = tavoAtom_fromSym(infoText(track, "FilePath"));
        tavoTrack_copyInfo(track, saved);
        tavoTrack_setSampleOffset(track, tavoTrack_getSampleOffset(saved));
        if (!isInPlace && infoText(saved, "FilePath")) {
            tavoFile_setInfo(track, "FilePath", foundIn);
            storeRelativeFilePath(track, patchFolder);
            tavoContext_warn(context,
                             "external audio files loaded from different FilePaths than those stored in the "
                             ".tavo file. \n Saving the tavo content the old filpaths will be lost.");
        }
        tavoTrack_changed(track);
        return TavoFileDone;
    }
};

/** A box that is being loaded has no cords yet. */
void reportFailure(TavoObj* x, t_symbol* selector, int status, t_symbol* file)
{
    if (selector != gensym("contentattribute"))
        return tavoReply_outputError(x->outlet, selector, status, file);
    const auto later = +[](TavoObj* y, t_symbol* s, short, t_atom* av) {
        tavoReply_outputError(y->outlet, s, int(atom_getlong(av)), atom_getsym(av + 1));
    };
    t_atom atoms[] = {tavoAtom_fromLong(status), tavoAtom_fromSym(file)};
    defer_low(x, asMethod(later), selector, 2, atoms);
}

}

t_symbol* tavoObj_getPatcherFolder(TavoObj* x)
{
    t_object* patcher = nullptr;
    object_obex_lookup(x, gensym("#P"), &patcher);
    const t_symbol* path = patcher ? jpatcher_get_filepath(patcher) : nullptr;
    return path && *path->s_name ? tavoAudioFile_folderPath(path->s_name) : nullptr;
}

void tavoObj_markExternalFile(TavoObj* x, TavoTrack* track)
{
    tavoFile_setInfo(track, "ExternalFile", tavoAtom_fromLong(1));
    storeRelativeFilePath(track, tavoObj_getPatcherFolder(x));
}

void tavoObj_setExternalFiles(TavoObj* x, int on)
{
    if (std::exchange(x->externalFiles, on) == on) return;
    tavoContainer_forEachTrack(tavoObj_container(x), -1, -1, [=](TavoTrack* track, int, int) {
        if (on && holdsItsFile(track))
            tavoObj_markExternalFile(x, track);
        else if (!on && infoFlag(track, "ExternalFile"))
            tavoTrack_setInfo(track, gensym("ExternalFile"), nullptr);
    });
}

bool tavoObj_reloadExternalFiles(TavoObj* x, t_symbol* selector, bool resample)
{
    const TavoWeakObject box(x);
    const MaxTavoHold hold(x->data);
    const TavoContext context = tavoObj_dataContext(x);
    const t_symbol* patchFolder = tavoObj_getPatcherFolder(x);
    resample |= x->resampleFiles != 0;
    bool reloaded = false;
    tavoContainer_forEachTrack(context.container(), -1, -1, [&](TavoTrack* saved, int buffer, int index) {
        if (saved->size > 0 || !infoFlag(saved, "ExternalFile") || !infoText(saved, "FileName")) return;
        Reload reload{
            context, patchFolder, saved, {.buffer = buffer, .trackIndex = index, .isOneOfMany = true}};
        const int status = reload.run();
        if (status != TavoFileDone && box) reportFailure(x, selector, status, reload.name);
        reloaded |= status == TavoFileDone;
        TavoTrack* track = reload.request.sound.track.get();
        if (track && resample && maxTavo_resampleSound(context.data, track).buffer >= 0)
            tavoContainer_notify(context.container(), TavoTrackReplaced, buffer, index);
    });
    return reloaded;
}
