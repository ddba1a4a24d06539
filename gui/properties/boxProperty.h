// What a property of the whole box is: one row of a table (boxTable.cpp) that says all there is to say about it.
//
// A row is named like its attribute; the message "toolbar size" reaches the row "toolbar_size". Most rows only
// name a field of the settings: a value is checked, stored there, and the editor container is brought up to
// date with all fields at once.
#pragma once

#include "gui/box/itavo.h"
#include "gui/properties/hostValues.h"

#include <variant>

enum class BoxKind
{
    integer, // also one of the row's words
    flag,    // an integer that means "on" when it is 1
    real,
    word,
    colour,
    range,
    atoms // whatever the row's own setter makes of them
};

/** The deliberate differences between properties of one kind. */
enum BoxRule : unsigned
{
    unsaved = 1 << 0, // not with the patch
    noRedraw = 1 << 1,
    hidden = 1 << 2,        // from the inspector
    basic = 1 << 3,         // among the first that the inspector shows
    opaque = 1 << 4,        // users can neither get nor set it
    attributeOnly = 1 << 5, // its group's message doesn't know it
    unanswered = 1 << 6,    // nor does its group's question
    notNegative = 1 << 7,   // what is less becomes 0
    fourNumbers = 1 << 8,   // the attribute takes no colour of three
    noNameInAttribute = 1 << 9,
    noNameInMessage = 1 << 10,
    orBackground = 1 << 11, // "background" is a colour too
    nameFirst = 1 << 12,    // what follows the name of a colour is left alone
    answersWord = 1 << 13,  // the number's name
    answersInteger = 1 << 14,
    needsViews = 1 << 15, // also while the box is made
};

/** The way by which a value comes. */
enum class Via
{
    message,
    attribute,
    dictionary
};

struct BoxOptions
{
    unsigned rules = 0;
    Words words{};
    const char* choices = nullptr; // what the inspector offers, where that isn't `words`
    Rgba unknownColour = ITavoSettings::white;
    const char* absent = nullptr; // what a dictionary without the key means; without one, no change

    void (*apply)(ITavo*) = nullptr;            // what else follows when the field is stored
    void (*set)(ITavo*, EditorAtoms) = nullptr; // in place of storing
    Values (*get)(ITavo*) = nullptr;            // in place of reading the field
    Values (*answer)(ITavo*) = nullptr;         // where an answer says something else than the attribute
};

struct BoxProperty
{
    template <typename T>
    using Member = T ITavoSettings::*;
    using Field = std::variant<std::monostate, Member<int32_t>, Member<float>, Member<double>,
                               Member<t_symbol*>, Member<Rgba>, Member<ValueRange>>;

    const char* name;
    BoxKind kind;
    Field field;
    int order = 0; // in the inspector; its hundreds are its category
    const char* label = nullptr;
    BoxOptions options{};

    bool has(BoxRule rule) const { return options.rules & rule; }

    /** False when the values don't fit; nothing has changed then. */
    bool set(ITavo* x, EditorAtoms values, Via via) const;
    Values get(ITavo* x) const;
    Values answer(ITavo* x) const;
};

/** In the order of the attributes, in which a saved box also gets them. */
std::span<const BoxProperty> itavo_boxProperties();
/** Null when there is none. */
const BoxProperty* itavo_findBoxProperty(std::string_view name);
/** Sets a property as a message does, and tells the inspector. */
bool itavo_setBoxProperty(ITavo* x, std::string_view name, const Values& values);

// The editor container follows the settings (settings.cpp)

/** All that is plain data there: widgets, switches, the look of the cursor. */
void itavo_pushSettings(ITavo* x);
void itavo_applyLayout(ITavo* x, EditorAtoms sizes);
void itavo_applyMainTrack(ITavo* x);
void itavo_applyRegion(ITavo* x);
void itavo_applyCursorPosition(ITavo* x);
void itavo_applyCursorVisible(ITavo* x);
/** Proportions of stacked views; what is no number counts as 0. */
std::vector<float> itavo_toSizes(EditorAtoms values);

inline constexpr Words itavoToolNames{"edit draw select lasso scrollzoom cursor region lock"};
inline constexpr Words itavoCursorShapes{"bar circlecross circle hbar square squarecross", 0};
