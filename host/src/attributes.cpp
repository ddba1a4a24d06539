// Attributes of classes and objects: finding, reading, setting, and what messages do with them.
//
// An attribute is an object, and its own attributes ("label", "style", …) are kept as those of any other
// object. How a value lies in a record is attributeFields.cpp's matter.

#include <algorithm>
#include <cstdarg>
#include <cstring>

#include "attributeFields.h"

namespace {

using host::Attribute;

// Finds attributes by name, gets and sets their values, and lets messages act on them. Values set
// by code and by messages take one path: names become indices, low values are raised to the
// minimum, the value is written, and the object is notified. What describes an attribute is added
// to the attribute itself, so the same functions serve objects and attributes. A class keeps its
// attributes both in a list, for their order, and in a map, for lookup by name, and the two must
// change together.
Attribute* findIn(const std::vector<t_object*>& attributes, const t_symbol* name)
{
    for (t_object* x : attributes) {
        auto* attribute = reinterpret_cast<Attribute*>(x);
        if (attribute->name == name) return attribute;
    }
    return nullptr;
}

// The object's own attribute hides one of the same name in its class. There is no check that `x`
// is alive, so callers must have made it.
Attribute* findAttribute(t_object* x, t_symbol* name)
{
    if (Attribute* own = findIn(x->o_host->attributes, name)) return own;
    return static_cast<Attribute*>(class_attr_get(x->o_class, name));
}

/** Adds an attribute, or puts it in the place of the one of its name. */
void addOrReplace(std::vector<t_object*>& attributes, t_object* attribute)
{
    const Attribute* earlier = findIn(attributes, attr_getname(attribute));
    if (!earlier) {
        attributes.push_back(attribute);
        return;
    }
    auto place = std::find(attributes.begin(), attributes.end(), &earlier->header);
    // The new attribute takes over the slot before the old one is freed, so the order is kept and
    // the list doesn't hold a freed pointer.
    object_free(std::exchange(*place, attribute));
}

// The attribute has neither accessors nor an offset, so its value is stored in the attribute
// itself and writing needs no object. That is why null can be passed as the object. The write
// bypasses `setValue`, so no minimum applies and nobody is notified.
t_object* attributeWithValue(t_symbol* name, t_symbol* type, long flags, long ac, const t_atom* av)
{
    t_object* x = attribute_new(name->s_name, type, flags, nullptr, nullptr);
    if (x) host::writeAttribute(nullptr, *reinterpret_cast<Attribute*>(x), ac, av);
    return x;
}

t_max_err addSubAttribute(void* attribute, const char* subname, t_symbol* type, long flags, long ac,
                          const t_atom* av)
{
    // Callers pass the result of a lookup unchecked; null here means that there is no attribute of
    // that name.
    if (!attribute) return MAX_ERR_GENERIC;
    return object_addattr(attribute, attributeWithValue(gensym(subname), type, flags, ac, av));
}

t_max_err addParsed(void* attribute, const char* subname, t_symbol* type, long flags, const char* text)
{
    std::vector<t_atom> atoms;
    // A null text counts as an empty one.
    if (!host::parseAtoms(text ? text : "", atoms)) return MAX_ERR_GENERIC;
    return addSubAttribute(attribute, subname, type, flags, static_cast<long>(atoms.size()), atoms.data());
}

/** The arguments behind a format as atoms. */
std::vector<t_atom> readFormat(const char* format, va_list arguments)
{
    std::vector<t_atom> atoms;
    // Each known letter takes one argument. "sl" reads a symbol and then a long; "i" reads a long
    // too, so callers must pass one. Floats arrive as double, as in any variable argument list.
    for (const char* c = format; *c; ++c) {
        t_atom a = {};
        switch (*c) {
        case 's': atom_setsym(&a, va_arg(arguments, t_symbol*)); break;
        case 'l':
        case 'i': atom_setlong(&a, va_arg(arguments, long)); break;
        case 'f': atom_setfloat(&a, va_arg(arguments, double)); break;
        case 'o': atom_setobj(&a, va_arg(arguments, void*)); break;
        // This continues the loop, not the switch: other characters add no atom and take no
        // argument.
        default: continue;
        }
        atoms.push_back(a);
    }
    return atoms;
}

t_max_err addFormatted(void* attribute, const char* subname, t_symbol* type, long flags, const char* format,
                       va_list arguments)
{
    const std::vector<t_atom> atoms = readFormat(format, arguments);
    return addSubAttribute(attribute, subname, type, flags, static_cast<long>(atoms.size()), atoms.data());
}

/** An index for every name of an "enumindex" attribute's "enumvals". */
void namesToIndices(Attribute& attribute, std::vector<t_atom>& atoms)
{
    // Style and names are attributes of the attribute, so the ordinary getter is used on it. Any
    // other style leaves the atoms alone.
    if (object_attr_getsym(&attribute, gensym("style")) != gensym("enumindex")) return;
    const Attribute* names = findIn(attribute.header.o_host->attributes, gensym("enumvals"));
    // The names are read straight from the attribute's own storage. With "enumvals" of "low mid
    // high", the symbol "mid" becomes 1. A name that isn't listed stays a symbol, which a number
    // field then refuses.
    for (long i = 0; names && i < names->count; ++i) {
        for (t_atom& a : atoms) {
            // A replaced atom is a number from then on and is skipped, so the first of two equal
            // names wins.
            if (!host::isNumber(a) && atom_getsym(&names->atoms[i]) == atom_getsym(&a)) atom_setlong(&a, i);
        }
    }
}

void raiseToMinimum(const Attribute& attribute, std::vector<t_atom>& atoms)
{
    for (t_atom& a : atoms) {
        if (a.a_type == A_LONG && a.a_w.w_long < attribute.minimum)
            atom_setlong(&a, static_cast<t_atom_long>(attribute.minimum));
        // The comparison is negated so that NaN, which compares false with everything, is raised
        // to the minimum as well. With a minimum of 1, 0.25 becomes 1.
        if (a.a_type == A_FLOAT && !(a.a_w.w_float >= attribute.minimum))
            atom_setfloat(&a, attribute.minimum);
    }
}

// The one path for setting a value on behalf of code or a message. The caller has checked the
// flags and that `x` is alive.
t_max_err setValue(t_object* x, Attribute& attribute, long ac, const t_atom* av)
{
    const bool hasNames = !std::all_of(av, av + ac, host::isNumber);
    t_max_err err = MAX_ERR_NONE;
    // The caller's atoms are const, so they are copied when something may have to be changed;
    // plain numbers without a minimum are written directly.
    if (hasNames || attribute.hasMinimum) {
        std::vector<t_atom> atoms(av, av + ac);
        // Names go first, so that the indices they turn into are held to the minimum too.
        if (hasNames) namesToIndices(attribute, atoms);
        if (attribute.hasMinimum) raiseToMinimum(attribute, atoms);
        err = host::writeAttribute(x, attribute, ac, atoms.data());
    } else {
        err = host::writeAttribute(x, attribute, ac, av);
    }
    // Listeners are told after a successful write, so they find the new value when they read it. A
    // refused value sends no notification.
    return err ? err : object_notify(x, common_symbols_gettable()->s_attr_modified, &attribute);
}

/** An attribute's value as it is read, freed with this. */
struct Value
{
    long count = 0;
    t_atom* atoms = nullptr;

