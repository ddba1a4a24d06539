// Where files are: names in messages, dialogs, and the parts of a path.
//
// Paths are whole and as long as they need to be. An empty text means that there is none: nothing found,
// nothing chosen, or a name that can't be a file's.
#pragma once

#include <max/objects.h>

#include <span>
#include <string>

/** The file that a name means: an absolute path as it is, any other as the search path has it. */
std::string tavoFile_locate(const char* name);
/** Where a new file of that name goes: an absolute path as it is, any other into the default folder. */
std::string tavoFile_getDefaultPathName(const char* name);

std::string tavoFile_openDialog();
std::string tavoFile_folderDialog();
/** Offers these types of files, or with none any. */
std::string tavoFile_saveDialog(std::span<const uint32_t> types);

// The parts of a path's last component.

/** Whether there is one: otherwise the path is a folder's. */
bool tavoFile_namesFile(const std::string& path);
/** What stands behind its last point. */
std::string tavoFile_getExtension(const std::string& path);
/** The whole path without that and the point. */
std::string tavoFile_withoutExtension(const std::string& path);
/** A name as a part of a file's name: separators of folders become "_". */
std::string tavoFile_fromName(const char* name);
