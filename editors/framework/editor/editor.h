// The base class of all views of a track. docs/editors.md tells how to write one.
//
// A view must answer the first group below; every other operation has a body that suits a plain view, so the
// other groups are for looking things up. A view never touches the data itself: it reads and edits them
// through a table of functions (guiInterface.h). Nothing is drawn when a setter is called. Setters mark the
// cached pictures as stale, and `paint` renders them. Main thread only.
//
// Two kinds of editor can live inside a view. An *inner editor* is opened by the user for one column or cell, and
// stands for the view while it is open; some setters pass their values on to it, so an override of one calls the
// base. *Sub-editors* show the view's track in every buffer, in the layout "trackforbuffers". They copy the view's
// look as a whole, after each change of it.
#pragma once

#include "editors/framework/drawing/axes.h"
#include "editors/framework/editor/settings.h"
#include "editors/framework/interfaces/component.h"
#include "editors/framework/interfaces/editorAtom.h"
#include "editors/framework/interfaces/kinds.h"
#include "editors/framework/interfaces/viewFactory.h"

#include <functional>

class RubberBand;
class WexaEditorBoundsListener;
class WexaEditorInteractionListener;
class WexaEditorSelectionListener;

class WexaEditor : public WexaComponent
{
public:
    using Colour = juce::Colour;
    using Graphics = juce::Graphics;
    using Pixel = juce::Point<int>;
    using String = juce::String;
    using StringArray = juce::StringArray;

    /** A view's own constructor ends with `updateDomainFromData` and `updateBoundsFromDataWith`. */
    explicit WexaEditor(const ViewBinding&);
    ~WexaEditor() override;

    // ---- What every view answers. The track that is passed in, the view's own or another's, is locked.

    virtual int getNumElements(WexaData) const = 0;
    virtual ValueRange getDomainRange(WexaData) = 0;
    virtual ValueRange getValueRange(WexaData) = 0;
    virtual void drawInDisplayMode(Graphics&, WexaData) = 0;

    virtual Indices getSelectionData() const = 0;
    /** With `asRanges` the list holds pairs of a first and a last index. */
    virtual void setSelectedIndices(const Indices&, bool asRanges) = 0;
    virtual SelectionRecord getSelection() const = 0;
    virtual void setSelection(ValueRange times) = 0;
    virtual void clearSelection() = 0;
    virtual void selectAll() = 0;
    /** A press of the select and edit tools. Sets `gestures.areaSelecting` or `.dragging` to get the drag. */
    virtual void toolSelectAt(const MouseDrag&) = 0;

    // ---- The data and their changes. `retain` makes a call lock the track; pass false if it is locked.

    const WexaGuiInterface* getInterface() const { return table; }
    virtual void setTrack(void* newTrack, const WexaGuiInterface*, bool retain);
    /** The base brings the domain and the bounds up to date as far as the change needs it, and refreshes. */
    virtual void handleTrackChange(TrackChange, bool retain);
    virtual void dataChanged(TrackChange change, FrameRange) { handleTrackChange(change, true); }
    virtual bool isEmpty() const { return getNumElements(data) == 0; }
    TrackSlot getTrackIndex() const { return table->getTrackIndex(data); }
    double getRingTimeOffset(WexaData of) const { return table->getRingTimeOffset(of); }
    virtual void setColumnIndex(int) {}
    virtual int getColumnIndex() const { return 0; }
    virtual int getColumnIndexByName(const String&) const { return -1; }

    // ---- What kind of view this is

    virtual bool isSampled() const { return false; }
    virtual bool selectsTimes() const { return false; } // a stretch of time, which holds frames or not
    virtual bool isTable() const { return false; }
    virtual bool isMultiColumn() const { return false; }
    virtual bool showsAllBuffers() const { return false; }
    virtual bool showsDomainGrid() const { return true; }
    virtual bool hasTimeDomain() const { return true; }
    virtual bool coversWholeArea() const { return false; }
    virtual bool hasValueBounds() const { return true; }
    virtual bool usesColumnBounds() const { return false; }
    virtual bool supportsColourMode() const { return false; }
    virtual bool hasColourMap() const { return false; }
    virtual bool hasParameterColumns() const { return false; }

    // ---- Painting. The hooks are listed in the order in which they are called.

