// Moving, drawing and grabbing the cursor. Its figure is worked out with x along the domain and y across it;
// the vertical orientation swaps the two.
#include "editors/container/cursor.h"

#include "editors/container/arrangement.h"
#include "editors/container/editorContainer.h"
#include "editors/framework/interfaces/editorListener.h"

namespace {

using Area = juce::Rectangle<int>;
using Point = juce::Point<int>;

constexpr int farOutside = 1 << 20; // pixels; no figure need be larger, or further off

int pixels(double amount)
{
    return std::clamp(saturatedInt(amount), -farOutside, farOutside);
}

/** The pixels that a cursor takes in the container. */
class Figure
{
public:
    Figure(const CursorState& cursor, const WexaEditor& view, Area viewsArea, Area viewArea)
        : look(cursor.settings), selected(cursor.selected), vertical(view.container.isVerticalOrientation()),
          all(swapped(viewsArea)), reference(swapped(viewArea))
    {
        centre =
            reference.getPosition() + Point(pixels(view.pixelOfDomain(cursor.position)),
                                            pixels(view.pixelOfColumnValue(cursor.value, cursor.column)));
        const auto along = [&](double size) {
            return pixels(look.sizeInDataValues ? view.pixelOfDomain(size) - view.pixelOfDomain(0) : size);
        };
        const auto across = [&](double size) {
            const auto pixelOf = [&](double value) { return view.pixelOfColumnValue(value, cursor.column); };
            return pixels(look.sizeInDataValues ? std::abs(pixelOf(size) - pixelOf(0)) : size);
        };
        const int thickness = std::max(1, along(look.size));
        const int width = along(look.circleWidth), height = across(look.circleHeight);
        if (look.shape == CursorShape::bar)
            body = {centre.x - thickness / 2, all.getY(), thickness, all.getHeight()};
        else if (look.shape == CursorShape::valueLine)
            body = {all.getX(), centre.y - thickness / 2, all.getWidth(), thickness};
        else
            body = {centre.x - width / 2, centre.y - height / 2, width, height};
    }

    Point getCentre() const { return swapped(Area().withPosition(centre)).getPosition(); }

    /** Lines are thin, so they reach one pixel further for the mouse. */
    bool contains(Point point) const
    {
        return isBodyInSight() &&
               swapped(isLine() ? body.withSize(body.getWidth() + 1, body.getHeight() + 1) : body)
                   .contains(point);
    }

    void draw(juce::Graphics& g) const
    {
        if (isBodyInSight()) isLine() ? drawLine(g) : drawPoint(g);
        const bool cross = look.shape == CursorShape::circleCross || look.shape == CursorShape::squareCross;
        g.setColour(selected ? look.colour : look.colour.darker(0.6f));
        if (cross || look.shape == CursorShape::bar) g.fillRect(swapped(all.withX(centre.x).withWidth(1)));
        if (isBodyInSight() && (cross || look.shape == CursorShape::valueLine))
            g.fillRect(swapped((cross ? reference : all).withY(centre.y).withHeight(1)));
    }

private:
    /** Whether the value lies in the view's range. Otherwise the body would be drawn in the next view, and read there
        as another value. */
    bool isBodyInSight() const
    {
        return look.shape == CursorShape::bar ||
               (centre.y >= reference.getY() && centre.y <= reference.getBottom());
    }

    bool isLine() const { return look.shape == CursorShape::bar || look.shape == CursorShape::valueLine; }

    Area swapped(Area area) const
    {
        return vertical ? Area(area.getY(), area.getX(), area.getHeight(), area.getWidth()) : area;
    }

    void drawLine(juce::Graphics& g) const
    {
        g.setColour(selected ? look.colour.brighter(0.4f) : look.colour);
        g.fillRect(swapped(body));
    }

    void drawPoint(juce::Graphics& g) const
    {
        const auto outline = swapped(body).toFloat();
        const bool square = look.shape == CursorShape::square || look.shape == CursorShape::squareCross;
        g.setColour(look.circleFillColour);
        if (look.circleFilled) square ? g.fillRect(outline) : g.fillEllipse(outline);
        g.setColour(look.circleEdgeColour);
        square ? g.drawRect(outline) : g.drawEllipse(outline, 1);
    }

