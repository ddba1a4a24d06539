// Attributes among the arguments of a box, "@name value …", and in dictionaries.

#include <algorithm>

#include "attributeFields.h"

namespace {

using host::Attribute;

// Splits a list of atoms into groups of "@name value …", passes them to an object's attributes or
// into a dictionary, and sets an object's attributes from a dictionary. A group starts at a symbol
// that begins with "@" and has at least one more character, so a lone "@" is a value. Both
// functions for arguments share one walk over the list, which skips what stands before the first
// name. Both functions that look attributes up in a dictionary share one search.
bool isAttributeName(const t_atom& a)
{
    return a.a_type == A_SYM && a.a_w.w_sym->s_name[0] == '@' && a.a_w.w_sym->s_name[1];
}

/** Calls `use` with the name, the count and the atoms of every "@name value …". */
template <typename Use>
void forAttributeArguments(short ac, const t_atom* av, Use use)
{
    for (long i = attr_args_offset(ac, const_cast<t_atom*>(av)); i < ac;) {
        const long first = i + 1;
        long next = first;
        while (next < ac && !isAttributeName(av[next])) ++next;
        // For "5 @a 2 3 @b" this runs twice: "a" with 2 atoms, then "b" with 0. The name goes
        // without its "@".
        use(gensym(av[i].a_w.w_sym->s_name + 1), next - first, av + first);
        i = next;
    }
}

/** The dictionary that holds an entry for the attribute: the saved attributes come first. */
t_dictionary* holderOf(t_dictionary* d, t_symbol* name)
{
    t_object* saved = nullptr;
    dictionary_getdictionary(d, gensym("saved_object_attributes"), &saved);
    for (auto* holder : {reinterpret_cast<t_dictionary*>(saved), d}) {
        if (holder && dictionary_hasentry(holder, name)) return holder;
    }
    return nullptr;
}

}

// Gives `ac` when there is no attribute name, so the result is also the count of plain arguments.
long attr_args_offset(short ac, t_atom* av)
{
    return std::find_if(av, av + ac, isAttributeName) - av;
}

void attr_args_process(void* x, short ac, t_atom* av)
{
    forAttributeArguments(ac, av, [&](t_symbol* name, long count, const t_atom* atoms) {
        // An unknown name is told apart from a refused value, and neither stops the groups that
        // follow.
        if (!object_attr_get(x, name))
            object_error(static_cast<t_object*>(x), "\"%s\" is not a valid attribute argument", name->s_name);
        else if (object_attr_setvalueof(x, name, count, atoms) != MAX_ERR_NONE)
            object_error(static_cast<t_object*>(x), "bad value for attribute \"%s\"", name->s_name);
    });
}

void attr_args_dictionary(t_dictionary* d, short ac, t_atom* av)
{
    forAttributeArguments(ac, av, [&](t_symbol* name, long count, const t_atom* atoms) {
        dictionary_appendatoms(d, name, count, const_cast<t_atom*>(atoms));
    });
}

void attr_dictionary_process(void* x, t_dictionary* d)
{
    if (!d || !host::isLive(x)) return;
    for (const Attribute* attribute : host::attributesOf(static_cast<t_object*>(x))) {
        t_dictionary* holder = holderOf(d, attribute->name);
        long count = 0;
        t_atom* atoms = nullptr;
        if (!holder || dictionary_copyatoms(holder, attribute->name, &count, &atoms) != MAX_ERR_NONE)
            continue;
        object_attr_setvalueof(x, attribute->name, count, atoms);
        sysmem_freeptr(atoms);
    }
}

t_max_err attr_dictionary_check(void* x, t_dictionary* d)
{
    if (!d || !host::isLive(x)) return MAX_ERR_INVALID_PTR;
    const std::vector<Attribute*> attributes = host::attributesOf(static_cast<t_object*>(x));
    const bool found = std::any_of(attributes.begin(), attributes.end(),
                                   [&](const Attribute* attribute) { return holderOf(d, attribute->name); });
    return found ? MAX_ERR_NONE : MAX_ERR_GENERIC;
}
