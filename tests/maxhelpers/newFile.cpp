// Files that replace older ones, and the numbers that tell their contents apart.

#include "maxhelpers/newFile.h"

#include "tests/temporaryFile.h"

#include <gtest/gtest.h>

#include <set>

namespace fs = std::filesystem;

/** Two contents of the same size can get the same time stamp, when they are written within a tick of the file
    system's clock. */
TEST(NewFile, aFileThatWasWrittenOverHasAnotherVersion)
{
    const TemporaryFile file("old", "file");
    const fs::path link = file.folder / "link";
    fs::create_symlink(file.path, link);
    const auto time = fs::last_write_time(file.path);
    const auto write = [&](const fs::path& path, const char* content) {
        TavoNewFile newFile(path.c_str());
        std::ofstream(newFile.path()) << content;
        EXPECT_TRUE(newFile.takePlace());
        fs::last_write_time(file.path, time);
    };
    std::set<uint64_t> versions = {tavoFile_getVersion(file.path.c_str())};
    for (const char* content : {"one", "two", "old"}) {
        write(link, content);
        versions.insert(tavoFile_getVersion(file.path.c_str()));
        versions.insert(tavoFile_getVersion(link.c_str()));
    }
    EXPECT_EQ(versions.size(), 4u);
}
