// Settings of the editor as texts in a patch.

#include "container/box/viewSettings.h"

#include <gtest/gtest.h>

// Turns atoms into text and back, and keeps a table of settings in the order in which they were
// last put.
TEST(ViewSettings, numbersComeBackAsTheyWere)
{
    t_atom atoms[3];
    atom_setfloat(atoms, 1.5);
    atom_setlong(atoms + 1, 3);
    atom_setfloat(atoms + 2, 0);
    const std::string text = tavoSettings_toText(atoms);
    // The decimals keep the type: 0.000000 comes back as a float, where a bare 0 would become an
    // integer.
    EXPECT_EQ(text, "1.500000 3 0.000000");
    const auto back = tavoSettings_toAtoms(text + " 12a");
    ASSERT_EQ(back.size(), 4u);
    EXPECT_EQ(back[0].a_type, A_FLOAT);
    EXPECT_EQ(atom_getfloat(&back[0]), 1.5);
    EXPECT_EQ(back[1].a_type, A_LONG);
    EXPECT_EQ(back[2].a_type, A_FLOAT);
    // `12a` starts like a number but must stay a symbol as a whole.
    EXPECT_EQ(back[3].a_type, A_SYM);
}

TEST(ViewSettings, theLatestStandsLast)
{
    TavoSettingTable table;
    tavoSettings_put(table, "bgcolor", "0 0 0");
    tavoSettings_put(table, "toolbar", "1");
    tavoSettings_put(table, "bgcolor", "1 1 1");
    // Putting `bgcolor` again moves it behind `toolbar` instead of changing it in place.
    EXPECT_EQ(tavoSettings_serialise(table), "toolbar 1, bgcolor 1 1 1");
    // The comma at the end must not yield a third, empty setting.
    EXPECT_EQ(tavoSettings_parse("toolbar 1, bgcolor 1 1 1,").size(), 2u);
}
