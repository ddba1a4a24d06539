// Compares the output that a script expects of a line with what really came out.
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

/** The differences between two lists of lines, with as few changed lines as possible. The lines with ' ' and
    '+' match the real output, one by one. */
std::vector<Difference> compare(const std::vector<std::string>& expected,
                                const std::vector<std::string>& actual);
