// The bands and value ranges of the shown columns. The number of columns isn't stored: the track is asked
// whenever it is needed.

#include "editors/framework/columns/shownColumns.h"

#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/interfaces/container.h"

namespace {

// Place in the list, or -1 for a hidden column: in {1, 3, 4}, column 3 gives 1 and column 2 gives
// -1. Callers rely on the -1: `getNeighbour` clamps it to the first place, `getBandOf` passes it
// on.
int positionOf(const Indices& shown, int column)
{
    const auto found = std::ranges::find(shown, column);
    return found == shown.end() ? -1 : int(found - shown.begin());
}

}

void ShownColumns::choose(bool all, const Indices& columns)
{
    if (all) return chosen.reset();
    const Indices valid = validIndices(columns, getNumColumns());
    // If no listed column exists, the present selection is written down as a list. `showsAll` is
    // false from then on, even if all columns were shown, and columns that the track gains later
    // stay hidden.
    chosen = valid.empty() ? getShown(view.data) : valid;
}

Indices ShownColumns::getShown(WexaData track) const
{
    // Checked against each track anew, while `chosen` stays as it is. With {2, 3} chosen, a track
    // of three columns shows only column 2, and a track of two shows both of its own.
    const Indices valid = chosen ? validIndices(*chosen, countOf(track)) : Indices();
    return valid.empty() ? allIndices(countOf(track)) : valid;
}

int ShownColumns::getNeighbour(int column, int places) const
{
    const Indices shown = getShown(view.data);
    // Without this, the upper limit of the clamp below would be -1, less than the lower one.
    if (shown.empty()) return 0;
    return shown[size_t(std::clamp(positionOf(shown, column) + places, 0, int(shown.size()) - 1))];
}

int ShownColumns::getForemost() const
{
    const int column = view.style.foremostColumn;
    return showsAll() && column < getNumColumns() ? column : getNeighbour(column, 0);
}

Band ShownColumns::makeBand(int column, int position, int numShown) const
{
    const Axes axes = view.getAxes();
    const ColumnBand pixels = ColumnBands{axes, numShown, superposed}.band(position);
    ValueRange values = getValues(column);
    // `Scale` counts an extent of 0 as 1, so 5 to 5 is drawn as 5 to 6. Only this copy is widened,
    // not the stored range.
    if (values.extent() == 0) values.upper += 1; // as it is drawn
    return {column, position, pixels, acrossOf(axes, pixels), values};
}

std::vector<Band> ShownColumns::getBands(WexaData track) const
{
    const Indices shown = getShown(track);
    std::vector<Band> bands;
    for (const int column : shown) bands.push_back(makeBand(column, int(bands.size()), int(shown.size())));
    return bands;
}

Band ShownColumns::getBandOf(int column) const
{
    const Indices shown = getShown(view.data);
    return makeBand(column, positionOf(shown, column), int(shown.size()));
}

Band ShownColumns::getBandAt(juce::Point<int> pixel) const
{
    const Indices shown = getShown(view.data);
    if (superposed || shown.empty()) return getBandOf(getForemost());
    const int position = ColumnBands{view.getAxes(), int(shown.size())}.positionAt(pixel);
    return makeBand(shown[size_t(position)], position, int(shown.size()));
}

void ShownColumns::setValues(int column, ValueRange values)
{
    // The track may have changed its number of columns, and `followBounds` leaves no ranges at
    // all, so the size is set before each entry. A range whose extent isn't finite is ignored, and
    // the column keeps what it had.
    ranges.resize(getNumColumns());
    if (isFiniteValue(values.extent())) ranges.set(column, values);
}

void ShownColumns::setUserValues(const std::vector<double>& pairs)
{
    userRanges = rangesOf(pairs);
    // Fitted pairs would win in `restoreValues`, so they go first. Under automatic bounds the
    // user's pairs are only stored, and the ranges in use stay.
    dropFittedValues();
    if (!view.bounds.areAutomatic()) restoreValues();
}

void ShownColumns::setFittedValues(const std::vector<double>& pairs)
{
    fittedRanges = rangesOf(pairs);
    if (!view.bounds.areAutomatic()) restoreValues();
}

ColumnRanges ShownColumns::rangesOf(const std::vector<double>& pairs) const
{
    ColumnRanges all(getNumColumns());
    // An odd number at the end is dropped: {0, 1, 5} sets only the first column, to 0 to 1. With
    // fewer than two numbers every column gets the view's present bounds.
    if (pairs.size() >= 2)
        all.setPairs({pairs.begin(), pairs.end() - std::ptrdiff_t(pairs.size() % 2)});
    else
        all.setAll(view.bounds.shown);
    return all;
}

std::vector<double> ShownColumns::getPairs() const
{
    return hasUserValues() && !view.bounds.areAutomatic() ? userRanges.getPairs() : getCurrentPairs();
}

std::vector<double> ShownColumns::getCurrentPairs() const
{
    ColumnRanges all(getNumColumns());
    for (int column = 0; column < all.count(); ++column) all.set(column, getValues(column));
    return all.getPairs();
}

ValueRange ShownColumns::getSpan() const
{
    ValueRange all = getValues(0);
    for (int column = 1; column < getNumColumns(); ++column) all = all.joined(getValues(column));
    return all;
}

bool ShownColumns::hasOwnValues() const
{
    // Compares values, so a column whose own range equals the view's bounds doesn't count.
    return std::ranges::any_of(allIndices(getNumColumns()),
                               [&](int column) { return getValues(column) != view.bounds.shown; });
}

