// Columns and parameters as far as the base knows them. The views keep them; the base passes settings on to the
// editors inside a view, lets an opened editor answer questions, and notes in texts what was set.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/editor/editor.h"
#include "editors/framework/parameters/columnWords.h"

namespace {

/** How a text names a column or a parameter: by its name, or by its number if the text can't hold that name. Empty
    if there is neither. */
juce::String wordFor(const juce::String& name, int number)
{
    // The name "-" counts as no name here. With number 3 it gives "3", and with a negative number
    // it gives the empty text, which `putEntry` takes as nothing to note.
    if (name != "-" && fitsIntoText(name)) return name;
    return number >= 0 ? juce::String(number) : juce::String();
}

/** Puts an entry into a text of equally long ones, in place of the entry with the same first word. */
void putEntry(juce::String& text, const juce::StringArray& entry)
{
    // An entry with an empty word is dropped whole, and the text keeps whatever it held before.
    // `wordFor` yields such a word when there is neither a usable name nor a number.
    if (entry.contains({})) return;
    juce::StringArray words = juce::StringArray::fromTokens(text, " ", "");
    // The search goes in steps of one entry, so only first words are compared and a value can't be
    // mistaken for a name. This needs every entry in a text to have the same length. With the text
    // "a 0 1 b 2 3" and the entry "b 4 5", `start` goes from 0 to 3, and the result is "a 0 1 b 4
    // 5".
    int start = 0;
    while (start < words.size() && words[start] != entry[0]) start += entry.size();
    // If no entry matched, `start` is now the number of words. `set` appends when its index lies
    // behind the end, so the new entry lands at the back of the text.
    for (int i = 0; i < entry.size(); ++i) words.set(start + i, entry[i]);
    text = words.joinIntoString(" ");
}

}

// Calls the given setter with the same values on the inner editor and returns its answer. Without
// an inner editor nothing is called and the result is false.
template <typename Setter, typename... Values>
bool WexaEditor::setParameter(Setter setter, const Values&... values)
{
    return innerEditor && (innerEditor.get()->*setter)(values...);
}

bool WexaEditor::setVisibleColumns(const StringArray& names)
{
    return setParameter(&WexaEditor::setVisibleColumns, names);
}

// An inner editor answers from its own state. The view's own record serves only while there is
// none; the getters below follow the same pattern.
Indices WexaEditor::getVisibleIndicesArray() const
{
    return innerEditor ? innerEditor->getVisibleIndicesArray() : columns.visibleIndices;
}

juce::StringArray WexaEditor::getVisibleColumnNames() const
{
    return innerEditor ? innerEditor->getVisibleColumnNames() : columns.visibleNames;
}

// The indices 0, 2 and 5 become "0 2 5"; an empty list gives an empty text.
juce::String WexaEditor::getVisibleIndicesString() const
{
    StringArray words;
    for (const int index : columns.visibleIndices) words.add(String(index));
    return words.joinIntoString(" ");
}

bool WexaEditor::setParamColumns(const StringArray& names, const Indices& columnIndices)
{
    return setParameter(&WexaEditor::setParamColumns, names, columnIndices);
}

// The pair is noted before it is passed on, so the text records it even when there is no inner
// editor and the result is false. A later call for the same parameter replaces its pair.
bool WexaEditor::setParamColumn(const String& param, int column, const String& columnName)
{
    putEntry(paramTexts.temporaryColumns, {param, wordFor(columnName, column)});
    return setParameter(&WexaEditor::setParamColumn, param, column, columnName);
}

bool WexaEditor::setParamDefault(const String& param, double value, const String& word)
{
    return setParameter(&WexaEditor::setParamDefault, param, value, word);
}

bool WexaEditor::setParamDataRange(int index, const String& param, ValueRange range)
{
    return setParameter(&WexaEditor::setParamDataRange, index, param, range);
}

// Notes a triple under the parameter's name, or under its index if the name can't be used. With
// neither, nothing is noted, but the range is still passed on.
bool WexaEditor::setParamDisplayRange(int index, const String& param, ValueRange range)
{
    putEntry(paramTexts.temporaryDisplayRanges,
             {wordFor(param, index), shortestText(range.lower), shortestText(range.upper)});
    return setParameter(&WexaEditor::setParamDisplayRange, index, param, range);
}

