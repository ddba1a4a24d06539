// How attributes lie in memory: a row for each type of field, and the attribute objects that use them.

#include <algorithm>
#include <limits>

#include "attributeFields.h"

// Reads and writes the value of an attribute as atoms. An accessor of the attribute comes first;
// without one, a nonzero offset selects a field in the object's record, and offset 0 selects the
// array that the attribute owns. Each row of the type table pairs a type name with the size of one
// element and the two functions that convert it. The constructors look the row up once and keep a
// pointer to it, which the field functions then use without a check.
struct host::FieldType
{
    const char* name;
    bool isNumber;
    long size;
    void (*read)(const void* field, t_atom* a);
    void (*write)(void* field, const t_atom* a);
};

namespace {

using host::Attribute;
using host::FieldType;

template <typename T>
void readInteger(const void* field, t_atom* a)
{
    atom_setlong(a, *static_cast<const T*>(field));
}

// The value is clamped before it is narrowed, so it can't wrap: for int8_t, 300 is stored as 127
// and -200 as -128.
template <typename T>
void writeInteger(void* field, const t_atom* a)
{
    using Limits = std::numeric_limits<T>;
    *static_cast<T*>(field) =
        static_cast<T>(std::clamp<t_atom_long>(atom_getlong(a), Limits::min(), Limits::max()));
}

template <typename T>
void readFloat(const void* field, t_atom* a)
{
    atom_setfloat(a, *static_cast<const T*>(field));
}

template <typename T>
void writeFloat(void* field, const t_atom* a)
{
    *static_cast<T*>(field) = static_cast<T>(atom_getfloat(a));
}

void readSymbol(const void* field, t_atom* a)
{
    atom_setsym(a, *static_cast<t_symbol* const*>(field));
}

void writeSymbol(void* field, const t_atom* a)
{
    *static_cast<t_symbol**>(field) = atom_getsym(a);
}

void readObject(const void* field, t_atom* a)
{
    atom_setobj(a, *static_cast<t_object* const*>(field));
}

void writeObject(void* field, const t_atom* a)
{
    *static_cast<void**>(field) = atom_getobj(a);
}

void readAtom(const void* field, t_atom* a)
{
    *a = *static_cast<const t_atom*>(field);
}

void writeAtom(void* field, const t_atom* a)
{
    *static_cast<t_atom*>(field) = *a;
}

// The size is also the step between the elements of an array, so it must match the type that the
// row's two functions use.
constexpr FieldType fieldTypes[] = {
    {"atom", false, sizeof(t_atom), readAtom, writeAtom},
    {"char", true, 1, readInteger<int8_t>, writeInteger<int8_t>},
    {"long", true, 4, readInteger<int32_t>, writeInteger<int32_t>},
    {"atom_long", true, 8, readInteger<t_atom_long>, writeInteger<t_atom_long>},
    {"float32", true, 4, readFloat<float>, writeFloat<float>},
    {"float64", true, 8, readFloat<double>, writeFloat<double>},
    {"symbol", false, sizeof(void*), readSymbol, writeSymbol},
    {"object", false, sizeof(void*), readObject, writeObject},
};

/** NULL when there is no such type of field. */
const FieldType* fieldTypeOf(const t_symbol* type)
{
    // Symbols are unique for their text, so comparing pointers is enough.
    const auto field = std::ranges::find_if(fieldTypes, [&](auto& f) { return type == gensym(f.name); });
    return field == std::end(fieldTypes) ? nullptr : field;
}

char* at(t_object* x, long offset)
{
    return reinterpret_cast<char*>(x) + offset;
}

// Needs a nonzero `countOffset`. The reference leads into the record, so assigning to it stores
// the count.
long& countField(t_object* x, const Attribute& attribute)
{
    return *reinterpret_cast<long*>(at(x, attribute.countOffset));
}

t_max_err readFields(t_object* x, const Attribute& attribute, long* ac, t_atom** av)
{
    // A size of 0 means a single value, which is read as an array of one.
    long count = std::max(attribute.size, 1L);
    // The count in the record can be changed by other code, so it is kept within the array: with
    // size 4, a stored 9 reads as 4 and -1 as 0.
    if (attribute.countOffset) count = std::clamp(countField(x, attribute), 0L, count);
    const t_max_err err = atom_alloc_array(count, ac, av, nullptr);
    for (long i = 0; !err && i < count; ++i)
        attribute.field->read(at(x, attribute.offset + i * attribute.field->size), *av + i);
    return err;
}

t_max_err writeFields(t_object* x, const Attribute& attribute, long ac, const t_atom* av)
{
    // Surplus atoms are dropped: 6 atoms for size 4 write 4 elements. With fewer atoms than the
    // size, the remaining elements keep their old values.
    const long count = std::min(ac, std::max(attribute.size, 1L));
    // An empty list is a value only where a count field can record the 0.
    if (count < 1 && !attribute.countOffset) return MAX_ERR_GENERIC;
    // All atoms are checked before the first is written, so a refused list leaves the record as it
    // was.
    if (attribute.field->isNumber && !std::all_of(av, av + count, host::isNumber)) return MAX_ERR_GENERIC;
    for (long i = 0; i < count; ++i)
        attribute.field->write(at(x, attribute.offset + i * attribute.field->size), av + i);
    if (attribute.countOffset) countField(x, attribute) = count;
    return MAX_ERR_NONE;
}

t_max_err readOwn(const Attribute& attribute, long* ac, t_atom** av)
{
    const t_max_err err = atom_alloc_array(attribute.count, ac, av, nullptr);
    if (!err) std::copy_n(attribute.atoms, attribute.count, *av);
    return err;
}

// The new array is filled before the old one is freed. If memory runs out, the old value stays,
// and `av` may point into the old array.
t_max_err writeOwn(Attribute& attribute, long ac, const t_atom* av)
{
    auto* atoms = static_cast<t_atom*>(sysmem_newptr(ac * sizeof(t_atom)));
    if (!atoms) return MAX_ERR_OUT_OF_MEM;
    std::copy_n(av, ac, atoms);
    sysmem_freeptr(std::exchange(attribute.atoms, atoms));
    attribute.count = ac;
    return MAX_ERR_NONE;
}

// The atoms are the one thing an attribute owns besides its header; name and type are shared
// symbols.
void freeAttribute(Attribute* attribute)
{
    sysmem_freeptr(attribute->atoms);
}

// The class is made on the first call, and later calls return the same one.
t_class* attributeClass()
{
    static t_class* c = [] {
        t_class* made =
            class_new("attribute", nullptr, asMethod(freeAttribute), sizeof(Attribute), nullptr, 0);
        class_addmethod(made, asMethod(attr_getname), "getname", A_CANT, 0);
        class_addmethod(made, asMethod(attr_gettype), "gettype", A_CANT, 0);
        return made;
    }();
    return c;
}

}

