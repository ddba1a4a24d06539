// The message "writealltracks": writes a file for each track, named after the track and its buffer.
//
// All file names are made first, while the container is locked. Then a request without a completion record
// writes each file. The completion record of the message is about the last file, or the first one that
// failed.

#include "container/files/paths.h"
#include "container/files/requests.h"

#include <filesystem>
#include <set>

namespace {

/** For the path of a folder, answers a file in it that is named like the container. */
std::string toFile(const std::string& path, const t_symbol* containerName)
{
    std::error_code ignored;
    if (!std::filesystem::is_directory(path, ignored)) return path;
    const std::string name = tavoFile_fromName(containerName ? containerName->s_name : "Untitled");
    return path + (path.ends_with('/') ? "" : "/") + name + ".txt";
}

std::string trackPart(const TavoContainer* container, int trackIndex)
{
    const t_symbol* name = tavoContainer_getTrackName(container, trackIndex);
    return name ? tavoFile_fromName(name->s_name) : "t" + std::to_string(trackIndex + 1);
}

/** One request for each track of a buffer, or of all buffers (-1). */
std::vector<TavoFileRequest> listFiles(const TavoContainer* container, int buffer, const std::string& path)
{
    const std::string extension = tavoFile_getExtension(path);
    const std::string base = tavoFile_withoutExtension(path) + "-";
    const std::string ending = "." + (extension.empty() ? "txt" : extension);
    std::vector<TavoFileRequest> files;
    std::set<std::string> used; // different names of tracks may give the same file name
    for (int b = std::max(buffer, 0); b < (buffer < 0 ? container->numBuffers : buffer + 1); b++)
        for (int t = 0; t < container->numTracks; t++) {
            std::string name = base + trackPart(container, t);
            if (container->numBuffers > 1) name += "-b" + std::to_string(b + 1);
            while (!used.insert(name).second) name += "_";
            files.push_back({.buffer = b, .trackIndex = t, .file = gensym((name + ending).c_str())});
        }
    return files;
}

}

int maxTavo_writeAllTrackFiles(TavoArgs& args, int buffer, t_symbol* name)
{
    const TavoContext& context = args.context;
    const std::string path = name ? tavoFile_getDefaultPathName(name->s_name) : tavoFile_saveDialog({});
    if (path.empty() && !name) return TavoFileNotFound;

    std::vector<TavoFileRequest> files;
    if (!path.empty()) {
        const TavoContainer* container = context.container();
        TavoReadGuard guard(container->lock);
        files = listFiles(container, buffer, toFile(path, context.data->name));
    }
    if (files.empty()) files.push_back({.file = gensym(path.c_str())}); // fails and reports why

    TavoContext unanswered = context;
    unanswered.reply = nullptr;
    TavoFileRequest told;
    int status = TavoFileDone;
    for (TavoFileRequest& file : files) {
        const auto options = args.rest();
        TavoArgs own(unanswered, args.selector, long(options.size()), options.data());
        const int result = maxTavo_writeFile(own, file);
        if (status != TavoFileDone) continue;
        status = result;
        told = std::move(file);
    }
    return maxTavo_completeRequest(context, told, status);
}
