// The kinds of files that a container is read from and written to. A new kind is a new row.
#pragma once

#include "formats/audio/file.h"
#include "formats/fileOptions.h"
#include "formats/target.h"

#include <string>

/** All that a reader or writer gets to know. Writers find the container locked for reading; readers lock it
    themselves. */
struct TavoFileJob
{
    TavoFileTarget target;
    std::string path;
    TavoFileOptions options;
    TavoReadOptions part = {};
    int durationColumn = 0; // when it is negative, which attributes can't say
    TavoTrackAttrs* attributes = nullptr;
    TavoSound sound = {}; // what the audio reader made
};

struct TavoFileKind
{
    const char* extension;
    const char* name; // as it stands before "file" in texts
    int (*read)(TavoFileJob& job);
    int (*write)(const TavoFileJob& job);
};

// By the path's extension, with its case as written. Every other file is taken for audio.
const TavoFileKind* tavoFile_findReader(const std::string& path);
const TavoFileKind* tavoFile_findWriter(const std::string& path);

extern const TavoFileKind tavoFile_audioKind;
/** What is no audio file after all is read as text. */
extern const TavoFileKind tavoFile_textKind;
