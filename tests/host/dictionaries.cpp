// Dictionaries and JSON, as far as no patch script shows them: what getters leave alone, who frees what, and
// kinds that survive a round trip.

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "host/src/control.h"

namespace {

// A failed parse is reported with the parser's own text, but the test goes on with a null pointer.
// A dictionary that was made belongs to the caller, who ends it with object_free.
t_dictionary* fromText(const std::string& json)
{
    t_dictionary* d = nullptr;
    char problem[2048];
    EXPECT_EQ(dictobj_dictionaryfromstring(&d, json.c_str(), 1, problem), MAX_ERR_NONE) << problem;
    return d;
}

// The text comes in a buffer that the caller has to free, so it is copied into a string first.
std::string toText(const t_dictionary* d)
{
    char* json = dictobj_dictionarytostring(d);
    const std::string text = json;
    sysmem_freeptr(json);
    return text;
}

// The atom is copied out, but an object it refers to still belongs to the dictionary. An index at
// or past the count gives a zeroed atom instead of a read beyond the array.
t_atom atomAt(const t_dictionary* d, const char* key, long index)
{
    long ac = 0;
    t_atom* av = nullptr;
    dictionary_getatoms(d, gensym(key), &ac, &av);
    return index < ac ? av[index] : t_atom{};
}

}

TEST(Dictionary, GettersConvertNumbersAndLeaveTheVariableAloneOtherwise)
{
    t_dictionary* d = fromText(R"({"float": 2.75, "long": 3, "text": "x", "one": [7], "two": [1, 2]})");
    // None of these starting values occurs in the dictionary, so a getter that fails but writes
    // anyway is noticed.
    t_atom_long n = -1;
    double f = -1;
    t_symbol* s = gensym("before");

    for (const char* key : {"missing", "text", "two"}) {
        EXPECT_NE(dictionary_getlong(d, gensym(key), &n), MAX_ERR_NONE) << key;
        EXPECT_NE(dictionary_getfloat(d, gensym(key), &f), MAX_ERR_NONE) << key;
    }
    EXPECT_NE(dictionary_getsym(d, gensym("long"), &s), MAX_ERR_NONE);
    EXPECT_EQ(n, -1);
    EXPECT_EQ(f, -1);
    EXPECT_EQ(s, gensym("before"));

    // A float is cut, not rounded, on its way to a long: 2.75 gives 2.
    EXPECT_EQ(dictionary_getlong(d, gensym("float"), &n), MAX_ERR_NONE);
    EXPECT_EQ(dictionary_getfloat(d, gensym("long"), &f), MAX_ERR_NONE);
    EXPECT_EQ(n, 2);
    EXPECT_EQ(f, 3);
    // An array of one value counts as that value, whereas "two" above was refused.
    dictionary_getlong(d, gensym("one"), &n);
    EXPECT_EQ(n, 7);
    object_free(d);
}

TEST(Dictionary, OwnsWhatIsInIt)
{
    t_dictionary* d = dictionary_new();
    t_atomarray* inner = atomarray_new(0, nullptr);
    t_atom a;
    atom_setobj(&a, inner);
    dictionary_appendatoms(d, gensym("list"), 1, &a);
    t_dictionary* copy = dictionary_new();
    dictionary_clone_to_existing(d, copy);

    // Appending under a key that is taken replaces its value and frees the old one. The clone made
    // before has an array of its own, so it still prints the empty list.
    dictionary_appendlong(d, gensym("list"), 1);
    EXPECT_FALSE(object_islive(inner));
    EXPECT_EQ(toText(copy), R"({"list": [[]]})");

    t_dictionary* nested = dictionary_new();
    dictionary_appenddictionary(d, gensym("nested"), (t_object*)nested);
    // This frees the nested dictionary too, so the test must not free it itself.
    object_free(d);
    EXPECT_FALSE(object_islive(nested));
    object_free(copy);
}

TEST(Dictionary, AtomsStayWhereTheyAreWhileTheirEntryDoes)
{
    t_dictionary* d = dictionary_new();
    dictionary_appendlong(d, gensym("first"), 5);
    long ac = 0;
    t_atom* av = nullptr;
    dictionary_getatoms(d, gensym("first"), &ac, &av);
    // av points into the dictionary's own storage. A thousand more entries and the end of another
    // one must neither move nor free the atoms of "first".
    for (int i = 0; i < 1000; i++) dictionary_appendlong(d, gensym(std::to_string(i).c_str()), i);
    dictionary_deleteentry(d, gensym("0"));
    EXPECT_EQ(atom_getlong(av), 5);
    object_free(d);
}

TEST(Dictionary, LivesUntilTheLastReleases)
{
    t_symbol* name = gensym("shared");
    t_dictionary* d = dictionary_new();
    dictobj_register(d, &name);
    EXPECT_EQ(dictobj_findregistered_retain(name), d);
    // The name holds no reference of its own: one came with dictionary_new and one with the retain
    // above, so the second release frees the dictionary and its name.
    dictobj_release(d);
    EXPECT_TRUE(object_islive(d));
    dictobj_release(d);
    EXPECT_FALSE(object_islive(d));
    EXPECT_EQ(dictobj_findregistered_retain(name), nullptr);
}

TEST(Json, KindsAndValuesSurviveARoundTrip)
{
    // Each value can go wrong in its own way: the largest long loses digits as a double, 1.0
    // without its point comes back as a long, and "5" without quotes as a number. null is kept as
    // a float that is NaN.
    const std::string json =
        R"({"a": [9223372036854775807, 1.0, 0.10000000149011612, 1.0e+300, null, "5", ""]})";
    t_dictionary* d = fromText(json);
    EXPECT_EQ(toText(d), json);
    EXPECT_EQ(atomAt(d, "a", 0).a_type, A_LONG);
    EXPECT_EQ(atomAt(d, "a", 1).a_type, A_FLOAT);
    EXPECT_TRUE(std::isnan(atomAt(d, "a", 4).a_w.w_float));
    EXPECT_EQ(atomAt(d, "a", 5).a_type, A_SYM);
    object_free(d);
}

TEST(Json, TextsInArraysWithinArraysAreStringObjects)
{
    t_dictionary* d = fromText(R"({"a": ["outer", ["inner"]]})");
    EXPECT_EQ(atomAt(d, "a", 0).a_type, A_SYM);
    const t_atom array = atomAt(d, "a", 1);
    long ac = 0;
    t_atom* av = nullptr;
    atomarray_getatoms((t_atomarray*)atom_getobj(&array), &ac, &av);
    ASSERT_EQ(ac, 1);
    // One level further in, a text becomes a string object instead of a symbol, but atom_getsym
    // reads both alike.
    EXPECT_EQ(object_classname(atom_getobj(av)), gensym("string"));
    EXPECT_EQ(atom_getsym(av), gensym("inner"));
    object_free(d);
}

TEST(Json, BadTextsGiveAnErrorAndNoDictionary)
{
    // The brackets match, so only the depth of 100000 arrays can be the reason to refuse this
    // text.
    const std::string deep = "{\"a\": " + std::string(100000, '[') + std::string(100000, ']') + "}";
    for (const std::string& text :
         {std::string("{"), std::string("[1]"), std::string("{\"a\": \"\xff\"}"), deep}) {
        t_dictionary* d = nullptr;
        char problem[2048] = "";
        EXPECT_NE(dictobj_dictionaryfromstring(&d, text.c_str(), 1, problem), MAX_ERR_NONE);
        EXPECT_EQ(d, nullptr);
        EXPECT_STRNE(problem, "");
    }
}
