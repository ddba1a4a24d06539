// Which font family replaces one that the system lacks.

#include "editors/framework/editor/fonts.h"

namespace {

/** The families to try for one that is asked for, the best first. JUCE's nameless default counts as Arial. */
juce::StringArray candidatesFor(const juce::String& family)
{
    if (family == "Verdana") return {family, "DejaVu Sans"};
    return {family, "Arial", "Liberation Sans", "DejaVu Sans"};
}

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
    for (const juce::String& family : candidatesFor(font.getTypefaceName()))
        if (installed.contains(family))
            return juce::Typeface::createSystemTypefaceFor(
                juce::Font(family, styleOf(family, font), font.getHeight()));
    return LookAndFeel_V4::getTypefaceForFont(font);
}
