// Painting the scroll bar of a view, and what the mouse and the keys do on it. The bar is drawn lying down;
// an upright one is its mirror image.
#include "editors/widgets/viewScrollBar.h"

#include "editors/framework/editor/editor.h"

namespace {

using Key = juce::KeyPress;
using juce::Colour;

constexpr int firstRepeat = 400, slowestRepeat = 100, fastestRepeat = 10; // ms

/** How many pages each step of a held press scrolls: more in a long range, to cross it in a bearable time. */
double pagesPerRepeat(double pages)
{
    // 8 pages go one by one; 50 take steps of 5 pages, 500 also steps of 5, and 5000 again 5. So a
    // range of up to 100 pages is crossed in about 10 steps, one below 1000 in about 100, a longer
    // one in about 1000.
    return pages <= 10 ? 1 : pages / (pages <= 100 ? 10 : pages < 1000 ? 100 : 1000);
}

juce::Path capsule(juce::Rectangle<float> area)
{
    juce::Path path;
    path.addRoundedRectangle(area, area.getHeight() / 2);
    return path;
}

// Beyond the two heights the end colours continue, so a gradient that starts clear leaves
// everything above it untouched.
void shade(juce::Graphics& g, const juce::Path& path, Colour from, float fromY, Colour to, float toY)
{
    g.setGradientFill(juce::ColourGradient::vertical(from, fromY, to, toY));
    g.fillPath(path);
}

}

void ViewScrollBar::setRange(ValueRange total, double shownSize, double singleStep)
{
    limits = total;
    size = ValueRange{0, limits.extent()}.clamp(shownSize);
    step = singleStep;
    // Limits and size must be stored before this, since `getThumb` is built from them.
    start = getThumb().clampStart(start);
}

void ViewScrollBar::setCurrentRangeStart(double wanted)
{
    wanted = getThumb().clampStart(wanted);
    // A start that isn't finite is dropped; a NaN would differ from every value and spoil all
    // later sums. The new start is in place before `onMoved` runs, so the callback can read it.
    if (std::isfinite(wanted) && std::exchange(start, wanted) != wanted) onMoved();
}

void ViewScrollBar::reveal(ValueRange part)
{
    // With a start of 10 and a size of 20, the part 35 to 40 gives 20, just enough to show its
    // end; 5 to 8 gives 5. For 30 to 60, which doesn't fit, the outer `min` wins and gives 30.
    setCurrentRangeStart(std::min(std::max(start, part.upper - size), part.lower));
}

ScrollThumb ViewScrollBar::getThumb() const
{
    return {limits, {start, start + size}, getLength(), getThickness(), getButtonLength()};
}

int ViewScrollBar::getForwardButtonStart() const
{
    // Without an owner the buttons have no length, so this is the end of the bar. If no track is
    // left between the buttons, the second one begins in the middle.
    return getThumb().trackLength > 0 || !owner ? getLength() - getButtonLength() : getLength() / 2;
}

ViewScrollBar::Part ViewScrollBar::getPartAt(int pixel) const
{
    if (pixel < getButtonLength()) return Part::backButton;
    if (pixel >= getForwardButtonStart()) return Part::forwardButton;
    // The buttons are ruled out first, so only pixels between them are compared with the thumb. A
    // thumb that can't be dragged yields `none`, and a press on it does nothing.
    if (getThumb().sideOf(pixel) != 0) return Part::track;
    return getThumb().canBeDragged() ? Part::thumb : Part::none;
}

// `pages` counts only for the track; the buttons move by one `step` each time. On the track the
// side is asked anew at each call, so a held press stops scrolling once the thumb lies under the
// pointer.
void ViewScrollBar::stepOn(double pages)
{
    if (pressed == Part::track)
        setCurrentRangeStart(start + getThumb().sideOf(pointer) * size * pages);
    else
        setCurrentRangeStart(pressed == Part::backButton ? start - step : start + step);
}

void ViewScrollBar::repeat()
{
    // A shown size of zero would otherwise be a divisor.
    stepOn(pagesPerRepeat(limits.extent() / oneIfZero(size)));
    // The intervals after the first wait are 98, 96, 94 ms and so on; the shortest is reached
    // after 45 repeats.
    repeatInterval = std::max(repeatInterval - 2, fastestRepeat);
    repeater.startOnce(repeatInterval);
}

void ViewScrollBar::mouseDown(const juce::MouseEvent& event)
{
    pointer = along(event);
    pressed = getPartAt(pointer);
    startAtPress = start;
    if (pressed == Part::thumb || pressed == Part::none) return;
    // The first step is one page in a range of any length, and the longer first wait keeps a plain
    // click at that single step. Larger steps begin with `repeat`.
    stepOn(1);
    repeatInterval = slowestRepeat;
    repeater.startOnce(firstRepeat);
}