    void paint(Graphics&) override;
    void resized() override;
    /** Marks the picture of the data, the value ruler, or neither as stale. A new size, domain or bounds need no mark. */
    void markStale(Stale);
    /** `markStale`, and has the container painted again. */
    void refresh(Stale);
    /** Renders the picture of the data now, unless the data are busy. */
    void renderImage();
    /**
        The picture of the value ruler, rendered if it is stale. An open inner editor shows its scale there.
    */
    juce::Image getRangeRulerImage();

    /** Whether the view draws grids and texts: of superposed views only the foremost does. */
    bool drawsDecorations() const;

    // Into the cached picture:
    virtual void drawTrackContents(Graphics&); // background, each shown buffer's track, name
    virtual void drawBackground(Graphics&);    // fill and domain grid
    // Over it, at every paint:
    virtual void drawSelection(Graphics&) {}
    /**
        Draws a drag preview or a read-out, in the base the pointer's position. After false, the lasso is
        drawn.
    */
    virtual bool drawGesture(Graphics&);
    // Into the value ruler:
    virtual void drawRangeRuler(Graphics&);
    // Into the container's layers, or by `paint` while the layers are switched off:
    virtual void drawHighlight(Graphics&) {}
    virtual void drawProgress(Graphics&);
    virtual void drawProgressRectangle(Graphics&) {}
    virtual void drawProgressBar(Graphics&);
    virtual void drawProgressForeground(Graphics&) {}
    virtual void drawNearestMarks(Graphics&, Pixel /*cursor*/, Colour) {}

    // ---- Coordinates. In the horizontal orientation x is the domain and y the values, else the other way.

    int getDrawingAreaWidth() const;
    int getDrawingAreaHeight() const;
    Axes getAxes() const;
    /** The scales of the shown domain and the bounds. They ignore overrides of toX, toY, fromX and fromY. */
    Plot getPlot() const;
    virtual double toX(double) const;
    virtual double toY(double) const;
    virtual double fromX(double) const;
    virtual double fromY(double) const;
    virtual double fromXInColumn(double x, ValueRange, ColumnBand) const;
    virtual double fromYInColumn(double y, ValueRange, ColumnBand) const;
    /** The same conversions, named by quantity. `pixel` is an x or a y, whichever the quantity runs along. */
    double pixelOfDomain(double position) const;
    double pixelOfValue(double value) const;
    /** The pixel of a value in the band of a column, if the view has columns. */
    virtual double pixelOfColumnValue(double value, int /*column*/) const { return pixelOfValue(value); }
    double domainAtPixel(double pixel) const;
    double valueAtPixel(double pixel) const;
    double domainAt(Pixel) const;
    double valueAt(Pixel) const;
    /** For frames at a steady rate: from frame numbers to pixels along the domain, and back. */
    Scale getFrameScale(WexaData of) const;
    int domainToPixel(double frame) const { return saturatedInt(getFrameScale(data).toPixel(frame) + 0.5); }
    /** The frame at a pixel, in sampled views. */
    virtual double getDomainResolution(double /*along*/) const { return -1; }

    // ---- The domain

    virtual void updateDomainFromData(bool retain);
    /** The part of the domain that the data cover: the inner editor's data, while one is open. */
    ValueRange getDataDomain() const { return innermost().domain.data; }
    virtual void setDomainScale(double);
    virtual void setDomainShift(double);
    /** Sets the shift so that the first frame lies at this time, unless a ring has dropped it already. */
    void setDomainOffset(double);
    double getDomainOffset() const { return domain.shift + table->getSampleTiming(data).offset; }
    /** The time at which the first frame is shown, at a steady rate. It grows as a ring drops old frames. */
    double getFrameOrigin(WexaData of) const;
    String getDomainAlign() const { return domain.align; }

    // ---- Value bounds. Their setters refresh nothing, and ignore ends that are not finite.

