// The syntax of patch scripts.

#include "script.h"

#include <algorithm>
#include <charconv>
#include <sstream>

namespace {

// Turns the text of a script into lines and commands. `readScript` splits it and hangs the
// expected output on the line above it; `parseCommand` then tells from the front of one line what
// it asks for. The functions that take a word shorten the string they are given, so the order of
// the calls on it is the grammar. Bad syntax is thrown as Malformed; whether a box exists isn't
// asked here.
constexpr const char* blanks = " \t\r\n";
constexpr const char* reservedNames[] = {"delete", "post", "error", "warning"};

bool isLetter(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}
bool isNameCharacter(char c)
{
    return isLetter(c) || (c >= '0' && c <= '9') || c == '_';
}

bool isName(const std::string& text)
{
    return !text.empty() && isLetter(text[0]) && std::ranges::all_of(text, &isNameCharacter) &&
           std::ranges::find(reservedNames, text) == std::end(reservedNames);
}

Command parseWord(std::string text)
{
    Command command{.kind = Command::HostsOwnWord};
    command.word = takeWord(text).substr(1);
    command.text = text;
    return command;
}

Command parseDelete(std::string text)
{
    takeWord(text);
    Command command{.kind = Command::DeleteBox, .box = {takeWord(text)}};
    if (!isName(command.box.name) || !text.empty()) throw Malformed("\"delete\" takes the name of one box");
    return command;
}

}

std::string trimmed(std::string text)
{
    // For a text of nothing but blanks the search gives npos, and npos + 1 is 0, so all of it
    // goes.
    text.erase(text.find_last_not_of(blanks) + 1);
    return text;
}

std::string takeWord(std::string& text)
{
    const size_t end = std::min(text.find_first_of(blanks), text.size());
    const std::string word = text.substr(0, end);
    // Without a second word the search gives npos, which erases all that is left.
    text.erase(0, text.find_first_not_of(blanks, end));
    return word;
}

BoxEnd takeBoxEnd(std::string& text)
{
    const std::string word = takeWord(text);
    const size_t colon = std::min(word.find(':'), word.size());
    BoxEnd end{word.substr(0, colon)};
    if (!isName(end.name)) throw Malformed("\"" + end.name + "\" can't be the name of a box");
    if (colon == word.size()) return end;
    const char* last = word.data() + word.size();
    // `from_chars` stops at the first character that doesn't fit, hence the test for `last`: "a:2"
    // gives 2, while "a:", "a:2x" and "a:-1" are refused.
    const auto read = std::from_chars(word.data() + colon + 1, last, end.number);
    if (read.ec != std::errc() || read.ptr != last || end.number < 0)
        throw Malformed("\"" + word + "\": a number belongs behind the colon");
    return end;
}

Command parseCommand(const std::string& line)
{
    std::string text = trimmed(line);
    if (text.empty() || text[0] == '#') return {};
    if (std::string(blanks).find(text[0]) != std::string::npos)
        throw Malformed("an indented line belongs directly below the line out of which it came");
    if (text[0] == '.') return parseWord(text);
    if (text == "delete" || text.starts_with("delete ")) return parseDelete(text);

    // Looked at before `takeBoxEnd` takes the word away, since "a" and "a:0" both come back with
    // the number 0.
    const bool numbered = text.substr(0, text.find_first_of(blanks)).find(':') != std::string::npos;
    Command command{.kind = Command::SendAtoms, .box = takeBoxEnd(text)};
    // The sign is taken off a copy: in "a set 5" the word behind the name is part of the message,
    // so `text` must still hold "set 5".
    std::string rest = text;
    const std::string sign = takeWord(rest);
    if (sign == "=") {
        if (numbered) throw Malformed("a box is made by its name alone");
        command.kind = Command::MakeBox;
        text = rest;
    } else if (sign == "->") {
        command.kind = Command::ConnectTo;
        command.target = takeBoxEnd(rest);
        if (!rest.empty()) throw Malformed("a cord ends at one inlet");
        return command;
    }
    if (text.empty()) throw Malformed(sign == "=" ? "the box has no text" : "the message is missing");
    command.text = text;
    return command;
}

std::vector<ScriptLine> readScript(const std::string& text)
{
    std::vector<ScriptLine> lines;
    std::istringstream stream(text);
    std::string line;
    bool mayFollow = false; // whether the line above is one out of which something can come
    for (int number = 1; std::getline(stream, line); number++) {
        if (line.ends_with('\r')) line.pop_back();
        const std::string content = trimmed(line);
        if (mayFollow && content.starts_with("  ")) {
            lines.back().expected.push_back(content.substr(2));
            continue;
        }
        lines.push_back({number, line, {}});
        // Below an empty line, a comment or a line that begins with a space, indented lines become
        // lines of their own, which `parseCommand` refuses.
        mayFollow = !content.empty() && content[0] != '#' && content[0] != ' ';
    }
    return lines;
}

std::string writeScript(const std::vector<ScriptLine>& lines)
{
    std::string text;
    for (const ScriptLine& line : lines) {
        text += line.text + "\n";
        for (const std::string& expected : line.expected) text += "  " + expected + "\n";
    }
    return text;
}