    const CursorSettings& look;
    bool selected;
    bool vertical;
    Area all;
    Area reference;
    Area body;
    Point centre;
};

void drawNearestMarks(juce::Graphics& g, WexaEditor& view, Area viewArea, Point cursor, juce::Colour colour)
{
    const juce::Graphics::ScopedSaveState saved(g);
    g.reduceClipRegion(viewArea);
    g.setOrigin(viewArea.getPosition());
    view.drawNearestMarks(g, cursor - viewArea.getPosition(), colour);
}

}

CursorState& EditorCursor::edit()
{
    container.invalidateLayer(EditorLayer::cursor);
    return cursor;
}

void EditorCursor::setSettings(const CursorSettings& settings)
{
    CursorSettings& stored = edit().settings = settings;
    if (stored.circleWidth < 0) stored.circleWidth = 1;
    if (stored.circleHeight < 0) stored.circleHeight = 1;
    if (!stored.followMouse) cursor.hidden = false;
}

void EditorCursor::setCursorPosition(double position, double value)
{
    CursorState& moved = edit();
    moved.position = position;
    moved.value = value;
    moved.hidden = false;
    if (const WexaEditor* view = findViewWithAxes()) moved.column = view->style.foremostColumn;
    if (moved.visible) listeners.call(&CursorListener::cursorMoved, position, value);
}

void EditorCursor::setCursorDomainPosition(double position)
{
    CursorState& moved = edit();
    moved.position = position;
    moved.hidden = false;
    if (moved.visible) listeners.call(&CursorListener::cursorPositionChanged, position);
}

void EditorCursor::setCursorVisible(bool visible)
{
    CursorState& changed = edit();
    changed.visible = visible;
    changed.hidden = false;
    tellVisibility();
}

void EditorCursor::setCursorHidden(bool hidden)
{
    edit().hidden = hidden;
    tellVisibility();
}

void EditorCursor::setCursorSelected(bool selected)
{
    edit().selected = selected;
}

void EditorCursor::resetPosition()
{
    CursorState& reset = edit();
    reset.position = CursorState().position;
    reset.value = CursorState().value;
}

void EditorCursor::tellVisibility()
{
    listeners.call(&CursorListener::cursorVisibilityChanged, cursor.visible);
}

WexaEditor* EditorCursor::findViewWithAxes() const
{
    const auto hasAxes = [](const WexaEditor& view) { return view.innermost().showsDomainGrid(); };
    WexaEditor* front = container.arrangement().getFirstShownView();
    if (!front || hasAxes(*front)) return front;
    if (!container.isSuperposedLayout())
        for (const auto& view : container.getEditors())
            if (container.isInSight(view->innermost()) && hasAxes(*view)) return view.get();
    return nullptr;
}

WexaEditor* EditorCursor::getReferenceView() const
{
    WexaEditor* view = findViewWithAxes();
    const bool hasPlace = cursor.settings.shape == CursorShape::valueLine ||
                          container.getDomain().shown.contains(cursor.position);
    return view && hasPlace ? &view->innermost() : nullptr;
}

juce::Rectangle<int> EditorCursor::getArea(const WexaEditor& view) const
{
    return container.getLocalArea(&view, view.getLocalBounds());
}

bool EditorCursor::hitTestCursor(juce::Point<int> point, const WexaEditor& view) const
{
    const WexaEditor* reference = getReferenceView();
    if (!reference || !cursor.visible || cursor.hidden) return false;
    const Figure figure(cursor, *reference, container.arrangement().getViewsArea(), getArea(*reference));
    return figure.contains(container.getLocalPoint(&view, point));
}

bool EditorCursor::isDrawn() const
{
    return getReferenceView() && cursor.visible && !cursor.hidden;
}

void EditorCursor::draw(juce::Graphics& g) const
{
    if (!isDrawn()) return;
    WexaEditor& view = *getReferenceView();
    const Area area = container.arrangement().getViewsArea();
    const juce::Graphics::ScopedSaveState saved(g);
    g.reduceClipRegion(area);
    const Figure figure(cursor, view, area, getArea(view));
    figure.draw(g);
    if (cursor.settings.showNearest && view.placement.visible && view.hasNearestMarks())
        drawNearestMarks(g, view, getArea(view), figure.getCentre(), cursor.settings.nearestColour);
}
