// Dictionaries, and the names under which patches share them.
//
// Entries stay in the order in which they came and at one address each, so that atoms handed out stay valid
// while their entry does. Every call holds the dictionary's lock, the one that a transaction holds over
// several. A dictionary counts who made or retained it; the last release frees it.

#include <algorithm>
#include <cstring>
#include <list>
#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <utility>

#include "internal.h"
#include "values.h"

namespace {

// One key with its value. It lives in a list node, which never moves, so a pointer to `value`
// outlasts the adding and erasing of other entries.
struct Entry
{
    t_symbol* key;
    t_atom value; // a list is one atom with an atom array
};

// The list keeps the order and owns the entries; the map only finds them, through iterators into
// the list. Each key stands once in both, so whatever adds or removes an entry must change the two
// together. None of the methods here takes the lock: callers hold it.
struct Entries
{
    std::list<Entry> inOrder;
    std::unordered_map<t_symbol*, std::list<Entry>::iterator> byKey;
    // Recursive, because one thread may take it again: `dictionary_copyatoms` calls
    // `dictionary_getatoms` while it holds the lock, and every call inside a transaction does the
    // same.
    std::recursive_mutex lock;
    // Starts at 1 for the maker, so a dictionary that nobody retained is freed by its first
    // release.
    int owners = 1; // guarded by `ownersLock`

    t_atom* find(t_symbol* key)
    {
        const auto found = byKey.find(key);
        return found == byKey.end() ? nullptr : &found->second->value;
    }

    // Takes over the value without copying what it points to. A key that is already there keeps
    // its place and its address: after setting a, b and a again, the order is still a, b.
    void set(t_symbol* key, const t_atom& value)
    {
        if (t_atom* old = find(key)) {
            // The old value is set aside and freed last, so the entry already holds the new one
            // while the old one goes.
            t_atom replaced = *old;
            *old = value;
            host::freeValue(replaced);
            return;
        }
        inOrder.push_back({key, value});
        byKey[key] = std::prev(inOrder.end());
    }

    // The key must be present, since `found` is used unchecked; `dictionary_deleteentry` looks
    // first. The map's entry goes last, because it holds the iterator that the two steps before it
    // need.
    void erase(t_symbol* key)
    {
        const auto found = byKey.find(key);
        host::freeValue(found->second->value);
        inOrder.erase(found->second);
        byKey.erase(found);
    }

    void clear()
    {
        // The list knows nothing of the objects its atoms point to, so their values are freed
        // before the nodes go.
        for (Entry& entry : inOrder) host::freeValue(entry.value);
        inOrder.clear();
        byKey.clear();
    }
};

}

// The header comes first, so that a pointer to a dictionary also serves as a `t_object*`.
struct dictionary
{
    t_object header;
    Entries entries;
};

namespace {

using Guard = std::lock_guard<std::recursive_mutex>;
std::mutex ownersLock; // so that nobody retains a dictionary that its last owner is releasing

// The free routine of the class. Values are freed first, then the C++ members are destroyed by
// hand, the counterpart of `std::construct_at` in `dictionary_new`; the memory itself isn't
// released here.
void dictionary_free(t_dictionary* d)
{
    d->entries.clear();
    std::destroy_at(&d->entries);
}

t_class* dictionaryClass()
{
    // The initializer of a static local runs once, even when several threads make their first
    // dictionary together, so the class is registered a single time.
    static t_class* registered = [] {
        t_class* c = class_new("dictionary", asMethod(&dictionary_new), asMethod(&dictionary_free),
                               sizeof(dictionary), nullptr, A_CANT, 0);
        class_register(gensym("nobox"), c);
        return c;
    }();
    return registered;
}

// Drops the const, because even a reader must lock the mutex and `find` hands out a changeable
// atom.
Entries& entriesOf(const t_dictionary* d)
{
    return const_cast<t_dictionary*>(d)->entries;
}

// All the append calls end here. An object inside the value is handed over, not copied: the
// dictionary frees it when the entry is replaced, erased or cleared.
t_max_err append(t_dictionary* d, t_symbol* key, const t_atom& value)
{
    if (!d || !key) return MAX_ERR_INVALID_PTR;
    Guard guard(d->entries.lock);
    d->entries.set(key, value);
    return MAX_ERR_NONE;
}

t_max_err appendObject(t_dictionary* d, t_symbol* key, void* value)
{
    t_atom a;
    atom_setobj(&a, value);
    return append(d, key, a);
}

/** The value of an entry; with `single`, the atom of an array of one. Call it with the lock held. */
std::optional<t_atom> valueOf(const t_dictionary* d, t_symbol* key, bool single = true)
{
    const t_atom* value = entriesOf(d).find(key);
    if (!value) return {};
    if (!single || !host::holds(*value, "atomarray")) return *value;
    long ac = 0;
    t_atom* av = nullptr;
    // An array of one stands for its only atom: a list holding just 7 can be read as the number 7,
    // while 7 8 stays an array, which a reader of single values then refuses.
    atomarray_getatoms((t_atomarray*)value->a_w.w_obj, &ac, &av);
    return ac == 1 ? *av : *value;
}

bool isText(const t_atom& a)
{
    return a.a_type == A_SYM || host::holds(a, "string");
}

/** Reads an entry of one kind into the variable, which stays as it is when there is none. */
template <typename Value>
t_max_err get(const t_dictionary* d, t_symbol* key, Value* value, bool (*isKind)(const t_atom&),
              Value (*read)(const t_atom*))
{
    if (!d || !value) return MAX_ERR_INVALID_PTR;
    Guard guard(entriesOf(d).lock);
    const auto found = valueOf(d, key);
    // A missing entry and one of another kind give the same error, so the result alone doesn't
    // tell them apart.
    if (!found || !isKind(*found)) return MAX_ERR_GENERIC;
    *value = read(&*found);
    return MAX_ERR_NONE;
}

// Finds an object of the given class and answers the dictionary's own pointer: the caller gets no
// share in it and must not free it.
t_max_err getObject(const t_dictionary* d, t_symbol* key, t_object** value, const char* classname)
{
    if (!d || !value) return MAX_ERR_INVALID_PTR;
    Guard guard(entriesOf(d).lock);
    // Whoever asks for an atom array must get the array itself. Unwrapping an array of one would
    // leave its only atom, and the class check below would then fail.
    const auto found = valueOf(d, key, std::strcmp(classname, "atomarray") != 0);
    if (!found || !host::holds(*found, classname)) return MAX_ERR_GENERIC;
    *value = found->a_w.w_obj;
    return MAX_ERR_NONE;
}

}

