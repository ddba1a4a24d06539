// Conversions between the values of properties and the host's forms of them.

#include "gui/properties/hostValues.h"

#include "gui/bridge/conversions.h"
#include "maxhelpers/attributeTable.h"

#include <utility>

namespace {

EditorAtom atomToEditorAtom(const t_atom& atom)
{
    if (atom.a_type == A_LONG && std::in_range<int>(atom.a_w.w_long)) return int(atom.a_w.w_long);
    if (atom.a_type == A_LONG || atom.a_type == A_FLOAT) return atom_getfloat(&atom);
    const t_symbol* text = atom_getsym(&atom); // also works for strings from a dictionary
    if (atom.a_type == A_SYM || *text->s_name) return itavo_symbolToString(text);
    EditorAtom other;
    other.object = atom_getobj(&atom);
    if (other.object) other.kind = EditorAtom::Kind::object;
    return other;
}

}

Values itavo_toValues(std::span<const t_atom> atoms)
{
    Values values;
    std::ranges::transform(atoms, std::back_inserter(values), atomToEditorAtom);
    return values;
}

t_max_err itavo_answerAttribute(long* ac, t_atom** av, const Values& values)
{
    const size_t room = *av && *ac > 0 ? size_t(*ac) : values.size();
    return maxAttribute_answer(ac, av, itavo_toAtoms(values, room));
}

juce::Colour itavo_toColour(const Rgba& colour)
{
    const auto part = [&](size_t i) { return ValueRange{0, 1}.clamp(colour[i]); };
    return *colourOf(Values{part(0), part(1), part(2), part(3)}, {});
}

Rgba itavo_toRgba(juce::Colour colour)
{
    return {colour.getRed() / 255.0, colour.getGreen() / 255.0, colour.getBlue() / 255.0,
            toValues(colour.getFloatAlpha())[0].value};
}

Values toValues(const Rgba& colour)
{
    return Values(colour.begin(), colour.end());
}

Values itavo_asFloats(Values values)
{
    for (EditorAtom& atom : values)
        if (atom.isInt()) atom = atom.number();
    return values;
}
