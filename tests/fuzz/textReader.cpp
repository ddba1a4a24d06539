// Any bytes at all, read as a table of text. Their number chooses the column of durations.

#include "formats/text/file.h"
#include "tests/fuzz/targets.h"
#include "tests/memoryFile.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const MemoryFile file(data, size);
    const TavoTextTimes times{.scale = 1000.0, .durationColumn = int(size % 5) - 2};
    readToEveryTarget(
        [&](TavoFileTarget& target) { return tavoText_read(target, file.path.c_str(), times, nullptr); });
    return 0;
}
