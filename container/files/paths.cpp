// File names, paths and dialogs. Patches may come from any system, so "/" separates folders on all systems.

#include "container/files/paths.h"

#include "maxhelpers/files.h"

#include <algorithm>

namespace {

bool isSeparator(char c)
{
    return c == '/' || c == path_getseparator();
}

/** The position at which the last component of a path begins. */
size_t lastComponent(const std::string& path)
{
    return std::find_if(path.rbegin(), path.rend(), isSeparator).base() - path.begin();
}

/** The position of the dot before the extension, or npos. */
size_t findExtension(const std::string& path)
{
    const size_t point = path.rfind('.');
    return point == std::string::npos || point < lastComponent(path) ? std::string::npos : point;
}

}

std::string tavoFile_locate(const char* name)
{
    return dovramax::IsAbsolutePath(name) ? name : dovramax::GetFullPath(name);
}

std::string tavoFile_getDefaultPathName(const char* name)
{
    return dovramax::IsAbsolutePath(name) || !*name ? name : dovramax::PathIn(path_getdefault(), name);
}

std::string tavoFile_openDialog()
{
    open_promptset("Import Data File");
    return dovramax::OpenFileDialog();
}

std::string tavoFile_folderDialog()
{
    short folder = 0;
    return getfolder(&folder) == 0 ? dovramax::PathIn(folder, "") : std::string();
}

std::string tavoFile_saveDialog(std::span<const uint32_t> types)
{
    saveas_promptset("Export Data File");
    return dovramax::SaveFileDialog("Untitled", types);
}

bool tavoFile_namesFile(const std::string& path)
{
    return lastComponent(path) < path.size();
}

std::string tavoFile_getExtension(const std::string& path)
{
    const size_t point = findExtension(path);
    return point == std::string::npos ? std::string() : path.substr(point + 1);
}

std::string tavoFile_getLowerExtension(const std::string& path)
{
    std::string extension = tavoFile_getExtension(path);
    for (char& letter : extension)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    return extension;
}

std::string tavoFile_withoutExtension(const std::string& path)
{
    return path.substr(0, findExtension(path));
}

std::string tavoFile_fromName(const char* name)
{
    std::string text = name;
    std::ranges::replace_if(text, isSeparator, '_');
    return text;
}
