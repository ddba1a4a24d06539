// What views and tools know of the container in which they stand.
//
// Views read the container at every conversion to pixels, so what they read lies in two plain records, which
// the container that derives from this class keeps up to date. Requests are virtual functions, and do nothing
// in a container that lacks the thing asked for: the buffer chooser's strip has one view and no tabs, cursor
// or region. Where a view index addresses views, `allViews` means all of them, and an index past the end
// means the last view.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/kinds.h"
#include "editors/framework/interfaces/numbers.h"

#include <juce_graphics/juce_graphics.h>

class EditorTool;
class WexaEditor;
class WexaEditorListener;

inline constexpr ViewIndex allViews{-1};

/** How the views share the container. In the mixed layouts each view says whether it is a tab or stacked. */
enum class EditorLayoutMode
{
    superposed,        // every view is a tab
    juxtaposed,        // every view is stacked
    mixedJuxtaposed,   // the tabs are the first item of the stack
    mixedSuperposed,   // the stack is the last tab
    trackForBuffers,   // every view is a tab; the foremost one stacks its track of every buffer
    mixedJuxtaposedUp, // the tabs are the last item of the stack
};

/** The settings that all views of a container share. */
struct SharedViewSettings
{
    EditorLayoutMode layout = EditorLayoutMode::superposed;
    bool vertical = false;
    juce::Colour background = juce::Colours::white;
    float opacity = 0;
    bool opacityProgressive = false;
    bool placeholders = true;
    bool alignViewBounds = false;
    bool mouseWheelScroll = false;
    bool continuousEditing = false;
    double toolParameter = 200;
    bool rangeRulerVisible = true;
    int rangeRulerSize = 30;
    bool rangeRulerGrid = false;
    bool domainRulerGrid = false;
    DomainUnit domainUnit = DomainUnit::milliseconds;
    bool highlightLayer = false; // without its layer, views draw their highlight and progress themselves
    bool progressLayer = false;
    bool listenerMuted = false;
    bool foremostFrameShown = true; // around the foremost of several stacked views

    bool operator==(const SharedViewSettings&) const = default;
};

/** The axis that all views share, mostly time. */
struct DomainState
{
    ValueRange bounds{0, 1}; // all that there is to show
    ValueRange shown;
    double zoom = 1;         // the bounds' width over the shown width; always finite and positive
    double scrollOffset = 0; // the lower bound less the shown start
    bool zoomDragging = false;
};

struct ThumbnailLook
{
    int width = 1;
    int height = 1;
    juce::Colour background;
    juce::Colour foreground; // transparent black leaves the views their own

    bool operator==(const ThumbnailLook&) const = default;
};

class WexaContainer
{
public:
    /** The settings belong to the derived class, and aren't read before it is made. */
    WexaContainer(WexaEditorListener* listener, const SharedViewSettings& settings)
        : editorListener(listener), shared(settings)
    {}
    virtual ~WexaContainer() = default;

    WexaEditorListener* getListener() const { return editorListener; }
    bool isListenerMuted() const { return shared.listenerMuted; }
    /** The listener, for reports of edits and gestures; null while it is muted. */
    WexaEditorListener* getUnmutedListener() const { return shared.listenerMuted ? nullptr : editorListener; }

    // Layout and look

    bool isVerticalOrientation() const { return shared.vertical; }
    bool isSuperposedLayout() const { return shared.layout == EditorLayoutMode::superposed; }
    bool isJuxtaposedLayout() const { return shared.layout == EditorLayoutMode::juxtaposed; }
    bool isMixedJuxtaposedLayout() const { return shared.layout == EditorLayoutMode::mixedJuxtaposed; }
    bool isMixedSuperposedLayout() const { return shared.layout == EditorLayoutMode::mixedSuperposed; }
    bool isTrackForBuffersLayout() const { return shared.layout == EditorLayoutMode::trackForBuffers; }
    bool isMixedLayout() const
    {
        return !isSuperposedLayout() && !isJuxtaposedLayout() && !isTrackForBuffersLayout();
    }
    bool usePlaceholders() const { return shared.placeholders; }
    juce::Colour getBackgroundColour() const { return shared.background; }
    float getOpacity() const { return shared.opacity; }
    bool isOpacityProgressive() const { return shared.opacityProgressive; }
    bool isHighlightLayerEnabled() const { return shared.highlightLayer; }
    bool isProgressLayerEnabled() const { return shared.progressLayer; }
    bool isForemostFrameShown() const { return shared.foremostFrameShown; }
    int getRangeRulerSize() const { return shared.rangeRulerSize; }
    bool isRangeRulerGridVisible() const { return shared.rangeRulerGrid; }
    bool isDomainRulerGridVisible() const { return shared.domainRulerGrid; }
    DomainUnit getDomainUnit() const { return shared.domainUnit; }
    /** The ruler's depth, by which its labels are spaced, also while it isn't visible. */
    virtual int getDomainRulerSize() const { return 15; }

