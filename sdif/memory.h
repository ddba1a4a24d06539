// Allocates the library's records. They are plain zeroed blocks from the C heap, so that C programs can use
// them, and all are freed in the same way.
#pragma once

#include "sdif/reporting.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace sdif {

/** A zeroed record. When there is no memory, null and a report that names `what`. */
template <class Record>
Record* newRecord(const char* what, const char* sourceFile = __builtin_FILE(), int line = __builtin_LINE())
{
    auto* record = static_cast<Record*>(std::calloc(1, sizeof(Record)));
    if (!record) report(Reporter(nullptr, sourceFile, line), SdifErrMemory, "%s", what);
    return record;
}

/** A copy of `text` ("" for null), or null when there is no memory. */
inline char* copyText(const char* text)
{
    if (!text) text = "";
    const size_t size = std::strlen(text) + 1;
    char* copy = static_cast<char*>(std::malloc(size));
    return copy ? static_cast<char*>(std::memcpy(copy, text, size)) : nullptr;
}

}
