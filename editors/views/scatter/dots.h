// Drawing very many small ellipses.
//
// JUCE takes microseconds for each. So where there are many, each shape is rendered once and then stamped into a
// picture, which goes into the view at the end. Whatever else is drawn meanwhile must go through `graphics()`, to
// stay in order with the stamps.
#pragma once

#include <juce_graphics/juce_graphics.h>
#include <map>
#include <optional>

namespace scatter {

/** The line around an ellipse: how thick it is, and how far outside. */
struct Rim
{
    float thickness = 1;
    float distance = 0;
};

class Dots
{
public:
    /** For about `count` ellipses within the area. */
    Dots(juce::Graphics&, juce::Rectangle<int> area, size_t count, Rim);
    ~Dots();
    Dots(const Dots&) = delete;

    void draw(juce::Rectangle<float>, juce::Colour fill, juce::Colour edge);
    juce::Graphics& graphics() { return onPicture ? *onPicture : target; }

private:
    /** A pixel that a shape covers, counted from the corner of its box. */
    struct Cover
    {
        int8_t x, y;
        uint8_t fill, edge;
    };
    using Stamp = std::vector<Cover>;

    void drawEllipse(juce::Graphics&, juce::Rectangle<float>, juce::Colour fill, juce::Colour edge) const;
    Stamp makeStamp(std::pair<int, int> steps) const;
    /** The stamp for an ellipse of this size, or null if it is better drawn directly. */
    const Stamp* stampFor(float width, float height);

    juce::Graphics& target;
    const Rim rim;
    juce::Image picture;
    std::optional<juce::Graphics> onPicture;
    std::optional<juce::Image::BitmapData> pixels;
    std::map<std::pair<int, int>, Stamp> stamps; // by their sizes, in steps
};

}
