// Reading and writing single files. The options are read from the arguments first. A writer runs while the
// container is locked for reading. A reader takes the lock itself when it has content to put into the
// container. Listeners are notified after that. A status above `TavoFileDone` is a success with a warning:
// the warning is posted here, and the caller gets `TavoFileDone`.

#include "container/files/requests.h"

#include "container/data/predefined.h"
#include "container/files/kinds.h"
#include "container/files/options.h"
#include "container/files/paths.h"
#include "container/files/sounds.h"
#include "container/messages/reply.h"
#include "container/messages/trackArguments.h"
#include "core/container/columnNames.h"
#include "core/container/listeners.h"
#include "core/container/trackTitle.h"
#include "core/support/units.h"
#include "core/track/info.h"
#include "core/vocabulary/attrKeywords.h"
#include "formats/audio/paths.h"
#include "formats/fileRange.h"

#include <max/audio.h>
#include <max/files.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace {

/** The file types that a save dialog offers. A container only has the first type, a track also text, and a
    track of sound all of them. */
constexpr t_fourcc savedTypes[] = {
    FOUR_CHAR_CODE('T', 'A', 'V', 'O'), FOUR_CHAR_CODE('m', 'T', 'X', 'T'),
    FOUR_CHAR_CODE('A', 'I', 'F', 'F'), FOUR_CHAR_CODE('W', 'A', 'V', 'E'),
    FOUR_CHAR_CODE('M', 'p', '3', ' '), FOUR_CHAR_CODE('F', 'L', 'A', 'C'),
    FOUR_CHAR_CODE(0, 'O', 'G', 'G'),   FOUR_CHAR_CODE('C', 'A', 'F', ' '),
    FOUR_CHAR_CODE(0, 'A', 'A', 'C'),   FOUR_CHAR_CODE('N', 'x', 'T', 'S'),
};

std::span<const t_fourcc> typesFor(const TavoContainer* container, const TavoFileRequest& request)
{
    const std::span types(savedTypes);
    if (request.trackIndex < 0) return types.first(1);
    TavoReadGuard guard(container->lock);
    const TavoTrack* track = tavoContainer_getTrack(container, request.buffer, request.trackIndex);
    int32_t isSound = 0;
    if (track) tavoTrack_getInfoLong(track, gensym("AudioFile"), &isSound);
    return isSound ? types : types.first(2);
}

/** Whether the path is a regular file that can be opened. A folder can be opened, too, and a pipe would
    block. */
bool isReadable(const std::string& path)
{
    std::error_code ignored;
    return std::filesystem::is_regular_file(path, ignored) && std::ifstream(path).is_open();
}

int checkIndices(const TavoArgs& args, const TavoFileRequest& request)
{
    const TavoContainer* container = args.context.container();
    TavoReadGuard guard(container->lock);
    const char* message = args.selector ? args.selector->s_name : "";
    if (request.buffer >= container->numBuffers) {
        tavoContext_error(args.context, "invalid buffer index %d in %s message", request.buffer + 1, message);
        return TavoFileInvalidBuffer;
    }
    if (request.trackIndex >= container->numTracks) {
        tavoContext_error(args.context, "invalid track index %d in %s message", request.trackIndex + 1,
                          message);
        return TavoFileFailed;
    }
    return TavoFileDone;
}

/** Posts the console text of a status, if it has one for reading or writing. */
void report(const TavoContext& context, int status, TavoFileText TavoFileStatusInfo::*direction,
            const TavoFileKind* kind, const std::string& path)
{
    const TavoFileStatusInfo* info = tavoFile_findStatus(status);
    if (!info || !(info->*direction).format) return;
    const auto& [format, argument] = info->*direction;
    const auto post = status == TavoFileEmpty || status > 0 ? tavoContext_warn : tavoContext_error;
    post(context, format, argument == TavoFileText::Path ? path.c_str() : kind ? kind->name : "");
}

void reportReading(const TavoContext& context, int status, const TavoFileRequest& request,
                   const TavoFileKind* kind, const std::string& path)
{
    if (status == TavoFileDoesNotFit && request.trackIndex >= 0)
        tavoContext_error(context, "cannot append data from %sfile to track %d", kind->name,
                          request.trackIndex + 1);
    else if (status == TavoFileDoesNotFit && request.buffer >= 0)
        tavoContext_error(context, "cannot insert data from %sfile into buffer", kind->name);
    else
        report(context, status, &TavoFileStatusInfo::reading, kind, path);
}

