// Files and folders, as the host numbers them, and the search path.
//
// A folder has its number for as long as the program runs. Names are looked for in the default folder (the
// one in which the program was started), then in the folders of the search path, in the order in which they
// were added.

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <system_error>

#include "internal.h"

namespace fs = std::filesystem;

namespace {

// Turns names into whole paths and folders into short numbers, and lists what a folder holds. A
// folder's number is its index in one list that only grows, and the search path holds such numbers
// instead of text. One lock guards both lists; it isn't recursive, so the functions here call each
// other only while they don't hold it. A listing is read whole when it is opened, then handed out
// entry by entry until it is closed.
struct Folders
{
    std::mutex lock;
    std::vector<std::string> numbered = {""}; // 0: the name is a whole path
    std::vector<short> searched;
};

Folders& folders()
{
    // Never deleted, so it can still be used while the program's static objects are being
    // destroyed.
    static auto& all = *new Folders;
    return all;
}

struct FileType
{
    const char* extension;
    t_fourcc code;
};

constexpr FileType fileTypes[] = {
    {".aif", FOUR_CHAR_CODE('A', 'I', 'F', 'F')},  {".aiff", FOUR_CHAR_CODE('A', 'I', 'F', 'F')},
    {".caf", FOUR_CHAR_CODE('C', 'A', 'F', ' ')},  {".flac", FOUR_CHAR_CODE('F', 'L', 'A', 'C')},
    {".json", FOUR_CHAR_CODE('J', 'S', 'O', 'N')}, {".m4a", FOUR_CHAR_CODE('M', '4', 'a', ' ')},
    {".mid", FOUR_CHAR_CODE('M', 'i', 'd', 'i')},  {".midi", FOUR_CHAR_CODE('M', 'i', 'd', 'i')},
    {".mp3", FOUR_CHAR_CODE('M', 'p', '3', ' ')},  {".snd", FOUR_CHAR_CODE('N', 'x', 'T', 'S')},
    {".txt", FOUR_CHAR_CODE('T', 'E', 'X', 'T')},  {".wav", FOUR_CHAR_CODE('W', 'A', 'V', 'E')},
    {".wave", FOUR_CHAR_CODE('W', 'A', 'V', 'E')},
};

/** The file type that the extension stands for, or 0. */
t_fourcc typeOf(const fs::path& file)
{
    std::string extension = file.extension().string();
    // `tolower` is undefined for negative values other than EOF, so each byte passes as unsigned.
    // ".WAV" becomes ".wav" and is found.
    std::ranges::transform(extension, extension.begin(),
                           [](unsigned char c) { return (char)std::tolower(c); });
    const auto found =
        std::ranges::find_if(fileTypes, [&](const FileType& t) { return extension == t.extension; });
    return found == std::end(fileTypes) ? 0 : found->code;
}

bool isThere(const fs::path& path)
{
    // With an error code the call doesn't throw; a path that can't be examined counts as not
    // there.
    std::error_code ignored;
    return fs::exists(path, ignored);
}

bool isFolder(const fs::path& path)
{
    std::error_code ignored;
    return fs::is_directory(path, ignored);
}

/** False when the buffer is too small; it is empty then. */
bool copyText(const std::string& text, char* buffer, size_t size)
{
    // Strictly less, because the ending zero needs a place: a size of 4 takes "abc" but not
    // "abcd".
    const bool fits = text.size() < size;
    strncpy_zero(buffer, fits ? text.c_str() : "", (long)size);
    return fits;
}

struct FolderReader
{
    std::vector<fs::directory_entry> entries;
    size_t next = 0;
};

}

std::string host::findFile(const std::string& file)
{
    const fs::path name = file;
    if (name.is_absolute()) return isThere(name) ? file : "";
    std::vector<short> places = {path_getdefault()};
    {
        std::lock_guard guard(folders().lock);
        // Copied, because `folderPath` below takes the same lock, and so that the lock isn't held
        // during disk access.
        places.insert(places.end(), folders().searched.begin(), folders().searched.end());
    }
    for (short place : places) {
        const fs::path candidate = fs::path(folderPath(place)) / name;
        if (isThere(candidate)) return candidate;
    }
    return {};
}

std::string host::folderPath(short path)
{
    std::lock_guard guard(folders().lock);
    const auto& all = folders().numbered;
    return path >= 0 && (size_t)path < all.size() ? all[path] : "";
}

short host::folderNumber(const std::string& path)
{
    std::error_code ignored;
    fs::path folder = fs::absolute(path, ignored).lexically_normal();
    // A separator at the end would give one folder two numbers, so "/a/b/" becomes "/a/b"; the
    // root "/" has no relative part and stays. Links aren't resolved: a folder reached by two
    // names has two numbers.
    if (!folder.has_filename() && folder.has_relative_path()) folder = folder.parent_path();
    std::lock_guard guard(folders().lock);
    auto& all = folders().numbered;
    const auto found = std::ranges::find(all, folder.string());
    if (found != all.end()) return (short)(found - all.begin());
    // The highest index that fits a `short` is 32767; once it is taken, a new folder gets 0.
    if (all.size() > INT16_MAX) return 0;
    all.push_back(folder.string());
    return (short)(all.size() - 1);
}

