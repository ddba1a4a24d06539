// Texts between symbols and JUCE, which takes for granted that they are UTF-8.
//
// Labels and names from old files are often not. They are taken as Windows-1252 then, so nothing is dropped.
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