t_max_err host::readAttribute(t_object* x, Attribute& attribute, long* ac, t_atom** av)
{
    using Getter = t_max_err (*)(t_object*, Attribute*, long*, t_atom**);
    if (attribute.getter) return asFunction<Getter>(attribute.getter)(x, &attribute, ac, av);
    return attribute.offset ? readFields(x, attribute, ac, av) : readOwn(attribute, ac, av);
}

t_max_err host::writeAttribute(t_object* x, Attribute& attribute, long ac, const t_atom* av)
{
    using Setter = t_max_err (*)(t_object*, Attribute*, long, t_atom*);
    // A setter replaces the built-in writing entirely: no type check is made here and no count
    // field is updated.
    if (attribute.setter)
        return asFunction<Setter>(attribute.setter)(x, &attribute, ac, const_cast<t_atom*>(av));
    return attribute.offset ? writeFields(x, attribute, ac, av) : writeOwn(attribute, ac, av);
}

t_object* attribute_new(const char* name, t_symbol* type, long flags, method getter, method setter)
{
    return attr_offset_array_new(name, type, 0, flags, getter, setter, 0, 0);
}

t_object* attr_offset_new(const char* name, t_symbol* type, long flags, method getter, method setter,
                          long offset)
{
    return attr_offset_array_new(name, type, 0, flags, getter, setter, 0, offset);
}

t_object* attr_offset_array_new(const char* name, t_symbol* type, long size, long flags, method getter,
                                method setter, long countoffset, long offset)
{
    auto* attribute = static_cast<Attribute*>(object_alloc(attributeClass()));
    if (!attribute) return nullptr;
    attribute->name = gensym(name);
    attribute->type = type ? type : common_symbols_gettable()->s_atom;
    attribute->field = fieldTypeOf(attribute->type);
    attribute->flags = flags;
    attribute->getter = getter;
    attribute->setter = setter;
    attribute->offset = offset;
    attribute->countOffset = countoffset;
    attribute->size = size;
    // Without a row the field functions would follow a null pointer. Offset 0 turns the attribute
    // into one that keeps its own value.
    if (offset && !attribute->field) {
        error("attribute %s: there is no type \"%s\" for a field", name, attribute->type->s_name);
        attribute->offset = 0;
    }
    return &attribute->header;
}

t_symbol* attr_getname(void* attribute)
{
    return static_cast<Attribute*>(attribute)->name;
}

t_symbol* attr_gettype(void* attribute)
{
    return static_cast<Attribute*>(attribute)->type;
}

long attr_getflags(void* attribute)
{
    return static_cast<Attribute*>(attribute)->flags;
}
