// Reading message arguments. Buffers and track indices are read by the same function, over an Axis, which
// also has the words for error texts. Users count buffers and tracks from 1, the code from 0: this file
// converts them. Keywords only stand at or behind `positionalEnd`, so removing an option doesn't move
// positional atoms.

#include "container/messages/arguments.h"

#include "container/data/predefined.h"
#include "core/support/atomText.h"
#include "core/support/atomValues.h"
#include "core/support/units.h"

#include <algorithm>

namespace {

/** What differs between looking up buffers and looking up track indices. */
struct Axis
{
    const char* word;
    int TavoContainer::*count;
    int (*find)(const TavoContainer* container, t_symbol* name);
};
constexpr Axis buffers = {"buffer", &TavoContainer::numBuffers, &tavoContainer_getBufferIndex};
constexpr Axis tracks = {"track", &TavoContainer::numTracks, &tavoContainer_getTrackIndex};

template <typename... Values>
int refuse(const TavoArgs& args, const char* message, const char* format, Values... values)
{
    if (message) tavoContext_error(args.context, format, values..., message);
    return TavoInvalid;
}

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"

int readIndex(const TavoArgs& args, const Axis& axis, const t_atom& atom, const TavoIndexRule& rule)
{
    const TavoContainer* container = args.context.container();
    const char* message = rule.message ? rule.message : args.selector ? args.selector->s_name : nullptr;
    if (tavoAtom_isNumber(atom)) {
        const int number = rule.truncate ? tavoAtom_getInt(atom) : tavoAtom_getRounded(atom);
        const int64_t index = int64_t(number) - 1;
        if (index >= rule.lowest && index < container->*axis.count) return int(index);
        return refuse(args, message, "invalid %s index %d in %s message", axis.word, number);
    }
    if (atom.a_type == A_SYM) {
        t_symbol* name = atom.a_w.w_sym;
        if (rule.dash && &axis == &buffers && name == gensym("-")) return args.context.bufferIndex;
        const int index = axis.find(container, name);
        if (index >= 0) return index;
        return refuse(args, message, "invalid %s name '%s' in %s message", axis.word, name->s_name);
    }
    return refuse(args, message, "invalid %s argument in %s message", axis.word);
}

#pragma GCC diagnostic pop

int takeIndex(TavoArgs& args, const Axis& axis, const TavoIndexRule& rule)
{
    const t_atom none = {A_NOTHING, {0}};
    const t_atom* atom = args.take();
    return readIndex(args, axis, atom ? *atom : none, rule);
}

t_symbol* freeName(const TavoArgs& args, const Axis& axis, t_symbol* name)
{
    if (axis.find(args.context.container(), name) < 0) return name;
    tavoContext_warn(args.context, "cannot give the new %s the name %s (it is taken)", axis.word,
                     name->s_name);
    return nullptr;
}

/** The position of a keyword, or -1 when it isn't there or is the last atom. */
int findKeyword(std::span<const t_atom> atoms, const t_symbol* keyword)
{
    for (size_t i = 0; i + 1 < atoms.size(); i++)
        if (atoms[i].a_type == A_SYM && atoms[i].a_w.w_sym == keyword) return int(i);
    return -1;
}

}

TavoArgs::TavoArgs(const TavoContext& from, const t_symbol* message, long ac, const t_atom* av)
    : context(from), selector(message), atoms(av, av + ac), positionalEnd(tavoArgs_findFirstKeyword(atoms))
{}

bool tavoArgs_require(const TavoArgs& args, int n, const char* problem)
{
    if (args.count() >= n) return true;
    tavoContext_report(args.context, args.selector, problem);
    return false;
}

bool tavoArgs_refuseReservedName(const TavoArgs& args, const t_symbol* name)
{
    if (!maxTavo_getPredefStatus(args.context.data, -1, name)) return false;
    if (args.selector)
        tavoContext_error(args.context, "cannot use name of predefined track %s in message %s", name->s_name,
                          args.selector->s_name);
    return true;
}

t_symbol* tavoArgs_getFreeBufferName(const TavoArgs& args, t_symbol* name)
{
    return freeName(args, buffers, name);
}

t_symbol* tavoArgs_getFreeTrackName(const TavoArgs& args, t_symbol* name)
{
    return freeName(args, tracks, name);
}

void tavoArgs_refuseAttributes(TavoArgs& args)
{
    if (args.selector && args.positionalEnd < int(args.atoms.size()))
        tavoContext_warn(args.context, "ignored track attributes in message %s", args.selector->s_name);
    args.atoms.resize(args.positionalEnd);
}

bool tavoArgs_refuseRest(const TavoArgs& args)
{
    if (args.next >= int(args.atoms.size())) return false;
    tavoContext_report(args.context, args.selector, tavoAtom_describeSurplus(args.atoms[args.next]).c_str());
    return true;
}

int tavoArgs_readBuffer(const TavoArgs& args, const t_atom& atom, const TavoIndexRule& rule)
{
    return readIndex(args, buffers, atom, rule);
}

