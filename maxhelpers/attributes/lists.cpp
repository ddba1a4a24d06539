// Lists the attributes of an object. Lists hold names, not attribute objects: setting one attribute may add
// or remove others.

#include "maxhelpers/attributes/lists.h"

#include "maxhelpers/messages/text.h"

#include <max/console.h>

#include <algorithm>

namespace dovramax {

namespace {

bool isStorable(const MaxAttribute& a)
{
    return !a.IsInvisible() && !a.IsGetOpaque() && !a.IsSetOpaque() && !a.IsGetOpaqueUser() &&
           !a.IsSetOpaqueUser() && !a.IsBoxAttribute() && !a.IsParameterAttribute();
}

AttributeNames allNames(t_object* x)
{
    AttributeNames names;
    GetAttributeNames(x, names, 0);
    return names;
}

}

void GetAttributeNames(t_object* x, AttributeNames& names, int sortMode)
{
    long count = 0;
    t_symbol** symbols = nullptr;
    object_attr_getnames(x, &count, &symbols);
    if (sortMode == SortAlphabetically) symbolarray_sort(count, symbols);
    names.clear();
    for (long i = 0; i < count; i++) names.emplace_back(symbols[i]->s_name);
    sysmem_freeptr(symbols);
    if (sortMode == SortByOrder) SortAttributeNamesByOrder(x, names);
}

void SortAttributeNamesByOrder(t_object* x, AttributeNames& names)
{
    std::ranges::stable_sort(names, [x](const std::string& a, const std::string& b) {
        return CompareAttributeOrder({x, a}, {x, b}) < 0;
    });
}

int CompareAttributeOrder(const MaxAttribute& a, const MaxAttribute& b)
{
    const uint32_t first = uint32_t(a.GetOrder()) - 1,
                   second = uint32_t(b.GetOrder()) - 1; // 0 wraps to the end
    return (first > second) - (first < second);
}

void FilterStorableAttributes(t_object* x, AttributeNames& names)
{
    std::erase_if(names, [x](const std::string& name) { return !isStorable({x, name}); });
    GetNumberOfAtomsNeededToStoreAttributes(x, names); // tells of those that can't be read
}

AttributeNames GetStorableAttributes(t_object* x, int sortMode)
{
    AttributeNames names;
    GetAttributeNames(x, names, sortMode);
    FilterStorableAttributes(x, names);
    return names;
}

AttributeValue ReadAttribute(t_object* x, const std::string& name, const char* reader)
{
    AttributeValue value(x, name);
    if (value.error) {
        object_bug(x, "%s : %s in object_attr_getvalueof (%s)", reader, ErrorName(value.error), name.c_str());
        value.atoms.clear();
    }
    return value;
}

bool RequireAttribute(t_object* x, const std::string& name)
{
    if (!MaxAttribute(x, name).IsNull()) return true;
    object_error(x, "no attribute %s", name.c_str());
    return false;
}

long GetNumberOfAtomsNeededToStoreAttribute(t_object* x, const std::string& name)
{
    return std::ssize(ReadAttribute(x, name, "GetNumberOfAtomsNeededToStoreAttribute").atoms);
}

long GetNumberOfAtomsNeededToStoreAttributes(t_object* x, const AttributeNames& names)
{
    long count = 0;
    for (const std::string& name : names) count += GetNumberOfAtomsNeededToStoreAttribute(x, name);
    return count;
}

long GetNumberOfAttributes(t_object* x)
{
    return std::ssize(allNames(x));
}

long GetNumberOfVisibleAttributes(t_object* x)
{
    return std::ranges::count_if(
        allNames(x), [x](const std::string& name) { return !MaxAttribute(x, name).IsInvisible(); });
}

t_symbol* GetAttributeNameSymbol(void* attribute)
{
    return attr_getname(attribute);
}

t_max_err SetLongAttribute(t_object* x, t_symbol* name, t_atom_long value)
{
    return object_attr_setlong(x, name, value);
}

t_max_err SetFloatAttribute(t_object* x, t_symbol* name, float value)
{
    return object_attr_setfloat(x, name, value);
}

}
