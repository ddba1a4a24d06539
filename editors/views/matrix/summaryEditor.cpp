// The summary view: one track slot as a table with a row for each buffer, and a thumbnail of that buffer.
//
// Its columns go by name: those of its table, and additional ones that are entries of the tracks' info lists. A
// *data column* is the number of a name among all these; what is shown is a choice of them in an order of its own.

#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/properties/accessors.h"
#include "editors/views/matrix/matrixEditor.h"

namespace {

// Turns places on screen into data columns and lets MatrixEditor do the rest. The setters change
// the lists of names, chooseColumns makes the shown columns from them, and its layOut measures the
// grid. Reading, writing and drawing then look up the shown column by its place.
class SummaryEditor final : public MatrixEditor
{
public:
    explicit SummaryEditor(const ViewBinding& binding) : MatrixEditor(binding)
    {
        // Both lists have to be filled before chooseColumns picks from them. In this body the
        // virtual calls of layOut reach this class, which they can't while the base is being
        // constructed.
        columns.order = columns.visibleNames = getAllNames();
        chooseColumns();
    }

    int getNumHeaderLines() const override { return 0; }
    // This is the stored setting, so it is 0 while the rows follow the font.
    int getRowHeight() const override { return rowSize; }

    void copyLook(const WexaEditor& from) override
    {
        const auto& other = static_cast<const SummaryEditor&>(from);
        // The widths go first, because the layOut in MatrixEditor::copyLook already asks
        // getColumnWidth for them.
        sizeNames = other.sizeNames;
        sizes = other.sizes;
        MatrixEditor::copyLook(from);
        // Until now the shown columns were still those from before the copy.
        chooseColumns();
    }

    // Columns

    void setColumnOrder(const StringArray& names) override
    {
        if (names == StringArray("default")) columns.order = getAllNames();
        // The named columns move to the front and the others keep their order behind them: with a,
        // b, c, d, the names "d b" give d, b, a, c. Unknown names move nothing.
        for (int place = 0; place < names.size(); ++place)
            if (const int found = columns.order.indexOf(listedName(names[place])); found >= 0)
                columns.order.move(found, place);
        chooseColumns();
    }

    void setVisibleSummaryColumns(const StringArray& names) override
    {
        const bool all = names == StringArray("default") || names == StringArray("all");
        // The names replace the old choice. Their order here doesn't matter, since chooseColumns
        // goes by columns.order.
        columns.visibleNames.clear();
        for (const String& name : all ? getAllNames() : names)
            if (getSummaryColumnIndex(name) >= 0)
                columns.visibleNames.addIfNotAlreadyThere(listedName(name));
            else
                listener.postWarning("visiblesummarycolumns : column name " + name + " does not exist");
        // Back to the left, as the columns that were scrolled to may be gone. It comes before
        // chooseColumns, whose layOut reads the bar.
        horizontalBar.setCurrentRangeStart(0);
        chooseColumns();
    }

    void setAdditionalSummaryColumns(const StringArray& names) override
    {
        // The exchange empties the list at once, so an old name that is given again counts as new
        // in the loop below.
        for (const String& name : std::exchange(columns.additionalSummaryColumns, {})) {
            columns.visibleNames.removeString(name);
            columns.order.removeString(name);
        }
        // A name that is a column already is skipped, which also drops a second mention of a new
        // one. New columns go to the end and are visible straight away.
        for (const String& name : names)
            if (getSummaryColumnIndex(name) < 0)
                for (StringArray* list :
                     {&columns.additionalSummaryColumns, &columns.visibleNames, &columns.order})
                    list->add(name);
        horizontalBar.setCurrentRangeStart(0);
        chooseColumns();
    }

    String getVisibleSummaryColumnsString() const override
    {
        // Comparing sizes is enough as long as visibleNames holds no column twice; listedName and
        // addIfNotAlreadyThere see to that.
        return columns.visibleNames.size() == countColumns() ? "all"
                                                             : columns.visibleNames.joinIntoString(" ");
    }

    int getSummaryColumnIndex(const String& name) const
    {
        // Additional columns are numbered after the fixed ones: with 10 fixed columns, the second
        // additional one is 10 + 1 = 11. Callers take a negative result for an unknown name.
        const int additional = columns.additionalSummaryColumns.indexOf(name);
        return additional >= 0 ? countFixedColumns() + additional
                               : cells().getColumnIndex(data, name.toRawUTF8());
    }

    void setColumnSizes(const StringArray& names, const Indices& widths) override
    {
        // An empty list forgets the widths; otherwise columns that aren't named keep theirs.
        if (names.isEmpty()) sizeNames.clear();
        for (int i = 0; i < names.size(); ++i) {
            const String name = listedName(names[i]);
            sizeNames.addIfNotAlreadyThere(name);
            // A name without a width of its own counts as 0, and so gets leastSize.
            sizes[name] = std::max(size_t(i) < widths.size() ? widths[size_t(i)] : 0, leastSize);
        }
        layOut();
    }

