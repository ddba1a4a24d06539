// JSON texts of dictionaries.
//
// Kinds survive a round trip: floats always have a point, integers never. What JSON has no number for
// (infinite, not a number) is written as null, and null reads as not a number. What is short stands on one
// line, and so does a list of plain values.

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>
#include <stdexcept>
#include <utility>

#include <nlohmann/json.hpp>

#include "internal.h"
#include "values.h"

namespace {

using Json = nlohmann::ordered_json;

// Deeper than any data, and far from the end of the stack.
constexpr int maxNesting = 500;
// Counts the bytes from a block's opening bracket to its closing one, so indentation, the key and
// a following comma come on top. A block of exactly 80 stays on one line.
constexpr size_t longestLine = 80;

/** JSON wants a digit behind the point, and has no other number than a finite one. */
std::string jsonFloat(double value, bool readable)
{
    if (!std::isfinite(value)) return "null";
    t_atom a;
    atom_setfloat(&a, value);
    std::string text = readable ? host::textOf(1, &a) : Json(value).dump();
    // The point belongs before an exponent, so the digits end at the 'e' or else at the end of the
    // text: 1e+20 becomes 1.0e+20, and both 5 and 5. become 5.0. Without a point, toAtom would
    // read 5 back as an integer.
    const size_t digitsEnd = std::min(text.find('e'), text.size());
    if (text.find('.') == std::string::npos)
        text.insert(digitsEnd, ".0");
    else if (text[digitsEnd - 1] == '.')
        text.insert(digitsEnd, "0");
    return text;
}

std::string jsonText(const char* text)
{
    // By default dump throws on invalid UTF-8. With `replace`, such bytes become the replacement
    // character and the rest of the text is kept.
    return Json(text).dump(-1, ' ', false, Json::error_handler_t::replace);
}

// Works by recursion: value calls object or array for nested data, and these hand their items to
// block, which decides on the layout. One Writer serves one text, since `out` keeps what was
// written.
class Writer
{
public:
    explicit Writer(bool readableFloats) : readable(readableFloats) {}

    void object(const t_dictionary* d)
    {
        long count = 0;
        t_symbol** keys = nullptr;
        if (dictionary_getkeys(d, &count, &keys) != MAX_ERR_NONE) return;
        // The callback can run twice for a key, as block may drop its first attempt, so it must
        // change nothing but `out`.
        block('{', '}', count, true, [&](long i) {
            out += jsonText(keys[i]->s_name) + ": ";
            t_atom a;
            if (dictionary_getatom(d, keys[i], &a) == MAX_ERR_NONE) value(a);
        });
        dictionary_freekeys(nullptr, count, keys);
    }

    std::string out;

private:
    void value(const t_atom& a)
    {
        if (a.a_type == A_LONG)
            out += std::to_string(a.a_w.w_long);
        else if (a.a_type == A_FLOAT)
            out += jsonFloat(a.a_w.w_float, readable);
        else if (a.a_type == A_SYM)
            out += jsonText(a.a_w.w_sym->s_name);
        else if (host::holds(a, "string"))
            out += jsonText(string_getptr((t_string*)a.a_w.w_obj));
        else if (host::holds(a, "dictionary"))
            object((t_dictionary*)a.a_w.w_obj);
        else if (host::holds(a, "atomarray"))
            array((t_atomarray*)a.a_w.w_obj);
        else
            out += "null";
    }

    void array(t_atomarray* x)
    {
        long ac = 0;
        t_atom* av = nullptr;
        atomarray_getatoms(x, &ac, &av);
        // String objects count as plain values here, so a list of texts stays on one line however
        // long it gets.
        const bool nested = std::any_of(av, av + ac, [](const t_atom& a) {
            return host::holds(a, "dictionary") || host::holds(a, "atomarray");
        });
        block('[', ']', ac, nested, [&](long i) { value(av[i]); });
    }

    /** Writes a list or an object on one line. If that line is too long, `breakable` is true and the text
        around it isn't on one line, the items get lines of their own. */
    template <typename WriteItem>
    void block(char open, char close, long count, bool breakable, WriteItem writeItem)
    {
        // During this attempt, nested blocks find `oneLine` set and return after one pass. In a
        // second pass they find it false and try for one line again, each for itself: an object of
        // 200 characters is broken, while an inner one of 70 stays whole. A value inside n blocks
        // is written at most n + 1 times.
        const bool outerOneLine = std::exchange(oneLine, true);
        const size_t start = out.size();
        items(open, close, count, writeItem);
        oneLine = outerOneLine;
        if (oneLine || !breakable || out.size() - start <= longestLine) return;
        out.resize(start);
        items(open, close, count, writeItem);
    }

    // `oneLine` is the same at every turn, since nested blocks restore it before they return. The
    // last line break comes after `depth` is lowered, so the closing bracket is indented like the
    // line that opened the block.
    template <typename WriteItem>
    void items(char open, char close, long count, WriteItem writeItem)
    {
        out += open;
        depth++;
        for (long i = 0; i < count; i++) {
            if (!oneLine)
                lineBreak();
            else if (i > 0)
                out += ' ';
            writeItem(i);
            if (i + 1 < count) out += ',';
        }
        depth--;
        if (!oneLine) lineBreak();
        out += close;
    }

