// What looks like a number.

#include "core/support/numberText.h"

#include <gtest/gtest.h>

// Checks that classification goes by the pattern of characters, not by numeric value: a lone "-"
// counts as an integer and "1.2.3" as a decimal, while a leading dot, an exponent or a plus sign
// makes it other text.
TEST(NumberText, goesByTheCharactersAlone)
{
    for (const char* text : {"12", "-3", "-"}) EXPECT_EQ(classifyNumberString(text), TavoTextInteger) << text;
    for (const char* text : {"1.5", "-.", "1.2.3"})
        EXPECT_EQ(classifyNumberString(text), TavoTextDecimal) << text;
    for (const char* text : {"", ".5", "1e3", "1-", "+1"})
        EXPECT_EQ(classifyNumberString(text), TavoTextOther) << text;
}
