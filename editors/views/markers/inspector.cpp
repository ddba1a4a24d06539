// The table is an ordinary matrix view, without its toolbar and in grey.

#include "editors/views/markers/inspector.h"

#include "editors/framework/drawing/raisedBar.h"

namespace {

constexpr int toolbarHeight = 8;

}

MarkersInspector::MarkersInspector(WexaEditor& view, std::unique_ptr<WexaEditor> rows)
    : table(std::move(rows)), toolbar(view)
{
    table->setEditorName("inspector");
    table->setToolbarVisible(toolbarInvisible);
    table->setBackgroundAlpha(1);
    table->setBackgroundColour({240, 240, 240});
    table->setHeaderFontStyle(juce::Font::bold);
    table->setHeaderGridColour({228, 228, 228});
    addAndMakeVisible(*table);
    addAndMakeVisible(toolbar);
    view.addChildComponent(this);
}

void MarkersInspector::resized()
{
    juce::Rectangle<int> area = getLocalBounds();
    toolbar.setBounds(area.removeFromTop(toolbarHeight));
    table->setBounds(area);
}

void MarkersInspector::InspectorToolbar::paint(juce::Graphics& g)
{
    drawRaisedBar(g, getLocalBounds());
}

void MarkersInspector::InspectorToolbar::mouseDrag(const juce::MouseEvent& event)
{
    const int whole = view.getDrawingAreaHeight();
    const int top = getParentComponent()->getY() + event.y - dragStartY;
    view.setInspectorState(true, std::max(whole - top, toolbarHeight) / oneIfZero(whole));
}

void MarkersInspector::InspectorToolbar::mouseDoubleClick(const juce::MouseEvent&)
{
    view.setInspectorState(false, usualInspectorShare);
}
