// The signatures of the header chunks in a file, and how the text of such a chunk is read.
#pragma once

#include "sdif/sdif.h"

#include <cfloat>

namespace sdif {

constexpr SdifSignature signatureOf(const char (&text)[5])
{
    SdifSignature signature = 0;
    for (int i = 0; i < 4; ++i) signature = signature << 8 | static_cast<unsigned char>(text[i]);
    return signature;
}

constexpr SdifSignature fileSignature = signatureOf("SDIF");
constexpr SdifSignature nameValuesSignature = signatureOf("1NVT");
constexpr SdifSignature typesSignature = signatureOf("1TYP");
constexpr SdifSignature streamIDsSignature = signatureOf("1IDS");
constexpr SdifSignature matrixTypeSignature = signatureOf("1MTD");
constexpr SdifSignature frameTypeSignature = signatureOf("1FTD");

/** The time of header chunks. */
constexpr double beforeAllTimes = -DBL_MAX;

/** The text of a chunk's matrix. */
class ChunkText
{
public:
    ~ChunkText();
    /** Reads a whole matrix, its header included; returns the bytes read. The text ends at its first zero
        byte. */
    size_t read(SdifFile* file);
    SdifString* string() { return &text; }
    uint32_t columns() const { return header.NbCol; }

private:
    MatrixHeader header = {};
    MatrixData data = {};
    SdifString text = {};
};

/** Calls `parse` with the text of each matrix of the current frame; returns the bytes read. */
template <class Parse>
size_t readTexts(SdifFile* file, Parse parse)
{
    size_t bytes = 0;
    for (uint32_t i = 0; i < file->CurrFramH->NbMatrix; ++i) {
        ChunkText text;
        const size_t read = text.read(file);
        if (read == 0) break;
        bytes += read;
        parse(text);
    }
    return bytes;
}

}
