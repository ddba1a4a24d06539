// What the waveform and the multi-waveform view have in common: frames at a steady rate, drawn in one of
// seven shapes, a selection of frames, and the pencil and the keys that edit one channel.
//
// The selection is two frame numbers. They come from the mouse and from messages unchecked, which is safe
// because the table cuts every range to the frames that exist.
#pragma once

#include "editors/framework/editing/rubberBand.h"
#include "editors/framework/editor/editor.h"
#include "editors/framework/editor/timer.h"
#include "editors/framework/interfaces/waveInterface.h"
#include "editors/views/wave/shapes.h"

#include <map>

class SampledEditor : public WexaEditor
{
public:
    explicit SampledEditor(const ViewBinding&);

    // The data
    bool isSampled() const override { return true; }
    int getNumElements(WexaData of) const override { return wave().getNumFrames(of); }
    ValueRange getDomainRange(WexaData) override;
    double getDomainResolution(double along) const override { return getFrameScale(data).toValue(along); }
    void handleTrackChange(TrackChange, bool retain) override;
    void dataChanged(TrackChange, FrameRange) override;

    // Settings
    void setDefaultAttributes() override;
    StringArray getOwnAttributes() const override;
    void copyLook(const WexaEditor&) override;
    void setDomainScale(double) override;
    void setDomainShift(double) override;
    bool setDisplayMode(const String&) override;
    String getDisplayModeName() const override { return getWaveShapeName(shape); }

    // Painting
    void drawSelection(Graphics&) override;
    bool drawGesture(Graphics&) override;

    // The selection (interaction.cpp, as is all below)
    Indices getSelectionData() const override;
    void setSelectedIndices(const Indices&, bool asRanges) override;
    void followSelectedFrames(FollowMoves) override { followStretch(selection); }
    SelectionRecord getSelection() const override;
    void setSelection(ValueRange times) override;
    void clearSelection() override { selection.range = {-1, -1}; }
    void selectAll() override { selection.range = {0, double(getNumElements(data))}; }
    void resetSelectionAnchor() override { selection.anchor.reset(); }
    void deleteSelection() override;

    // Tools and keys
    void toolSelectAt(const MouseDrag&) override;
    void setSelectionRectangle(const MouseDrag&) override;
    void endAreaSelection() override;
    void toolDoubleClickAt(Pixel, bool command, bool shift) override;
    void toolDrawAt(Pixel, bool extend) override;
    void toolDrawTo(const MouseDrag&) override;
    void dropEdit() override;
    bool keyPressed(const juce::KeyPress&) override;

protected:
    static constexpr ValueRange fullScale{-1, 1};
    static constexpr int secondExtrema =
        2; // the mode of automatic bounds that ignores the least and the greatest value

    /** The channel that the pencil and the keys change, as it is drawn. */
    struct EditedChannel
    {
        int index;
        ValueRange bounds;
        Scale scale;
    };
    virtual EditedChannel getEditedChannel() const = 0;
    /** Widens automatic bounds so that they take in these frames, without a look at the others. */
    virtual void growBounds(FrameRange) = 0;
    /** The arrow is one pixel along or across. */
    virtual void arrowPressed(AxisPoint arrow, const juce::KeyPress&);

    const WexaWaveInterface& wave() const { return tableAs<WexaWaveInterface>(); }
    /**
        The envelope cache of a track, up to date with its frames. They stay locked while the cache is used.
    */
    const EnvelopeCache& getEnvelopes(WexaData, const FrameData&);
    WaveStyle getWaveStyle() const { return {shape, style.thickness, style.showMeans}; }

    /**
        The bounds that an automatic mode gives some frames of a channel. The mode that ignores extremes always
        measures all frames. Nothing without finite samples.
    */
    std::optional<ValueRange> measure(WexaData, int channel, FrameRange, int mode);
    /** Widens a range without extent by 1 at both ends. */
    static ValueRange withExtent(ValueRange range)
    {
        return range.extent() == 0 ? ValueRange{range.lower - 1, range.upper + 1} : range;
    }
    /** Bounds for a range of data, which always have an extent. */
    ValueRange asBounds(std::optional<ValueRange>);
    /** Widens the bounds to take in a range. Bounds that were made up for want of data are replaced. */
    void widenBounds(ValueRange);
    /** The end of a view's constructor. The first bounds are at least full scale. */
    void fitToData(int mode);

    /** Puts back the samples that the first click of a double click has drawn over. */
    void takeBackClick(Pixel);

    RubberBand selection;

private:
    /** What the pencil has written since its last press, while that may still be a click to take back. */
    struct Stroke
    {
        struct Overwritten
        {
            int first;
            std::vector<float> samples;
        };

        Pixel press;
        int channel;
        int numFrames; // before
        int appended = 0;
        std::vector<Overwritten> parts{};
        std::unique_ptr<ElementGrip> grip{};
    };

    void followSamplePeriod();
    void dropUnusedCaches();
    const ValueExtrema& getExtrema(WexaData, int channel);

    int frameAt(double along) const { return saturatedInt(getDomainResolution(along)); }
    Interval<int> getSelectedFrames() const;
    int getLastPlace() const;
    /** The value that the pencil gives a sample at this place. It stays within the bounds. */
    static double getDrawnValue(const EditedChannel& channel, AxisPoint place)
    {
        return channel.bounds.clamp(channel.scale.toValue(place.across));
    }
    void extendTrack(AxisPoint);
    void drawStroke(AxisPoint from, AxisPoint to);
    void rememberSamples(Interval<int> frames);
    void moveSelection(int pixels, juce::ModifierKeys);
    void nudgeSelection(int pixels);
    void reportEdit(Interval<int> frames);

    WaveShape shape = WaveShape::lines;
    std::optional<ValueRange> measured; // what bounds were last made of
    Pixel pencil;
    std::optional<Stroke> stroke;
    EditorTimer arrowKeysTimer; // runs while the selection's frames are told after an arrow key

    using Caches = std::map<const void*, std::shared_ptr<EnvelopeCache>>;
    Caches caches; // of the shown tracks

    /** Of the tracks and channels that were measured without their extremes. New frames are added as they come. */
    std::map<std::pair<const void*, int>, ValueExtrema> extrema;
};
