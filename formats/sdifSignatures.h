// Signatures that the formats write and look for.
#pragma once

#include "sdif/sdif.h"

#include <string_view>

/** The signature of exactly four characters; 0 for any other text. */
constexpr SdifSignature tavoSdif_signature(std::string_view text)
{
    SdifSignature signature = 0;
    if (text.size() != 4) return 0;
    for (const char c : text) signature = signature << 8 | static_cast<unsigned char>(c);
    return signature;
}

constexpr SdifSignature tavoSdif_labelSignature = tavoSdif_signature("1LAB");
constexpr SdifSignature tavoSdif_tableSignature = tavoSdif_signature("1NVT");
