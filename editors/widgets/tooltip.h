// A floating label that names what lies under the pointer. Its owner fills in the fields, places it and shows it.
#pragma once

#include "editors/framework/interfaces/component.h"

class EditorTooltip : public WexaComponent
{
public:
    /** The owner keeps getting the mouse's moves while the pointer is over the label. */
    explicit EditorTooltip(juce::Component& owner) : owner(owner) { setAlwaysOnTop(true); }

    void paint(juce::Graphics&) override;
    void mouseMove(const juce::MouseEvent& event) override
    {
        owner.mouseMove(event.getEventRelativeTo(&owner));
    }
    bool isOverlay() const override { return true; }

    juce::String text;
    juce::Colour fillColour = juce::Colours::black;
    juce::Colour textColour = juce::Colours::white;
    juce::Font font{15};
    bool vertical = false; // the text reads downwards

private:
    juce::Component& owner;
};
