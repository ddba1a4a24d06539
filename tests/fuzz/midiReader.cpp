// Any bytes at all, read as a MIDI file.

#include "formats/midi/file.h"
#include "tests/fuzz/targets.h"
#include "tests/memoryFile.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const MemoryFile file(data, size);
    readToEveryTarget(
        [&](TavoFileTarget& target) { return tavoMidi_read(target, file.path.c_str(), nullptr); });
    return 0;
}
