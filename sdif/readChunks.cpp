// Reading the header chunks. Each holds a text, as a matrix or, in older files, in braces behind its frame
// header.

#include "sdif/chunks.h"
#include "sdif/handle.h"
#include "sdif/memory.h"
#include "sdif/parser.h"
#include "sdif/values.h"

#include <algorithm>

namespace {

constexpr struct HeaderChunk
{
    SdifSignature signature;
    size_t (*read)(SdifFile* file);
    const char* content;
    const char* tip;
} headerChunks[] = {
    {sdif::nameValuesSignature, sdif::readNameValuesChunk, "Name-Value Table",
     "  Tip: Use 'relvex file newfile' to convert to compliant format."},
    {sdif::typesSignature, sdif::readTypesChunk, "user defined types", ""},
    {sdif::streamIDsSignature, sdif::readStreamIDsChunk, "stream ID table", ""},
};

void noticeOlderForm(const HeaderChunk& chunk)
{
    char text[300];
    std::snprintf(text, sizeof text,
                  "Warning, this file uses an intermediate format for the %s.  Portablity with programs not "
                  "using the DOVRA SDIF library is not guaranteed.%s",
                  chunk.content, chunk.tip);
    sdif::notice(text);
}

size_t readChunk(SdifFile* file, const HeaderChunk& chunk)
{
    if (!sdif::readFrameHeader(file)) return 0;
    file->ChunkSize = file->CurrFramH->Size;
    if (file->CurrFramH->NbMatrix == 0) noticeOlderForm(chunk);
    const size_t bytes = 20 + chunk.read(file);
    if (bytes != file->ChunkSize + 4 && file->ChunkSize != SDIF_UNKNOWN_SIZE) {
        char text[100];
        std::snprintf(text, sizeof text, "erreur size %s: lu: %lu  Attendu: %lu\n",
                      SdifSignatureToString(file->CurrSignature), static_cast<unsigned long>(bytes - 4),
                      static_cast<unsigned long>(file->ChunkSize));
        sdif::notice(text);
    }
    return bytes;
}

}

size_t SdifFReadAllASCIIChunks(SdifFile* file)
{
    size_t bytes = 0;
    while (SdifFGetSignature(file, &bytes) == 1) {
        const auto* chunk = std::ranges::find(headerChunks, file->CurrSignature, &HeaderChunk::signature);
        if (chunk == std::end(headerChunks)) break;
        bytes += readChunk(file, *chunk);
    }
    return bytes;
}

sdif::ChunkText::~ChunkText()
{
    std::free(data.Data);
}

size_t sdif::ChunkText::read(SdifFile* file)
{
    if (!readMatrixHeader(file, header)) return 0;
    // The text is a column of characters, or in files of some programs a row of them.
    const size_t announced = dataBytes(1, header.NbRow, header.NbCol);
    const size_t size = readGrowing(file, data, announced);
    if (size < announced) reportShortRead(file);
    // One byte more, so that the text ends whatever it holds.
    if (!SdifMatrixDataRealloc(&data, size + 1)) return 0;
    text.Str = static_cast<char*>(data.Data);
    text.Str[size] = 0;
    text.SizeW = std::strlen(text.Str);
    text.TotalSize = data.AllocSize;
    return 16 + size + SdifFReadPadding(file, SdifPaddingCalculate(announced));
}
