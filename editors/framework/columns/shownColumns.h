// The columns of a view that shows several: which of them are shown, where each lies and which values it
// spans.
//
// Juxtaposed, each shown column has a band of its own, the first at the top or on the right. Superposed, all
// lie in one. A column has the view's bounds unless it was given a range of its own, so a track may change
// its number of columns at any time. Views get this, and the operations around it, from `BandedEditor`.
#pragma once

#include "editors/framework/drawing/colours.h"
#include "editors/framework/drawing/columns.h"
#include "editors/framework/editor/editor.h"

struct Band
{
    int column;
    int position; // among the shown columns
    ColumnBand pixels;
    PixelRange across; // the same pixels
    ValueRange values;

    Scale scale() const { return Scale::falling(values, across); }
};

class ShownColumns
{
public:
    /** The function tells how many columns a track has. */
    ShownColumns(const WexaEditor& owner, std::function<int(WexaData)> count)
        : view(owner), countOf(std::move(count))
    {}

    int getNumColumns() const { return countOf(view.data); }

    // Which are shown

    /** Takes the columns that exist, each once. If there are none in the list, the shown columns stay. */
    void choose(bool all, const Indices&);
    bool showsAll() const { return !chosen; }
    /** The shown columns of a track. If it has none of the chosen columns, all are shown. */
    Indices getShown(WexaData) const;
    /** The shown column so many places behind this one, but no further than the first or the last. */
    int getNeighbour(int column, int places) const;

    /** The column that is edited. While the foremost one is hidden, the first shown one stands in for it. */
    int getForemost() const;

    // Where they lie

    std::vector<Band> getBands(WexaData) const;
    /** A column that isn't shown lies before the first, outside the view. */
    Band getBandOf(int column) const;
    /** The nearest band; when superposed, that of the foremost column. */
    Band getBandAt(juce::Point<int>) const;

    // Which values they span

    ValueRange getValues(int column) const
    {
        return ranges.isSet(column) ? ranges[column] : view.bounds.shown;
    }
    void setValues(int column, ValueRange);
    /** Pairs of ends for the columns from the first on. They are kept as the user's until `followBounds`. */
    void setUserValues(const std::vector<double>& pairs);
    bool hasUserValues() const { return userRanges.count() > 0 && fittedRanges.count() == 0; }
    /** Whether there are pairs at all, from the user or from a fit. */
    bool hasKeptValues() const { return userRanges.count() > 0 || fittedRanges.count() > 0; }
    /** Pairs that hold in place of the user's until the bounds are set or fitted again. */
    void setFittedValues(const std::vector<double>& pairs);
    void dropFittedValues() { fittedRanges = ColumnRanges(); }
    /** The user's pairs unless automatic bounds overrule them, else what each column spans. */
    std::vector<double> getPairs() const;
    /** What each column spans. */
    std::vector<double> getCurrentPairs() const;
    /** What all columns span together. */
    ValueRange getSpan() const;
    /** Whether a column spans other values than the view's bounds. */
    bool hasOwnValues() const;
    /** Drops what was set for single columns, except by the user or a fit. */
    void restoreValues() { ranges = fittedRanges.count() > 0 ? fittedRanges : userRanges; }
    /**
        Drops the user's pairs too, so that columns have the view's bounds. Automatic ranges stay, unless
        bounds are aligned. True if a range was dropped.
    */
    bool followBounds();
    /** Widens the range of each column until it holds that of another view. */
    void join(const ShownColumns&);
    /** Moves the lower and the upper end of every column by so many pixels towards lower values. */
    void dragValues(int lowerPixels, int upperPixels);
    /**
        Widens every column by so many pixels at both ends. The steps of a drag add up by the scale that it
        began with, so that moving the pointer back restores the ranges.
    */
    void zoomValues(int pixels);

    // How they look

    /** Fades a colour unless it is for the foremost column. */
    juce::Colour getFaded(juce::Colour, int column) const;
    /** The column's colour, faded if it is not the foremost one, or if its track's buffer is faded. */
    juce::Colour getColour(WexaData, int column) const;
    juce::Colour getStripeColour() const { return faintContrast(view.colours.background, 0.1f); }
    /** Outlines every other band, and answers the colour that counts as the band's background. */
    juce::Colour drawStripe(juce::Graphics&, const Band&) const;
    /** Draws a name at the start of the band, in the current colour; nothing for superposed columns. */
    void drawName(juce::Graphics&, const Band&, const juce::String&) const;
    /** For names and rulers, no higher than so many pixels. */
    juce::Font getFont(double mostPixels) const;

    /** Takes over everything from another view. */
    void copy(const ShownColumns&);

    bool superposed = false;
    ColourMode colourMode = ColourMode::foreground;

private:
    struct Zoom
    {
        int pixels = 0;
        std::vector<double> from, to; // the pairs of the columns
    };

    void dragValuesFrom(const std::vector<double>& pairs, int lowerPixels, int upperPixels);
    ColumnRanges rangesOf(const std::vector<double>& pairs) const;
    Band makeBand(int column, int position, int numShown) const;

    const WexaEditor& view;
    const std::function<int(WexaData)> countOf;
    std::optional<Indices> chosen;
    ColumnRanges ranges, userRanges, fittedRanges;
    Zoom lastZoom;
};
