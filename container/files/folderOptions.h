// The options of the message "readfolder": which files are read, and where they go.
#pragma once

#include "container/messages/arguments.h"

#include <max/files.h>

#include <optional>
#include <string>

struct TavoFolderOptions
{
    bool recursive = false;
    std::vector<t_fourcc> types; // empty: every file
    int bufferNumber = 0;        // "@bufferindex", from 1
    bool hasBufferNumber = false;
    t_symbol* bufferName = nullptr;
    t_symbol* trackName = nullptr; // the same for all files
    bool buffersAfterFiles = false;
    bool tracksAfterFiles = false;
    bool resample = false;
    bool concat = false;
    t_symbol* matching = nullptr;
    t_symbol* notMatching = nullptr;
};

/** Removes the options from the arguments and warns of those that contradict each other. The arguments that
    are left are for the readers of the files, as is a track name. No value after an error, which has been
    reported. */
std::optional<TavoFolderOptions> tavoFolderOptions_parse(TavoArgs& args);

bool tavoFolderOptions_matchesType(const TavoFolderOptions& options, t_fourcc type, const std::string& name);
bool tavoFolderOptions_matchesPath(const TavoFolderOptions& options, const std::string& path);
