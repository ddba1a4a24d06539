// Builds messages atom by atom and sends them; also sends arrays of numbers as messages.
//
// A format string has a character for each value that follows it: "f" a double (kept at single precision),
// "i" or "l" an int, "s" a t_symbol*. Any other character takes no value and makes no atom. The host counts
// atoms in 16 bits: of a longer message the first 32767 are sent.
#pragma once

#include <max/objects.h>

#include <concepts>
#include <cstdarg>
#include <string>
#include <vector>

namespace dovramax {

class MaxMessage
{
public:
    explicit MaxMessage(size_t capacity = 0) { atoms.reserve(capacity); }

    void Reserve(uint32_t n) { atoms.reserve(n); }
    /** Keeps the room. */
    void Clear() { atoms.clear(); }
    size_t GetSize() const { return atoms.size(); }
    std::vector<t_atom>& GetAtomSequence() { return atoms; }

    void Append(std::floating_point auto value) { atom_setfloat(&atoms.emplace_back(), value); }
    void Append(std::integral auto value) { atom_setlong(&atoms.emplace_back(), t_atom_long(value)); }
    void Append(t_symbol* symbol) { atom_setsym(&atoms.emplace_back(), symbol); }
    void Append(const std::string& text) { Append(gensym(text.c_str())); }
    void Append(const MaxMessage& other) { AppendMessage(other); }
    // Two more names for the same.
    void Add(const auto& value) { Append(value); }
    void Push(const auto& value) { Append(value); }

    template <typename Number>
    void AppendAll(const Number* values, size_t n)
    {
        for (size_t i = 0; i < n; i++) Append(values[i]);
    }
    void AppendDoubles(const double* values, uint32_t n) { AppendAll(values, n); }
    void AppendFloats(const float* values, uint32_t n) { AppendAll(values, n); }
    /** These two answer how many atoms they added. */
    uint32_t AppendAtoms(const t_atom* av, uint32_t n);
    uint32_t AppendMessage(const MaxMessage& other);
    void AppendComma() { Append(gensym(",")); }

    void AppendFormatted(const char* format, int n, ...);
    void AppendSelectorFormatted(t_symbol* selector, const char* format, int n, ...);
    /** Answers whether every character of the format was known. For an unknown character it adds the atom
        that `former` has at the same place, if there is one. */
    bool AppendArguments(const char* format, int n, va_list values, const std::vector<t_atom>& former = {});

    // An empty message is not sent.
    void OutletAtoms(void* outlet, bool clear);
    void OutletList(void* outlet, bool clear);
    void OutletAnything(void* outlet, t_symbol* selector, bool clear);
    /** Makes the values the whole message, and sends it. Where the format has an unknown character, the atom
        that stands at this place stays. */
    void OutletAnythingSingleMessage(void* outlet, t_symbol* selector, const char* format, int n, ...);

    void Post(bool clear);
    void ObjectPost(t_object* x, const std::string& name, bool clear);
    std::string ToString() const;
    /** Whether the message begins with atoms of these types. The signature uses the characters of formats,
        and "n" for any number. The answer for an empty message is always false. */
    bool CheckTypes(const std::string& signature) const;

private:
    std::vector<t_atom> atoms;
};

/** The number of atoms that an outlet can send of a message with `count` atoms. */
long SendableCount(size_t count);

/** The selector and the numbers; without numbers the selector alone. */
template <typename Number>
void OutletNumbers(void* outlet, t_symbol* selector, long count, const Number* values);
inline constexpr auto OutletFloats = &OutletNumbers<float>;
inline constexpr auto OutletDoubles = &OutletNumbers<double>;
inline constexpr auto OutletLongs = &OutletNumbers<t_atom_long>;

/** The selector and the values of a format. */
void OutletTyped(void* outlet, t_symbol* selector, const char* format, int n, ...);
void OutletArguments(void* outlet, t_symbol* selector, const char* format, int n, va_list values);

}
