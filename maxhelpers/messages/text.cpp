// Writes atoms as text. Texts go to the console as data, never as formats.

#include "maxhelpers/messages/text.h"

#include "maxhelpers/messages/builder.h"

#include <max/console.h>

#include <charconv>
#include <cmath>
#include <cstdio>

namespace dovramax {

namespace {

constexpr int usualDecimals = 6;

std::string textOf(long ac, const t_atom* av)
{
    std::string text;
    AtomsToString(ac, av, text);
    return text;
}

std::string numberText(const t_atom& atom)
{
    return atom.a_type == A_LONG ? LongToString(atom.a_w.w_long)
                                 : FloatToString(atom.a_w.w_float, usualDecimals);
}

template <typename Number>
std::string decimalText(Number value, int decimals)
{
    constexpr auto fixed = std::chars_format::fixed;
    char text[1100]; // the smallest double has as many digits
    const char* end = std::to_chars(text, std::end(text), value, fixed, decimals).ptr;
    Number readBack = value;
    std::from_chars(text, end, readBack);
    if (std::isfinite(value) && readBack != value)
        end = std::to_chars(text, std::end(text), value, fixed).ptr;
    return std::string(static_cast<const char*>(text), end);
}

/** Infinite numbers, NaN and objects are null, since JSON has no form for them. */
std::string jsonOf(const t_atom& atom)
{
    if (atom.a_type == A_SYM) return JsonQuoted(atom.a_w.w_sym->s_name);
    const bool isNumber =
        atom.a_type == A_LONG || (atom.a_type == A_FLOAT && std::isfinite(atom.a_w.w_float));
    return isNumber ? numberText(atom) : "null";
}

template <typename Number>
void postNumbers(t_object* x, const Number* values, long count, const std::string& prefix)
{
    if (count < 1) return;
    MaxMessage message;
    message.AppendAll(values, size_t(count));
    message.ObjectPost(x, prefix, false);
}

}

bool IsPlain(const t_atom& atom)
{
    return atom.a_type == A_LONG || atom.a_type == A_FLOAT || atom.a_type == A_SYM;
}

std::string LongToString(t_atom_long value)
{
    return std::to_string(value);
}

std::string FloatToString(double value, int decimals)
{
    return double(float(value)) == value ? decimalText(float(value), decimals) : decimalText(value, decimals);
}

void TrimRight(std::string& text)
{
    text.erase(text.find_last_not_of(" \t\n\v\f\r") + 1);
}

const char* ErrorName(t_max_err code)
{
    constexpr const char* names[] = {"MAX_ERR_NONE", "MAX_ERR_GENERIC", "MAX_ERR_INVALID_PTR",
                                     "MAX_ERR_DUPLICATE", "MAX_ERR_OUT_OF_MEM"};
    return code <= 0 && code > -std::ssize(names) ? names[-code] : "unknown MAX_ERR";
}

void AtomsToString(long ac, const t_atom* av, std::string& text)
{
    text.clear();
    for (long i = 0; av && i < ac; i++) {
        if (!IsPlain(av[i])) continue;
        text += av[i].a_type == A_SYM ? av[i].a_w.w_sym->s_name : numberText(av[i]);
        if (av[i].a_type == A_FLOAT) text.erase(text.find_last_not_of('0') + 1);
        text += ' ';
    }
}

void AtomsToJsonString(long ac, const t_atom* av, std::string& text)
{
    if (!av || ac < 2) {
        text = av && ac == 1 ? jsonOf(*av) : "";
        return;
    }
    text = "[ ";
    for (long i = 0; i < ac - 1; i++) text += jsonOf(av[i]) + ", ";
    const t_atom& last = av[ac - 1];
    text += jsonOf(last) + (last.a_type == A_LONG || last.a_type == A_FLOAT ? " ]" : "]");
}

std::string JsonQuoted(const char* text)
{
    std::string quoted = "\"";
    for (const char c : std::string_view(text)) {
        char written[8] = {c};
        if (c == '"' || c == '\\') quoted += '\\';
        if (c >= 0 && c < ' ') std::snprintf(written, sizeof written, "\\u%04x", c);
        quoted += written;
    }
    return quoted + '"';
}

void ObjectErrorAtoms(t_object* x, long ac, const t_atom* av, const std::string& prefix)
{
    object_error(x, "%s %s", prefix.c_str(), textOf(ac, av).c_str());
}

void ObjectWarnAtoms(t_object* x, long ac, const t_atom* av, const std::string& prefix)
{
    object_warn(x, "%s : %s", prefix.c_str(), textOf(ac, av).c_str());
}

void ObjectPostAtoms(t_object* x, long ac, const t_atom* av, const std::string& prefix)
{
    object_post(x, "%s : %s", prefix.c_str(), textOf(ac, av).c_str());
}

void ObjectPostFloats(t_object* x, const float* values, long count, const std::string& prefix)
{
    postNumbers(x, values, count, prefix);
}

void ObjectPostDoubles(t_object* x, const double* values, long count, const std::string& prefix)
{
    postNumbers(x, values, count, prefix);
}

}
