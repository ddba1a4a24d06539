// How the values of columns are written beside markers and points.
#pragma once

#include <cmath>
#include <cstdio>
#include <string>

/** A number with six digits, or more when it has more before its point. */
inline std::string itavo_getNumberLabel(double number)
{
    constexpr double firstWithExponent = 999999.5; // with six digits
    char text[32];
    std::snprintf(text, sizeof text, std::abs(number) < firstWithExponent ? "%g" : "%.9g", number);
    return text;
}