    using juce::Component::setBounds;
    virtual bool setBounds(ValueRange);
    ValueRange getValueBounds() const { return bounds.shown; }
    virtual void setBoundsMin(double);
    virtual void setBoundsMax(double);
    virtual bool setBoundsList(const std::vector<double>& pairs);
    virtual std::vector<double> getColumnBounds() const { return {}; }
    /** A lower and an upper end for each column, as on the screen; empty if all have the view's bounds. */
    virtual std::vector<double> getOwnColumnBounds() const { return {}; }
    /** Takes such pairs like those of a fit to the data: the view still answers its bounds as one pair. */
    virtual void setOwnColumnBounds(const std::vector<double>& /*pairs*/) {}
    virtual bool setAutoBounds(int mode);
    virtual bool setMainAutoBounds(int mode);
    int getAutoBounds() const { return bounds.autoBounds; }
    int getMainAutoBounds() const { return bounds.mainAutoBounds; }
    /** Fits the bounds to the data once, also while no automatic mode does. They count as set then. */
    virtual void updateBounds();
    /** Fits the bounds to the data after a change of the box. Bounds that nobody has set go on following the
        data. */
    void refitBounds();
    /** Whether views of this kind widen their bounds for new data, until somebody sets the bounds. */
    virtual bool makesRoomForData() const { return false; }
    /** Whether the bounds widen for new data now: nobody has set them, and no automatic mode is on. */
    bool boundsFollowData() const
    {
        return makesRoomForData() && bounds.areDefault && !bounds.areAutomatic();
    }
    /** In a view that widens its bounds for new data: fits them and has them follow the data again, as if
        nobody had set them. */
    void forgetBounds();
    virtual void updateBoundsFromData(bool retain) { updateBoundsFromDataWith(retain, bounds.autoMode()); }
    /** Mode 0 only stores the range of the data, and leaves the bounds as they are. */
    virtual void updateBoundsFromDataWith(bool retain, int mode);
    /** The range to fit when the view's own track is shown alone, or when the user asks for a fit. */
    virtual ValueRange getFullValueRange(WexaData of, int /*mode*/) { return getValueRange(of); }
    /** Moves both ends by x or y pixels. Columns with bounds of their own move them within their bands. */
    virtual void scrollBounds(int pixels);
    /** For columns with bounds of their own: moves lower ends by so many pixels, upper ends the other way. */
    virtual void zoomBounds(int /*pixels*/) {}
    /** Zooms to the values that an area covers. All columns are zoomed into the same part of their bands. */
    virtual void zoomBoundsTo(juce::Rectangle<int>);
    /** Widens the bounds until they hold those of another view of the same class. */
    virtual void joinBounds(const WexaEditor& other);

    // ---- Columns

    virtual ColumnBand getColumnBandAt(Pixel) const { return {}; }
    virtual ValueRange getColumnRangeAt(Pixel) const { return {0, 1}; }
    virtual void selectColumnAt(Pixel) {}
    virtual void setForemostColumn(int column) { style.foremostColumn = column; }
    virtual void setLayout(const String&);
    virtual String getLayoutName() const { return style.layoutName; }
    virtual void setVisibleIndices(bool /*all*/, const Indices&) {}
    virtual Indices getVisibleIndicesArray() const;
    virtual String getVisibleIndicesString() const;
    virtual bool setVisibleColumns(const StringArray&);
    virtual StringArray getVisibleColumnNames() const;

    // ---- Colours

    virtual bool setBackgroundColour(Colour);
    virtual bool setForegroundColour(Colour);
    virtual bool setSelectionColour(Colour);
    virtual bool setEnvelopeColour(Colour);
    virtual bool setStaveColour(Colour);
    bool setHighlightColour(Colour);
    void setProgressColour(Colour);
    void setInactiveColour(Colour);
    /** The colours that the user sees: the inner editor's, while one is open. */
    Colour getBackgroundColour() const;
    Colour getForegroundColour() const;
    virtual Colour getSelectionColour() const { return colours.selection.colour; }
    Colour getInactiveColour() const { return colours.inactive.colour; }
    /** For further colours of a view that follow these two. The common ones are up to date by then. */
    virtual void updateColoursFromBackground(Colour /*previous*/, Colour /*current*/) {}
    virtual void updateColoursFromForeground(Colour /*previous*/, Colour /*current*/) {}
    virtual void setBackgroundAlpha(float);
    virtual void setOpacity(float);
    virtual void setColourMode(const String&);
    virtual String getColourModeName() const { return colours.modeName; }
    virtual void setColourPattern(const std::vector<Colour>&, const StringArray& names);
    /** In the colour mode "foreshades", how opaque each column is, from 0 to 1. Without weights they fade evenly. */
    void setHighlight(const std::vector<double>& weights);
    virtual void setColourGradientColours(Colour start, Colour end);
    virtual void setColourGradient(const String& startName, const String& endName);
    StringArray getColourGradient() const { return colours.gradientNames; }
    virtual void setForegroundColourGradient(bool) {}
    virtual bool getForegroundColourGradient() const { return false; }
    virtual void setColourMap(const std::vector<double>& pairs);