// Binds the dictionary to the symbol "#D" for the length of the call. The former binding is put
// back afterwards, so calls may nest, as when making one box makes another.
void host::withBoxDictionary(t_dictionary* d, const std::function<void()>& call)
{
    t_object*& bound = gensym("#D")->s_thing;
    t_object* outer = std::exchange(bound, (t_object*)d);
    call();
    bound = outer;
}

t_dictionary* dictionary_new(void)
{
    auto* d = (t_dictionary*)object_alloc(dictionaryClass());
    // `object_alloc` provides the memory but runs no C++ constructors, so list, map and mutex are
    // constructed in place before anybody uses them.
    if (d) std::construct_at(&d->entries);
    return d;
}

t_max_err dictionary_clear(t_dictionary* d)
{
    if (!d) return MAX_ERR_INVALID_PTR;
    Guard guard(d->entries.lock);
    d->entries.clear();
    return MAX_ERR_NONE;
}

long dictionary_hasentry(const t_dictionary* d, t_symbol* key)
{
    if (!d) return 0;
    Guard guard(entriesOf(d).lock);
    return entriesOf(d).find(key) != nullptr;
}

t_max_err dictionary_deleteentry(t_dictionary* d, t_symbol* key)
{
    if (!d) return MAX_ERR_INVALID_PTR;
    Guard guard(d->entries.lock);
    // `erase` relies on the key being there, so an unknown one is turned away here with an error.
    if (!d->entries.find(key)) return MAX_ERR_GENERIC;
    d->entries.erase(key);
    return MAX_ERR_NONE;
}

t_max_err dictionary_appendlong(t_dictionary* d, t_symbol* key, t_atom_long value)
{
    t_atom a;
    atom_setlong(&a, value);
    return append(d, key, a);
}

t_max_err dictionary_appendfloat(t_dictionary* d, t_symbol* key, double value)
{
    t_atom a;
    atom_setfloat(&a, value);
    return append(d, key, a);
}

t_max_err dictionary_appendsym(t_dictionary* d, t_symbol* key, t_symbol* value)
{
    t_atom a;
    atom_setsym(&a, value);
    return append(d, key, a);
}

// The text becomes a string object rather than a symbol; `isText` accepts both, so
// `dictionary_getstring` reads either.
t_max_err dictionary_appendstring(t_dictionary* d, t_symbol* key, const char* value)
{
    return appendObject(d, key, string_new(value));
}

t_max_err dictionary_appendatom(t_dictionary* d, t_symbol* key, const t_atom* value)
{
    if (!value) return MAX_ERR_INVALID_PTR;
    return append(d, key, *value);
}

// Stores an atom array whatever the count, even for one atom. `valueOf` hides that from those who
// ask for a single value, but `dictionary_getatom` answers the array.
t_max_err dictionary_appendatoms(t_dictionary* d, t_symbol* key, long ac, const t_atom* av)
{
    return appendObject(d, key, atomarray_new(ac, av));
}

