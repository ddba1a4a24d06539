// The component through which an `itavo` box owns its editor container and the views in it.
//
// It is never on a desktop: the box renders it into images. It alone makes, binds, orders and removes views, and
// knows of each which track slot it shows. The audio view, when there is one, is view 0 until the views are
// ordered otherwise. Settings go to `editors()` directly.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <juce_gui_basics/juce_gui_basics.h>
#include <max/objects.h>

#include <memory>
#include <optional>

class EditorContainer;
class WexaEditor;
struct ITavo;
struct TavoTrack;

class ITavoEditorContainer : public juce::Component
{
public:
    explicit ITavoEditorContainer(ITavo& owner);
    ~ITavoEditorContainer() override;

    EditorContainer& editors() const { return *container; }
    int getNumEditors() const;
    /** Null outside the list. */
    WexaEditor* getEditor(ViewIndex view) const;

    // The three numbers of a view; -1 where there is none.

    /** Messages count the views of tracks from 1; the audio view has the number 0. */
    ViewIndex viewOfNumber(int number) const;
    int numberOfView(ViewIndex view) const;
    ViewIndex viewOfSlot(TrackSlot slot) const;
    TrackSlot slotOfView(ViewIndex view) const;
    ViewIndex audioView() const;
    /** The track of the current buffer that a view shows; null for the audio view. */
    TavoTrack* getViewTrack(ViewIndex view) const;

    void resized() override;

private:
    ITavo& owner;
    std::unique_ptr<EditorContainer> container;
};