int tavoArgs_readTrack(const TavoArgs& args, const t_atom& atom, const TavoIndexRule& rule)
{
    return readIndex(args, tracks, atom, rule);
}

int tavoArgs_getBuffer(TavoArgs& args, const TavoIndexRule& rule)
{
    return takeIndex(args, buffers, rule);
}

int tavoArgs_getTrack(TavoArgs& args, const TavoIndexRule& rule)
{
    return takeIndex(args, tracks, rule);
}

bool tavoArgs_getSlot(TavoArgs& args, int* buffer, int* trackIndex, const TavoIndexRule& rule)
{
    if (!tavoArgs_require(args, 2)) return false;
    *buffer = tavoArgs_getBuffer(args, rule);
    if (*buffer == TavoInvalid) return false;
    *trackIndex = tavoArgs_getTrack(args, rule);
    return *trackIndex != TavoInvalid;
}

t_symbol* tavoArgs_getSymbol(TavoArgs& args)
{
    const t_atom* atom = args.take();
    return atom && atom->a_type == A_SYM ? atom->a_w.w_sym : nullptr;
}

bool tavoArgs_getTime(TavoArgs& args, double* ms)
{
    const t_atom* atom = args.take();
    if (!atom || tavoAtom_parseTime(*atom, ms)) return true;
    tavoContext_error(args.context, "invalid time '%s'",
                      atom->a_type == A_SYM ? atom->a_w.w_sym->s_name : "");
    return false;
}

bool tavoArgs_getSortedTimes(TavoArgs& args, std::vector<double>* times, int most)
{
    while (args.count() > 0 && std::ssize(*times) < most)
        if (!tavoArgs_getTime(args, &times->emplace_back())) return false;
    std::ranges::sort(*times);
    return true;
}

bool tavoArgs_getNumber(TavoArgs& args, double* value)
{
    const t_atom* atom = args.take();
    if (!atom || !tavoAtom_isNumber(*atom)) return false;
    *value = tavoAtom_getNumber(*atom);
    return true;
}

bool tavoArgs_getInteger(TavoArgs& args, int* value)
{
    const t_atom* atom = args.take();
    if (!atom || !tavoAtom_isNumber(*atom)) return false;
    *value = tavoAtom_getRounded(*atom);
    return true;
}

std::vector<t_atom> tavoArgs_takeOption(TavoArgs& args, const char* keyword)
{
    const t_symbol* symbol = gensym(keyword);
    const auto values = tavoArgs_getKeywordValues(args.atoms, symbol);
    std::vector<t_atom> taken(values.begin(), values.end());
    tavoArgs_removeKeyword(args.atoms, symbol);
    return taken;
}

bool tavoArgs_takeSwitch(TavoArgs& args, const char* keyword, bool* on)
{
    const auto values = tavoArgs_takeOption(args, keyword);
    if (values.empty()) return true;
    const int value = tavoAtom_isNumber(values[0]) ? tavoAtom_getNumber(values[0]) != 0.0
                                                   : tavoAtom_parseBool(1, values.data());
    if (value < 0 || values.size() > 1) {
        tavoContext_error(args.context, "%s takes 1 or 0, not '%s'", keyword,
                          tavoAtom_toText(values[value < 0 ? 0 : 1]).c_str());
        return false;
    }
    *on = value > 0;
    return true;
}

void tavoArgs_warnOptions(TavoArgs& args)
{
    for (const t_atom& atom : std::span(args.atoms).subspan(args.positionalEnd))
        if (args.selector && tavoArgs_isKeyword(atom))
            tavoContext_warn(args.context, "ignored option '%s' in message %s", atom.a_w.w_sym->s_name,
                             args.selector->s_name);
    args.atoms.resize(args.positionalEnd);
}

bool tavoArgs_isKeyword(const t_atom& atom)
{
    return atom.a_type == A_SYM && tavoArgs_isKeywordSymbol(atom.a_w.w_sym);
}

bool tavoArgs_isKeywordSymbol(const t_symbol* symbol)
{
    return symbol && symbol->s_name[0] == '@';
}

int tavoArgs_findFirstKeyword(std::span<const t_atom> atoms)
{
    return int(std::ranges::find_if(atoms, tavoArgs_isKeyword) - atoms.begin());
}

std::span<const t_atom> tavoArgs_getKeywordValues(std::span<const t_atom> atoms, const t_symbol* keyword)
{
    const int at = findKeyword(atoms, keyword);
    if (at < 0) return {};
    const auto behind = atoms.subspan(at + 1);
    return behind.first(tavoArgs_findFirstKeyword(behind));
}

bool tavoArgs_removeKeyword(std::vector<t_atom>& atoms, const t_symbol* keyword)
{
    const size_t count = tavoArgs_getKeywordValues(atoms, keyword).size();
    if (count == 0) return false;
    const auto at = atoms.begin() + findKeyword(atoms, keyword);
    atoms.erase(at, at + 1 + count);
    return true;
}