    // ---- Shape and texts

    /** True if the mode changed. */
    virtual bool setDisplayMode(const String&);
    virtual String getDisplayModeName() const { return {}; }
    virtual bool setInterpolationMode(const String&) { return false; }
    virtual String getInterpolationModeName() const { return {}; }
    virtual void setThickness(int);
    virtual void setPointDiameter(double);
    void setShowPoints(bool);
    virtual void setInset(int);
    virtual void setShowMeans(bool);
    bool getShowMeans() const { return style.showMeans; }
    virtual void setShowName(bool);
    bool getShowName() const { return style.showName; }
    /** Writes the bounds at the ends of the value axis. */
    void setShowExtraInfo(bool on) { style.showExtraInfo = on; }
    /** Writes the start and the end of the shown domain. */
    void setShowValueAxis(bool on) { style.showValueAxis = on; }
    virtual void setShowColumnNames(bool on) { style.showColumnNames = on; }
    bool getShowColumnNames() const { return style.showColumnNames; }
    virtual void setFontSize(int);
    int getFontSize() const { return style.fontSize; }
    virtual void setFontStyle(int flags) { style.fontStyle = flags; }
    int getFontStyle() const { return style.fontStyle; }
    virtual void setFontName(const String& name) { style.fontName = name; }
    String getFontName() const { return style.fontName; }
    juce::Font getLabelFont() const;
    virtual void setInspectorVisible(bool on) { style.inspectorVisible = on; }
    virtual void setInspectorState(bool /*open*/, double /*share*/) {}

    // ---- The settings as a whole, and as a text of items like "thickness 3, fgcolor red"

    virtual void setDefaultAttributes();
    /**
        Items for the view's text that aren't at their defaults. Items that the base class writes are skipped.
    */
    virtual StringArray getOwnAttributes() const { return {}; }
    String getModifiedAttributesString() const;
    String getAllAttributesString() const;
    /** "interface" and the view's kind, the modified items, and the view's own. */
    String getInterfaceDescription() const;
    /** "interface" and the view's kind, and every common item, also those at their defaults. */
    String getFullInterfaceDescription() const;
    /** The description, with the bounds that are on the screen. Patches and tracks store this text. */
    String getSavedDescription() const;
    /** The items but the bounds that differ from an untouched view of this kind, which may be changed. */
    String getChosenAttributes(WexaEditor& untouched) const;
    void applyAttributeString(const String&);
    void applyAttribute(const String& item);
    /** Takes over all settings of a view of the same class. Classes with further settings override it. */
    virtual void copyLook(const WexaEditor& from);
    static String getAttributeValue(const String& text, const String& itemName);
    void setSnapConfig(const String&);
    String getSnapInterface() const { return placement.snapInterface; }

    // ---- Undo, for views that record their edits in a manager that code gives them. Others do nothing.

    virtual void undo() {}
    virtual void redo() {}
    virtual void setUndoTarget(juce::UndoManager*, bool /*owned*/) {}
    virtual juce::UndoManager* getUndoTarget() const { return nullptr; }

    // ---- The place among the views

    /** The index by which edits are reported: for an editor inside a view, that view's. */
    ViewIndex getViewIndex() const;
    virtual void setEditorName(const String&);
    virtual String getEditorName() const { return placement.editorName; }
    String getPlaceholderLabel() const { return placement.placeholderLabel; }
    virtual void setForemost(bool);
    /** Stores `placement.visible` and shows or removes the placeholder. */
    void setVisibleFlag(bool);
    void updatePlaceholder();
    bool setHideNotForemost(bool on) { return std::exchange(placement.hideNotForemost, on) != on; }
    bool getHideNotForemost() const { return placement.hideNotForemost; }
    void setDisplayOrder(int order) { placement.displayOrder = order; }
    int getDisplayOrder() const { return placement.displayOrder; }
    void setMixedLayout(const String&);
    String getMixedLayout() const { return placement.mixedLayout; }
    bool hasSuperposedLayout() const { return placement.mixedLayout == "superposed"; }
    bool isShownSuperposed() const;
    virtual void setLinkedTrackId(const String& id) { placement.linkedTrackId = id; }
    String getLinkedTrackId() const { return placement.linkedTrackId; }
    virtual void setLinkedTrackNumber(int number) { placement.linkedTrackNumber = number; }
    int getLinkedTrackNumber() const { return placement.linkedTrackNumber; }

