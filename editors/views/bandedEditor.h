// Turns a view of one column into a view of several, each with its own band, colour and range of values.
//
// It answers all of the base's operations about columns and their bounds from a `ShownColumns`. The view that
// derives from it draws `bands.getBands(track)`. It measures the data with `fitColumn`, also for hidden columns, and
// says in `showFitted` which of them get the range that was found. Values become pixels in the foremost column's
// band, and pixels become values in the band in which they lie.
#pragma once

#include "editors/framework/columns/shownColumns.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/properties/accessors.h"
#include "editors/framework/properties/text.h"
#include "editors/widgets/innerBar.h"

template <typename Base>
class BandedEditor : public Base
{
public:
    using Pixel = WexaEditor::Pixel;
    using String = WexaEditor::String;

    BandedEditor(const ViewBinding& binding, std::function<int(WexaData)> countColumns)
        : Base(binding), bands(*this, std::move(countColumns))
    {}

    bool isMultiColumn() const override { return true; }
    bool supportsColourMode() const override { return true; }

    void setDefaultAttributes() override
    {
        Base::setDefaultAttributes();
        bands.superposed = false;
        bands.colourMode = ColourMode::foreground;
        setVisibleIndices(true, {});
        bands.followBounds();
    }

    juce::StringArray getOwnAttributes() const override
    {
        const EditorStyle& look = this->style;
        const std::pair<const char*, bool> items[] = {
            {"layout", bands.superposed},           {"opacity", this->colours.opacity != 0},
            {"foremost", look.foremostColumn != 0}, {"showcolnames", look.showColumnNames},
            {"visibleindices", !bands.showsAll()},
        };
        juce::StringArray modified;
        for (const auto& [name, isModified] : items)
            if (isModified) modified.add(attributeItem(*this, name));
        // The names come behind the indices, so they win when the text is read. Names that a text can't hold,
        // such as those with a comma, are left out.
        const Values& chosen = this->columns.chosen;
        const juce::String names = textOf(chosen);
        if (!chosen.empty() && !names.containsChar(',') && wordsOf(valuesOfText(names)) == wordsOf(chosen))
            modified.add("visiblecolumns " + names);
        modified.addArray(Base::getOwnAttributes());
        return modified;
    }

    void copyLook(const WexaEditor& from) override
    {
        Base::copyLook(from);
        bands.copy(static_cast<const BandedEditor&>(from).bands);
    }

    // Layout, colours and the choice of columns

    void setLayout(const String& name) override
    {
        if (name != "juxtaposed" && name != "superposed") return;
        Base::setLayout(name);
        bands.superposed = name == "superposed";
        this->markStale(Stale::dataAndRuler);
    }
    String getLayoutName() const override { return bands.superposed ? "superposed" : "juxtaposed"; }

    void setColourMode(const String& name) override
    {
        Base::setColourMode(name);
        bands.colourMode = findColourMode(name).value_or(bands.colourMode);
    }
    String getColourModeName() const override { return getName(bands.colourMode); }

    void setVisibleIndices(bool all, const Indices& indices) override
    {
        bands.choose(all, indices);
        this->columns.chosen.clear();
        this->columns.visibleIndices = all ? Indices() : getVisibleIndicesArray();
        this->markStale(Stale::dataAndRuler);
    }
    Indices getVisibleIndicesArray() const override { return bands.getShown(this->data); }
    bool setVisibleColumns(const juce::StringArray& names) override
    {
        this->columns.visibleNames = names;
        return !names.isEmpty();
    }

    void setForemostColumn(int column) override
    {
        if (column < 0 || column >= bands.getNumColumns() || column == this->style.foremostColumn) return;
        Base::setForemostColumn(column);
        this->refresh(Stale::dataAndRuler);
        this->shareLook();
    }
    void selectColumnAt(Pixel pixel) override { setForemostColumn(bands.getBandAt(pixel).column); }

    /** With command, a double click opens a column alone, in a view that covers this one. */
    void toolDoubleClickAt(Pixel pixel, bool command, bool shift) override
    {
        if (!command || bands.superposed) return Base::toolDoubleClickAt(pixel, command, shift);
        this->takeBackClick(pixel); // with command, a click draws
        if (auto editor = createColumnEditor(bands.getBandAt(pixel).column))
            this->openInnerEditor(std::move(editor), std::make_unique<EditorInnerBar>(*this));
    }

    void scrollRowsForward() override { openNeighbour(1); }
    void scrollRowsBackward() override { openNeighbour(-1); }