void host::addSearchPath(const std::string& folder)
{
    if (!isFolder(folder)) return error("there is no folder %s", folder.c_str());
    // Comes before the guard, since `folderNumber` takes the lock itself.
    const short number = folderNumber(folder);
    std::lock_guard guard(folders().lock);
    auto& searched = folders().searched;
    if (std::ranges::find(searched, number) == searched.end()) searched.push_back(number);
}

short locatefile_extended(char* name, short* outvol, t_fourcc* outtype, const t_fourcc* typelist,
                          short numtypes)
{
    if (!name || !*name || !outvol) return MAX_ERR_INVALID_PTR;
    // The name may contain folders: "drums/kick.wav" found in "/a" gives the number of "/a/drums"
    // and leaves "kick.wav" in `name`.
    const fs::path file = host::findFile(name);
    if (file.empty()) return MAX_ERR_GENERIC;
    const t_fourcc type = typeOf(file);
    // The first file found decides: if its type isn't in the list, later folders aren't tried. An
    // unknown extension has type 0 and passes only if the list contains 0.
    if (typelist && numtypes > 0 && std::find(typelist, typelist + numtypes, type) == typelist + numtypes)
        return MAX_ERR_GENERIC;
    if (outtype) *outtype = type;
    *outvol = host::folderNumber(file.parent_path().string());
    return copyText(file.filename().string(), name, MAX_FILENAME_CHARS) ? MAX_ERR_NONE : MAX_ERR_GENERIC;
}

short path_topotentialname(short path, const char* file, char* name, short check)
{
    if (!file || !name) return MAX_ERR_INVALID_PTR;
    const fs::path folder = host::folderPath(path);
    // Joining an empty file name would put a separator at the end of the folder.
    const fs::path whole = *file ? folder / file : folder;
    if (whole.empty() || !copyText(whole.string(), name, MAX_PATH_CHARS)) return MAX_ERR_GENERIC;
    return !check || isThere(whole) ? MAX_ERR_NONE : MAX_ERR_GENERIC;
}

short path_topathname(short path, const char* file, char* name)
{
    return path_topotentialname(path, file, name, 1);
}

short path_getdefault(void)
{
    // Worked out once, at the first call, so a later change of the working directory has no
    // effect.
    static const short started = host::folderNumber(".");
    return started;
}

short path_frompathname(const char* name, short* path, char* filename)
{
    if (!name || !path || !filename) return MAX_ERR_INVALID_PTR;
    const fs::path whole = name;
    if (!whole.is_absolute()) return MAX_ERR_GENERIC;
    const bool folder = isFolder(whole);
    *path = host::folderNumber(folder ? whole.string() : whole.parent_path().string());
    if (!copyText(folder ? "" : whole.filename().string(), filename, MAX_FILENAME_CHARS))
        return MAX_ERR_GENERIC;
    // Both results are already filled in here, even when nothing exists at that path.
    return isThere(whole) ? MAX_ERR_NONE : MAX_ERR_GENERIC;
}

char path_getseparator(void)
{
    return fs::path::preferred_separator;
}

void* path_openfolder(short path)
{
    std::error_code error;
    auto reader = std::make_unique<FolderReader>();
    for (fs::directory_iterator entry(host::folderPath(path), error), end; !error && entry != end;
         entry.increment(error))
        reader->entries.push_back(*entry);
    if (error) return nullptr;
    // The file system gives entries in no defined order; sorting makes the listing repeatable.
    std::ranges::sort(reader->entries, {}, [](const fs::directory_entry& e) { return e.path(); });
    // The caller owns the reader from here on and gives it back through `path_closefolder`.
    return reader.release();
}

short path_foldernextfile(void* folder, t_fourcc* filetype, char* name, short* flags)
{
    auto* reader = (FolderReader*)folder;
    if (!reader || !name || reader->next == reader->entries.size()) return 0;
    const fs::path entry = reader->entries[reader->next++].path();
    const bool isSubfolder = isFolder(entry);
    if (filetype) *filetype = isSubfolder ? 0 : typeOf(entry);
    if (flags) *flags = isSubfolder ? PATH_FOLDER_FLAG : 0;
    copyText(entry.filename().string(), name, MAX_FILENAME_CHARS);
    return 1;
}

void path_closefolder(void* folder)
{
    delete (FolderReader*)folder;
}

char* strncpy_zero(char* dst, const char* src, long size)
{
    if (!dst || size < 1) return dst;
    // Text that is too long is cut to size - 1 bytes, and a null `src` counts as empty. `memmove`
    // allows the two to overlap.
    const size_t length = src ? std::min(std::strlen(src), (size_t)size - 1) : 0;
    if (length > 0) std::memmove(dst, src, length);
    dst[length] = 0;
    return dst;
}
