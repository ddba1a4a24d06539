// Placing, painting and clicking the tabs. They are trapezoids that overlap their neighbours, and are
// squeezed a little before they begin to scroll.
#include "editors/widgets/tabBar.h"

#include "editors/framework/interfaces/editorListener.h"

namespace {

using Area = juce::Rectangle<int>;

constexpr int spaceAround = 4; // between a tab's area and its shape
constexpr double leastScale = 0.9;
constexpr float fontShare = 0.6f;
constexpr int firstRepeatDelay = 500;
constexpr int repeatDelay = 140;

// The 1 keeps the slope from vanishing in a very low bar. A depth of 20 gives 7.
int slopeWidth(int depth)
{
    return 1 + depth / 3;
}

// Only the sides and the top give way; the face still reaches the bar's lower edge. A tab of 100
// by 20 has a face of 92 by 16.
Area faceOf(Area tab)
{
    return tab.reduced(spaceAround, 0).withTrimmedTop(spaceAround);
}

/** The outline of a tab. It is open towards the views, because its lower edge lies outside the bar. */
juce::Path shapeOf(Area tab)
{
    const auto face = faceOf(tab).toFloat();
    const auto slope = float(slopeWidth(faceOf(tab).getHeight()));
    juce::Path shape;
    shape.startNewSubPath(face.getBottomLeft());
    shape.lineTo(face.getTopLeft().translated(slope, 0));
    shape.lineTo(face.getTopRight().translated(-slope, 0));
    shape.lineTo(face.getBottomRight());
    // The foot flares by as much as the face was drawn in, so it spans the tab's whole width again
    // below the bar.
    shape.lineTo(face.getBottomRight().translated(spaceAround, spaceAround));
    shape.lineTo(face.getBottomLeft().translated(-spaceAround, spaceAround));
    shape.closeSubPath();
    return shape.createPathWithRoundedCorners(3);
}

int bestLength(const juce::String& name, int depth)
{
    const int text = juce::Font(float(depth) * fontShare).getStringWidth(name.trim());
    // With a depth of 20, a text of 50 gives 64, and the limits are 40 and 140. Longer names have
    // to fit into the upper limit.
    return std::clamp(text + 2 * slopeWidth(depth), 2 * depth, 7 * depth);
}

void drawShadeBehindFront(juce::Graphics& g, Area bar)
{
    const auto bottom = float(bar.getBottom());
    g.setGradientFill(juce::ColourGradient::vertical(juce::Colours::transparentBlack, 0.8f * bottom,
                                                     juce::Colours::black.withAlpha(0.3f), bottom));
    g.fillRect(bar);
    g.setColour(juce::Colour(0x80000000));
    g.fillRect(bar.removeFromBottom(1));
}

void drawArrow(juce::Graphics& g, Area area, int direction)
{
    const auto centre = area.toFloat().getCentre();
    // A negative direction swaps the base and the tip, which mirrors the arrow.
    const float half = 3 * float(direction);
    juce::Path arrow;
    arrow.addTriangle(centre.translated(-half, -4), centre.translated(half, 0), centre.translated(-half, 4));
    g.setColour(juce::Colours::grey);
    g.fillPath(arrow);
}

}

void EditorTabbedButtonBar::containerChanged()
{
    // The areas and the window are indices into this copy of the tabs, so they are laid out again
    // whenever it changes.
    if (repaintIfChanged(tabs, owner.getTabs())) layOut();
}

int EditorTabbedButtonBar::getOverlap() const
{
    // The space around two neighbours is taken back, and then one slope more, so that their
    // slanted sides cross. A height of 20 gives 7 + 8 = 15.
    return slopeWidth(getHeight()) + 2 * spaceAround;
}

juce::AffineTransform EditorTabbedButtonBar::towardsViews() const
{
    // Shapes are computed for a bar above the views and flipped for one below. The flip is its own
    // inverse, so getTabAt() can use it to bring a mouse position back.
    return edge == Edge::bottom ? juce::AffineTransform::verticalFlip(float(getHeight()))
                                : juce::AffineTransform();
}

