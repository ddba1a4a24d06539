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
    reference, // an integer, or such a name
    colour,
    indices, // lists that begin with a number; what is no number is left out
    numbers,
    words,  // a list that begins with a word
    atoms,  // any list
    family, // nothing: only the rows with a second word behind this one do
};

/** The deliberate differences between properties of one kind. */
enum PropertyRule : unsigned
{
    answered = 1 << 0,      // "getview" knows it
    readByViews = 1 << 1,   // `applyAttribute` knows it
    noMessage = 1 << 2,     // only texts set it
    exactly = 1 << 3,       // takes one value, or one group, and no more
    wholeGroups = 1 << 4,   // takes any number of groups, and no rest
    mayBeEmpty = 1 << 5,    // no atoms are a value too
    orAll = 1 << 6,         // "all" stands for a list
    ignoresBad = 1 << 7,    // what doesn't fit is no error
    needsValue = 1 << 8,    // but no value at all is one
    writtenAsWord = 1 << 9, // in texts
    rereads = 1 << 10,      // the view reads its data again
    regroups = 1 << 11,     // the view reads its parameters' columns again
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
    domain,        // its bounds; what is shown stays
    zoomedDomain,  // stays if zoomed
    shiftedDomain, // stays if it isn't the whole
    wholeDomain,
    buffers, // the domain and the thumbnails
    thumbnails,
    arrangement,
    tabs,
    cursorLayer, // from here on, the views look as they did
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

/** A value that a row may name. */
struct PropertyConstant : std::optional<Values>
{
    PropertyConstant() = default;
    template <typename T>
    PropertyConstant(const T& value) : optional(toValues(value))
    {}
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

    PropertyConstant usual{};       // a short text leaves this value out …
    PropertyGetter isModified{};    // … or all while this is false
    PropertyConstant absent{};      // what a dictionary without the key means; without one, no change
    PropertyConstant withoutView{}; // what the attribute shows; without one, 0, black, or nothing
    PropertyGetter asText{};        // where a text, or an answer, says something else than the getter
    PropertyGetter asAnswer{};
    PropertyGetter asSaved{}; // where a dictionary keeps something else than the getter says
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

    /** The atoms as the setter takes them but for their numbering, or nothing when they don't fit. */
    std::optional<Values> check(EditorAtoms) const;
    /** Between the numbers that views store and those of messages. */
    Values counted(Values stored) const;
    Values stored(Values counted) const;
};

/** Null when there is none. */
const ViewProperty* findViewProperty(const juce::String& name);
/** The property of a keyword. When it has a second word, that is taken off the atoms. */
const ViewProperty* takeViewProperty(const juce::String& keyword, EditorAtoms& atoms);
