// Writes attributes into dictionaries, and reads them from there. An attribute with one value becomes an
// entry of the value's type, an attribute with several values becomes an array.

#include "maxhelpers/attributes/dictionaries.h"

#include "maxhelpers/attributes/lists.h"
#include "maxhelpers/files.h"
#include "maxhelpers/messages/text.h"
#include "maxhelpers/methods/object.h"

#include <max/max.h>

#include <cstdarg>
#include <optional>

namespace dovramax {

namespace {

std::optional<std::vector<t_symbol*>> keysOf(t_object* x, const t_dictionary* d)
{
    if (!d) return std::nullopt;
    long count = 0;
    t_symbol** keys = nullptr;
    if (const t_max_err code = dictionary_getkeys_ordered(d, &count, &keys)) {
        object_error(x, "couldnt get dict key : %s", ErrorName(code));
        return std::nullopt;
    }
    std::vector<t_symbol*> copy(keys, keys + count);
    dictionary_freekeys(const_cast<t_dictionary*>(d), count, keys);
    return copy;
}

std::optional<std::vector<t_atom>> atomsOf(t_object* x, const t_dictionary* d, t_symbol* key)
{
    t_atom atom;
    if (dictionary_getatom(d, key, &atom) != MAX_ERR_NONE) {
        object_error(x, "entry %s is not atom ? ", key->s_name);
        return std::nullopt;
    }
    long ac = 1;
    t_atom* av = &atom;
    if (atom.a_type == A_OBJ && object_classname(atom.a_w.w_obj) == gensym("atomarray"))
        atomarray_getatoms(reinterpret_cast<t_atomarray*>(atom.a_w.w_obj), &ac, &av);
    return std::vector<t_atom>(av, av + ac);
}

t_max_err setAtom(t_object* x, t_symbol* key, t_atom value)
{
    return object_attr_setvalueof(x, key, 1, &value);
}

template <typename Value>
bool setFromEntry(t_object* x, const t_dictionary* d, t_symbol* key, const char* kind, const char* quote,
                  t_max_err (*get)(const t_dictionary*, t_symbol*, Value*), auto set)
{
    Value value;
    if (!dictionary_hasentry(d, key)) {
        object_error(x, "dictionary doesnt have entry for %s", key->s_name);
        return false;
    }
    if (get(d, key, &value) != MAX_ERR_NONE) {
        object_error(x, "error getting %s value from dict for entry %s%s%s", kind, quote, key->s_name, quote);
        return false;
    }
    set(x, key, value);
    return true;
}

t_dictionary* dictionaryAmong(t_object* x, long ac, const t_atom* av)
{
    t_dictionary* d = object_dictionaryarg(ac, av);
    if (!d) object_bug(x, "couldnt process dictionnary");
    return d;
}

}

void AppendAttributeToDictionary(t_object* x, t_dictionary* d, t_symbol* name)
{
    if (!d || !RequireAttribute(x, name->s_name)) return;
    const auto values = ReadAttribute(x, name->s_name, "AppendAttributeToDictionary").atoms;
    if (values.empty()) return;
    if (values.size() > 1)
        dictionary_appendatoms(d, name, std::ssize(values), values.data());
    else if (IsPlain(values[0]))
        dictionary_appendatom(d, name, values.data());
    else
        object_warn(x, "unknown atom type in AppendAttributeToDictionary");
}

t_dictionary* AttributesToDictionary(t_object* x)
{
    t_dictionary* d = dictionary_new();
    for (const std::string& name : GetStorableAttributes(x))
        AppendAttributeToDictionary(x, d, gensym(name.c_str()));
    return d;
}

bool OutletDictionary(void* outlet, t_dictionary* d)
{
    if (!outlet || !d) return false;
    t_symbol* name = symbol_unique();
    dictobj_register(d, &name);
    t_atom atom;
    atom_setsym(&atom, name);
    outlet_anything(outlet, gensym("dictionary"), 1, &atom);
    dictionary_clear(d);
    return true;
}

void OutputDictionary(t_object* x, void* outlet, t_dictionary* d)
{
    if (!OutletDictionary(outlet, d)) object_error(x, "couldnt outlet dictionary");
}

void OutputDictionaryThroughDumpOutlet(t_object* x, t_dictionary* d)
{
    if (void* outlet = GetDumpOutlet(x))
        OutputDictionary(x, outlet, d);
    else
        object_error(x, "no dump outlet");
}

bool WriteDictionaryAsJson(t_object* x, const t_dictionary* d, const std::string& path)
{
    const auto keys = keysOf(x, d);
    if (!keys) return false;
    std::string text = "{\n", value;
    for (t_symbol* key : *keys) {
        const auto atoms = atomsOf(x, d, key).value_or(std::vector<t_atom>());
        AtomsToJsonString(std::ssize(atoms), atoms.data(), value);
        text += "    " + JsonQuoted(key->s_name) + " : " + (value.empty() ? "null" : value) +
                (key == keys->back() ? "\n" : ", \n");
    }
    if (WriteTextFile(path, text + "}\n")) return true;
    object_error(x, "could not create %s", path.c_str());
    return false;
}

bool SetAttributesFromDictionary(t_object* x, t_dictionary* d)
{
    const auto keys = keysOf(x, d);
    if (!keys) return false;
    for (t_symbol* key : *keys)
        if (const auto atoms = atomsOf(x, d, key))
            object_attr_setvalueof(x, key, std::ssize(*atoms), atoms->data());
    return true;
}

bool SetFloatAttributeFromDictionary(t_object* x, const t_dictionary* d, t_symbol* key)
{
    return setFromEntry(x, d, key, "float", "", dictionary_getfloat, object_attr_setfloat);
}

bool SetLongAttributeFromDictionary(t_object* x, const t_dictionary* d, t_symbol* key)
{
    return setFromEntry(x, d, key, "long", "", dictionary_getlong, object_attr_setlong);
}

bool SetSymbolAttributeFromDictionary(t_object* x, const t_dictionary* d, t_symbol* key)
{
    return setFromEntry(x, d, key, "sym", "\"", dictionary_getsym, object_attr_setsym);
}

bool SetAtomAttributeFromDictionary(t_object* x, const t_dictionary* d, t_symbol* key)
{
    return setFromEntry(x, d, key, "atom", "", dictionary_getatom, setAtom);
}

bool ProcessAttributeDictionaryArgument(t_object* x, long ac, const t_atom* av, bool check)
{
    t_dictionary* d = dictionaryAmong(x, ac, av);
    if (!d) return false;
    if (check) attr_dictionary_check(x, d);
    attr_dictionary_process(x, d);
    return true;
}

bool SetAttributesFromDictionaryArgument(t_object* x, long ac, const t_atom* av, unsigned numNames, ...)
{
    const t_dictionary* d = dictionaryAmong(x, ac, av);
    if (!d) return false;
    bool all = true;
    va_list names;
    va_start(names, numNames);
    for (unsigned i = 0; i < numNames; i++)
        all &= SetAtomAttributeFromDictionary(x, d, gensym(va_arg(names, const char*)));
    va_end(names);
    if (!all) object_error(x, "error parsing dictionary");
    return all;
}

}
