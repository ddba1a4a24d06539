// The cursor that lies across a container's views: its state and look, how it is drawn and grabbed.
//
// A change here makes the cursor layer stale and nothing else. Drawing and grabbing use one geometry, so the cursor
// is always found where it is seen.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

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

struct CursorState
{
    CursorSettings settings{};
    double position = -1;
    double value = 0;
    int column = 0; // in a view of several columns: the one by whose range of values the cursor is placed
    bool visible = true;
    bool hidden = false;   // for now, while the mouse that it follows is away
    bool selected = false; // a tool holds it
};

class EditorCursor
{
public:
    explicit EditorCursor(EditorContainer& container, bool visible = true) : container(container)
    {
        cursor.visible = visible;
    }

    void addListener(CursorListener* listener) { listeners.add(listener); }
    void removeListener(CursorListener* listener) { listeners.remove(listener); }
    const CursorState& get() const { return cursor; }
    /** A negative width or height becomes 1. */
    void setSettings(const CursorSettings&);

    /** Moves the cursor, and shows it again if it was hidden. */
    void setCursorPosition(double position, double value);
    /** Moves the cursor along the domain only, and shows it again if it was hidden. */
    void setCursorDomainPosition(double position);
    void setCursorVisible(bool);
    void setCursorHidden(bool);
    void setCursorSelected(bool);
    void resetPosition();

    /** Whether the cursor lies under this point of the view. */
    bool hitTestCursor(juce::Point<int>, const WexaEditor&) const;
    bool isDrawn() const;
    void draw(juce::Graphics&) const;

private:
    CursorState& edit();
    void tellVisibility();
    /** The view whose axes place the cursor: the one in front, unless that is a table beside others. */
    WexaEditor* findViewWithAxes() const;
    /** The editor that is seen in this view. Null if there is none, or if the cursor is out of sight. */
    WexaEditor* getReferenceView() const;
    /** Where the editor lies in the container; it may have been opened inside a view. */
    juce::Rectangle<int> getArea(const WexaEditor&) const;

    EditorContainer& container;
    juce::ListenerList<CursorListener> listeners;
    CursorState cursor;
};
