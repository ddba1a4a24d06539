// The properties of views as attributes of the box: "view_thickness" is the thickness of the current view.
//
// These attributes hold no value of their own and aren't saved. The table of properties says which there are, how the
// inspector shows each, and where an attribute is stricter than the message. Values that don't fit are ignored without an
// error, except that words for numbers are refused with one (maxhelpers/attributeTable.cpp).

#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/hostValues.h"
#include "gui/properties/registration.h"
#include "gui/properties/viewProperties.h"
#include "maxhelpers/attributeTable.h"

#include <max/max.h>

namespace {

using juce::String;

using enum AttributeTakes;

/** An attribute of the box, and how it shows its property. */
struct ViewAttribute
{
    const ViewProperty* property;
    PropertyAttribute form;
};

// Further names of properties, without a place in the inspector.
constexpr struct
{
    const char *name, *property, *type;
} aliases[] = {
    {"view_columnvisibles", "visiblecolumns", "symbol"},
    {"fontsize", "fontsize", nullptr},
    {"fontface", "fontstyle", nullptr},
    {"fontname", "fontname", nullptr},
};

std::map<t_symbol*, ViewAttribute> byName;

Values withoutView(t_symbol* name, const ViewAttribute& attribute)
{
    const ViewProperty& property = *attribute.property;
    if (name == gensym("fontsize")) return toValues(11);
    if (property.options.withoutView) return *property.options.withoutView;
    switch (property.kind) {
    case PropertyKind::real: return attribute.form.type ? toValues(0) : toValues(0.0);
    case PropertyKind::word:
    case PropertyKind::name: return toValues("");
    case PropertyKind::colour: return toValues(ITavoSettings::black);
    default: return property.isList() ? Values() : toValues(0);
    }
}

t_max_err itavo_getViewAttr(ITavo* x, void* object, long* ac, t_atom** av)
{
    if (!systhread_ismainthread()) return itavo_answerAttribute(ac, av, {});
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    t_symbol* name = attr_getname(object);
    const ViewAttribute& attribute = byName.at(name);
    const ViewProperty& property = *attribute.property;
    const WexaEditor* view = x->views->getEditor(ViewIndex(x->settings.viewTrack));
    return itavo_answerAttribute(ac, av,
                                 view ? property.counted(itavo_readViewProperty(*view, property))
                                      : withoutView(name, attribute));
}

bool fits(AttributeTakes takes, const ViewProperty& property, EditorAtoms values)
{
    switch (takes) {
    case usual: return property.kind == PropertyKind::integer ? beginsWithNumbers(values) : !values.empty();
    case anything: return true;
    case oneAtom: return values.size() == 1;
    case oneInteger: return values.size() == 1 && values[0].isInt();
    case numberFirst: return beginsWithNumbers(values);
    case twoNumbers: return beginsWithNumbers(values, 2);
    case threeNumbers: return beginsWithNumbers(values, 3);
    default: return beginsWithNumbers(values, 4) && values.size() == 4;
    }
}

void setOnMainThread(ITavo* x, t_symbol* name, short ac, t_atom* av)
{
    const ViewProperty& property = *byName.at(name).property;
    const AttributeTakes takes = byName.at(name).form.takes;
    Values values = itavo_toValues({av, size_t(ac)});
    if (!fits(takes, property, values)) return;
    if (takes == fourFloats) values = itavo_asFloats(values);
    if (takes == usual && property.kind < PropertyKind::colour) values.resize(1);

    const auto words = juce::StringArray::fromTokens(property.name, false);
    if (words.size() > 1) values.emplace(values.begin(), words[1]);
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    itavo_catchUpViews(x);
    itavo_applyViewProperty(x, ViewIndex(x->settings.viewTrack), words[0], values);
}

t_max_err itavo_setViewAttr(ITavo* x, void* attribute, long ac, t_atom* av)
{
    defer_medium(x, asMethod(&setOnMainThread), attr_getname(attribute), short(std::min<long>(ac, SHRT_MAX)),
                 av);
    return MAX_ERR_NONE;
}

/** The type, the style and the size. */
MaxAttributeRow formOf(const PropertyAttribute& attribute, const ViewProperty& property)
{
    const char* choices = attribute.choices ? attribute.choices : property.options.words.names;
    const auto form = [&](const char* type, const char* style = nullptr, long size = 0) {
        return MaxAttributeRow{
            .name = nullptr, .type = type, .style = style, .choices = choices, .arraySize = size};
    };
    const bool isFont = String(property.name).endsWith("fontname");
    switch (property.kind) {
    case PropertyKind::onFlag:
    case PropertyKind::flag: return form("long", "onoff");
    case PropertyKind::integer: return form("long", choices ? "enumindex" : nullptr);
    case PropertyKind::real: return attribute.type ? form("long", attribute.type) : form("float32");
    case PropertyKind::word:
    case PropertyKind::name: return form("symbol", choices ? "enum" : isFont ? "font" : nullptr);
    case PropertyKind::reference: return form("atom");
    case PropertyKind::colour: return form("float64", "rgba", 4);
    default: return attribute.type ? form(attribute.type, nullptr, 256) : form("long");
    }
}

/** Without an order the inspector doesn't show the attribute. */
void addAttribute(t_class* c, t_symbol* name, const ViewAttribute& attribute, int order = 0)
{
    const std::string orderText = std::to_string(order);
    MaxAttributeRow form = formOf(attribute.form, *attribute.property);
    form.name = name->s_name;
    form.label = attribute.form.label;
    form.order = order > 0 ? orderText.c_str() : nullptr;
    form.paint = order > 0;
    form.invisible = order == 0;
    form.getter = asMethod(&itavo_getViewAttr);
    form.setter = asMethod(&itavo_setViewAttr);
    if (name == gensym("view_depth")) form.flags = ATTR_GET_OPAQUE_USER | ATTR_SET_OPAQUE_USER;
    maxClass_addAttributes(c, {&form, 1});
    byName[name] = attribute;
}

void addAttribute(t_class* c, const ViewProperty& property, int order = 0)
{
    addAttribute(c, itavo_stringToSymbol("view_" + itavo_keyOf(property)),
                 {&property, property.options.attribute}, order);
}

}

void itavo_addViewAttributes(t_class* c)
{
    int order = 201; // of "view_track"
    for (const ViewProperty* property : viewPropertiesIn<&PropertyOptions::inInspector>()) {
        if (property->options.inInspector < 0) continue;
        const std::string_view name = property->name;
        const bool isApart = name == "invisiblebufferscolor";
        if (!isApart && name != "additionalsummarycolumns") order++;
        addAttribute(c, *property, isApart ? 218 : order);
    }
}

void itavo_addHiddenViewAttributes(t_class* c)
{
    for (const ViewProperty* property : viewPropertiesIn<&PropertyOptions::inInspector>())
        if (property->options.inInspector < 0) addAttribute(c, *property);
    for (const auto& [name, property, type] : aliases)
        addAttribute(c, gensym(name), {findViewProperty(property), {.type = type}});
}