    /** Looks in the new track for the columns that were chosen by name. A column that is open alone stays
        open, or closes when the new track doesn't have it. */
    void setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain) override
    {
        Base::setTrack(newTrack, newTable, retain);
        if (const Values chosen = this->columns.chosen; !chosen.empty()) {
            bands.choose(true, {});
            accessors::setVisibleColumns(*this, chosen);
        }
        WexaEditor* alone = this->getOpenedEditor();
        if (!alone) return;
        const int named = this->getColumnIndexByName(openedName);
        const int column = named < 0 ? alone->getColumnIndex() : named;
        const InnerData inner = getColumnData(column);
        if (!inner.table || column >= bands.getNumColumns()) return this->finishEdit();
        if (column != alone->getColumnIndex()) showAlone(*alone, column);
        alone->setTrack(inner.data.track, inner.table, retain);
    }

    // Coordinates

    void setDomainShift(double shift) override
    {
        if (WexaEditor* alone = this->getOpenedEditor()) alone->setDomainShift(shift);
        Base::setDomainShift(shift);
    }

    ColumnBand getColumnBandAt(Pixel pixel) const override { return bands.getBandAt(pixel).pixels; }
    ValueRange getColumnRangeAt(Pixel pixel) const override { return bands.getBandAt(pixel).values; }
    double toX(double quantity) const override
    {
        return isVertical() ? pixelOfColumnValue(quantity, this->style.foremostColumn) : Base::toX(quantity);
    }
    double toY(double quantity) const override
    {
        return isVertical() ? Base::toY(quantity) : pixelOfColumnValue(quantity, this->style.foremostColumn);
    }
    double pixelOfColumnValue(double value, int column) const override
    {
        const Band band = bands.getBandOf(bands.getNeighbour(column, 0)); // for a hidden column, a shown one
        const auto pixel = this->getAxes().toXY({0, band.scale().toPixel(value)});
        return isVertical() ? pixel.x : pixel.y;
    }
    double fromX(double x) const override
    {
        const Band band = bands.getBandAt({saturatedInt(x), 0});
        return this->fromXInColumn(x, band.values, band.pixels);
    }
    double fromY(double y) const override
    {
        const Band band = bands.getBandAt({0, saturatedInt(y)});
        return this->fromYInColumn(y, band.values, band.pixels);
    }

    // Bounds

    using Base::setBounds;
    bool setBounds(ValueRange range) override
    {
        // The user's bounds come back when the automatic modes go off, but not over pairs that were given
        // later, by the user or by a saved look.
        const bool isRestored = switchingMode && bands.hasKeptValues();
        const bool changed = Base::setBounds(range);
        if (isRestored) return changed;
        return bands.followBounds() || changed;
    }
    void setBoundsMin(double lower) override
    {
        Base::setBoundsMin(lower);
        bands.followBounds();
    }
    void setBoundsMax(double upper) override
    {
        Base::setBoundsMax(upper);
        bands.followBounds();
    }
    bool setBoundsList(const std::vector<double>& pairs) override
    {
        bands.setUserValues(pairs);
        this->bounds.areDefault = false;
        if (!this->bounds.areAutomatic()) this->bounds.user = this->bounds.shown = bands.getSpan();
        passRangeOn();
        this->markStale(Stale::dataAndRuler);
        return true;
    }
    std::vector<double> getColumnBounds() const override { return bands.getPairs(); }
    std::vector<double> getOwnColumnBounds() const override
    {
        return usesColumnBounds() || bands.hasOwnValues() ? bands.getCurrentPairs() : std::vector<double>();
    }
    void setOwnColumnBounds(const std::vector<double>& pairs) override
    {
        bands.setFittedValues(pairs);
        passRangeOn();
        this->markStale(Stale::dataAndRuler);
    }
    bool usesColumnBounds() const override { return bands.hasUserValues() || this->bounds.areAutomatic(); }

    bool setAutoBounds(int mode) override
    {
        const juce::ScopedValueSetter switching(switchingMode, true);
        return Base::setAutoBounds(mode);
    }
    bool setMainAutoBounds(int mode) override
    {
        const juce::ScopedValueSetter switching(switchingMode, true);
        return Base::setMainAutoBounds(mode);
    }
    /** Each column keeps the range that it is fitted to. */
    void updateBounds() override
    {
        Base::updateBounds();
        if (!this->bounds.areAutomatic() && !this->isEmpty()) bands.setFittedValues(bands.getCurrentPairs());
        passRangeOn();
    }
    void updateBoundsFromDataWith(bool retain, int mode) override
    {
        changeRanges([&] {
            fitted = ColumnRanges(bands.getNumColumns());
            if (mode > 0) bands.dropFittedValues();
            bands.restoreValues();
            Base::updateBoundsFromDataWith(retain, mode);
            if (mode < 1) bands.restoreValues();
            showFitted(mode);
        });
        this->markStale(Stale::dataAndRuler);
    }
    void dataChanged(TrackChange change, FrameRange frames) override
    {
        changeRanges([&] { Base::dataChanged(change, frames); });
    }

    void scrollBounds(int pixels) override
    {
        const int downwards = isVertical() ? -pixels : pixels; // x grows with the values
        dragAcross(downwards, downwards);
    }
    void zoomBounds(int pixels) override
    {
        bands.zoomValues(isVertical() ? -pixels : pixels);
        takeDraggedValues();
    }
    void joinBounds(const WexaEditor& other) override
    {
        Base::joinBounds(other);
        bands.join(static_cast<const BandedEditor&>(other).bands);
    }
    void zoomBoundsTo(juce::Rectangle<int> area) override
    {
        const Axes axes = this->getAxes();
        const PixelRange band = bands.getBandAt(area.getCentre()).across;
        const PixelRange part =
            between(axes.fromXY(area.getTopLeft()).across, axes.fromXY(area.getBottomRight()).across);
        dragAcross(int(part.upper - band.upper), int(part.lower - band.lower));
    }

