// The table of common symbols: other externals rely on its order.

#include "maxhelpers/commonSymbols.h"

#include <gtest/gtest.h>

TEST(CommonSymbols, standWhereTheyAreLookedFor)
{
    t_symbol** table = dovramax::InitCommonSymbols();
    const std::pair<int, const char*> places[] = {
        {0, "active"},   {47, ","},       {82, ""},       {211, "parameter_enable"}, {270, "orbonamespace"},
        {336, "azim++"}, {338, "dist*="}, {342, "orbo3"}, {413, "annotation_name"}};
    for (const auto& [index, text] : places) EXPECT_EQ(table[index], gensym(text)) << text;
    EXPECT_EQ(_dovramax_common_symbols, table);
}
