// How the buffer chooser is painted. Its tabs are open towards the views, where a base line runs.
#include "editors/widgets/indexChooser.h"

using Area = juce::Rectangle<int>;

// At the default size of 15 the text is 12 high. For any other size it is 4 less than the strip's,
// and at least 4: a size of 20 gives 16, and a size of 6 gives 4.
juce::Font IndexChooser::getFont() const
{
    constexpr float defaultHeight = 12;
    return settings.size == BufferChooserSettings().size ? defaultHeight
                                                         : float(std::max(settings.size - 4, 4));
}

juce::Colour IndexChooser::getOutlineColour() const
{
    const juce::Colour ground = settings.background;
    // The outline moves away from the ground's brightness, so that it stays visible on either
    // kind: white is darkened, and a ground at 0.6 or below is lightened.
    return ground.getBrightness() <= 0.6f ? ground.brighter(0.6f) : ground.darker(0.3f);
}

juce::Colour IndexChooser::getSelectionColour() const
{
    const juce::Colour ground = settings.background;
    // Hues run from 0 to 1 here, so this is the range from 36 to 180 degrees. A bright ground in
    // that range counts as light even when fully saturated, but a pure blue doesn't, and its
    // selection is made brighter instead.
    const bool yellowToCyan = ground.getHue() > 0.1f && ground.getHue() <= 0.5f;
    const bool light = ground.getBrightness() >= 0.9f && (yellowToCyan || ground.getSaturation() <= 0.6f);
    return light ? ground.darker(0.6f) : ground.brighter(0.6f);
}

void IndexChooser::paint(juce::Graphics& g)
{
    g.fillAll(settings.background);
    g.setFont(getFont());
    const Interval<int> inSight = getTabsInSight();
    for (int tab = inSight.lower; tab <= inSight.upper; ++tab) drawTab(g, tab);
    if (const Area area = getAddButtonArea(); !area.isEmpty()) drawAddButton(g, area);
    if (cross.tab >= 0)
        drawDeleteCross(g, getCrossArea(cross.tab),
                        settings.background.contrasting(0.3f).withAlpha(cross.hovered ? 0.9f : 0.5f));

    // Tabs are painted whole, so the last one in sight may reach under the toggles. This fill
    // covers that part, and must come after the tabs and before the base line and the toggles.
    g.setColour(settings.background);
    g.fillRect(getLocalBounds().withLeft(getRoom() - 1));
    g.setColour(getOutlineColour());
    g.fillRect(0, edge == Edge::bottom ? 0 : getHeight() - 1, getWidth(), 1);
    drawToggle(g, BufferPanel::info);
    drawToggle(g, BufferPanel::summary);
}

void IndexChooser::drawTab(juce::Graphics& g, int tab) const
{
    const Area area = getTabArea(tab);
    if (tab == current) {
        g.setColour(getSelectionColour());
        g.fillRect(area);
    }
    g.setColour(tab == current ? juce::Colours::black : getOutlineColour());
    g.fillRect(area.withWidth(1));
    // getRight() is the first pixel outside the area: a tab at 10 with a width of 20 gets this
    // line at 30.
    g.fillRect(area.withX(area.getRight()).withWidth(1));
    g.fillRect(area.withY(edge == Edge::bottom ? area.getBottom() - 1 : area.getY()).withHeight(1));

    g.setColour(tab == current ? settings.foreground : settings.foreground.brighter(0.4f));
    drawLabel(g, tabs.getIndexLabel(tab), area.withTrimmedLeft(1), juce::Justification::centred);
    // The search needs struckTabs in ascending order.
    if (std::ranges::binary_search(struckTabs, tab))
        g.fillRect(area.withTrimmedLeft(2).withY(getHeight() / 2).withHeight(1));
}

void IndexChooser::drawToggle(juce::Graphics& g, BufferPanel panel) const
{
    const Area area = getToggleArea(panel);
    const bool on = panels.isOn(panel);
    g.setColour(on ? getOutlineColour().darker(0.3f) : getOutlineColour().brighter(0.4f));
    g.fillRect(area);
    if (panel == BufferPanel::info) {
        g.setColour(juce::Colour(182, 200, 218).withAlpha(0.5f));
        g.fillRect(area);
        g.setColour(settings.foreground);
        drawLabel(g, "i", area, juce::Justification::centred);
    }
    g.setColour(getOutlineColour().darker(on ? 0.8f : 0.2f));
    g.drawRect(area);
    if (panel != BufferPanel::summary) return;
    const Area bar = area.reduced(std::max(2, area.getWidth() / 6), 0).withHeight(1);
    // Multiplying before dividing keeps the three lines evenly spread: a height of 15 puts them at
    // 3, 7 and 11, not at 3, 6 and 9.
    for (int quarter : {1, 2, 3}) g.fillRect(bar.translated(0, area.getHeight() * quarter / 4));
}
