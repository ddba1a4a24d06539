// The message "readfolder": reads every file of a folder, in the order of their names, with a request for
// each.
//
// A file that goes beside older tracks belongs to the buffer that has its name. Buffers that have names are
// neither filled by their place nor named anew.
//
// A file that can't be read is reported and skipped. The container's listeners are notified once, after the
// last file. Files in sub-folders always go to new buffers, and filters for names don't apply to them.

#include "container/files/folderOptions.h"
#include "container/files/paths.h"
#include "container/files/requests.h"
#include "container/messages/reply.h"
#include "core/container/listeners.h"
#include "core/track/gate.h"

#include <filesystem>
#include <set>

namespace {

struct FolderEntry
{
    std::string path;
    t_fourcc type;
    bool isFolder;
};

std::vector<FolderEntry> listFolder(const std::string& path)
{
    std::vector<FolderEntry> entries;
    char name[MAX_FILENAME_CHARS];
    short number = 0;
    void* folder = path_frompathname(path.c_str(), &number, name) == 0 ? path_openfolder(number) : nullptr;
    if (!folder) return entries;
    t_fourcc type = 0;
    for (short flags = 0; path_foldernextfile(folder, &type, name, &flags);)
        entries.push_back(
            {path + (path.ends_with('/') ? "" : "/") + name, type, (flags & PATH_FOLDER_FLAG) != 0});
    path_closefolder(folder);
    return entries;
}

/** The file's name up to its first dot. */
t_symbol* nameAfter(const std::string& path)
{
    const std::string name = tavoFile_nameOf(path.c_str())->s_name;
    return gensym(name.substr(0, name.find('.')).c_str());
}

/** The numbers of buffers and tracks of a container. */
struct Extent
{
    Extent(const TavoContainer* container, t_symbol* trackName)
    {
        TavoReadGuard guard(container->lock);
        numBuffers = container->numBuffers;
        numTracks = container->numTracks;
        namedTrack = tavoContainer_getTrackIndex(container, trackName);
    }

    int numBuffers, numTracks, namedTrack;
};

class FolderReader
{
public:
    FolderReader(TavoArgs& args, const TavoFolderOptions& options, int currentBuffer)
        : args(args), container(args.context.container()), options(options),
          before(container, options.trackName), currentBuffer(currentBuffer)
    {
        unanswered.reply = nullptr;
        unanswered.resampleSounds |= options.resample;
        TavoReadGuard guard(container->lock);
        for (int b = 0; b < before.numBuffers; b++)
            if (tavoContainer_getBufferName(container, b)) namedBuffers.insert(b);
    }

    void readSingleFile(const std::string& path)
    {
        if (tavoFolderOptions_matchesPath(options, path)) readFile(path, currentBuffer, -1);
    }

    void readFolder(const std::string& path)
    {
        isNew(path);
        chooseFirstBuffer();
        for (const FolderEntry& entry : listFolder(path))
            if (entry.isFolder)
                readSubfolder(entry.path);
            else if (isWanted(entry) && tavoFolderOptions_matchesPath(options, entry.path))
                readInTurn(entry.path);
    }

    /** Notifies listeners and posts the completion record. */
    int complete(t_symbol* folder)
    {
        if (count < 1 && status == TavoFileDone)
            tavoContext_error(args.context, "there is nothing to read in '%s'", folder->s_name);
        if (count < 1) return status;
        maxTavo_afterReading(args.context, -1);
        if (appendsBuffer) tavoContainer_notify(container, TavoBufferAppended, -1, -1);
        TavoReply* reply = args.context.reply;
        if (!reply) return status;
        reply->file = folder;
        reply->isFolder = true;
        reply->isAudio = hasOnlySounds;
        reply->resample = options.resample;
        reply->sounds = std::move(sounds);
        reply->atoms = describePlaces();
        tavoReply_post(reply);
        return status;
    }

private:
    bool isWanted(const FolderEntry& entry) const
    {
        return tavoFolderOptions_matchesType(options, entry.type, entry.path);
    }

    /** Whether a folder hasn't been read yet: a link may lead back to one that has. */
    bool isNew(const std::string& folder)
    {
        std::error_code error;
        return visited.insert(std::filesystem::canonical(folder, error)).second && !error;
    }

    void readSubfolder(const std::string& path)
    {
        if (!options.recursive || !isNew(path)) return;
        for (const FolderEntry& entry : listFolder(path))
            if (entry.isFolder)
                readSubfolder(entry.path);
            else if (isWanted(entry))
                readFile(entry.path, -1, -1);
    }

    void chooseFirstBuffer()
    {
        const bool isKnown = before.namedTrack >= 0;
        if (options.concat && options.hasBufferNumber) {
            const bool exists = options.bufferNumber >= 1 && options.bufferNumber <= before.numBuffers;
            nextBuffer = exists ? options.bufferNumber - 1 : -1;
        } else if (options.trackName &&
                   (isKnown ? options.hasBufferNumber : currentBuffer < 1 && before.numBuffers > 1)) {
            nextBuffer = currentBuffer;
            isRunning = true;
        } else if (options.tracksAfterFiles) {
            nextBuffer = currentBuffer;
        }
        appendsBuffer = options.concat && isKnown && nextBuffer < 0;
    }

    /** The buffer that has the name of the file, when the files go beside older tracks. -1 when there is no
        such buffer, when its track already has frames, or when another file of that name has gone there. */
    int findOwnBuffer(const std::string& path) const
    {
        if (!options.buffersAfterFiles || options.concat || !options.trackName) return -1;
        TavoReadGuard guard(container->lock);
        const int buffer = tavoContainer_getBufferIndex(container, nameAfter(path));
        const TavoTrack* track = tavoContainer_getTrack(container, buffer, before.namedTrack);
        if (track && tavoTrack_getShownSize(track) > 0) return -1;
        return namedBuffers.contains(buffer) && !filledBuffers.contains(buffer) ? buffer : -1;
    }

