// The cached pictures of a view. Private to the base class.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/editor/timer.h"

/** An image that knows what it shows. */
struct CachedPicture
{
    struct Subject
    {
        Axes axes;
        ValueRange domain;
        ValueRange bounds;
        bool operator==(const Subject&) const = default;
    };

    bool shows(const Subject& wanted) const { return !stale && subject == wanted; }
    /** Leaves a clear image of the subject's size, to be drawn into. The memory is kept while the size stays. */
    void begin(const Subject&);
    /** Notes which parts of the image have been drawn on, for `drawOnto`. */
    void findDrawnParts();
    /** Draws the image, and skips its clear parts: superposed pictures have little else. */
    void drawOnto(juce::Graphics&) const;

    juce::Image image;
    std::optional<juce::RectangleList<int>> drawnParts; // none: not known
    Subject subject;
    bool stale = true;
};

struct WexaEditor::Pictures
{
    explicit Pictures(WexaEditor&);

    CachedPicture content;
    CachedPicture ruler;
    EditorTimer retry; // asks for another paint after one that couldn't render
};
