// Painting the label. If it is high enough, its text is broken into lines.
#include "editors/widgets/tooltip.h"

#include "editors/widgets/widget.h"

void EditorTooltip::paint(juce::Graphics& g)
{
    g.fillAll(fillColour);
    auto area = getLocalBounds();
    if (vertical) {
        g.addTransform(clockwiseTurn(getWidth()));
        area = {getHeight(), getWidth()};
    }
    g.setColour(textColour);
    g.setFont(font);
    const int lines = std::max(1, int(float(area.getHeight()) / font.getHeight()));
    g.drawFittedText(text, area.reduced(2, 1), juce::Justification::left, lines);
}
