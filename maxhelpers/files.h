// Finds files by name, and asks the user for files in dialogs. Paths are texts.
//
// An empty text means that there is no such file, or that the user cancelled. Names come from patches made on
// any system, so "/a" and "C:/a" are absolute on all of them. Dialogs are for the main thread.
#pragma once

#include <max/files.h>

#include <span>
#include <string>

namespace dovramax {

/** Also true for a folder. */
bool FileExists(const std::string& path);
bool IsAbsolutePath(const std::string& path);
/** The path of a name in one of the host's folders; the file need not exist. */
std::string PathIn(short folder, const char* name);

/** The path of an existing file: the name itself when it is absolute, otherwise the file that is found on the
    host's search path. */
std::string GetFullPath(const std::string& name);
/** As GetFullPath. False, and the object reports an error, when there is no such file. */
bool LocateFile(t_object* x, const t_symbol* name, std::string& path);

std::string OpenFileDialog(std::span<const t_fourcc> types = {});
std::string OpenAudioFileDialog();

std::string SaveFileDialog(const char* offeredName, std::span<const t_fourcc> types);
std::string SaveAudioFileDialog();
std::string SaveTextFileDialog();
std::string SaveXmlFileDialog();
std::string SaveSvgFileDialog();
std::string SaveMatFileDialog();
std::string SaveJsonFileDialog();

/** Makes the text the file's content. When that fails, a file that was there stays as it was. */
bool WriteTextFile(const std::string& path, const std::string& text);

}
