// The data, bounds and overlays of sampled views. Nothing here reads more samples than have changed: ranges
// come from the envelope cache, which follows the track by itself.

#include "editors/views/wave/sampledEditor.h"

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/editor/sampledDomain.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/properties/text.h"

namespace {

/**
    The range without the least and the greatest value. An end stays where there is no second value for it,
    and of two different values the lower one is left.
*/
ValueRange withoutExtremes(const ValueExtrema& extrema)
{
    const auto [outer, inner] = extrema;
    const double upper = outer.contains(inner.upper) ? inner.upper : outer.upper;
    return {outer.contains(inner.lower) ? std::min(inner.lower, upper) : outer.lower, upper};
}

/** The extremes of two stretches together. */
ValueExtrema joined(const ValueExtrema& a, const ValueExtrema& b)
{
    ValueExtrema all{a.outer.joined(b.outer), noValues};
    for (const ValueRange& range : {a.outer, a.inner, b.outer, b.inner}) {
        if (range.lower > all.outer.lower) all.inner.lower = std::min(all.inner.lower, range.lower);
        if (range.upper < all.outer.upper) all.inner.upper = std::max(all.inner.upper, range.upper);
    }
    return all;
}

}

SampledEditor::SampledEditor(const ViewBinding& binding)
    : WexaEditor(binding), arrowKeysTimer([this] {
          refresh(Stale::nothing);
          listener.editorCommand(EditorCommand::refresh);
      })
{
    followSamplePeriod();
    bounds.shown = fullScale;
    style.showMeans = true;
    clearSelection();
}

void SampledEditor::fitToData(int mode)
{
    updateDomainFromData(true);
    updateBoundsFromDataWith(true, mode);
    bounds.shown = bounds.shown.joined(fullScale);
}

void SampledEditor::setDefaultAttributes()
{
    WexaEditor::setDefaultAttributes();
    followSamplePeriod();
    bounds.shown = fullScale;
    style.showMeans = true;
    shape = WaveShape::lines;
    updateDomainFromData(true);
}

juce::StringArray SampledEditor::getOwnAttributes() const
{
    return style.showMeans ? StringArray() : StringArray(attributeItem(*this, "showmean"));
}

void SampledEditor::copyLook(const WexaEditor& from)
{
    WexaEditor::copyLook(from);
    shape = static_cast<const SampledEditor&>(from).shape;
}

ValueRange SampledEditor::getDomainRange(WexaData of)
{
    return getSampledDomain(*this, of, std::max(getNumElements(of) - 1, 0) + (isSteps(shape) ? 1 : 0));
}

/** Whatever is asked for, the samples keep their own rate. */
void SampledEditor::setDomainScale(double)
{
    followSamplePeriod();
    WexaEditor::setDomainScale(domain.scale);
    updateDomainFromData(true);
}

void SampledEditor::setDomainShift(double shift)
{
    WexaEditor::setDomainShift(shift);
    updateDomainFromData(true);
}

bool SampledEditor::setDisplayMode(const String& name)
{
    WexaEditor::setDisplayMode(name);
    const WaveShape forOtherNames = isMultiColumn() ? WaveShape::lines : shape;
    const WaveShape before = std::exchange(shape, findWaveShape(name).value_or(forOtherNames));
    if (isSteps(shape) != isSteps(before)) updateDomainFromData(true);
    return shape != before;
}

void SampledEditor::followSamplePeriod()
{
    domain.scale = wave().getSampleTiming(data).period;
}

/** Drops the caches of tracks that are no longer shown, since a cache keeps its track alive. */
void SampledEditor::dropUnusedCaches()
{
    const DataRead read(wave(), data);
    Caches used;
    for (const ShownTrack& shown : getShownTracks(true)) used.insert(caches.extract(shown.data.track));
    caches = std::move(used);
}

void SampledEditor::handleTrackChange(TrackChange change, bool retain)
{
    dropUnusedCaches();
    if (change != TrackChange::viewState && change != TrackChange::progress) extrema.clear();
    followSamplePeriod();
    WexaEditor::handleTrackChange(change, retain);
}

void SampledEditor::dataChanged(TrackChange change, FrameRange frames)
{
    if (WexaEditor* inner = getOpenedEditor()) inner->dataChanged(change, frames);
    const DataRead read(wave(), data);
    updateDomainFromData(false);
    for (auto& [place, known] : extrema)
        if (place.first == data.track)
            known = joined(known, wave().getRangeExtrema(data, place.second, frames));
    if (bounds.areAutomatic() && change != TrackChange::viewState) {
        const bool areFirst = frames.first == 0 && bounds.shown == fullScale;
        if (areFirst || bounds.autoMode() == secondExtrema)
            updateBoundsFromData(false); // a few frames don't tell which of them are the extremes of all
        else
            growBounds(frames);
    }
    refresh(bounds.areAutomatic() ? Stale::dataAndRuler : Stale::data);
}

const ValueExtrema& SampledEditor::getExtrema(WexaData of, int channel)
{
    const auto [known, isNew] = extrema.try_emplace(std::pair<const void*, int>(of.track, channel));
    if (isNew) known->second = wave().getRangeExtrema(of, channel, {});
    return known->second;
}

const EnvelopeCache& SampledEditor::getEnvelopes(WexaData of, const FrameData& frames)
{
    std::shared_ptr<EnvelopeCache>& cache = caches[of.track];
    if (!cache) cache = EnvelopeCache::of(wave(), of);
    cache->update(frames);
    return *cache;
}

std::optional<ValueRange> SampledEditor::measure(WexaData of, int channel, FrameRange range, int mode)
{
    const FrameAccess frames(wave(), of);
    range = frames.clip(range);
    if (!frames.values || range.count < 1 || channel < 0 || channel >= frames.stride()) return std::nullopt;
    const ValueRange found = mode == secondExtrema
                                 ? withoutExtremes(getExtrema(of, channel))
                                 : getEnvelopes(of, frames).getEnvelopeAt(channel, range).range();
    return found == noValues ? std::nullopt : std::optional(between(found.lower, found.upper));
}

ValueRange SampledEditor::asBounds(std::optional<ValueRange> found)
{
    const ValueRange range = found.value_or(ValueRange());
    measured = found;
    return withExtent(range);
}

void SampledEditor::widenBounds(ValueRange range)
{
    const bool hadExtent = measured && measured->extent() > 0;
    // Bounds that are shared with other views may be wider than the data.
    bounds.data = hadExtent ? bounds.data.joined(range) : asBounds(range.joined(measured.value_or(range)));
    const ValueRange widened = hadExtent ? bounds.shown.joined(range) : bounds.data;
    if (std::exchange(bounds.shown, widened) == widened) return;
    notifyValueRangeListeners();
}

void SampledEditor::drawSelection(Graphics& g)
{
    const auto [first, last] = getSelectedFrames();
    if (first != last)
        drawSelectionBand(g, {double(domainToPixel(first)), double(domainToPixel(last))});
    else if (selection.anchor >= 0.0)
        drawSelectionBand(
            g, {double(domainToPixel(*selection.anchor)), double(domainToPixel(*selection.anchor))});
}

bool SampledEditor::drawGesture(Graphics& g)
{
    const auto [first, last] = getSelectedFrames();
    if (isAreaSelecting() || arrowKeysTimer.isTimerRunning())
        drawReadOut(g, String(first) + " - " + String(last));
    else if (isDrawing())
        drawReadOut(g, positionText(domainAt(pencil), valueAt(pencil)));
    else
        return WexaEditor::drawGesture(g);
    return true;
}
