// Buffer info and the attributes of buffers, put into fresh containers and read back.

#include "core/container/info.h"

#include "core/container/buffers.h"
#include "tests/core/containerFixture.h"

TEST(ContainerInfo, entriesKeepTheirPlaces)
{
    ContainerPtr container = makeContainer();
    TavoContainer* c = container.get();
    t_symbol *a = gensym("a"), *b = gensym("b"), *k = gensym("k");
    const t_atom one = tavoAtom_fromLong(1), half = tavoAtom_fromFloat(2.5), text = tavoAtom_fromSym(k);
    tavoContainer_setBufferInfo(c, 0, a, &one);
    tavoContainer_setBufferInfo(c, 0, b, &half);
    // Replaces the entry at place 0, key and value, so a = 1 becomes k = k while b stays behind
    // it.
    tavoContainer_setBufferInfoAtIndex(c, 0, 0, k, &text);
    // There are two entries, so place 2 doesn't exist and nothing is added, as the count of 4
    // atoms below shows.
    tavoContainer_setBufferInfoAtIndex(c, 0, 2, a, &text);

    int count = 0;
    t_atom* atoms = nullptr;
    // Each entry gives two atoms, its key and then its value. The atoms begin as null, so this
    // call allocates them and the caller has to free them.
    ASSERT_EQ(tavoContainer_getBufferInfoAtoms(c, &count, &atoms, 0), 1);
    ASSERT_EQ(count, 4);
    EXPECT_EQ(atom_getsym(atoms), k);
    EXPECT_EQ(atom_getsym(atoms + 1), k);
    EXPECT_EQ(atom_getsym(atoms + 2), b);
    EXPECT_EQ(atom_getfloat(atoms + 3), 2.5);
    // Answers 0 when it is handed atoms that are there already; the one sysmem_freeptr() below
    // belongs to the first call.
    EXPECT_EQ(tavoContainer_getBufferInfoAtoms(c, &count, &atoms, 0), 0);
    sysmem_freeptr(atoms);

    int number = 0;
    double real = 0;
    t_symbol *key = nullptr, *word = nullptr;
    t_atom value;
    // A float read as a long is cut to 2. Between numbers and symbols nothing is converted, so the
    // look-ups of b as a symbol and k as a long answer 0.
    EXPECT_EQ(tavoContainer_getBufferInfoLong(c, b, &number, 0), 1);
    EXPECT_EQ(number, 2);
    EXPECT_EQ(tavoContainer_getBufferInfoFloat(c, b, &real, 0), 1);
    EXPECT_EQ(real, 2.5);
    EXPECT_EQ(tavoContainer_getBufferInfoSym(c, b, &word, 0), 0);
    EXPECT_EQ(tavoContainer_getBufferInfoLong(c, k, &number, 0), 0);
    EXPECT_EQ(tavoContainer_getBufferInfoAtIndex(c, 1, &key, &value, 0), 1);
    EXPECT_EQ(key, b);
    // A null key removes the entry at a place, and a null value removes the entry of a key.
    // Together they empty the table.
    tavoContainer_setBufferInfoAtIndex(c, 0, 0, nullptr, nullptr);
    tavoContainer_setBufferInfo(c, 0, b, nullptr);
    EXPECT_EQ(tavoContainer_getBufferInfo(c, b, &value, 0), 0);
    EXPECT_EQ(tavoContainer_getBufferInfoTable(c, 0)->count, 0);
}

TEST(ContainerInfo, unknownBuffersHaveNone)
{
    ContainerPtr container = makeContainer();
    const t_atom one = tavoAtom_fromLong(1);
    t_atom value;
    // One index on either side of the only buffer. Unlike tavoContainer_getTrack(), info doesn't
    // fall back to the nearest buffer.
    for (const int buffer : {-1, 1}) {
        tavoContainer_setBufferInfo(container.get(), buffer, gensym("a"), &one);
        tavoContainer_clearBufferInfo(container.get(), buffer);
        EXPECT_EQ(tavoContainer_getBufferInfo(container.get(), gensym("a"), &value, buffer), 0);
    }
    EXPECT_EQ(tavoContainer_getBufferInfoTable(container.get(), 0)->count, 0);
}

TEST(ContainerInfo, attributesOfARequest)
{
    ContainerPtr container = makeContainer();
    tavoContainer_addBuffer(container.get(), gensym("taken"));
    TavoBufferAttrs attrs;
    tavoBufferAttrs_init(&attrs);
    // Buffer 1 has this name already, so buffer 0 must stay unnamed. The info of the same request
    // is applied all the same.
    attrs.name = gensym("taken");
    tavoHash_put(&attrs.info, tavoAtom_fromSym(gensym("a")), tavoAtom_fromLong(5));
    tavoContainer_applyBufferAttrs(container.get(), 0, &attrs);
    EXPECT_EQ(tavoContainer_getBufferName(container.get(), 0), nullptr);
    t_atom number;
    ASSERT_EQ(tavoContainer_getBufferInfo(container.get(), gensym("a"), &number, 0), 1);
    EXPECT_EQ(atom_getlong(&number), 5);
    tavoBufferAttrs_deinit(&attrs);
}
