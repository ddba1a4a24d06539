// The syntax of patch scripts: the command in each line, and the output that the file expects below it.
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

/** A line of a script, and the indented lines below it. */
struct ScriptLine
{
    int number = 0;
    std::string text;
    std::vector<std::string> expected; // without the two blanks in front, and without any at the end
};

std::vector<ScriptLine> readScript(const std::string& text);
std::string writeScript(const std::vector<ScriptLine>& lines);

/** Says what is wrong with a line. */
struct Malformed : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

/** "name:2": a box, and one of its inlets or outlets, counted from 0 from the left. */
struct BoxEnd
{
    std::string name;
    int number = 0;
};

struct Command
{
    enum Kind
    {
        Nothing,     // a comment or an empty line
        MakeBox,     // `box.name` from `text`
        SendAtoms,   // `text` to the inlet `box`
        ConnectTo,   // the outlet `box` to the inlet `target`
        DeleteBox,   // `box.name`
        HostsOwnWord // `.word text`
    };
    Kind kind = Nothing;
    BoxEnd box = {};
    BoxEnd target = {};
    std::string word = {};
    std::string text = {};
};

/** Throws Malformed. */
Command parseCommand(const std::string& line);
/** "name:2 rest": takes the first word off the text. Throws Malformed. */
BoxEnd takeBoxEnd(std::string& text);
/** Takes the first word off a text, with the blanks behind it. */
std::string takeWord(std::string& text);
/** Without blanks at the end. */
std::string trimmed(std::string text);
