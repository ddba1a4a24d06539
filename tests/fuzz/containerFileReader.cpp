// Any bytes at all, read as a container file and as an SDIF file, into a container that has a track.

#include "core/container/tracks.h"
#include "core/track/record.h"
#include "formats/container/file.h"
#include "formats/sdif/file.h"
#include "sdif/sdif.h"
#include "tests/memoryFile.h"

#include <cstdio>

namespace {

/** Reads with every combination of a place in the container and the append flag. */
template <typename Read>
void readIntoContainers(Read read)
{
    for (const int buffer : {-1, 0}) {
        for (const int append : {0, 1}) {
            TavoContainer container;
            tavoContainer_init(&container);
            tavoContainer_addTrack(&container, 0, tavoTrack_new(4, 1, 1, 0, true, false), nullptr);
            read(&container, buffer, append);
            tavoContainer_deinit(&container);
        }
    }
}

}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const bool isQuiet = [] {
        SdifStdErr = std::fopen("/dev/null", "w"); // notices
        return true;
    }();
    (void)isQuiet;
    const MemoryFile file(data, size);
    const char* path = file.path.c_str();
    readIntoContainers([=](TavoContainer* container, int buffer, int append) {
        tavoSdif_readContainer(container, buffer, buffer, path, nullptr, nullptr, append, append);
    });
    readIntoContainers([=](TavoContainer* container, int buffer, int append) {
        tavoSdif_read(container, buffer, buffer, path, nullptr, nullptr, append);
    });
    return 0;
}