void ViewScrollBar::mouseDrag(const juce::MouseEvent& event)
{
    if (pressed == Part::thumb)
        setCurrentRangeStart(startAtPress + (along(event) - pointer) * getThumb().unitsPerPixel());
    else
        pointer = along(event);
}

void ViewScrollBar::mouseUp(const juce::MouseEvent&)
{
    pressed = Part::none;
    repeater.stopTimer();
}

void ViewScrollBar::mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails& wheel)
{
    setCurrentRangeStart(start - ScrollThumb::wheelSteps(vertical ? wheel.deltaY : wheel.deltaX) * step);
}

bool ViewScrollBar::keyPressed(const Key& key)
{
    const double total = limits.extent();
    // Home and End move by the whole extent, which is always far enough; `setCurrentRangeStart`
    // cuts off the excess.
    const std::pair<int, double> moves[] = {
        {Key::upKey, -step},     {Key::leftKey, -step},    {Key::downKey, step},   {Key::rightKey, step},
        {Key::pageUpKey, -size}, {Key::pageDownKey, size}, {Key::homeKey, -total}, {Key::endKey, total}};
    const auto* move = std::ranges::find(moves, key.getKeyCode(), &std::pair<int, double>::first);
    // A hidden bar leaves the key to others. A visible one consumes it even if the start is
    // already at its limit.
    if (!isVisible() || move == std::end(moves)) return false;
    setCurrentRangeStart(start + move->second);
    return true;
}

void ViewScrollBar::paint(juce::Graphics& g)
{
    // Swaps x and y, to match `getLength` and `getThickness`, which swap the sides in the same
    // way.
    if (vertical) g.addTransform({0, 1, 0, 1, 0, 0});
    if (getThumb().trackLength > 0) drawTrack(g);
    // `drawButton` uses the owner without a check.
    if (!owner) return;
    drawButton(g, Part::backButton);
    drawButton(g, Part::forwardButton);
}

void ViewScrollBar::drawTrack(juce::Graphics& g) const
{
    const ScrollThumb thumb = getThumb();
    const auto thickness = float(getThickness());
    const float inset = thickness > 15 ? 1 : 0;
    const Colour white = juce::Colours::white, clear = juce::Colours::transparentBlack, faint(0x19000000);
    const auto stretch = [&](int from, int length) {
        return juce::Rectangle(from, 0, length, getThickness()).toFloat();
    };

    const juce::Path slot = capsule(stretch(getButtonLength(), thumb.trackLength).reduced(inset));
    shade(g, slot, white.overlaidWith(Colour(0x44000000)), 0, white.overlaidWith(faint), 0.7f * thickness);
    shade(g, slot, clear, 0.6f * thickness, faint, thickness);
    if (thumb.size < 1) return;

    const juce::Path knob = capsule(stretch(thumb.start, thumb.size).reduced(inset + 1));
    g.setColour(white);
    g.fillPath(knob);
    {
        const juce::Graphics::ScopedSaveState saved(g);
        // Above 0.6 of the thickness the gradient keeps its first colour, so without the clip it
        // would tint the whole knob. At a thickness of 16 the tint starts at 8 and fades from 9.6
        // on.
        g.reduceClipRegion(0, getThickness() / 2, getLength(), getThickness());
        shade(g, knob, Colour(0x10000000), 0.6f * thickness, clear, thickness);
    }
    g.setColour(Colour(0x4c000000));
    g.strokePath(knob, juce::PathStrokeType(0.4f));
}

void ViewScrollBar::drawButton(juce::Graphics& g, Part button) const
{
    const bool back = button == Part::backButton;
    const auto area =
        juce::Rectangle(back ? 0 : getForwardButtonStart(), 0, getButtonLength(), getThickness()).toFloat();
    // Fractions of the button's length: in one of 20 pixels the back arrow has its tip at 4 and
    // its base at 14, the other one at 16 and 6.
    const float tip = back ? 0.2f : 0.8f, base = back ? 0.7f : 0.3f;
    juce::Path arrow;
    arrow.addTriangle(area.getRelativePoint(tip, 0.5f), area.getRelativePoint(base, 0.1f),
                      area.getRelativePoint(base, 0.9f));
    g.setColour(owner->getBackgroundColour());
    g.fillRect(area);
    g.setColour(pressed == button ? juce::Colours::white.contrasting(0.2f) : juce::Colours::white);
    g.fillPath(arrow);
    g.setColour(Colour(0x80000000));
    g.strokePath(arrow, juce::PathStrokeType(0.5f));
}