    // ---- Buffers

    virtual bool setAllBuffersVisible(bool);
    virtual bool getAllBuffersVisible() const { return buffers.allBuffersVisible; }
    virtual void setVisibleBufferIndices(bool all, const Indices&);
    Indices getVisibleBufferIndices() const { return buffers.visibleIndices; }
    virtual void setInactiveBufferIndices(bool all, const Indices&);
    Indices getInactiveBufferIndices() const { return buffers.inactiveIndices; }
    void setReferenceBufferIndex(int);
    int getNumBuffers() const;
    bool isBufferVisible(WexaData) const;
    /** Whether the view's own track is among those that are drawn. */
    bool drawsOwnBuffer() const;
    /** A colour, faded as the track's buffer asks. */
    Colour getBufferColour(Colour, WexaData) const;

    struct ShownTrack
    {
        int buffer;
        WexaData data;
    };
    /** The view's own track, or those of the visible buffers. Valid while the data are locked, as in rendering. */
    std::vector<ShownTrack> getShownTracks(bool withInvisible = false) const;

    // ---- Editors inside this one

    /** Makes and deletes sub-editors until there is one for each buffer: never call it in a loop over them. */
    std::vector<WexaEditor*> getSubEditors();
    /** The sub-editors on the screen: only the foremost view in the layout "trackforbuffers" has any. */
    std::vector<WexaEditor*> getShownSubEditors() const;
    /** The buffer whose sub-editor on the screen holds a component, or is it; -1 if there is none. */
    int getBufferOfPane(const juce::Component&) const;
    /** Gives the shown sub-editors this view's look. Bounds that nobody has set are widened for the data of
        all sub-editors. */
    void passLookOn();
    /** For a sub-editor whose look the mouse or a key has changed: the view and its other ones follow. */
    void shareLook();
    WexaEditor* getOpenedEditor() const { return innerEditor.get(); }
    /** The view inside which this editor was opened, or null. */
    WexaEditor* getEditContext() const { return editContext; }
    /** Closes and deletes the opened editor and its bar. */
    virtual void finishEdit();
    /**
        Puts another editor in the place of the open one, under the same title bar and for the same column,
        and answers the old one. While none is open, it answers the editor itself.
    */
    std::unique_ptr<WexaEditor> setParentEditor(std::unique_ptr<WexaEditor>);
    virtual void scrollRowsForward() {}
    virtual void scrollRowsBackward() {}

    // ---- More of the selection

    /** How many lists the selection has. A table has two, of rows and of columns, and names each. */
    virtual int getSelectionFormat() const { return 1; }
    virtual Indices getSelectionDataAt(int /*list*/, String& /*dimension*/) const
    {
        return getSelectionData();
    }
    virtual Indices getSelectionDataFor(const String& /*dimension*/) const { return getSelectionData(); }
    /** The buffers of the selected elements. */
    virtual Indices getSelectionExtra() const { return {}; }
    virtual void setSelectedElements(const Indices&, bool asRanges, const String& dimension);
    virtual void deleteSelection() {}
    virtual void resetSelectionAnchor() {}
    /** Whether nothing is selected but a place for a paste, as after a click. */
    bool selectsPlace() const;
    /** Selects nothing but a place for a paste. */
    virtual void selectPlace(double time);
    /** Clears the selection, but keeps its start as the place for a paste. */
    void clearToPlace();
    /** Notes that the place for a paste was chosen in the shown track. */
    void notePlaceTrack() { gestures.placeTrack = table->identify(data); }
    bool isPlaceOfThisTrack() const { return gestures.placeTrack == table->identify(data); }
    /** Calls `select` for the patch. A drag that would then move other elements than before is ended. */
    void selectForPatch(const std::function<void()>& select);
    /** Keeps the same frames selected after the patch has put others in or taken some out. */
    void followSelection();
    /** To be called after an edit of the view's own that has moved frames: its selection has their new indices. */
    void followFromHere();
    /** The part of `followSelection` that finds the frames. A view that selects in several tracks follows each. */
    virtual void followSelectedFrames(FollowMoves);
    /** A selected span of time stays where it is. */
    virtual void selectMovedFrames(const Indices& frames) { setSelectedIndices(frames, false); }
    /** Called after a cut with the index of the element behind it. A view that marks the place of a cut by
        selecting this element does so here. */
    virtual void selectBehindCut(int /*index*/) {}
    /** Called when a cut or a paste has moved frames by so many ms. Views whose tracks hold further times in
        their columns move these along. */
    virtual void framesMoved(FrameRange, double /*ms*/) {}

