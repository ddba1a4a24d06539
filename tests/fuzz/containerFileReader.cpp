// Any bytes at all, read as a container file and as an SDIF file.

#include "formats/container/file.h"
#include "formats/sdif/file.h"
#include "sdif/sdif.h"
#include "tests/fuzz/targets.h"
#include "tests/memoryFile.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static std::FILE* const nowhere = std::fopen("/dev/null", "w");
    SdifStdErr = nowhere; // notices
    const MemoryFile file(data, size);
    readToEveryTarget(
        [&](TavoFileTarget& target) { return tavoSdif_readContainer(target, file.path.c_str(), nullptr); });
    readToEveryTarget(
        [&](TavoFileTarget& target) { return tavoSdif_read(target, file.path.c_str(), nullptr, nullptr); });
    return 0;
}
