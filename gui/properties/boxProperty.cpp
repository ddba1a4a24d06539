// What all properties of the whole box share: how a value is checked, stored, read and answered.

#include "gui/properties/boxProperty.h"

#include "gui/bridge/conversions.h"

namespace {

using Checked = std::optional<Values>;

Checked checkColourName(const BoxProperty& property, const ITavoSettings& settings, const juce::String& name)
{
    if (property.has(orBackground) && name == "background") {
        const bool isSplit = property.field == BoxProperty::Field(&ITavoSettings::splitColour);
        const juce::Colour brighter = itavo_toColour(settings.background).brighter(0.4f).withAlpha(1.f);
        return toValues(isSplit ? settings.background : itavo_toRgba(brighter));
    }
    const juce::Colour unknown = itavo_toColour(property.options.unknownColour);
    return toValues(itavo_toRgba(juce::Colours::findColourForName(name, unknown).withAlpha(1.f)));
}

Checked checkColour(const BoxProperty& property, const ITavoSettings& settings, EditorAtoms values, Via via)
{
    const bool takesName =
        via != Via::dictionary && !property.has(via == Via::attribute ? noNameInAttribute : noNameInMessage);
    const bool mayGoOn = via == Via::message && property.has(nameFirst);
    if (takesName && beginsWithWord(values) && (values.size() == 1 || mayGoOn))
        return checkColourName(property, settings, values[0].text);
    const bool takesFour = via == Via::attribute && property.has(fourNumbers);
    if (!beginsWithNumbers(values, takesFour || via == Via::dictionary ? 4 : 3)) return {};
    if (takesFour && values.size() != 4) return {};
    const bool countsTo255 = values[0].isInt() && via != Via::dictionary;
    const auto part = [&](size_t i) {
        return countsTo255 ? integerOf(values[i]) / 255.0 : values[i].number();
    };
    return Values{part(0), part(1), part(2), beginsWithNumbers(values, 4) ? values[3].number() : 1.0};
}

Checked checkInteger(const BoxProperty& property, ITavo* x, const EditorAtom& value, Via via)
{
    if (value.isNumber())
        return toValues(std::max(integerOf(value), property.has(notNegative) ? 0 : INT_MIN));
    if (!value.isText() || !property.options.words.names || via == Via::dictionary) return {};
    const auto number = property.options.words.numberOf(value.text);
    return number ? toValues(*number) : property.get(x);
}

Checked check(const BoxProperty& property, ITavo* x, EditorAtoms values, Via via)
{
    const auto onlyIf = [&](bool fits) {
        return fits ? Checked(Values(values.begin(), values.end())) : Checked();
    };
    if (!areFinite(values)) return {};
    if (property.kind == BoxKind::atoms) return onlyIf(true);
    if (property.kind == BoxKind::colour) return checkColour(property, x->settings, values, via);
    if (property.kind == BoxKind::range) return onlyIf(beginsWithNumbers(values, 2));
    if (values.empty() || (via == Via::attribute && values.size() != 1)) return {};
    if (property.kind == BoxKind::word) return onlyIf(values[0].isText());
    if (property.kind == BoxKind::real) return onlyIf(values[0].isNumber());
    return checkInteger(property, x, values[0], via);
}

void store(int32_t& field, EditorAtoms values)
{
    field = values[0].integer;
}

template <std::floating_point Real>
void store(Real& field, EditorAtoms values)
{
    constexpr double most = std::numeric_limits<Real>::max();
    field = Real(std::clamp(values[0].number(), -most, most));
}

void store(t_symbol*& field, EditorAtoms values)
{
    field = itavo_stringToSymbol(values[0].text);
}

void store(Rgba& field, EditorAtoms values)
{
    std::ranges::transform(values, field.begin(), &EditorAtom::number);
}

void store(ValueRange& field, EditorAtoms values)
{
    const double a = values[0].number(), b = values[1].number();
    field = {std::min(a, b), std::max(a, b)};
}

Values toValues(t_symbol* word)
{
    return {itavo_symbolToString(word)};
}

/** Calls `use` with the property's field, if it has one. */
template <typename Use>
void withField(const BoxProperty& property, ITavoSettings& settings, Use use)
{
    std::visit(
        [&](auto member) {
            if constexpr (std::is_member_pointer_v<decltype(member)>) use(settings.*member);
        },
        property.field);
}

}

bool BoxProperty::set(ITavo* x, EditorAtoms values, Via via) const
{
    const Checked checked = check(*this, x, values, via);
    if (!checked) return false;
    if (options.set)
        options.set(x, *checked);
    else
        withField(*this, x->settings, [&](auto& stored) { store(stored, *checked); });
    if (options.apply) options.apply(x);
    itavo_pushSettings(x);
    itavo_refreshLayers(x, 0); // the editor container has marked the layers that changed
    return true;
}

Values BoxProperty::get(ITavo* x) const
{
    if (options.get) return options.get(x);
    Values values;
    withField(*this, x->settings, [&](const auto& stored) { values = toValues(stored); });
    return values;
}

Values BoxProperty::answer(ITavo* x) const
{
    if (options.answer) return options.answer(x);
    const Values values = get(x);
    if (kind == BoxKind::flag) return toValues(values[0].integer == 1);
    if (kind == BoxKind::colour) return toValues(itavo_toColour(x->settings.*std::get<Member<Rgba>>(field)));
    if (has(answersInteger)) return toValues(integerOf(values[0]));
    if (!has(answersWord)) return values;
    const juce::String name = options.words.nameOf(values[0].integer);
    return toValues(name.isEmpty() ? options.words.nameOf(options.words.other.value_or(1)) : name);
}

const BoxProperty* itavo_findBoxProperty(std::string_view name)
{
    const auto all = itavo_boxProperties();
    const auto found =
        std::ranges::find_if(all, [&](const BoxProperty& property) { return name == property.name; });
    return found == all.end() ? nullptr : &*found;
}

bool itavo_setBoxProperty(ITavo* x, std::string_view name, const Values& values)
{
    const BoxProperty& property = *itavo_findBoxProperty(name);
    if (!property.set(x, values, Via::message)) return false;
    itavo_touch(x, gensym(property.name));
    return true;
}
