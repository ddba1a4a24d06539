// Files that appear complete or not at all.
//
// The caller writes a new file in the same folder, which is renamed over the old one when it is complete.
// After any failure before that, the old file is unchanged. Links are followed: the file that they point to
// is replaced. Anything but an ordinary file, such as a device, can't be replaced and is written to directly.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

class TavoNewFile
{
public:
    explicit TavoNewFile(const char* path);
    /** Removes the new file, unless it has taken its place. */
    ~TavoNewFile();
    TavoNewFile(const TavoNewFile&) = delete;
    TavoNewFile& operator=(const TavoNewFile&) = delete;

    /** The path to write to; empty when no file can be made. */
    const std::string& path() const { return writtenPath; }

    /** Call it when the file is complete and closed. */
    bool takePlace();

private:
    std::filesystem::path target;
    std::string writtenPath;
    bool isBeside = false;
};

/**
    A number that identifies the present content of a file. It changes with the file's size and time stamp,
    and whenever this process replaces the file: two contents may have the same size and, when they are
    written within a tick of the file system's clock, the same time stamp. Any thread may call this.
*/
uint64_t tavoFile_getVersion(const char* path);
