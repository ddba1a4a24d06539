// What all properties of views share: the check of their values, and their numbering.

#include "editors/framework/properties/property.h"

namespace {

using Checked = std::optional<Values>;

Checked checkNumber(const ViewProperty& property, const EditorAtom& atom)
{
    const PropertyOptions& options = property.options;
    if (atom.isText() && options.words.names) return toValues(*options.words.numberOf(atom.text));
    if (!atom.isNumber()) return {};
    const EditorAtom number = options.limits ? options.limits->clamp(atom.number()) : atom.number();
    switch (property.kind) {
    case PropertyKind::onFlag: return toValues(integerOf(number) == 1);
    case PropertyKind::flag: return toValues(integerOf(number) != 0);
    case PropertyKind::integer: return toValues(integerOf(number));
    default: return Values{number};
    }
}

Checked onlyIf(bool fits, EditorAtoms atoms)
{
    return fits ? Checked(std::in_place, atoms.begin(), atoms.end()) : std::nullopt;
}

Checked checkKind(const ViewProperty& property, EditorAtoms atoms)
{
    const EditorAtom& first = atoms[0];
    switch (property.kind) {
    case PropertyKind::word:
    case PropertyKind::name: return onlyIf(first.isText(), atoms.first(1));
    case PropertyKind::reference: return onlyIf(first.isText() || first.isInt(), atoms.first(1));
    case PropertyKind::colour: {
        const auto colour = colourOf(atoms, property.options.unknownColour);
        return colour ? Checked(toValues(*colour)) : std::nullopt;
    }
    case PropertyKind::indices: return first.isNumber() ? Checked(toValues(integersOf(atoms))) : std::nullopt;
    case PropertyKind::numbers: return onlyIf(first.isNumber(), atoms);
    case PropertyKind::words: return onlyIf(first.isText(), atoms);
    case PropertyKind::atoms: return onlyIf(true, atoms);
    case PropertyKind::family: return {};
    default: return checkNumber(property, first);
    }
}

}

std::optional<Values> ViewProperty::check(EditorAtoms atoms) const
{
    if (atoms.empty()) return onlyIf(has(mayBeEmpty), atoms);
    if (!areFinite(atoms)) return {};
    if (has(exactly) && atoms.size() != options.group) return {};
    if (has(wholeGroups) && atoms.size() % options.group != 0) return {};
    if (has(orAll) && atoms[0].text == "all") return toValues("all");
    if (isList() && atoms.size() < options.group && !has(mayBeEmpty)) return {};
    return checkKind(*this, atoms);
}

Values ViewProperty::counted(Values values) const
{
    if (options.numbering == Numbering::asStored) return values;
    for (EditorAtom& atom : values) {
        const bool isNone = atom.integer < 0 && options.numbering == Numbering::fromOneOrNone;
        if (atom.isInt() && !isNone) atom.integer = integerOf(atom.number() + 1);
    }
    return values;
}

Values ViewProperty::stored(Values values) const
{
    if (options.numbering == Numbering::asStored) return values;
    for (EditorAtom& atom : values)
        if (atom.isInt()) atom.integer = std::max(atom.integer, 0) - 1;
    return values;
}

const ViewProperty* takeViewProperty(const juce::String& keyword, EditorAtoms& atoms)
{
    if (keyword.containsChar(' ')) return nullptr;
    const ViewProperty* twoWords =
        beginsWithWord(atoms) ? findViewProperty(keyword + " " + atoms[0].text) : nullptr;
    if (twoWords) atoms = atoms.subspan(1);
    return twoWords ? twoWords : findViewProperty(keyword);
}
