// The mouse tools of a container, one of which is current, and the listener through which they reach its parts.
#pragma once

#include "editors/framework/interfaces/listeners.h"
#include "editors/framework/tools/tool.h"

#include <array>

class EditorContainer;
class EditorCursor;

class ToolSet : public EditorToolListener
{
public:
    explicit ToolSet(EditorContainer&);

    /** The number of a `ToolKind`; any other chooses the edit tool. */
    void setTool(int number);
    int getToolNumber() const { return current; }
    EditorTool& getCurrentTool() const;

    ScrollZoomListener& getScrollZoom() override;
    void setZoomDragState(bool zoomDragging, bool zoomValuesToo) override;
    void updateAllBounds() override;
    bool hasSecondCursor() const override;
    int getChosenCursor() const override { return int(hasSecondCursor() && isSecondChosen); }
    void chooseCursor(int cursor) override { isSecondChosen = cursor == 1; }
    bool isCursorGrabOnly() const override;
    /** The cursor that was hit or chosen last. */
    EditorCursor& getCursor() const;
    bool hitTestCursor(juce::Point<int>, const WexaEditor&) override;
    bool isCursorVisible() const override;
    void setCursorPosition(double position, double value) override;
    void setCursorSelected(bool) override;
    void setCursorVisible(bool) override;
    void setCursorHidden(bool) override;
    void beginRegion(double position, bool extend) override;
    void dragRegion(double anchor, double current) override;
    void setRegion(ValueRange) override;
    void outputRegion() override;
    void clearRegion() override;

private:
    EditorContainer& container;
    std::array<std::unique_ptr<EditorTool>, size_t(ToolKind::continuousDraw) + 1> tools;
    int current = 0;
    bool isSecondChosen = false;
};
