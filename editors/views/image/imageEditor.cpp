// Storing and measuring the depth. The base's colour map holds it, for saved settings and sub-editors.

#include "editors/views/image/imageEditor.h"

#include "editors/framework/properties/text.h"

ImageEditor::ImageEditor(const ViewBinding& binding) : WexaEditor(binding)
{
    colours.mapSize = 1;
    deriveSelectionColour();
}

void ImageEditor::setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain)
{
    watch.reset();
    WexaEditor::setTrack(newTrack, newTable, retain);
}

void ImageEditor::setDefaultAttributes()
{
    WexaEditor::setDefaultAttributes();
    deriveSelectionColour();
    setColourMode("rainbow");
    autoRangeMode = 0;
    depthAutomatic = true;
}

juce::StringArray ImageEditor::getOwnAttributes() const
{
    return getColourModeName() == "rainbow" ? StringArray() : StringArray(attributeItem(*this, "colormode"));
}

void ImageEditor::copyLook(const WexaEditor& from)
{
    WexaEditor::copyLook(from);
    setColourMode(from.getColourModeName());
    autoRangeMode = static_cast<const ImageEditor&>(from).autoRangeMode;
    depthAutomatic = static_cast<const ImageEditor&>(from).depthAutomatic;
}

void ImageEditor::deriveSelectionColour()
{
    if (colours.selection.isAutomatic) colours.selection.colour = colours.foreground.withAlpha(0.6f);
}

std::optional<ValueRange> ImageEditor::getDepth() const
{
    return colours.map.empty() ? std::nullopt : std::optional(colours.map.front());
}

void ImageEditor::setDepth(std::optional<ValueRange> depth)
{
    colours.map.assign(depth ? 1 : 0, depth.value_or(ValueRange()));
    markStale(Stale::data);
}

void ImageEditor::setColourMap(const std::vector<double>& pairs)
{
    if (!std::ranges::all_of(pairs, isFiniteValue)) return;
    WexaEditor::setColourMap(pairs);
    depthAutomatic = false;
    markStale(Stale::data);
}

bool ImageEditor::setParamDisplayRange(int, const String& param, ValueRange range)
{
    if (param != colourParam) return false;
    if (range != ValueRange()) {
        setColourMap({range.lower, range.upper});
    } else { // 0 to 0, which is saved for a view without a depth
        depthAutomatic = true;
        setDepth(getUsualDepth());
    }
    return true;
}

std::optional<ValueRange> ImageEditor::getParamDisplayRange(int, const String& param) const
{
    return param == colourParam ? std::optional(getDepth().value_or(ValueRange())) : std::nullopt;
}

bool ImageEditor::setParamAutoDisplayRange(int index, const String& param, int mode)
{
    WexaEditor::setParamAutoDisplayRange(index, param, mode);
    if (param != colourParam || std::exchange(autoRangeMode, mode) == mode) return false;
    if (mode > 0) updateDepth(mode);
    return true;
}

void ImageEditor::forgetParamRanges()
{
    WexaEditor::forgetParamRanges();
    autoRangeMode = 0;
}

bool ImageEditor::isParamAutoDisplayRange(int, const String& param, const String&) const
{
    return param == colourParam && autoRangeMode != 0;
}

juce::String ImageEditor::getParamAutoDisplayRangesString() const
{
    return autoRangeMode > 0 ? colourParam + (" " + String(autoRangeMode)) : String();
}

ValueRange ImageEditor::withoutOutliers(const ValueExtrema& extrema, double spreads)
{
    const auto [outer, inner] = extrema;
    if (inner == noValues) return outer;
    const double reach = spreads * std::abs(inner.extent());
    return {inner.lower - outer.lower <= reach ? outer.lower : inner.lower,
            outer.upper - inner.upper <= reach ? outer.upper : inner.upper};
}

ValueRange ImageEditor::getStatistic(Statistic which)
{
    const FrameAccess frames(image(), data);
    if (!watch) watch = image().watchChanges(data);
    if (const std::optional<FrameRange> changed = watch->take(frames)) {
        const bool isGrowth = changed->first > 0 && changed->first == numMeasured;
        if (std::optional<ValueRange> whole = std::exchange(statistics, {})[wholeRange]; whole && isGrowth)
            statistics[wholeRange] = whole->joined(image().getValueRange(data, *changed));
        numMeasured = frames.numFrames;
    }

    std::optional<ValueRange>& known = statistics[which];
    if (known) return *known;
    if (which == wholeRange) return known.emplace(image().getValueRange(data, frames.all()));
    if (which == robustRange)
        return known.emplace(withoutOutliers(image().getValueExtrema(data, frames.all()), 1));
    const auto [mean, deviation] = image().getValueDeviation(data);
    return known.emplace(ValueRange{mean - 2 * deviation, mean + 2 * deviation});
}

juce::Colour ImageEditor::getRainbowColour(double share, float alpha)
{
    constexpr double violet = 0.78;
    return {float(violet * (1 - share)), 1.0f, 1.0f, alpha};
}

juce::Colour ImageEditor::getForegroundShade(double share, float alpha) const
{
    const auto mix = [&](juce::uint8 (Colour::*channel)() const) {
        const double from = (colours.background.*channel)(), to = (colours.foreground.*channel)();
        return juce::uint8(from + (to - from) * share);
    };
    return {mix(&Colour::getRed), mix(&Colour::getGreen), mix(&Colour::getBlue), alpha};
}
