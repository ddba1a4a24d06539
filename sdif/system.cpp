// Texts and streams of the C library under the names that the interface gives them.

#include "sdif/memory.h"

#include <cstdio>
#ifdef _WIN32
#include <fcntl.h>
#include <io.h>
#endif

// Thin wrappers over the string functions and streams of the C library. They add a fixed result
// range for comparisons, an allocating copy, and a choice of streams by mode number.
size_t SdifStrLen(const char* text)
{
    return std::strlen(text);
}

int SdifStrCmp(const char* a, const char* b)
{
    const int order = std::strcmp(a, b);
    // strcmp promises only the sign of its result; this reduces it to -1, 0 or 1.
    return (order > 0) - (order < 0);
}

int SdifStrEq(const char* a, const char* b)
{
    return std::strcmp(a, b) == 0;
}

int SdifStrNCmp(const char* a, const char* b, size_t n)
{
    return std::strncmp(a, b, n);
}

char* SdifStrNCpy(char* destination, const char* source, size_t n)
{
    return std::strncpy(destination, source, n);
}

char* SdifCreateStrNCpy(const char* text, size_t n)
{
    // A size of 0 could make calloc return null, which would look like a lack of memory. n
    // includes the terminator: "abc" needs 4.
    auto* copy = static_cast<char*>(std::calloc(n ? n : 1, 1));
    if (!copy) {
        sdif::report(nullptr, SdifErrMemory, "%s", text);
        return nullptr;
    }
    return SdifStrNCpy(copy, text, n);
}

void SdifKillStr(char* text)
{
    if (!text) sdif::report(nullptr, SdifErrFreeNull, "String free");
    std::free(text);
}

int SdifSetStdIOBinary(void)
{
#ifdef _WIN32
    // In text mode, Windows converts line ends, which would change binary data.
    for (FILE* stream : {stdin, stdout, stderr}) _setmode(_fileno(stream), _O_BINARY);
#endif
    return 1;
}

FILE* SdiffBinOpen(const char* name, int mode)
{
    switch (mode) {
    case SdifWriteMode: return std::fopen(name, "wb");
    case SdifReadMode: return std::fopen(name, "rb");
    // Unlike "wb", this mode needs an existing file and keeps its content.
    case SdifReadWriteMode: return std::fopen(name, "rb+");
    // Modes 4 to 6 ignore the name.
    case 4: return stdin;
    case 5: return stdout;
    case 6: return stderr;
    default: return nullptr;
    }
}

void SdiffBinClose(FILE* stream)
{
    std::fclose(stream);
}