    // ---- Edits that arrive as the messages "set", "add" and "delete"

    virtual void editElements(EditorAtoms) {}
    virtual void addElements(EditorAtoms) {}
    virtual void removeElements(EditorAtoms) {}

    // ---- What the tools call

    /** The container's current tool. Views that are tables answer null and take the mouse themselves. */
    EditorTool* getTool() const override;
    virtual bool toolHitTest(Pixel) { return false; }
    virtual void toolClickAt(Pixel, bool /*extend*/) {}
    virtual void toolDoubleClickAt(Pixel, bool /*command*/, bool /*shift*/) {}

    virtual bool isAreaSelecting() const { return gestures.areaSelecting; }
    virtual void setSelectionRectangle(const MouseDrag&) {}
    virtual void endAreaSelection()
    {
        gestures.areaSelecting = false;
        notePlaceTrack();
    }

    // A drag that shows a preview and edits at its end, and the same in continuous editing:
    virtual bool isDragging() const { return gestures.dragging; }
    virtual void dragSelectionTo(const MouseDrag&) {}
    virtual void endDragging() { gestures.dragging = false; }
    virtual void toolEditAt(const MouseDrag& drag) { toolSelectAt(drag); }
    virtual void toolDragAt(const MouseDrag& drag) { dragSelectionTo(drag); }
    virtual void toolDragEnd() { endDragging(); }

    virtual bool isDrawing() const { return gestures.drawing; }
    virtual void toolDrawAt(Pixel, bool /*extend*/) {}
    virtual void toolDrawTo(const MouseDrag&) {}
    virtual void endDrawing() { gestures.drawing = false; }

    virtual bool isRegionSelecting() const { return gestures.regionSelecting; }
    virtual void beginRegionSelection() { gestures.regionSelecting = true; }
    virtual void endRegionSelection() { gestures.regionSelecting = false; }

    // ---- What the user holds: elements that are dragged, a pencil, or an open cell

    struct Element
    {
        WexaData of;
        int index;
    };
    /** The elements whose indices an edit relies on. Of several, the last is enough: it moves with each. */
    virtual std::vector<Element> getHeldElements() const;
    /** Notes where the held elements are now. Called after every event, since the user's own edits may move
        them. */
    void gripHeldElements();
    /** Drops the edit if its elements have other indices by now: it would change their neighbours instead. */
    virtual void dropMovedEdit();
    /** Ends the edit without writing anything, and lets go of its elements. */
    virtual void dropEdit();

    virtual void beginLasso(Pixel);
    virtual void addLassoPoint(Pixel);
    virtual void endLasso(bool extend);
    virtual void selectInLasso(const juce::Path&, bool /*extend*/) {}

    /** True if the view has to be painted again. The base class keeps the position in `gestures.hover`. */
    virtual bool hoverAt(Pixel, bool active);
    virtual bool hasHoverItem() const { return gestures.hover.has_value(); }
    virtual void clearHover(Pixel) {}

    void beginZoomRectangle(Pixel press) { gestures.zoomRectangle.emplace(press, press); }
    void setZoomRectangle(const MouseDrag&);
    bool isZoomRectangleActive() const { return gestures.zoomRectangle.has_value(); }
    juce::Rectangle<int> getZoomRectangle() const;
    /** Zooms the bounds to the rectangle and drops it. A rectangle that was never dragged changes nothing. */
    void applyZoomRectangle();
    ValueRange getValuesOf(juce::Rectangle<int>) const;

    // ---- Highlight, progress and the marks near the cursor

    virtual void setHighlightedIndices(const Indices&, int /*buffer*/) {}
    virtual bool hasHighlight() const { return false; }
    String getIndexFormatName() const;
    virtual void setProgress(double share) { overlays.progress = share; }
    virtual bool isProgressActive() const { return overlays.progress >= 0 && overlays.progress <= 1; }
    virtual void setShowProgress(bool on) { overlays.showProgress = on; }
    virtual bool getShowProgress() const { return overlays.showProgress; }
    String getProgressModeName() const;
    virtual void setNearestMarkerIndices(const Indices&, int /*buffer*/) {}
    virtual void setNearestBufferIndices(const Indices&) {}
    virtual bool hasNearestMarks() const { return false; }

