// The info entries that tell where in an SDIF file a track came from, and signatures as texts and numbers.
#pragma once

#include <max/atoms.h>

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

struct TavoSdifInfoKeys
{
    t_symbol* fileName = gensym("FileName");
    t_symbol* streamId = gensym("SDIF.StreamId");
    t_symbol* frameSignature = gensym("SDIF.FrameSignature");
    t_symbol* matrixSignature = gensym("SDIF.MatrixSignature");
    t_symbol* matrixName = gensym("SDIF.MatrixName");
};

inline const TavoSdifInfoKeys& tavoSdif_infoKeys()
{
    static const TavoSdifInfoKeys keys;
    return keys;
}
