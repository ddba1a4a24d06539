// Atoms, symbols and memory: what every part of the host interface is made of.
//
// An atom is a 16-bit type followed by a 64-bit value. Symbols are interned texts: equal texts are one
// pointer, which lives for ever. The getters convert and never fail: a value of another kind answers 0 or the
// empty symbol. The host's functions have C linkage, so that externals built by other compilers find them.
#pragma once

#include <stddef.h>
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef int64_t t_atom_long;
typedef double t_atom_float;
typedef intptr_t t_ptr_int;
typedef uintptr_t t_ptr_uint;
typedef long t_max_err;

enum
{
    MAX_ERR_NONE = 0,
    MAX_ERR_GENERIC = -1,
    MAX_ERR_INVALID_PTR = -2,
    MAX_ERR_DUPLICATE = -3,
    MAX_ERR_OUT_OF_MEM = -4
};

/** Types of atoms, and of the arguments with which a method is registered. */
enum
{
    A_NOTHING = 0,
    A_LONG = 1,
    A_FLOAT = 2,
    A_SYM = 3,
    A_OBJ = 4,
    A_DEFLONG = 5, // optional arguments: 0, 0. or the empty symbol when absent
    A_DEFFLOAT = 6,
    A_DEFSYM = 7,
    A_GIMME = 8,     // the method takes (object, selector, count, atoms)
    A_CANT = 9,      // called by the host or other externals only, with a signature of its own
    A_GIMMEBACK = 14 // takes also the address of an atom for the result, and returns t_max_err
};

typedef struct symbol
{
    char* s_name;
    struct object* s_thing; // the object that is bound to the symbol
} t_symbol;

typedef union word
{
    t_atom_long w_long;
    t_atom_float w_float;
    t_symbol* w_sym;
    struct object* w_obj;
} t_word;

typedef struct atom
{
    short a_type;
    t_word a_w;
} t_atom;

t_symbol* gensym(const char* text);
/** The symbol of the text in the user's language. */
t_symbol* gensym_tr(const char* text);
/** A new symbol with a unique text. */
t_symbol* symbol_unique(void);
/** Sorts by text, ignoring case. */
void symbolarray_sort(long count, t_symbol** symbols);

t_max_err atom_setlong(t_atom* a, t_atom_long value);
t_max_err atom_setfloat(t_atom* a, t_atom_float value);
t_max_err atom_setsym(t_atom* a, t_symbol* value);
t_max_err atom_setobj(t_atom* a, void* value);
t_atom_long atom_getlong(const t_atom* a);
t_atom_float atom_getfloat(const t_atom* a);
/** Also answers the symbol of a string object's text. */
t_symbol* atom_getsym(const t_atom* a);
void* atom_getobj(const t_atom* a);

t_max_err atom_setfloat_array(long ac, t_atom* av, long count, const float* values);
t_max_err atom_setdouble_array(long ac, t_atom* av, long count, const double* values);

/** Makes room for one atom (or `minsize`) when the caller brings none (*ac is 0 or *av is NULL); `alloc` says
    whether it did. An array that the caller brings must be large enough. *ac becomes the number of atoms
    asked for. The caller frees the array with sysmem_freeptr. */
t_max_err atom_alloc(long* ac, t_atom** av, char* alloc);
t_max_err atom_alloc_array(long minsize, long* ac, t_atom** av, char* alloc);

/** Text to atoms, as if typed into a box. Allocates the array when *av is NULL; else *ac says how many it
    holds. */
t_max_err atom_setparse(long* ac, t_atom** av, const char* text);

/** Atoms to text. Allocates the text when *text is NULL; else *textsize says how many characters it holds,
    with the ending zero. Flags are of the group below. */
t_max_err atom_gettext(long ac, const t_atom* av, long* textsize, char** text, long flags);
enum
{
    OBEX_UTIL_ATOM_GETTEXT_DEFAULT = 0,       // symbols with blanks or of digits in quotes
    OBEX_UTIL_ATOM_GETTEXT_SYM_NO_QUOTE = 0x2 // symbols as they are
};

/** The symbols that the host itself uses. */
typedef struct common_symbols_table
{
    t_symbol* s_nothing; // the empty symbol
    t_symbol *s_int, *s_float, *s_list, *s_bang, *s_anything;
    t_symbol *s_long, *s_float32, *s_float64, *s_symbol, *s_atom, *s_atom_long;
    t_symbol *s_box, *s_nobox, *s_notify, *s_free, *s_willfree, *s_modified, *s_attr_modified;
} t_common_symbols_table;
void common_symbols_init(void);
t_common_symbols_table* common_symbols_gettable(void);

void* sysmem_newptr(long size);
void* sysmem_newptrclear(long size);
/** NULL allocates. The old block stays valid when the result is NULL. */
void* sysmem_resizeptr(void* ptr, long newsize);
/** NULL is allowed. */
void sysmem_freeptr(void* ptr);

#ifdef __cplusplus
}
#endif