    // ---- Parameters: columns shown as colour, size and the like. Pass a column's index, or -1 and a name.

    virtual bool setParamColumns(const StringArray& names, const Indices& columnIndices);
    virtual bool setParamColumn(const String& param, int column, const String& columnName);
    virtual bool setParamDefault(const String& param, double value, const String& word);
    virtual bool setParamDataRange(int index, const String& param, ValueRange);
    virtual bool setParamDisplayRange(int index, const String& param, ValueRange);
    virtual bool setParamAutoDisplayRange(int index, const String& param, int mode);
    /** Goes back to the ranges of a new view. */
    virtual void forgetParamRanges();
    virtual StringArray getParamNames() const;
    virtual int getParamIndex(const String& /*param*/) const { return -1; }
    virtual Indices getParamColumnIndices() const;
    virtual StringArray getParamColumnNames() const;
    virtual String getParamColumnName(const String& /*param*/) const { return {}; }
    virtual std::optional<ValueRange> getParamDataRange(int index, const String& param) const;
    virtual std::optional<ValueRange> getParamDisplayRange(int index, const String& param) const;
    virtual bool isParamDataRangeSet(int index, const String& columnName, const String& param) const;
    virtual bool isParamDisplayRangeSet(int index, const String& columnName, const String& param) const;
    virtual bool isParamAutoDisplayRange(int index, const String& columnName, const String& param) const;
    virtual bool hasNoParamColumns() const;
    virtual int getNumParamDataRanges() const;
    virtual int getNumParamDisplayRanges() const;
    virtual int getNumParamAutoDisplayRanges() const;
    virtual String getParamColumnsString() const;
    virtual String getParamDataRangesString() const;
    virtual String getParamDisplayRangesString() const;
    virtual String getParamAutoDisplayRangesString() const;

    // ---- Splines: the values of the curve at evenly spaced times, over all of it or a part

    virtual std::vector<float> getSplineCurveRange(int /*count*/, bool /*withTimes*/) { return {}; }
    virtual std::vector<float> getSplineHandleRange(int /*count*/, bool /*withTimes*/, ValueRange)
    {
        return {};
    }

    // ---- Tables: headers, grid and bars

    virtual int getNumHeaderLines() const { return 1; }
    virtual void setHeaderVisible(int which) { tableStyle.headerVisible = which; }
    int getHeaderVisible() const { return tableStyle.headerVisible; }
    virtual void setHeaderFontStyle(int flags) { tableStyle.headerFontStyle = flags; }
    int getHeaderFontStyle() const { return tableStyle.headerFontStyle; }
    virtual void setHeaderFontName(const String& name) { tableStyle.headerFontName = name; }
    String getHeaderFontName() const { return tableStyle.headerFontName; }
    virtual void setHeaderBackgroundColour(Colour colour) { tableStyle.headerBackground = colour; }
    Colour getHeaderBackgroundColour() const { return tableStyle.headerBackground; }
    virtual void setHeaderForegroundColour(Colour colour) { tableStyle.headerForeground = colour; }
    Colour getHeaderForegroundColour() const { return tableStyle.headerForeground; }
    virtual void setHeaderBorderColour(Colour colour) { tableStyle.headerBorder = colour; }
    Colour getHeaderBorderColour() const { return tableStyle.headerBorder; }
    virtual void setHeaderGridColour(Colour colour) { tableStyle.grid = colour; }
    Colour getHeaderGridColour() const { return tableStyle.grid; }
    virtual void setGridVisible(bool on) { tableStyle.gridVisible = on; }
    bool getGridVisible() const { return tableStyle.gridVisible; }
    virtual void setScrollbarsVisible(bool on) { tableStyle.scrollbarsVisible = on; }
    bool getScrollbarsVisible() const { return tableStyle.scrollbarsVisible; }
    virtual void setToolbarVisible(int mode) { tableStyle.toolbarVisible = mode; }
    int getToolbarVisible() const { return tableStyle.toolbarVisible; }

    // ---- Tables: sizes of rows and columns

    virtual void setRowHeight(int) {}
    virtual int getRowHeight() const { return -1; }
    virtual void setColumnSize(int) {}
    virtual int getColumnSize() const { return -1; }
    virtual void setColumnSizes(const StringArray& /*names*/, const Indices& /*sizes*/) {}
    virtual Indices getColumnSizes() const { return {}; }
    virtual StringArray getColumnSizeNames() const { return {}; }
    virtual void resetColumnSizes() {}

