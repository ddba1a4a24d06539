// The pixels view: a track as an image, with a row of cells for each frame and the first frame at the top.
//
// Unlike in other views, the domain is the index of a value in its frame, and the value axis counts frames. A
// press on a cell tells its value, and a drag changes it. There is no selection.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/views/image/cells.h"
#include "editors/views/image/imageEditor.h"

namespace {

/** How far one pixel of a drag changes a value. */
double getDragStep(ValueRange depth)
{
    const double span = depth.extent();
    return span < 10 ? 0.01 : span < 100 ? 0.1 : span < 1000 ? 1 : 10;
}

bool isHigh(double value, ValueRange depth)
{
    return value > depth.lower + depth.extent() / 2;
}

class PixelsEditor final : public ImageEditor
{
public:
    explicit PixelsEditor(const ViewBinding& binding) : ImageEditor(binding)
    {
        updateDomainFromData(true);
        updateBoundsFromDataWith(true, 1);
    }

    ~PixelsEditor() override
    {
        if (pressed) listener.editorCommand(EditorCommand::infiniteMouseDrag);
    }

    // The data

    int getNumElements(WexaData of) const override { return pixels().getNumFrames(of); }
    ValueRange getDomainRange(WexaData of) override { return {0, double(pixels().getNumValues(of))}; }
    ValueRange getValueRange(WexaData of) override { return {0, double(getNumElements(of))}; }
    bool getAllBuffersVisible() const override { return false; }
    bool hasTimeDomain() const override { return false; }

    void updateBoundsFromData(bool retain) override
    {
        ImageEditor::updateBoundsFromData(retain);
        if (bounds.areAutomatic()) updateDepth(autoRangeMode);
    }

    void updateBounds() override
    {
        ImageEditor::updateBounds();
        if (bounds.areAutomatic()) updateDepth(autoRangeMode);
    }

    // Settings

    void setDefaultAttributes() override
    {
        ImageEditor::setDefaultAttributes();
        setDepth(getUsualDepth());
        updateBoundsFromDataWith(true, 1);
    }

    void setColourMode(const String& name) override
    {
        ImageEditor::setColourMode(name);
        if (name == "binary" || name == "binary_colors") mode = Mode::binary;
        if (findColourMode(name) == ColourMode::rainbow) mode = Mode::rainbow;
        if (findColourMode(name) == ColourMode::foreground) mode = Mode::foreground;
    }

    String getColourModeName() const override
    {
        return mode == Mode::binary ? "binary" : mode == Mode::rainbow ? "rainbow" : "fgcolor";
    }

    // Coordinates: frames run against the usual direction of values.

    double toX(double quantity) const override
    {
        return ImageEditor::toX(isVertical() ? mirrored(quantity) : quantity);
    }
    double toY(double quantity) const override
    {
        return ImageEditor::toY(isVertical() ? quantity : mirrored(quantity));
    }
    double fromX(double x) const override
    {
        return isVertical() ? mirrored(ImageEditor::fromX(x)) : ImageEditor::fromX(x);
    }
    double fromY(double y) const override
    {
        return isVertical() ? ImageEditor::fromY(y) : mirrored(ImageEditor::fromY(y));
    }

    // Painting

    void drawBackground(Graphics&) override {}

    void drawInDisplayMode(Graphics& g, WexaData of) override
    {
        const FrameAccess frames(pixels(), of);
        if (frames.values) drawCells(g, frames);
        drawDomainGrid(g);
    }

    void drawRangeRuler(Graphics& g) override
    {
        const Axes ruler = getRulerAxes(*this);
        fillRuler(g, *this);
        g.setColour(colours.background.darker(0.2f));
        ruler.lineAcross(g, ruler.length - (ruler.vertical ? 2 : 1));
        g.setColour(colours.background.brighter(0.2f));
        if (ruler.vertical) ruler.lineAcross(g, ruler.length - 1);
    }

    bool drawGesture(Graphics& g) override
    {
        if (!pressed) return false;
        const PixelRange along{double(edgeOfIndex(pressed->index)), double(edgeOfIndex(pressed->index + 1))};
        const PixelRange across{double(edgeOfFrame(pressed->frame)), double(edgeOfFrame(pressed->frame + 1))};
        drawCross(g, along, across);
        drawValue(g, pixels().getValue(data, pressed->frame, pressed->index), along, across);
        return true;
    }

