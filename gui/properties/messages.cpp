// The messages that set the properties of the box and its views, and those that ask for them.
//
// All of these messages run from the main thread's queue, whatever thread they come from. So an answer
// includes everything that was set before the question. Only the position of the cursor is set at once.

#include "core/support/units.h"
#include "editors/container/arrangement.h"
#include "editors/container/editorContainer.h"
#include "editors/container/widgets.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/boxAccessors.h"
#include "gui/properties/properties.h"
#include "gui/properties/registration.h"
#include "gui/properties/viewProperties.h"

#include <max/max.h>

namespace {

using juce::String;
using enum PropertyResult;

struct Message
{
    const char* name;
    const char* alias = nullptr;
    void (*run)(ITavo*, const Message&, EditorAtoms);
    const char* group = name;   // the group of properties that the message is about
    const char* spoken = group; // the message's name in error texts
    bool takesTimes = false;
};

bool hasKeywordAndValue(EditorAtoms values)
{
    return values.size() >= 2 && values[0].isText();
}

void refuse(ITavo* x, const Message& message)
{
    itavo_error(x, "invalid arguments for %s", message.spoken);
}

void report(ITavo* x, PropertyResult result, const Message& message, const String& keyword)
{
    if (result == undefined)
        itavo_error(x, "undefined %s property '%s'", message.spoken, keyword.toRawUTF8());
    if (result == invalid)
        itavo_error(x, "invalid arguments for %s property '%s'", message.spoken, keyword.toRawUTF8());
}

bool set(ITavo* x, std::string_view name, EditorAtoms values)
{
    return itavo_setBoxProperty(x, name, {values.begin(), values.end()});
}

/** Sets a property of the message's group. The first value is the keyword. */
PropertyResult setInGroup(ITavo* x, const Message& message, EditorAtoms values)
{
    std::string name = message.group + ("_" + values[0].text).toStdString();
    const BoxProperty* property = itavo_findBoxProperty(name);
    if (name == "tabs_color")
        name = "tabs_bgcolor";
    else if (name == "cursor_circle_filled")
        name = "cursor_circlefilled";
    else if (!property || property->has(attributeOnly))
        return undefined;
    return set(x, name, values.subspan(1)) ? handled : invalid;
}

// Messages that set

void groupMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    if (!hasKeywordAndValue(values)) return refuse(x, message);
    report(x, setInGroup(x, message, values), message, values[0].text);
}

void cursorMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    if (hasKeywordAndValue(values) && values[0].text.isNotEmpty()) return groupMessage(x, message, values);
    if (beginsWithWord(values)) values = values.subspan(1);
    if (!beginsWithNumbers(values)) return;
    x->settings.cursorPosition = values[0].number();
    if (beginsWithNumbers(values.subspan(1))) x->settings.cursorValue = values[1].number();
    itavo_applyCursorPosition(x);
}

void setRegion(ITavo* x, ValueRange region)
{
    x->views->setRegion(region);
    x->screen->givenRegion = {};
    itavo_touch(x, gensym("region_bounds"));
    itavo_refreshLayers(x);
}

void setEndOfRegion(ITavo* x, double ValueRange::*end, double time)
{
    GivenEnds& given = x->screen->givenRegion;
    ValueRange ends = given.orElse(x->settings.region);
    ends.*end = time;
    const bool lacksEnd = end == &ValueRange::lower && ends.upper <= 0;
    setRegion(x, lacksEnd ? ends : between(ends.lower, ends.upper));
    given = {ends, x->settings.region};
}

void regionMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    const bool endsWithNumber = values.size() == 2 && beginsWithNumbers(values.subspan(1));
    if (endsWithNumber && beginsWithNumbers(values))
        setRegion(x, between(values[0].number(), values[1].number()));
    else if (endsWithNumber && values[0].text == "begin")
        setEndOfRegion(x, &ValueRange::lower, values[1].number());
    else if (endsWithNumber && values[0].text == "end")
        setEndOfRegion(x, &ValueRange::upper, values[1].number());
    else if (hasKeywordAndValue(values))
        setInGroup(x, message, values);
}

void splitMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    if (hasKeywordAndValue(values))
        setInGroup(x, message, values);
    else if (beginsWithNumbers(values))
        x->views->editors().arrangement().setEditorSizes(itavo_toSizes(values));
    else
        return refuse(x, message);
    itavo_refreshLayers(x);
}

/** "layout" and "orientation" take one of their words. */
std::optional<int> chosenWord(ITavo* x, const Message& message, EditorAtoms values)
{
    if (!beginsWithWord(values)) {
        refuse(x, message);
        return {};
    }
    const auto number = itavo_findBoxProperty(message.name)->options.words.numberOf(values[0].text);
    if (!number) itavo_error(x, "undefined %s '%s'", message.name, values[0].text.toRawUTF8());
    return number;
}

void orientationMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    if (chosenWord(x, message, values)) set(x, message.name, values);
}

void layoutMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    const auto number = chosenWord(x, message, values);
    if (!number) return;
    x->settings.layout = *number;
    itavo_applyLayout(x, values.subspan(1));
    itavo_touch(x, gensym("layout"));
    itavo_refreshLayers(x);
}

/** A message with the name of a property sets this property. */
void plainMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    if (!set(x, message.group, values)) refuse(x, message);
}

void resizeMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    set(x, message.group, values);
}

void foremostMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    if (!beginsWithWord(values) && !beginsWithNumbers(values)) return refuse(x, message);
    boxAccessors::setForemost(x, values);
}

void domainMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    if (!beginsWithWord(values)) return refuse(x, message);
    const int result = itavo_applyDomainProperty(x, itavo_stringToSymbol(values[0].text),
                                                 itavo_toAtoms(values.subspan(1), values.size()));
    report(x, result > 0 ? handled : result == 0 ? undefined : invalid, message, values[0].text);
}

void viewMessage(ITavo* x, const Message& message, EditorAtoms values)
{
    ViewIndex view = allViews;
    if (const int number = beginsWithNumbers(values) ? integerOf(values[0]) : 0; number > 0) {
        view = x->views->viewOfNumber(number);
        if (x->views->getNumEditors() > 0 && !x->views->getEditor(view))
            return itavo_error(x, "invalid view index %d for view message", number);
    }
    if (beginsWithWord(values)) {
        const String& name = values[0].text;
        view = itavo_viewOfName(x, name);
        if (view.value < 0 && itavo_namesAudioView(name)) return itavo_error(x, "no audio buffer associated");
        if (view.value < 0) return itavo_error(x, "invalid view name %s for view message", name.toRawUTF8());
    }
    // With -1 a box reports edits of its buffer chooser, which is no view. A box that follows it passes them over.
    if (beginsWithNumbers(values) && integerOf(values[0]) < 0) return;
    if (values.size() < 2 || !values[1].isText()) return refuse(x, message);
    const String& keyword = values[1].text;
    const PropertyResult result = itavo_applyViewProperty(x, view, keyword, values.subspan(2));
    if (keyword != "displayorder") report(x, result, message, keyword);
}

template <void (Widgets::*show)(bool)>
void panelMessage(ITavo* x, const Message&, EditorAtoms values)
{
    if (!beginsWithNumbers(values)) return;
    if (x->settings.bufferChooserVisible == 0) set(x, "bufferchooser_visible", values);
    (x->views->editors().widgets().*show)(integerOf(values[0]) == 1);
    itavo_refreshLayers(x);
}

void componentsMessage(ITavo* x, const Message&, EditorAtoms values)
{
    if (!beginsWithWord(values) || x->settings.freeze) return;
    const EditorContainer::Batch batch(x->views->editors());
    for (const char* part :
         {"bufferchooser", "domainruler", "domainscrollbar", "rangeruler", "tabs", "toolbar"}) {
        bool visible = false;
        for (const String& word : wordsOf(values))
            visible = word != "none" && (visible || word == "all" || word == part);
        set(x, part + std::string("_visible"), toValues(visible));
    }
}

// Messages that ask

void askWhole(ITavo* x, const Message& message, EditorAtoms)
{
    itavo_outputProperty(x, gensym(message.group));
}

void askDomain(ITavo* x, const Message& message, EditorAtoms)
{
    itavo_outputProperty(x, gensym(message.group), gensym("bounds"));
}

void lacksProperty(ITavo* x, const Message& message)
{
    itavo_error(x, "missing property name argument in message %s", message.name);
}

void hasNoProperty(ITavo* x, const Message& message, const String& name)
{
    itavo_error(x, "invalid property name '%s' in message %s", name.toRawUTF8(), message.name);
}

void askPart(ITavo* x, const Message& message, EditorAtoms values)
{
    if (!beginsWithWord(values)) return lacksProperty(x, message);
    if (!itavo_outputProperty(x, gensym(message.group), itavo_stringToSymbol(values[0].text)))
        hasNoProperty(x, message, values[0].text);
}

void askWholeOrPart(ITavo* x, const Message& message, EditorAtoms values)
{
    askPart(x, message, values.empty() ? EditorAtoms(toValues("")) : values);
}