    StringArray getColumnSizeNames() const override { return sizeNames; }

    Indices getColumnSizes() const override
    {
        Indices widths;
        for (const String& name : sizeNames) widths.push_back(sizes.at(name));
        return widths;
    }

    // Thumbnails and progress

    void drawTrackContents(Graphics& g) override
    {
        // Done before the cells are drawn, since drawCell asks the container for the thumbnails,
        // and left out when none are in sight.
        if (findShownSnap() >= 0) container.prepareSecondaryContainer();
        MatrixEditor::drawTrackContents(g);
    }

    bool getShowProgress() const override { return overlays.showProgress; }

    /** Thumbnails show the progress of all tracks. Only the rows in sight count, since no other is drawn. */
    bool isProgressActive() const override
    {
        const FrameRange rows = grid.visibleRows();
        // The slots of a buffer are tried from 0 until one has no track; a single track with its
        // progress in range settles the answer.
        for (int buffer = rows.first; buffer < rows.end(); ++buffer)
            for (TrackSlot slot{0}; cells().getTrackAt(data, slot, buffer); ++slot.value)
                if (ValueRange{0, 1}.contains(cells().getProgress(data, slot, buffer))) return true;
        return false;
    }

    void drawProgress(Graphics& g) override
    {
        const int column = findShownSnap();
        if (column < 0) return;
        const DataRead read(cells(), data);
        // This is drawn apart from the cells, so it has to enter the display by itself and restore
        // the state afterwards.
        const Graphics::ScopedSaveState saved(g);
        const FrameRange rows = grid.visibleRows();
        container.prepareSecondaryContainer();
        enterDisplay(g, grid.body());
        for (int buffer = rows.first; buffer < rows.end(); ++buffer)
            drawThumbnail(g, {buffer, column}, &WexaContainer::renderSecondaryProgress);
    }

private:
    // A name with the number it had when chooseColumns ran. After any change to the names or their
    // order the list has to be made again. The readers unpack it by position, so the order of the
    // two members matters.
    struct ShownColumn
    {
        String name;
        int dataColumn;
    };

    int countFixedColumns() const { return cells().getNumColumns(data); }
    // Counts hidden columns as well. So hiding one neither widens the automatic columns nor makes
    // measureColumns drop the dragged widths.
    int countColumns() const override
    {
        return countFixedColumns() + columns.additionalSummaryColumns.size();
    }
    int countShownColumns() const override { return int(shown.size()); }
    int getLeastAutomaticHeight() const override { return 30; }
    // There is no range check: the place has to be below countShownColumns.
    const ShownColumn& columnOf(int column) const { return shown[size_t(column)]; }
    bool isAdditional(int column) const { return columnOf(column).dataColumn >= countFixedColumns(); }

    StringArray getAllNames() const
    {
        StringArray names;
        // The base's label is called by its full name, because the override here expects a place
        // among the shown columns, and in the constructor there are none yet.
        for (int column = 0; column < countFixedColumns(); ++column)
            names.add(MatrixEditor::getColumnLabel(column));
        names.addArray(columns.additionalSummaryColumns);
        return names;
    }

    /** "maxsize" and "maxduration" are one column; the lists know it by one of the two. */
    String listedName(const String& name) const
    {
        // Names are compared by their data column, so two names for one column meet. A name that
        // matches nothing listed comes back as it was.
        const int dataColumn = getSummaryColumnIndex(name);
        for (const String& listed : columns.order)
            if (getSummaryColumnIndex(listed) == dataColumn) return listed;
        return name;
    }

    // The order comes from one list and the choice from the other. With a, b, c in order and b
    // hidden, place 1 on screen is c, data column 2.
    void chooseColumns()
    {
        shown.clear();
        for (const String& name : columns.order)
            if (columns.visibleNames.contains(name)) shown.push_back({name, getSummaryColumnIndex(name)});
        layOut();
    }

    /** The column of thumbnails if it is in sight, or -1. */
    int findShownSnap() const
    {
        const FrameRange inSight = grid.visibleColumns();
        for (int column = inSight.first; column < inSight.end(); ++column)
            if (columnOf(column).name == "snap") return column;
        return -1;
    }

    String getColumnLabel(int column) const override
    {
        return isAdditional(column) ? columnOf(column).name
                                    : MatrixEditor::getColumnLabel(columnOf(column).dataColumn);
    }

    int getColumnWidth(int column) const override
    {
        const auto& [name, dataColumn] = columnOf(column);
        // A width given by name wins even over a fixed size for the columns. Otherwise the base is
        // asked by data column, so a dragged width follows its column when the order changes.
        return sizeNames.contains(name) ? sizes.at(name) : MatrixEditor::getColumnWidth(dataColumn);
    }

    void setColumnWidth(int column, std::optional<int> width) override
    {
        MatrixEditor::setColumnWidth(columnOf(column).dataColumn, width);
    }

    // Cells