    // Tools

    void toolSelectAt(const MouseDrag& drag) override
    {
        const AxisPoint point = getAxes().fromXY(drag.press);
        const int index = saturatedInt(std::floor(domainAt(drag.press)));
        const int frame = saturatedInt(std::floor(getFrameAxis().toValue(point.across)));
        if (index < 0 || index >= pixels().getNumValues(data) || frame < 0 || frame >= getNumElements(data))
            return;
        if (!container.mayEdit(*this)) return; // the press may change the cell already

        pressed = {frame, index, 0};
        gestures.dragging = true;
        if (getDepth() && mode == Mode::binary) switchCell();
        listener.editorCommand(EditorCommand::unboundMouseDrag);
    }

    void dragSelectionTo(const MouseDrag& drag) override
    {
        if (!pressed) return;
        const std::optional<ValueRange> depth = getDepth();
        const double across = getAxes().distance(drag.distance).across;
        const double rise = std::exchange(pressed->dragged, across) - across;
        const double change = rise * getDragStep(depth.value_or(ValueRange())) * (drag.shift ? 10 : 1);
        if (change != 0)
            changeValue([&](double value) {
                return isDepthSet() ? between(depth->lower, depth->upper).clamp(value + change)
                                    : value + change;
            });
    }

    void endDragging() override
    {
        ImageEditor::endDragging();
        if (std::exchange(pressed, std::nullopt)) listener.editorCommand(EditorCommand::infiniteMouseDrag);
        refresh(Stale::nothing);
    }

    Indices getSelectionData() const override { return {}; }
    void setSelectedIndices(const Indices&, bool) override {}
    SelectionRecord getSelection() const override { return {}; }
    void setSelection(ValueRange) override {}
    void clearSelection() override {}
    void selectAll() override {}

private:
    enum class Mode
    {
        rainbow,
        foreground,
        binary
    };

    struct PressedCell
    {
        int frame, index;
        double dragged; // pixels across that have been applied
    };

    const WexaPixelsInterface& pixels() const { return tableAs<WexaPixelsInterface>(); }
    Scale getFrameAxis() const { return Scale::rising(bounds.shown, getAxes().wholeBreadth()); }

    int edgeOfIndex(int index) const { return saturatedInt(getPlot().domain.toPixel(index) + roundingError); }
    int edgeOfFrame(int frame) const
    {
        // Edges are rounded down in x and y, and x runs against `across`.
        const double across = getFrameAxis().toPixel(frame);
        return saturatedInt(isVertical() ? std::ceil(across - roundingError) : across + roundingError);
    }
    static constexpr double roundingError = 1e-9;

    std::optional<ValueRange> getUsualDepth() override { return std::nullopt; }

    void updateDepth(int rangeMode) override
    {
        const int kind = bounds.autoMode();
        for (const Statistic statistic : {wholeRange, robustRange, meanAndDeviation})
            if (kind > 0 && (kind == statistic || rangeMode == statistic))
                return setDepth(getStatistic(statistic));
        if (kind > 0) setDepth(std::nullopt);
    }

    /** Whether the user has set the depth, instead of it following the data. */
    bool isDepthSet() const { return hasColourMap() && getDepth() && !bounds.areAutomatic(); }
    ValueRange getDrawnDepth() { return getDepth() ? *getDepth() : getStatistic(wholeRange); }

    /** The two values of a binary image. Where all cells are equal, the other value is 0, or 1 for zeros. */
    ValueRange getBinaryEnds()
    {
        const ValueRange depth = getDrawnDepth();
        if (isDepthSet() || depth.extent() > 0) return depth;
        return depth.lower == 0 ? ValueRange{0, 1} : depth.joined({0, 0});
    }

    /** When the last cell is switched off, the data no longer tell what "on" is, so that is remembered. */
    void switchCell()
    {
        const ValueRange drawn = getBinaryEnds();
        if (!switchedEnds || isDepthSet() || getDrawnDepth().extent() > 0) switchedEnds = drawn;
        changeValue(
            [&](double value) { return isHigh(value, drawn) ? switchedEnds->lower : switchedEnds->upper; });
    }

