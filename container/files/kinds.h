// The kinds of files that a container is read from and written to. To add one, add a row to the tables in
// kinds.cpp.
#pragma once

#include "formats/audio/file.h"
#include "formats/fileOptions.h"
#include "formats/target.h"

#include <string>

/** The parameters of a reader or writer. The container is locked for reading while a writer runs. Readers
    take the lock themselves. */
struct TavoFileJob
{
    TavoFileTarget target;
    std::string path;
    TavoFileOptions options;
    TavoReadOptions part = {};
    int durationColumn = 0; // only used when negative, which the track attribute can't be
    TavoTrackAttrs* attributes = nullptr;
    TavoSound sound = {}; // filled in by the audio reader
};

struct TavoFileKind
{
    const char* extension;
    const char* name; // as it stands before "file" in texts
    int (*read)(TavoFileJob& job);
    int (*write)(const TavoFileJob& job);
};

/** The kind of file that a path's extension names, in small letters or capitals. Other extensions are taken
    for audio files. */
const TavoFileKind* tavoFile_findKind(const std::string& path);

extern const TavoFileKind tavoFile_audioKind;
/** The reader for files that were taken for audio but aren't: they are read as text. */
extern const TavoFileKind tavoFile_textKind;
