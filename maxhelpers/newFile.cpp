// The new file is made in the folder of the old one, because only within one file system is a rename a single
// step. `isBeside` is true as long as there is such a file that must still be renamed or removed.

#include "maxhelpers/newFile.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <map>
#include <mutex>
#include <sys/stat.h>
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
    // Differs between most processes, so that they rarely try the same names.
    const void* ownAddress = &number;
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

/** The files that this process has written, each with a number that no other write has. They aren't told
    apart by their paths, because links may lead to the same file. Nor is a file's inode number enough: it may
    have belonged to a file that was deleted. */
struct WrittenFiles
{
    std::mutex mutex;
    std::map<std::pair<dev_t, ino_t>, uint64_t> numbers;
    uint64_t lastNumber = 0;
};

WrittenFiles& writtenFiles()
{
    // Never destroyed, because any thread may use it until the process ends.
    static auto* files = new WrittenFiles;
    return *files;
}

void noteWritten(const fs::path& path)
{
    struct stat info;
    if (stat(path.c_str(), &info) != 0) return;
    WrittenFiles& files = writtenFiles();
    std::lock_guard lock(files.mutex);
    files.numbers[{info.st_dev, info.st_ino}] = ++files.lastNumber;
}

}

TavoNewFile::TavoNewFile(const char* path)
{
    std::error_code error;
    target = fs::canonical(path, error);
    if (error) target = path;

    const fs::file_status old = fs::status(target, error);
    const bool exists = fs::exists(old);
    // An existing file is only replaced if it could also be written to directly.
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
    noteWritten(writtenPath);
    std::error_code error;
    fs::rename(writtenPath, target, error);
    isBeside = bool(error);
    return !error;
}

uint64_t tavoFile_getVersion(const char* path)
{
    struct stat info;
    if (stat(path, &info) != 0) return 0;
    uint64_t version = 0;
    const auto mix = [&](uint64_t part) { version = (version ^ part) * 0x9E3779B185EBCA87 + 1; };
    mix(uint64_t(info.st_size));
    mix(uint64_t(info.st_mtim.tv_sec));
    mix(uint64_t(info.st_mtim.tv_nsec));
    WrittenFiles& files = writtenFiles();
    std::lock_guard lock(files.mutex);
    const auto written = files.numbers.find({info.st_dev, info.st_ino});
    mix(written == files.numbers.end() ? 0 : written->second);
    return version;
}