t_max_err dictionary_appendatomarray(t_dictionary* d, t_symbol* key, t_object* array)
{
    return appendObject(d, key, array);
}

t_max_err dictionary_appenddictionary(t_dictionary* d, t_symbol* key, t_object* value)
{
    return appendObject(d, key, value);
}

t_max_err dictionary_getlong(const t_dictionary* d, t_symbol* key, t_atom_long* value)
{
    return get(d, key, value, &host::isNumber, &atom_getlong);
}

t_max_err dictionary_getfloat(const t_dictionary* d, t_symbol* key, double* value)
{
    return get(d, key, value, &host::isNumber, &atom_getfloat);
}

t_max_err dictionary_getsym(const t_dictionary* d, t_symbol* key, t_symbol** value)
{
    return get(d, key, value, &isText, &atom_getsym);
}

t_max_err dictionary_getstring(const t_dictionary* d, t_symbol* key, const char** value)
{
    // The plus turns the lambda into a plain function pointer, without which the template couldn't
    // deduce `Value`. The text answered belongs to the symbol or to the entry's string object, so
    // it isn't the caller's to free.
    return get(
        d, key, value, &isText, +[](const t_atom* a) -> const char* {
            return a->a_type == A_SYM ? a->a_w.w_sym->s_name : string_getptr((t_string*)a->a_w.w_obj);
        });
}

t_max_err dictionary_getatom(const t_dictionary* d, t_symbol* key, t_atom* value)
{
    if (!d || !value) return MAX_ERR_INVALID_PTR;
    Guard guard(entriesOf(d).lock);
    const auto found = valueOf(d, key, false);
    if (!found) return MAX_ERR_GENERIC;
    *value = *found;
    return MAX_ERR_NONE;
}

// Answers addresses inside the dictionary, either the array's own atoms or the entry's single atom
// with a count of 1. The lock is gone on return, so a caller that shares the dictionary with other
// threads needs a transaction around the call and the use of the atoms, or `dictionary_copyatoms`.
t_max_err dictionary_getatoms(const t_dictionary* d, t_symbol* key, long* ac, t_atom** av)
{
    if (!d || !ac || !av) return MAX_ERR_INVALID_PTR;
    Guard guard(entriesOf(d).lock);
    t_atom* value = entriesOf(d).find(key);
    if (!value) return MAX_ERR_GENERIC;
    if (host::holds(*value, "atomarray")) return atomarray_getatoms((t_atomarray*)value->a_w.w_obj, ac, av);
    *ac = 1;
    *av = value;
    return MAX_ERR_NONE;
}

// Works in two ways. With `*av` NULL it allocates the atoms, which the caller then frees;
// otherwise `*ac` says how many fit into the caller's array. With room for 2 and a list of 5, it
// copies 2, sets `*ac` to 2 and reports no error. Objects in the atoms are shared with the
// dictionary, not cloned.
t_max_err dictionary_copyatoms(const t_dictionary* d, t_symbol* key, long* ac, t_atom** av)
{
    if (!d || !ac || !av) return MAX_ERR_INVALID_PTR;
    Guard guard(entriesOf(d).lock);
    long count = 0;
    t_atom* atoms = nullptr;
    if (const t_max_err error = dictionary_getatoms(d, key, &count, &atoms)) return error;
    if (!*av) {
        *av = (t_atom*)sysmem_newptr(std::max(count, 1L) * (long)sizeof(t_atom));
        if (!*av) return MAX_ERR_OUT_OF_MEM;
        *ac = count;
    }
    *ac = std::min(*ac, count);
    std::copy_n(atoms, *ac, *av);
    return MAX_ERR_NONE;
}

t_max_err dictionary_getatomarray(const t_dictionary* d, t_symbol* key, t_object** value)
{
    return getObject(d, key, value, "atomarray");
}

t_max_err dictionary_getdictionary(const t_dictionary* d, t_symbol* key, t_object** value)
{
    return getObject(d, key, value, "dictionary");
}

// Allocates an array of the keys in their order, to be given back through `dictionary_freekeys`.
// It has room for at least one key, so an empty dictionary yields a count of 0 and still a pointer
// to free.
t_max_err dictionary_getkeys(const t_dictionary* d, long* count, t_symbol*** keys)
{
    if (!d || !count || !keys) return MAX_ERR_INVALID_PTR;
    Guard guard(entriesOf(d).lock);
    const auto& inOrder = entriesOf(d).inOrder;
    *keys = (t_symbol**)sysmem_newptr((long)(std::max<size_t>(inOrder.size(), 1) * sizeof(t_symbol*)));
    if (!*keys) return MAX_ERR_OUT_OF_MEM;
    *count = (long)inOrder.size();
    std::ranges::transform(inOrder, *keys, &Entry::key);
    return MAX_ERR_NONE;
}