    // For an unknown or opaque attribute the count stays 0, and `first` gives null.
    Value(void* x, t_symbol* name) { object_attr_getvalueof(x, name, &count, &atoms); }
    ~Value() { sysmem_freeptr(atoms); }
    // A copy would free the same atoms a second time.
    Value(const Value&) = delete;
    const t_atom* first() const { return count > 0 ? atoms : nullptr; }
};

/** "getname": the value leaves through the outlet kept as "dumpout". */
bool answerGet(t_object* x, const char* name)
{
    t_symbol* symbol = gensym(name);
    const Attribute* attribute = findAttribute(x, symbol);
    t_object* dumpout = nullptr;
    // This answers a message from the user, so both opaque flags refuse it;
    // `object_attr_getvalueof` heeds just ATTR_GET_OPAQUE.
    if (!attribute || (attribute->flags & (ATTR_GET_OPAQUE | ATTR_GET_OPAQUE_USER)) ||
        object_obex_lookup(x, gensym("dumpout"), &dumpout) != MAX_ERR_NONE)
        return false;
    const Value value(x, symbol);
    outlet_anything(dumpout, symbol, value.count, value.atoms);
    return true;
}

}

// A name that both the class and the object have is listed twice. The pointers are borrowed and
// last until an attribute is replaced or freed.
std::vector<host::Attribute*> host::attributesOf(t_object* x)
{
    std::vector<Attribute*> all;
    for (const auto* attributes : {&x->o_class->attributes, &x->o_host->attributes}) {
        for (t_object* attribute : *attributes) all.push_back(reinterpret_cast<Attribute*>(attribute));
    }
    return all;
}

// An empty result means that the message doesn't concern an attribute and is left to the caller. A
// refused value is still a handled message: it is reported here and its error returned.
std::optional<t_max_err> host::attributeMessage(t_object* x, t_symbol* selector, long ac, const t_atom* av)
{
    if (Attribute* attribute = findAttribute(x, selector)) {
        if (attribute->flags & (ATTR_SET_OPAQUE | ATTR_SET_OPAQUE_USER)) return {};
        const t_max_err err = setValue(x, *attribute, ac, av);
        if (err) object_error(x, "bad value for attribute \"%s\"", selector->s_name);
        return err;
    }
    // Reached when no attribute bears the whole selector. "getsize" then asks for "size", while an
    // attribute that is itself called "getsize" would have been set above.
    const bool answered = std::strncmp(selector->s_name, "get", 3) == 0 && answerGet(x, selector->s_name + 3);
    return answered ? std::optional<t_max_err>(MAX_ERR_NONE) : std::nullopt;
}

