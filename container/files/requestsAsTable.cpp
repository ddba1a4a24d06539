// The message "writedata": writes the tracks of a buffer side by side as one table of text. It has its own
// console texts.

#include "container/files/paths.h"
#include "container/files/requests.h"
#include "formats/text/file.h"

namespace {

int write(const TavoContainer* container, int buffer, const std::string& path)
{
    TavoReadGuard guard(container->lock);
    if (container->numTracks < 1) return TavoFileNoContent;
    if (buffer >= container->numBuffers) return TavoFileInvalidBuffer;
    return path.empty() ? TavoFileCannotOpen : tavoText_writeTrack(container, buffer, path.c_str());
}

void report(const TavoContext& context, int status, int buffer, const char* path)
{
    switch (status) {
    case TavoFileInvalidTracks: return tavoContext_error(context, "writeBufferData: invalid tracks format");
    case TavoFileInvalidBuffer:
        return tavoContext_error(context, "writeBufferData: invalid buffer index %d", buffer + 1);
    case TavoFileReadWrite:
        return tavoContext_error(context, "writeBufferData: cannot write data into file '%s'", path);
    case TavoFileNoContent: return tavoContext_error(context, "writeBufferData: empty Tavo container");
    case TavoFileCannotOpen:
        return tavoContext_error(context, "writeBufferData: cannot open file '%s' to write", path);
    }
}

}

int maxTavo_writeBufferData(const TavoContext& context, int buffer, t_symbol* name)
{
    std::string path = name ? tavoFile_getDefaultPathName(name->s_name) : tavoFile_saveDialog({});
    if (path.empty() && !name) return TavoFileNotFound;
    if (!path.empty() && tavoFile_getLowerExtension(path) != "txt") path += ".txt";
    const int status = write(context.container(), buffer, path);
    report(context, status, buffer, path.c_str());
    return maxTavo_completeRequest(context, {.buffer = buffer, .file = gensym(path.c_str())}, status);
}