void EditorTabbedButtonBar::layOut()
{
    const int overlap = getOverlap(), count = int(tabs.size());
    std::vector<int> lengths;
    // Each tab adds its length less the overlap, and the first overlaps nothing before it, hence
    // this start. Lengths of 100 and 80 with an overlap of 15 give 165.
    int total = overlap;
    for (const EditorTab& tab : tabs)
        total += lengths.emplace_back(bestLength(tab.name, getHeight())) - overlap;

    // Scrolling begins only when the tabs don't fit even at the least scale: a bar of 300 still
    // takes a total of 333. Without scrolling the window holds all tabs; if there are none it is 0
    // to -1, and the loops over it do nothing.
    scrolls = count > 1 && total * leastScale > getWidth();
    int room = getWidth();
    if (scrolls)
        total = fillWindow(lengths, room -= 3);
    else
        window = {0, count - 1};
    // Tabs that all fit are never stretched, but in a scrolling bar those in the window may grow
    // to fill it. The lower bound of 1 prevents a division by zero.
    const double scale = std::clamp(double(room) / std::max(total, 1), leastScale, scrolls ? 2. : 1.);

    // Tabs outside the window keep an empty area, so that areas and tabs share their indices.
    areas.assign(tabs.size(), {});
    int x = 0;
    for (int i = window.lower; i <= window.upper; ++i) {
        areas[i] = {x, 0, int(lengths[i] * scale), getHeight()};
        x += areas[i].getWidth() - overlap;
    }
    const int side = getAddButtonSize(getHeight());
    // The "+" belongs behind the last tab, so it is offered only when that tab is in the window.
    const bool offered =
        window.upper == count - 1 && !getLocalBounds().isEmpty() && container.getListener()->canAddTrack();
    addButton = offered ? Area(x + overlap / 2 + (count > 0 ? 4 : 0), getHeight() / 2 - side / 2, side, side)
                        : Area();
    // paint() uses this index to look up a tab, so it must not outlast a tab that has gone.
    if (hover.tab >= count) hover = {};
}

int EditorTabbedButtonBar::fillWindow(const std::vector<int>& lengths, int room)
{
    const Interval<int> all{0, int(lengths.size()) - 1};
    // One end of the window stays fixed, and tabs are added from there while they fit at the least
    // scale. The clamp is for tabs that have been removed since. With five tabs of 100, an overlap
    // of 15 and a room of 247, the totals are 100, 185 and 270; the fourth would make 355, so the
    // window is 0 to 2. The fixed tab is included even if it alone is too long.
    const int fixed = all.clamp(fillForward ? window.lower : window.upper), step = fillForward ? 1 : -1;
    // Room for the "+" comes with the last tab.
    const auto lengthOf = [&](int tab) { return lengths[tab] + (tab == all.upper ? getHeight() : 0); };
    int total = lengthOf(fixed), end = fixed;
    while (all.contains(end + step) && (total + lengthOf(end + step) - getOverlap()) * leastScale <= room)
        total += lengthOf(end += step) - getOverlap();
    window = {std::min(fixed, end), std::max(fixed, end)};
    return total;
}

Area EditorTabbedButtonBar::getArrowArea(int direction) const
{
    // Without scrolling the area is empty and contains no point, so mouseDown() can't hit an
    // arrow.
    return scrolls ? Area(direction < 0 ? 0 : getWidth() - 10, 0, 10, 10) : Area();
}

Area EditorTabbedButtonBar::getCrossArea(int tab) const
{
    const int depth = getHeight();
    // The cross is centred on the tab's face, not on its area: at a depth of 20 it runs from 7 to
    // 17, around the middle of 4 to 20.
    return Area(areas[tab].getCentreX() - depth / 4, depth / 8 + depth / 4, depth / 2, depth / 2)
        .expanded(1)
        .transformedBy(towardsViews());
}

/** The current tab lies in front, and each other one behind those before it. */
int EditorTabbedButtonBar::getTabAt(juce::Point<int> point) const
{
    int found = -1;
    for (int i = window.lower; i <= window.upper; ++i) {
        const bool hit = areas[i].reduced(getOverlap() / 2, 0).contains(point) ||
                         shapeOf(areas[i]).contains(point.toFloat().transformedBy(towardsViews()));
        // The first hit stands unless a later one is the current tab. This must match the order in
        // paint(), or a click would choose a tab that lies behind another.
        if (hit && (found < 0 || tabs[i].current)) found = i;
    }
    return found;
}

void EditorTabbedButtonBar::paint(juce::Graphics& g)
{
    // Painting runs from back to front: the other tabs from last to first, then the shade over
    // them, then the current tab.
    for (int i = window.upper; i >= window.lower; --i)
        if (!tabs[i].current) drawTab(g, i);
    {
        const juce::Graphics::ScopedSaveState saved(g);
        g.addTransform(towardsViews());
        drawShadeBehindFront(g, getLocalBounds());
    }
    for (int i = window.lower; i <= window.upper; ++i)
        if (tabs[i].current) drawTab(g, i);

    // mouseMove() sets crossShown only together with a valid tab, so the index needs no test here.
    if (hover.crossShown) {
        const juce::Colour ground = tabs[hover.tab].colour.contrasting(0.3f);
        drawDeleteCross(g, getCrossArea(hover.tab), ground.withAlpha(hover.onCross ? 0.6f : 0.f));
    }
    if (!addButton.isEmpty()) drawAddButton(g, addButton);
    if (scrolls)
        for (int direction : {-1, 1}) drawArrow(g, getArrowArea(direction), direction);
}