t_max_err class_addattr(t_class* c, t_object* attribute)
{
    if (!c || !attribute) return MAX_ERR_INVALID_PTR;
    // Every attribute gets its own copies of the sticky ones, because an attribute list frees what
    // it replaces and so can't share its entries.
    for (t_object* x : c->stickyAttributes) {
        const auto& sticky = *reinterpret_cast<Attribute*>(x);
        object_addattr(attribute, attributeWithValue(sticky.name, sticky.type, sticky.flags, sticky.count,
                                                     sticky.atoms));
    }
    addOrReplace(c->attributes, attribute);
    // If an attribute of this name was replaced, the map still points to the freed one until this
    // line.
    c->attributeByName[attr_getname(attribute)] = attribute;
    return MAX_ERR_NONE;
}

// The list takes the attribute over: a later one of the same name frees it.
t_max_err object_addattr(void* x, t_object* attribute)
{
    if (!attribute || !host::isLive(x)) return MAX_ERR_INVALID_PTR;
    addOrReplace(static_cast<t_object*>(x)->o_host->attributes, attribute);
    return MAX_ERR_NONE;
}

t_max_err class_attr_addattr_parse(t_class* c, const char* attrname, const char* subname, t_symbol* type,
                                   long flags, const char* text)
{
    return addParsed(class_attr_get(c, gensym(attrname)), subname, type, flags, text);
}

t_max_err class_attr_addattr_format(t_class* c, const char* attrname, const char* subname, t_symbol* type,
                                    long flags, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const t_max_err err =
        addFormatted(class_attr_get(c, gensym(attrname)), subname, type, flags, format, arguments);
    va_end(arguments);
    return err;
}

t_max_err class_attr_addattr_atoms(t_class* c, const char* attrname, const char* subname, t_symbol* type,
                                   long flags, long ac, t_atom* av)
{
    return addSubAttribute(class_attr_get(c, gensym(attrname)), subname, type, flags, ac, av);
}

t_max_err object_attr_addattr_parse(t_object* x, const char* attrname, const char* subname, t_symbol* type,
                                    long flags, const char* text)
{
    return addParsed(object_attr_get(x, gensym(attrname)), subname, type, flags, text);
}

t_max_err object_attr_addattr_format(t_object* x, const char* attrname, const char* subname, t_symbol* type,
                                     long flags, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const t_max_err err =
        addFormatted(object_attr_get(x, gensym(attrname)), subname, type, flags, format, arguments);
    va_end(arguments);
    return err;
}

t_max_err object_attr_addattr_atoms(t_object* x, const char* attrname, const char* subname, t_symbol* type,
                                    long flags, long ac, t_atom* av)
{
    return addSubAttribute(object_attr_get(x, gensym(attrname)), subname, type, flags, ac, av);
}

// A sticky attribute is copied by `class_addattr`, so it reaches attributes added after this call,
// not those that the class already has.
t_max_err class_sticky_attr(t_class* c, const char* subname, t_symbol* type, long flags, const char* text)
{
    std::vector<t_atom> atoms;
    if (!c || !host::parseAtoms(text ? text : "", atoms)) return MAX_ERR_GENERIC;
    addOrReplace(c->stickyAttributes, attributeWithValue(gensym(subname), type, flags,
                                                         static_cast<long>(atoms.size()), atoms.data()));
    return MAX_ERR_NONE;
}

t_max_err class_sticky_attr_clear(t_class* c, const char* subname)
{
    Attribute* sticky = c ? findIn(c->stickyAttributes, gensym(subname)) : nullptr;
    if (!sticky) return MAX_ERR_GENERIC;
    // The pointer leaves the list before the object is freed, so the list doesn't keep a dangling
    // entry.
    std::erase(c->stickyAttributes, &sticky->header);
    return object_free(sticky);
}

// The minimum is kept twice: in the fields that `setValue` uses, and as the attribute "minvalue"
// for those who ask. Changing "minvalue" alone doesn't change what is enforced.
t_max_err class_attr_setminimum(t_class* c, const char* attrname, double minimum)
{
    auto* attribute = static_cast<Attribute*>(class_attr_get(c, gensym(attrname)));
    if (!attribute) return MAX_ERR_GENERIC;
    attribute->hasMinimum = true;
    attribute->minimum = minimum;
    return class_attr_addattr_format(c, attrname, "minvalue", gensym("float64"), 0, "f", minimum);
}

