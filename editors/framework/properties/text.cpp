// Writing and reading the texts in which views describe themselves.
//
// Patches keep these texts, so the items and their order stay as they are. Which items a text has, what each
// holds, and when a short text needs it, is said in the table of properties.

#include "editors/framework/properties/text.h"

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/properties/property.h"

namespace {

using juce::String;
using juce::StringArray;

constexpr const char* separator = ", ";

// The items whose text a view keeps. The temporary ones grow again as their entries are set.
constexpr struct KeptText
{
    const char* keyword;
    String EditorParamTexts::*text;
    bool isTemporary = false;
} keptTexts[] = {
    {"paramcols", &EditorParamTexts::columns},
    {"paramdisplayrange", &EditorParamTexts::displayRanges},
    {"paramautodisplayrange", &EditorParamTexts::autoDisplayRanges},
    {"paramdatarange", &EditorParamTexts::dataRanges},
    {"temporaryparamcols", &EditorParamTexts::temporaryColumns, true},
    {"temporarydisplayrange", &EditorParamTexts::temporaryDisplayRanges, true},
};

StringArray itemsOf(const String& text)
{
    auto items = StringArray::fromTokens(text, ",", "");
    items.trim();
    items.removeEmptyStrings();
    return items;
}

String firstWordOf(const String& text)
{
    return text.upToFirstOccurrenceOf(" ", false, false);
}

String restOf(const String& text)
{
    return text.fromFirstOccurrenceOf(" ", false, false).trim();
}

String valueText(const WexaEditor& view, const ViewProperty& property)
{
    const PropertyOptions& options = property.options;
    const Values values = property.counted(options.asText ? options.asText(view) : property.get(view));
    if (!property.has(writtenAsWord)) return textOf(values);
    const String word = options.words.nameOf(values[0].integer);
    return word.isEmpty() ? options.words.nameOf(*options.words.other) : word;
}

bool isModified(const WexaEditor& view, const ViewProperty& property)
{
    const PropertyOptions& options = property.options;
    if (options.isModified) return options.isModified(view)[0].integer != 0;
    return valueText(view, property) != textOf(*options.usual);
}

template <int PropertyOptions::*place>
String writeItems(const WexaEditor& view, auto isWritten)
{
    StringArray items;
    for (const ViewProperty* property : viewPropertiesIn<place>())
        if (isWritten(property->options.*place, *property)) items.add(attributeItem(view, property->name));
    return items.joinIntoString(separator);
}

/** The property that an item sets, or null if there is none. */
const ViewProperty* propertyOf(const String& item)
{
    const TextItem read = readTextItem(item);
    EditorAtoms values = read.values;
    return takeViewProperty(read.keyword, values);
}

/** Whether a new view gets the right bounds from its data by itself, so that none need to be saved. */
bool startsFromItsBounds(const WexaEditor& view)
{
    return view.boundsFollowData() || (view.bounds.areDefault && view.isEmpty());
}

String describe(const WexaEditor& view, const String& items)
{
    return "interface " + String(view.getInterface()->kind) + separator + items;
}

/** When a view reads its own text, an unknown name is black, and two numbers are a colour too. */
Values parseColourText(EditorAtoms values)
{
    if (values.size() == 2) return {integerOf(values[0]), 255, 255};
    const auto colour = colourOf(values, juce::Colours::black);
    return colour ? toValues(*colour) : Values();
}

}

String attributeItem(const WexaEditor& view, const String& propertyName)
{
    return propertyName + " " + valueText(view, *findViewProperty(propertyName));
}

String withSavedBounds(const WexaEditor& view, const String& text)
{
    const bool hasBounds =
        view.hasValueBounds() || view.bounds.user; // those of a table are for its thumbnails
    if (!hasBounds || view.bounds.areAutomatic()) return text;
    if (startsFromItsBounds(view)) return text.replace(separator + attributeItem(view, "bounds"), {});
    const String item = "bounds " + textOf(findViewProperty("bounds")->options.asSaved(view));
    return itemsOf(text).contains(item) ? text : text + separator + item;
}

String withoutMissingBuffers(int numBuffers, const String& text)
{
    const auto isMissing = [=](const EditorAtom& number) { return number.number() > numBuffers; };
    StringArray items = itemsOf(text);
    items.strings.removeIf([&](const String& item) {
        return firstWordOf(item).endsWith("bufferindices") &&
               std::ranges::any_of(valuesOfText(restOf(item)), isMissing);
    });
    return items.joinIntoString(separator);
}