    // The views

    virtual int getNumEditors() const { return 0; }
    /** Null for an index outside the list. */
    virtual WexaEditor* getEditor(ViewIndex) const { return nullptr; }
    /** -1 for a view that isn't in the list: a sub-editor, an inner editor, or one that is still being made. */
    virtual ViewIndex getEditorIndex(const WexaEditor*) const = 0;
    virtual ViewIndex getForemostEditorIndex() const { return {}; }
    virtual void setForemostEditor(ViewIndex) {}
    virtual void setEditorVisible(ViewIndex, bool) {}
    /**
        Makes the view that the table's name asks for, but doesn't add it to the list. Null for an unknown
        name.
    */
    virtual std::unique_ptr<WexaEditor> createEditor(WexaData, const WexaGuiInterface*) = 0;
    /**
        Has views painted again, and renders the pictures that are stale first. Here an index past the end
        means no view.
    */
    virtual void refreshEditors(ViewIndex, Stale) = 0;
    virtual void repaintContainer() = 0;

    // Their value axes

    /** Puts the ends in order; equal ends are set 1 apart. False when no view changed. */
    virtual bool setViewBounds(ViewIndex, ValueRange) { return false; }
    /** Calls `scrollBounds` or `zoomBounds` of the views, which move their value bounds by x or y pixels. */
    virtual void scrollViewBounds(ViewIndex, int /*pixels*/) {}
    virtual void zoomViewBounds(ViewIndex, int /*pixels*/) {}
    bool getAlignViewBounds() const { return shared.alignViewBounds; }

    // The domain

    const DomainState& getDomain() const { return domain; }
    double getDomainMin() const { return domain.shown.lower; }
    double getDomainMax() const { return domain.shown.upper; }
    double getDomainExtent() const { return std::abs(domain.shown.extent()); }
    double getDomainBoundsMin() const { return domain.bounds.lower; }
    double getDomainBoundsMax() const { return domain.bounds.upper; }
    double getDomainBoundsWidth() const { return domain.bounds.extent(); }
    double getDomainZoom() const { return domain.zoom; }
    double getDomainScrollOffset() const { return domain.scrollOffset; }
    bool isZoomDragging() const { return domain.zoomDragging; }
    /** The places in the domain that lie at the two edges of the first view. */
    virtual double getVisibleDomainStart() const { return getDomainMin(); }
    virtual double getVisibleDomainEnd() const { return getDomainMax(); }

    virtual void setDomain(ValueRange shown) = 0;
    /** Stores the factor, and leaves the shown part as it is. A factor that isn't finite is ignored. */
    virtual void setDomainZoom(double) = 0;
    void setDomainBoundsMax(double upper) { domain.bounds.upper = upper; }
    /** Takes the bounds from the views' data again. */
    virtual void refreshDomain(SeenDomain) = 0;
    /** Does the same after the views were arranged anew. */
    virtual void rearrange(SeenDomain seen) { refreshDomain(seen); }

    // Tools, the cursor and the region

    virtual EditorTool* getCurrentTool() const = 0;
    /** Whether the mouse and the keys may change the view's data now. */
    virtual bool mayEdit(const WexaEditor&) const = 0;
    double getToolParameter() const { return shared.toolParameter; }
    bool isMouseWheelScrollEnabled() const { return shared.mouseWheelScroll; }
    bool isContinuousEditing() const { return shared.continuousEditing; }
    virtual bool isCursorFollowingMouse() const { return false; }
    virtual double getCursorPosition() const { return -1; }
    virtual double getCursorValue() const { return -1; }
    virtual ValueRange getRegionBounds() const { return {}; }
    virtual juce::Colour getRegionColour() const { return juce::Colours::white; }
    virtual bool isRegionVisible() const { return false; }
    /** Whether this view has to draw the region. Of views that lie on each other, only the front one does. */
    virtual bool hasRegionInEditor(const WexaEditor*) const { return false; }

    // Thumbnails of buffers, which a hidden copy of the container draws for the summary views

    /** Brings the copy up to date; call it before a series of thumbnails. */
    virtual void prepareSecondaryContainer() {}
    /** All views as they show this buffer; kept until it changes. Null where there are no thumbnails, as in the
        copy itself. The caller holds the container's lock. */
    virtual juce::Image renderSecondaryImage(int /*buffer*/, const ThumbnailLook&) { return {}; }
    /** The progress of this buffer's tracks, to be laid over its thumbnail; null when there is none. */
    virtual juce::Image renderSecondaryProgress(int /*buffer*/, const ThumbnailLook&) { return {}; }
    virtual void clearBufferImages() {}

protected:
    DomainState domain;

private:
    WexaEditorListener* editorListener;
    const SharedViewSettings& shared;
};