/** Warns of what the container couldn't take from a file: parts of frames that a track can't store, and names
    that were left out. Also warns of columns that got other names. */
void reportLosses(const TavoContext& context, const TavoFileTarget& target, const std::string& path)
{
    std::string text, renamed;
    {
        TavoReadGuard guard(target.container->lock);
        for (const int index : target.renamed)
            renamed += (renamed.empty() ? "" : ", ") + tavoContainer_getTrackTitle(target.container, index);
        for (const auto& [index, lost] : target.filled)
            if (lost.any())
                text += (text.empty() ? "" : ", ") + tavoLosses_describe(lost) + " in track " +
                        tavoContainer_getTrackTitle(target.container, index);
    }
    if (!text.empty())
        tavoContext_warn(context, "frames of file '%s' have lost %s", path.c_str(), text.c_str());

    std::string names;
    for (const t_symbol* name : target.leftOut)
        names += std::string(names.empty() ? "" : ", ") + name->s_name;
    if (!names.empty())
        tavoContext_warn(context, "names of file '%s' are left out: %s", path.c_str(), names.c_str());
    if (!renamed.empty()) tavoContext_warn(context, TavoRenamedColumnsWarning, renamed.c_str());
}

/** Runs the reader. If the audio reader can't open the file, runs the text reader, if the request allows
    that. */
int runReader(TavoFileJob& job, const TavoFileKind*& kind, const TavoFileRequest& request)
{
    const int status = kind->read(job);
    if (kind != &tavoFile_audioKind || status != TavoFileCannotOpen || !request.orAsText) return status;
    kind = &tavoFile_textKind;
    return kind->read(job);
}

/** Whether a box has declared the column names of the track that the file goes to. */
bool hasDeclaredNames(MaxTavo* data, const TavoFileJob& job)
{
    const int index = job.target.trackIndex;
    TavoReadGuard guard(job.target.container->lock);
    const t_symbol* name =
        index < 0 ? job.attributes->name : tavoContainer_getTrackName(job.target.container, index);
    const TavoTrackAttrs* set = maxTavo_findPredefTrack(data, name ? -1 : index, name);
    return set && set->colNames.count > 0;
}

/** If the message names a predefined track, makes that the target. Only text and audio files with its layout
    can be read there. */
int aimAtPredefined(const TavoArgs& args, TavoFileJob& job, const TavoFileKind* kind)
{
    const auto refuse = [&](const char* format) {
        tavoContext_error(args.context, format, job.attributes->name->s_name,
                          args.selector ? args.selector->s_name : "");
        return TavoFileFailed;
    };
    const bool isText = kind->read == tavoFile_textKind.read;
    if (!isText && kind != &tavoFile_audioKind)
        return refuse("cannot load this file in a predefined track %s (with message %s)");
    const TavoAudioFileInfo info = isText ? TavoAudioFileInfo{} : tavoAudioFile_getInfo(job.path.c_str());
    const int channels = info.numChannels;

    TavoFileTarget& target = job.target;
    TavoReadGuard guard(target.container->lock);
    const int index = tavoContainer_getTrackIndex(target.container, job.attributes->name);
    const TavoTrack* track = tavoContainer_getTrack(target.container, target.buffer, index);
    if (!track) return refuse("predefined track %s undefined (with message %s)");
    // A file without channels is no sound, but may be a table.
    if (channels > 0 && (track->timeTags || track->rows != 1 || track->cols != channels))
        return refuse("incompatible predefined track %s in message %s");
    if (target.buffer < 0) return TavoFileDone; // a new buffer finds the track by its name
    target.trackIndex = index;
    job.options.room = track->capacity;
    // Room that was declared as a time counts at the rate that the sound will have.
    const TavoTrackAttrs* set = maxTavo_findPredefTrack(args.context.data, -1, job.attributes->name);
    if (set && channels > 0 && set->maxSizeUnit != TavoUnitNone)
        job.options.room = tavoUnit_toFrames(set->maxSizeValue, set->maxSizeUnit,
                                             job.options.resample ? sys_getsr() : info.sampleRate);
    return TavoFileDone;
}