    /** The rainbow goes round and round beyond the depth; the other modes stay at its ends. */
    auto makePalette()
    {
        constexpr double round = 1 / 0.78; // of the depth: all hues
        const ValueRange depth = mode == Mode::binary ? getBinaryEnds() : getDrawnDepth();
        const double period = oneIfZero(depth.extent()) * round;
        const ColourTable table(
            mode == Mode::rainbow ? ValueRange{0, 1} : depth, mode == Mode::binary ? 2 : colourSteps,
            [&](double share) {
                if (mode == Mode::binary) return share > 0 ? colours.foreground : colours.background;
                return mode == Mode::rainbow ? getRainbowColour(share * round, 0.9f)
                                             : getForegroundShade(share, colours.foreground.getFloatAlpha());
            });
        return [=, mode = mode](double value) {
            if (mode == Mode::binary)
                return table(isHigh(value, depth) ? depth.lower + oneIfZero(depth.extent()) : depth.lower);
            const double turns = (value - depth.lower) / period;
            return table(mode == Mode::rainbow ? turns - std::floor(turns) : value);
        };
    }

    void drawCells(Graphics& g, const FrameData& frames)
    {
        const Axes axes = getAxes();
        const CellsOfPixels indices =
            findCells(axes.length, {0, frames.stride()}, [this](int i) { return edgeOfIndex(i); });
        const CellsOfPixels rows =
            findCells(axes.breadth, frames.all(), [this](int i) { return edgeOfFrame(i); });
        const auto colourOf = makePalette();
        CellImage cells(axes);
        std::vector<juce::PixelARGB> line(rows.size(), juce::PixelARGB(0, 0, 0, 0));
        for (size_t along = 0; along < indices.size(); ++along) {
            if (indices[along] < 0) continue;
            if (along == 0 || indices[along] != indices[along - 1])
                for (size_t across = 0; across < rows.size(); ++across)
                    if (rows[across] >= 0)
                        line[across] = colourOf(frames.value(rows[across], indices[along]));
            cells.setLine(int(along), line);
        }
        cells.drawInto(g);
    }

    /** Marks the row and the column of a cell, but not the cell. */
    void drawCross(Graphics& g, PixelRange along, PixelRange across) const
    {
        const Axes axes = getAxes();
        const Colour colour =
            mode == Mode::rainbow
                ? juce::Colours::white
                : Colour::contrasting(colours.background, colours.foreground).contrasting(1);
        g.setColour(colour.withAlpha(axes.vertical ? 0.5f : 0.6f));
        axes.fill(g, along, {0, across.lower});
        axes.fill(g, along, {across.upper, double(axes.breadth)});
        axes.fill(g, {0, along.lower}, across);
        axes.fill(g, {along.upper, double(axes.length)}, across);
    }

    void drawValue(Graphics& g, double value, PixelRange along, PixelRange across)
    {
        const juce::Font font(12);
        String text = "...";
        for (const int decimals : {0, 1, 2})
            if (const String longer = valueLabel(value, decimals);
                font.getStringWidth(longer) <= along.extent())
                text = longer;
        g.setFont(font);
        g.setColour(Colour(makePalette()(value).getUnpremultiplied()).withAlpha(1.0f).contrasting(1));
        getAxes().text(g, text,
                       {along.lower + (along.extent() - font.getStringWidth(text)) / 2,
                        across.lower + (across.extent() + font.getAscent() - font.getDescent()) / 2});
    }

    template <typename Change>
    void changeValue(Change change)
    {
        const DataEdit edit(pixels(), data);
        pixels().setValue(data, pressed->frame, pressed->index,
                          change(pixels().getValue(data, pressed->frame, pressed->index)));
        refresh(Stale::data);
    }

    Mode mode = Mode::rainbow;
    std::optional<ValueRange> switchedEnds;
    std::optional<PressedCell> pressed;
};

}

std::unique_ptr<WexaEditor> createPixelsEditor(const ViewBinding& binding)
{
    return std::make_unique<PixelsEditor>(binding);
}