protected:
    /** What a view of this column alone would show. */
    virtual InnerData getColumnData(int column) const = 0;
    virtual std::string getColumnName(WexaData, int column) const = 0;
    /** Gives columns the ranges that were found for a mode of automatic bounds, which is 0 while there is none. */
    virtual void showFitted(int mode) = 0;

    void fitColumn(int column, ValueRange values)
    {
        fitted.set(column, fitted.isSet(column) ? fitted[column].joined(values) : values);
    }
    /** What the shown columns hold together; nothing if they have no values. */
    std::optional<ValueRange> getFittedRange() const
    {
        std::optional<ValueRange> all;
        for (const int column : bands.getShown(this->data))
            if (fitted.isSet(column)) all = fitted[column].joined(all.value_or(fitted[column]));
        return all;
    }
    /** Runs a change of the ranges. If it changes that of the column that is open alone, this gets it too. */
    template <typename Change>
    void changeRanges(Change change)
    {
        const auto getOpenedRange = [this] {
            const WexaEditor* alone = this->getOpenedEditor();
            return alone ? getShownRange(alone->getColumnIndex()) : ValueRange();
        };
        const ValueRange before = getOpenedRange();
        change();
        if (getOpenedRange() != before) passRangeOn();
    }

    ShownColumns bands;
    ColumnRanges fitted; // what was found in each column of all shown tracks

private:
    bool isVertical() const { return this->container.isVerticalOrientation(); }

    /** A view of one column, to be opened inside this one, in its look. Null if there can be none. */
    std::unique_ptr<WexaEditor> createColumnEditor(int column)
    {
        const InnerData inner = getColumnData(column);
        auto editor = inner.table ? this->container.createEditor(inner.data, inner.table) : nullptr;
        if (!editor) return editor;
        showAlone(*editor, column);
        editor->setDomainScale(this->domain.scale);
        editor->setDomainShift(this->domain.shift);
        editor->setBackgroundColour(this->colours.background.withAlpha(1.0f));
        editor->setForegroundColour(this->colours.foreground);
        if (!this->colours.selection.isAutomatic) editor->setSelectionColour(this->colours.selection.colour);
        if (!this->colours.envelope.isAutomatic) editor->setEnvelopeColour(this->colours.envelope.colour);
        editor->setThickness(this->style.thickness);
        editor->setPointDiameter(this->style.pointDiameter);
        editor->setShowMeans(this->style.showMeans);
        editor->setDisplayMode(this->getDisplayModeName());
        editor->style.showPoints = this->style.showPoints;
        return editor;
    }

    void showAlone(WexaEditor& editor, int column)
    {
        openedName = String::fromUTF8(getColumnName(this->data, column).c_str());
        editor.placement.editorName = editor.placement.placeholderLabel = getColumnData(column).name;
        editor.setColumnIndex(column);
        editor.setBounds(getShownRange(column));
    }

    /** The arrows in the bar go from the open column to the next one that is shown, and back. */
    void openNeighbour(int places)
    {
        WexaEditor* alone = this->getOpenedEditor();
        if (!alone) return;
        showAlone(*alone, bands.getNeighbour(alone->getColumnIndex(), places));
        this->refresh(Stale::dataAndRuler);
    }

    ValueRange getShownRange(int column) const { return bands.getBandOf(column).values; }

    /** A column that is open alone has the range that it has here. */
    void passRangeOn()
    {
        if (WexaEditor* alone = this->getOpenedEditor())
            alone->setBounds(getShownRange(alone->getColumnIndex()));
    }

    void dragAcross(int lowerPixels, int upperPixels)
    {
        bands.dragValues(lowerPixels, upperPixels);
        takeDraggedValues();
    }

    void takeDraggedValues()
    {
        if (!this->bounds.areAutomatic()) return keepDraggedValues();
        if (!bands.hasUserValues()) this->bounds.shown = bands.getValues(0);
        this->markStale(Stale::dataAndRuler);
    }

    /** What was dragged stays as if it had been set: one range for all columns, or else a pair for each. */
    void keepDraggedValues()
    {
        const std::vector<Band> all = bands.getBands(this->data);
        const auto isCommon = [&](const Band& band) { return band.values == all.front().values; };
        if (!bands.hasUserValues() && !all.empty() && std::ranges::all_of(all, isCommon))
            setBounds(all.front().values);
        else
            setBoundsList(bands.getCurrentPairs());
    }

    String openedName; // of the column that is open alone
    bool switchingMode = false;
};