bool ShownColumns::followBounds()
{
    dropFittedValues();
    userRanges = ColumnRanges();
    if (view.bounds.areAutomatic() && !view.container.getAlignViewBounds()) return false;
    // `userRanges` has just been emptied, so this clears the ranges in use, and the answer comes
    // from the old ones. The early return above keeps them, though the user's and fitted pairs are
    // gone by then.
    return std::exchange(ranges, userRanges).hasAny();
}

void ShownColumns::join(const ShownColumns& other)
{
    for (int column = 0; column < getNumColumns(); ++column)
        setValues(column, getValues(column).joined(other.getValues(column)));
}

void ShownColumns::copy(const ShownColumns& other)
{
    // The number of columns may differ here, which `getShown` allows for. `lastZoom` isn't taken
    // over: `zoomValues` starts afresh when the pairs differ from those it left.
    chosen = other.chosen;
    ranges = other.ranges;
    userRanges = other.userRanges;
    fittedRanges = other.fittedRanges;
    superposed = other.superposed;
    colourMode = other.colourMode;
}

void ShownColumns::dragValues(int lowerPixels, int upperPixels)
{
    dragValuesFrom(getCurrentPairs(), lowerPixels, upperPixels);
}

void ShownColumns::zoomValues(int pixels)
{
    // If the pairs aren't those the last step left, something else has changed them, and a new
    // zoom begins. Otherwise the pixels add up and are applied to `from`. In a band of 100 pixels,
    // 0 to 10 becomes -1 to 11 after 10 pixels, and exactly 0 to 10 again after -10. Working from
    // the latest range instead would end at 0.2 to 9.8.
    if (getCurrentPairs() != lastZoom.to) lastZoom = {0, getCurrentPairs(), {}};
    lastZoom.pixels += pixels;
    dragValuesFrom(lastZoom.from, lastZoom.pixels, -lastZoom.pixels);
    // Read back rather than computed, since a column may have refused its new range.
    lastZoom.to = getCurrentPairs();
}

void ShownColumns::dragValuesFrom(const std::vector<double>& pairs, int lowerPixels, int upperPixels)
{
    // The breadth of one band serves for all columns, hidden ones included.
    const double breadth = oneIfZero(getBandOf(0).across.extent());
    for (size_t column = 0; 2 * column < pairs.size(); ++column) {
        const ValueRange values{pairs[2 * column], pairs[2 * column + 1]};
        // An extent of 0 counts as 1, so that a flat range can be widened too: 5 to 5 over 100
        // pixels moves by 0.01 per pixel.
        const double perPixel = oneIfZero(values.extent()) / breadth;
        const ValueRange moved{values.lower - lowerPixels * perPixel, values.upper - upperPixels * perPixel};
        // A drag that would make the range empty or turn it round leaves this column alone, while
        // the others still move.
        if (moved.extent() > 0) setValues(int(column), moved);
    }
}

juce::Colour ShownColumns::getFaded(juce::Colour colour, int column) const
{
    // A greater `opacity` makes the other columns fainter: 0.25 leaves them three quarters of
    // their alpha.
    return column == getForemost() ? colour : colour.withMultipliedAlpha(1 - view.colours.opacity);
}

juce::Colour ShownColumns::getColour(WexaData track, int column) const
{
    // Shades are given out in order: in waveforms to the channels that are shown, in curves also to hidden columns.
    const bool isCounted = colourMode == ColourMode::foreshades && view.isSampled();
    const int place = isCounted ? positionOf(getShown(track), column) : column;
    // The range covers all columns of the track, even where `place` counts only the shown ones: of
    // four columns with {2, 3} shown, these get places 0 and 1 out of 4.
    const auto share = float(shareOf(place, {0, double(countOf(track))}));
    return view.getBufferColour(getFaded(getColumnColour(view, colourMode, column, share), column), track);
}

juce::Colour ShownColumns::drawStripe(juce::Graphics& g, const Band& band) const
{
    if (superposed || band.position % 2 == 0) return view.colours.background;
    const Axes axes = view.getAxes();
    // This colour stays set in `g`, so set another before `drawName`, which draws in the current
    // one.
    g.setColour(getStripeColour());
    g.drawRect(axes.rectangle(axes.wholeLength(), band.across));
    return getStripeColour();
}

juce::Font ShownColumns::getFont(double mostPixels) const
{
    juce::Font font = getValueFont();
    if (view.style.fontName != EditorStyle().fontName) font.setTypefaceName(view.style.fontName);
    if (view.style.fontStyle != EditorStyle().fontStyle) font.setStyleFlags(view.style.fontStyle);
    // Whole pixels only, from 1 up to the height of the value font: 9.7 gives 9, and 0.4 gives 1.
    return font.withHeight(std::clamp(float(std::trunc(mostPixels)), 1.0f, font.getHeight()));
}

void ShownColumns::drawName(juce::Graphics& g, const Band& band, const juce::String& name) const
{
    if (superposed) return;
    const juce::Font font = getFont(band.across.extent());
    g.setFont(font);
    // The baseline is raised by the descent so that letters such as "g" stay inside the band: with
    // its lower edge at 100 and a descent of 3.2, it lies at 96.
    view.getAxes().text(g, name, {2, band.across.upper - std::ceil(font.getDescent())});
}
