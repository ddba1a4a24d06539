// What goes onto a reference page, read from the class's labels and records.

#include "maxhelpers/documentation/page.h"

#include "maxhelpers/documentation/records.h"

#include <algorithm>

namespace dovramax {

namespace {

// clang-format off
constexpr std::string_view serviceMethods[] = {
    "classname", "generatexml", "dsp", "assist", "dumpout", "signal", "userconnect", "enable", "refchain",
    "signal_startprobe", "signal_probevalue", "signal_endprobe", "nsiginlets", "sendbox", "setvalueof",
    "getvalueof", "preset", "recallpreset", "dblclick", "inletinfo", "readdict", ""};
// clang-format on

std::string classLabel(t_object* x, const char* attribute)
{
    // The text is the label of an attribute of the class, not of the object, so all objects of the
    // class share it.
    return MaxAttribute(class_attr_get(object_class(x), gensym(attribute))).GetLabel();
}

}

std::string MaxXmlDocumentation::GetClassName() const
{
    return object_classname(object)->s_name;
}

std::string MaxXmlDocumentation::GetClassDescription() const
{
    return classLabel(object, "classdescription");
}

std::string MaxXmlDocumentation::GetClassDigest() const
{
    return classLabel(object, "classdigest");
}

std::string MaxXmlDocumentation::GetExternalVersion() const
{
    const auto label = MaxAttribute(object, "externalversion").ReadSubAttribute("label").atoms;
    // The type is checked before the symbol is read, as the atom's value is a union. A label that
    // is empty or does not begin with a symbol gives "unknown version".
    return !label.empty() && label[0].a_type == A_SYM ? label[0].a_w.w_sym->s_name : "unknown version";
}

void MaxXmlDocumentation::GetSeeAlsoList(Texts& names) const
{
    // The list begins with one empty name, so that names.back() exists for the first character.
    // Spaces are dropped wherever they stand: "a, b" gives "a" and "b".
    names.assign(1, "");
    for (const char c : classLabel(object, "classseealso")) {
        if (c == ',')
            names.emplace_back();
        else if (c != ' ')
            names.back() += c;
    }
}

void MaxXmlDocumentation::GetObjectListOfAttributes(Texts& names, int mode) const
{
    GetAttributeNames(object, names, mode);
}

void MaxXmlDocumentation::GetObjectListOfArguments(Texts& names, Texts& descriptions, Texts& types) const
{
    const Texts texts =
        class_doc_texts(object_class(object), "arguments", "MaxXmlDocumentation::GetObjectListOfArguments");
    names = descriptions = types = {};
    // The record is flat, with three texts for each argument, as class_doc_arg appends them. Seven
    // texts would give two arguments, at 0 and 3; the seventh is left out because 6 + 2 is not
    // below 7.
    for (size_t i = 0; i + 2 < texts.size(); i += 3) {
        names.push_back(texts[i]);
        descriptions.push_back(texts[i + 1]);
        types.push_back(texts[i + 2]);
    }
}

void MaxXmlDocumentation::GetObjectListOfInletsDescription(Texts& texts) const
{
    texts = class_doc_texts(object_class(object), "inlets",
                            "MaxXmlDocumentation::GetObjectListOfInletsDescription");
}

void MaxXmlDocumentation::GetObjectListOfOutletsDescription(Texts& texts) const
{
    texts = class_doc_texts(object_class(object), "outlets",
                            "MaxXmlDocumentation::GetObjectListOfOutletsDescription");
}

void MaxXmlDocumentation::getObjectMethodsDescription(std::vector<MethodDescription>& methods) const
{
    methods.clear();
    for (const Texts& texts :
         class_doc_methods(object_class(object), "MaxXmlDocumentation::getObjectMethodsDescription")) {
        MethodDescription& method = methods.emplace_back();
        if (texts.size() < 2) continue;
        method = {texts[0], texts[1], {""}, {""}};
        // Texts 0 to 2 are the name, the description and an empty text, so the pairs begin at 3.
        // With seven texts, the arguments are at 3 and 5.
        for (size_t i = 3; i + 1 < texts.size(); i += 2) {
            method.argumentNames.push_back(texts[i]);
            method.argumentTypes.push_back(texts[i + 1]);
        }
    }
}

void MaxXmlDocumentation::GetObjectListOfMethods(Texts& names, bool filter) const
{
    long count = 0;
    t_symbol** symbols = nullptr;
    class_getmethodnames(object_class(object), &count, &symbols);
    names.clear();
    for (long i = 0; i < count; i++) names.emplace_back(symbols[i] ? symbols[i]->s_name : "");
    // The host allocated the array for the caller, who must free it; names holds copies by now.
    // The symbols themselves are the host's and stay.
    sysmem_freeptr(symbols);
    if (filter) RemoveServiceMethods(names);
}

void MaxXmlDocumentation::RemoveServiceMethods(Texts& names)
{
    // The first name is dropped whatever it is, so the function must get the complete list in the
    // host's order, and only once.
    if (!names.empty()) names.erase(names.begin());
    std::erase_if(names, [](const std::string& name) {
        return std::ranges::count(serviceMethods, name) > 0 || name.find('(') != std::string::npos;
    });
}

}
