/*
 * Checks how numbers are written as text.
 */
#include "core/support/atomText.h"

#include <gtest/gtest.h>

TEST(AtomText, ANumberKeepsTheDigitsBeforeItsPoint)
{
    // Six significant digits would give 2e+06.
    EXPECT_EQ(tavoNumber_toText(2000001), "2000001");
    EXPECT_EQ(tavoNumber_toText(0.1f), "0.1");
}
