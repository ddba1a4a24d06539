// What a script says comes out of a line, against what did.
#pragma once

#include <string>
#include <vector>

/** Integers and floats match in kind, floats to one part in a million; "..." stands for the rest of a
    line. */
bool matches(const std::string& expected, const std::string& actual);

/** One line of a comparison: ' ' is in both (as the script has it), '-' only in the script, '+' only in what
    came out. */
struct Difference
{
    char sign;
    std::string text;
};

/** The shortest way from the one to the other. The lines with ' ' and '+' match what came out, one by one. */
std::vector<Difference> compare(const std::vector<std::string>& expected,
                                const std::vector<std::string>& actual);
