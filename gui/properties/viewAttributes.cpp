// The properties of views as attributes of the box: "view_thickness" is the thickness of the current view.
//
// These attributes hold no value of their own and aren't saved. The list below only says how the inspector
// shows each of them, and where an attribute is stricter than the message. Values that don't fit are ignored
// without an error.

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

enum class Takes
{
    usual, // one value of the property's kind, with no word in place of a number; or a list that isn't empty
    anything,
    oneAtom,
    oneInteger,
    numberFirst,
    twoNumbers,
    threeNumbers,
    fourNumbers,
    fourFloats, // four numbers up to 1, also if they are integers
};

struct ViewAttribute
{
    const char* property;
    const char* label;
    Takes takes = Takes::usual;
    const char* type = nullptr;    // the type of a list's elements, or a type that `kind` doesn't tell
    const char* choices = nullptr; // the inspector's choices, if they aren't the property's words
    const char* name = nullptr;    // the attribute's name, if it isn't "view_" and the property's
};

using enum Takes;

// In the inspector's order.
constexpr ViewAttribute listed[] = {
    {"visible", "View Visible"},
    {"allbuffersvisible", "Show All Buffers"},
    {"visiblebufferindices", "Visible Buffers", numberFirst, "atom"},
    {"buffersopacity", "Opacity between current buffer and other visible buffers"},
    {"showinvisiblebuffers", "Show Invisible Buffers", usual, "onoff"},
    {"invisiblebuffersopacity", "Opacity between current buffer and other visible buffers"},
    {"invisiblebufferscolor", "Invisible Buffers Color", threeNumbers},
    {"foremostvisiblebuffer", "Foremost Visible Buffer"},
    {"inactivebufferindices", "Inactive Buffers", numberFirst, "long"},
    {"domainalign", "Domain Alignment Group", anything},
    {"hidenotforemost", "Hide View Unless Foremost"},
    {"interface", "View Graphical Interface", oneAtom, nullptr, ""},
    {"bounds", "View Bounds", anything, "float32"},
    {"autobounds", "Fit View Bounds To Content", anything},
    {"shape", "View Shape", usual, nullptr, "lines steps points zerosteps envelope peaks zeropeaks"},
    {"pointsinshape", "Show Points In Shape"},
    {"thickness", "Line Thickness"},
    {"pointdiam", "Point Diameter"},
    {"fgcolor", "View Foreground Color"},
    {"bgcolor", "View Background Color"},
    {"selectioncolor", "View Selection Color"},
    {"stavecolor", "Stave Color"},
    {"envelopecolor", "Envelope Color"},
    {"colormode", "View Color Mode", usual, nullptr, "rainbow fgcolor"},
    {"colorpattern", "View Color Pattern", usual, "atom"},
    {"fgcolorgradient", "Foreground Color Gradient"},
    {"showmean", "Show Mean"},
    {"showname", "Show View Name"},
    {"layout", "Multi-View Layout", usual, nullptr, "juxtaposed superposed"},
    {"mixedlayout", "Layout Group With Mixed Layout", usual, nullptr, "juxtaposed superposed"},
    {"opacity", "View Opacity"},
    {"foremost", "Foremost Column"},
    {"visiblecolumns", "Visible Columns", usual, "atom"},
    {"paramcols", "Parameter Columns", usual, "atom"},
    {"paramdisplayrange", "Parameter Display Ranges", usual, "atom"},
    {"paramautodisplayrange", "Automatic Parameter Display Ranges", usual, "atom"},
    {"paramdatarange", "Parameter Data Ranges", usual, "atom"},
    {"linkedtrackid", "Linked Track"},
    {"showcolnames", "Show Column Names"},
    {"header visible", "Matrix Header Visible"},
    {"header fgcolor", "Matrix Header Foreground Color", fourFloats},
    {"header bgcolor", "Matrix Header Background Color", fourFloats},
    {"header bordercolor", "Matrix Header Border Color", fourFloats},
    {"header fontstyle", "Matrix Header Font Style"},
    {"header fontname", "Matrix Header Font Name"},
    {"grid visible", "Matrix Grid Visible"},
    {"grid color", "Matrix Grid Color", fourFloats},
    {"scrollbars visible", "Matrix Scrollbars Visible"},
    {"toolbar visible", "Matrix Toolbar Visible"},
    {"visiblesummarycolumns", "Visible Columns in Summary editor", usual, "symbol"},
    {"additionalsummarycolumns",
     "View Additional Columns in Summary editor (For Values Defined In Info Table)", anything, "symbol"},
    {"columnsize", "Matrix Column Size", oneInteger},
    {"columnsizes", "Summary Column Sizes", usual, "atom"},
    {"columnorder", "Summary Column Order", usual, "symbol"},
    {"rowsize", "Matrix Row Size"},
    {"fontsize", "View Font Size"},
    {"fontstyle", "View Font Style"},
    {"fontname", "Matrix Font Name"},
    {"highlight color", "View Highlight Color", fourFloats},
    {"highlight mode", "View Highlight Mode", usual, nullptr, "index indexandbuffer"},
    {"mode", "View Mode", usual, nullptr, ""},
    {"domainoffset", "View Domain Offset", oneAtom},
    {"displayorder", "View Display Order"},
    {"inset", "View Inset"},
    {"snapconfig", "Thumbnail Configuration"},
    {"showprogress", "Show Progress"},
    {"progresscolor", "View Progress Color", fourNumbers},
    {"progressmode", "View Progress Display Mode", usual, nullptr, "bar rectangle fgcolor"},
    {"inactivecolor", "Inactive Color", fourNumbers},
    {"colorgradientbounds", "View start/end  Colors for Gradient", usual, "atom"},
    {"allowinspector", "Allow Inspector"},
};

