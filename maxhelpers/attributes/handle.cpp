// Reads the properties of an attribute. A sub-attribute with a wrong type or value is a mistake of the
// class's author: it is posted to the console, and treated as missing.

#include "maxhelpers/attributes/handle.h"

#include "maxhelpers/messages/text.h"

#include <max/console.h>

#include <algorithm>
#include <string_view>

namespace dovramax {

namespace {

// clang-format off
constexpr std::string_view boxAttributes[] = {
    "annotation", "hidden", "hint", "ignoreclick", "patching_rect", "patching_position", "patching_size",
    "presentation", "presentation_position", "presentation_rect", "presentation_size", "varname", "background",
    "parameter_enable"};
constexpr std::string_view parameterAttributes[] = {
    "_parameter_initial", "_parameter_initial_enable", "_parameter_invisible", "_parameter_longname",
    "_parameter_order", "_parameter_shortname", "_parameter_type", "annotation_name"};
// clang-format on

}

AttributeValue::AttributeValue(void* owner, t_symbol* name)
{
    t_atom* av = nullptr;
    error = owner ? object_attr_getvalueof(owner, name, &count, &av) : t_max_err(MAX_ERR_GENERIC);
    // Reading a property of an attribute may answer the general error and its values all the same.
    if (av && count > 0 && (error == MAX_ERR_NONE || error == MAX_ERR_GENERIC)) atoms.assign(av, av + count);
    sysmem_freeptr(av);
}

MaxAttribute::MaxAttribute(void* x, const std::string& name)
    : attribute(object_attr_get(x, gensym(name.c_str())))
{}

std::string MaxAttribute::GetName() const
{
    return attribute ? attr_getname(attribute)->s_name : "";
}

std::string MaxAttribute::GetTypeName() const
{
    const t_symbol* symbol = attribute ? attr_gettype(attribute) : nullptr;
    const std::string_view type = symbol ? symbol->s_name : "";
    if (type == "long") return "int";
    if (type == "float" || type == "float64") return "float";
    return type == "symbol" ? "symbol" : "unknown";
}

bool MaxAttribute::IsBoxAttribute() const
{
    return std::ranges::count(boxAttributes, GetName()) > 0;
}

bool MaxAttribute::IsParameterAttribute() const
{
    return std::ranges::count(parameterAttributes, GetName()) > 0;
}

AttributeValue MaxAttribute::ReadSubAttribute(const std::string& name) const
{
    AttributeValue value(attribute, name);
    if (value.error == MAX_ERR_GENERIC) value.error = MAX_ERR_NONE;
    return value;
}

bool MaxAttribute::isOne(const char* name, const char* asker, const char* notAnInteger) const
{
    const AttributeValue value = ReadSubAttribute(name);
    if (value.error) post("MaxAttribute::%s : %s in object_attr_getvalueof", asker, ErrorName(value.error));
    if (value.atoms.empty()) return false;
    if (value.atoms[0].a_type == A_LONG) return value.atoms[0].a_w.w_long == 1;
    post("%s", notAnInteger);
    return false;
}

bool MaxAttribute::IsInvisible() const
{
    return isOne("invisible", "IsInvisible", "error attribute invisible not typed long ??");
}

bool MaxAttribute::CanBeReset() const
{
    return attribute && !isOne("dontreset", "CanBeReset", "bug ? MaxAttribute::CanBeReset()");
}

bool MaxAttribute::HasSubAttribute(t_symbol* name) const
{
    return !AttributeValue(attribute, name).atoms.empty();
}

std::string MaxAttribute::GetValueOf(t_symbol* name, const std::string& absent) const
{
    const AttributeValue value = ReadSubAttribute(name->s_name);
    if (value.error)
        post("MaxAttribute::GetValueOf : %s in object_attr_getvalueof (%s %s)", ErrorName(value.error),
             name->s_name, GetName().c_str());
    if (value.atoms.empty()) return absent;
    const t_atom& first = value.atoms[0];
    if (first.a_type == A_LONG) return LongToString(first.a_w.w_long);
    if (first.a_type == A_FLOAT) return FloatToString(first.a_w.w_float, 2);
    if (first.a_type == A_SYM) return first.a_w.w_sym->s_name;
    post("MaxAttribute::GetValueOf : %s (%s): unhandled atom type ?", GetName().c_str(), name->s_name);
    return absent;
}

long MaxAttribute::GetOrder() const
{
    const AttributeValue value = ReadSubAttribute("order");
    if (value.error) post("Error in MaxAttribute::GetOrder : %s", ErrorName(value.error));
    if (value.atoms.empty()) return 0;
    if (value.atoms[0].a_type == A_LONG) return value.atoms[0].a_w.w_long;
    post("bug ? order attribute is supposed to be of type long for %s", GetName().c_str());
    return 0;
}

void MaxAttribute::GetEnumChoices(std::vector<std::string>& choices, const std::string& absent) const
{
    const AttributeValue value = ReadSubAttribute("enumvals");
    if (value.error)
        post("MaxAttribute::GetEnumChoices : %s in object_attr_getvalueof", ErrorName(value.error));
    choices.clear();
    for (const t_atom& atom : value.atoms) {
        if (atom.a_type != A_SYM) post("enumvals attribute with an atom that is not a symbol ??");
        choices.push_back(atom.a_type == A_SYM ? atom.a_w.w_sym->s_name : "");
    }
    if (choices.empty()) choices.push_back(absent);
}

}
