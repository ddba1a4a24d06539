// The texts are stored in the host's own arrays and dictionaries, so that another external with its own copy
// of this library can read them.

#include "maxhelpers/documentation/records.h"

#include "maxhelpers/attributes/handle.h"
#include "maxhelpers/messages/builder.h"

#include <max/console.h>

namespace dovramax {

namespace {

constexpr char anchorName[] = "classdescription";

/** The attribute "classdescription", in which the records are stored. If it is missing, that is posted in the
    name of `asker`, which may be NULL. */
void* anchorOf(t_class* c, const char* asker)
{
    void* anchor = class_attr_get(c, gensym(anchorName));
    if (!anchor && asker) post("%s no %s class attribute", asker, anchorName);
    return anchor;
}

template <typename Record>
Record* findRecord(void* anchor, const char* name)
{
    // The type is not checked: the caller must ask for the one with which the record was made, a
    // dictionary for "methods" and an array for the other names.
    const AttributeValue value(anchor, name);
    return value.atoms.empty() ? nullptr : static_cast<Record*>(atom_getobj(&value.atoms[0]));
}

template <typename Record>
Record* findOrMakeRecord(t_class* c, const char* name, const char* asker, Record* (*make)())
{
    void* anchor = anchorOf(c, asker);
    if (!anchor) return nullptr;
    // A record is made on its first use and found again afterwards, so that later calls add to the
    // same one.
    if (Record* found = findRecord<Record>(anchor, name)) return found;
    Record* made = make();
    class_attr_addattr_format(c, anchorName, name, gensym("object"), 0, "o", made);
    return made;
}

t_atomarray* newArray()
{
    return atomarray_new(0, nullptr);
}

void append(t_atomarray* array, std::initializer_list<const char*> texts)
{
    MaxMessage symbols;
    for (const char* text : texts) symbols.Append(text);
    // A NULL array is skipped here, so callers can pass on the result of a search that found
    // nothing.
    if (array) atomarray_appendatoms(array, long(symbols.GetSize()), symbols.GetAtomSequence().data());
}

std::vector<std::string> textsOf(t_atomarray* array)
{
    long ac = 0;
    t_atom* av = nullptr;
    // The atoms still belong to the array, so they are copied and not freed. For a NULL array ac
    // stays 0 and the answer is empty.
    if (array) atomarray_getatoms(array, &ac, &av);
    std::vector<std::string> texts;
    for (long i = 0; i < ac; i++) texts.emplace_back(atom_getsym(av + i)->s_name);
    return texts;
}

t_atomarray* entryOf(const t_dictionary* methods, t_symbol* message)
{
    t_object* entry = nullptr;
    if (methods) dictionary_getatomarray(methods, message, &entry);
    return reinterpret_cast<t_atomarray*>(entry);
}

}

void class_doc_arg(t_class* c, const char* name, const char* description, const char* type)
{
    append(findOrMakeRecord(c, "arguments", "dovramax::class_doc_arg", newArray), {name, description, type});
}

void class_doc_method(t_class* c, const char* message, const char* description)
{
    t_dictionary* methods = findOrMakeRecord(c, "methods", nullptr, dictionary_new);
    if (!methods) return;
    t_atom atoms[2];
    atom_setsym(&atoms[0], gensym(description));
    // The number 0 keeps a place between the description and the arguments; textsOf reads it as an
    // empty text. With the name that class_doc_methods puts in front, the first argument is then
    // at 3.
    atom_setlong(&atoms[1], 0);
    // From here on the dictionary owns the new array, so it must not be freed here.
    dictionary_appendatomarray(methods, gensym(message),
                               reinterpret_cast<t_object*>(atomarray_new(2, atoms)));
}

void class_doc_method_arg(t_class* c, const char* message, const char* name, const char* type)
{
    // Nothing is made here: when the message has no entry, append gets NULL and the argument is
    // dropped.
    append(entryOf(findRecord<t_dictionary>(anchorOf(c, nullptr), "methods"), gensym(message)), {name, type});
}

void class_doc_inlet(t_class* c, int index, const char* text)
{
    class_doc_array_add_description(c, "inlets", index, text);
}

void class_doc_outlet(t_class* c, int index, const char* text)
{
    class_doc_array_add_description(c, "outlets", index, text);
}

void class_doc_array_add_description(t_class* c, const char* record, int index, const char* text)
{
    t_atomarray* array = findOrMakeRecord(c, record, "dovramax::class_doc_array_add_description", newArray);
    if (!array) return;
    // Fills the array up to the index. With two texts stored and the index 4, places 2 and 3
    // become "not documented" and 4 gets the text. An index that is already filled adds nothing,
    // so its first text stays.
    for (long i = std::ssize(textsOf(array)); i <= index; i++)
        append(array, {i == index ? text : "not documented"});
}

std::vector<std::string> class_doc_texts(t_class* c, const char* record, const char* reader)
{
    return textsOf(findRecord<t_atomarray>(anchorOf(c, reader), record));
}

std::vector<std::vector<std::string>> class_doc_methods(t_class* c, const char* reader)
{
    auto* methods = findRecord<t_dictionary>(anchorOf(c, reader), "methods");
    if (!methods) return {};
    long count = 0;
    t_symbol** keys = nullptr;
    dictionary_getkeys_ordered(methods, &count, &keys);
    std::vector<std::vector<std::string>> all;
    for (long i = 0; i < count; i++) {
        auto& texts = all.emplace_back(textsOf(entryOf(methods, keys[i])));
        // An entry without texts stays wholly empty, without even its name;
        // getObjectMethodsDescription checks the size for this.
        if (!texts.empty()) texts.insert(texts.begin(), keys[i]->s_name);
    }
    dictionary_freekeys(methods, count, keys);
    return all;
}

}
