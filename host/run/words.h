// What the files with the host's own script words share, such as ".run" (words.cpp, screenWords.cpp).
#pragma once

#include <span>

#include "session.h"

using Atoms = std::vector<t_atom>;

struct Word
{
    const char* name;
    size_t fewest, most; // numbers of atoms that may follow the word
    const char* usage;
    void (*run)(Session& session, const Atoms& atoms, const std::string& text);
};

constexpr size_t many = SIZE_MAX;

/** A symbol as it is, a number as it would be written. */
std::string textAt(const Atoms& atoms, size_t index);
/** "name.what value …" */
void showValue(Session& session, const std::string& name, const std::string& what, long ac, const t_atom* av);

/** The words for boxes that draw (screenWords.cpp). */
std::span<const Word> screenWords();
