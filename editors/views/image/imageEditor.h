// What the pixels view and the sonogram have in common: values shown as colours, and the *depth*, which is
// the range of values that the colours span.
//
// The depth is the user's, or a statistic of the data. Statistics are kept until the data change.
#pragma once

#include "editors/framework/drawing/colours.h"
#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/imageInterface.h"

class ImageEditor : public WexaEditor
{
public:
    explicit ImageEditor(const ViewBinding&);

    void setTrack(void* newTrack, const WexaGuiInterface*, bool retain) override;
    void setDefaultAttributes() override;
    StringArray getOwnAttributes() const override;
    void copyLook(const WexaEditor&) override;
    bool isEmpty() const override { return image().getNumFrames(data) == 0; }
    bool hoverAt(Pixel, bool) override { return false; }
    void updateColoursFromBackground(Colour, Colour) override { deriveSelectionColour(); }
    void updateColoursFromForeground(Colour, Colour) override { deriveSelectionColour(); }

    // The depth is the display range of the one parameter, "color".
    void setColourMap(const std::vector<double>& pairs) override;
    bool hasColourMap() const override { return !depthAutomatic; }
    Indices getParamColumnIndices() const override { return {-1}; }
    StringArray getParamColumnNames() const override { return {colourParam}; }
    bool setParamDisplayRange(int, const String& param, ValueRange) override;
    std::optional<ValueRange> getParamDisplayRange(int, const String& param) const override;
    bool isParamDisplayRangeSet(int, const String& param, const String&) const override
    {
        return param == colourParam;
    }
    int getNumParamDisplayRanges() const override { return 1; }
    bool setParamAutoDisplayRange(int, const String& param, int mode) override;
    void forgetParamRanges() override;
    bool isParamAutoDisplayRange(int, const String&, const String& param) const override;
    int getNumParamAutoDisplayRanges() const override { return autoRangeMode > 0; }
    String getParamAutoDisplayRangesString() const override;

protected:
    static constexpr const char* colourParam = "color";
    static constexpr int colourSteps = 4096; // of a table: less than one level of red, green or blue each

    /** The modes of automatic bounds and of the automatic range, as far as they choose a depth. */
    enum Statistic
    {
        wholeRange = 1,
        robustRange,
        meanAndDeviation
    };

    /** The depth until one is set; none while it is measured whenever the view is drawn. */
    virtual std::optional<ValueRange> getUsualDepth() { return getStatistic(wholeRange); }
    /** Chooses the depth by the automatic modes, with `rangeMode` as the mode of the automatic range. */
    virtual void updateDepth(int rangeMode) = 0;

    const WexaImageInterface& image() const { return tableAs<WexaImageInterface>(); }
    bool isVertical() const { return container.isVerticalOrientation(); }
    /** For value axes that run the other way: the value that lies as far from the other bound. */
    double mirrored(double value) const { return bounds.shown.lower + bounds.shown.upper - value; }

    std::optional<ValueRange> getDepth() const;
    /** Stores a depth. If the depth is automatic, it stays so. */
    void setDepth(std::optional<ValueRange>);
    /** A statistic of the values of all frames. */
    ValueRange getStatistic(Statistic);
    /** Drops an extreme that lies further out than so many times the spread of the values between the two. */
    static ValueRange withoutOutliers(const ValueExtrema&, double spreads);

    /** From violet at 0 to red at 1. */
    static Colour getRainbowColour(double share, float alpha);
    /** From the background to the foreground. */
    Colour getForegroundShade(double share, float alpha) const;

    int autoRangeMode = 0;

private:
    void deriveSelectionColour();

    bool depthAutomatic = true;
    std::unique_ptr<ChangeWatch> watch;
    std::array<std::optional<ValueRange>, meanAndDeviation + 1> statistics;
    int numMeasured = 0; // frames, when the statistics were last brought up to date
};
