// Growable texts: written at their end, read character by character from their start.

#include "sdif/memory.h"

#include <cerrno>
#include <cstdio>

namespace {

// Keeps a text in a heap buffer that grows by multiples of 128 bytes. SizeW is the place for
// writing and NbCharRead the place for reading; each moves without the other, so appending and
// reading can alternate.
constexpr size_t granule = 128;

}

SdifString* SdifStringNew(void)
{
    auto* string = static_cast<SdifString*>(std::calloc(1, sizeof(SdifString)));
    if (string) string->Str = static_cast<char*>(std::calloc(granule, 1));
    if (!string || !string->Str) {
        std::fprintf(stderr, "SdifStringNew memory allocation: %s\n", std::strerror(errno));
        sdif::report(nullptr, SdifErrMemory, "SdifString Memory Allocation");
        std::free(string);
        return nullptr;
    }
    string->TotalSize = granule;
    return string;
}

void SdifStringFree(SdifString* string)
{
    if (!string) return;
    std::free(string->Str);
    std::free(string);
}

int SdifStringAppend(SdifString* string, const char* text)
{
    const size_t length = std::strlen(text);
    const size_t room = string->TotalSize - string->SizeW;
    if (room < length + 1) {
        // The terminator needs room too. With 128 bytes of which 100 are used, a text of 28 leaves
        // room 28 < 29, and the buffer grows by (0 / 128 + 1) * 128 to 256.
        const size_t size = string->TotalSize + ((length - room) / granule + 1) * granule;
        auto* grown = static_cast<char*>(std::realloc(string->Str, size));
        // A failed realloc keeps the old block, so the string still holds its former text.
        if (!grown) {
            std::fputs("No more memory available!!!\n", stderr);
            return 0;
        }
        string->Str = grown;
        string->TotalSize = size;
    }
    std::memcpy(string->Str + string->SizeW, text, length + 1);
    // The terminator isn't counted, so the next append overwrites it.
    string->SizeW += length;
    return 1;
}

int SdifStringGetC(SdifString* string)
{
    return SdifStringIsEOS(string) ? 0 : static_cast<signed char>(string->Str[string->NbCharRead++]);
}

int SdifStringUngetC(SdifString* string)
{
    if (string->NbCharRead == 0) return 0;
    --string->NbCharRead;
    return 1;
}

int SdifStringIsEOS(SdifString* string)
{
    return string->NbCharRead >= string->SizeW;
}
