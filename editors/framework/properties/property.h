// What a property of views is: one row of a table (table.cpp) that says all there is to say about it.
//
// A property is used in five ways: set by a message, answered, shown as an attribute, saved in a dictionary, and
// written into a text. Each way is one loop over these rows, so a new property is a new row. Values that come
// from outside go through `check` first; setters trust them.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/properties/values.h"

#include <functional>

/** What a property takes. Of the kinds up to `colour`, atoms behind the value are left alone. */
enum class PropertyKind
{
    onFlag,  // a number: on when it is 1
    flag,    // a number: on when it isn't 0
    integer, // a number, or one of the row's words
    real,
    word,
    name,      // a word that may hold blanks: in a text, all the rest of its item
    reference, // an integer, or a name that may hold blanks
    colour,
    indices, // a list that begins with a number; atoms that aren't numbers are left out
    numbers,
    words,  // a list that begins with a word
    atoms,  // any list
    family, // takes no value itself: the first word of rows with two, such as "header visible"
};

/** The deliberate differences between properties of one kind. */
enum PropertyRule : unsigned
{
    answered = 1 << 0,      // "getview" knows it
    readByViews = 1 << 1,   // `applyAttribute` knows it
    noMessage = 1 << 2,     // only texts set it
    exactly = 1 << 3,       // takes one value, or one group, and no more
    wholeGroups = 1 << 4,   // takes any number of groups, but no incomplete one
    mayBeEmpty = 1 << 5,    // no atoms are a value too
    orAll = 1 << 6,         // "all" stands for a list
    ignoresBad = 1 << 7,    // values that don't fit are passed over without an error
    needsValue = 1 << 8,    // with `ignoresBad`: no value at all is an error
    writtenAsWord = 1 << 9, // texts hold the row's word in place of its number
    rereads = 1 << 10,      // the view reads its data again
    regroups = 1 << 11,     // the view reads its parameters' columns again
    remembered = 1 << 12,   // kept, like what is in the full text, when a view changes its kind and back
};

/** Views store every index from 0, and so do dictionaries. Messages, attributes and texts count some from 1. */
enum class Numbering
{
    asStored,
    fromOne,
    fromOneOrNone // -1 stays
};

/** What is out of date when a property has changed. */
enum class PropertyRefresh
{
    view,
    nothing,
    allViews,
    bounds,        // other views may have to follow
    domain,        // the domain's bounds; the shown part stays
    zoomedDomain,  // the same, but shows the whole domain unless it is zoomed
    shiftedDomain, // the same, but shows the whole domain if it did before
    wholeDomain,
    buffers, // the domain and the thumbnails
    thumbnails,
    arrangement,
    tabs,
    cursorLayer, // from here on, a layer is drawn again and no view
    highlightLayer,
    progressLayer,
};

/** Checked values as the argument of a setter. */
template <typename T>
T argumentOf(EditorAtoms values)
{
    if constexpr (std::is_same_v<T, EditorAtoms>)
        return values;
    else if constexpr (std::is_same_v<T, juce::Colour>)
        return *colourOf(values, {});
    else if constexpr (std::is_same_v<T, juce::StringArray>)
        return wordsOf(values);
    else if constexpr (std::is_same_v<T, Indices>)
        return integersOf(values);
    else if constexpr (std::is_same_v<T, std::vector<double>>)
        return numbersOf(values);
    else if constexpr (std::is_same_v<T, juce::String>)
        return values.empty() ? T() : values[0].text;
    else
        return T(values[0].number());
}

/** Made from whatever can be called with a view. */
struct PropertyGetter : std::function<Values(const WexaEditor&)>
{
    PropertyGetter() = default;
    template <std::invocable<const WexaEditor&> Get>
    PropertyGetter(Get get)
        : function([get](const WexaEditor& view) { return toValues(std::invoke(get, view)); })
    {}
};

/** Made from a member of views or a plain function, with one argument. Answers whether anything may have
    changed. */
