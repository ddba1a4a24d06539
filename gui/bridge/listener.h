// Implements the three interfaces through which the editors call back their `itavo` box.
//
// listener.cpp keeps the box's state up to date, messages.cpp sends messages through the outlet, and
// edits.cpp changes the container and uses the clipboard.
#pragma once

#include "editors/framework/interfaces/editorListener.h"
#include "gui/box/itavo.h"
#include "gui/bridge/clipboardSpan.h"
#include "gui/bridge/editorHost.h"

#include <set>

struct ClipboardContent;

class ITavoListener : public WexaEditorListener, public IndexChooserListener, public CursorListener
{
public:
    ITavoListener(ITavo& owner, ITavoEditorContainer& owned) : x(&owner), views(owned) {}

    void editorNotification(ViewIndex, const juce::String& property) override;
    void selectionChanged(WexaEditor&, const SelectionRecord&, const juce::String& column) override;
    void postEditorMessage(ViewIndex, EditorAtoms) override;
    void outputEditorValues(ViewIndex, EditorAtoms) override;
    void outputAtoms(EditorAtoms) override;
    void mouseEvent(EditorMouseEventCode, double domain, double value) override;
    void keyEvent(int keyCode) override;
    void modifierEvent(EditorModifier, bool down) override;
    void domainBoundsChanged() override;
    void cursorPositionChanged(double position, double value, double ringOffset,
                               EditorMouseEventCode) override;
    void postMessage(const juce::String&) override;
    void postWarning(const juce::String&) override;
    void postError(const juce::String&) override;
    void outOfMemory(const void* track) override;

    void setCurrentViewIndex(ViewIndex) override;
    void foremostChanged(ViewIndex) override;
    void domainChanged(ValueRange) override;
    void regionChanged(ValueRange) override;
    void toolChanged(int tool) override;
    bool isFrozen() override { return x->settings.freeze != 0; }
    void editorCommand(EditorCommand) override;
    void setMouseCursor(juce::MouseCursor::StandardCursorType) override;
    void requestInterfaceChange(WexaEditor&, const juce::String& interfaceName) override;
    bool isContainerConnected() override { return views.getAudioBuffer() != nullptr; }
    int getNumBuffers() override;
    int getCurrentBufferIndex() override { return x->obj.bufferIndex; }

    bool canAddTrack() override { return true; }
    bool canAddBuffer() override { return true; }
    void addTrack() override;
    void addBuffer() override;
    void deleteTrack(ViewIndex) override;
    void deleteBuffer(int buffer) override;
    void copyToClipboard(const WexaEditor&, bool cut) override;
    void pasteFromClipboard(const WexaEditor&, bool overwrite) override;
    void pasteAsNewBuffer() override;
    void pasteAsNewTrack(const WexaEditor&) override;

    juce::String getBufferName(int buffer) override;
    bool isIndexSelectable(int buffer) override;
    void bufferChosen(int buffer) override;
    void indexClicked(int buffer) override;
    void indexActivated(int buffer) override;
    WexaDataSource getMarkersInterface() override;
    WexaDataSource getSummaryInterface() override;
    WexaDataSource getInfoInterface() override;
    bool isVerticalOrientation() override { return x->settings.orientation == 1; }
    /** The place for a paste in a view that is about to be replaced: that of the last cut, which has selected
        the element behind it, or the start of the selection. */
    double getPlaceToLeave(const WexaEditor&) const;
    /** Keeps what the last clipboard key has left in a view when another view takes its place. */
    void viewReplaced(const WexaEditor& old, const WexaEditor& made);

    void cursorMoved(double position, double value) override;
    void cursorPositionChanged(double position) override;
    void cursorVisibilityChanged(bool) override;

private:
    void touch(const char* attribute);
    WexaDataSource buffersSource(const char* interfaceName);
    void showBuffers(std::vector<int> buffers);

    // The clipboard (edits.cpp)
    std::optional<ValueRange> getDrawnRegion() const;
    /** Whether a view still has the selection that the last clipboard key has left there. */
    bool isAsLeft(const WexaEditor&) const;
    std::optional<TavoSpan> getLeftSpan(const Pane&) const;
    void noteLeftSpan(const Pane&, const TavoSpan&);
    void copySelection(const Pane&, const TavoSpan&, bool cut);
    void copyRegion(int buffer, ValueRange region, bool cut);
    RegionSpan findRegion(int buffer, ValueRange region) const;
    void pasteOverRegion(const Pane&, ValueRange region, const ClipboardContent&, bool overwrite);
    void pasteOverSpan(const Pane&, const TavoSpan& replaced, const ClipboardContent&);
    void moveAllAlong(double time, bool isPaste, double pastedBy, double othersBy);

    /** The span that the last clipboard key has left in a view: what was pasted, or the place of a cut. Until
        the user selects something else, the next clipboard key takes exactly this span. The selection alone
        can't tell it: elements may share a time, and a selection of samples that ends at the last sample
        includes it. */
    struct LeftSpan
    {
        const WexaEditor* view;
        const void* track;
        TavoSpan span;
        ValueRange selected;
        size_t numSelected;
        std::optional<ValueRange> region;
    };
    std::optional<LeftSpan> leftSpan;
    std::optional<TavoSpan> pastedRegion; // what the last paste into all tracks has covered

    ITavo* x;
    ITavoEditorContainer& views;
    std::set<const void*> tracksWithoutMemory; // tracks whose lack of memory was reported to the user
};
