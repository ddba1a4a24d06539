// Between data and pixels, and the two ranges that a view takes from its data: the domain and the value bounds.

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/listeners.h"
#include "editors/framework/interfaces/statistics.h"

namespace {

/** The scale of the values in x or y pixels, not in `across`. */
Scale pixelScale(bool vertical, ValueRange values, ColumnBand band)
{
    const PixelRange pixels{double(band.start), double(band.start + band.size)};
    return vertical ? Scale::rising(values, pixels) : Scale::falling(values, pixels);
}

Scale valueScale(const WexaEditor& view)
{
    const Axes axes = view.getAxes();
    return pixelScale(axes.vertical, view.bounds.shown, {0, axes.breadth});
}

bool isFinite(ValueRange range)
{
    return std::isfinite(range.extent());
}

/** Ends that were given in any order, as they are shown. */
ValueRange shownAs(ValueRange ends)
{
    const ValueRange ordered = between(ends.lower, ends.upper);
    return {ordered.lower, ordered.extent() > 0 ? ordered.upper : ordered.lower + 1};
}

/** Sets one end of the bounds. It may pass the other one before that gets its own message, which must then find both
    ends as they were given. */
void setEnd(WexaEditor& view, double ValueRange::*end, double value)
{
    const ValueRange shown = view.bounds.shown, given = view.bounds.user.value_or(shown);
    ValueRange ends = shownAs(given) == shown ? given : shown;
    ends.*end = value;
    if (!isFinite(ends)) return;
    view.setBounds(shownAs(ends));
    view.bounds.user = ends;
}

std::optional<DataRead> readIf(bool retain, const WexaEditor& view)
{
    if (!retain) return std::nullopt;
    return std::optional<DataRead>(std::in_place, *view.getInterface(), view.data);
}

}

int WexaEditor::getDrawingAreaWidth() const
{
    return showsSubEditors() ? subEditors[0]->getWidth() : getWidth();
}

int WexaEditor::getDrawingAreaHeight() const
{
    return showsSubEditors() ? subEditors[0]->getHeight() : getHeight();
}

Axes WexaEditor::getAxes() const
{
    return Axes::of(container.isVerticalOrientation(), getDrawingAreaWidth(), getDrawingAreaHeight());
}

Plot WexaEditor::getPlot() const
{
    const Axes axes = getAxes();
    return {axes, Scale::rising(container.getDomain().shown, axes.wholeLength()),
            Scale::falling(bounds.shown, axes.wholeBreadth())};
}

double WexaEditor::toX(double quantity) const
{
    if (container.isVerticalOrientation()) return valueScale(*this).toPixel(quantity);
    return container.getDomainExtent() == 0 ? 0 : getPlot().domain.toPixel(quantity);
}

double WexaEditor::toY(double quantity) const
{
    return (container.isVerticalOrientation() ? getPlot().domain : valueScale(*this)).toPixel(quantity);
}

double WexaEditor::fromX(double x) const
{
    return (container.isVerticalOrientation() ? valueScale(*this) : getPlot().domain).toValue(x);
}

double WexaEditor::fromY(double y) const
{
    return (container.isVerticalOrientation() ? getPlot().domain : valueScale(*this)).toValue(y);
}

double WexaEditor::fromXInColumn(double x, ValueRange values, ColumnBand band) const
{
    return (container.isVerticalOrientation() ? pixelScale(true, values, band) : getPlot().domain).toValue(x);
}

double WexaEditor::fromYInColumn(double y, ValueRange values, ColumnBand band) const
{
    return (container.isVerticalOrientation() ? getPlot().domain : pixelScale(false, values, band))
        .toValue(y);
}

double WexaEditor::pixelOfDomain(double position) const
{
    return container.isVerticalOrientation() ? toY(position) : toX(position);
}

double WexaEditor::pixelOfValue(double value) const
{
    return container.isVerticalOrientation() ? toX(value) : toY(value);
}

double WexaEditor::domainAtPixel(double pixel) const
{
    return container.isVerticalOrientation() ? fromY(pixel) : fromX(pixel);
}

double WexaEditor::valueAtPixel(double pixel) const
{
    return container.isVerticalOrientation() ? fromX(pixel) : fromY(pixel);
}

double WexaEditor::domainAt(Pixel pixel) const
{
    return domainAtPixel(container.isVerticalOrientation() ? pixel.y : pixel.x);
}

double WexaEditor::valueAt(Pixel pixel) const
{
    return valueAtPixel(container.isVerticalOrientation() ? pixel.x : pixel.y);
}

double WexaEditor::getFrameOrigin(WexaData of) const
{
    const double movedOn = table->isTimeTagged(of) ? 0 : getRingTimeOffset(of);
    return domain.shift + table->getSampleTiming(of).offset + movedOn;
}

Scale WexaEditor::getFrameScale(WexaData of) const
{
    const Scale times = getPlot().domain;
    return {0, times.toPixel(getFrameOrigin(of)), table->getSampleTiming(of).period * times.pixelsPerUnit};
}

