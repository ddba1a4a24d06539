// The buffer chooser's other shape: the buffers as markers, one behind the other on a line of time, with a thin ruler.
//
// It is the smallest container that a view can live in: one markers view, one tool, and a domain of its own.
// Choosing a marker chooses its buffer, and the marker of the current buffer is the selected one.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/interfaces/listeners.h"
#include "editors/framework/tools/tool.h"
#include "editors/widgets/domainRuler.h"

class IndexChooserMarkersContainer : public juce::Component,
                                     private WexaContainer,
                                     private EditorToolListener,
                                     private ScrollZoomListener,
                                     private WexaEditorSelectionListener
{
public:
    IndexChooserMarkersContainer(WexaContainer& main, IndexChooserListener&);

    /** The area is in the parent's coordinates, the edge is named as for a horizontal container. */
    void place(juce::Rectangle<int> area, Edge);
    /** Call it when the buffers or their lengths have changed. */
    void updateBuffers() { stale = true; }
    /** Called before it is painted or gets an event. */
    void containerChanged();

private:
    void readBuffers();
    void show(ValueRange);

    /** The strip is no view of the box, and must not be reported as one. */
    ViewIndex getEditorIndex(const WexaEditor*) const override { return {}; }
    std::unique_ptr<WexaEditor> createEditor(WexaData, const WexaGuiInterface*) override { return nullptr; }
    void refreshEditors(ViewIndex, Stale) override;
    void repaintContainer() override { main.repaintContainer(); }
    void setDomain(ValueRange shown) override { show(shown); }
    void setDomainZoom(double) override;
    void refreshDomain(SeenDomain) override;
    EditorTool* getCurrentTool() const override { return tool.get(); }
    bool mayEdit(const WexaEditor& strip) const override { return main.mayEdit(strip); }

    ScrollZoomListener& getScrollZoom() override { return *this; }
    void setZoomDragState(bool zoomDragging, bool) override;
    void scrollDomainTo(double start) override { show({start, start + getDomainExtent()}); }
    void zoomDomainBy(int steps) override { zoomDomainAt(steps, 0); }
    void zoomDomainAt(int steps, int pixel) override;
    bool resetDomainZoom(bool) override;

    void selectedIndicesChanged(const std::vector<int>&) override;

    WexaContainer& main;
    IndexChooserListener& chooser;
    SharedViewSettings settings{.opacity = 1, .placeholders = false, .domainUnit = DomainUnit::seconds};
    DomainRulerSettings rulerSettings{.atTop = false};
    EditorDomainRuler ruler{*this, *this, rulerSettings};
    std::unique_ptr<EditorTool> tool = EditorTool::create(ToolKind::edit, *this, *this);
    std::unique_ptr<WexaEditor> view;
    juce::Rectangle<int> viewArea;
    bool stale = true;
    int numBuffers = 0;
    int currentBuffer = -1;
};
