/*
 * Parses the name the way a text is read and checks that one identical word returns.
 */
#include "editors/framework/parameters/columnWords.h"

#include "editors/framework/properties/values.h"

bool fitsIntoText(const juce::String& columnName)
{
    const Values read = valuesOfText(columnName);
    return read.size() == 1 && read[0].text == columnName && !columnName.containsChar(',');
}
