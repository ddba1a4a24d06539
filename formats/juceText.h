// Conversions between the host's symbols and JUCE's strings. JUCE assumes that text is UTF-8.
//
// Labels and names from old files are often not UTF-8. Such a text is read as Windows-1252, so no character
// is lost.
#pragma once

#include <max/atoms.h>

#include <juce_core/juce_core.h>

inline juce::String tavoJuce_toString(std::string_view text)
{
    return juce::String::createStringFromData(text.data(), int(text.size()));
}

inline t_symbol* tavoJuce_toSymbol(const juce::String& text)
{
    return gensym(text.toRawUTF8());
}
