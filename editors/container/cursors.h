// The two cursors that lie across a container's views: their state and look, how they are drawn and grabbed.
//
// Cursor 2 is the second one, every other number the first. A change here makes the cursor layer stale and nothing
// else. Drawing and grabbing use one geometry, so a cursor is always found where it is seen.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <array>

class CursorListener;
class EditorContainer;
class WexaEditor;

enum class CursorShape
{
    bar,
    circleCross,
    circle,
    valueLine,
    square,
    squareCross
};

struct CursorSettings
{
    CursorShape shape = CursorShape::bar;
    int size = 3; // of bar and value line
    juce::Colour colour = juce::Colours::red;
    double circleWidth = 3; // of the other shapes
    double circleHeight = 3;
    bool circleFilled = true;
    juce::Colour circleEdgeColour = juce::Colours::red;
    juce::Colour circleFillColour = juce::Colours::red;
    bool sizeInDataValues = false; // or else in pixels
    bool followMouse = false;
    bool showNearest = false;
    juce::Colour nearestColour = juce::Colours::red;
};

struct Cursor
{
    CursorSettings settings{};
    double position = -1;
    double value = 0;
    bool visible = false;
    bool hidden = false;   // for now, while the mouse that it follows is away
    bool selected = false; // a tool holds it

    bool isActive() const { return visible && !hidden; }
};

class Cursors
{
public:
    explicit Cursors(EditorContainer& container) : container(container) {}

    /** Hears of the first cursor. */
    void setListener(CursorListener* newListener) { listener = newListener; }
    const Cursor& get(int cursor) const { return cursors[cursor == 2]; }
    /** A negative width or height becomes 1. */
    void setSettings(const CursorSettings&, int cursor);

    void setCursorPosition(double position, double value, int cursor);
    void setCursorVisible(bool, int cursor);
    void setCursorHidden(bool, int cursor);
    void setCursorSelected(bool, int cursor);
    void resetPositions();

    /** Whether a cursor lies under this point of the view; it becomes the active one. */
    bool hitTestCursor(juce::Point<int>, const WexaEditor&);
    int getActiveCursor() const { return active; }
    bool isAnyDrawn() const;
    void drawCursors(juce::Graphics&) const;

private:
    Cursor& edit(int cursor);
    void tellVisibility(int cursor) const;
    /** The view by whose axes the cursors stand, or null when it shows none. */
    WexaEditor* getReferenceView() const;

    EditorContainer& container;
    CursorListener* listener = nullptr;
    std::array<Cursor, 2> cursors{Cursor{.visible = true}, Cursor{}};
    int active = 1;
};
