// Any bytes at all, read as a JSON file.

#include "formats/json/file.h"
#include "tests/fuzz/targets.h"
#include "tests/memoryFile.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const MemoryFile file(data, size);
    readToEveryTarget([&](TavoFileTarget& target) { return tavoJson_read(target, file.path.c_str()); });
    return 0;
}
