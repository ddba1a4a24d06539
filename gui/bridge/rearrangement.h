// A change of the list of views that the user is not to notice as anything else.
//
// Every view that the editor container takes in comes to the front, and the container says so. While one of these
// lives it is silent and lays nothing out; afterwards the view that was foremost is so again.
#pragma once

#include "editors/container/editorContainer.h"
#include "gui/bridge/editorHost.h"

class ITavoEditorContainer::Rearrangement
{
public:
    explicit Rearrangement(ITavoEditorContainer& host);
    ~Rearrangement();

private:
    ITavoEditorContainer& host;
    EditorContainer::Batch batch;
    juce::Component::SafePointer<WexaEditor> foremost;
    bool wasMuted;
};
