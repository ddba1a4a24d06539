// The thin bar that stands for a collapsed view. A double click on it brings the view back.
#pragma once

#include "editors/framework/editor/editor.h"

class EditorPlaceholder : public WexaComponent
{
public:
    static constexpr int thickness = 10;

    explicit EditorPlaceholder(WexaEditor& owner) : owner(owner) {}

    void paint(juce::Graphics&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;

private:
    WexaEditor& owner;
};