/** Finds the place into which the file was read, and gives that buffer the name and info from the message. */
TavoFilePlace describeBuffer(const TavoFileJob& job, TavoBufferAttrs& attributes)
{
    TavoContainer* container = job.target.container;
    if (job.sound.track && attributes.name == gensym("filename"))
        attributes.name = tavoAudioFile_baseName(job.path.c_str(), false);
    TavoWriteGuard guard(container->lock);
    const TavoFilePlace place{job.target.buffer < 0 ? container->numBuffers - 1 : job.target.buffer,
                              job.target.trackIndex < 0 ? container->numTracks - 1 : job.target.trackIndex};
    tavoContainer_applyBufferAttrs(container, place.buffer, &attributes);
    return place;
}

/** Tells when a buffer didn't get the name from the message, because another buffer has it. */
void reportTakenName(const TavoContext& context, int buffer, t_symbol* name)
{
    const TavoContainer* container = context.container();
    TavoReadGuard guard(container->lock);
    const int owner = tavoContainer_getBufferIndex(container, name);
    if (owner >= 0 && owner != buffer)
        tavoContext_warn(context, "cannot rename buffer to name of existing buffer %s", name->s_name);
}

int64_t countArrivals(const TavoContainer* container)
{
    TavoReadGuard guard(container->lock);
    return container->arrivals;
}

/** The indices of the tracks that have got frames from a file, in one buffer or in all (-1): the track that
    the file was read into, existing tracks that took frames of the file, and tracks with frames that were
    added since. */
std::vector<int> findReadTracks(const TavoFileTarget& target, int buffer, int64_t arrivalsBefore)
{
    const TavoContainer* container = target.container;
    TavoReadGuard guard(container->lock);
    const TavoIndexRange buffers = TavoIndexRange::of(buffer, container->numBuffers);
    std::vector<int> found;
    for (int t = 0; t < container->numTracks; t++) {
        const bool isFilled = std::ranges::count(target.filled, t, &std::pair<int, TavoLosses>::first) > 0;
        const auto hasCome = [=](int b) {
            const TavoTrack* track = tavoContainer_getTrack(container, b, t);
            return tavoTrack_hasContent(track) && (isFilled || track->arrival > arrivalsBefore);
        };
        bool isRead = t == target.trackIndex;
        for (int b = buffers.first; b < buffers.end() && !isRead; b++) isRead = hasCome(b);
        if (isRead) found.push_back(t);
    }
    return found;
}

int read(TavoArgs& args, TavoFileRequest& request, const std::string& path)
{
    const TavoContext& context = args.context;
    TavoContainer* container = context.container();
    if (!isReadable(path)) {
        report(context, TavoFileCannotOpen, &TavoFileStatusInfo::reading, nullptr, path);
        return TavoFileCannotOpen;
    }

    TavoFileJob job{.target = {container, request.buffer, request.trackIndex, request.append,
                               request.perTrack, request.isOneOfMany},
                    .path = path,
                    .options = tavoAudioFile_parseOptions(args),
                    .part = tavoSdif_parseReadOptions(args),
                    .durationColumn = tavoText_findDurationColumn(args)};
    job.options.resample |= context.resampleSounds;
    job.options.room = request.room;
    TavoMessageBufferAttrs bufferAttrs(args);
    args.next = args.positionalEnd;
    TavoMessageAttrs trackAttrs(args);
    job.attributes = &trackAttrs;
    const TavoFileKind* kind = tavoFile_findKind(path);
    int status = checkIndices(args, request);
    const bool isPredefined = maxTavo_getPredefStatus(context.data, -1, trackAttrs.name);
    if (status == TavoFileDone && isPredefined) status = aimAtPredefined(args, job, kind);
    job.target.hasDeclaredNames = hasDeclaredNames(context.data, job);
    if (isPredefined || request.isOneOfMany) tavoFile_takeName(&trackAttrs); // only chose the track
    const int64_t arrivals = countArrivals(container);
    if (status == TavoFileDone) status = runReader(job, kind, request);
    if (status >= TavoFileDone) {
        request.place = describeBuffer(job, bufferAttrs);
        const bool isInOneBuffer = request.buffer >= 0 || request.isOneOfMany;
        request.tracks = findReadTracks(job.target, isInOneBuffer ? request.place.buffer : -1, arrivals);
        TavoReadGuard guard(container->lock);
        for (const int track : request.tracks) maxTavo_keepPredefTrack(context.data, track);
    }

    reportReading(context, status, request, kind, path);
    if (status >= TavoFileDone) {
        reportLosses(context, job.target, path);
        reportTakenName(context, request.place.buffer, bufferAttrs.name);
    }
    trackAttrs.owner = context.warn; // told even by a box that isn't verbose
    if (status >= TavoFileDone && args.selector) tavoTrackAttrs_warnUnused(&trackAttrs, args.selector);
    request.sound = std::move(job.sound);
    // Sounds are settled (sounds.h) when the completion record is delivered. Without one, that is done below.
    TavoReply unsent;
    TavoReply& reply = context.reply ? *context.reply : unsent;
    const bool settlesHere = !context.reply && !request.isOneOfMany && status >= TavoFileDone;
    reply.isAudio = kind == &tavoFile_audioKind;
    reply.resample = job.options.resample;
    if (request.sound.track && (context.reply || settlesHere))
        reply.sounds.push_back(std::move(request.sound));
    // Applying the declared layout again would remove frames that were just read into the predefined track.
    if (isPredefined && request.buffer >= 0 && !request.isOneOfMany)
        tavoContainer_notify(container, TavoContentChanged, request.buffer, -1);
    else if (!request.isOneOfMany)
        maxTavo_afterReading(context, request.buffer);
    if (settlesHere) maxTavo_settleSounds({context}, reply);
    return std::min<int>(status, TavoFileDone);
}

