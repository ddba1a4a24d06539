// The formats are created when the first audio file is read or written, and destroyed with the library.

#include "formats/audio/codecs.h"

#include <filesystem>

namespace {

struct Formats : juce::AudioFormatManager
{
    Formats() { registerBasicFormats(); }
};

}

juce::AudioFormat* tavoAudioFile_findFormat(const char* path)
{
    static const Formats formats;
    const std::string name = std::filesystem::path(path).filename();
    const size_t point = name.rfind('.');
    if (point == name.npos) return nullptr;
    return formats.findFormatForFileExtension(juce::String::fromUTF8(name.c_str() + point));
}
