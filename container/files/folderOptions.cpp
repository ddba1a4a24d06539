// The options of "readfolder". The types of files are the host's four-letter codes. For types without a code
// there, the file name extension is compared.

#include "container/files/folderOptions.h"

#include "container/files/options.h"
#include "container/files/paths.h"
#include "core/support/atomValues.h"

#include <algorithm>

namespace {

struct FileType
{
    t_fourcc code;
    std::string_view word, otherWord;
    bool isAudio;
    bool byExtension = false; // compare the extension, which is `word`
};
constexpr FileType fileTypes[] = {
    {FOUR_CHAR_CODE('W', 'A', 'V', 'E'), "wave", "wav", true},
    {FOUR_CHAR_CODE('A', 'I', 'F', 'F'), "aiff", "aif", true},
    {FOUR_CHAR_CODE('M', 'p', '3', ' '), "mp3", "mp3", true},
    {FOUR_CHAR_CODE('F', 'L', 'A', 'C'), "flac", "flac", true},
    {FOUR_CHAR_CODE(0, 'O', 'G', 'G'), "ogg", "ogg", true, true},
    {FOUR_CHAR_CODE('C', 'A', 'F', ' '), "caf", "caf", true},
    {FOUR_CHAR_CODE('M', '4', 'a', ' '), "m4a", "m4a", true},
    {FOUR_CHAR_CODE(0, 'A', 'A', 'C'), "aac", "aac", true, true},
    {FOUR_CHAR_CODE('N', 'x', 'T', 'S'), "snd", "snd", true},
    {FOUR_CHAR_CODE('T', 'A', 'V', 'O'), "tavo", "tavo", false, true},
    {FOUR_CHAR_CODE('T', 'E', 'X', 'T'), "text", "txt", false},
    {FOUR_CHAR_CODE('M', 'i', 'd', 'i'), "midi", "mid", false},
};

/** False after a word that names no type. */
bool takeTypes(TavoArgs& args, std::vector<t_fourcc>& codes)
{
    for (const t_atom& atom : tavoArgs_takeOption(args, "@type")) {
        const std::string_view word = atom_getsym(&atom)->s_name;
        const size_t count = codes.size();
        for (const FileType& type : fileTypes)
            if (word == type.word || word == type.otherWord ||
                (type.isAudio && (word == "audio" || word == "sound")))
                codes.push_back(type.code);
        if (codes.size() > count) continue;
        tavoContext_error(args.context, "invalid file type '%s' in readfolder message", word.data());
        return false;
    }
    return true;
}

t_symbol* firstSymbol(std::span<const t_atom> values)
{
    return !values.empty() && values[0].a_type == A_SYM ? values[0].a_w.w_sym : nullptr;
}

/** The text that paths are searched for. A date such as 20240131 comes as a number. */
t_symbol* firstText(std::span<const t_atom> values)
{
    const bool isWhole = !values.empty() && values[0].a_type == A_LONG;
    return isWhole ? gensym(std::to_string(values[0].a_w.w_long).c_str()) : firstSymbol(values);
}

void takeConcat(TavoArgs& args, TavoFolderOptions& options)
{
    const bool isGiven = !tavoArgs_getKeywordValues(args.rest(), gensym("@concat")).empty();
    options.concat = tavoArgs_takeFlag(args, "@concat");
    const auto number = tavoArgs_takeOption(args, "@bufferindex");
    if (!isGiven) return;
    options.hasBufferNumber = !number.empty() && tavoAtom_isNumber(number[0]);
    if (options.hasBufferNumber) options.bufferNumber = tavoAtom_getInt(number[0]);
}

void takeNames(TavoArgs& args, TavoFolderOptions& options)
{
    const t_symbol* afterFiles = gensym("filename");
    options.bufferName = firstSymbol(tavoArgs_takeOption(args, "@buffername"));
    options.trackName = firstSymbol(tavoArgs_getKeywordValues(args.rest(), gensym("@name")));
    options.buffersAfterFiles = options.bufferName == afterFiles;
    if (options.trackName != afterFiles) return;

    if (options.buffersAfterFiles) {
        tavoContext_warn(args.context, "redafolder options: @buffername == filename is incompatible with "
                                       "@name == filename and will be ignored");
        options.bufferName = nullptr;
        options.buffersAfterFiles = false;
    }
    if (options.concat) {
        tavoContext_warn(
            args.context,
            "readfolder options: @name = filename is incompatible with @concat and will be ignored");
        return;
    }
    tavoArgs_takeOption(args, "@name");
    options.trackName = nullptr;
    options.tracksAfterFiles = true;
}

void takeFilters(TavoArgs& args, TavoFolderOptions& options)
{
    options.matching = firstText(tavoArgs_takeOption(args, "@matching"));
    options.notMatching = firstText(tavoArgs_takeOption(args, "@notmatching"));
    if (!options.matching || options.matching != options.notMatching) return;
    tavoContext_warn(args.context,
                     "readfolder options: @notmatching can't be the same as @matching and will be ignored");
    options.notMatching = nullptr;
}

}

std::optional<TavoFolderOptions> tavoFolderOptions_parse(TavoArgs& args)
{
    TavoFolderOptions options;
    options.recursive = tavoArgs_takeFlag(args, "@recursive");
    options.resample = tavoArgs_takeFlag(args, "@resample");
    if (!takeTypes(args, options.types)) return std::nullopt;
    takeConcat(args, options);
    takeNames(args, options);
    takeFilters(args, options);
    return options;
}

bool tavoFolderOptions_matchesType(const TavoFolderOptions& options, t_fourcc code, const std::string& name)
{
    const std::string extension = tavoFile_getLowerExtension(name);
    for (const FileType& type : fileTypes)
        if (code == 0 && type.byExtension && extension == type.word) code = type.code;
    return options.types.empty() || std::ranges::count(options.types, code) > 0;
}

bool tavoFolderOptions_matchesPath(const TavoFolderOptions& options, const std::string& path)
{
    const auto contains = [&](const t_symbol* text) { return path.find(text->s_name) != path.npos; };
    return (!options.matching || contains(options.matching)) &&
           !(options.notMatching && contains(options.notMatching));
}
