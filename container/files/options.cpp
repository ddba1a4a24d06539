// Options of readers and writers. An option with values is always removed from the arguments, even when the
// values are of the wrong type: otherwise the track attributes behind it might not be read. Numbers that are
// too low become the lowest valid one.

#include "container/files/options.h"

#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "core/support/units.h"

#include <algorithm>
#include <array>

namespace {

struct IntegerOption
{
    const char* keyword;
    int32_t TavoFileOptions::*field;
    int lowest;
};
constexpr IntegerOption integers[] = {
    {"@startchannel", &TavoFileOptions::startChannel, 0},
    {"@numchannels", &TavoFileOptions::numChannels, -1},
    {"@startframe", &TavoFileOptions::startFrame, 0},
    {"@numframes", &TavoFileOptions::numFrames, -1},
};

struct FlagOption
{
    const char* keyword;
    int32_t TavoFileOptions::*field;
};
constexpr FlagOption flags[] = {
    {"@loadmarkers", &TavoFileOptions::loadMarkers},
    {"@writemarkers", &TavoFileOptions::writeMarkers},
    {"@resample", &TavoFileOptions::resample},
};

/** Whether a keyword is an option of this file that has a single value. */
bool hasOneValue(const t_atom& keyword)
{
    const auto isNamed = [&](const char* name) { return keyword.a_w.w_sym == gensym(name); };
    return std::ranges::any_of(flags, isNamed, &FlagOption::keyword) ||
           std::ranges::any_of(integers, isNamed, &IntegerOption::keyword) ||
           std::ranges::any_of(std::array{"@markers", "@track", "@buffer", "@buffername"}, isNamed);
}

void warnOfValue(const TavoArgs& args, const char* option)
{
    tavoContext_warn(args.context, "invalid or missing arguments for option %s", option);
}

/** Reads an option that names a buffer or track, by name or number. */
void takeNameOrNumber(TavoArgs& args, const char* keyword, t_symbol** name, int32_t* number)
{
    const auto values = tavoArgs_takeOption(args, keyword);
    if (values.empty()) return;
    if (tavoAtom_isNumber(values[0])) *number = tavoAtom_getRounded(values[0]);
    if (values[0].a_type == A_SYM) *name = values[0].a_w.w_sym;
}

}

TavoFileArgs::TavoFileArgs(const TavoContext& from, const t_symbol* message, long ac, const t_atom* av)
    : TavoArgs(from, message, ac, av)
{
    std::vector<t_atom> sorted, options;
    int ofOption = 0; // how many of the next atoms belong to an option
    for (const t_atom& atom : atoms) {
        if (tavoArgs_isKeyword(atom)) ofOption = hasOneValue(atom) ? 2 : INT_MAX;
        if (options.empty() && ofOption > 0) firstMoved = int(sorted.size());
        (ofOption > 0 ? options : sorted).push_back(atom);
        if (ofOption > 0) ofOption--;
    }
    positionalEnd = int(sorted.size());
    if (options.empty()) firstMoved = positionalEnd;
    sorted.insert(sorted.end(), options.begin(), options.end());
    atoms = std::move(sorted);
}

bool tavoArgs_takeFlag(TavoArgs& args, const char* keyword)
{
    const auto values = tavoArgs_takeOption(args, keyword);
    if (values.empty()) return false;
    if (tavoAtom_isNumber(values[0])) return tavoAtom_getNumber(values[0]) > 0;
    const int word = tavoAtom_parseBool(1, values.data());
    if (word < 0) warnOfValue(args, keyword);
    return word > 0;
}

int tavoText_findDurationColumn(TavoArgs& args)
{
    const auto values = tavoArgs_getKeywordValues(args.rest(), gensym("@durationcol"));
    return !values.empty() && tavoAtom_isNumber(values[0]) ? tavoAtom_getInt(values[0]) : 0;
}

TavoFileOptions tavoAudioFile_parseOptions(TavoArgs& args)
{
    TavoFileOptions options;
    tavoAudioFile_initOptions(&options);
    for (const auto& [keyword, field] : flags) options.*field = tavoArgs_takeFlag(args, keyword);
    for (const auto& [keyword, field, lowest] : integers) {
        const auto values = tavoArgs_takeOption(args, keyword);
        if (values.empty()) continue;
        if (tavoAtom_isNumber(values[0]))
            options.*field = std::max(tavoAtom_getRounded(values[0]), lowest);
        else
            warnOfValue(args, keyword);
    }
    takeNameOrNumber(args, "@markers", &options.markersName, &options.markersIndex);
    return options;
}

TavoReadOptions tavoSdif_parseReadOptions(TavoArgs& args)
{
    TavoReadOptions options;
    tavoSdif_initReadOptions(&options);
    takeNameOrNumber(args, "@track", &options.trackName, &options.trackNumber);
    takeNameOrNumber(args, "@buffer", &options.bufferName, &options.bufferNumber);
    return options;
}

bool tavoArgs_takeFile(TavoFileArgs& args, t_symbol** file, bool writes)
{
    const bool isInFront = args.next < args.firstMoved;
    *file = tavoArgs_getSymbol(args);
    if (args.count() < 1) return true;
    if (isInFront && args.next >= args.firstMoved) {
        tavoContext_warn(args.context, "more values than an option takes in message %s",
                         args.selector->s_name);
        return true;
    }
    const auto post = writes ? tavoContext_error : tavoContext_warn;
    post(args.context, "several words for a file in message %s: put a name with blanks into quotes",
         args.selector->s_name);
    return !writes;
}

TavoMessageBufferAttrs::TavoMessageBufferAttrs(TavoArgs& args)
{
    tavoBufferAttrs_init(this);
    const auto names = tavoArgs_takeOption(args, "@buffername");
    if (!names.empty() && names[0].a_type == A_SYM) name = names[0].a_w.w_sym;
    const auto entries = tavoArgs_takeOption(args, "@bufferinfo");
    tavoHash_putAtoms(&info, int(entries.size()), entries.data());
}

TavoMessageBufferAttrs::~TavoMessageBufferAttrs()
{
    tavoBufferAttrs_deinit(this);
}
