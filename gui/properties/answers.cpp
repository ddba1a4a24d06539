// Sends the values of properties out of the outlet, when a patch asks for them or an editor has changed them.
//
// Most answers come from a row of a table. Here are the few that take an argument or belong to no attribute.

#include "editors/container/cursor.h"
#include "editors/container/editorContainer.h"
#include "editors/framework/properties/accessors.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/boxProperty.h"
#include "gui/properties/properties.h"
#include "gui/properties/viewProperties.h"

#include <max/max.h>

namespace {

using juce::String;
using Answer = std::optional<Values>;

constexpr size_t mostOfView = 2048; // atoms of an answer

Values joined(Values first, const Values& second)
{
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

/** The name of a group in the names of its properties. Some groups can also be asked for by a short name. */
String longNameOf(const String& group)
{
    if (group == "dscroll") return "domainscrollbar";
    if (group == "ruler") return "domainruler";
    return group == "infopanel" ? String("rangeruler") : group;
}

/** The answer for a group as a whole, when no property in it is named. Empty if there is none. */
Values answerGroup(ITavo* x, const String& group)
{
    const EditorContainer& editors = x->views->editors();
    if (group == "numviews") return toValues(editors.getNumEditors());
    if (group == "region") return toValues(editors.getRegionBounds());
    if (group == "cursor") {
        const CursorState& cursor = editors.cursor().get();
        return cursor.settings.shape == CursorShape::bar ? Values{cursor.position}
                                                         : Values{cursor.position, cursor.value};
    }
    const BoxProperty* property = itavo_findBoxProperty(group.toRawUTF8());
    return property ? property->answer(x) : Values();
}

Values answerPart(ITavo* x, const String& group, const String& name)
{
    if (group == "domain") {
        const ValueRange shown = x->views->editors().getDomain().shown;
        if (name == "bounds") return joined({name}, toValues(shown));
        if (name == "range") return {name, shown.extent()};
        if (name == "morva") return {name, std::midpoint(shown.lower, shown.upper)};
    }
    const BoxProperty* property = itavo_findBoxProperty((longNameOf(group) + "_" + name).toRawUTF8());
    return property && !property->has(unanswered) ? joined({name}, property->answer(x)) : Values();
}

Answer answerParamColumn(WexaEditor& view, EditorAtoms arguments)
{
    if (!beginsWithWord(arguments)) return {};
    const String& param = arguments[0].text;
    return Values{param, accessors::columnOf(view.getParamColumnName(param), view.getParamIndex(param))};
}

/** Samples of a curve. The arguments are their number, whether to add their times, and optionally a start and
    an end. */
Answer answerSamples(WexaEditor& view, EditorAtoms arguments)
{
    constexpr int mostSamples = 1 << 20;
    if (!beginsWithNumbers(arguments)) return {};
    const int count = std::min(integerOf(arguments[0]), mostSamples);
    const bool withTimes = arguments.size() > 1 && integerOf(arguments[1]) != 0;
    const bool isPart = arguments.size() > 3 && beginsWithNumbers(arguments.subspan(2), 2);
    std::vector<float> samples =
        isPart ? view.getSplineHandleRange(count, withTimes, {arguments[2].number(), arguments[3].number()})
               : view.getSplineCurveRange(count, withTimes);
    samples.resize(std::min(samples.size(), mostOfView));
    return toValues(samples);
}

Answer answerSelection(WexaEditor& addressed, EditorAtoms arguments)
{
    const WexaEditor& view = accessors::getSelectingView(addressed);
    const bool hasDimension = arguments.size() == 1 && arguments[0].isText();
    Indices selected = hasDimension ? view.getSelectionDataFor(arguments[0].text) : view.getSelectionData();
    selected.resize(std::min(selected.size(), view.isSampled() ? 2 : mostOfView));
    if (selected.empty()) selected = {-1};
    return joined(hasDimension ? Values{arguments[0]} : Values(), toValues(selected));
}

Answer answerRow(const WexaEditor& view, const ViewProperty* property)
{
    if (!property || !property->has(answered)) return {};
    return property->counted(property->get(view));
}

/** Answers properties whose names have two words, like "header fontsize". The second word is the only
    argument, and the answer repeats it. */
Answer answerSecondWord(const WexaEditor& view, const String& keyword, EditorAtoms arguments)
{
    if (arguments.size() != 1 || !arguments[0].isText()) return {};
    const String name = keyword + (keyword == "progress" ? "" : " ") + arguments[0].text;
    const Answer values = name == keyword ? Answer() : answerRow(view, findViewProperty(name));
    return values ? Answer(joined({arguments[0]}, *values)) : std::nullopt;
}

Answer answerViewProperty(WexaEditor& view, const String& keyword, EditorAtoms arguments)
{
    if (keyword == "paramcol") return answerParamColumn(view, arguments);
    if (keyword == "samples") return answerSamples(view, arguments);
    if (keyword == "selection") return answerSelection(view, arguments);
    if (keyword == "header" || keyword == "grid" || keyword == "highlight" || keyword == "progress")
        return answerSecondWord(view, keyword, arguments);
    return answerRow(view, findViewProperty(keyword));
}

}

bool itavo_outputProperty(ITavo* x, t_symbol* group, t_symbol* property)
{
    const Values values = property && *property->s_name
                              ? answerPart(x, itavo_symbolToString(group), itavo_symbolToString(property))
                              : answerGroup(x, itavo_symbolToString(group));
    if (!values.empty()) itavo_outputLater(x, group, itavo_toAtoms(values, values.size()));
    return !values.empty();
}

bool itavo_answerView(ITavo* x, ViewIndex index, const String& name, const String& keyword,
                      EditorAtoms arguments)
{
    WexaEditor* view = x->views->getEditor(index);
    const Answer values = view ? answerViewProperty(*view, keyword, arguments) : Answer();
    if (!values) return false;
    const bool isAudio = index == x->views->audioView();
    EditorAtom reference = isAudio ? 0 : index.value + 1;
    if (keyword != "selection" && (isAudio || name.isNotEmpty())) reference = isAudio ? String("~") : name;
    const Values answer = joined({reference, keyword}, *values);
    if (answer.size() > mostOfView && x->obj.verbose)
        object_warn(&x->obj.object, "%s too big, output length clipped to %d!", keyword.toRawUTF8(),
                    int(mostOfView - 2));
    itavo_outputLater(x, gensym("view"), itavo_toAtoms(answer, mostOfView));
    return true;
}

bool itavo_outputViewProperty(ITavo* x, ViewIndex index, t_symbol* property)
{
    const WexaEditor* view = x->views->getEditor(index);
    const String name = view && x->settings.outputViewName ? view->getEditorName() : String();
    return itavo_answerView(x, index, name, itavo_symbolToString(property), {});
}
