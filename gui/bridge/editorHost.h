// The component through which an `itavo` box owns its editor container and the views in it.
//
// The component is never on a desktop: the box renders it into images. Only this class makes, binds, orders
// and removes views, and it knows which track slot each view shows. The audio view, if there is one, is view
// 0 until the views are ordered otherwise. Callers change settings directly through `editors()`.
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
struct TavoContainer;
struct TavoTrack;
struct WexaGuiInterface;

/** A track slot of the container that is to have a view. */
struct ViewSlot
{
    TavoTrack* track;        // of the current buffer
    t_symbol* name;          // null: the track has no name
    t_symbol* interfaceName; // the interface for a new view
    t_symbol* text;          // the configuration that the track brings along, or null
};

class ITavoEditorContainer : public juce::Component
{
public:
    explicit ITavoEditorContainer(ITavo& owner);
    ~ITavoEditorContainer() override;

    EditorContainer& editors() const { return *editorContainer; }
    int getNumEditors() const;
    /** Null if there is no view with this index. */
    WexaEditor* getEditor(ViewIndex view) const;

    // A view has three numbers: its index, its track slot and its number in messages. -1 stands for none.

    /** Messages count the views of tracks from 1; the audio view has the number 0. */
    ViewIndex viewOfNumber(int number) const;
    int numberOfView(ViewIndex view) const;
    ViewIndex viewOfSlot(TrackSlot slot) const;
    TrackSlot slotOfView(ViewIndex view) const;
    /** The view to which an editor belongs, even one opened inside it; -1 for those of the buffer chooser. */
    ViewIndex viewAround(const WexaEditor&) const;
    ViewIndex audioView() const;
    int getNumSlots() const { return int(bindings.size()); }
    /** The track of the current buffer that a view shows; null for the audio view. */
    TavoTrack* getViewTrack(ViewIndex view) const;
    t_object* getAudioBuffer() const { return audioBuffer; }

    // Views and their tracks (binding.cpp)

    /** What the caller still has to apply to the view of a slot after `bindViews`. */
    struct Arrival
    {
        bool isNew = false;      // the view takes over no settings from an earlier view
        bool hasNewText = false; // the track's configuration text is another one than before
        juce::String inherited;  // the settings of the view that this one replaces
    };
    /** Gives each slot a view. A track keeps the view that it had, also when the track has moved to another
        slot or was replaced by another one. The caller must hold the container's lock for reading. */
    std::vector<Arrival> bindViews(std::span<const ViewSlot> slots);
    /** Keeps the same buffers hidden and inactive in the views when buffers were added, removed or moved.
        Where the user has hidden buffers by hand, new buffers are shown. */
    void followBuffers();
    /** Makes the next `bindViews` treat the configuration text of every track as new. */
    void forgetTexts();
    /** Notes that a slot's view has this configuration text already, so that `bindViews` doesn't report it as
        new. */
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

    /** Replaces a view by one of another kind. Returns the configuration that the new view is to get: the one
        that the view had when it was last of this kind, or else the settings that were changed in the old
        view. Returns no value if the new view can't be made. */
    std::optional<juce::String> changeViewInterface(ViewIndex view, const WexaGuiInterface& table);

    // The order of the views (order.cpp)

    /** Views without a display order stand in the order of their tracks. The foremost view stays foremost. */
    void sortViewsByDisplayOrder();
    /** Whether views are being moved, added or removed right now. View indices that the editor container
        reports meanwhile are to be ignored. */
    bool isRearranging() const { return rearranging; }

    // Ranges

    /** Sets the region, also in the box's settings. */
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
        double offset = 0;      // the track's offset when the view last took it over
        double place = 0;       // the place for a paste in the view that stood here before
        int64_t placeTrack = 0; // the `identify` number of the track in which the place was chosen
        std::map<juce::String, juce::String> looks; // the configuration that each earlier interface had
    };
    class Rearrangement;

    std::vector<Binding> matchBindings(std::span<const ViewSlot> slots);
    std::unique_ptr<WexaEditor> bindView(Binding&, const ViewSlot&, Arrival&);
    void showTrack(Binding&, TavoTrack*);
    void notePlace(Binding&);
    void handOnPlace(Binding&);
    void takePeriod(Binding&);
    void takeTiming(Binding&, bool alsoUnchangedOffset);
    /** Names each view after its track, also in the order that the user has chosen by names. */
    void nameViews();
    void followNames(const std::map<juce::String, juce::String>& renamed);
    void deleteView(WexaEditor*);
    const Binding* bindingOf(ViewIndex) const;

    ITavo& owner;
    std::vector<Binding> bindings; // by track slot
    std::vector<int64_t> buffers;  // the `arrival` of each buffer's first track, which identifies the buffer
    const TavoContainer* containerOfBuffers = nullptr;
    Binding audio;
    t_object* audioBuffer = nullptr;
    bool rearranging = false;
    std::unique_ptr<ITavoListener> listener;
    std::unique_ptr<EditorContainer> editorContainer;
};
