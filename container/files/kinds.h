// The kinds of files that a container is read from and written to. A new kind is a new row.
#pragma once

#include "container/files/requests.h"
#include "formats/fileOptions.h"

#include <string>

struct TavoTrackAttrs;

/** All that a reader or writer gets to know. */
struct TavoFileJob
{
    TavoContainer* container; // locked for reading, or by readers for writing
    const TavoFileRequest& request;
    std::string path;
    TavoFileOptions options;
    TavoReadOptions part;
    TavoTrackAttrs* attributes = nullptr;
};

struct TavoFileKind
{
    const char* extension;
    const char* name; // as it stands before "file" in texts
    int (*read)(const TavoFileJob& job);
    int (*write)(const TavoFileJob& job);
};

/** By the path's extension, with its case as written; NULL for a kind that has no reader and writer. */
const TavoFileKind* tavoFile_findKind(const std::string& path);
