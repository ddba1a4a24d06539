// Describes the properties of the whole box: each is one row of a table (boxTable.cpp) that says all there is
// to say about it.
//
// A row is named like its attribute; the message "toolbar size" reaches the row "toolbar_size". Most rows
// only name a field of the settings: a value is checked, stored there, and the editor container is brought up
// to date with all fields at once.
#pragma once

#include "gui/box/itavo.h"
#include "gui/properties/hostValues.h"

#include <variant>

enum class BoxKind
{
    integer, // a number, or one of the row's words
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
    unsaved = 1 << 0, // isn't saved with the patch
    noRedraw = 1 << 1,
    hidden = 1 << 2,        // isn't shown in the inspector
    basic = 1 << 3,         // is among the first attributes in the inspector
    opaque = 1 << 4,        // users can neither get nor set it
    attributeOnly = 1 << 5, // its group's message can't set it
    unanswered = 1 << 6,    // asking its group for it gives no answer
    notNegative = 1 << 7,   // negative numbers become 0
    fourNumbers = 1 << 8,   // as an attribute, a colour needs four numbers
    noNameInAttribute = 1 << 9,
    noNameInMessage = 1 << 10,
    orBackground = 1 << 11, // the word "background" is accepted as a colour
    nameFirst = 1 << 12,    // values after the name of a colour are ignored
    answersWord = 1 << 13,  // an answer gives the word for the number
    answersInteger = 1 << 14,
    needsViews = 1 << 15, // setting it makes the views, even while the box itself is being made
};

/** How a new value reaches a property. */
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
    const char* choices = nullptr; // what the inspector offers, if not `words`
    Rgba unknownColour = ITavoSettings::white;
    const char* absent = nullptr; // the value for dictionaries without this key; null: no change

    void (*apply)(ITavo*) = nullptr;            // called after the field was stored
    void (*set)(ITavo*, EditorAtoms) = nullptr; // called in place of storing the field
    Values (*get)(ITavo*) = nullptr;            // called in place of reading the field
    Values (*answer)(ITavo*) = nullptr;         // for answers that differ from the attribute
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
    int order = 0; // position in the inspector; the hundreds are the category
    const char* label = nullptr;
    BoxOptions options{};

    bool has(BoxRule rule) const { return options.rules & rule; }

    /** Returns false if the values don't fit; then nothing has changed. */
    bool set(ITavo* x, EditorAtoms values, Via via) const;
    Values get(ITavo* x) const;
    Values answer(ITavo* x) const;
};

/** All properties, in the order in which the attributes are listed and a saved box is restored. */
std::span<const BoxProperty> itavo_boxProperties();
/** The property with this name, or null. */
const BoxProperty* itavo_findBoxProperty(std::string_view name);
/** Sets a property as a message does, and tells the inspector. */
bool itavo_setBoxProperty(ITavo* x, std::string_view name, const Values& values);

// The editor container follows the settings (settings.cpp)

/** Gives the editor container all settings that it only has to copy: widgets, switches, the look of the
    cursor. */
void itavo_pushSettings(ITavo* x);
void itavo_applyLayout(ITavo* x, EditorAtoms sizes);
void itavo_applyMainTrack(ITavo* x, bool keepsZoom = false);
void itavo_applyRegion(ITavo* x);
void itavo_applyCursorPosition(ITavo* x);
void itavo_applyCursorVisible(ITavo* x);
/** The sizes of stacked views in proportion to each other. A value that isn't a number counts as 0. */
std::vector<float> itavo_toSizes(EditorAtoms values);

inline constexpr Words itavoToolNames{"edit draw select lasso scrollzoom cursor region lock"};
inline constexpr Words itavoCursorShapes{"bar circlecross circle hbar square squarecross", 0};
