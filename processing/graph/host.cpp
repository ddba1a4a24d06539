// Loads modules from externals, and converts the values of their attributes from and to atoms.

#include "processing/graph/host.h"

#include "core/support/atomValues.h"
#include "core/support/hash.h"

#include <max/max.h>

#include <algorithm>

namespace {

constexpr long mostValues = 1024;
constexpr double lowestRate = 1 / 31536e6, highestRate = 96e9; // frames a second

bool isList(const Vuro::Attr& attribute)
{
    return attribute.isArray || attribute.isVarSize;
}

bool isNumber(const Vuro::Attr& attribute)
{
    return attribute.type == VuroAttrInt || attribute.type == VuroAttrFloat ||
           attribute.type == VuroAttrDouble;
}

bool hasItems(Vuro::Attr& attribute)
{
    const auto* items = attribute.type == VuroAttrEnum ? attribute.getEnumList() : nullptr;
    return items && !items->empty();
}

t_symbol* hostTypeOf(const Vuro::Attr& attribute)
{
    switch (attribute.type) {
    case VuroAttrEnum: return gensym(isList(attribute) ? "atom" : "long");
    case VuroAttrBool:
    case VuroAttrInt: return gensym("long");
    case VuroAttrFloat: return gensym("float32");
    case VuroAttrDouble: return gensym("float64");
    case VuroAttrString:
    case VuroAttrDictionary: return gensym("symbol");
    default: return nullptr;
    }
}

void expose(t_object* box, const std::string& instance, Vuro::Attr& attribute, long order, method getter,
            method setter)
{
    const std::string fullName = instance + "." + attribute.name;
    const char* name = fullName.c_str();
    t_symbol* type = hostTypeOf(attribute);
    object_addattr(box, isList(attribute)
                            ? attr_offset_array_new(name, type, mostValues, 0, getter, setter, 0, 0)
                            : attribute_new(name, type, 0, getter, setter));
    t_symbol* symbol = gensym("symbol");
    if (attribute.type == VuroAttrBool) object_attr_addattr_parse(box, name, "style", symbol, 0, "onoff");
    if (hasItems(attribute) && !isList(attribute)) {
        std::string items;
        for (const char* item : *attribute.getEnumList())
            items += (items.empty() ? "" : " ") + std::string(item);
        object_attr_addattr_parse(box, name, "style", symbol, 0, "enumindex");
        object_attr_addattr_parse(box, name, "enumvals", symbol, 0, items.c_str());
    }
    const std::string label =
        std::string(attribute.description ? attribute.description : "") + " (" + instance + ")";
    object_attr_addattr_format(box, name, "label", symbol, 0, "s", gensym(label.c_str()));
    object_attr_addattr_format(box, name, "order", gensym("long"), 0, "l", order);
}

t_atom textAtom(const char* text)
{
    return tavoAtom_fromSym(gensym(text ? text : ""));
}

/** Converts a value to an atom. A value of an unknown type becomes 0. */
t_atom atomOf(const VuroAttrValue& value)
{
    if (value.type == VuroAttrString) return textAtom(value.text);
    if (value.type == VuroAttrDouble) return tavoAtom_fromFloat(value.number);
    return tavoAtom_fromLong(value.type == VuroAttrInt ? value.integer : 0);
}

t_atom atomOf(Vuro::Attr& attribute, uint32_t i)
{
    if (isList(attribute) && hasItems(attribute))
        if (const char* item = attribute.getString(i)) return textAtom(item);
    switch (attribute.type) {
    case VuroAttrFloat:
    case VuroAttrDouble: return tavoAtom_fromFloat(attribute.getDouble(i));
    case VuroAttrString:
    case VuroAttrDictionary: return textAtom(attribute.getString(i));
    case VuroAttrVariant: return atomOf(attribute.getValue(i));
    default: return tavoAtom_fromLong(attribute.getInt(i));
    }
}

void setValue(Vuro::Attr& attribute, uint32_t i, const t_atom& value)
{
    if (value.a_type == A_SYM)
        attribute.setString(i, value.a_w.w_sym->s_name, true);
    else if (value.a_type == A_LONG)
        attribute.setInt(i, int32_t(value.a_w.w_long), true);
    else
        attribute.setDouble(i, value.a_w.w_float, true);
}

/** Sets an attribute to the text of the dictionary with this name. If there is none, the name itself is the
    text. */
void setJson(VuroDictionaryAttr& attribute, t_symbol* name)
{
    t_dictionary* dictionary = dictobj_findregistered_retain(name);
    char* text = dictionary ? dictobj_dictionarytostring(dictionary) : nullptr;
    attribute.setJson(text ? text : name->s_name);
    sysmem_freeptr(text);
    if (dictionary) dictobj_release(dictionary);
}

}

std::unique_ptr<Vuro> MaxVuroHost::create(const std::string& moduleName, Vuro::Parent* parent)
{
    t_atom argument;
    atom_setobj(&argument, parent);
    const auto make = [&](const std::string& name) {
        return static_cast<VuroModuleObject*>(
            object_new_typed(gensym("box"), gensym(name.c_str()), 1, &argument));
    };
    const std::string name = prefix + "." + moduleName, otherName = "lemu." + moduleName;
    VuroModuleObject* carrier = make(name);
    if (!carrier) {
        std::printf("%s not found, trying to load %s\n", name.c_str(), otherName.c_str());
        carrier = make(otherName);
    }
    if (!carrier) object_error(object, "cannot find external module %s", name.c_str());
    return std::unique_ptr<Vuro>(carrier ? carrier->module : nullptr);
}

