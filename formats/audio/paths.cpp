// Only the texts count: no file needs to exist, and no link is followed.

#include "formats/audio/paths.h"

#include <filesystem>
#include <string>

namespace fs = std::filesystem;

namespace {

/** The path without "." and "..", and without a "/" at its end. */
fs::path plain(const fs::path& path)
{
    const fs::path normal = path.lexically_normal();
    return normal.has_filename() || !normal.has_relative_path() ? normal : normal.parent_path();
}

}

t_symbol* tavoAudioFile_baseName(const char* path, bool keepExtension)
{
    std::string name = path;
    name.erase(0, name.rfind('/') + 1);
    return gensym((keepExtension ? name : name.substr(0, name.rfind('.'))).c_str());
}

t_symbol* tavoAudioFile_folderPath(const char* path)
{
    const std::string text = path;
    return gensym(text.substr(0, text.rfind('/') + 1).c_str());
}

t_symbol* tavoAudioFile_makeRelativePath(const t_symbol* path, const t_symbol* folder)
{
    const fs::path whole = plain(path->s_name);
    const fs::path relative = whole.lexically_relative(plain(folder->s_name));
    return gensym((relative.empty() ? whole : relative).generic_string().c_str());
}

t_symbol* tavoAudioFile_makeAbsolutePath(const t_symbol* path, const t_symbol* folder)
{
    return gensym(
        plain(fs::path(folder->s_name) / fs::path(path->s_name).relative_path()).generic_string().c_str());
}

bool tavoAudioFile_isRelativePath(const t_symbol* path)
{
    return fs::path(path->s_name).is_relative();
}

bool tavoAudioFile_isInMaxFolder(const t_symbol* path)
{
    const std::string_view text = path->s_name;
    return text.starts_with("C74") || text.starts_with("/C74") || text.find(":/") != text.npos;
}
