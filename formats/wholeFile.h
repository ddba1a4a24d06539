// All bytes of a file at once, for the kinds of files that are taken apart in memory.
#pragma once

#include <filesystem>
#include <fstream>
#include <optional>
#include <string>

/** Whether a file has more than a gigabyte, which is the most that is read. */
inline bool tavoFile_isTooLarge(const char* path)
{
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    return !error && size > 1 << 30;
}

/** Nothing when the file can't be read, or is too large. */
inline std::optional<std::string> tavoFile_readWhole(const char* path)
{
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    if (error || tavoFile_isTooLarge(path)) return std::nullopt;
    std::string bytes(size, '\0');
    if (!std::ifstream(path, std::ios::binary).read(bytes.data(), std::streamsize(size))) return std::nullopt;
    return bytes;
}
