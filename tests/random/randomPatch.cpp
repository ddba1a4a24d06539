// Prints a random patch script: `randomPatch SEED STEPS`. It strings together the steps that the grammar in
// steps.txt allows, and garbles some of their messages.
//
// The script depends on nothing but the two numbers and the grammar, on every machine. So it knows nothing of
// what its lines have done, and many of them go to boxes and tracks that aren't there.

#include <cctype>
#include <cstdio>
#include <fstream>
#include <map>
#include <random>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace {

using Texts = std::vector<std::string>;
using Rules = std::map<std::string, Texts>;

constexpr size_t linesPerGarbled = 7;
constexpr size_t mostRepeats = 8;

/** The parts of a text between its separators, but for those within braces or quotes. */
Texts split(std::string_view text, char separator)
{
    Texts parts(1);
    int depth = 0;
    bool quoted = false;
    for (const char c : text) {
        depth += (c == '{') - (c == '}');
        quoted ^= c == '"';
        if (c == separator && depth == 0 && !quoted)
            parts.emplace_back();
        else
            parts.back() += c;
    }
    return parts;
}

Texts wordsOf(std::string_view line)
{
    Texts words = split(line, ' ');
    std::erase(words, "");
    return words;
}

std::string joined(const Texts& words)
{
    std::string line;
    for (const std::string& word : words) line += (line.empty() ? "" : " ") + word;
    return line;
}

/** Adds a choice to a rule; "3* text" is added three times. */
void addChoice(Texts& choices, const std::string& text)
{
    Texts words = wordsOf(text);
    size_t weight = 1;
    if (!words.empty() && words[0].ends_with('*') && std::isdigit(words[0][0])) {
        weight = std::stoul(words[0]);
        words.erase(words.begin());
    }
    choices.insert(choices.end(), weight, joined(words));
}

Rules readRules(const std::string& path)
{
    std::ifstream file(path);
    Rules rules;
    std::string name;
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line[0] == '#') continue;
        if (line[0] != ' ') {
            name = line.substr(0, line.find(':'));
            line.erase(0, name.size() + 1);
        }
        if (line.empty()) continue;
        for (const std::string& choice : split(line, '|')) addChoice(rules[name], choice);
    }
    return rules;
}

/** Removes the braces at the front of a text, and answers what was between them. */
std::string_view takeBraces(std::string_view& text)
{
    size_t end = 0;
    for (int depth = 1; depth > 0; depth += (text.at(end) == '{') - (text.at(end) == '}')) ++end;
    const std::string_view inner = text.substr(1, end - 1);
    text.remove_prefix(end + 1);
    return inner;
}

bool take(std::string_view& text, char c)
{
    const bool found = text.starts_with(c);
    text.remove_prefix(found);
    return found;
}

/** The number of words at the front of a line that must be kept, so that the line stays well-formed: all of
    them, unless the line ends with a message. */
size_t fixedWords(const Texts& words)
{
    if (words.size() < 3 || words[1] == "->") return words.size();
    if (words[2] == "=") return 5;
    if (words[1] == "=" || words[0] == ".scheduler" || words[0] == ".call" || words[0] == ".new") return 3;
    return words[0][0] == '.' ? words.size() : 2;
}

class Writer
{
public:
    Writer(Rules grammar, uint64_t seed) : rules(std::move(grammar)), random(seed) {}

    void print(const std::string& rule)
    {
        for (const std::string& line : split(expandRule(rule), ';')) {
            Texts words = wordsOf(line);
            if (below(linesPerGarbled) == 0) garble(words);
            if (!words.empty()) std::puts(joined(words).c_str());
        }
    }

private:
    size_t below(size_t count) { return random() % count; } // the distributions differ between libraries
    const std::string& oneOf(const Texts& texts) { return texts[below(texts.size())]; }

    std::string expand(std::string_view text)
    {
        std::string result;
        while (!text.empty()) {
            if (text[0] == '{') {
                result += expandBraces(takeBraces(text));
            } else if (take(text, '%')) {
                result += expandReference(text);
            } else {
                result += text[0];
                text.remove_prefix(1);
            }
        }
        return result;
    }

    std::string expandBraces(std::string_view inner)
    {
        const Texts choices = split(inner, '|');
        if (choices.size() > 1) return expand(oneOf(choices));
        const int low = std::stoi(choices[0]), high = std::stoi(choices[0].substr(inner.find("..") + 2));
        return std::to_string(low + int(below(size_t(high - low + 1))));
    }

    /** Expands a reference to a rule. The "%" has been read; the rest of the reference is removed from the
        text. */
    std::string expandReference(std::string_view& text)
    {
        const bool again = take(text, '=');
        std::string name;
        for (; !text.empty() && std::isalpha(text[0]); text.remove_prefix(1)) name += text[0];
        if (again) return latest.at(name);
        std::string result = expandRule(name);
        if (take(text, '*'))
            for (size_t more = below(mostRepeats); more > 0; more--) result += " " + expandRule(name);
        return result;
    }

    std::string expandRule(const std::string& name)
    {
        if (!rules.contains(name)) throw std::runtime_error("there is no rule \"" + name + "\"");
        return latest[name] = expand(oneOf(rules[name]));
    }

    void garble(Texts& words)
    {
        const size_t fixed = fixedWords(words);
        if (fixed >= words.size()) return;
        const auto word = words.begin() + long(fixed + below(words.size() - fixed));
        switch (below(6)) {
        case 0: words.erase(word); break;
        case 1: words.erase(word, words.end()); break;
        case 2: words.insert(word, expandRule("nonsense")); break;
        default: *word = expandRule("nonsense");
        }
    }

    Rules rules;
    std::map<std::string, std::string> latest;
    std::mt19937_64 random;
};

}

int main(int count, char** arguments)
try {
    if (count != 3) throw std::runtime_error("usage: randomPatch SEED STEPS");
    Rules rules = readRules(TAVO_SOURCE_FOLDER "/tests/random/steps.txt");
    rules["source"] = {TAVO_SOURCE_FOLDER};
    Writer writer(std::move(rules), std::stoull(arguments[1]));

    std::printf("# randomPatch %s %s\n", arguments[1], arguments[2]);
    writer.print("start");
    for (int steps = std::stoi(arguments[2]); steps > 0; steps--) writer.print("step");
    writer.print("end");
} catch (const std::exception& problem) {
    std::fprintf(stderr, "%s\n", problem.what());
    return 1;
}