int write(TavoArgs& args, const TavoFileRequest& request, std::string path)
{
    const TavoContext& context = args.context;
    TavoContainer* container = context.container();
    if (!tavoFile_namesFile(path)) {
        report(context, TavoFileCannotOpen, &TavoFileStatusInfo::writing, nullptr, path);
        return TavoFileCannotOpen;
    }
    if (tavoFile_getExtension(path).empty()) path += ".tavo";

    TavoFileJob job{{container, request.buffer, request.trackIndex}, path, tavoAudioFile_parseOptions(args)};
    job.options.withSounds = !context.soundsStayInFiles;
    job.durationColumn = tavoText_findDurationColumn(args);
    args.next = args.positionalEnd;
    TavoMessageAttrs trackAttrs(args);
    job.attributes = &trackAttrs;
    const TavoFileKind* kind = tavoFile_findKind(path);
    tavoContainer_noteRelativePaths(container, context.patchFolder);
    int status;
    {
        TavoReadGuard guard(container->lock);
        if (container->numTracks < 1) {
            tavoContext_error(context, "empty Tavo container");
            return TavoFileNoContent;
        }
        status = checkIndices(args, request);
        if (status == TavoFileDone) status = kind->write(job);
    }
    report(context, status, &TavoFileStatusInfo::writing, kind, path);
    return std::min<int>(status, TavoFileDone);
}

}

void maxTavo_afterReading(const TavoContext& context, int buffer)
{
    maxTavo_createPredefTracks(context.data, true);
    tavoContainer_notify(context.container(), TavoContentChanged, buffer, -1);
}

int maxTavo_completeRequest(const TavoContext& context, const TavoFileRequest& request, int status)
{
    if (TavoReply* reply = context.reply) {
        reply->bufferIndex = request.buffer;
        reply->trackIndex = request.trackIndex;
        reply->file = request.file;
        reply->status = status;
        tavoReply_post(reply);
    }
    return status;
}

int maxTavo_readFile(TavoArgs& args, TavoFileRequest& request)
{
    const TavoContext& context = args.context;
    const std::string path = request.file ? tavoFile_locate(request.file->s_name) : tavoFile_openDialog();
    if (path.empty() && !request.file) return TavoFileNotFound;
    if (path.empty()) {
        tavoContext_error(context, "cannot find file '%s'", request.file->s_name);
        return maxTavo_completeRequest(context, request, TavoFileNotFound);
    }
    if (!request.file) request.file = gensym(path.c_str());
    return maxTavo_completeRequest(context, request, read(args, request, path));
}

int maxTavo_writeFile(TavoArgs& args, TavoFileRequest& request)
{
    const std::string path = request.file ? tavoFile_getDefaultPathName(request.file->s_name)
                                          : tavoFile_saveDialog(typesFor(args.context.container(), request));
    if (path.empty() && !request.file) return TavoFileNotFound;
    if (!request.file) request.file = gensym(path.c_str());
    return maxTavo_completeRequest(args.context, request, write(args, request, path));
}
