// The two panels of the buffer chooser: a summary of the current buffer's tracks, and its info.
//
// The panels are views like any other. They are made when they are first shown, and cover all of the
// container's views. When both are switched on, only the summary is seen.
#pragma once

#include "editors/framework/editor/editor.h"

#include <array>

class IndexChooserListener;

enum class BufferPanel
{
    summary,
    info
};

class BufferPanels
{
public:
    /** `onChange` is called when another panel is to be seen, or none. */
    BufferPanels(WexaContainer& container, std::function<void()> onChange)
        : container(container), onChange(std::move(onChange))
    {}

    void setListener(IndexChooserListener*);
    bool isOn(BufferPanel panel) const { return panels[size_t(panel)].on; }
    void setOn(BufferPanel, bool);
    /** What the chooser's toggles do: the other panel goes off. */
    void toggle(BufferPanel);
    WexaEditor* getShownPanel() const { return shown; }
    /** Call it when the buffers have changed, or when another container is shown. */
    void update();

private:
    struct Panel
    {
        bool on = false;
        std::unique_ptr<WexaEditor> view;
    };

    WexaEditor* fetch(BufferPanel);

    WexaContainer& container;
    std::function<void()> onChange;
    IndexChooserListener* listener = nullptr;
    std::array<Panel, 2> panels;
    juce::Component::SafePointer<WexaEditor> shown;
};
