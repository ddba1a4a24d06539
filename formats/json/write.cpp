// The text is the one that JUCE's writer makes of a document, to the byte. It is streamed here, because a
// document in memory takes four times the room of the tracks, and JUCE makes several strings of every number.

#include "formats/fileRange.h"
#include "formats/json/file.h"
#include "formats/juceText.h"
#include "formats/textOutput.h"
#include "formats/tree/tree.h"
#include "formats/wholeFile.h"

#include <charconv>
#include <cmath>

namespace {

constexpr std::string_view lineEnd = "\r\n";
constexpr std::string_view indentation = "  ";

/** So many that a number has 16 digits. */
int decimalsFor(double magnitude)
{
    constexpr double decades[] = {1e-4, 1e-3, 1e-2, 1e-1, 1, 1e1, 1e2, 1e3, 1e4, 1e5};
    return 20 - int(std::ranges::upper_bound(decades, magnitude) - decades);
}

/** Removes the zeros at the end, except for one directly after the point. */
std::string_view withoutEndingZeros(std::string_view digits)
{
    const size_t last = digits.find_last_not_of('0');
    return digits.substr(0, last + (digits[last] == '.' ? 2 : 1));
}

void writeNumber(TavoTextOutput& output, double value)
{
    if (!std::isfinite(value)) {
        output << "null";
        return;
    }
    char room[40];
    const double magnitude = std::abs(value);
    const bool isPlain = magnitude < 1e6 && magnitude > 1e-5;
    const auto format = isPlain ? std::chars_format::fixed : std::chars_format::scientific;
    const auto made =
        std::to_chars(room, std::end(room), value, format, isPlain ? decimalsFor(magnitude) : 15);
    const std::string_view text(room, made.ptr);
    const size_t e = text.find('e');
    output << withoutEndingZeros(text.substr(0, e));
    if (isPlain || value == 0) return;
    output << (text[e + 1] == '-' ? "e-" : "e") << text.substr(text.find_first_not_of('0', e + 2));
}

class Writer : public TavoTreeWriter
{
public:
    explicit Writer(TavoTextOutput& output) : output(output) {}

    void beginObject(const char* key) override { begin(key, "{", "}"); }
    void beginList(const char* key) override { begin(key, "[", "]"); }

    void end() override
    {
        const std::string_view bracket = closing.back();
        closing.pop_back();
        if (!isEmpty) newLine();
        output << bracket;
        isEmpty = false;
    }

    void put(const char* key, const t_atom& value) override
    {
        beginMember(key);
        if (value.a_type == A_FLOAT)
            writeNumber(output, value.a_w.w_float);
        else if (value.a_type == A_LONG)
            output << std::to_string(value.a_w.w_long);
        else if (value.a_type == A_NOTHING)
            output << "null";
        else
            output << "\"" << escaped(atom_getsym(&value)).toRawUTF8() << "\"";
    }

    void putFlag(const char* key, bool value) override
    {
        beginMember(key);
        output << (value ? "true" : "false");
    }

private:
    static juce::String escaped(const t_symbol* text)
    {
        return juce::JSON::escapeString(tavoJuce_toString(text->s_name));
    }

    void begin(const char* key, std::string_view opening, std::string_view bracket)
    {
        if (!closing.empty()) beginMember(key);
        output << opening;
        closing.push_back(bracket);
        isEmpty = true;
    }

    void beginMember(const char* key)
    {
        if (!isEmpty) output << ",";
        isEmpty = false;
        newLine();
        if (key) output << "\"" << key << "\": ";
    }

    void newLine()
    {
        output << lineEnd;
        for (size_t i = 0; i < closing.size(); ++i) output << indentation;
    }

    TavoTextOutput& output;
    std::vector<std::string_view> closing; // the closing brackets of the objects and lists that have begun
    bool isEmpty = true;                   // whether the innermost object or list has no members yet
};

}

int tavoJson_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                   const TavoFileOptions& options)
{
    if (tavoFile_isEmptyExcerpt(container, {container, buffer, trackIndex}, options))
        return TavoFileNoContent;
    TavoTextOutput output(path);
    if (!output.isOpen()) return TavoFileCannotOpen;
    Writer writer(output);
    writer.beginObject(nullptr);
    writer.put("format", tavoAtom_fromSym(gensym(tavoJson_format)));
    tavoTree_write(writer, container, buffer, trackIndex, options);
    writer.end();
    const TavoFileStatus status = output.finish();
    return status == TavoFileDone && tavoFile_isTooLarge(path) ? TavoFileOnlyWritable : status;
}
