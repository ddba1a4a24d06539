// The component that holds all views of a box, with the rulers, bars and tabs around them.
//
// It keeps the settings and the list of views, and leaves all else to its parts, each of which has a header here.
// Changes only mark what they make stale and say so through `onLayerChanged`; nothing is rendered before the owner
// paints. The container never stands in a window: its owner paints it into images and hands it mouse and keys.
#pragma once

#include "editors/container/viewRefresh.h"
#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/listeners.h"
#include "editors/widgets/settings.h"

#include <functional>
#include <memory>
#include <set>
#include <span>
#include <vector>

class Arrangement;
class EditorCursor;
class DomainEngine;
class HostEvents;
class Region;
class Thumbnails;
class ToolSet;
class ValueAxes;
class Widgets;

/** The pictures that lie on each other, from the back. All but the first change many times a second. */
enum class EditorLayer
{
    background, // the component itself
    cursor,
    highlight,
    progress
};

class EditorContainer : public juce::Component, public WexaContainer
{
public:
    explicit EditorContainer(WexaEditorListener* listener, const ContainerSettings& initial = {});
    ~EditorContainer() override;

    // The parts

    DomainEngine& domainEngine() const { return *domainPart; }
    ValueAxes& valueAxes() const { return *valuePart; }
    EditorCursor& cursor() const { return *cursorPart; }
    /** A second cursor, which is shown only while the settings ask for one. The box doesn't use it. */
    EditorCursor& secondCursor() const { return *secondCursorPart; }
    Region& region() const { return *regionPart; }
    ToolSet& tools() const { return *toolPart; }
    Widgets& widgets() const { return *widgetPart; }
    Arrangement& arrangement() const { return *arrangementPart; }
    HostEvents& events() const { return *eventPart; }

    // Settings

    const ContainerSettings& getSettings() const { return settings; }
    /** Stores the settings, and brings up to date what depends on those that have changed. */
    void setSettings(const ContainerSettings&);
    template <typename Change>
    void changeSettings(Change change)
    {
        ContainerSettings changed = settings;
        change(changed);
        setSettings(changed);
    }
    /** `sizes` as for `Arrangement::setEditorSizes`; without any, a new layout starts with equal shares. */
    void setLayout(EditorLayoutMode, std::span<const float> sizes);
    /** Shows or hides the bars between stacked views. */
    void setSplitVisible(bool);
    /** Sets the background colour of the container, of every view and of every widget. */
    void setBackgroundColour(juce::Colour);

    // Listeners outside the container

    void addContainerListener(WexaContainerListener* listener) { outsideListeners.add(listener); }
    void removeContainerListener(WexaContainerListener* listener) { outsideListeners.remove(listener); }
    /** Calls these listeners. While a `Batch` exists, this waits for its end, and is done once. */
    void notifyContainerListeners();

    /** While a `Batch` exists, nothing is laid out. That happens once, when the last `Batch` is destroyed. */
    class Batch
    {
    public:
        explicit Batch(EditorContainer&);
        ~Batch();
        Batch(const Batch&) = delete;

    private:
        EditorContainer& container;
    };

    // The list of views. The foremost view remains foremost when others are added, removed or moved.

    using Editors = std::vector<std::unique_ptr<WexaEditor>>;
    /** Replaces all views. The first new view is foremost, without a call of `foremostChanged`. */
    void setEditors(Editors);
    /** Appends when the index is outside the list. */
    void insertEditor(ViewIndex, std::unique_ptr<WexaEditor>);
    /** Returns the old view, as `removeEditor` does. */
    std::unique_ptr<WexaEditor> replaceEditor(ViewIndex, std::unique_ptr<WexaEditor>);
    std::unique_ptr<WexaEditor> removeEditor(ViewIndex);
    void moveEditor(ViewIndex from, ViewIndex to);
    /** Removes all views, and resets domain and cursors. Views are deleted unless the caller keeps them. */
    Editors removeAllEditors();

    std::span<const std::unique_ptr<WexaEditor>> getEditors() const { return editors; }
    /** The views that an index addresses: all for a negative one, the last for one past the end. */
    std::span<const std::unique_ptr<WexaEditor>> getAddressed(ViewIndex) const;
    WexaEditor* getForemostEditor() const { return getEditor(foremost); }
    /**
        Whether the view is drawn: it is visible and, if it is a tab with "hidenotforemost", the foremost one.
    */
    static bool isShown(const WexaEditor&);
    /** The first view of this name, or -1. */
    ViewIndex getViewIndex(const juce::String& name) const;
    /** The name of the view, of its tab and of its placeholder. */
    void setViewName(ViewIndex, const juce::String& name);
    /** Shows this view alone, or all again when it is alone already. */
    void soloEditor(ViewIndex);
    /** Whether the user sees the view: no panel, other tab or editor inside the view covers it. */
    bool isInSight(const WexaEditor&) const;
    /** Whether the mouse and the keys may change no data at all: with the lock tool, or in a frozen box. */
    bool isLocked() const;
    /** Makes a view foremost like a click on its ruler: the tabs stay. */
    void makeEditorForemost(ViewIndex);

    // Properties of views

