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

    juce::Image image;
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
