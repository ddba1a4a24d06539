// A file of text that is written in many small pieces, and appears complete or not at all (newFile.h).
#pragma once

#include "formats/fileStatus.h"
#include "maxhelpers/newFile.h"

#include <fstream>
#include <string_view>

class TavoTextOutput
{
public:
    explicit TavoTextOutput(const char* path) : newFile(path), file(newFile.path(), std::ios::binary) {}

    bool isOpen() const { return file.is_open(); }

    TavoTextOutput& operator<<(std::string_view text)
    {
        pending += text;
        if (pending.size() >= blockSize) flush();
        return *this;
    }

    /** Puts the file in the old one's place, when all of it has arrived. */
    TavoFileStatus finish()
    {
        flush();
        file.close();
        return file.good() && newFile.takePlace() ? TavoFileDone : TavoFileReadWrite;
    }

private:
    static constexpr size_t blockSize = 1 << 16;

    void flush()
    {
        file.write(pending.data(), std::streamsize(pending.size()));
        pending.clear();
    }

    TavoNewFile newFile;
    std::ofstream file;
    std::string pending;
};