t_max_err dictionary_getkeys_ordered(const t_dictionary* d, long* count, t_symbol*** keys)
{
    return dictionary_getkeys(d, count, keys);
}

void dictionary_freekeys(t_dictionary*, long, t_symbol** keys)
{
    sysmem_freeptr(keys);
}

t_max_err dictionary_clone_to_existing(const t_dictionary* d, t_dictionary* copy)
{
    if (!d || !copy) return MAX_ERR_INVALID_PTR;
    // Without this, cloning a dictionary onto itself would clear the source before it is read.
    if (d == copy) return MAX_ERR_NONE;
    // Takes both locks without risk of deadlock, even when another thread clones the same two
    // dictionaries the other way round.
    std::scoped_lock both(entriesOf(d).lock, copy->entries.lock);
    copy->entries.clear();
    for (const Entry& entry : entriesOf(d).inOrder)
        copy->entries.set(entry.key, host::copyValue(entry.value));
    return MAX_ERR_NONE;
}

// Locks nest, and each needs its own unlock, made on the same thread. Until then other threads
// wait in any call on this dictionary that takes its lock.
t_max_err dictionary_transaction_lock(t_dictionary* d)
{
    if (!d) return MAX_ERR_INVALID_PTR;
    d->entries.lock.lock();
    return MAX_ERR_NONE;
}

t_max_err dictionary_transaction_unlock(t_dictionary* d)
{
    if (!d) return MAX_ERR_INVALID_PTR;
    d->entries.lock.unlock();
    return MAX_ERR_NONE;
}

// Names

t_dictionary* dictobj_register(t_dictionary* d, t_symbol** name)
{
    if (!d || !name) return nullptr;
    // A missing or empty name is replaced by a unique one, which the caller finds in `*name`.
    if (!*name || !*(*name)->s_name) *name = symbol_unique();
    return (t_dictionary*)object_register(gensym("dictionary"), *name, d);
}

// Finding and counting happen under one lock, so the dictionary can't be freed between them. Each
// one found must be given back with `dictobj_release`.
t_dictionary* dictobj_findregistered_retain(t_symbol* name)
{
    const std::lock_guard guard(ownersLock);
    auto* d = (t_dictionary*)object_findregistered(gensym("dictionary"), name);
    if (d) d->entries.owners++;
    return d;
}

// For a dictionary that was retained once, the first release brings the count from 2 to 1 and
// leaves it alone; the second brings it to 0 and frees it.
t_max_err dictobj_release(t_dictionary* d)
{
    if (!d) return MAX_ERR_INVALID_PTR;
    {
        const std::lock_guard guard(ownersLock);
        if (--d->entries.owners > 0) return MAX_ERR_NONE;
        while (dictobj_namefromptr(d)) object_unregister(d);
    }
    // Freed only after `ownersLock` is let go. That mutex isn't recursive, so a free that led to
    // another release would otherwise wait for itself. By now no name leads here any more.
    return object_free(d);
}

t_symbol* dictobj_namefromptr(t_dictionary* d)
{
    t_symbol *space = nullptr, *name = nullptr;
    return object_findregisteredbyptr(&space, &name, d) == MAX_ERR_NONE ? name : nullptr;
}

t_max_err dictobj_dictionaryfromstring(t_dictionary** d, const char* text, int str_is_already_json,
                                       char* errorstring)
{
    if (!d || !text) return MAX_ERR_INVALID_PTR;
    std::string json = text;
    const size_t start = json.find_first_not_of(" \t\r\n");
    // Text without outer braces gets them: `"a" : 1` is read as `{"a" : 1}`, and blank text as an
    // empty dictionary. With `str_is_already_json` set, the text is parsed as it is.
    if (!str_is_already_json && (start == std::string::npos || json[start] != '{')) json = "{" + json + "}";
    std::string error;
    *d = host::fromJson(json, error);
    // The caller's buffer must have room for 2048 characters; a longer error is cut.
    if (errorstring) strncpy_zero(errorstring, error.c_str(), 2048);
    return *d ? MAX_ERR_NONE : MAX_ERR_GENERIC;
}

char* dictobj_dictionarytostring(const t_dictionary* d)
{
    if (!d) return nullptr;
    const std::string json = host::toJson(d);
    // One byte more than the text, for the closing zero that is copied along. The caller frees the
    // memory.
    auto* text = (char*)sysmem_newptr((long)json.size() + 1);
    if (text) std::memcpy(text, json.c_str(), json.size() + 1);
    return text;
}

// Answers the first dictionary among the atoms, or NULL. It isn't retained, so it is good only as
// long as whoever holds it keeps it.
t_dictionary* object_dictionaryarg(long ac, const t_atom* av)
{
    for (long i = 0; i < ac; i++)
        if (host::holds(av[i], "dictionary")) return (t_dictionary*)av[i].a_w.w_obj;
    return nullptr;
}