    void lineBreak() { out += '\n' + std::string(4 * depth, ' '); }

    bool readable;
    bool oneLine = false;
    size_t depth = 0;
};

t_dictionary* toDictionary(const Json& json, int nesting);

/** `inList` counts the arrays around the value: texts are symbols outside of any and in the first. */
t_atom toAtom(const Json& json, int inList, int nesting)
{
    // Values of the outermost object are at 0, and every further array or object around a value
    // adds one. A value inside 500 of them is read; inside 501 it throws, and fromJson reports
    // that as its error.
    if (nesting > maxNesting) throw std::runtime_error("arrays and objects are nested too deeply");
    t_atom a;
    if (json.is_number_integer() || json.is_boolean()) {
        atom_setlong(&a, json.is_boolean() ? json.get<bool>() : json.get<t_atom_long>());
        // The parser keeps whole numbers above the signed range as unsigned, and the conversion
        // above can't hold them. With 64 bits, 9223372036854775807 stays an integer and
        // 9223372036854775808 becomes a float.
        if (json.is_number_unsigned() &&
            json.get<uint64_t>() > (uint64_t)std::numeric_limits<t_atom_long>::max())
            atom_setfloat(&a, json.get<double>());
    } else if (json.is_number()) {
        atom_setfloat(&a, json.get<double>());
    } else if (json.is_string()) {
        const auto& text = json.get_ref<const std::string&>();
        // In {"a": ["b", ["c"]]}, "b" arrives with `inList` 1 and becomes a symbol, "c" with 2 and
        // becomes a string object. An object inside a list starts again at 0.
        if (inList < 2)
            atom_setsym(&a, gensym(text.c_str()));
        else
            atom_setobj(&a, string_new(text.c_str()));
    } else if (json.is_object()) {
        atom_setobj(&a, toDictionary(json, nesting + 1));
    } else if (json.is_array()) {
        t_atomarray* array = atomarray_new(0, nullptr);
        // The atom holds the array before any element is read, so the catch can free it through
        // freeValue, along with the elements already appended.
        atom_setobj(&a, array);
        try {
            for (const Json& element : json) {
                const t_atom value = toAtom(element, inList + 1, nesting + 1);
                atomarray_appendatom(array, &value);
            }
        } catch (...) {
            host::freeValue(a);
            throw;
        }
    } else {
        atom_setfloat(&a, std::nan(""));
    }
    return a;
}

t_dictionary* toDictionary(const Json& json, int nesting)
{
    t_dictionary* d = dictionary_new();
    try {
        for (const auto& [key, value] : json.items()) {
            const t_atom a = toAtom(value, 0, nesting);
            dictionary_appendatom(d, gensym(key.c_str()), &a);
        }
    } catch (...) {
        // The exception passes through every level of nesting, and each frees what it was
        // building.
        object_free(d);
        throw;
    }
    return d;
}

}

std::string host::toJson(const t_dictionary* d, bool readable)
{
    Writer writer(readable);
    writer.object(d);
    return writer.out;
}

std::string host::textOf(const t_dictionary* d)
{
    return toJson(d, true);
}

// Returns NULL on failure, and sets `error` only then.
t_dictionary* host::fromJson(const std::string& text, std::string& error)
{
    try {
        const Json json = Json::parse(text);
        if (json.is_object()) return toDictionary(json, 0);
        error = "not a JSON object";
    } catch (const std::exception& e) {
        error = e.what();
        // The library puts its exception's name and number in front:
        // "[json.exception.parse_error.101] parse error" is cut to "parse error". The nesting
        // error has no such prefix and stays whole.
        if (error.starts_with("[json.exception")) error.erase(0, error.find("] ") + 2);
    }
    return nullptr;
}

t_dictionary* host::readJsonFile(const std::string& path, std::string& error)
{
    std::ifstream file(path, std::ios::binary);
    std::stringstream text;
    text << file.rdbuf();
    // On Unix systems a directory can be opened like a file, so a good stream alone isn't enough.
    // An empty file passes here and fails in the parser.
    if (file && !std::filesystem::is_directory(path)) return fromJson(text.str(), error);
    error = "it can't be read";
    return nullptr;
}

bool host::writeJsonFile(const std::string& path, const t_dictionary* d)
{
    // The text goes to a neighbouring file first and is then renamed, so when writing fails, a
    // file already at `path` keeps its content.
    const std::string part = path + ".part";
    std::ofstream file(part, std::ios::binary);
    file << toJson(d) << '\n';
    // Closing writes out what is still buffered; only then does the stream tell whether all of it
    // could be written.
    file.close();
    std::error_code failed;
    if (file) std::filesystem::rename(part, path, failed);
    if (file && !failed) return true;
    std::filesystem::remove(part, failed);
    return false;
}
