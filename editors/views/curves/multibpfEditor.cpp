// The multi-curve view, "multibpf": every column of a time-tagged track as a curve, each in its band or all in one.
//
// The foremost column is the one that is edited. A double click with command opens a column alone, in a break-point
// view that covers this one.

#include "editors/framework/drawing/ticks.h"
#include "editors/framework/interfaces/statistics.h"
#include "editors/views/bandedEditor.h"
#include "editors/views/curves/breakPointEditor.h"

namespace {

class MultibpfEditor final : public BandedEditor<BreakPointEditor>
{
public:
    explicit MultibpfEditor(const ViewBinding& binding)
        : BandedEditor(binding,
                       [this](WexaData of) { return curves().getNumCurves(FrameAccess(curves(), of)); })
    {
        updateDomainFromData(true);
        updateBoundsFromDataWith(true, 1);
    }

    int getColumnIndexByName(const String& name) const override
    {
        return curves().getCurveIndex(data, name.toRawUTF8());
    }

    /** Ranges that follow the data begin anew with another buffer's track, unless both are shown. */
    void setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain) override
    {
        if (newTrack != data.track && !getAllBuffersVisible() && boundsFollowData()) fitted = ColumnRanges();
        BandedEditor::setTrack(newTrack, newTable, retain);
    }

    // Bounds. Fitted to the data, each column gets a range of its own, and the view's bounds span them all.
    //
    // Until somebody sets bounds, they follow the data, but ranges never shrink: a curve would jump under the hand
    // that drags it. An empty or level curve has no range yet: when the user begins to edit it, it gets the one in which
    // it is shown.

    ValueRange getValueRange(WexaData of) override
    {
        measure(of, {0, getNumElements(of)});
        return asBounds(getFittedRange().value_or(noValues));
    }

    /** Keeps the range of each column as if the user had set it, so that a query of the bounds names all of
        them. */
    void updateBounds() override
    {
        BandedEditor::updateBounds();
        if (!bounds.areAutomatic() && !isEmpty()) bands.setUserValues(bands.getCurrentPairs());
    }

    void handleTrackChange(TrackChange change, bool retain) override
    {
        const bool ofData = change != TrackChange::viewState && change != TrackChange::progress;
        BandedEditor::handleTrackChange(ofData && !bounds.areAutomatic() ? TrackChange::domainOnly : change,
                                        retain);
        const bool isMeasured = change == TrackChange::appended || change == TrackChange::domainOnly;
        if (ofData && !isMeasured) widenRanges({0, getNumElements(data)});
    }

    void dataChanged(TrackChange change, FrameRange frames) override
    {
        widenRanges(frames);
        BandedEditor::dataChanged(change, frames);
    }

    // Painting

    void drawInDisplayMode(Graphics& g, WexaData of) override
    {
        const FrameAccess frames(curves(), of);
        for (const Band& band : bands.getBands(of)) {
            const Graphics::ScopedSaveState saved(g);
            drawBand(g, of, curveIn(frames, band), band);
        }
    }

    void drawRangeRuler(Graphics& g) override
    {
        fillRuler(g, *this);
        if (bands.superposed) return drawRulerBand(g, bands.getBandOf(bands.getForemost()));
        for (const Band& band : bands.getBands(data)) drawRulerBand(g, band);
    }

    // Tools

    /** Of superposed curves, the one whose point was hit becomes the foremost, which is the one that a drag changes. */
    void toolSelectAt(const MouseDrag& drag) override
    {
        if (const auto hit =
                bands.superposed ? findHitAt(FrameAccess(curves(), data), drag.press) : std::nullopt)
            setForemostColumn(hit->column);
        BandedEditor::toolSelectAt(drag);
    }

    void toolDrawAt(Pixel pixel, bool extend) override
    {
        selectColumnAt(pixel);
        BandedEditor::toolDrawAt(pixel, extend);
    }

    void setSelectionRectangle(const MouseDrag& drag) override
    {
        BandedEditor::setSelectionRectangle(drag);
        if (timesAreFixed()) selectPointsInRange(false);
    }

private:
    const WexaMultibpfInterface& curves() const { return tableAs<WexaMultibpfInterface>(); }
    int getEditedCurve() const override { return bands.getForemost(); }
    bool messagesNameCurve() const override { return true; }

    Curve curveIn(const FrameData& frames, const Band& band) const
    {
        Plot plot = getPlot();
        plot.value = band.scale();
        return {frames, curves().getCurveElement(frames, band.column), plot, band.across};
    }

    Curve getCurve(const FrameData& frames, int column) const override
    {
        return curveIn(frames, bands.getBandOf(column));
    }

    void measure(WexaData of, FrameRange range)
    {
        const FrameAccess frames(curves(), of);
        for (int column = 0; column < fitted.count(); ++column) {
            const Curve curve{frames, curves().getCurveElement(frames, column), {}, {}};
            if (const ValueRange values = curve.valuesOf(range); values != noValues)
                fitColumn(column, values);
        }
    }

    void showFitted(int mode) override
    {
        if (boundsFollowData()) bounds.shown = bounds.data = asBounds(getFittedRange().value_or(noValues));
        for (int column = 0; column < fitted.count() && (mode > 0 || boundsFollowData()); ++column)
            bands.setValues(column, fitted.isSet(column) ? fitted[column] : ValueRange{0, 1});
    }