void askView(ITavo* x, const Message& message, EditorAtoms values)
{
    ViewIndex view;
    if (beginsWithNumbers(values)) {
        const int number = integerOf(values[0]);
        view = x->views->viewOfNumber(number);
        if (!x->views->getEditor(view))
            return itavo_error(x, "invalid view index %d in message getview", number);
    } else if (beginsWithWord(values)) {
        const String& name = values[0].text;
        view = itavo_viewOfName(x, name);
        if (view.value < 0 && itavo_namesAudioView(name))
            return itavo_error(x, "no audio buffer associated in message getview");
        if (view.value < 0)
            return itavo_error(x, "invalid track name '%s' in message getview", name.toRawUTF8());
    } else {
        return itavo_error(x, "missing track name or view id in message getview");
    }
    if (values.size() < 2 || !values[1].isText()) return lacksProperty(x, message);
    if (!itavo_answerView(x, view, values[0].text, values[1].text, values.subspan(2)))
        hasNoProperty(x, message, values[1].text);
}

const Message messages[] = {
    {"view", nullptr, viewMessage},
    {.name = "domain", .run = domainMessage, .takesTimes = true},
    {.name = "cursor", .run = cursorMessage, .takesTimes = true},
    {.name = "region", .run = regionMessage, .takesTimes = true},
    {"domainscrollbar", "dscroll", groupMessage},
    {"rangeruler", "infopanel", groupMessage},
    {"domainruler", "ruler", groupMessage, "domainruler", "domain ruler"},
    {"bufferchooser", nullptr, groupMessage},
    {"toolbar", nullptr, groupMessage},
    {"tabs", nullptr, groupMessage},
    {"splitbars", "split", splitMessage, "splitbars", "split"},
    {"layout", nullptr, layoutMessage},
    {"orientation", nullptr, orientationMessage},
    {"bgcolor", nullptr, plainMessage},
    {"foremost", nullptr, foremostMessage},
    {"tool", nullptr, plainMessage},
    {"resizewithwindow", nullptr, resizeMessage, "windresize"},
    {"visiblecomponents", nullptr, componentsMessage},
    {"showbuffersummary", nullptr, panelMessage<&Widgets::setBufferSummaryVisible>},
    {"showbufferinfo", nullptr, panelMessage<&Widgets::setBufferInfoVisible>},

    {"getbgcolor", nullptr, askWhole, "bgcolor"},
    {"getdomain", nullptr, askDomain, "domain"},
    {"getforemost", nullptr, askWhole, "foremost"},
    {"getlayout", nullptr, askWhole, "layout"},
    {"getopacity", nullptr, askWhole, "opacity"},
    {"getorientation", nullptr, askWhole, "orientation"},
    {"getvieworder", nullptr, askWhole, "vieworder"},
    {"getnumviews", nullptr, askWhole, "numviews"},
    {"getcursor", nullptr, askWholeOrPart, "cursor"},
    {"getregion", nullptr, askWholeOrPart, "region"},
    {"getbufferchooser", nullptr, askWholeOrPart, "bufferchooser"},
    {"getview", nullptr, askView},
    {"getrangeruler", "getinfopanel", askPart, "rangeruler"},
    {"getdomainruler", "getruler", askPart, "domainruler"},
    {"getdomainscrollbar", "getscrollbar", askPart, "domainscrollbar"},
    {"gettoolbar", nullptr, askPart, "toolbar"},
    {"gettabs", nullptr, askPart, "tabs"},
    {"getsplitbars", nullptr, askPart, "splitbars"},
};

/** Replaces times with a unit ("1.5s") by their ms. */
void readTimes(std::span<t_atom> atoms)
{
    for (t_atom& atom : atoms)
        if (double ms; atom.a_type == A_SYM && tavoAtom_parseTime(atom, &ms)) atom = tavoAtom_fromFloat(ms);
}

void runMessage(ITavo* x, t_symbol* selector, short ac, t_atom* av)
{
    const std::string_view name = selector->s_name;
    const Message& message = *std::ranges::find_if(
        messages, [&](const Message& m) { return name == m.name || (m.alias && name == m.alias); });
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    itavo_catchUpViews(x);
    std::vector<t_atom> atoms(av, av + ac);
    if (message.takesTimes) readTimes(atoms);
    message.run(x, message, itavo_toValues(atoms));
}

void receiveMessage(ITavo* x, t_symbol* selector, long ac, t_atom* av)
{
    const bool isPosition = selector == gensym("cursor") && ac > 0 && av->a_type != A_SYM;
    (isPosition ? defer_medium : defer_low)(x, asMethod(&runMessage), selector,
                                            short(std::min<long>(ac, SHRT_MAX)), av);
}

}

void itavo_addPropertyMessages(t_class* c)
{
    for (const Message& message : messages)
        for (const char* name : {message.name, message.alias})
            if (name) class_addmethod(c, asMethod(&receiveMessage), name, A_GIMME, 0);
}
