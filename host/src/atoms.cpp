// Atoms, and their text.
//
// Text to atoms: blanks separate words; a word is an integer, a float or else a symbol. Quotes and
// backslashes make a symbol of anything. What `textOf` writes reads back to the same atoms, floats with the
// fewest digits that do.

#include <charconv>
#include <cmath>
#include <cstring>

#include "internal.h"
#include "values.h"

namespace {

// Converts between atoms and text, and has the C functions that set, get and allocate atoms.
// `parseAtoms` cuts a text into words with `readWord`; a word without quotes or backslashes is
// tried by `parseNumber` before it becomes a symbol. `textOf` goes the other way, and `symbolText`
// asks the same `parseNumber` which symbols need quotes, so a change to what counts as a number
// affects both directions.
bool isDigit(char c)
{
    return c >= '0' && c <= '9';
}

// `symbolText` names the same four characters as a reason for quotes; a blank added here belongs
// there, too.
bool isBlank(char c)
{
    return c == ' ' || c == '\t' || c == '\n' || c == '\r';
}

/** The number that a word stands for; false when it is a symbol. */
bool parseNumber(const std::string& word, t_atom& a)
{
    const size_t first = word[0] == '-';
    // Keeps "inf" and "nan" as symbols, which `from_chars` would read as floats. An empty word and
    // a lone "-" end here as well.
    if (first >= word.size() || !(isDigit(word[first]) || word[first] == '.')) return false;
    if (word.find_first_of("0123456789") == std::string::npos) return false;
    const char* end = word.data() + word.size();

    t_atom_long integer = 0;
    // An integer has to use up the whole word: "12" does, while "1.5" and "1e3" go on to be
    // floats. So does a number too large for 64 bits, such as 99999999999999999999. "1.2.3" fits
    // neither and becomes a symbol.
    auto read = std::from_chars(word.data(), end, integer);
    if (read.ec == std::errc() && read.ptr == end) return atom_setlong(&a, integer) == MAX_ERR_NONE;

    double number = 0;
    read = std::from_chars(word.data(), end, number);
    if (read.ec != std::errc() || read.ptr != end) return false;
    return atom_setfloat(&a, number) == MAX_ERR_NONE;
}

/** One word of a text, from `at` on: its characters without quotes and backslashes. */
struct Word
{
    std::string text;
    bool plain = true;  // no quote and no backslash: may be a number
    bool closed = true; // false when a quote isn't
};

// Quotes may open and close inside a word: `a"b c"d` is the one word `ab cd`. `at` is left on the
// blank behind the word or at the end of the text.
Word readWord(const std::string& text, size_t& at)
{
    Word word;
    bool quoted = false;
    for (; at < text.size() && (quoted || !isBlank(text[at])); ++at) {
        if (text[at] == '"') {
            quoted = !quoted;
            word.plain = false;
        } else if (text[at] == '\\' && at + 1 < text.size()) {
            // The next character is taken as it is, even a quote or a blank. A backslash at the
            // very end of the text stands for itself.
            word.text += text[++at];
            word.plain = false;
        } else {
            word.text += text[at];
        }
    }
    word.closed = !quoted;
    return word;
}

template <typename Float>
std::string shortestText(Float value)
{
    char digits[64];
    std::string text(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
    if (!std::isfinite(value) || text.find('.') != std::string::npos) return text;
    // Without the point, 5.0 would be written "5" and read back as an integer. It goes in front of
    // an exponent: "5.", "1.e+20".
    return text.insert(std::min(text.find('e'), text.size()), ".");
}

std::string floatText(double value)
{
    const auto single = static_cast<float>(value);
    // A value that a float holds exactly gets a float's digits: 0.1f is written "0.1" and not
    // "0.10000000149011612".
    return single == value ? shortestText(single) : shortestText(value);
}

std::string symbolText(const std::string& name)
{
    t_atom number;
    // Bare, the symbol 5 would read back as a number and `a b` as two symbols. Lone brackets are
    // quoted because `objectText` writes arrays between them.
    const bool needsQuotes = name.empty() || name == "[" || name == "]" ||
                             name.find_first_of(" \t\n\r\"\\") != std::string::npos ||
                             parseNumber(name, number);
    if (!needsQuotes) return name;
    std::string text = "\"";
    for (char c : name) {
        if (c == '"' || c == '\\') text += '\\';
        text += c;
    }
    return text + "\"";
}

std::string objectText(const t_atom& a)
{
    t_object* x = a.a_w.w_obj;
    if (host::holds(a, "string")) return symbolText(string_getptr((t_string*)x));
    if (host::holds(a, "atomarray")) {
        long count = 0;
        t_atom* atoms = nullptr;
        atomarray_getatoms((t_atomarray*)x, &count, &atoms);
        return count > 0 ? "[ " + host::textOf(count, atoms) + " ]" : "[ ]";
    }
    return host::isLive(x) ? std::string("<") + object_classname(x)->s_name + ">" : "<object>";
}

std::string textOfOne(const t_atom& a)
{
    switch (a.a_type) {
    case A_LONG: return std::to_string(a.a_w.w_long);
    case A_FLOAT: return floatText(a.a_w.w_float);
    case A_SYM: return symbolText(a.a_w.w_sym->s_name);
    case A_OBJ: return objectText(a);
    default: return "<nothing>";
    }
}

}

bool host::parseAtoms(const std::string& text, std::vector<t_atom>& atoms)
{
    for (size_t at = 0; at < text.size();) {
        if (isBlank(text[at])) {
            ++at;
            continue;
        }
        const Word word = readWord(text, at);
        // Atoms read before the open quote stay in `atoms`, so a caller must go by the result.
        if (!word.closed) return false;
        t_atom a;
        if (!word.plain || !parseNumber(word.text, a)) atom_setsym(&a, gensym(word.text.c_str()));
        atoms.push_back(a);
    }
    return true;
}

std::string host::textOf(long ac, const t_atom* av)
{
    std::string text;
    for (long i = 0; i < ac; ++i) {
        if (i > 0) text += ' ';
        text += textOfOne(av[i]);
    }
    return text;
}

t_max_err atom_setlong(t_atom* a, t_atom_long value)
{
    if (!a) return MAX_ERR_INVALID_PTR;
    a->a_type = A_LONG;
    a->a_w.w_long = value;
    return MAX_ERR_NONE;
}

t_max_err atom_setfloat(t_atom* a, t_atom_float value)
{
    if (!a) return MAX_ERR_INVALID_PTR;
    a->a_type = A_FLOAT;
    a->a_w.w_float = value;
    return MAX_ERR_NONE;
}

t_max_err atom_setsym(t_atom* a, t_symbol* value)
{
    if (!a) return MAX_ERR_INVALID_PTR;
    a->a_type = A_SYM;
    // A null is replaced because `textOfOne` reads the symbol's name without a test.
    a->a_w.w_sym = value ? value : gensym("");
    return MAX_ERR_NONE;
}

t_max_err atom_setobj(t_atom* a, void* value)
{
    if (!a) return MAX_ERR_INVALID_PTR;
    a->a_type = A_OBJ;
    a->a_w.w_obj = static_cast<t_object*>(value);
    return MAX_ERR_NONE;
}

t_atom_long atom_getlong(const t_atom* a)
{
    if (!a) return 0;
    if (a->a_type == A_LONG) return a->a_w.w_long;
    if (a->a_type != A_FLOAT || !std::isfinite(a->a_w.w_float)) return 0;
    // Casting a double beyond the range of the integer is undefined in C++, so it is clamped
    // first: 1e30 gives 9223372036854774784. Fractions are cut off towards zero, -2.9 to -2.
    const double limit = 9223372036854774784.0; // the largest double below 2^63
    return static_cast<t_atom_long>(std::min(std::max(a->a_w.w_float, -limit), limit));
}

t_atom_float atom_getfloat(const t_atom* a)
{
    if (!a) return 0;
    if (a->a_type == A_FLOAT) return a->a_w.w_float;
    return a->a_type == A_LONG ? static_cast<t_atom_float>(a->a_w.w_long) : 0;
}

t_symbol* atom_getsym(const t_atom* a)
{
    if (a && a->a_type == A_SYM) return a->a_w.w_sym;
    if (a && host::holds(*a, "string")) return gensym(string_getptr((t_string*)a->a_w.w_obj));
    return common_symbols_gettable()->s_nothing;
}

void* atom_getobj(const t_atom* a)
{
    return a && a->a_type == A_OBJ ? a->a_w.w_obj : nullptr;
}

t_max_err atom_setfloat_array(long ac, t_atom* av, long count, const float* values)
{
    for (long i = 0; i < std::min(ac, count); ++i) atom_setfloat(av + i, values[i]);
    return MAX_ERR_NONE;
}

t_max_err atom_setdouble_array(long ac, t_atom* av, long count, const double* values)
{
    for (long i = 0; i < std::min(ac, count); ++i) atom_setfloat(av + i, values[i]);
    return MAX_ERR_NONE;
}

t_max_err atom_alloc(long* ac, t_atom** av, char* alloc)
{
    return atom_alloc_array(1, ac, av, alloc);
}

t_max_err atom_alloc_array(long minsize, long* ac, t_atom** av, char* alloc)
{
    if (!ac || !av || minsize < 0) return MAX_ERR_INVALID_PTR;
    // An array counts as given when its size and pointer are both set. If it has 8 atoms and
    // `minsize` is 3, it is kept and `*ac` becomes 3; if it has 2, the call fails and leaves it
    // alone. Otherwise a cleared array is allocated, which is the caller's to free.
    const bool isNew = *ac == 0 || !*av;
    if (alloc) *alloc = isNew;
    if (!isNew && *ac < minsize) return MAX_ERR_OUT_OF_MEM;
    if (isNew) {
        auto* atoms = static_cast<t_atom*>(sysmem_newptrclear(minsize * sizeof(t_atom)));
        if (!atoms) return MAX_ERR_OUT_OF_MEM;
        *av = atoms;
    }
    *ac = minsize;
    return MAX_ERR_NONE;
}

t_max_err atom_setparse(long* ac, t_atom** av, const char* text)
{
    if (!ac || !av || !text) return MAX_ERR_INVALID_PTR;
    std::vector<t_atom> atoms;
    if (!host::parseAtoms(text, atoms)) return MAX_ERR_GENERIC;
    // A null array may come with a count that was never set, and `atom_alloc_array` reads the
    // count first.
    if (!*av) *ac = 0;
    const t_max_err err = atom_alloc_array(static_cast<long>(atoms.size()), ac, av, nullptr);
    if (!err) std::copy(atoms.begin(), atoms.end(), *av);
    return err;
}

t_max_err atom_gettext(long ac, const t_atom* av, long* textsize, char** text, long flags)
{
    if (!textsize || !text) return MAX_ERR_INVALID_PTR;
    std::string result;
    for (long i = 0; i < ac; ++i) {
        if (i > 0) result += ' ';
        // With the flag, the symbol `a b` is written without quotes, and the text would read back
        // as two symbols.
        const bool asItIs = (flags & OBEX_UTIL_ATOM_GETTEXT_SYM_NO_QUOTE) && av[i].a_type == A_SYM;
        result += asItIs ? av[i].a_w.w_sym->s_name : textOfOne(av[i]);
    }
    // Includes the closing zero: "1 2" needs 4.
    const long size = static_cast<long>(result.size()) + 1;
    // A null asks for new memory, which the caller frees. A buffer that is passed in must hold the
    // whole text, or the call fails without writing to it.
    if (!*text) {
        *text = static_cast<char*>(sysmem_newptr(size));
        if (!*text) return MAX_ERR_OUT_OF_MEM;
    } else if (*textsize < size) {
        return MAX_ERR_OUT_OF_MEM;
    }
    std::memcpy(*text, result.c_str(), size);
    *textsize = size;
    return MAX_ERR_NONE;
}
