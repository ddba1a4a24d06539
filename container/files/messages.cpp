// Messages that read and write files. They turn their arguments into a request (requests.h).
//
// When arguments are missing, the message reports it and sends no answer. All later errors are also sent as
// an answer.

#include "container/files/options.h"
#include "container/files/requests.h"
#include "container/messages/bodies.h"
#include "core/container/listeners.h"

namespace {

/** Reads the buffer argument. False after an error, which has been reported. */
bool takeBuffer(TavoArgs& args, TavoFileRequest& request)
{
    TavoReadGuard guard(args.context.container()->lock);
    request.buffer = tavoArgs_getBuffer(args);
    return request.buffer != TavoInvalid;
}

bool takeTrack(TavoArgs& args, TavoFileRequest& request, int lowest = 0)
{
    TavoReadGuard guard(args.context.container()->lock);
    request.trackIndex = tavoArgs_getTrack(args, {.lowest = lowest});
    return request.trackIndex != TavoInvalid;
}

/** Reads the arguments of a message that writes: the name of the file, and the buffer and track that
    "@buffer" and "@track" choose. False after an error. */
bool takeWritten(TavoFileArgs& args, TavoFileRequest& request)
{
    constexpr TavoIndexRule orAll{.lowest = -1};
    const auto buffer = tavoArgs_takeOption(args, "@buffer"), track = tavoArgs_takeOption(args, "@track");
    if (!tavoArgs_takeFile(args, &request.file, true)) return false;
    {
        TavoReadGuard guard(args.context.container()->lock);
        if (!buffer.empty()) request.buffer = tavoArgs_readBuffer(args, buffer[0], orAll);
        if (!track.empty()) request.trackIndex = tavoArgs_readTrack(args, track[0], orAll);
    }
    const int status = request.buffer == TavoInvalid       ? TavoFileInvalidBuffer
                       : request.trackIndex == TavoInvalid ? TavoFileFailed
                                                           : TavoFileDone;
    if (status != TavoFileDone && request.file) maxTavo_completeRequest(args.context, request, status);
    return status == TavoFileDone;
}

}

void maxTavo_readAll(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request;
    tavoArgs_takeFile(args, &request.file, false);
    maxTavo_readFile(args, request);
}

void maxTavo_readAppend(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request{.append = true};
    tavoArgs_takeFile(args, &request.file, false);
    if (maxTavo_readFile(args, request) == TavoFileDone)
        tavoContainer_notify(context.container(), TavoBufferAppended, -1, -1);
}

void maxTavo_readBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request;
    if (!tavoArgs_require(args, 1) || !takeBuffer(args, request)) return;
    tavoArgs_takeFile(args, &request.file, false);
    maxTavo_readFile(args, request);
}

void maxTavo_readTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request;
    if (!tavoArgs_require(args, 2) || !takeBuffer(args, request) || !takeTrack(args, request)) return;
    tavoArgs_takeFile(args, &request.file, false);
    maxTavo_readFile(args, request);
}

void maxTavo_readTrackAppend(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request{.append = true, .perTrack = true};
    if (!tavoArgs_require(args, 1) || !takeBuffer(args, request)) return;
    if (args.count() > 0 && !takeTrack(args, request, -1)) return;
    tavoArgs_takeFile(args, &request.file, false);
    maxTavo_readFile(args, request);
}

void maxTavo_readFolder(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request;
    if (!tavoArgs_require(args, 1) || !takeBuffer(args, request)) return;
    tavoArgs_takeFile(args, &request.file, false);
    maxTavo_readFolderFiles(args, request.buffer, request.file);
}

void maxTavo_writeAll(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request;
    if (takeWritten(args, request)) maxTavo_writeFile(args, request);
}

void maxTavo_writeBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    tavoArgs_refuseAttributes(args);
    TavoFileRequest request;
    if (!tavoArgs_require(args, 1) || !takeBuffer(args, request)) return;
    if (tavoArgs_takeFile(args, &request.file, true)) maxTavo_writeFile(args, request);
}

void maxTavo_writeTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request;
    if (!tavoArgs_require(args, 2) || !takeBuffer(args, request) || !takeTrack(args, request)) return;
    tavoArgs_takeOption(args, "@track"); // the message has named its track
    if (const auto other = tavoArgs_takeOption(args, "@buffer"); !other.empty()) {
        TavoReadGuard guard(context.container()->lock);
        request.buffer = tavoArgs_readBuffer(args, other[0]);
        if (request.buffer == TavoInvalid) return;
    }
    if (tavoArgs_takeFile(args, &request.file, true)) maxTavo_writeFile(args, request);
}

void maxTavo_writeAllTracks(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request;
    if (takeWritten(args, request)) maxTavo_writeAllTrackFiles(args, request.buffer, request.file);
}

void maxTavo_writeData(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoFileArgs args(context, selector, ac, av);
    TavoFileRequest request;
    if (!tavoArgs_require(args, 1, "writeBufferData: missing argument")) return;
    tavoArgs_refuseAttributes(args);
    if (takeBuffer(args, request) && tavoArgs_takeFile(args, &request.file, true))
        maxTavo_writeBufferData(context, request.buffer, request.file);
}