    /** Makes room for the values of frames that have changed. An empty track begins anew. */
    void widenRanges(FrameRange frames)
    {
        if (!boundsFollowData()) return;
        changeRanges([&] {
            if (isEmpty()) fitted = ColumnRanges();
            fitted.resize(bands.getNumColumns());
            measure(data, frames);
            showFitted(0);
        });
        markStale(Stale::ruler);
    }

    void beginHandEdit() override
    {
        if (!boundsFollowData()) return;
        fitted.resize(bands.getNumColumns());
        for (const Band& band : bands.getBands(data)) fitColumn(band.column, band.values);
    }

    struct Hit
    {
        int column, point;
    };

    /** Of several points that lie close by, one of the foremost curve. */
    std::optional<Hit> findHitAt(const FrameData& frames, Pixel pixel) const
    {
        std::vector<Band> candidates{bands.getBandAt(pixel)};
        if (bands.superposed) std::ranges::copy(bands.getBands(data), std::back_inserter(candidates));
        for (const Band& band : candidates)
            if (const auto hits = findPointsAt(curveIn(frames, band), shape, pixel))
                return Hit{band.column, hits->lower};
        return std::nullopt;
    }

    std::optional<int> findPointAt(const FrameData& frames, Pixel pixel) const override
    {
        const auto hit = findHitAt(frames, pixel);
        return hit ? std::optional(hit->point) : std::nullopt;
    }

    /** Along the domain the arrows go from point to point, across it from column to column. */
    void navigate(Pixel arrow, bool extend) override
    {
        const AxisPoint way = getAxes().distance(arrow);
        if (way.along != 0)
            selectNeighbour(int(way.along), extend);
        else
            setForemostColumn(bands.getNeighbour(bands.getForemost(), int(way.across)));
    }

    InnerData getColumnData(int column) const override { return curves().getCurveInterface(data, column); }
    std::string getColumnName(WexaData of, int column) const override
    {
        return curves().getCurveName(of, column);
    }

    CurveLook getColumnLook(WexaData of, int column) const
    {
        CurveLook look = getLook();
        look.banded = true;
        look.glows = column == bands.getForemost() && !container.isVerticalOrientation();
        look.line = bands.getColour(of, column).withMultipliedAlpha(shape == CurveShape::envelope ? 0.8f : 1);
        look.fill = getBufferColour(bands.getFaded(colours.envelope.colour, column), of);
        return look;
    }

    void drawBand(Graphics& g, WexaData of, const Curve& curve, const Band& band) const
    {
        const Axes& axes = curve.plot.axes;
        const bool isLine = shape == CurveShape::lines || shape == CurveShape::envelope;
        if (isLine && !g.reduceClipRegion(axes.rectangle(axes.wholeLength(), band.across).toNearestInt()))
            return;
        const Colour ground = bands.drawStripe(g, band);
        const double zero = std::round(curve.zero());
        g.setColour(faintContrast(ground));
        axes.lineAlong(g, shape == CurveShape::envelope ? zero : band.across.clamp(zero));

        drawCurve(g, curve, getColumnLook(of, band.column), getSelectionIn(of));
        if (!style.showColumnNames) return;
        const Colour colour = bands.getColour(of, band.column);
        g.setColour(isLine ? colour : Colour::contrasting(colour, ground));
        bands.drawName(g, band, String::fromUTF8(getColumnName(of, band.column).c_str()));
    }

    /** The points of all curves move in time, those of the foremost also in value. */
    void drawDragPreview(Graphics& g, const FrameData& frames) const override
    {
        const Axes axes = getAxes();
        for (const Band& band : bands.getBands(data)) {
            const Graphics::ScopedSaveState saved(g);
            if (!g.reduceClipRegion(axes.rectangle(axes.wholeLength(), band.across).toNearestInt())) continue;
            drawDraggedPoints(g, curveIn(frames, band), getColumnLook(data, band.column), selection,
                              {dragOffset.along, band.column == bands.getForemost() ? dragOffset.across : 0});
        }
    }

    void drawRulerBand(Graphics& g, const Band& band) const
    {
        const Axes ruler = getRulerAxes(*this);
        const auto [top, bottom] = band.across;
        if (!bands.superposed && band.position % 2 == 1) {
            g.setColour(bands.getStripeColour());
            ruler.fill(g, ruler.wholeLength(), band.across);
        }

        g.setColour(colours.background.darker(0.2f));
        ruler.lineAcross(g, ruler.length - 1, band.across);
        g.setColour(colours.background.brighter(0.4f));
        ruler.lineAlong(g, bottom - 0.5);
        g.setColour(colours.background.darker(0.4f));
        ruler.lineAlong(g, bottom + 0.5);

        const juce::Font font = bands.getFont(band.across.extent() / 2);
        const auto end = [&](double value, double baseline, double tick) {
            const String text =
                fittingLabel(value, 3, computeStepSize(band.values.extent()), font, ruler.length);
            ruler.text(g, text, {std::max(0.0, ruler.length - font.getStringWidth(text) - 4.0), baseline});
            ruler.lineAlong(g, tick, {getRulerTickStart(ruler), double(ruler.length)});
        };
        g.setFont(font);
        g.setColour(colours.foreground);
        end(band.values.lower, bottom - 2, bottom - 0.5);
        end(band.values.upper, top + font.getHeight(), top + 0.5);
    }
};

}

std::unique_ptr<WexaEditor> createMultibpfEditor(const ViewBinding& binding)
{
    return std::make_unique<MultibpfEditor>(binding);
}