    void goToNextBuffer()
    {
        if (++nextBuffer >= before.numBuffers) nextBuffer = -1;
    }

    /** Reads a file into the buffer of its name, into the next existing one, or into a new one. */
    void readInTurn(const std::string& path)
    {
        if (joined.trackIndex >= 0) {
            // Otherwise this file would be resampled twice, to the first file's rate and then to the
            // engine's.
            if (unanswered.resampleSounds && joinedSound < sounds.size())
                maxTavo_resampleSound(args.context.data, sounds[joinedSound].track.get());
            readFile(path, joined.buffer, joined.trackIndex);
            return;
        }
        if (const int own = findOwnBuffer(path); own >= 0) {
            readFile(path, own, -1);
            return;
        }
        const bool isInTurn = isRunning && !options.concat;
        while (isInTurn && options.bufferName && namedBuffers.contains(nextBuffer)) goToNextBuffer();
        if (readFile(path, nextBuffer, -1) && options.concat) joined = last;
        if (isInTurn && nextBuffer >= 0) goToNextBuffer();
    }

    bool readFile(const std::string& path, int buffer, int trackIndex)
    {
        const auto rest = args.rest();
        TavoArgs own(unanswered, args.selector, long(rest.size()), rest.data());
        TavoFileRequest request{.buffer = buffer,
                                .trackIndex = trackIndex,
                                .file = gensym(path.c_str()),
                                .append = true,
                                .isOneOfMany = true};
        status = maxTavo_readFile(own, request);
        if (status != TavoFileDone) return false;

        last = request.place;
        if (count++ == 0) firstBuffer = last.buffer;
        filledBuffers.insert(last.buffer);
        for (const int track : request.tracks) filledTracks.insert({last.buffer, track});
        hasOnlySounds &= request.sound.track != nullptr;
        if (request.sound.track) keep(std::move(request.sound), trackIndex >= 0);
        giveNames(path);
        return true;
    }

    /** Notes a sound for the completion record. When a file was appended to a track, a new track may have
        replaced the old one, whose entry must then be dropped. */
    void keep(TavoSound sound, bool isJoined)
    {
        if (isJoined && joinedSound < sounds.size()) {
            sounds[joinedSound] = std::move(sound);
            return;
        }
        if (joined.trackIndex < 0) joinedSound = sounds.size();
        sounds.push_back(std::move(sound));
    }

    void giveNames(const std::string& path)
    {
        TavoWriteGuard guard(container->lock);
        if (options.tracksAfterFiles) tavoContainer_setTrackName(container, last.trackIndex, nameAfter(path));
        if (!options.bufferName || namedBuffers.contains(last.buffer)) return;
        const std::string numbered = std::string(options.bufferName->s_name) + "-" + std::to_string(count);
        tavoContainer_setBufferName(container, last.buffer,
                                    options.buffersAfterFiles ? nameAfter(path) : gensym(numbered.c_str()));
    }

    /** The atoms for the answer: first buffer, number of buffers, first track, number of tracks. Counted from
        1. */
    std::vector<t_atom> describePlaces() const
    {
        const Extent now(container, options.trackName);
        const bool hasNewBuffers = now.numBuffers > before.numBuffers;
        std::set<int> indices;
        for (const auto& [buffer, track] : filledTracks) indices.insert(track);
        // When all files went into existing buffers, each of them counts as a track of the first one, unless the
        // container has only one track.
        const size_t numTracks = hasNewBuffers || now.numTracks == 1 ? indices.size() : filledTracks.size();
        const int firstTrack = now.namedTrack >= 0 ? now.namedTrack : indices.empty() ? 0 : *indices.begin();
        return {tavoAtom_fromLong(firstBuffer + 1),
                tavoAtom_fromLong(hasNewBuffers ? long(filledBuffers.size()) : 1),
                tavoAtom_fromLong(firstTrack + 1), tavoAtom_fromLong(long(numTracks))};
    }

    TavoArgs& args;
    TavoContext unanswered = args.context;
    TavoContainer* container;
    const TavoFolderOptions& options;
    const Extent before;
    const int currentBuffer;

    int nextBuffer = -1;        // the buffer for the next file; -1: a new one
    bool isRunning = false;     // files go to the existing buffers, one after the other
    bool appendsBuffer = false; // the files that are joined go to a new buffer
    std::set<int> namedBuffers; // buffers that had a name before the first file was read
    std::set<std::filesystem::path> visited;

    int status = TavoFileDone; // of the last file
    int count = 0;             // how many files were read
    int firstBuffer = 0;
    std::set<int> filledBuffers;
    std::set<std::pair<int, int>> filledTracks; // buffer and track index
    bool hasOnlySounds = true;
    TavoFilePlace last, joined;
    std::vector<TavoSound> sounds;
    size_t joinedSound = SIZE_MAX;
};

}

int maxTavo_readFolderFiles(TavoArgs& args, int buffer, t_symbol* name)
{
    const std::string path = name ? tavoFile_locate(name->s_name) : tavoFile_folderDialog();
    std::error_code ignored;
    if (!std::filesystem::exists(path, ignored)) {
        if (name) tavoContext_error(args.context, "cannot find file '%s'", name->s_name);
        return TavoFileDone;
    }
    args.next = args.positionalEnd;
    const auto options = tavoFolderOptions_parse(args);
    if (!options) return TavoFileFailed;
    FolderReader reader(args, *options, buffer);
    if (std::filesystem::is_directory(path, ignored))
        reader.readFolder(path);
    else
        reader.readSingleFile(path);
    return reader.complete(name ? name : gensym(path.c_str()));
}
