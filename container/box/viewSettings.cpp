// Reading and writing the settings of an editor as texts. Nothing in these texts is quoted: a symbol with a
// blank is read back as several words, and in the text of a table a comma always begins the next setting. A
// word is read as a number only if all of it is one and it ends with a digit, so that "nan" and "inf" stay
// symbols.

#include "container/box/viewSettings.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <iterator>
#include <limits>
#include <sstream>

namespace {

/** A number as text with six decimals, and with a decimal point whatever the locale is. */
std::string toWord(double value)
{
    char text[std::numeric_limits<double>::max_exponent10 + 10];
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed, 6).ptr};
}

std::string toWord(const t_atom& atom)
{
    switch (atom.a_type) {
    case A_LONG: return std::to_string(atom.a_w.w_long);
    case A_FLOAT: return toWord(atom.a_w.w_float);
    case A_SYM: return atom.a_w.w_sym->s_name;
    default: return "";
    }
}

/** Reads a word as a number. Nothing when only a part of it is one. */
template <typename Number>
bool isWhole(const std::string& text, Number* value)
{
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, *value);
    return result.ec == std::errc() && result.ptr == end;
}

t_atom toAtom(const std::string& text)
{
    t_atom atom;
    if (t_atom_long number; isWhole(text, &number))
        atom_setlong(&atom, number);
    else if (double value; std::isdigit(static_cast<unsigned char>(text.back())) && isWhole(text, &value))
        atom_setfloat(&atom, value);
    else
        atom_setsym(&atom, gensym(text.c_str()));
    return atom;
}

}

void tavoSettings_put(TavoSettingTable& table, const std::string& key, const std::string& values)
{
    std::erase_if(table, [&](const TavoViewSetting& setting) { return setting.key == key; });
    table.push_back({key, values});
}

std::string tavoSettings_toText(std::span<const t_atom> atoms)
{
    std::string text;
    for (const t_atom& atom : atoms) {
        const std::string next = toWord(atom);
        if (!next.empty()) text += (text.empty() ? "" : " ") + next;
    }
    return text;
}

std::vector<t_atom> tavoSettings_toAtoms(const std::string& text)
{
    std::vector<t_atom> atoms;
    std::istringstream words(text);
    for (std::string next; words >> next;) atoms.push_back(toAtom(next));
    return atoms;
}

bool tavoSettings_isWord(const t_symbol* symbol)
{
    const std::string text = symbol->s_name;
    const auto breaks = [](unsigned char c) { return std::isspace(c) || c == ','; };
    return !text.empty() && std::ranges::none_of(text, breaks) && toAtom(text).a_type == A_SYM;
}

std::string tavoSettings_serialise(const TavoSettingTable& table)
{
    std::string text;
    for (const TavoViewSetting& setting : table)
        text += (text.empty() ? "" : ", ") + setting.key + " " + setting.values;
    return text;
}

std::vector<std::vector<t_atom>> tavoSettings_parse(const std::string& text)
{
    std::vector<std::vector<t_atom>> items;
    std::istringstream parts(text);
    for (std::string item; std::getline(parts, item, ',');)
        if (auto atoms = tavoSettings_toAtoms(item); !atoms.empty()) items.push_back(std::move(atoms));
    return items;
}
