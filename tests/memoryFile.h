// A file in memory that can be opened by a path, for tests that read thousands of small files in a second.
#pragma once

#include <cstdlib>
#include <string>
#include <sys/mman.h>
#include <unistd.h>

class MemoryFile
{
public:
    MemoryFile(const void* data, size_t size)
        : descriptor(memfd_create("test", 0)), path("/proc/self/fd/" + std::to_string(descriptor))
    {
        if (write(descriptor, data, size) != ssize_t(size)) std::abort();
    }
    explicit MemoryFile(const std::string& bytes) : MemoryFile(bytes.data(), bytes.size()) {}
    ~MemoryFile() { close(descriptor); }
    MemoryFile(const MemoryFile&) = delete;
    MemoryFile& operator=(const MemoryFile&) = delete;

private:
    const int descriptor;

public:
    const std::string path;
};
