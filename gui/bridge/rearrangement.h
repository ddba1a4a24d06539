// A guard for changes to the list of views, which keeps their side effects from the user.
//
// While a Rearrangement exists, the editor container sends no notifications and doesn't lay out its views.
// Afterwards the view that was foremost before is foremost again.
#pragma once

#include "editors/container/editorContainer.h"
#include "gui/bridge/editorHost.h"

class ITavoEditorContainer::Rearrangement
{
public:
    explicit Rearrangement(ITavoEditorContainer& views);
    ~Rearrangement();

private:
    ITavoEditorContainer& views;
    EditorContainer::Batch batch;
    juce::Component::SafePointer<WexaEditor> foremost;
    bool wasMuted;
};
