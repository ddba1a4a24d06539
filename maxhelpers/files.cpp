// The host's functions have buffers of a fixed size. A name that is too long for them is not found, and never
// cut: the shorter name may be another file's.

#include "maxhelpers/files.h"

#include "maxhelpers/newFile.h"

#include <max/console.h>

#include <fstream>

namespace dovramax {

namespace {

constexpr t_fourcc audioTypes[] = {FOUR_CHAR_CODE('W', 'A', 'V', 'E'), FOUR_CHAR_CODE('A', 'I', 'F', 'F')};
constexpr t_fourcc textTypes[] = {FOUR_CHAR_CODE('T', 'E', 'X', 'T')};
constexpr t_fourcc jsonTypes[] = {FOUR_CHAR_CODE('J', 'S', 'O', 'N')};

/** Calls a function of the host that finds a file, or asks the user for one, and answers the file's path. The
    function gets `name` as the name to begin with. */
std::string pathFrom(short (*choose)(char*, short*, t_fourcc*, const t_fourcc*, short),
                     const std::string& name, std::span<const t_fourcc> types)
{
    char file[MAX_FILENAME_CHARS] = {};
    if (name.size() >= sizeof file) return {};
    name.copy(file, name.size());
    short folder = 0;
    t_fourcc type = 0;
    return choose(file, &folder, &type, types.data(), short(types.size())) == 0 ? PathIn(folder, file) : "";
}

}

bool FileExists(const std::string& path)
{
    std::error_code failed;
    return std::filesystem::exists(path, failed);
}

bool IsAbsolutePath(const std::string& path)
{
    if (path.starts_with('/')) return true;
    return path.size() > 2 && path[1] == ':' && (path[2] == '/' || path[2] == '\\');
}

std::string PathIn(short folder, const char* name)
{
    char path[MAX_PATH_CHARS];
    return path_topotentialname(folder, name, path, 0) == 0 ? path : "";
}

std::string GetFullPath(const std::string& name)
{
    if (IsAbsolutePath(name)) return FileExists(name) ? name : "";
    return pathFrom(locatefile_extended, name, {});
}

bool LocateFile(t_object* x, const t_symbol* name, std::string& path)
{
    try {
        path = GetFullPath(name->s_name);
    } catch (const std::exception&) {
        path.clear();
    }
    if (path.empty()) object_error(x, "Couldnt locate file %s", name->s_name);
    return !path.empty();
}

std::string OpenFileDialog(std::span<const t_fourcc> types)
{
    return pathFrom(open_dialog, "", types);
}

std::string OpenAudioFileDialog()
{
    return OpenFileDialog(audioTypes);
}

std::string SaveFileDialog(const char* offeredName, std::span<const t_fourcc> types)
{
    return pathFrom(saveasdialog_extended, offeredName, types);
}

std::string SaveAudioFileDialog()
{
    return SaveFileDialog("file.wav", audioTypes);
}

std::string SaveTextFileDialog()
{
    return SaveFileDialog("file.txt", textTypes);
}

std::string SaveXmlFileDialog()
{
    return SaveFileDialog("file.xml", textTypes);
}

std::string SaveSvgFileDialog()
{
    return SaveFileDialog("file.svg", textTypes);
}

std::string SaveMatFileDialog()
{
    return SaveFileDialog("file.mat", textTypes);
}

std::string SaveJsonFileDialog()
{
    return SaveFileDialog("file.json", jsonTypes);
}

bool WriteTextFile(const std::string& path, const std::string& text)
{
    TavoNewFile file(path.c_str());
    std::ofstream stream(file.path());
    stream << text;
    stream.close();
    return stream && file.takePlace();
}

}
