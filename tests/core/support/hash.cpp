// Hash tables, compared with a plain list of pairs that goes through the same random changes.

#include "core/support/hashArray.h"
#include "core/support/hashSets.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

namespace {

struct Hash : testing::Test
{
    Hash() { tavoHash_init(&table, 1); }
    ~Hash() override { tavoHash_deinit(&table); }

    // The keys in the order in which a walk meets them.
    std::vector<int> keys() const
    {
        std::vector<int> found;
        for (const TavoHashEntry& entry : table) found.push_back(int(atom_getlong(&entry.key)));
        return found;
    }

    TavoHashTable table;
};

t_atom number(int i)
{
    return tavoAtom_fromLong(i);
}

// Any mix of changes leaves what a plain list of pairs would hold, in its order.
TEST_F(Hash, KeepsOrderThroughAnyChanges)
{
    // The fixed seed makes every run take the same steps, so a failure can be repeated.
    std::mt19937 random(1);
    std::vector<std::pair<int, int>> model;
    const auto find = [&](int key) {
        return std::ranges::find(model, key, [](const auto& pair) { return pair.first; });
    };
    for (int step = 0; step < 20000; ++step) {
        // With only 400 different keys in 20000 steps, most keys are removed and added again many
        // times.
        const int key = int(random() % 400) * 101, value = int(random());
        const auto known = find(key);
        switch (random() % 4) {
        case 0:
            // The result tells whether the key was there.
            EXPECT_EQ(tavoHash_remove(&table, number(key)), known != model.end());
            if (known != model.end()) model.erase(known);
            break;
        case 1: {
            // The list never has more than 400 pairs, so some of these places lie behind its end.
            const int place = int(random() % 500);
            // A place can be set only if it exists and the key isn't at another place, or the key
            // would be there twice. With the keys 0 and 101 at 0 and 1, place 0 takes 202 or 0
            // again, but not 101.
            const bool fits =
                place < int(model.size()) && (known == model.end() || known - model.begin() == place);
            ASSERT_EQ(tavoHash_setAtIndex(&table, place, number(key), number(value)), fits);
            if (fits) model[size_t(place)] = {key, value};
            break;
        }
        // Two of the four cases come here, so the table grows more often than it shrinks. A known
        // key keeps its place and a new one goes to the end.
        default:
            EXPECT_EQ(tavoHash_put(&table, number(key), number(value)), known != model.end());
            if (known != model.end())
                known->second = value;
            else
                model.emplace_back(key, value);
        }
    }
    ASSERT_EQ(table.count, int(model.size()));
    int place = 0;
    for (const auto& [key, value] : model) {
        t_atom found, atPlace, keyAtPlace;
        ASSERT_TRUE(tavoHash_get(&table, number(key), &found));
        ASSERT_TRUE(tavoHash_getAtIndex(&table, place++, &keyAtPlace, &atPlace));
        EXPECT_EQ(atom_getlong(&found), value);
        EXPECT_EQ(atom_getlong(&keyAtPlace), key);
        EXPECT_EQ(atom_getlong(&atPlace), value);
    }
    // The count itself is the first index behind the end.
    EXPECT_FALSE(tavoHash_getAtIndex(&table, table.count, nullptr, nullptr));
}

TEST_F(Hash, TellsKindsOfKeysApart)
{
    const char* text = "loudness";
    const std::string copy = text;
    const char* copied = copy.c_str();
    // The atom holds the address of a pointer to the text, so that pointer must be a variable that
    // lives on, such as text or copied.
    const auto textAtom = [](const char** record) {
        t_atom atom = tavoAtom_fromObj(record);
        atom.a_type = TavoHashAtomType99;
        return atom;
    };
    const t_atom keys[] = {number(2), tavoAtom_fromFloat(2.), tavoAtom_fromSym(gensym("2")), textAtom(&text)};
    // All four look like a 2 or hold a text, but none counts as known when it is put, so their
    // kinds keep them apart.
    for (int i = 0; i < 4; ++i) EXPECT_FALSE(tavoHash_put(&table, keys[i], number(i)));
    t_atom value;
    // The copy lies at another address, so it is found by its characters.
    ASSERT_TRUE(tavoHash_get(&table, textAtom(&copied), &value));
    EXPECT_EQ(atom_getlong(&value), 3);

    // NAN doesn't equal itself, so the entry is stored and counted but can't be found by its key.
    tavoHash_put(&table, tavoAtom_fromFloat(NAN), number(4));
    EXPECT_FALSE(tavoHash_get(&table, tavoAtom_fromFloat(NAN), &value));
    EXPECT_EQ(table.count, 5);
}

TEST_F(Hash, LetsAWalkRemoveWhatItVisits)
{
    for (int i = 0; i < 6; ++i) tavoHash_put(&table, number(i), number(i));
    std::vector<int> visited;
    tavoHash_forEach(
        &table,
        [](TavoHashTable* t, TavoHashEntry* entry, t_atom* value, void* list) {
            // The number is read first, because the entry may be removed two lines below.
            const int i = int(atom_getlong(value));
            static_cast<std::vector<int>*>(list)->push_back(i);
            if (i % 2) tavoHash_remove(t, entry->key);
            // A result of 0 ends the walk. It stops at 4, so 5 is never visited and stays,
            // although it is odd.
            return i < 4 ? 1 : 0;
        },
        &visited);
    EXPECT_EQ(visited, (std::vector{0, 1, 2, 3, 4}));
    EXPECT_EQ(keys(), (std::vector{0, 2, 4, 5}));
}

TEST_F(Hash, ComparesAndBecomesAtoms)
{
    TavoHashTable other, out;
    tavoHash_init(&other, 1);
    tavoHash_init(&out, 1);
    const auto key = [](const char* name) { return tavoAtom_fromSym(gensym(name)); };
    for (const char* name : {"a", "b", "c"}) tavoHash_put(&table, key(name), number(1));
    tavoHash_put(&other, key("c"), number(2));
    tavoHash_put(&other, key("a"), number(1));
    // Only c counts, as both tables have it with different values, and out gets the value of the
    // first table. The key b is missing from the other table and doesn't count. Of the two shared
    // keys only a has the same value in both.
    EXPECT_EQ(tavoHash_diff(&table, &other, &out), 1);
    EXPECT_EQ(tavoHash_same(&table, &other, nullptr), 1);
    EXPECT_EQ(tavoHash_intersect(&other, &table, nullptr), 2);
    t_atom value;
    ASSERT_TRUE(tavoHash_get(&out, key("c"), &value));
    EXPECT_EQ(atom_getlong(&value), 1);

    int count = 0;
    t_atom* atoms = nullptr;
    ASSERT_TRUE(tavoHash_getAtoms(&table, &count, &atoms));
    // Keys and values alternate, so three pairs make six atoms and the third key is at 4.
    ASSERT_EQ(count, 6);
    EXPECT_EQ(atom_getsym(&atoms[4]), gensym("c"));
    // The list from the first call is still there, so the second call gives false and leaves it
    // usable for the lines below.
    EXPECT_FALSE(tavoHash_getAtoms(&table, &count, &atoms));
    tavoHash_clear(&out);
    tavoHash_putAtoms(&out, count, atoms);
    EXPECT_EQ(tavoHash_same(&table, &out, nullptr), 3);
    sysmem_freeptr(atoms);

    // All three entries have the value 1, so out is empty for the copy that follows.
    EXPECT_EQ(tavoHash_removeValue(&out, number(1)), 3);
    tavoHash_copy(&table, &out);
    EXPECT_EQ(table.count, 3) << "copying an empty table changes nothing";
    tavoHash_deinit(&other);
    tavoHash_deinit(&out);
}

TEST(HashArray, MovesTablesAndFreesWhatIsRemoved)
{
    TavoHashTableArray array;
    tavoHashArray_resize(&array, 20);
    for (int i = 0; i < 20; ++i) {
        TavoHashTable* table = tavoHash_new(1);
        tavoHash_put(table, number(i), number(i));
        tavoHashArray_set(&array, i, table);
    }
    // The first move puts table 0 at the end and shifts the others down, so table 19 is at 18. The
    // second brings it to the front: 19, 1 to 18, 0.
    tavoHashArray_move(&array, 0, 19);
    tavoHashArray_move(&array, 18, 0);
    // Removing 17 tables from place 1 on leaves 19, 18, 0. The resize adds an empty place, and the
    // insertion moves 18 and 0 to places 2 and 3.
    tavoHashArray_remove(&array, 1, 17);
    tavoHashArray_resize(&array, 4);
    tavoHashArray_insert(&array, 1, tavoHash_new(1));
    TavoHashTableArray taken;
    // The tables now belong to the other array, which alone is freed at the end.
    tavoHashArray_take(&taken, &array);
    EXPECT_EQ(array.count, 0);
    std::vector<long> kept;
    // Place 1 is left out, because the table inserted there has no entry to read.
    for (const int i : {0, 2, 3})
        kept.push_back(atom_getlong(&begin(*tavoHashArray_get(&taken, i)).entry->key));
    EXPECT_EQ(kept, (std::vector<long>{19, 18, 0}));
    EXPECT_EQ(tavoHashArray_get(&taken, 4), nullptr);
    tavoHashArray_deinit(&taken);
}

}
