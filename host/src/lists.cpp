// Atom arrays, strings and lists of pointers: small objects of the name space "nobox".
//
// The records come zeroed from object_alloc, so the containers in them are constructed and destroyed by hand.
// An atom array owns the data objects among its atoms.

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "internal.h"
#include "values.h"

// Provides three small data classes and the rules for copying and freeing values kept in atoms.
// Each constructor gets its class from a function that makes it on first use, allocates the object
// and then builds its container, which the class's free routine ends. Values are told apart by the
// class of their object, and atom arrays rely on this to free nested data. A list of pointers
// instead frees the live objects that it still holds.
struct atomarray
{
    t_object header;
    std::vector<t_atom> atoms;
};

struct string
{
    t_object header;
    std::string text;
};

struct linklist
{
    t_object header;
    std::vector<void*> items;
};

namespace {

t_class* newDataClass(const char* name, method create, method destroy, size_t size)
{
    // callNew fails on an argument of type A_CANT, so these classes are made through their C
    // functions and not from atoms.
    t_class* c = class_new(name, create, destroy, (long)size, nullptr, A_CANT, 0);
    class_register(gensym("nobox"), c);
    return c;
}

void freeAtoms(std::vector<t_atom>& atoms)
{
    for (t_atom& a : atoms) host::freeValue(a);
    atoms.clear();
}

void atomarray_free(t_atomarray* x)
{
    // Destroying the vector alone would leave the data objects behind, as an atom doesn't free
    // what it points to.
    freeAtoms(x->atoms);
    std::destroy_at(&x->atoms);
}

void string_free(t_string* x)
{
    std::destroy_at(&x->text);
}

void linklist_free(t_linklist* x)
{
    // Items can be any pointers, so only live objects are freed. One that is listed twice is no
    // longer live at its second turn.
    for (void* item : x->items)
        if (host::isLive(item)) object_free(item);
    std::destroy_at(&x->items);
}

t_class* atomarrayClass()
{
    static t_class* c =
        newDataClass("atomarray", asMethod(&atomarray_new), asMethod(&atomarray_free), sizeof(atomarray));
    return c;
}

t_class* stringClass()
{
    static t_class* c = newDataClass("string", asMethod(&string_new), asMethod(&string_free), sizeof(string));
    return c;
}

t_class* linklistClass()
{
    static t_class* c =
        newDataClass("linklist", asMethod(&linklist_new), asMethod(&linklist_free), sizeof(linklist));
    return c;
}

bool isIndex(const t_linklist* x, long index)
{
    return x && index >= 0 && (size_t)index < x->items.size();
}

}

void host::registerLists()
{
    atomarrayClass();
    stringClass();
    linklistClass();
}

bool host::holds(const t_atom& a, const char* classname)
{
    // Liveness is asked first, since object_classname needs an object that still exists.
    return a.a_type == A_OBJ && isLive(a.a_w.w_obj) && object_classname(a.a_w.w_obj) == gensym(classname);
}

t_atom host::copyValue(const t_atom& a)
{
    // Objects of other classes stay shared with the original. Arrays are copied element by
    // element, so a list in a list gets new objects at every level.
    t_atom copy = a;
    if (holds(a, "atomarray")) {
        t_atomarray* array = atomarray_new(0, nullptr);
        for (const t_atom& element : ((t_atomarray*)a.a_w.w_obj)->atoms)
            array->atoms.push_back(copyValue(element));
        atom_setobj(&copy, array);
    } else if (holds(a, "string")) {
        atom_setobj(&copy, string_new(string_getptr((t_string*)a.a_w.w_obj)));
    } else if (holds(a, "dictionary")) {
        t_dictionary* d = dictionary_new();
        dictionary_clone_to_existing((t_dictionary*)a.a_w.w_obj, d);
        atom_setobj(&copy, d);
    }
    return copy;
}

void host::freeValue(t_atom& a)
{
    if (holds(a, "atomarray") || holds(a, "string"))
        object_free(a.a_w.w_obj);
    else if (holds(a, "dictionary"))
        dictobj_release((t_dictionary*)a.a_w.w_obj);
    // An emptied atom holds nothing, so a second call does nothing. Objects of other classes are
    // only forgotten, not freed.
    a = {};
}

// Atom arrays

