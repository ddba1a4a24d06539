// The markers view in the buffer chooser's strip, where each marker is a buffer.
//
// A press selects exactly one marker, and a drag shows where it would land. Nothing is drawn with the pencil,
// and there are no ranges and no read-outs.

#include "editors/framework/editing/keys.h"
#include "editors/views/markers/markersEditor.h"
#include "editors/widgets/widget.h"

namespace {

class IndexChooserMarkersEditor : public MarkersEditor
{
public:
    using MarkersEditor::MarkersEditor;

    /** The times of the strip are those of no track. */
    SelectionRecord getSelection() const override { return {}; }

    void toolDrawAt(Pixel, bool) override {}

    void toolSelectAt(const MouseDrag& mouse) override
    {
        if (const std::optional<int> buffer = getMarkerAt(mouse.press)) pressMarker(*buffer, false);
    }

    /** After a click on a buffer, keys come here. Delete needs the modifiers that show the cross on a tab, so
        that no buffer is deleted by mistake. The clipboard keys are left to the view that shows the
        selection. */
    bool keyPressed(const juce::KeyPress& key) override
    {
        const bool isForStrip = isDeleteKey(key) ? revealsDeleteCross(key.getModifiers())
                                                 : !key.getModifiers().isCommandDown() || getArrow(key);
        return isForStrip && MarkersEditor::keyPressed(key);
    }

private:
    void updateSelectionRange() override {}
    /** A buffer may be dragged in front of the first one. */
    double limitMove(double distance) const override { return distance; }
    void drawTimeReadOut(Graphics&, double) const override {}

    void drawMovePreview(Graphics& g) const override
    {
        if (drag.pending == 0 || selection.inOrder().size() != 1) return;
        const std::optional<Marker> dragged = getMarker(selection.inOrder().front());
        if (!dragged) return;
        const Plot plot = getPlot();
        const MarkerPixels at = MarkerPixels(*dragged, plot.domain).shifted(drag.pending);
        g.setColour(colours.foreground.withAlpha(0.3f));
        fillMarkerShape(g, plot.axes, MarkerShape::solid, at);
        drawDropMark(g, plot, std::trunc((at.time + at.end) / 2));
    }

    /** Draws a mark at the start of the buffer whose place the dragged buffer would take. */
    void drawDropMark(Graphics& g, const Plot& plot, double middle) const
    {
        constexpr double halfLength = 6;
        const int target = getMarkerAtPixel(middle).value_or(drag.pending < 0 ? 0 : getNumElements(data) - 1);
        const double along = plot.domain.toPixel(markers().getMarkerTime(data, target));
        for (const Colour colour : {colours.foreground.withAlpha(0.3f), Colour(200, 0, 0).withAlpha(0.2f)}) {
            g.setColour(colour);
            fillMarkerBand(g, plot.axes, MarkerShape::solid, {along - halfLength, along + halfLength});
        }
    }
};

}

std::unique_ptr<WexaEditor> createIndexChooserMarkersEditor(const ViewBinding& binding)
{
    return std::make_unique<IndexChooserMarkersEditor>(binding);
}
