// Which family stands in for which.

#include "editors/framework/editor/fonts.h"

namespace {

struct StandIn
{
    const char* wanted;
    const char* family;
};

constexpr StandIn standIns[] = {{"Arial", "Liberation Sans"}, {"Verdana", "DejaVu Sans"}};

/** Families call their plain and slanted styles by different names. */
juce::String styleOf(const juce::String& family, const juce::Font& font)
{
    for (const juce::String& style : juce::Font::findAllTypefaceStyles(family)) {
        const bool slanted = style.contains("Italic") || style.contains("Oblique");
        const bool otherCut = style.contains("Condensed") || style.contains("Light");
        if (!otherCut && slanted == font.isItalic() && style.contains("Bold") == font.isBold()) return style;
    }
    return font.getTypefaceStyle();
}

}

EditorLookAndFeel::EditorLookAndFeel() : installed(juce::Font::findAllTypefaceNames())
{
    setDefaultLookAndFeel(this);
}

EditorLookAndFeel::~EditorLookAndFeel()
{
    setDefaultLookAndFeel(nullptr);
}

juce::Typeface::Ptr EditorLookAndFeel::getTypefaceForFont(const juce::Font& font)
{
    juce::String family = font.getTypefaceName();
    if (!installed.contains(family)) {
        const StandIn* standIn = std::ranges::find(standIns, family, &StandIn::wanted);
        if (standIn == std::end(standIns)) standIn = standIns; // also for JUCE's nameless default
        family = installed.contains(standIn->wanted) ? standIn->wanted : standIn->family;
    }
    if (!installed.contains(family)) return LookAndFeel_V4::getTypefaceForFont(font);
    return juce::Typeface::createSystemTypefaceFor(
        juce::Font(family, styleOf(family, font), font.getHeight()));
}