bool WexaEditor::setParamAutoDisplayRange(int index, const String& param, int mode)
{
    return setParameter(&WexaEditor::setParamAutoDisplayRange, index, param, mode);
}

// Empties the texts of ranges only; those that assign columns to parameters stay.
void WexaEditor::forgetParamRanges()
{
    using T = EditorParamTexts;
    // A further text of ranges in `EditorParamTexts` must join this list, or it would outlive the
    // call.
    for (String T::*ranges :
         {&T::displayRanges, &T::autoDisplayRanges, &T::dataRanges, &T::temporaryDisplayRanges})
        paramTexts.*ranges = {};
    forward(&WexaEditor::forgetParamRanges);
}

juce::StringArray WexaEditor::getParamNames() const
{
    return innerEditor ? innerEditor->getParamNames() : StringArray();
}

Indices WexaEditor::getParamColumnIndices() const
{
    return innerEditor ? innerEditor->getParamColumnIndices() : Indices();
}

juce::StringArray WexaEditor::getParamColumnNames() const
{
    return innerEditor ? innerEditor->getParamColumnNames() : StringArray();
}

std::optional<ValueRange> WexaEditor::getParamDataRange(int index, const String& param) const
{
    return innerEditor ? innerEditor->getParamDataRange(index, param) : std::nullopt;
}

// Without an inner editor there is no answer, even if `temporaryDisplayRanges` holds a triple for
// this parameter: the texts are not parsed here.
std::optional<ValueRange> WexaEditor::getParamDisplayRange(int index, const String& param) const
{
    return innerEditor ? innerEditor->getParamDisplayRange(index, param) : std::nullopt;
}

bool WexaEditor::isParamDataRangeSet(int index, const String& columnName, const String& param) const
{
    return innerEditor && innerEditor->isParamDataRangeSet(index, columnName, param);
}

bool WexaEditor::isParamDisplayRangeSet(int index, const String& columnName, const String& param) const
{
    return innerEditor && innerEditor->isParamDisplayRangeSet(index, columnName, param);
}

bool WexaEditor::isParamAutoDisplayRange(int index, const String& columnName, const String& param) const
{
    return innerEditor && innerEditor->isParamAutoDisplayRange(index, columnName, param);
}

// Without an inner editor the text decides, and only `columns` counts, not the pairs in
// `temporaryColumns`.
bool WexaEditor::hasNoParamColumns() const
{
    return innerEditor ? innerEditor->hasNoParamColumns() : paramTexts.columns.isEmpty();
}

// Without an inner editor this is 0 or 1, from whether the text is empty, and not a count of the
// ranges in it. The two methods below do the same with their texts.
int WexaEditor::getNumParamDataRanges() const
{
    return innerEditor ? innerEditor->getNumParamDataRanges() : paramTexts.dataRanges.isNotEmpty();
}

int WexaEditor::getNumParamDisplayRanges() const
{
    return innerEditor ? innerEditor->getNumParamDisplayRanges() : paramTexts.displayRanges.isNotEmpty();
}

int WexaEditor::getNumParamAutoDisplayRanges() const
{
    return innerEditor ? innerEditor->getNumParamAutoDisplayRanges()
                       : paramTexts.autoDisplayRanges.isNotEmpty();
}

juce::String WexaEditor::getParamColumnsString() const
{
    return innerEditor ? innerEditor->getParamColumnsString() : paramTexts.columns;
}

juce::String WexaEditor::getParamDataRangesString() const
{
    return innerEditor ? innerEditor->getParamDataRangesString() : paramTexts.dataRanges;
}

juce::String WexaEditor::getParamDisplayRangesString() const
{
    return innerEditor ? innerEditor->getParamDisplayRangesString() : paramTexts.displayRanges;
}

juce::String WexaEditor::getParamAutoDisplayRangesString() const
{
    return innerEditor ? innerEditor->getParamAutoDisplayRangesString() : paramTexts.autoDisplayRanges;
}
