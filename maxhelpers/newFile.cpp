// The new file stands in the folder of the old one, because a rename is a single step only within a file
// system. `isBeside` is true exactly as long as there is a file of ours that must be renamed or removed.

#include "maxhelpers/newFile.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr int maxTries = 100;

bool canOpen(const fs::path& path, const char* mode)
{
    std::FILE* file = std::fopen(path.c_str(), mode);
    return file && std::fclose(file) == 0;
}

/** Makes an empty file in the folder, under a name that nobody has. */
fs::path makeFileIn(const fs::path& folder)
{
    static std::atomic<unsigned> number{0};
    const void* ownAddress = &number; // differs between most processes, so that they rarely meet
    for (int i = 0; i < maxTries; ++i) {
        char name[64];
        std::snprintf(name, sizeof name, ".tavo-%p-%u.part", ownAddress, number++);
        const fs::path path = folder / name;
        if (canOpen(path, "wbx")) return path;
    }
    return {};
}

/** Waits until the file is on the disk, where the system can. */
bool sync(const fs::path& path)
{
    const int file = open(path.c_str(), O_RDONLY);
    const bool arrived = file >= 0 && (fsync(file) == 0 || errno == EINVAL);
    if (file >= 0) close(file);
    return arrived;
}

}

TavoNewFile::TavoNewFile(const char* path)
{
    std::error_code error;
    target = fs::canonical(path, error);
    if (error) target = path;

    const fs::file_status old = fs::status(target, error);
    const bool exists = fs::exists(old);
    // Only what could be written before may be replaced.
    if (exists && !canOpen(target, "r+b")) return;
    if (exists && !fs::is_regular_file(old)) {
        writtenPath = target;
        return;
    }
    writtenPath = makeFileIn(target.parent_path());
    isBeside = !writtenPath.empty();
    if (isBeside && exists) fs::permissions(writtenPath, old.permissions(), error);
}

TavoNewFile::~TavoNewFile()
{
    std::error_code error;
    if (isBeside) fs::remove(writtenPath, error);
}

bool TavoNewFile::takePlace()
{
    if (!isBeside) return !writtenPath.empty();
    // Some systems rename first and write later: a power cut in between would cost both files.
    if (!sync(writtenPath)) return false;
    std::error_code error;
    fs::rename(writtenPath, target, error);
    isBeside = bool(error);
    return !error;
}