void* class_attr_get(t_class* c, t_symbol* name)
{
    if (!c) return nullptr;
    auto found = c->attributeByName.find(name);
    return found == c->attributeByName.end() ? nullptr : found->second;
}

// Gives null for a missing name, a dead object or an unknown attribute, so the functions built on
// it need no checks of their own for these.
void* object_attr_get(void* x, t_symbol* name)
{
    return name && host::isLive(x) ? findAttribute(static_cast<t_object*>(x), name) : nullptr;
}

// On success the caller owns the array and must free it; the symbols in it are shared. On failure
// the count is left untouched.
t_max_err object_attr_getnames(void* x, long* count, t_symbol*** names)
{
    if (!count || !names || !host::isLive(x)) return MAX_ERR_INVALID_PTR;
    const std::vector<Attribute*> attributes = host::attributesOf(static_cast<t_object*>(x));
    *names = static_cast<t_symbol**>(sysmem_newptr(attributes.size() * sizeof(t_symbol*)));
    if (!*names) return MAX_ERR_OUT_OF_MEM;
    *count = static_cast<long>(attributes.size());
    std::transform(attributes.begin(), attributes.end(), *names, [](const Attribute* a) { return a->name; });
    return MAX_ERR_NONE;
}

t_max_err object_attr_getvalueof(void* x, t_symbol* name, long* ac, t_atom** av)
{
    if (!ac || !av) return MAX_ERR_INVALID_PTR;
    auto* attribute = static_cast<Attribute*>(object_attr_get(x, name));
    // An attribute that is opaque just to the user can still be read by code. A refusal sets the
    // count to 0 and leaves `av` alone.
    if (attribute && !(attribute->flags & ATTR_GET_OPAQUE))
        return host::readAttribute(static_cast<t_object*>(x), *attribute, ac, av);
    *ac = 0;
    return MAX_ERR_GENERIC;
}

t_max_err object_attr_setvalueof(void* x, t_symbol* name, long ac, const t_atom* av)
{
    auto* attribute = static_cast<Attribute*>(object_attr_get(x, name));
    // As for reading, the flag that is meant for the user alone doesn't stop code.
    if (!attribute || attribute->flags & ATTR_SET_OPAQUE) return MAX_ERR_GENERIC;
    return setValue(static_cast<t_object*>(x), *attribute, ac, av);
}

t_atom_long object_attr_getlong(void* x, t_symbol* name)
{
    // The temporary lives until the end of the full expression, so its atoms are still there while
    // `atom_getlong` reads the first one.
    return atom_getlong(Value(x, name).first());
}

double object_attr_getfloat(void* x, t_symbol* name)
{
    return atom_getfloat(Value(x, name).first());
}

t_symbol* object_attr_getsym(void* x, t_symbol* name)
{
    return atom_getsym(Value(x, name).first());
}

// Goes through `object_attr_setvalueof`, so flags, minimum and notification apply as for a list of
// one atom.
t_max_err object_attr_setlong(void* x, t_symbol* name, t_atom_long value)
{
    t_atom a;
    atom_setlong(&a, value);
    return object_attr_setvalueof(x, name, 1, &a);
}

t_max_err object_attr_setfloat(void* x, t_symbol* name, double value)
{
    t_atom a;
    atom_setfloat(&a, value);
    return object_attr_setvalueof(x, name, 1, &a);
}

t_max_err object_attr_setsym(void* x, t_symbol* name, t_symbol* value)
{
    t_atom a;
    atom_setsym(&a, value);
    return object_attr_setvalueof(x, name, 1, &a);
}

// Announces a change without writing anything, for code that has altered the value behind the
// attribute by itself.
t_max_err object_attr_touch(void* x, t_symbol* name)
{
    void* attribute = object_attr_get(x, name);
    if (!attribute) return MAX_ERR_GENERIC;
    return object_notify(x, common_symbols_gettable()->s_attr_modified, attribute);
}

t_max_err object_attr_setdisabled(void* x, t_symbol* name, long disabled)
{
    if (!object_attr_get(x, name)) return MAX_ERR_GENERIC;
    std::vector<t_symbol*>& names = static_cast<t_object*>(x)->o_host->disabledAttributes;
    // Removing the name first keeps it in the list at most once, so disabling twice and enabling
    // once leaves the attribute enabled.
    std::erase(names, name);
    if (disabled) names.push_back(name);
    return MAX_ERR_NONE;
}

// An unknown attribute counts as enabled, as does any attribute of an object that isn't alive.
long object_attr_getdisabled(void* x, t_symbol* name)
{
    if (!host::isLive(x)) return 0;
    const std::vector<t_symbol*>& names = static_cast<t_object*>(x)->o_host->disabledAttributes;
    return std::find(names.begin(), names.end(), name) != names.end();
}
