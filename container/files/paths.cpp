// Names come from patches made on any system, so "/" separates folders and "C:/" begins an absolute path on
// all of them. The host's functions have buffers of a fixed size: a name too long for them is refused and
// never cut, since the shorter name may be another file's.

#include "container/files/paths.h"

#include <max/files.h>

#include <algorithm>
#include <cctype>
#include <cstring>

namespace {

bool isSeparator(char c)
{
    return c == '/' || c == path_getseparator();
}

/** "/a/b", or "C:/a" and "C:\a". */
bool isAbsolute(const std::string& name)
{
    if (name.starts_with('/')) return true;
    return name.size() > 2 && std::isalpha((unsigned char)(name[0])) && name[1] == ':' &&
           (name[2] == '/' || name[2] == '\\');
}

/** Where the last component begins. */
size_t lastComponent(const std::string& path)
{
    return std::find_if(path.rbegin(), path.rend(), isSeparator).base() - path.begin();
}

/** The point before the extension, or npos. */
size_t findExtension(const std::string& path)
{
    const size_t point = path.rfind('.');
    return point == std::string::npos || point < lastComponent(path) ? std::string::npos : point;
}

std::string toPath(short folder, const char* name)
{
    char path[MAX_PATH_CHARS];
    return path_topotentialname(folder, name, path, 0) == 0 ? path : std::string();
}

}

std::string tavoFile_locate(const char* name)
{
    if (isAbsolute(name)) return name;
    char file[MAX_FILENAME_CHARS];
    if (std::strlen(name) >= sizeof file) return {};
    strncpy_zero(file, name, sizeof file);
    short folder = 0;
    t_fourcc type = 0;
    return locatefile_extended(file, &folder, &type, nullptr, 0) == 0 ? toPath(folder, file) : std::string();
}

std::string tavoFile_getDefaultPathName(const char* name)
{
    return isAbsolute(name) || !*name ? name : toPath(path_getdefault(), name);
}

std::string tavoFile_openDialog()
{
    char file[MAX_FILENAME_CHARS] = "";
    short folder = 0;
    t_fourcc type = 0;
    open_promptset("Import Data File");
    return open_dialog(file, &folder, &type, nullptr, 0) == 0 ? toPath(folder, file) : std::string();
}

std::string tavoFile_saveDialog(std::span<const uint32_t> types)
{
    char file[MAX_FILENAME_CHARS] = "Untitled";
    short folder = 0;
    t_fourcc type = 0;
    saveas_promptset("Export Data File");
    const bool chosen = saveasdialog_extended(file, &folder, &type, types.data(), short(types.size())) == 0;
    return chosen ? toPath(folder, file) : std::string();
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