void EditorTabbedButtonBar::drawTab(juce::Graphics& g, int tab) const
{
    juce::Path shape = shapeOf(areas[tab]);
    shape.applyTransform(towardsViews());
    g.setColour(tabs[tab].colour.withMultipliedAlpha(tabs[tab].current ? 1.f : 0.9f));
    g.fillPath(shape);
    g.setColour(juce::Colours::black.withAlpha(0.5f));
    g.strokePath(shape, juce::PathStrokeType(tabs[tab].current ? 1.f : 0.5f));
    drawTabName(g, tab);
}

void EditorTabbedButtonBar::drawTabName(juce::Graphics& g, int tab) const
{
    // The rectangle is flipped and not the graphics context, as that would turn the letters upside
    // down.
    const Area face = faceOf(areas[tab]).transformedBy(towardsViews());
    const Area text = face.reduced(slopeWidth(face.getHeight()) / 2, 0);
    juce::Colour colour = tabs[tab].textColour;
    // The text of a hidden tab is darkened if it is very light and brightened otherwise, so that
    // it differs from that of a visible one in both cases.
    if (!tabs[tab].visible)
        colour = colour.getBrightness() >= 0.8f ? colour.darker(0.6f) : colour.brighter(0.6f);
    g.setColour(colour.withMultipliedAlpha(tab == hover.tab ? 1.f : 0.8f));
    g.setFont(float(face.getHeight()) * fontShare);
    drawLabel(g, tabs[tab].name.trim(), text, juce::Justification::centred);
    if (!tabs[tab].visible) g.fillRect(text.reduced(2, 0).withY(text.getCentreY()).withHeight(1));
}

void EditorTabbedButtonBar::setHover(Hover current)
{
    if (repaintIfChanged(hover, current)) redraw();
}

void EditorTabbedButtonBar::mouseMove(const juce::MouseEvent& event)
{
    const int tab = getTabAt(event.getPosition());
    const bool crossShown = tab >= 0 && revealsDeleteCross(event.mods);
    // The cross area is asked for only after crossShown, because a tab of -1 has no area.
    setHover({tab, crossShown, crossShown && getCrossArea(tab).contains(event.getPosition())});
}

void EditorTabbedButtonBar::mouseDown(const juce::MouseEvent& event)
{
    const juce::Point point = event.getPosition();
    auto* listener = container.getUnmutedListener();
    // The second test yields 1 or 0, so heldArrow is -1, 1, or 0 for no arrow, and can be added to
    // the window's end as it is.
    heldArrow = getArrowArea(-1).contains(point) ? -1 : getArrowArea(1).contains(point);
    if (heldArrow != 0) {
        // The first step is taken at once. The call starts the timer with the short delay, so the
        // longer one must be set after it.
        timerCallback();
        startTimer(firstRepeatDelay);
    } else if (addButton.contains(point)) {
        if (listener) listener->addTrack();
    } else if (hover.crossShown && revealsDeleteCross(event.mods) &&
               getCrossArea(hover.tab).contains(point)) {
        owner.deleteTab(hover.tab);
        // The index may now stand for another tab, so the cross has to be revealed anew before a
        // further press can delete.
        setHover({});
    } else if (const int tab = getTabAt(point); tab >= 0 && !event.mods.isRightButtonDown()) {
        clickTab(tab, event.mods);
    }
}

void EditorTabbedButtonBar::clickTab(int tab, juce::ModifierKeys modifiers)
{
    // A press with the cross's keys that misses the cross does nothing, and isn't taken for a
    // toggle or a solo.
    if (revealsDeleteCross(modifiers)) return;
    if (modifiers.isCtrlDown())
        owner.tabToggled(tab);
    else if (modifiers.isAltDown())
        owner.tabSoloed(tab);
    else
        owner.tabChosen(tab);
}

void EditorTabbedButtonBar::timerCallback()
{
    startTimer(repeatDelay);
    if (heldArrow < 0 ? window.lower <= 0 : window.upper >= int(tabs.size()) - 1) return;
    // A step to the left fixes the lower end and fills the window to the right, and a step to the
    // right does the reverse. The tab that comes in is thus sure to be shown, and layOut() finds
    // the other end.
    fillForward = heldArrow < 0;
    (fillForward ? window.lower : window.upper) += heldArrow;
    layOut();
    redraw();
    refreshBox();
}
