// Each reader and writer wants to know something else. The functions here take it out of the job, so that the
// request treats all kinds alike. A kind's name ends with a blank: without a kind, texts just say "file".

#include "container/files/kinds.h"

#include "container/files/paths.h"
#include "core/vocabulary/attrKeywords.h"
#include "formats/container/file.h"
#include "formats/sdif/file.h"

namespace {

int readContainer(const TavoFileJob& job)
{
    const auto& [buffer, trackIndex, file, append, perTrack] = job.request;
    return tavoSdif_readContainer(job.container, buffer, trackIndex, job.path.c_str(), job.attributes,
                                  &job.part, append, perTrack);
}

int writeContainer(const TavoFileJob& job)
{
    return tavoSdif_writeContainer(job.container, job.request.buffer, job.request.trackIndex,
                                   job.path.c_str(), &job.options);
}

int readSdif(const TavoFileJob& job)
{
    void* selection = nullptr;
    tavoTrackAttrs_getMsgPointer(job.attributes, TavoAttrSelection, &selection);
    return tavoSdif_read(job.container, job.request.buffer, job.request.trackIndex, job.path.c_str(),
                         static_cast<const char*>(selection), job.attributes, job.request.append);
}

int writeSdif(const TavoFileJob& job)
{
    return tavoSdif_write(job.container, job.request.buffer, job.request.trackIndex, job.path.c_str());
}

constexpr TavoFileKind kinds[] = {
    {"tavo", "Tavo ", readContainer, writeContainer},
    {"sdif", "SDIF ", readSdif, writeSdif},
};

}

const TavoFileKind* tavoFile_findKind(const std::string& path)
{
    const std::string extension = tavoFile_getExtension(path);
    for (const TavoFileKind& kind : kinds)
        if (extension == kind.extension) return &kind;
    return nullptr;
}
