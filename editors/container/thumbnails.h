// Small pictures of whole buffers, for the views that list buffers.
//
// A second container, muted and without widgets, has a copy of every view; its views are pointed at one buffer's
// tracks after the other and painted on each other. A picture is kept until its buffer or the look of a view
// changes, so only those are rendered that are asked for and have changed.
#pragma once

#include "editors/container/editorContainer.h"

#include <map>

class Thumbnails
{
public:
    explicit Thumbnails(EditorContainer& main);

    /** Makes the copies anew if the views, or the settings of the box, are no longer what they were copied from. */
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
        juce::Colour foreground; // used unless the thumbnail's look names a colour
    };

    struct Thumbnail
    {
        ThumbnailLook look;
        juce::Image image;
    };

    std::vector<Recipe> getRecipes() const;
    void makeViews();
    void showBuffer(int buffer);
    void makeRoomNear(int buffer);

    EditorContainer& main;
    EditorContainer secondary;
    std::vector<Recipe> recipes;
    ContainerSettings settings; // those that the copies were made with
    std::vector<Copy> copies;
    std::map<int, Thumbnail> images;
    bool announced = false;
};