    // ---- Tables: the columns of a summary

    virtual void setColumnOrder(const StringArray& names) { columns.order = names; }
    StringArray getColumnOrder() const { return columns.order; }
    virtual void setAdditionalSummaryColumns(const StringArray& names)
    {
        columns.additionalSummaryColumns = names;
    }
    StringArray getAdditionalSummaryColumns() const { return columns.additionalSummaryColumns; }
    virtual void setVisibleSummaryColumns(const StringArray& names) { columns.visibleNames = names; }
    StringArray getVisibleSummaryColumns() const { return columns.visibleNames; }
    virtual String getVisibleSummaryColumnsString() const { return columns.visibleNames.joinIntoString(" "); }

    // ---- State

    WexaData data;
    WexaContainer& container;
    WexaEditorListener& listener;

    EditorBounds bounds;
    EditorDomain domain;
    EditorColours colours;
    EditorStyle style;
    EditorPlacement placement;
    EditorBuffers buffers;
    EditorOverlays overlays;
    EditorColumns columns;
    EditorTableStyle tableStyle;
    EditorParamTexts paramTexts;
    EditorGestures gestures;

    juce::Array<WexaEditorBoundsListener*> boundsListeners;
    juce::Array<WexaEditorSelectionListener*> selectionListeners;
    juce::Array<WexaEditorInteractionListener*> interactionListeners;

    /** The editor that the user sees: the one that was opened last inside this view, or the view itself. */
    const WexaEditor& innermost() const { return innerEditor ? innerEditor->innermost() : *this; }
    WexaEditor& innermost() { return innerEditor ? innerEditor->innermost() : *this; }

protected:
    // ---- For views to build with. More is in drawing/ and editing/.

    template <typename Table>
    const Table& tableAs() const
    {
        return static_cast<const Table&>(*table);
    }

    /** Calls the same setter on the opened editor. */
    template <typename Setter, typename... Values>
    void forward(Setter setter, const Values&... values)
    {
        if (innerEditor) (innerEditor.get()->*setter)(values...);
    }

    /** Does the work of `followSelectedFrames` for a view that selects a stretch of samples. */
    void followStretch(RubberBand&);
    /** Called before the view shows another take: drops what the user has selected in the old one. */
    virtual void leaveSelection();

    /** Opens an editor inside this view, under a title bar. */
    void openInnerEditor(std::unique_ptr<WexaEditor>, std::unique_ptr<juce::Component> bar);
    void deriveColours();
    void notifyValueRangeListeners();
    void callSelectionListeners(const Indices&);

    void drawDomainGrid(Graphics&) const;
    void drawTexts(Graphics&) const;
    /** A band over the whole breadth, or a line where the range is a single place. */
    void drawSelectionBand(Graphics&, PixelRange along) const;
    /** A line of text in the top left corner; there is none in the vertical orientation. */
    void drawReadOut(Graphics&, const String&) const;

private:
    struct Pictures;

    bool colourChanged(bool (WexaEditor::*setter)(Colour), Colour);
    bool setAutoMode(int& stored, int mode);
    template <typename Setter, typename... Values>
    bool setParameter(Setter, const Values&...);
    bool showsSubEditors() const;
    void giveLookTo(WexaEditor& subEditor);
    void giveLookTo(const std::vector<WexaEditor*>& subEditors);
    void drawOverlays(Graphics&);
    void drawForemostFrame(Graphics&) const;
    void drawRegion(Graphics&) const;
    void drawEditorName(Graphics&) const;
    void drawBoundsLabels(Graphics&) const;
    void drawDomainLabels(Graphics&) const;
    void adoptInnerEditor();

    const WexaGuiInterface* table;
    std::unique_ptr<Pictures> pictures;
    std::unique_ptr<juce::Component> placeholder;
    std::unique_ptr<WexaEditor> innerEditor;
    std::unique_ptr<juce::Component> innerBar;
    std::vector<std::unique_ptr<WexaEditor>> subEditors;
    std::vector<std::unique_ptr<ElementGrip>> grips; // on the held elements
    std::unique_ptr<FrameFollower> follower;         // of the selected frames
    Indices selectedByPatch;                         // keeps its indices when frames get new times
    WexaEditor* editContext = nullptr;
    WexaEditor* subEditorOf = nullptr;
};
