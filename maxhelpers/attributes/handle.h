// A handle for one attribute of an object, which reads the attribute's properties.
//
// An attribute is itself an object with attributes, here called sub-attributes: label, default, order,
// category … A handle owns nothing and shouldn't be kept. If the attribute doesn't exist, its handle answers
// like that of an attribute without sub-attributes. Main thread only.
#pragma once

#include <max/attributes.h>

#include <iosfwd>
#include <string>
#include <vector>

namespace dovramax {

/** What reading an attribute of an object, or a sub-attribute of an attribute, gave. With MAX_ERR_GENERIC
    there may be values as well; they count for sub-attributes only. */
struct AttributeValue
{
    AttributeValue(void* owner, t_symbol* name);
    AttributeValue(void* owner, const std::string& name) : AttributeValue(owner, gensym(name.c_str())) {}

    t_max_err error = MAX_ERR_NONE;
    long count = 0; // as the getter has answered it; below 0 it has failed without an error
    std::vector<t_atom> atoms;
};

class MaxAttribute
{
public:
    MaxAttribute(void* x, const std::string& name);
    explicit MaxAttribute(void* attributeObject) : attribute(attributeObject) {}

    void* GetObject() const { return attribute; }
    bool IsNull() const { return !attribute; }
    std::string GetName() const;
    /** "int", "float", "symbol" or "unknown". */
    std::string GetTypeName() const;

    bool IsGetOpaque() const { return hasFlag(ATTR_GET_OPAQUE); }
    bool IsSetOpaque() const { return hasFlag(ATTR_SET_OPAQUE); }
    bool IsGetOpaqueUser() const { return hasFlag(ATTR_GET_OPAQUE_USER); }
    bool IsSetOpaqueUser() const { return hasFlag(ATTR_SET_OPAQUE_USER); }
    /** Whether it is an attribute that the host gives to every box, or to every parameter. */
    bool IsBoxAttribute() const;
    bool IsParameterAttribute() const;
    bool IsInvisible() const;
    bool CanBeReset() const;

    bool HasSubAttribute(t_symbol* name) const;
    bool HasDefault() const { return HasSubAttribute(gensym("default")); }
    bool HasMaxValue() const { return HasSubAttribute(gensym("maxvalue")); }
    bool HasMinValue() const { return HasSubAttribute(gensym("minvalue")); }
    bool HasUnits() const { return HasSubAttribute(gensym("units")); }
    bool HasDescription() const { return HasSubAttribute(gensym("description")); }
    bool HasCategory() const { return HasSubAttribute(gensym("category")); }
    bool HasLabel() const { return HasSubAttribute(gensym("label")); }
    bool HasDigest() const { return HasSubAttribute(gensym("digest")); }
    bool HasOrder() const { return HasSubAttribute(gensym("order")); }

    // The first value of a sub-attribute as text, floats with two decimals or as many as they need;
    // `absent` when there is none.
    using Text = std::string;
    Text GetValueOf(t_symbol* name, const Text& absent) const;
    Text GetDefault(const Text& absent) const { return GetValueOf(gensym("default"), absent); }
    Text GetMaxValue(const Text& absent) const { return GetValueOf(gensym("maxvalue"), absent); }
    Text GetMinValue(const Text& absent) const { return GetValueOf(gensym("minvalue"), absent); }
    Text GetLabel(const Text& absent = "") const { return GetValueOf(gensym("label"), absent); }
    Text GetUnits(const Text& absent) const { return GetValueOf(gensym("units"), absent); }
    Text GetCategory(const Text& absent) const { return GetValueOf(gensym("category"), absent); }
    Text GetDescription(const Text& absent) const { return GetValueOf(gensym("description"), absent); }
    /** 0 when it has none. */
    long GetOrder() const;
    void GetEnumChoices(std::vector<Text>& choices, const Text& absent) const;

    /** The attribute's element of a reference page (documentation/page.cpp). */
    void WriteReferenceXml(std::ostream& out) const;

    /** The values of a sub-attribute. If it doesn't exist, there are no values, and that is no error. */
    AttributeValue ReadSubAttribute(const std::string& name) const;

private:
    bool hasFlag(long flag) const { return attribute && (attr_getflags(attribute) & flag) != 0; }
    bool isOne(const char* name, const char* asker, const char* notAnInteger) const;

    void* attribute;
};

}