TextItem readTextItem(const String& text)
{
    const String keyword = firstWordOf(text.trim()), rest = restOf(text.trim());
    TextItem item{keyword == "showmeans" ? "showmean" : keyword, valuesOfText(rest)};
    EditorAtoms values = item.values;
    const ViewProperty* property = takeViewProperty(item.keyword, values);
    if (!property || values.empty()) return item;

    const bool isNumber = values.size() == 1 && values[0].isNumber();
    if (property->kind == PropertyKind::name || (property->kind == PropertyKind::reference && !isNumber)) {
        const size_t secondWords = item.values.size() - values.size();
        item.values.resize(secondWords);
        item.values.emplace_back(secondWords ? restOf(rest) : rest);
    }
    return item;
}

String WexaEditor::getAllAttributesString() const
{
    return writeItems<&PropertyOptions::inText>(*this, [this](int place, const ViewProperty& property) {
        return place > 0 || isModified(*this, property);
    });
}

String WexaEditor::getModifiedAttributesString() const
{
    return writeItems<&PropertyOptions::inShortText>(*this, [this](int place, const ViewProperty& property) {
        return place > 0 && isModified(*this, property);
    });
}

String WexaEditor::getFullInterfaceDescription() const
{
    return describe(*this, getAllAttributesString());
}

String WexaEditor::getInterfaceDescription() const
{
    String items = isTable() ? getAllAttributesString() : getModifiedAttributesString();
    std::vector<const ViewProperty*> written;
    for (const String& item : itemsOf(items)) written.push_back(propertyOf(item));
    for (const String& item : getOwnAttributes())
        if (std::ranges::find(written, propertyOf(item)) == written.end()) items += separator + item;
    return describe(*this, items);
}

String WexaEditor::getSavedDescription() const
{
    const String text = withSavedBounds(*this, getInterfaceDescription());
    const String more =
        writeItems<&PropertyOptions::inShortText>(*this, [this](int place, const ViewProperty& property) {
            return place < 0 && isModified(*this, property);
        });
    return more.isEmpty() ? text : text + separator + more;
}

String WexaEditor::getChosenAttributes(WexaEditor& untouched) const
{
    StringArray chosen{attributeItem(*this, "displayorder")}; // a place, which every view has
    std::vector<const ViewProperty*> kept = viewPropertiesIn<&PropertyOptions::inText>();
    for (const ViewProperty* property : viewPropertiesIn<&PropertyOptions::inPresets>())
        if (property->has(remembered)) kept.push_back(property);
    for (const ViewProperty* property : kept) {
        const String name = property->name;
        const bool mayFollow = property->kind == PropertyKind::colour && property->options.isModified;
        if (name == "bounds" || (mayFollow && !isModified(*this, *property))) continue;
        // A row height that wasn't set follows the font, so the heights can only be compared in the same font. No
        // other property is compared after this one.
        if (name == "rowsize") untouched.applyAttributeString(chosen.joinIntoString(separator));
        const String item = attributeItem(*this, name);
        if (item != attributeItem(untouched, name)) chosen.addIfNotAlreadyThere(item);
    }
    for (const String& item : getOwnAttributes()) chosen.addIfNotAlreadyThere(item);
    return chosen.joinIntoString(separator);
}

void WexaEditor::applyAttributeString(const String& text)
{
    for (const String& item : itemsOf(text)) applyAttribute(item);
}

void WexaEditor::applyAttribute(const String& text)
{
    const TextItem item = readTextItem(text);
    EditorAtoms atoms = item.values;
    const ViewProperty* property = takeViewProperty(item.keyword, atoms);
    if (!property || !property->has(readByViews) || atoms.empty()) return;
    const bool isColour = property->kind == PropertyKind::colour;
    const auto values = isColour ? property->check(parseColourText(atoms)) : property->check(atoms);
    if (!values) return;
    for (const KeptText& kept : keptTexts)
        if (item.keyword == kept.keyword) paramTexts.*kept.text = kept.isTemporary ? String() : textOf(atoms);
    if (property->set(*this, property->stored(*values))) markStale(Stale::dataAndRuler);
}

String WexaEditor::getAttributeValue(const String& text, const String& itemName)
{
    for (const String& item : itemsOf(text))
        if (firstWordOf(item) == itemName) return restOf(item);
    return {};
}

void WexaEditor::setSnapConfig(const String& text)
{
    placement.snapConfig = text;
    if (const String kind = getAttributeValue(text, "interface"); kind.isNotEmpty())
        placement.snapInterface = kind;
    if (const String visible = getAttributeValue(text, "visible"); visible.isNotEmpty())
        placement.snapVisible = visible != "0" && visible != "false";
}
