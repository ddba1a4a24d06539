// Finding files by the names in messages, asking the user for files, and splitting paths.
//
// Paths are absolute and may have any length. An empty string means that there is none: no file was found,
// the user cancelled the dialog, or the name can't be that of a file.
#pragma once

#include <max/objects.h>

#include <span>
#include <string>

/** The path of an existing file. A relative name is looked up on the host's search path. */
std::string tavoFile_locate(const char* name);
/** The path for a new file. A relative name is a file in the host's default folder. */
std::string tavoFile_getDefaultPathName(const char* name);

std::string tavoFile_openDialog();
std::string tavoFile_folderDialog();
/** Offers the user these types of files, or all types when the list is empty. */
std::string tavoFile_saveDialog(std::span<const uint32_t> types);

// The parts of a path's last component.

/** Whether the path ends with the name of a file. If not, it is the path of a folder. */
bool tavoFile_namesFile(const std::string& path);
/** The extension, without its dot. */
std::string tavoFile_getExtension(const std::string& path);
/** The extension in small letters, to compare it with those that are known. */
std::string tavoFile_getLowerExtension(const std::string& path);
/** The path without its extension and the dot before it. */
std::string tavoFile_withoutExtension(const std::string& path);
/** Makes a name safe as part of a file name: "/" and the like become "_". */
std::string tavoFile_fromName(const char* name);
