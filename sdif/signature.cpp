// Signatures as numbers and texts, and small tables of them.

#include "sdif/memory.h"
#include "sdif/thread.h"

#include <algorithm>
#include <bit>

// Packs four characters into one number, the first in the highest byte, and unpacks them again, so
// "1TRC" is 0x31545243 on any machine. The tables own an array in which the first NbSign of
// NbSignMax entries are in use. Adding grows a full table, while putting expects room, and
// searches go through the used entries in order.
char* SdifSignatureToString(SdifSignature signature)
{
    sdif::ThreadRecord& thread = sdif::threadRecord();
    char* text = thread.signatureTexts[thread.nextSignatureText];
    // The texts are used in turn, so several results can be used in one call of printf; each is
    // overwritten after numSignatureTexts further calls.
    thread.nextSignatureText = (thread.nextSignatureText + 1) % sdif::numSignatureTexts;
    for (int i = 0; i < 4; ++i) text[i] = char(signature >> (24 - 8 * i));
    text[4] = 0;
    return text;
}

SdifSignature SdifStringToSignature(const char* text)
{
    // Texts shorter than four characters are filled up with zeros, as the conversion reads four
    // bytes: "AB" gives 0x41420000.
    char bytes[4] = {};
    for (int i = 0; i < 4 && text[i]; ++i) bytes[i] = text[i];
    return _SdifStringToSignature(bytes);
}

SdifSignature _SdifStringToSignature(const char* bytes)
{
    SdifSignature signature = 0;
    // Without the cast, a negative char would set all the higher bits.
    for (int i = 0; i < 4; ++i) signature = signature << 8 | static_cast<unsigned char>(bytes[i]);
    return signature;
}

int SdifSignatureCmpNoVersion(SdifSignature a, SdifSignature b)
{
    const uint32_t mask = std::endian::native == std::endian::little ? 0xFFFFFF00 : 0x00FFFFFF;
    return (a & mask) == (b & mask);
}

SignatureTab* SdifCreateSignatureTab(uint32_t capacity)
{
    auto* table = sdif::newRecord<SignatureTab>("NewSignTab");
    if (!table) return nullptr;
    // At least one entry, because calloc() may return null for a size of zero, which would look
    // like a failure.
    table->Tab = static_cast<SdifSignature*>(std::calloc(std::max(capacity, 1u), sizeof(SdifSignature)));
    if (!table->Tab) {
        sdif::report(nullptr, SdifErrMemory, "NewSignTab->Tab");
        std::free(table);
        return nullptr;
    }
    table->NbSignMax = capacity;
    return table;
}

void SdifKillSignatureTab(SignatureTab* table)
{
    if (!table) {
        sdif::report(nullptr, SdifErrMemory, "NewSignTab");
        return;
    }
    std::free(table->Tab);
    std::free(table);
}

SignatureTab* SdifReAllocSignatureTab(SignatureTab* table, uint32_t capacity)
{
    if (capacity <= table->NbSignMax) return table;
    auto* grown = static_cast<SdifSignature*>(std::realloc(table->Tab, capacity * sizeof(SdifSignature)));
    // The old array is still valid here and stays with the table, which the caller must still
    // free.
    if (!grown) {
        sdif::report(nullptr, SdifErrMemory, "SignTab->Tab RE-allocation");
        return nullptr;
    }
    std::fill(grown + table->NbSignMax, grown + capacity, 0);
    table->Tab = grown;
    table->NbSignMax = capacity;
    return table;
}

// Empties the table for new use. It may grow but does not shrink.
SignatureTab* SdifReInitSignatureTab(SignatureTab* table, uint32_t capacity)
{
    if (!SdifReAllocSignatureTab(table, capacity)) return nullptr;
    std::fill_n(table->Tab, capacity, 0);
    table->NbSign = 0;
    return table;
}

// Does not check for room: NbSign must be below NbSignMax.
SignatureTab* SdifPutInSignatureTab(SignatureTab* table, SdifSignature signature)
{
    table->Tab[table->NbSign++] = signature;
    return table;
}

SignatureTab* SdifAddToSignatureTab(SignatureTab* table, SdifSignature signature)
{
    if (table->NbSign >= table->NbSignMax && !SdifReAllocSignatureTab(table, table->NbSignMax + 16))
        return nullptr;
    return SdifPutInSignatureTab(table, signature);
}

// Looking for the signature 0 gives 0 either way; SdifFindInSignatureTab() tells the cases apart.
SdifSignature SdifIsInSignatureTab(const SignatureTab* table, SdifSignature signature)
{
    return SdifFindInSignatureTab(table, signature) >= 0 ? signature : 0;
}

int SdifFindInSignatureTab(const SignatureTab* table, SdifSignature signature)
{
    for (uint32_t i = 0; i < table->NbSign; ++i) {
        if (table->Tab[i] == signature) return int(i);
    }
    return -1;
}

SdifSignature SdifGetFromSignatureTab(const SignatureTab* table, int position)
{
    return position >= 0 && uint32_t(position) < table->NbSign ? table->Tab[position] : 0;
}