    /** Calls `change(view)` for every addressed view and refreshes what the record says. A `change` that answers
        with a bool says whether it did anything; when none did, nothing is refreshed, and the answer is false. */
    template <typename Change>
    bool changeViews(ViewIndex index, const ViewRefresh& refresh, Change change)
    {
        bool changed = false;
        for (const auto& view : getAddressed(index)) {
            if constexpr (std::is_void_v<std::invoke_result_t<Change&, WexaEditor&>>) {
                std::invoke(change, *view);
                changed = true;
            } else {
                changed |= std::invoke(change, *view);
            }
        }
        if (changed) refreshViews(index, refresh);
        return changed;
    }
    void refreshViews(ViewIndex, const ViewRefresh&);
    void resetViewDefaults(ViewIndex);

    // Changes of the data

    void notifyEditorDataChanged(ViewIndex, TrackChange);
    void notifyEditorDataRangeChanged(ViewIndex, TrackChange, FrameRange);
    /** Tells views of the changes that they missed while they were hidden or covered by a panel. */
    void catchUpWithData();
    /** Drops the thumbnail of a buffer, because it is out of date. */
    void clearBufferImage(int buffer);

    // Painting

    /** Paints one layer, in the container's coordinates, onto what the owner has cleared and scaled. */
    void paintLayer(juce::Graphics&, EditorLayer);
    /** An empty layer needs no image. */
    bool isLayerEmpty(EditorLayer) const;
    /** Called whenever a layer would look different, however the change came about. */
    std::function<void(EditorLayer)> onLayerChanged;
    void invalidateLayer(EditorLayer);
    void invalidateLayers();
    /** While repainting is suspended, changed layers are only noted. Afterwards each is reported once. */
    void setRepaintSuspended(bool);

    // WexaContainer

    int getNumEditors() const override { return int(editors.size()); }
    WexaEditor* getEditor(ViewIndex) const override;
    ViewIndex getEditorIndex(const WexaEditor*) const override;
    ViewIndex getForemostEditorIndex() const override { return foremost; }
    void setForemostEditor(ViewIndex) override;
    void setEditorVisible(ViewIndex, bool) override;
    std::unique_ptr<WexaEditor> createEditor(WexaData, const WexaGuiInterface*) override;
    void refreshEditors(ViewIndex, Stale) override;
    void repaintContainer() override;
    bool setViewBounds(ViewIndex, ValueRange) override;
    void scrollViewBounds(ViewIndex, int pixels) override;
    void zoomViewBounds(ViewIndex, int pixels) override;
    double getVisibleDomainStart() const override;
    double getVisibleDomainEnd() const override;
    void setDomain(ValueRange shown) override;
    void setDomainZoom(double) override;
    void refreshDomain(SeenDomain) override;
    void rearrange(SeenDomain) override;
    EditorTool* getCurrentTool() const override;
    bool mayEdit(const WexaEditor&) const override;
    bool isCursorFollowingMouse() const override;
    double getCursorPosition() const override;
    double getCursorValue() const override;
    ValueRange getRegionBounds() const override;
    juce::Colour getRegionColour() const override;
    bool isRegionVisible() const override { return settings.region.visible; }
    int getDomainRulerSize() const override { return settings.domainRuler.size; }
    bool hasRegionInEditor(const WexaEditor*) const override;
    void prepareSecondaryContainer() override;
    juce::Image renderSecondaryImage(int buffer, const ThumbnailLook&) override;
    juce::Image renderSecondaryProgress(int buffer, const ThumbnailLook&) override;
    void clearBufferImages() override;

    // juce::Component

    void paint(juce::Graphics&) override;
    void paintOverChildren(juce::Graphics&) override;
    void resized() override;
    bool keyPressed(const juce::KeyPress&) override;

private:
    void followSettings(const ContainerSettings& before);
    Editors takeOutViews();
    template <typename Change>
    void changeList(Change);
    void viewsChanged();
    void markTablesStale();
    void swapForemost(ViewIndex);
    void enterLayout();
    template <typename Tell>
    bool tellOfData(ViewIndex, Tell);
    std::vector<WexaEditor*> getViewsOnLayer(EditorLayer) const;
    void drawCursors(juce::Graphics&) const;

    ContainerSettings settings;
    juce::ListenerList<WexaContainerListener> outsideListeners;
    int batches = 0;
    bool notificationWaits = false;
    bool repaintSuspended = false;
    std::set<EditorLayer> suspendedLayers; // those that have changed while repainting is suspended
    Editors editors;
    ViewIndex foremost{0};
    std::vector<SafePointer<WexaEditor>> missedChanges;

    std::unique_ptr<DomainEngine> domainPart;
    std::unique_ptr<ValueAxes> valuePart;
    std::unique_ptr<EditorCursor> cursorPart, secondCursorPart;
    std::unique_ptr<Region> regionPart;
    std::unique_ptr<ToolSet> toolPart;
    std::unique_ptr<Widgets> widgetPart;
    std::unique_ptr<Arrangement> arrangementPart;
    std::unique_ptr<HostEvents> eventPart;
    std::unique_ptr<Thumbnails> thumbnails;
};
