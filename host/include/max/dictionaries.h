// Dictionaries, lists of atoms and of objects, strings, and their JSON form.
//
// A dictionary keeps its entries in the order in which they came. Appending an entry that is there replaces
// its value in place. A getter leaves the variable alone and answers an error when the entry is absent or of
// another kind (numbers convert, and an array of one atom counts as that atom). Dictionaries and atom arrays
// own the dictionaries, atom arrays and strings in them: these are freed with what holds them.
//
// A text that comes from JSON is a symbol when it is an entry's value or stands in an entry's list. Deeper,
// in arrays within arrays, it is a string object: embedded data would make symbols without end. atom_getsym
// takes both.
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct dictionary t_dictionary;
typedef struct atomarray t_atomarray;
typedef struct linklist t_linklist;
typedef struct string t_string;

t_dictionary* dictionary_new(void);
t_max_err dictionary_clear(t_dictionary* d);
long dictionary_hasentry(const t_dictionary* d, t_symbol* key);
t_max_err dictionary_deleteentry(t_dictionary* d, t_symbol* key);

t_max_err dictionary_appendlong(t_dictionary* d, t_symbol* key, t_atom_long value);
t_max_err dictionary_appendfloat(t_dictionary* d, t_symbol* key, double value);
t_max_err dictionary_appendsym(t_dictionary* d, t_symbol* key, t_symbol* value);
t_max_err dictionary_appendstring(t_dictionary* d, t_symbol* key, const char* value);
t_max_err dictionary_appendatom(t_dictionary* d, t_symbol* key, const t_atom* value);
t_max_err dictionary_appendatoms(t_dictionary* d, t_symbol* key, long ac, const t_atom* av);
t_max_err dictionary_appendatomarray(t_dictionary* d, t_symbol* key, t_object* array);
t_max_err dictionary_appenddictionary(t_dictionary* d, t_symbol* key, t_object* value);

t_max_err dictionary_getlong(const t_dictionary* d, t_symbol* key, t_atom_long* value);
t_max_err dictionary_getfloat(const t_dictionary* d, t_symbol* key, double* value);
t_max_err dictionary_getsym(const t_dictionary* d, t_symbol* key, t_symbol** value);
/** The text lives as long as the entry. */
t_max_err dictionary_getstring(const t_dictionary* d, t_symbol* key, const char** value);
/** An entry of several atoms answers one atom with an atom array. */
t_max_err dictionary_getatom(const t_dictionary* d, t_symbol* key, t_atom* value);
/** The dictionary owns the atoms. */
t_max_err dictionary_getatoms(const t_dictionary* d, t_symbol* key, long* ac, t_atom** av);
/** Copies the atoms; allocates when *av is NULL. */
t_max_err dictionary_copyatoms(const t_dictionary* d, t_symbol* key, long* ac, t_atom** av);
t_max_err dictionary_getatomarray(const t_dictionary* d, t_symbol* key, t_object** value);
t_max_err dictionary_getdictionary(const t_dictionary* d, t_symbol* key, t_object** value);

/** The keys in the order of the entries, with either function. Free them with dictionary_freekeys. */
t_max_err dictionary_getkeys(const t_dictionary* d, long* count, t_symbol*** keys);
t_max_err dictionary_getkeys_ordered(const t_dictionary* d, long* count, t_symbol*** keys);
void dictionary_freekeys(t_dictionary* d, long count, t_symbol** keys);

/** Gives the other dictionary copies of all entries, nested ones too, in place of its own. */
t_max_err dictionary_clone_to_existing(const t_dictionary* d, t_dictionary* copy);
/** Locks the dictionary while one thread reads and writes several entries. The lock is recursive. */
t_max_err dictionary_transaction_lock(t_dictionary* d);
t_max_err dictionary_transaction_unlock(t_dictionary* d);

/** Named dictionaries live in the registry's name space "dictionary". If the name is NULL or empty, the
    dictionary gets a new one, which is written to `name`. Answers the dictionary that has the name
    afterwards. */
t_dictionary* dictobj_register(t_dictionary* d, t_symbol** name);
t_dictionary* dictobj_findregistered_retain(t_symbol* name);
/** Releases a dictionary that the caller made or retained. The last release frees it. */
t_max_err dictobj_release(t_dictionary* d);
t_symbol* dictobj_namefromptr(t_dictionary* d);
/** JSON text to a new dictionary, or an error and its text in `errorstring` (2048 bytes, may be NULL). With
    `str_is_already_json` 0 the outer braces may be missing. */
t_max_err dictobj_dictionaryfromstring(t_dictionary** d, const char* text, int str_is_already_json,
                                       char* errorstring);
/** The JSON text; the caller frees it with sysmem_freeptr. */
char* dictobj_dictionarytostring(const t_dictionary* d);
/** The box's dictionary among the arguments of a class that is made from one, or NULL. */
t_dictionary* object_dictionaryarg(long ac, const t_atom* av);

t_atomarray* atomarray_new(long ac, const t_atom* av);
t_max_err atomarray_setatoms(t_atomarray* x, long ac, const t_atom* av);
/** The array owns the atoms. */
t_max_err atomarray_getatoms(t_atomarray* x, long* ac, t_atom** av);
/** Copies the atoms; allocates when *av is NULL. */
t_max_err atomarray_copyatoms(t_atomarray* x, long* ac, t_atom** av);
void atomarray_appendatom(t_atomarray* x, const t_atom* a);
void atomarray_appendatoms(t_atomarray* x, long ac, const t_atom* av);
void atomarray_clear(t_atomarray* x);

/** A list of pointers. object_free frees the list and its items, which are objects. */
t_linklist* linklist_new(void);
t_atom_long linklist_getsize(t_linklist* x);
/** The item's index. */
t_atom_long linklist_append(t_linklist* x, void* item);
void* linklist_getindex(t_linklist* x, long index);
/** -1 when the item is not there. */
t_atom_long linklist_objptr2index(t_linklist* x, void* item);
/** Take an item out of the list without freeing it. */
t_max_err linklist_chuckindex(t_linklist* x, long index);
t_max_err linklist_chuckobject(t_linklist* x, void* item);
/** Frees the list; the items stay. */
void linklist_chuck(t_linklist* x);

t_string* string_new(const char* text);
const char* string_getptr(t_string* x);

/** Stores a line of atoms. The host binds the binbuf in which a preset is being stored to the symbol
    "_preset"; it shows each line in the console. */
void binbuf_insert(void* x, t_symbol* selector, short ac, t_atom* av);

#ifdef __cplusplus
}
#endif
