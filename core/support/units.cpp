// Sizes and times with units. Numbers are read with a decimal point whatever the locale is. Every conversion
// asks the audio engine for its rate, which may change.

#include "core/support/units.h"

#include "core/support/atomValues.h"

#include <max/audio.h>

#include <charconv>
#include <cmath>
#include <cstring>
#include <string_view>

namespace {

struct Unit
{
    std::string_view name;
    double milliseconds; // 0: depends on the audio engine
};

// In the order of TavoUnit.
constexpr Unit units[] = {{"", 1.0},        {"ms", 1.0},      {"s", 1000.0},
                          {"min", 60000.0}, {"h", 3600000.0}, {"asp", 0.0}};

bool isUnit(int unit)
{
    return unit >= TavoUnitNone && unit <= TavoUnitAsp;
}

double engineRate()
{
    const double rate = sys_getsr();
    return rate > 0.0 ? rate : 44100.0;
}

/** Rounds up, but ignores rounding errors: 10 ms at 44100 Hz are 441 frames, not 442. */
double roundUpToFrames(double frames)
{
    const double nearest = std::round(frames);
    return std::abs(frames - nearest) < 1e-6 ? nearest : std::ceil(frames);
}

}

double tavoUnit_parse(const t_symbol* text, int* unit)
{
    const char* begin = text->s_name;
    const char* end = begin + std::strlen(begin);
    if (begin[0] == '+' && begin[1] != '-') ++begin;

    double value;
    const auto [rest, status] = std::from_chars(begin, end, value);
    if (status != std::errc() || !std::isfinite(value)) return TavoNotGiven;

    const std::string_view name(rest, end - rest);
    for (int i = TavoUnitNone; i <= TavoUnitAsp; ++i) {
        if (name != units[i].name) continue;
        *unit = i;
        return value;
    }
    return TavoNotGiven;
}

int tavoUnit_toFrames(double value, int unit, double rate)
{
    if (!isUnit(unit)) return -1;
    if (unit == TavoUnitNone) return tavoInt_fromNumber(value);
    if (unit == TavoUnitAsp)
        return tavoInt_fromNumber(roundUpToFrames(value * (rate > 0.0 ? rate : 1000.0) / engineRate()));
    return tavoInt_fromNumber(roundUpToFrames(value * (units[unit].milliseconds * 0.001) * rate));
}

double tavoUnit_toMs(double value, int unit)
{
    if (!isUnit(unit)) return TavoNotGiven;
    return unit == TavoUnitAsp ? value * 1000.0 / engineRate() : value * units[unit].milliseconds;
}

bool tavoAtom_parseTime(const t_atom& atom, double* ms)
{
    int unit = TavoUnitNone;
    const double value = tavoAtom_isNumber(atom) ? tavoAtom_getNumber(atom)
                         : atom.a_type == A_SYM  ? tavoUnit_parse(atom.a_w.w_sym, &unit)
                                                 : TavoNotGiven;
    if (value == TavoNotGiven) return false;
    *ms = tavoUnit_toMs(value, unit);
    return true;
}

int tavoAtom_parseBool(int ac, const t_atom* av)
{
    if (ac < 1) return -1;
    if (tavoAtom_isNumber(*av)) return tavoAtom_getInt(*av) != 0;
    if (av->a_type != A_SYM) return -1;
    const std::string_view word = av->a_w.w_sym->s_name;
    return word == "yes" ? 1 : word == "no" ? 0 : -1;
}
