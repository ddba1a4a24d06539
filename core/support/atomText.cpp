// Turns atoms into text. std::to_chars writes numbers with a decimal point, whatever the language of the
// system is.

#include "core/support/atomText.h"

#include <charconv>
#include <cmath>
#include <iterator>

std::string tavoNumber_toText(double number)
{
    constexpr double firstWithExponent = 999999.5; // six digits are too few from here on
    const int digits = std::abs(number) < firstWithExponent ? 6 : 9;
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::general, digits).ptr};
}

std::string tavoAtom_toText(const t_atom& atom)
{
    if (atom.a_type == A_LONG) return std::to_string(atom.a_w.w_long);
    if (atom.a_type == A_FLOAT) return tavoNumber_toText(atom.a_w.w_float);
    return atom.a_type == A_SYM ? atom.a_w.w_sym->s_name : "";
}

std::string tavoAtom_describeSurplus(const t_atom& atom)
{
    return "surplus argument '" + tavoAtom_toText(atom) + "'";
}
