// Whether a text that somebody typed looks like a number.
//
// It goes by the characters alone, so "-" passes as an integer and "1.2.3" as a decimal number. It needs
// nothing of the host.
#pragma once

#include <string_view>

enum TavoNumberText : int
{
    TavoTextDecimal = 0,
    TavoTextInteger = 1,
    TavoTextOther = 2
};

constexpr TavoNumberText classifyNumberString(std::string_view text)
{
    if (text.find_first_of("-0123456789") != 0) return TavoTextOther;
    if (text.find_first_not_of("0123456789", 1) == text.npos) return TavoTextInteger;
    return text.find_first_not_of(".0123456789", 1) == text.npos ? TavoTextDecimal : TavoTextOther;
}
