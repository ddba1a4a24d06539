// The values of a view's property as a list of atoms, and their way to and from the types that views use.
//
// Messages, attributes, dictionaries and texts all meet in this one form. A colour is red, green and blue as
// integers up to 255 and its alpha from 0 to 1; a flag is 0 or 1.
#pragma once

#include "editors/framework/interfaces/editorAtom.h"
#include "editors/framework/interfaces/numbers.h"

#include <juce_graphics/juce_graphics.h>

#include <optional>
#include <vector>

using Values = std::vector<EditorAtom>;

Values toValues(int);
Values toValues(bool);
Values toValues(double);
/** The number becomes the shortest decimal that means the same: 0.1, not 0.100000001. */
Values toValues(float);
Values toValues(const char*);
Values toValues(const juce::String&);
Values toValues(juce::Colour);
Values toValues(ValueRange);
Values toValues(const juce::StringArray&);
Values toValues(Values);

template <typename T>
Values toValues(const std::vector<T>& list)
{
    Values values;
    for (const T& element : list)
        for (EditorAtom& atom : toValues(element)) values.push_back(std::move(atom));
    return values;
}

bool beginsWithNumbers(EditorAtoms, size_t count = 1);
bool beginsWithWord(EditorAtoms);
/** No number among them is infinite or undefined. */
bool areFinite(EditorAtoms);

/** Truncates; what is out of range becomes the nearest integer there is. */
int integerOf(const EditorAtom&);
/** The numbers, or the words, of a list. Atoms of the other kind are left out. */
std::vector<int> integersOf(EditorAtoms);
std::vector<double> numbersOf(EditorAtoms);
juce::StringArray wordsOf(EditorAtoms);

/** A name, or three numbers and perhaps an alpha. They count to 255 when the first is an integer, else to 1. */
std::optional<juce::Colour> colourOf(EditorAtoms, juce::Colour unknownName);

/** Names for the numbers from 0 on. */
struct Words
{
    const char* names = nullptr; // with blanks between them
    std::optional<int> other{};  // what any other word means

    /** The number of a name. If the name is listed twice, the later number. */
    std::optional<int> numberOf(const juce::String& name) const;
    /** The name of a number, or an empty text. */
    juce::String nameOf(int number) const;
};

/** The atoms with single blanks between them. Each number is the shortest text that reads back the same. */
juce::String textOf(EditorAtoms);
/** A word is a number when all of it is one, and an integer when it has no point and fits. */
Values valuesOfText(const juce::String&);
