// Rendering ellipses as stamps, and stamping them. Stamps stand on whole pixels, and their sizes go in steps
// of a quarter of one.

#include "editors/views/scatter/dots.h"

namespace scatter {

namespace {

constexpr size_t fewestWorthStamping = 300;
constexpr float largestStamp = 64;
constexpr size_t mostStamps = 4096; // with more sizes than that, few come twice
constexpr float stepsPerPixel = 4;
constexpr int margin = 4; // room for the rim

/** The four parts of a premultiplied colour, 16 bits apart and alpha highest, so that one product scales all. */
struct Wide
{
    static constexpr uint64_t parts = 0x00ff00ff00ff00ff;

    static Wide of(uint32_t argb) { return {(argb | uint64_t(argb) << 24) & parts}; }
    uint32_t argb() const { return uint32_t(bits | bits >> 24); }
    /** 256 leaves it as it is. */
    Wide scaled(uint64_t factor) const { return {bits * factor >> 8 & parts}; }
    Wide over(Wide below) const { return {bits + below.scaled(256 - (bits >> 48)).bits}; }

    uint64_t bits;
};

}

Dots::Dots(juce::Graphics& g, juce::Rectangle<int> area, size_t count, Rim rim) : target(g), rim(rim)
{
    if (count < fewestWorthStamping || area.isEmpty()) return;
    picture = {juce::Image::ARGB, area.getRight(), area.getBottom(), true, juce::SoftwareImageType()};
    onPicture.emplace(picture);
    pixels.emplace(picture, juce::Image::BitmapData::readWrite);
}

Dots::~Dots()
{
    if (!pixels) return;
    pixels.reset();
    onPicture.reset();
    target.setOpacity(1);
    target.drawImageAt(picture, 0, 0);
}

void Dots::drawEllipse(juce::Graphics& g, juce::Rectangle<float> box, juce::Colour fill,
                       juce::Colour edge) const
{
    g.setColour(fill);
    g.fillEllipse(box);
    if (rim.thickness == 0) return;
    g.setColour(edge);
    g.drawEllipse(box.expanded(rim.distance), rim.thickness);
}

Dots::Stamp Dots::makeStamp(std::pair<int, int> steps) const
{
    const juce::Rectangle<float> shape(margin, margin, float(steps.first) / stepsPerPixel,
                                       float(steps.second) / stepsPerPixel);
    const auto render = [&](juce::Colour fill, juce::Colour edge) {
        const juce::Image mask(juce::Image::SingleChannel, int(shape.getRight()) + margin,
                               int(shape.getBottom()) + margin, true, juce::SoftwareImageType());
        juce::Graphics g(mask);
        drawEllipse(g, shape, fill, edge);
        return mask;
    };
    const juce::Image inside = render(juce::Colours::white, {}), around = render({}, juce::Colours::white);
    const juce::Image::BitmapData fill(inside, juce::Image::BitmapData::readOnly),
        edge(around, juce::Image::BitmapData::readOnly);
    Stamp stamp;
    for (int y = 0; y < fill.height; ++y)
        for (int x = 0; x < fill.width; ++x) {
            const Cover cover{int8_t(x - margin), int8_t(y - margin), *fill.getPixelPointer(x, y),
                              *edge.getPixelPointer(x, y)};
            if (cover.fill || cover.edge) stamp.push_back(cover);
        }
    return stamp;
}

const Dots::Stamp* Dots::stampFor(float width, float height)
{
    if (!pixels || std::max(width, height) > largestStamp) return nullptr;
    const std::pair steps(int(width * stepsPerPixel + 0.5f), int(height * stepsPerPixel + 0.5f));
    if (const auto known = stamps.find(steps); known != stamps.end()) return &known->second;
    return stamps.size() < mostStamps ? &(stamps[steps] = makeStamp(steps)) : nullptr;
}

void Dots::draw(juce::Rectangle<float> box, juce::Colour fill, juce::Colour edge)
{
    const Stamp* stamp = stampFor(box.getWidth(), box.getHeight());
    if (!stamp) return drawEllipse(graphics(), box, fill, edge);

    const juce::Point<int> corner = box.getPosition().roundToInt();
    const Wide inside = Wide::of(fill.getPixelARGB().getNativeARGB());
    const Wide around = Wide::of(edge.getPixelARGB().getNativeARGB());
    const auto width = unsigned(pixels->width), height = unsigned(pixels->height);
    juce::uint8* const first = pixels->data;
    const auto lineStride = size_t(pixels->lineStride);
    for (const Cover cover : *stamp) {
        const auto x = unsigned(corner.x + cover.x), y = unsigned(corner.y + cover.y);
        if (x >= width || y >= height) continue;
        uint32_t& pixel = reinterpret_cast<uint32_t*>(first + y * lineStride)[x];
        pixel =
            around.scaled(cover.edge + 1u).over(inside.scaled(cover.fill + 1u)).over(Wide::of(pixel)).argb();
    }
}

}
