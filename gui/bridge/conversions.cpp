// Converts keys, modifiers, texts and atoms. The editors use JUCE's codes for special keys, which differ from
// system to system. One table serves for both directions.

#include "gui/bridge/conversions.h"

#include "core/support/hash.h"

#include <max/input.h>

namespace {

using Key = juce::KeyPress;

struct KeyCodes
{
    int max;
    int juce;
};

std::vector<KeyCodes> makeSpecialKeys()
{
    // In the order of the application's codes, from JKEY_SPACEBAR downwards.
    const int keys[] = {Key::spaceKey,
                        Key::escapeKey,
                        Key::returnKey,
                        Key::tabKey,
                        Key::deleteKey,
                        Key::backspaceKey,
                        Key::insertKey,
                        Key::upKey,
                        Key::downKey,
                        Key::leftKey,
                        Key::rightKey,
                        Key::pageUpKey,
                        Key::pageDownKey,
                        Key::homeKey,
                        Key::endKey,
                        Key::F1Key,
                        Key::F2Key,
                        Key::F3Key,
                        Key::F4Key,
                        Key::F5Key,
                        Key::F6Key,
                        Key::F7Key,
                        Key::F8Key,
                        Key::F9Key,
                        Key::F10Key,
                        Key::F11Key,
                        Key::F12Key,
                        Key::F13Key,
                        Key::F14Key,
                        Key::F15Key,
                        Key::F16Key,
                        Key::numberPad0,
                        Key::numberPad1,
                        Key::numberPad2,
                        Key::numberPad3,
                        Key::numberPad4,
                        Key::numberPad5,
                        Key::numberPad6,
                        Key::numberPad7,
                        Key::numberPad8,
                        Key::numberPad9,
                        Key::numberPadAdd,
                        Key::numberPadSubtract,
                        Key::numberPadMultiply,
                        Key::numberPadDivide,
                        Key::numberPadSeparator,
                        Key::numberPadDecimalPoint,
                        Key::numberPadEquals,
                        Key::deleteKey,
                        Key::playKey,
                        Key::stopKey,
                        Key::fastForwardKey,
                        Key::rewindKey};
    static_assert(std::size(keys) == JKEY_SPACEBAR - JKEY_PREVTRACK + 1);
    std::vector<KeyCodes> table;
    for (const int key : keys) table.push_back({JKEY_SPACEBAR - int(table.size()), key});
    return table;
}

int translate(int code, int KeyCodes::*from, int KeyCodes::*to)
{
    static const std::vector<KeyCodes> specialKeys = makeSpecialKeys();
    const auto found = std::ranges::find(specialKeys, code, from);
    return found == specialKeys.end() ? code : *found.*to;
}

}

int itavo_toJuceKeyCode(int maxCode)
{
    return translate(maxCode, &KeyCodes::max, &KeyCodes::juce);
}

int itavo_toMaxKeyCode(int juceCode)
{
    return translate(juceCode, &KeyCodes::juce, &KeyCodes::max);
}

juce::ModifierKeys itavo_toJuceModifiers(long maxModifiers)
{
    using Juce = juce::ModifierKeys;
    constexpr std::pair<long, int> modifiers[] = {
        {eCommandKey | eControlKey, Juce::ctrlModifier},
        {eShiftKey, Juce::shiftModifier},
        {eAltKey, Juce::altModifier},
        {eLeftButton, Juce::leftButtonModifier},
        {eRightButton | ePopupMenu, Juce::rightButtonModifier},
        {eMiddleButton, Juce::middleButtonModifier},
    };
    int flags = 0;
    for (const auto& [bits, flag] : modifiers)
        if (maxModifiers & bits) flags |= flag;
    return flags;
}

t_symbol* itavo_stringToSymbol(const juce::String& text)
{
    return gensym(text.toRawUTF8());
}

juce::String itavo_symbolToString(const t_symbol* symbol)
{
    return juce::String::fromUTF8(symbol->s_name);
}

std::vector<t_atom> itavo_toAtoms(std::span<const EditorAtom> atoms, size_t limit)
{
    std::vector<t_atom> converted;
    for (const EditorAtom& atom : atoms.first(std::min(atoms.size(), limit))) {
        switch (atom.kind) {
        case EditorAtom::Kind::real: converted.push_back(tavoAtom_fromFloat(atom.value)); break;
        case EditorAtom::Kind::integer: converted.push_back(tavoAtom_fromLong(atom.integer)); break;
        case EditorAtom::Kind::text:
            converted.push_back(tavoAtom_fromSym(itavo_stringToSymbol(atom.text)));
            break;
        case EditorAtom::Kind::object: converted.push_back(tavoAtom_fromObj(atom.object)); break;
        case EditorAtom::Kind::none: break;
        }
    }
    return converted;
}
