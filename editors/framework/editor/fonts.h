// The typefaces of the editors. Views ask for "Arial" and "Verdana"; where a system lacks them, JUCE's own
// fallback loses bold and has a wrong ascent, so this look-and-feel hands out families of the same metrics.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** Is JUCE's default look-and-feel while it lives. Make it after JUCE is started, delete it before JUCE ends. */
class EditorLookAndFeel : public juce::LookAndFeel_V4
{
public:
    EditorLookAndFeel();
    ~EditorLookAndFeel() override;

    juce::Typeface::Ptr getTypefaceForFont(const juce::Font&) override;

private:
    juce::StringArray installed;
};
