// A file in a new folder. The folder is removed afterwards, with everything that a test has written there.
#pragma once

#include <filesystem>
#include <fstream>
#include <string>

class TemporaryFile
{
public:
    explicit TemporaryFile(const std::string& content = "", const std::string& name = "test.sdif")
    {
        std::string pattern = std::filesystem::temp_directory_path() / "sdifXXXXXX";
        folder = mkdtemp(pattern.data());
        path = folder / name;
        if (!content.empty()) std::ofstream(path, std::ios::binary) << content;
    }
    ~TemporaryFile() { std::filesystem::remove_all(folder); }

    std::string content() const
    {
        std::ifstream stream(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    std::filesystem::path folder;
    std::string path;
};
