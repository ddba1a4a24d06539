// Any bytes at all, read as the kind of audio file that their first one suggests. A few bytes can be hours
// of silence, so only the first frames are asked for.

#include "formats/audio/file.h"
#include "tests/fuzz/targets.h"
#include "tests/memoryFile.h"

#include <filesystem>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const char first = size > 0 ? char(data[0]) : 0;
    const char* extension = first == 'R' ? ".wav" : first == 'F' ? ".aif" : first == 'f' ? ".flac" : ".ogg";
    const MemoryFile file(data, size);
    const auto link =
        std::filesystem::temp_directory_path() / ("fuzz" + std::to_string(getpid()) + extension);
    std::filesystem::create_symlink(file.path, link);
    const TavoFileOptions options{.loadMarkers = 1, .startFrame = int(size % 2), .numFrames = 10000};
    readToEveryTarget(
        [&](TavoFileTarget& target) { return tavoAudioFile_read(target, link.c_str(), nullptr, options); });
    std::filesystem::remove(link);
    return 0;
}