bool MaxVuroHost::setGraph(const char* text, Vuro* receiver)
{
    const auto tree = vuroGraph_parse(text);
    if (!tree || !graph.instantiate(*tree, *this, this)) return false;
    output.setReceiver(receiver, false);
    graph.top()->setReceiver(&output, false);
    return true;
}

int MaxVuroHost::Output::streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width,
                                          uint32_t height, const char** labels, bool hasVarSize,
                                          double domain, uint32_t maxFrames)
{
    format = {hasTimeTags, rate, offset, width, height, {}, hasVarSize, domain, maxFrames};
    for (uint32_t i = 0; labels && i < width; i++) format.labels.emplace_back(labels[i] ? labels[i] : "");
    if (receivers.empty()) return 0;
    return propagate(&Vuro::streamAttributes, hasTimeTags, rate, offset, width, height, labels, hasVarSize,
                     domain, maxFrames);
}

void MaxVuroHost::announceInput()
{
    std::lock_guard guard(attributesLock);
    if (!graph.top()) return;
    std::vector<const char*> labels(input.labels.empty() ? 0 : input.width, "unnamed");
    for (size_t i = 0; i < std::min(labels.size(), input.labels.size()); i++)
        labels[i] = input.labels[i].c_str();
    graph.top()->streamAttributes(input.hasTimeTags, input.rate, input.offset, input.width, input.height,
                                  labels.empty() ? nullptr : labels.data(), input.hasVarSize, input.domain,
                                  input.maxFrames);
}

void MaxVuroHost::setInputFormat(VuroHostFormat format)
{
    std::lock_guard guard(attributesLock);
    input = std::move(format);
    input.rate = std::clamp(input.rate, lowestRate, highestRate);
    announceInput();
}

VuroHostFormat MaxVuroHost::getInputFormat()
{
    std::lock_guard guard(attributesLock);
    return input;
}

VuroHostFormat MaxVuroHost::getOutputFormat()
{
    std::lock_guard guard(attributesLock);
    return output.format;
}

void MaxVuroHost::copyGraph(VuroGraph& copy, Vuro::Parent* engine)
{
    std::lock_guard guard(attributesLock);
    copy.copyFrom(graph, *this, engine);
}

void MaxVuroHost::exposeAttributes(method getter, method setter)
{
    long firstOrder = 0;
    for (const auto& [instance, module] : graph.instances()) {
        long order = firstOrder += 256;
        for (Vuro::Attr* attribute : module->attributes) {
            if (attribute && attribute->name) expose(object, instance, *attribute, order, getter, setter);
            order++;
        }
    }
}

std::vector<t_atom> MaxVuroHost::getAttr(const t_symbol* name, const VuroGraph& of)
{
    std::lock_guard guard(attributesLock);
    Vuro::Attr* attribute = of.findAttr(name->s_name);
    std::vector<t_atom> values;
    if (attribute && attribute->type != VuroAttrOpaque)
        for (uint32_t i = 0; i < attribute->getSize(); i++) values.push_back(atomOf(*attribute, i));
    return values;
}

bool MaxVuroHost::setAttr(const t_symbol* name, std::span<const t_atom> values, const VuroGraph& of,
                          bool silent)
{
    std::lock_guard guard(attributesLock);
    Vuro::Attr* attribute = of.findAttr(name->s_name);
    if (!attribute) return true;
    const auto isValue = [](const t_atom& atom) { return tavoAtom_isNumber(atom) || atom.a_type == A_SYM; };
    const auto count = uint32_t(std::ranges::find_if_not(values, isValue) - values.begin());
    if (count == 0 && !attribute->isVarSize) {
        object_error(object, "missing argument for attribute %s", name->s_name);
        return false;
    }
    const auto word = std::ranges::find(values.first(count), A_SYM, &t_atom::a_type);
    if (isNumber(*attribute) && word != values.first(count).end()) {
        object_error(object, "invalid argument %s for attribute %s", word->a_w.w_sym->s_name, name->s_name);
        return false;
    }
    attribute->setSize(count);
    for (uint32_t i = 0; i < count; i++) setValue(*attribute, i, values[i]);
    if (attribute->type == VuroAttrDictionary && count > 0)
        if (auto* json = dynamic_cast<VuroDictionaryAttr*>(attribute))
            setJson(*json, atom_getsym(&values[0]));
    attribute->noteChange(silent);
    return true;
}

void MaxVuroHost::streamAttributesChanged(Vuro*, Vuro::Attr*)
{
    announceInput();
}

void MaxVuroHost::signalError(Vuro*, std::string message)
{
    object_error(object, "error in Vuro chain: %s", message.c_str());
}

void MaxVuroHost::signalWarning(Vuro*, std::string message)
{
    object_warn(object, "warning in Vuro chain: %s", message.c_str());
}
