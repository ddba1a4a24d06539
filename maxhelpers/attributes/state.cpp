// Values are counted first and collected afterwards. If the two numbers differ, an attribute has values of a
// type that can't be stored, and the object reports an error.

#include "maxhelpers/attributes/state.h"

#include "maxhelpers/messages/builder.h"
#include "maxhelpers/messages/text.h"

#include <max/max.h>

#include <algorithm>

using namespace dovramax;

namespace {

/** Appends those values that can be stored, and calls `complain` for each of the others. */
void appendPlain(std::vector<t_atom>& list, std::span<const t_atom> values, auto complain)
{
    for (const t_atom& value : values) {
        if (IsPlain(value))
            list.push_back(value);
        else
            complain();
    }
}

bool requireOutlet(t_object* x, void* outlet)
{
    if (!outlet) object_error(x, "no dump outlet");
    return outlet;
}

std::vector<t_atom> storedValues(t_object* x, const AttributeNames& names)
{
    std::vector<t_atom> values;
    for (const std::string& name : names) {
        const AttributeValue value = ReadAttribute(x, name, "dovramax_getvalueof");
        if (!value.error && value.count < 0)
            object_bug(x, "dovramax_getvalueof : error in object_attr_getvalueof %s (tmpac=%ld)",
                       name.c_str(), value.count);
        appendPlain(values, value.atoms, [x] { object_bug(x, "dovramax_getvalueof : unknown atom type"); });
    }
    return values;
}

/** Sets an attribute from stored values: either all of them or, if one can't be used, none. */
void recall(t_object* x, const std::string& name, std::span<const t_atom> stored)
{
    std::vector<t_atom> values;
    appendPlain(values, stored, [x] { object_warn(x, "unknown atom type in dovramax_setvalueof"); });
    if (values.empty() || values.size() != stored.size()) return;
    if (const t_max_err code =
            object_attr_setvalueof(x, gensym(name.c_str()), std::ssize(values), values.data()))
        object_error(x, "%s in object_attr_setvalueof %s", ErrorName(code), name.c_str());
}

}

void dovramax::PostValueOfAttribute(t_object* x, const std::string& name)
{
    if (!RequireAttribute(x, name)) return;
    const auto values = ReadAttribute(x, name, "PostValueOfAttribute").atoms;
    if (!values.empty()) ObjectPostAtoms(x, std::ssize(values), values.data(), name);
}

void dovramax::DumpAttribute(t_object* x, const std::string& name, void* outlet)
{
    if (!requireOutlet(x, outlet) || !RequireAttribute(x, name)) return;
    const auto values = ReadAttribute(x, name, "DumpAttribute").atoms;
    if (!values.empty())
        outlet_anything(outlet, gensym(name.c_str()), SendableCount(values.size()), values.data());
}

void dovramax::DumpAttribute(t_object* x, t_symbol* name, void* outlet)
{
    DumpAttribute(x, name->s_name, outlet);
}

void dovramax::DumpAllAttributes(t_object* x, void* outlet, const AttributeNames& names)
{
    long expected = 0;
    MaxMessage message;
    std::vector<t_atom>& list = message.GetAtomSequence();
    for (const std::string& name : names) {
        const auto values = ReadAttribute(x, name, "DumpAllAttributes").atoms;
        if (values.empty()) continue;
        expected += std::ssize(values) + 2; // with the name and the comma
        message.Append(name);
        appendPlain(list, values, [x] { object_warn(x, "unknown atom type in dovramax_dumpattributes"); });
        message.AppendComma();
    }
    if (std::ssize(list) == expected)
        outlet_list(outlet, nullptr, SendableCount(list.size()), list.data());
    else
        object_error(x, "%d atoms allocated but %d atoms dumped", int(expected), int(list.size()));
}

void dovramax::DumpAttributes(t_object* x, void* outlet)
{
    if (requireOutlet(x, outlet)) DumpAllAttributes(x, outlet, GetStorableAttributes(x));
}

