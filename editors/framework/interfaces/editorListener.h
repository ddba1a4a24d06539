// What the editors tell the box that shows them, and what they ask of it.
//
// The editors never call the application themselves: outlets, the console, the clipboard and changes of the
// container's shape are all behind these three interfaces. They are called on the main thread only. A call
// never deletes the editor that made it: the listener does such work later.
#pragma once

#include "editors/framework/interfaces/editorAtom.h"
#include "editors/framework/interfaces/kinds.h"
#include "editors/framework/interfaces/numbers.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <span>

class WexaEditor;
struct WexaGuiInterface;

enum class EditorCommand
{
    help,              // opens the help patcher
    refresh,           // paints the box again, for a change that no forwarded event caused
    refreshProgress,   // the same for the progress layer alone
    unboundMouseDrag,  // from now on drags come as distances, and the screen's edge doesn't stop them
    infiniteMouseDrag, // ends unboundMouseDrag: back to ordinary drags
};

enum class EditorModifier
{
    command,
    control,
    alt,
    shift
};

class WexaEditorListener
{
public:
    virtual ~WexaEditorListener() = default;

    // Messages to the patch.

    /** A property has changed; without a view (-1) it is one of the whole box, such as "region". */
    virtual void editorNotification(ViewIndex view, const juce::String& property) = 0;
    /** `column` names the kind of selection in a table; it is empty elsewhere. */
    virtual void selectionChanged(WexaEditor& editor, const SelectionRecord& selection,
                                  const juce::String& column) = 0;
    /** An edit, for patches that have asked for edited values. 1023 atoms get through. */
    virtual void postEditorMessage(ViewIndex view, std::span<const EditorAtom> atoms) = 0;
    /** A message of a view that every patch gets. 1022 atoms get through. */
    virtual void outputEditorValues(ViewIndex view, std::span<const EditorAtom> atoms) = 0;
    /** A message as it stands. 1024 atoms get through. */
    virtual void outputAtoms(std::span<const EditorAtom> atoms) = 0;
    virtual void mouseEvent(EditorMouseEventCode code, double domain, double value) = 0;
    virtual void keyEvent(int keyCode) = 0;
    virtual void modifierEvent(EditorModifier modifier, bool down) = 0;
    virtual void domainBoundsChanged() = 0;
    /** With the code for a released mouse, the box stores the position but sends no message. */
    virtual void cursorPositionChanged(double position, double value, double ringOffset,
                                       EditorMouseEventCode code) = 0;

    // The console.

    virtual void postMessage(const juce::String& text) = 0;
    virtual void postWarning(const juce::String& text) = 0;
    virtual void postError(const juce::String& text) = 0;
    /** Posts an error, once for each track. Call it for `std::bad_alloc`, which must not leave a view. */
    virtual void outOfMemory(const void* track) = 0;

    // State of which the box keeps a copy.

    virtual void setCurrentViewIndex(ViewIndex view) = 0;
    virtual void foremostChanged(ViewIndex view) = 0;
    virtual void domainChanged(ValueRange shown) = 0;
    virtual void regionChanged(ValueRange region) = 0;
    virtual void toolChanged(int tool) = 0;

    // Services of the box.

    /** Whether the box keeps showing its last picture, so that the user wouldn't see an edit. */
    virtual bool isFrozen() = 0;
    virtual void editorCommand(EditorCommand command) = 0;
    virtual void setMouseCursor(juce::MouseCursor::StandardCursorType kind) = 0;
    /**
        Asks for a view of another kind in place of this one, or of the view around this inner editor. Done
        later.
    */
    virtual void requestInterfaceChange(WexaEditor& editor, const juce::String& interfaceName) = 0;

    // The container.

    /** Whether an audio view is view 0, so that the views of the tracks begin with 1. */
    virtual bool isContainerConnected() = 0;
    virtual int getNumBuffers() = 0;
    virtual int getCurrentBufferIndex() = 0;
    virtual bool canAddTrack() = 0;
    virtual bool canAddBuffer() = 0;
    virtual void addTrack() = 0;
    virtual void addBuffer() = 0;
    virtual void deleteTrack(ViewIndex view) = 0;

    // The clipboard takes what is selected in a view, or else what the region covers. Call these without the
    // container's lock.

    virtual void copyToClipboard(const WexaEditor& from, bool cut) = 0;
    virtual void pasteFromClipboard(const WexaEditor& into, bool overwrite) = 0;
    virtual void pasteAsNewBuffer() = 0;
    virtual void pasteAsNewTrack(const WexaEditor& pressed) = 0;
};

/** What a view is made of: a table of functions and the two handles that they take. */
struct WexaDataSource
{
    void* track = nullptr;
    void* container = nullptr;
    const WexaGuiInterface* table = nullptr;
};

/** For the buffer chooser. Buffers count from 0. */
class IndexChooserListener
{
public:
    virtual ~IndexChooserListener() = default;

    virtual int getNumBuffers() = 0;
    virtual int getCurrentBufferIndex() = 0;
    /** Empty also while the container is busy. */
    virtual juce::String getBufferName(int buffer) = 0;
    /** Whether the foremost view shows the buffer. */
    virtual bool isIndexSelectable(int buffer) = 0;

    virtual void bufferChosen(int buffer) = 0;
    /** Shows or hides the buffer in a foremost view that shows all buffers. */
    virtual void indexClicked(int buffer) = 0;
    /** Makes a foremost view that shows all buffers show this buffer alone. */
    virtual void indexActivated(int buffer) = 0;
    virtual void deleteBuffer(int buffer) = 0;

    // The data of the chooser's markers strip and of its two panels.

    virtual WexaDataSource getMarkersInterface() = 0;
    virtual WexaDataSource getSummaryInterface() = 0;
    virtual WexaDataSource getInfoInterface() = 0;

    virtual bool isVerticalOrientation() = 0;
};

/** Hears of the editor container's cursor. */
class CursorListener
{
public:
    virtual ~CursorListener() = default;

    virtual void cursorMoved(double position, double value) = 0;
    /** The cursor was moved along the domain alone. */
    virtual void cursorPositionChanged(double position) = 0;
    virtual void cursorVisibilityChanged(bool visible) = 0;
};
