// The box `itavo` shows a container on the screen.
//
// It is a box on a container like `tavo`, and owns the component that holds a view for each track. The views are
// rendered off screen into four layers, which the box paints; mouse and keys go the other way.
//
// Everything here is for the main thread, unless it says otherwise. Other threads only note what has happened
// and schedule a task. A task that is scheduled several times before it runs, runs once.
#pragma once

#include "container/box/tavoObj.h"
#include "gui/properties/settings.h"

#include <memory>
#include <span>
#include <string_view>

class ITavoEditorContainer;
class WexaEditor;
struct ITavoChanges;
struct ITavoScreen;
struct ITavoWork;

struct ITavo
{
    TavoObj obj;
    ITavoSettings settings;

    std::unique_ptr<ITavoWork> work;             // tasks and messages that wait for the main thread (work.h)
    std::unique_ptr<ITavoChanges> changes;       // what the listeners have noted (changes.h)
    std::unique_ptr<ITavoScreen> screen;         // layers, patcher views and the mouse (screen.h)
    std::unique_ptr<ITavoEditorContainer> views; // the component that holds them (bridge/editorHost.h)

    ITavo();
    ~ITavo();
};

/** The most tracks that get a view. */
inline constexpr int itavoMaxTrackViews = 512;

// Tasks and messages that wait for the main thread (work.cpp)

/** Scheduled tasks run in this order. */
enum class ITavoTask
{
    rebuildViews,   // the container has other tracks
    bufferChanged,  // another buffer is current
    audioView,      // a buffer~ came, went or changed
    containerNews,  // events of the container: new names and info, pasted and cut ranges
    trackChanges,   // tracks were committed
    viewOrder,      // sorts the views by their display order
    viewBounds,     // takes the views' value bounds from the data again, and aligns them
    domainReset,    // shows the whole domain, and sends "domain bounds"
    attributeLists, // the inspector's choices for the current view
    editorMessages, // delivers the messages that JUCE's components have posted
    redraw,         // renders the layers that are invalid
    keepLook,       // keeps a copy of the look for presets that other threads store
    output,
    count
};

/** May be called on any thread, also on the audio thread. */
void itavo_schedule(ITavo* x, ITavoTask task);
/** Runs those scheduled tasks that make views and bind them to tracks. To be called before a view is
    addressed. */
void itavo_settleViews(ITavo* x);

/** Tells the views at once of changes in their data, which would otherwise wait for the next redraw. Returns
    false while another thread writes to the container. To be called before the shown domain is kept or
    restored, because it can't include data that the views don't know of yet. */
bool itavo_catchUpViews(ITavo* x);

/** Sends a message out of the outlet when the present event or task is over. */
void itavo_output(ITavo* x, t_symbol* selector, std::span<const t_atom> atoms);
/** Tells the inspector, and all other objects that are attached to the box, that an attribute has changed.
    They are told when the present event or task is over, so this may be called under a lock. */
void itavo_touch(ITavo* x, t_symbol* attribute);
/** Sends a message out of the outlet later, from the application's low-priority queue. */
void itavo_outputLater(ITavo* x, t_symbol* selector, std::span<const t_atom> atoms);
/** Prints an error in the console, if the box is set to be verbose. */
[[gnu::format(printf, 2, 3)]] void itavo_error(ITavo* x, const char* format, ...);

// Redrawing (redraw.cpp). Nothing is rendered while the box is frozen.

enum ITavoLayers : unsigned
{
    ITavoBackgroundLayer = 1,
    ITavoCursorLayer = 2,
    ITavoHighlightLayer = 4,
    ITavoProgressLayer = 8,
    ITavoAllLayers = 15
};

/** Has these layers rendered again at the next tick of the refresh clock. All other layers lie on the
    background, so they are rendered again with it. */
void itavo_invalidateLayers(ITavo* x, unsigned layers = ITavoAllLayers);
/** Has these layers rendered again without waiting for the refresh clock. */
void itavo_refreshLayers(ITavo* x, unsigned layers = ITavoAllLayers);
/** Has every view read its data again at the next redraw. */
void itavo_resetAllViewStates(ITavo* x);
/** The interval is in ms: 0 turns the refresh clock off, and the least other interval is 16. */
void itavo_setRefreshRate(ITavo* x, float interval);
/** With 1 the box keeps its distance to the right and lower edge of its window (window.cpp). */
void itavo_setWindowResize(ITavo* x, int mode);

// The views (views.cpp)

/** The buffer~ that view 0 shows, or null: then the views of the tracks begin with 0. */
t_object* itavo_getAudioBuffer(const ITavo* x);
/** Brings the views in line with the container now. A view stays with its track and keeps its settings. */
void itavo_rebuildViews(ITavo* x);
/** Shows a view's data with another interface; every such change goes through this function. "spectrogram"
    stands for "sonogram", and the audio view takes the interface's variant for buffer~ objects. Returns false
    if the view's data don't suit the interface. After a change, the view is a new `WexaEditor` object. */
bool itavo_changeViewInterface(ITavo* x, ViewIndex view, t_symbol* interfaceName);
/** Calls `itavo_changeViewInterface`. Then it tells the patch of the change, or reports in the console that
    the data don't suit the interface. */
bool itavo_requestViewInterface(ITavo* x, ViewIndex view, t_symbol* interfaceName);
/** Applies a configuration text to a view: items separated by commas, each a keyword with its values. */
void itavo_applyViewConfigText(ITavo* x, ViewIndex view, std::string_view text);
/** The attribute "viewconfig": a text for each track slot, also for tracks that come later. */
void itavo_setViewConfigs(ITavo* x, std::span<const t_atom> texts);
void itavo_setAudioViewConfig(ITavo* x, t_symbol* text);
/** The present configuration texts of the views, in the order of tracks, and behind them the texts that wait
    for further tracks. */
std::vector<t_symbol*> itavo_getViewConfigs(const ITavo* x);
/** Gives the views that the setting `viewOrder` names their display orders, and has the views sorted. */
void itavo_setViewOrder(ITavo* x);
/** Does what `itavo_setViewOrder` does, but at once and without sending "domain bounds". */
void itavo_sortViews(ITavo* x);
/** Has the views sorted after a view's name or display order has changed. Views that the setting `viewOrder`
    doesn't name follow the named ones. */
void itavo_applyViewOrder(ITavo* x);
/** Brings a view to the front, and makes it the one that the "view_" attributes address. */
void itavo_setForemost(ITavo* x, ViewIndex view);

// The domain (domain.cpp). Both functions send "domain bounds" afterwards.

/** Handles the keywords "min", "max", "bounds", "range", "morva" and "reset". Returns 1, or 0 for another
    keyword, or -1 for bad arguments. */
int itavo_applyDomainProperty(ITavo* x, t_symbol* keyword, std::span<const t_atom> atoms);
void itavo_resetDomain(ITavo* x);

// The inspector (inspector.cpp)

void itavo_touchViewAttributes(ITavo* x);