t_atomarray* atomarray_new(long ac, const t_atom* av)
{
    auto* x = (t_atomarray*)object_alloc(atomarrayClass());
    if (!x) return nullptr;
    std::construct_at(&x->atoms);
    // Data objects among the atoms now belong to the array, so the caller must not free them.
    atomarray_appendatoms(x, ac, av);
    return x;
}

t_max_err atomarray_setatoms(t_atomarray* x, long ac, const t_atom* av)
{
    if (!x) return MAX_ERR_INVALID_PTR;
    // This frees the old data objects and empties the storage, so `av` must not be what
    // atomarray_getatoms gave for the same array.
    atomarray_clear(x);
    atomarray_appendatoms(x, ac, av);
    return MAX_ERR_NONE;
}

// Gives out the array's own storage, valid until the array is changed or freed.
t_max_err atomarray_getatoms(t_atomarray* x, long* ac, t_atom** av)
{
    if (!x || !ac || !av) return MAX_ERR_INVALID_PTR;
    *ac = (long)x->atoms.size();
    *av = x->atoms.data();
    return MAX_ERR_NONE;
}

// With `*av` NULL the copy is allocated, and the caller frees it with sysmem_freeptr. Otherwise
// `*ac` says how many atoms fit: of 6 atoms, room for 4 gets 4 and room for 10 gets 6. Data
// objects still belong to the array.
t_max_err atomarray_copyatoms(t_atomarray* x, long* ac, t_atom** av)
{
    if (!x || !ac || !av) return MAX_ERR_INVALID_PTR;
    const long size = (long)x->atoms.size();
    if (!*av) {
        *av = (t_atom*)sysmem_newptr(std::max(size, 1L) * (long)sizeof(t_atom));
        if (!*av) return MAX_ERR_OUT_OF_MEM;
        *ac = size;
    }
    *ac = std::min(*ac, size);
    std::copy_n(x->atoms.begin(), *ac, *av);
    return MAX_ERR_NONE;
}

void atomarray_appendatom(t_atomarray* x, const t_atom* a)
{
    if (x && a) x->atoms.push_back(*a);
}

void atomarray_appendatoms(t_atomarray* x, long ac, const t_atom* av)
{
    if (x && av && ac > 0) x->atoms.insert(x->atoms.end(), av, av + ac);
}

void atomarray_clear(t_atomarray* x)
{
    if (x) freeAtoms(x->atoms);
}

// Strings

t_string* string_new(const char* text)
{
    auto* x = (t_string*)object_alloc(stringClass());
    if (x) std::construct_at(&x->text, text ? text : "");
    return x;
}

const char* string_getptr(t_string* x)
{
    return x ? x->text.c_str() : "";
}

// Lists of pointers

t_linklist* linklist_new(void)
{
    auto* x = (t_linklist*)object_alloc(linklistClass());
    if (x) std::construct_at(&x->items);
    return x;
}

t_atom_long linklist_getsize(t_linklist* x)
{
    return x ? (t_atom_long)x->items.size() : 0;
}

// Returns the item's index, 0 for the first, or -1 without a list.
t_atom_long linklist_append(t_linklist* x, void* item)
{
    if (!x) return -1;
    x->items.push_back(item);
    return (t_atom_long)x->items.size() - 1;
}

void* linklist_getindex(t_linklist* x, long index)
{
    return isIndex(x, index) ? x->items[index] : nullptr;
}

t_atom_long linklist_objptr2index(t_linklist* x, void* item)
{
    if (!x) return -1;
    const auto found = std::ranges::find(x->items, item);
    return found == x->items.end() ? -1 : found - x->items.begin();
}

// The item isn't freed, and later ones move down: once index 1 is removed, the item from 2 is at
// 1.
t_max_err linklist_chuckindex(t_linklist* x, long index)
{
    if (!isIndex(x, index)) return MAX_ERR_GENERIC;
    x->items.erase(x->items.begin() + index);
    return MAX_ERR_NONE;
}

t_max_err linklist_chuckobject(t_linklist* x, void* item)
{
    // An item that isn't in the list gives -1, which linklist_chuckindex rejects with an error.
    return linklist_chuckindex(x, (long)linklist_objptr2index(x, item));
}

void linklist_chuck(t_linklist* x)
{
    if (!x) return;
    // With the items gone, linklist_free finds nothing to free, so the objects outlive the list.
    x->items.clear();
    object_free(x);
}
