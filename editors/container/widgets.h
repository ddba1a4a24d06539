// The widgets around the views of a container: rulers, scroll bar, toolbar, and the buffer chooser with its panels.
//
// They aren't told of changes. Before the container is painted or gets an event, each looks at what it shows and
// renders itself anew only if that differs, so any number of changes in between costs one look.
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
    /** Buffers have come, gone, moved or been renamed, or they are another container's. */
    void updateBufferChooser();
    /** The data of some buffer have changed. */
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
    int panelBuffer = -1; // the one that was current when the panel last heard
    IndexChooser bufferChooser;
    std::unique_ptr<IndexChooserMarkersContainer> markers; // made when the chooser first has that shape
};
