// The gestures that are the same in every view: holding elements, hovering, the lasso and the zoom rectangle.

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"

#include <climits>

std::vector<WexaEditor::Element> WexaEditor::getHeldElements() const
{
    if (!isDragging()) return {};
    const Indices selected = getSelectionData();
    return {{data, selected.empty() ? INT_MAX : std::ranges::max(selected)}};
}

void WexaEditor::gripHeldElements()
{
    if (innerEditor) innerEditor->gripHeldElements();
    grips.clear();
    for (const auto& [of, index] : getHeldElements())
        if (auto grip = table->holdElement(of, index)) grips.push_back(std::move(grip));
    if (isDragging()) selectedByPatch.clear(); // the hand has taken it over
}

void WexaEditor::followFromHere()
{
    if (innerEditor) innerEditor->followFromHere();
    if (!follower) return;
    Indices none, selected = getSelectionData();
    follower->follow(none); // the selection has its new indices already, so the moves until now are skipped
    follower->follow(selected);
}

void WexaEditor::dropMovedEdit()
{
    if (innerEditor) innerEditor->dropMovedEdit();
    if (grips.empty()) return;
    const bool moved = [&] {
        const DataRead read(*table, data);
        return !std::ranges::all_of(grips, [](const auto& grip) { return grip->isInPlace(); });
    }();
    if (moved) dropEdit();
}

void WexaEditor::dropEdit()
{
    grips.clear();
    if (isDragging()) {
        clearSelection();
        endDragging();
        refresh(Stale::data);
    }
    if (isDrawing()) endDrawing();
}

void WexaEditor::selectForPatch(const std::function<void()>& select)
{
    const Indices before = getSelectionData();
    select();
    if (isDragging() && getSelectionData() != before) {
        dropEdit(); // which clears the selection, so that the drag moves nothing
        select();
    }
    selectedByPatch = getSelectionData();
    notePlaceTrack();
}

bool WexaEditor::hoverAt(Pixel pixel, bool active)
{
    gestures.hover = active ? std::optional(pixel) : std::nullopt;
    refresh(Stale::nothing);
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
    refresh(Stale::data);
}

void WexaEditor::setZoomRectangle(const MouseDrag& drag)
{
    if (drag.distance.isOrigin()) return beginZoomRectangle(drag.press);
    const Pixel size(drag.distance.x == 0 ? 1 : drag.distance.x, drag.distance.y == 0 ? 1 : drag.distance.y);
    juce::Rectangle<int>& area = gestures.zoomRectangle.emplace(drag.press, drag.press + size);
    // The rectangle stays in the view, and in the band in which it began.
    area = area.getIntersection({getDrawingAreaWidth(), getDrawingAreaHeight()});
    const ColumnBand band = getColumnBandAt(drag.press);
    if (band.size < 1) return;
    const juce::Range<int> pixels = juce::Range<int>::withStartAndLength(band.start, band.size);
    if (container.isVerticalOrientation())
        area.setHorizontalRange(area.getHorizontalRange().getIntersectionWith(pixels));
    else
        area.setVerticalRange(area.getVerticalRange().getIntersectionWith(pixels));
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
    if (area.isEmpty()) return;
    zoomBoundsTo(area);
    shareLook();
}