constexpr ViewAttribute unlisted[] = {
    {"depth", nullptr, twoNumbers, "float32"},
    {"visiblecolumns", nullptr, usual, "symbol", nullptr, "view_columnvisibles"},
    {"visibleindices", nullptr, numberFirst, "long"},
    {.property = "fontsize", .label = nullptr, .name = "fontsize"},
    {.property = "fontstyle", .label = nullptr, .name = "fontface"},
    {.property = "fontname", .label = nullptr, .name = "fontname"},
};

std::map<t_symbol*, const ViewAttribute*> byName;

Values withoutView(const ViewAttribute& attribute, const ViewProperty& property)
{
    if (attribute.name && String(attribute.name) == "fontsize") return toValues(11);
    if (property.options.withoutView) return *property.options.withoutView;
    switch (property.kind) {
    case PropertyKind::real: return attribute.type ? toValues(0) : toValues(0.0);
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
    const ViewAttribute& attribute = *byName.at(attr_getname(object));
    const ViewProperty& property = *findViewProperty(attribute.property);
    const WexaEditor* view = x->host->getEditor(ViewIndex(x->settings.viewTrack));
    return itavo_answerAttribute(ac, av,
                                 view ? property.counted(itavo_readViewProperty(*view, property))
                                      : withoutView(attribute, property));
}

bool fits(Takes takes, const ViewProperty& property, EditorAtoms values)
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
    const ViewAttribute& attribute = *byName.at(name);
    const ViewProperty& property = *findViewProperty(attribute.property);
    Values values = itavo_toValues({av, size_t(ac)});
    if (!fits(attribute.takes, property, values)) return;
    if (attribute.takes == fourFloats) values = itavo_asFloats(values);
    if (attribute.takes == usual && property.kind < PropertyKind::colour) values.resize(1);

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
MaxAttributeRow formOf(const ViewAttribute& attribute, const ViewProperty& property)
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

void addAttribute(t_class* c, const ViewAttribute& attribute, int order)
{
    const ViewProperty& property = *findViewProperty(attribute.property);
    t_symbol* name =
        attribute.name ? gensym(attribute.name) : itavo_stringToSymbol("view_" + itavo_keyOf(property));
    const std::string orderText = std::to_string(order);
    MaxAttributeRow form = formOf(attribute, property);
    form.name = name->s_name;
    form.label = attribute.label;
    form.order = attribute.label ? orderText.c_str() : nullptr;
    form.paint = attribute.label;
    form.invisible = !attribute.label;
    form.getter = asMethod(&itavo_getViewAttr);
    form.setter = asMethod(&itavo_setViewAttr);
    if (name == gensym("view_depth")) form.flags = ATTR_GET_OPAQUE_USER | ATTR_SET_OPAQUE_USER;
    maxClass_addAttributes(c, {&form, 1});
    byName[name] = &attribute;
}

}

void itavo_addViewAttributes(t_class* c)
{
    int order = 201; // of "view_track"
    for (const ViewAttribute& attribute : listed) {
        const std::string_view name = attribute.property;
        const bool isApart = name == "invisiblebufferscolor";
        if (!isApart && name != "additionalsummarycolumns") order++;
        addAttribute(c, attribute, isApart ? 218 : order);
    }
}

void itavo_addHiddenViewAttributes(t_class* c)
{
    for (const ViewAttribute& attribute : unlisted) addAttribute(c, attribute, 0);
}
