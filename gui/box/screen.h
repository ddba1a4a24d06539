// An `itavo` box on the screen: its layers, the patcher views that show it, and what the mouse did last.
//
// A layer is first invalid: something in it has changed, but the picture stays until the refresh clock ticks or a
// redraw is asked for. Then it is stale, and the next "paint" renders it. So a box that nobody sees renders
// nothing. All rendering and painting is on the main thread, which is why the images need no lock.
#pragma once

#include "gui/box/itavo.h"

#include <juce_graphics/juce_graphics.h>
#include <max/ui.h>

#include <array>
#include <atomic>

struct ITavoScreen
{
    explicit ITavoScreen(ITavo* x);
    /** Before the box is taken apart: this waits for a clock that is just running. */
    void freeClocks();

    std::atomic<unsigned> invalid = 0; // ITavoLayers
    unsigned stale = ITavoAllLayers;
    std::array<juce::Image, 4> images; // in the order of the layers' bits; null where there is nothing to see
    float scale = 1;                   // their pixels for each unit of the box
    bool isRendering = false;

    std::atomic<float> refreshInterval = 120; // the setting, for the scheduler thread
    void* refreshClock;
    void* restoreClock; // ends a slower refresh when the data have come to rest
    void* retryClock;   // the container was busy
    void* lookClock;    // the look has changed, and couldn't be kept at once
    double nextLookTime = 0;

    bool isVisible = false;
    std::vector<t_object*> patcherViews; // those that have painted the box, which is attached to them
    bool isResizingItself = false;
    juce::Point<int> patchingMargins, presentationMargins; // to the window's right and lower edge

    t_object* mouseView = nullptr;
    juce::Point<double> lastMousePosition{-1, -1};
    juce::Point<double> lastDragDelta;
};

// Redrawing (redraw.cpp)

/** Hands the views what has changed and makes the invalid layers stale. False when there are none, or not now. */
bool itavo_takeInvalidLayers(ITavo* x);
/** The same for a box in sight, which then asks for a "paint". */
void itavo_renderDirtyLayers(ITavo* x);
/** For layers that can't be rendered now, since the container is busy: they are tried again shortly. */
void itavo_retryLayers(ITavo* x, unsigned layers);
/** With "autorefreshrate", dense data that change slow the refresh clock down for a while. */
void itavo_adaptRefreshRate(ITavo* x);
void itavo_forceRedraw(ITavo* x);

// Painting (paint.cpp)

void itavo_paint(ITavo* x, t_object* view);
void itavo_makeStale(ITavo* x, unsigned layers);
/** Gives the editors the size and scale of the box in a patcher view; without one, its patching size. */
void itavo_fitToView(ITavo* x, t_object* view);

// Pictures (picture.cpp)

void itavo_writePict(ITavo* x, t_symbol* selector, long ac, t_atom* av);

// Mouse and keys (input.cpp)

void itavo_addInputMethods(t_class* c);

// Patcher views (window.cpp)

void itavo_attachToView(ITavo* x, t_object* view);
/** Whether a new box is in sight. */
bool itavo_isInSight(ITavo* x);
t_max_err itavo_notify(ITavo* x, t_symbol* senderName, t_symbol* message, void* sender, void* data);
