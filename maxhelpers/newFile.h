// Files that appear complete or not at all.
//
// A writer fills a new file beside the one it is to replace, and renames it when all has arrived. Whatever
// goes wrong before leaves the old file as it was. Links are followed, so the file they lead to is replaced.
// What is no ordinary file, such as a device, can't be replaced and is written directly.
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

    /** Where to write, empty when there can't be a file. */
    const std::string& path() const { return writtenPath; }

    /** Call it when the file is complete and closed. */
    bool takePlace();

private:
    std::filesystem::path target;
    std::string writtenPath;
    bool isBeside = false;
};

/**
    A number for what a file holds now. It changes with the file's size and time stamp, and whenever this process
    puts a new file in its place: two of these may have the same size and, within a tick of the file system's
    clock, the same time stamp. Any thread.
*/
uint64_t tavoFile_getVersion(const char* path);