void WexaEditor::updateDomainFromData(bool retain)
{
    const auto read = readIf(retain, *this);
    // The buffers may be others by now, and the layout so new that none has its editor yet.
    const bool isStacked = container.isTrackForBuffersLayout() && placement.isForemost;
    const auto editors = isStacked ? getSubEditors() : std::vector<WexaEditor*>();
    if (!editors.empty()) {
        domain.data = {};
        for (WexaEditor* editor : editors) {
            editor->updateDomainFromData(false);
            domain.data = domain.data.joined(editor->domain.data);
        }
    } else if (getAllBuffersVisible()) {
        ValueRange all = noValues;
        for (const ShownTrack& shown : getShownTracks())
            if (getNumElements(shown.data) > 0) all = all.joined(getDomainRange(shown.data));
        domain.data = all == noValues ? ValueRange{0, 1} : all;
    } else {
        domain.data = data.track ? getDomainRange(data) : ValueRange{};
    }
}

void WexaEditor::setDomainScale(double scale)
{
    if (std::isfinite(scale)) domain.scale = scale;
}

void WexaEditor::setDomainShift(double shift)
{
    if (std::isfinite(shift)) domain.shift = shift;
}

void WexaEditor::setDomainOffset(double offset)
{
    setDomainShift(offset - table->getSampleTiming(data).offset);
}

bool WexaEditor::setBounds(ValueRange range)
{
    if (!isFinite(range)) return false;
    forward(static_cast<bool (WexaEditor::*)(ValueRange)>(&WexaEditor::setBounds), range);
    bounds.user = range;
    bounds.areDefault = false;
    return std::exchange(bounds.shown, range) != range;
}

void WexaEditor::setBoundsMin(double lower)
{
    setEnd(*this, &ValueRange::lower, lower);
}

void WexaEditor::setBoundsMax(double upper)
{
    setEnd(*this, &ValueRange::upper, upper);
}

bool WexaEditor::setBoundsList(const std::vector<double>& pairs)
{
    if (pairs.size() < 2 || !isFinite({pairs[0], pairs[1]})) return false;
    return setBounds(between(pairs[0], pairs[0] == pairs[1] ? pairs[0] + 1 : pairs[1]));
}

bool WexaEditor::setAutoBounds(int mode)
{
    return setAutoMode(bounds.autoBounds, mode);
}

bool WexaEditor::setMainAutoBounds(int mode)
{
    return setAutoMode(bounds.mainAutoBounds, mode);
}

bool WexaEditor::setAutoMode(int& stored, int mode)
{
    if (std::exchange(stored, mode) == mode) return false;
    updateBoundsFromData(true);
    if (!bounds.areAutomatic() && bounds.user) setBounds(shownAs(*bounds.user));
    if (boundsFollowData()) updateBoundsFromDataWith(true, 1);
    return true;
}

void WexaEditor::updateBounds()
{
    bounds.areDefault = bounds.areDefault && isEmpty();
    updateBoundsFromDataWith(true, std::max(bounds.autoMode(), 1));
    forward(&WexaEditor::updateBounds);
    if (bounds.areAutomatic()) return;
    for (WexaEditor* editor : getShownSubEditors()) {
        editor->bounds.areDefault = bounds.areDefault;
        editor->updateBoundsFromDataWith(true, 1);
        joinBounds(*editor);
    }
    if (!isEmpty()) bounds.user = bounds.shown;
}

void WexaEditor::forgetBounds()
{
    if (!makesRoomForData()) return;
    setBounds(bounds.shown); // drops those of single columns
    bounds.user.reset();
    bounds.areDefault = true;
    updateBoundsFromDataWith(true, std::max(bounds.autoMode(), 1));
}

void WexaEditor::refitBounds()
{
    const juce::ScopedValueSetter keepsOwn(bounds.user, bounds.user);
    const juce::ScopedValueSetter goesOnFollowingData(bounds.areDefault, bounds.areDefault);
    if (!boundsFollowData()) return updateBounds();
    updateBoundsFromDataWith(true, 1);
    for (WexaEditor* pane : getShownSubEditors()) pane->refitBounds();
}

void WexaEditor::joinBounds(const WexaEditor& other)
{
    bounds.shown = bounds.shown.joined(other.bounds.shown);
}

void WexaEditor::updateBoundsFromDataWith(bool retain, int mode)
{
    ValueRange range = {std::numeric_limits<double>::max(), std::numeric_limits<double>::lowest()};
    {
        const auto read = readIf(retain, *this);
        if (getAllBuffersVisible())
            for (const ShownTrack& shown : getShownTracks())
                range = range.joined(bounds.areAutomatic() ? getValueRange(shown.data)
                                                           : getFullValueRange(shown.data, mode));
        else if (data.track)
            range = getFullValueRange(data, mode);
    }
    if (range == noValues) range = {0, 1};
    bounds.data = {isFiniteValue(range.lower) ? range.lower : 0,
                   isFiniteValue(range.upper) ? range.upper : 1};
    if (mode < 1) return;
    bounds.shown = bounds.data;
    if (bounds.shown.extent() == 0) bounds.shown.upper += 1;
    notifyValueRangeListeners();
}

void WexaEditor::notifyValueRangeListeners()
{
    for (auto* follower : juce::Array(boundsListeners)) follower->valueRangeChanged(*this, bounds.shown);
}

void WexaEditor::scrollBounds(int pixels)
{
    const ValueRange old = bounds.shown;
    const double lower = valueAtPixel(pixelOfValue(old.lower) + pixels);
    setBounds(ValueRange{lower, lower + old.extent()});
}

void WexaEditor::zoomBoundsTo(juce::Rectangle<int> area)
{
    setBounds(getValuesOf(area));
}
