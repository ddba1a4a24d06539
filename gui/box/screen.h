// An `itavo` box on the screen: its layers, the patcher views that show it, and what the mouse did last.
//
// A layer that has to change is first invalid: its old picture stays until the refresh clock ticks or a
// redraw is asked for. Then the layer is stale, and the next "paint" renders it. So a box that nobody sees
// renders nothing. All rendering and painting is on the main thread, which is why the images need no lock.
#pragma once

#include "gui/box/itavo.h"

#include <juce_graphics/juce_graphics.h>
#include <max/ui.h>

#include <array>
#include <atomic>
#include <optional>

/** The two ends of the shown part or of the region, as messages set them one by one. The first message may move its
    end past the other one. They are then shown in their order, but the second message must find them as they were
    given. */
struct GivenEnds
{
    ValueRange ends;
    ValueRange shownAs;

    /** The ends that the next message changes: the given ones, unless something else is shown by now. */
    ValueRange orElse(ValueRange shown) const { return shown == shownAs ? ends : shown; }
};

struct ITavoScreen
{
    explicit ITavoScreen(ITavo* x);
    /** To be called before the other parts of the box are freed. Waits for a clock whose function is
        running. */
    void freeClocks();

    std::atomic<unsigned> invalid = 0; // ITavoLayers
    unsigned stale = ITavoAllLayers;
    std::array<juce::Image, 4> images; // in the order of the bits of ITavoLayers; null for empty layers
    float scale = 1;                   // pixels of the images for each unit of the box
    bool isRendering = false;

    std::atomic<float> refreshInterval = 120; // copy of the setting for the scheduler thread
    void* refreshClock;
    void* restoreClock; // restores the usual refresh rate when the data have stopped changing
    void* retryClock;   // renders again when the container was locked by a writer
    void* lookClock;    // keeps a changed look that couldn't be kept at once
    double nextLookTime = 0;

    GivenEnds givenDomain;                   // by "domain min" and "max"
    GivenEnds givenRegion;                   // by "region begin" and "end"
    std::optional<ValueRange> awaitedDomain; // asked for without any view, to be shown by the first ones

    bool isVisible = false;
    std::vector<t_object*> patcherViews; // the views that have painted the box; it is attached to them
    bool isResizingItself = false;
    juce::Point<int> patchingMargins, presentationMargins; // distances to the window's right and lower edge

    t_object* mouseView = nullptr;
    juce::Point<double> lastMousePosition{-1, -1};
    juce::Point<double> lastDragDelta;
};

// The domain (domain.cpp)

/** Shows a part again that was shown before the views have changed, and sends "domain bounds". */
void itavo_showDomainAgain(ITavo* x, ValueRange part);

// Redrawing (redraw.cpp)

/** Tells the views what has changed, and makes the invalid layers stale. Returns false if no layer is
    invalid, or if the views can't read their data now. */
bool itavo_takeInvalidLayers(ITavo* x);
/** Calls `itavo_takeInvalidLayers` if the box is in sight, and then has the application send "paint". */
void itavo_renderDirtyLayers(ITavo* x);
/** Tries shortly again to render these layers. For when the container is locked by a writer. */
void itavo_retryLayers(ITavo* x, unsigned layers);
/** With the attribute "autorefreshrate", slows the refresh clock down for a while when long tracks change. */
void itavo_adaptRefreshRate(ITavo* x);
void itavo_forceRedraw(ITavo* x);

// Painting (paint.cpp)

void itavo_paint(ITavo* x, t_object* view);
void itavo_makeStale(ITavo* x, unsigned layers);
/** Gives the editors the size and scale that the box has in a patcher view, or its patching size if `view` is
    null. */
void itavo_fitToView(ITavo* x, t_object* view);

// Pictures (picture.cpp)

void itavo_writePict(ITavo* x, t_symbol* selector, long ac, t_atom* av);

// Mouse and keys (input.cpp)

void itavo_addInputMethods(t_class* c);

// Patcher views (window.cpp)

void itavo_attachToView(ITavo* x, t_object* view);
/** Whether a box that was just made is in sight. */
bool itavo_isInSight(ITavo* x);
t_max_err itavo_notify(ITavo* x, t_symbol* senderName, t_symbol* message, void* sender, void* data);
