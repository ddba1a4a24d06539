// All bytes of a file at once, for the kinds of files that are taken apart in memory.
#pragma once

#include <filesystem>
#include <fstream>
#include <optional>
#include <string>

/** Nothing when the file can't be read, or is larger than a gigabyte. */
inline std::optional<std::string> tavoFile_readWhole(const char* path)
{
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    if (error || size > 1 << 30) return std::nullopt;
    std::string bytes(size, '\0');
    if (!std::ifstream(path, std::ios::binary).read(bytes.data(), std::streamsize(size))) return std::nullopt;
    return bytes;
}
