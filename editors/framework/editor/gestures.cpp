// The gestures that are the same in every view: hovering, the lasso and the zoom rectangle.

#include "editors/framework/editor/editor.h"

bool WexaEditor::hoverAt(Pixel pixel, bool active)
{
    gestures.hover = active ? std::optional(pixel) : std::nullopt;
    refresh(false, false);
    return true;
}

void WexaEditor::beginLasso(Pixel pixel)
{
    gestures.lasso.emplace().startNewSubPath(pixel.toFloat());
}

void WexaEditor::addLassoPoint(Pixel pixel)
{
    if (gestures.lasso) gestures.lasso->lineTo(pixel.toFloat());
}

void WexaEditor::endLasso(bool extend)
{
    std::optional<juce::Path> lasso = std::exchange(gestures.lasso, std::nullopt);
    if (!lasso) return;
    lasso->closeSubPath();
    selectInLasso(*lasso, extend);
    refresh(true, false);
}

void WexaEditor::setZoomRectangle(const MouseDrag& drag)
{
    if (drag.distance.isOrigin()) return beginZoomRectangle(drag.press);
    const Pixel size(drag.distance.x == 0 ? 1 : drag.distance.x, drag.distance.y == 0 ? 1 : drag.distance.y);
    gestures.zoomRectangle.emplace(drag.press, drag.press + size);
}

juce::Rectangle<int> WexaEditor::getZoomRectangle() const
{
    return gestures.zoomRectangle.value_or(juce::Rectangle(-1, -1, 0, 0));
}

ValueRange WexaEditor::getValuesOf(juce::Rectangle<int> area) const
{
    return between(valueAt(area.getBottomLeft()), valueAt(area.getTopRight()));
}

void WexaEditor::applyZoomRectangle()
{
    const juce::Rectangle<int> area = getZoomRectangle();
    gestures.zoomRectangle.reset();
    if (!area.isEmpty()) setBounds(getValuesOf(area));
}
