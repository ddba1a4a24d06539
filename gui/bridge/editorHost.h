// The component through which an `itavo` box owns its editor container and the views in it.
//
// It is never on a desktop: the box renders it into images. It alone makes, binds, orders and removes views, and
// knows of each which track slot it shows. The audio view, when there is one, is view 0 until the views are
// ordered otherwise. Settings go to `editors()` directly.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <juce_gui_basics/juce_gui_basics.h>
#include <max/objects.h>

#include <map>
#include <memory>
#include <span>

class EditorContainer;
class ITavoListener;
class WexaEditor;
struct ITavo;
struct TavoTrack;
struct WexaGuiInterface;

/** A track slot of the container that is to have a view. */
struct ViewSlot
{
    TavoTrack* track;        // of the current buffer
    t_symbol* name;          // null: it has none
    t_symbol* interfaceName; // for a view that is new
    t_symbol* text;          // the configuration that the track brings along, or null
};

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
    int getNumSlots() const { return int(bindings.size()); }
    /** The track of the current buffer that a view shows; null for the audio view. */
    TavoTrack* getViewTrack(ViewIndex view) const;
    t_object* getAudioBuffer() const { return audioBuffer; }

    // Views and their tracks (binding.cpp)

    /** What the view of a slot still has to be told after `bindViews`. */
    struct Arrival
    {
        bool isNew = false;      // nothing is known of how it looked before
        bool hasNewText = false; // its track brings another configuration than before
        juce::String inherited;  // the description of the view whose place it has taken
    };
    /** Gives each slot its view. One that its track had before stays, also in another slot or with another record
        in the slot. The container is locked for reading. */
    std::vector<Arrival> bindViews(std::span<const ViewSlot> slots);
    /** After this, `bindViews` finds every track's configuration new. */
    void forgetTexts();
    /** The slot's view has been given this configuration, so `bindViews` doesn't find it new. */
    void noteText(TrackSlot slot, t_symbol* text) { bindings[slot.value].text = text; }
    /** Whether the views show the tracks of the current buffer, and all of them. */
    bool viewsMatchTracks() const;
    void rebindViewsToBuffer();
    /** Gives a view the period and the offset of its track or buffer~. */
    void takeTiming(ViewIndex view);
    /** Gives a slot's view the entry "progress" of its track. */
    void takeProgress(TrackSlot slot);
    void nameViewsAfterTracks();
    /** Adds, rebinds or, with null, removes the audio view. */
    void setAudioBuffer(t_object* buffer);

    /** Puts a view of another kind in the place of one, and answers the configuration that it is to get: what it
        had when it was last of this kind, or else what was changed of the old one. Nothing when there is no such
        view. */
    std::optional<juce::String> changeViewInterface(ViewIndex view, const WexaGuiInterface& table);

    // Their order (order.cpp)

    /** Views without a display order stand in the order of their tracks. The foremost view stays foremost. */
    void sortViewsByDisplayOrder();
    /** While this is so, the indices that the editor container reports mean nothing. */
    bool isRearranging() const { return rearranging; }

    // Ranges

    /** Also in the box's settings. */
    void setRegion(ValueRange region);
    void setSelectedTimeRange(ViewIndex view, ValueRange times);

    void resized() override;

private:
    struct Binding
    {
        WexaEditor* editor = nullptr; // null: there is no view for the track's interface
        TavoTrack* track = nullptr;   // the view holds the reference
        t_symbol* trackName = nullptr;
        t_symbol* text = nullptr;
        double offset = 0;                          // the track's, when the view last took it
        std::map<juce::String, juce::String> looks; // the configuration that each earlier interface had
    };
    class Rearrangement;

    std::vector<Binding> matchBindings(std::span<const ViewSlot> slots);
    std::unique_ptr<WexaEditor> bindView(Binding&, const ViewSlot&, Arrival&);
    void showTrack(Binding&, TavoTrack*);
    void takeTiming(Binding&, bool alsoUnchangedOffset);
    void nameView(TrackSlot);
    void deleteView(WexaEditor*);
    const Binding* bindingOf(ViewIndex) const;

    ITavo& owner;
    std::vector<Binding> bindings; // by track slot
    Binding audio;
    t_object* audioBuffer = nullptr;
    bool rearranging = false;
    std::unique_ptr<ITavoListener> listener;
    std::unique_ptr<EditorContainer> container;
};
