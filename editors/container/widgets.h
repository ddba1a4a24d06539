// The widgets around the views of a container: rulers, scroll bar, toolbar, and the buffer chooser with its panels.
#pragma once

class EditorContainer;
class IndexChooserListener;

class Widgets
{
public:
    explicit Widgets(EditorContainer&);

    void setBufferChooserListener(IndexChooserListener*);
    /** Buffers have come, gone, moved or been renamed. That another one is current needs only a repaint. */
    void updateBufferChooser();
    void setBufferSummaryVisible(bool);
    void setBufferInfoVisible(bool);
    bool isBufferSummaryVisible() const;
    bool isBufferInfoVisible() const;
    /** Shifts the toolbar's buttons along it, in pixels. */
    void setToolbarTransposition(int);
};
