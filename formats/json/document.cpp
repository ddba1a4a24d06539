// JUCE's JSON parser can't cope with damaged or hostile texts. It recurses with every bracket until the stack
// overflows, lets long integers overflow, reads past the end after a last "-", searches the whole object for
// every new member, and takes a surrogate pair for two characters. So the text is checked before it is
// parsed, and strings are corrected afterwards.

#include "formats/json/document.h"

#include "core/support/hash.h"
#include "formats/juceText.h"
#include "formats/valueText.h"
#include "formats/wholeFile.h"

namespace {

constexpr size_t maxDepth = 64;
constexpr int maxMembers = 1000;
constexpr int safeDigits = 18; // in an integer; more digits could overflow
constexpr size_t safeExponentLength = 5;

/** The position after the closing quote of the string that begins at `at`. */
size_t skipString(std::string_view text, size_t at)
{
    const char quote = text[at++];
    while (at < text.size() && text[at] != quote) at += text[at] == '\\' ? 2 : 1;
    return at + 1;
}

bool isDigit(char c)
{
    return c >= '0' && c <= '9';
}

std::string_view numberAt(std::string_view text, size_t at)
{
    const auto belongs = [](char c) {
        return isDigit(c) || c == '.' || c == 'e' || c == 'E' || c == '+' || c == '-';
    };
    return {text.begin() + at, std::find_if_not(text.begin() + at, text.end(), belongs)};
}

bool isTooLong(std::string_view number)
{
    const std::string_view digits = number.substr(number.starts_with('-'));
    const size_t e = std::min(number.find('e'), number.find('E'));
    return std::ranges::find_if_not(digits, isDigit) - digits.begin() > safeDigits ||
           (e != number.npos && number.size() - e > safeExponentLength);
}

/** Whether the text is safe for the parser. Numbers that are too long for it are changed into strings. */
bool makeSafe(std::string& text)
{
    std::string changed;
    size_t copied = 0;
    std::vector<int> members; // the number of members in each bracket that is open
    for (size_t at = 0; at < text.size();) {
        const char c = text[at];
        if (c == '"' || c == '\'') {
            at = skipString(text, at);
        } else if (c == '-' || isDigit(c)) {
            const std::string_view number = numberAt(text, at);
            if (c == '-' && !isDigit(text[at + 1])) return false;
            if (isTooLong(number)) {
                changed.append(text, copied, at - copied).append("\"").append(number).append("\"");
                copied = at + number.size();
            }
            at += number.size();
        } else {
            if (c == '[' || c == '{') members.push_back(0);
            if ((c == ']' || c == '}') && !members.empty()) members.pop_back();
            if (members.size() > maxDepth) return false;
            if (c == ':' && !members.empty() && ++members.back() > maxMembers) return false;
            ++at;
        }
    }
    if (copied > 0) text = std::move(changed.append(text, copied));
    return true;
}

/** Empty when the file can't be read or parsed. */
juce::String loadText(const char* path)
{
    auto bytes = tavoFile_readWhole(path);
    if (!bytes) return {};
    // The text is converted to UTF-8 first, so that the characters checked here are those that the parser
    // sees.
    std::string& text = *bytes;
    if (std::ranges::any_of(text, [](char c) { return c & 0x80; }))
        text = juce::String(tavoJuce_toString(text).toUTF32()).toStdString();
    return makeSafe(text) ? juce::String(text) : juce::String();
}

t_symbol* toSymbol(const juce::var& value)
{
    if (value.isArray() || value.isObject()) return gensym("");
    const juce::String text = value.toString();
    if (!std::strchr(text.toRawUTF8(), '\xed')) return tavoJuce_toSymbol(text); // there are no surrogates
    return tavoJuce_toSymbol(juce::String(text.toUTF16()));
}

class List : public TavoTreeList
{
public:
    explicit List(const juce::var& list) : kept(list), items(*kept.getArray()) {}

    static std::unique_ptr<TavoTreeList> of(const juce::var& value)
    {
        return value.isArray() ? std::make_unique<List>(value) : nullptr;
    }

    int size() const override { return items.size(); }
    double number(int i) const override { return items.getReference(i); }
    t_symbol* text(int i) const override
    {
        const juce::var& item = items.getReference(i);
        return item.isVoid() ? nullptr : toSymbol(item);
    }
    std::unique_ptr<TavoTreeList> list(int i) const override { return of(items.getReference(i)); }
    std::unique_ptr<TavoTreeObject> object(int i) const override;

    /** A string is a number when its whole text is one. */
    t_atom value(int i) const override
    {
        const juce::var& item = items.getReference(i);
        return item.isDouble() ? tavoAtom_fromFloat(item) : tavoValue_toAtom(toSymbol(item)->s_name);
    }

private:
    juce::var kept;
    const juce::Array<juce::var>& items;
};

class Object : public TavoTreeObject
{
public:
    explicit Object(juce::var object) : members(std::move(object)) {}

    double number(const char* key, double missing) const override
    {
        return members.hasProperty(key) ? double(members[key]) : missing;
    }
    t_symbol* text(const char* key) const override
    {
        return members.hasProperty(key) ? toSymbol(members[key]) : nullptr;
    }
    std::unique_ptr<TavoTreeList> list(const char* key) const override { return List::of(members[key]); }

private:
    juce::var members;
};

std::unique_ptr<TavoTreeObject> List::object(int i) const
{
    return std::make_unique<Object>(items.getReference(i));
}

}

std::unique_ptr<TavoTreeObject> tavoJson_parse(const char* path)
{
    juce::var document;
    if (juce::JSON::parse(loadText(path), document).failed() || document.isVoid()) return nullptr;
    return std::make_unique<Object>(document);
}
