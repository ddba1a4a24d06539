// The properties of the whole box as attributes of its class, in the inspector's categories.

#include "gui/box/work.h"
#include "gui/properties/boxProperty.h"
#include "gui/properties/properties.h"
#include "gui/properties/registration.h"
#include "maxhelpers/attributeTable.h"
#include "maxhelpers/mainThread.h"

#include <max/max.h>
#include <max/ui.h>

namespace {

// The inspector's categories. The hundreds of a property's `order` are its category, counted from 1.
constexpr const char* categories[] = {
    "01-Globals",     "02-View",       "03-Toolbar", "04-Tabs",   "05-BufferChooser", "06-DomainScrollbar",
    "07-DomainRuler", "08-RangeRuler", "09-Region",  "10-Cursor", "11-Splitbars"};

t_max_err getAttribute(ITavo* x, void* attribute, long* ac, t_atom** av)
{
    if (!systhread_ismainthread()) return itavo_answerAttribute(ac, av, {});
    if (!x->obj.initialising) itavo_settleViews(x);
    const ITavoEntry entry(x);
    return itavo_answerAttribute(ac, av, itavo_findBoxProperty(attr_getname(attribute)->s_name)->get(x));
}

/** Sets a property of the box from its attribute. While a box is being made, its views are made as late as
    possible, so that their own saved settings replace those of the box. */
void setOnMainThread(ITavo* x, t_symbol* name, short ac, t_atom* av)
{
    const BoxProperty& property = *itavo_findBoxProperty(name->s_name);
    if (!x->obj.initialising || property.has(needsViews)) itavo_settleViews(x);
    const ITavoEntry entry(x);
    itavo_catchUpViews(x);
    property.set(x, itavo_toValues({av, size_t(ac)}), Via::attribute);
}

t_max_err setAttribute(ITavo* x, void* attribute, long ac, t_atom* av)
{
    defer_medium(x, asMethod(&setOnMainThread), attr_getname(attribute), short(std::min<long>(ac, SHRT_MAX)),
                 av);
    return MAX_ERR_NONE;
}

/** Ignored while a box is being made, because it has its name already. */
void itavo_setNameAttr(ITavo* x, long ac, t_atom* av)
{
    if (!x->obj.initialising) tavoObj_setName(&x->obj, ac, av);
}

/** Adds the attribute "name" of `tavo`, but saves it with the patch: an `itavo` box has no text that would
    keep its name. */
void addNameAttribute(t_class* c)
{
    const MaxAttributeRow name{.name = "name",
                               .type = "atom",
                               .label = "Tavo Container Name",
                               .order = "1",
                               .save = true,
                               .basic = true,
                               .getter = asMethod(&tavoObj_getName),
                               .setter = asMethod(&maxSetter_onMainThread<itavo_setNameAttr, ITavo>)};
    class_sticky_attr(c, "category", gensym("symbol"), 0, categories[0]);
    maxClass_addAttributes(c, {&name, 1});
}

/** The host's name for the type of an attribute's values, and their number. */
std::pair<const char*, long> typeOf(const BoxProperty& property)
{
    const std::string_view name = property.name;
    if (std::holds_alternative<BoxProperty::Member<ValueRange>>(property.field)) return {"float64", 2};
    if (std::holds_alternative<BoxProperty::Member<float>>(property.field)) return {"float32", 0};
    switch (property.kind) {
    case BoxKind::real: return {"float64", 0};
    case BoxKind::word: return {"symbol", 0};
    case BoxKind::colour: return {"float64", 4};
    case BoxKind::atoms:
        return name.starts_with("view") ? std::pair("symbol", itavoMaxTrackViews + 1L)
                                        : std::pair("atom", 0L);
    default: return {"long", 0};
    }
}

const char* styleOf(const BoxProperty& property, bool hasChoices)
{
    if (hasChoices) return property.kind == BoxKind::word ? "enum" : "enumindex";
    if (property.kind == BoxKind::flag) return "onoff";
    return property.kind == BoxKind::colour ? "rgba" : nullptr;
}

void addAttribute(t_class* c, const BoxProperty& property)
{
    const auto [type, size] = typeOf(property);
    const char* choices = property.options.choices ? property.options.choices : property.options.words.names;
    const std::string order = std::to_string(property.order);
    const MaxAttributeRow attribute{
        .name = property.name,
        .type = type,
        .label = property.label,
        .order = property.label ? order.c_str() : nullptr,
        .style = styleOf(property, choices),
        .choices = choices,
        .save = !property.has(unsaved),
        .basic = property.has(basic),
        .paint = !property.has(noRedraw),
        .invisible = property.has(hidden),
        .readsWords = property.options.words.names != nullptr,
        .getter = asMethod(&getAttribute),
        .setter = asMethod(&setAttribute),
        .arraySize = size,
        .flags = property.has(opaque) ? ATTR_GET_OPAQUE_USER | ATTR_SET_OPAQUE_USER : 0};
    maxClass_addAttributes(c, {&attribute, 1});
}

}

void itavo_addProperties(t_class* c)
{
    itavo_addPropertyMessages(c);
    addNameAttribute(c);
    for (const BoxProperty& property : itavo_boxProperties()) {
        const std::string_view name = property.name;
        if (property.order > 0)
            class_sticky_attr(c, "category", gensym("symbol"), 0, categories[property.order / 100 - 1]);
        addAttribute(c, property);
        if (name == "view_track") itavo_addViewAttributes(c);
        if (name == "bgcolor")
            for (const char* alias : {"brgba", "brgb"}) class_attr_style_alias(c, property.name, alias);
        class_sticky_attr_clear(c, "category");
    }
    class_attr_addattr_parse(c, "bgcolor", "preview", gensym("symbol"), 0, "rect_fill");
    itavo_addHiddenViewAttributes(c);
}
