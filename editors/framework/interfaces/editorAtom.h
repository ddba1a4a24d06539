// One element of a message between the box and a view: a number, a text or an object of the host.
// Patches calculate with floats, so a view accepts integers and floats alike. It answers indices as integers
// and times as floats.
#pragma once

#include <juce_core/juce_core.h>
#include <span>

struct EditorAtom
{
    enum class Kind
    {
        real,
        integer,
        text,
        object,
        none
    };

    EditorAtom() = default;
    EditorAtom(double number) : value(number), kind(Kind::real) {}
    EditorAtom(int number) : integer(number), kind(Kind::integer) {}
    EditorAtom(juce::String word) : text(std::move(word)), kind(Kind::text) {}
    EditorAtom(const char* word) : EditorAtom(juce::String::fromUTF8(word)) {}

    bool isFloat() const { return kind == Kind::real; }
    bool isInt() const { return kind == Kind::integer; }
    bool isNumber() const { return isFloat() || isInt(); }
    bool isText() const { return kind == Kind::text; }
    double number() const { return isInt() ? integer : value; }

    double value = 0;
    int integer = 0;
    juce::String text;
    void* object = nullptr;
    Kind kind = Kind::none;
};

using EditorAtoms = std::span<const EditorAtom>;