    bool isColumnEditable(int column) const override
    {
        // These three are refused by name; other columns, additional ones included, can be edited.
        const String& name = columnOf(column).name;
        return name != "snap" && name != "filename" && name != "filepath";
    }

    Cell readCell(CellIndex cell) const override
    {
        const auto& [name, dataColumn] = columnOf(cell.column);
        // An additional column has no place in the table, so its value is looked up by name among
        // the info of the row. writeCell makes the same split.
        return isAdditional(cell.column) ? cells().getCellInfo(data, cell.row, name.toRawUTF8())
                                         : MatrixEditor::readCell({cell.row, dataColumn});
    }

    void writeCell(CellIndex cell, const Cell& content) override
    {
        const auto& [name, dataColumn] = columnOf(cell.column);
        if (isAdditional(cell.column))
            cells().setCellInfo(data, cell.row, name.toRawUTF8(), content);
        else
            MatrixEditor::writeCell({cell.row, dataColumn}, content);
    }

    void reportColumnSelection(const String& what) override
    {
        MatrixEditor::reportColumnSelection(what.isEmpty() ? "buffers" : what);
    }

    void scrolled() override
    {
        MatrixEditor::scrolled();
        // Progress is drawn over the thumbnails in a pass of its own, so it has to be asked for
        // again once they have moved.
        listener.editorCommand(EditorCommand::refreshProgress);
    }

    // Buffers that are inactive are dimmed; those that the views don't show are struck through as well.

    bool isHidden(int buffer) const
    {
        const Indices& visible = buffers.visibleIndices;
        // An empty list of visible buffers hides nothing.
        return !accessors::showsEveryBuffer(*this) && !visible.empty() &&
               std::ranges::count(visible, buffer) == 0;
    }

    bool isInactive(int buffer) const
    {
        // A hidden buffer counts as inactive too, so one that is struck through is also dimmed.
        return isHidden(buffer) || std::ranges::count(buffers.inactiveIndices, buffer) > 0;
    }
    Colour getInactiveBackground() const { return colours.background.brighter(1.5f); }
    Colour getInactiveText() const { return colours.foreground.withAlpha(0.2f); }

    // The picture and its progress differ only in the method passed here, so both get the same
    // size and colours and cover each other exactly.
    void drawThumbnail(Graphics& g, CellIndex cell,
                       juce::Image (WexaContainer::*render)(int, const ThumbnailLook&))
    {
        const juce::Rectangle<int> area = grid.area(cell).reduced(1);
        const bool dimmed = isInactive(cell.row);
        const ThumbnailLook look{std::min(area.getWidth(), mostThumbnailPixels), area.getHeight(),
                                 dimmed ? getInactiveBackground() : colours.background,
                                 dimmed ? getInactiveText().withAlpha(0.1f) : Colour()};
        // Images are drawn with the opacity of the current colour, and a dimmed text colour would
        // make the thumbnail fade.
        g.setOpacity(1);
        g.drawImage((container.*render)(cell.row, look), area.toFloat());
    }

    void drawCell(Graphics& g, CellIndex cell, const Cell& content) override
    {
        const juce::Rectangle<int> area = grid.area(cell);
        // The command type marks the cell that holds the thumbnail.
        if (content.type == CellType::command) {
            drawThumbnail(g, cell, &WexaContainer::renderSecondaryImage);
        } else if (content.type != CellType::description && isInactive(cell.row)) {
            // Covers the grid lines under the cell. Description cells are left out, as drawCells
            // has already given them their grey.
            g.setColour(getInactiveBackground());
            g.fillRect(area);
            g.setColour(getInactiveText());
        }
        drawCellText(g, cell, content);
        g.setColour(getInactiveText());
        // A line one pixel high through the middle of the cell, drawn after the text so that it
        // strikes it through.
        if (isHidden(cell.row)) g.fillRect(area.withTop(area.getCentreY()).withHeight(1));
    }

    void drawRowNumber(Graphics& g, int row) override
    {
        // Set before the base draws the number, which uses the current colour; the line below uses
        // it too.
        if (isInactive(row)) g.setColour(getInactiveText());
        MatrixEditor::drawRowNumber(g, row);
        // A header 30 wide has margins of 10, which leaves a line of 10 in the middle.
        const int margin = grid.left / 3;
        if (isHidden(row))
            g.fillRect(margin, grid.rowY(row + 1) - grid.rowHeight / 2 + 1, grid.left - 2 * margin, 1);
    }

    static constexpr int mostThumbnailPixels = 2048; // a wider column gets a stretched picture

    std::vector<ShownColumn> shown;
    StringArray sizeNames; // of the columns that were given a width, in that order
    // Holds a width for each name in sizeNames, which the calls of at() rely on. Widths of names
    // that were cleared may remain, but aren't looked up.
    std::map<String, int> sizes;
};

}

// The class is local to this file, so other code gets the view from here and knows it as a
// WexaEditor.
std::unique_ptr<WexaEditor> createSummaryEditor(const ViewBinding& binding)
{
    return std::make_unique<SummaryEditor>(binding);
}
