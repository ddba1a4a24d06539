// The baseline for file formats: the same bytes moved by one fwrite or fread for each frame.
#pragma once

#include <cstdio>
#include <string>

constexpr size_t plainFrameSize = 48;

inline void writePlainFrames(const std::string& path, int n)
{
    std::FILE* file = std::fopen(path.c_str(), "wb");
    char frame[plainFrameSize] = {};
    for (int i = 0; i < n; ++i) {
        frame[0] = char(i);
        std::fwrite(frame, plainFrameSize, 1, file);
    }
    std::fclose(file);
}

/** Reads the whole file; the answer only keeps the reading from being left out. */
inline int readPlainFrames(const std::string& path)
{
    int sum = 0;
    std::FILE* file = std::fopen(path.c_str(), "rb");
    char frame[plainFrameSize];
    while (std::fread(frame, plainFrameSize, 1, file) == 1) sum += frame[0];
    std::fclose(file);
    return sum;
}