struct PropertySetter : std::function<bool(WexaEditor&, EditorAtoms)>
{
    PropertySetter() = default;
    template <typename Result, typename Argument>
    PropertySetter(Result (WexaEditor::*set)(Argument)) : function(taking<Result, Argument>(set))
    {}
    template <typename Result, typename Argument>
    PropertySetter(Result (*set)(WexaEditor&, Argument)) : function(taking<Result, Argument>(set))
    {}

private:
    template <typename Result, typename Argument, typename Set>
    static auto taking(Set set)
    {
        return [set](WexaEditor& view, EditorAtoms values) {
            const auto argument = argumentOf<std::remove_cvref_t<Argument>>(values);
            if constexpr (std::is_void_v<Result>)
                return std::invoke(set, view, argument), true;
            else
                return std::invoke(set, view, argument);
        };
    }
};

/** A value that a row may give or leave out. */
struct PropertyConstant : std::optional<Values>
{
    PropertyConstant() = default;
    template <typename T>
    PropertyConstant(const T& value) : optional(toValues(value))
    {}
};

/** Which atoms an attribute takes, where it is stricter than the message. */
enum class AttributeTakes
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

/** How the inspector of a box shows a property. */
struct PropertyAttribute
{
    const char* label = nullptr;
    AttributeTakes takes = AttributeTakes::usual;
    const char* type = nullptr;    // the type of a list's elements, or a type that `kind` doesn't tell
    const char* choices = nullptr; // if they aren't the property's words
};

struct PropertyOptions
{
    unsigned rules = 0;
    PropertyRefresh refresh = PropertyRefresh::view;
    Numbering numbering = Numbering::asStored;
    Words words{};
    std::optional<ValueRange> limits{}; // a number is brought into them
    size_t group = 1;                   // how many atoms belong together
    juce::Colour unknownColour = juce::Colours::grey;

    PropertyConstant usual{};       // a short text has the item only if it differs from this value …
    PropertyGetter isModified{};    // … or, where this is given, only while this is true
    PropertyConstant absent{};      // what a missing key in a dictionary means; not given: no change
    PropertyConstant withoutView{}; // what the attribute shows without a view; not given: 0, black or nothing
    PropertyGetter asText{};        // where a text holds something else than the getter says
    PropertyGetter asSaved{};       // the same for a dictionary

    // Where the property stands among others that are saved or shown together; 0 where it isn't among them. Stored texts
    // keep their order by these places, and a dictionary is read in it: an inset comes before the bounds, which it fits
    // anew. A new property takes the next free place.
    int inText = 0;      // the full text of a view; below 0: only while modified
    int inShortText = 0; // the short text, which has only what is modified; below 0: only where it is saved
    int inPresets = 0;   // presets and other dictionaries, which are also read in this order
    int inInspector = 0; // the attributes; below 0: hidden from the inspector
    PropertyAttribute attribute{};
};

struct ViewProperty
{
    const char* name; // the keyword, for some with a second word: "header fgcolor"
    PropertyKind kind;
    PropertyGetter get;
    PropertySetter set;
    PropertyOptions options{};

    bool has(PropertyRule rule) const { return options.rules & rule; }
    bool isList() const { return kind > PropertyKind::colour; }

    /** The values for the setter, or nothing if they don't fit. Indices still count as in messages. */
    std::optional<Values> check(EditorAtoms) const;
    /** From the indices that views store to those of messages, and back. */
    Values counted(Values stored) const;
    Values stored(Values counted) const;
};

/** The property of this name, or null. */
const ViewProperty* findViewProperty(const juce::String& name);
/** The properties that have a place there, in its order: `viewPropertiesIn<&PropertyOptions::inPresets>()`. */
std::vector<const ViewProperty*> findViewPropertiesIn(int PropertyOptions::*place);
template <int PropertyOptions::*place>
const std::vector<const ViewProperty*>& viewPropertiesIn()
{
    static const auto found = findViewPropertiesIn(place);
    return found;
}

/** The property of a keyword. When it has a second word, that is taken off the atoms. */
const ViewProperty* takeViewProperty(const juce::String& keyword, EditorAtoms& atoms);