void dovramax::ResetAttributeToDefault(t_object* x, const std::string& name, bool force, bool warn)
{
    if (!RequireAttribute(x, name)) return;
    const MaxAttribute attribute(x, name);
    if (!attribute.CanBeReset() && !force) return;
    const AttributeValue value = attribute.ReadSubAttribute("default");
    if (value.error)
        object_bug(x, "ResetAttributeToDefault : %s in object_attr_getvalueof default %s",
                   ErrorName(value.error), name.c_str());
    else if (!value.atoms.empty())
        object_attr_setvalueof(x, gensym(name.c_str()), std::ssize(value.atoms), value.atoms.data());
    else if (warn)
        object_warn(x, "attribute %s doesnt have a default value", name.c_str());
}

void dovramax::ResetAllAttributesToDefault(t_object* x)
{
    for (const std::string& name : GetStorableAttributes(x)) ResetAttributeToDefault(x, name, false, false);
}

t_max_err dovramax_getvalueof(t_object* x, long* ac, t_atom** av)
{
    if (!ac || !av) {
        object_bug(x, "dovramax_getvalueof : there is a problem");
        return MAX_ERR_NONE;
    }
    const AttributeNames names = GetStorableAttributes(x);
    const long expected = GetNumberOfAtomsNeededToStoreAttributes(x, names);
    if (*ac > 0 && *av) {
        object_warn(x, "dovramax_getvalueof : memory passed in");
    } else {
        *av = static_cast<t_atom*>(sysmem_newptr(expected * long(sizeof(t_atom))));
        *ac = *av ? expected : 0;
    }
    const std::vector<t_atom> values = storedValues(x, names);
    *ac = std::min<long>(*ac, std::ssize(values));
    std::copy_n(values.begin(), *ac, *av);
    if (*ac != expected)
        object_error(x, "%d atoms allocated but %d atoms stored by the pattrstorage", int(expected),
                     int(*ac));
    return MAX_ERR_NONE;
}

t_max_err dovramax_setvalueof(t_object* x, long ac, const t_atom* av)
{
    if (ac < 1 || !av) return MAX_ERR_NONE;
    const AttributeNames names = GetStorableAttributes(x);
    if (const long expected = GetNumberOfAtomsNeededToStoreAttributes(x, names); ac != expected) {
        object_error(x, "setvalueof error (received %d atoms. %d atoms were expected)", int(ac),
                     int(expected));
        return MAX_ERR_NONE;
    }
    std::span<const t_atom> rest(av, size_t(ac));
    for (const std::string& name : names) {
        // Counted only now: an attribute that was just set may have changed this one's size.
        const auto count = size_t(GetNumberOfAtomsNeededToStoreAttribute(x, name));
        if (count > rest.size()) {
            object_error(x, "error reading atoms in dovramax_setvalueof");
            break;
        }
        recall(x, name, rest.first(count));
        rest = rest.subspan(count);
    }
    return MAX_ERR_NONE;
}

void dovramax_preset(t_object* x)
{
    const AttributeNames names = GetStorableAttributes(x);
    const std::vector<t_atom> values = storedValues(x, names);
    std::vector<t_atom> line(3);
    atom_setobj(&line[0], x);
    atom_setsym(&line[1], object_classname(x));
    atom_setsym(&line[2], gensym("recallpreset"));
    line.insert(line.end(), values.begin(), values.end());

    const bool isWhole = std::ssize(values) == GetNumberOfAtomsNeededToStoreAttributes(x, names);
    if (values.empty() || !isWhole || line.size() > MAX_LIST_ATOMS)
        object_error(x, "error in dovramax_preset");
    else if (void* presets = gensym("_preset")->s_thing)
        binbuf_insert(presets, nullptr, short(line.size()), line.data());
}

void dovramax_recallpreset(t_object* x, t_symbol*, long ac, const t_atom* av)
{
    dovramax_setvalueof(x, ac, av);
}
