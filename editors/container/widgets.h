// The widgets around the views of a container: rulers, scroll bar, toolbar, and the buffer chooser with its panels.
//
// They aren't told of changes. Before the container is painted or gets an event, each widget compares what it
// shows with what it should show, and renders itself anew only if the two differ. So any number of changes in
// between costs one comparison.
#pragma once

#include "editors/container/frame.h"
#include "editors/widgets/domainRuler.h"
#include "editors/widgets/domainScrollbar.h"
#include "editors/widgets/indexChooser.h"
#include "editors/widgets/rangeRuler.h"
#include "editors/widgets/toolbar.h"

class EditorContainer;
class IndexChooserMarkersContainer;

class Widgets : private RangeRulerOwner, private ToolbarOwner
{
public:
    explicit Widgets(EditorContainer&);
    ~Widgets() override;

    void setBufferChooserListener(IndexChooserListener*);
    /** Makes a buffer the current one, like a click in the buffer chooser. */
    void chooseBuffer(int buffer) const;
    /** Call it when buffers have come, gone, moved or been renamed, or when another container is shown. */
    void updateBufferChooser();
    /** Call it when the data of any buffer have changed. */
    void bufferChanged();
    void setBufferSummaryVisible(bool on) { panels.setOn(BufferPanel::summary, on); }
    void setBufferInfoVisible(bool on) { panels.setOn(BufferPanel::info, on); }
    WexaEditor* getShownPanel() const { return panels.getShownPanel(); }
    /** Shifts the toolbar's buttons along it, in pixels. */
    void setToolbarTransposition(int pixels) { toolbar.setTransposition(pixels); }

    bool isToolbarCollapsed() const { return toolbar.isCollapsed(); }
    void place(const Frame&);
    void followContainer();

private:
    void placeBufferChooser(const Frame&);
    void panelChanged();

    std::vector<WexaEditor*> getViewsWithRulers() const override;
    void makeEditorForemost(ViewIndex) override;
    void fitBoundsToData(ViewIndex) override;
    void shareBoundsOf(ViewIndex) override;
    int getToolNumber() const override;
    void chooseTool(int number) override;
    WexaEditor* getActiveEditor() const override;
    void toolbarDepthChanged() override;

    EditorContainer& container;
    IndexChooserListener* chooserListener = nullptr;
    EditorRangeRuler rangeRuler;
    EditorDomainRuler domainRuler;
    EditorDomainScrollbar domainScrollbar;
    EditorToolbar toolbar;
    BufferPanels panels;
    bool panelStale = false;
    int panelBuffer = -1; // the current buffer when the panel was last updated
    IndexChooser bufferChooser;
    std::unique_ptr<IndexChooserMarkersContainer> markers; // made when the chooser first has that shape
};
