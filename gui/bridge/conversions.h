// Conversions between the application's and the editors' forms of keys, modifiers, texts and atoms.
#pragma once

#include "editors/framework/interfaces/editorAtom.h"

#include <juce_gui_basics/juce_gui_basics.h>
#include <max/atoms.h>

#include <span>
#include <vector>

/** Keys that have a character keep their code in both directions. */
int itavo_toJuceKeyCode(int maxCode);
int itavo_toMaxKeyCode(int juceCode);
juce::ModifierKeys itavo_toJuceModifiers(long maxModifiers);

t_symbol* itavo_stringToSymbol(const juce::String& text);
juce::String itavo_symbolToString(const t_symbol* symbol);
/** Converts at most the first `limit` atoms. An editor atom without a value is left out. */
std::vector<t_atom> itavo_toAtoms(std::span<const EditorAtom> atoms, size_t limit);
