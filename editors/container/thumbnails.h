// Small pictures of whole buffers, for the views that list buffers.
//
// A second container, muted and without widgets, gets a copy of every view for one buffer after the other,
// and paints them on each other. The copies are made anew each time, so they choose their ranges as any new
// view does. A picture is kept until its buffer or the look of a view changes, so only those are rendered
// that are asked for and have changed.
#pragma once

#include "editors/container/editorContainer.h"

#include <map>

class Thumbnails
{
public:
    explicit Thumbnails(EditorContainer& main);

    /** Drops the pictures if the views, or the settings of the box, have changed since they were made. */
    void prepare();
    juce::Image getImage(int buffer, const ThumbnailLook&);
    juce::Image renderProgress(int buffer, const ThumbnailLook&);

    void forget(int buffer) { images.erase(buffer); }
    void forgetAll() { images.clear(); }
    /** Lets go of the copies, and of the tracks that they hold. */
    void dropViews();

private:
    /** All that goes into the copy of one view. */
    struct Recipe
    {
        WexaEditor* original;
        const WexaGuiInterface* table;
        juce::String attributes;

        bool operator==(const Recipe&) const = default;
    };

    struct Copy
    {
        const WexaEditor* original;
        WexaEditor* view;
    };

    struct Thumbnail
    {
        ThumbnailLook look;
        juce::Image image;
    };

    std::vector<Recipe> getRecipes() const;
    /** Makes the copies that show this buffer. */
    void showBuffer(int buffer, const ThumbnailLook&);
    /** Gives the copies the progress of a buffer's tracks. False if there is none to be shown. */
    bool takeProgress(int buffer);
    void makeRoomNear(int buffer);

    EditorContainer& main;
    EditorContainer secondary;
    std::vector<Recipe> recipes;
    ContainerSettings settings; // those that the copies were made with
    std::vector<Copy> copies;
    std::map<int, Thumbnail> images;
    bool announced = false;
};
