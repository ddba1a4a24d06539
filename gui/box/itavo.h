// The box `itavo`: a container on the screen.
//
// It is a box on a container like `tavo`, and owns an editor host with a view for each track. The views are
// rendered off screen into four layers, which the box paints; mouse and keys go the other way.
//
// Everything here is for the main thread, unless it says otherwise. What happens on other threads is noted,
// and a task is scheduled: however often that is done, the task runs once.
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

    std::unique_ptr<ITavoWork> work;       // tasks and output that wait (work.h)
    std::unique_ptr<ITavoChanges> changes; // what the listeners have noted (changes.h)
    std::unique_ptr<ITavoScreen> screen;   // layers, patcher views and the mouse (screen.h)
    std::unique_ptr<ITavoEditorContainer> host;

    ITavo();
    ~ITavo();
};

/** The most tracks that get a view. */
inline constexpr int itavoMaxTrackViews = 512;

// Work that waits (work.cpp)

/** Tasks that wait together run in this order. */
enum class ITavoTask
{
    rebuildViews,   // the container's tracks are others
    bufferChanged,  // another buffer is current
    audioView,      // a buffer~ came, went or changed
    containerNews,  // names, info, pasted and cut ranges
    trackChanges,   // tracks were committed
    viewOrder,      // sorts the views by their display order
    viewBounds,     // takes the value bounds from the data again, and aligns them
    domainReset,    // shows the whole domain, and says so
    attributeLists, // the inspector's choices for the current view
    editorMessages, // what JUCE has posted
    redraw,         // renders the layers that are invalid
    keepLook,       // for presets that are stored on other threads
    output,
    count
};

/** Any thread, also the audio thread. */
void itavo_schedule(ITavo* x, ITavoTask task);
/** Runs what is scheduled of the tasks that make and bind views, for who is about to address them. */
void itavo_settleViews(ITavo* x);

/** Hands the views the changes of their data that wait for the next redraw; false while a writer has the container.
    For who is about to keep the shown domain: data that the views don't know of yet would stay out of sight. */
bool itavo_catchUpViews(ITavo* x);

/** Sends a message when the present event or task is over. */
void itavo_output(ITavo* x, t_symbol* selector, std::span<const t_atom> atoms);
/** Tells the inspector, and whoever else is attached, that an attribute has changed. Like a message this waits, and
    so may be asked under a lock. */
void itavo_touch(ITavo* x, t_symbol* attribute);
/** Sends a message later, at low priority. */
void itavo_outputLater(ITavo* x, t_symbol* selector, std::span<const t_atom> atoms);
/** An error in the console, while the box is verbose. */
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

/** These layers are rendered anew at the next tick of the refresh clock. The others lie on the background, so
    they follow whenever that one is. */
void itavo_invalidateLayers(ITavo* x, unsigned layers = ITavoAllLayers);
/** The same without waiting for the clock. */
void itavo_refreshLayers(ITavo* x, unsigned layers = ITavoAllLayers);
/** Every view reads its data again at the next redraw. */
void itavo_resetAllViewStates(ITavo* x);
/** In ms: 0 is never, and the least is 16. */
void itavo_setRefreshRate(ITavo* x, float interval);
/** With 1 the box keeps its distance to the right and lower edge of its window (window.cpp). */
void itavo_setWindowResize(ITavo* x, int mode);

// The views (views.cpp)

/** The buffer~ that view 0 shows, or null: then the views of the tracks begin with 0. */
t_object* itavo_getAudioBuffer(const ITavo* x);
/** Brings the views in line with the container now. A view stays with its track and keeps its settings. */
void itavo_rebuildViews(ITavo* x);
/** The one gate to another interface: "spectrogram" is "sonogram", and the audio view takes the form for a
    buffer~. False for one that the view's data don't support. After a change the view is another object. */
bool itavo_changeViewInterface(ITavo* x, ViewIndex view, t_symbol* interfaceName);
/** The same, and the patch hears of the change or the console of the refusal. */
bool itavo_requestViewInterface(ITavo* x, ViewIndex view, t_symbol* interfaceName);
/** Applies items that are separated by commas, each a keyword with its values. */
void itavo_applyViewConfigText(ITavo* x, ViewIndex view, std::string_view text);
/** The attribute "viewconfig": a text for each track slot, also for tracks that come later. */
void itavo_setViewConfigs(ITavo* x, std::span<const t_atom> texts);
void itavo_setAudioViewConfig(ITavo* x, t_symbol* text);
/** Copies the views' descriptions into the settings `viewConfig`, in the order of tracks, and
    `audioViewConfig`. */
void itavo_storeViewConfigs(ITavo* x);
/** Gives the views that the setting `viewOrder` names their display orders, and has the views sorted. */
void itavo_setViewOrder(ITavo* x);
/** The same at once, and without a word about the domain. */
void itavo_sortViews(ITavo* x);
/** Has them sorted after a view's name or order has changed: the others follow the named ones. */
void itavo_applyViewOrder(ITavo* x);
/** Makes a view the foremost one, and the one that the "view_" attributes address. */
void itavo_setForemost(ITavo* x, ViewIndex view);

// The domain (domain.cpp). Both say "domain bounds" afterwards.

/** "min", "max", "bounds", "range", "morva" or "reset": 1, 0 for another keyword, -1 for bad arguments. */
int itavo_applyDomainProperty(ITavo* x, t_symbol* keyword, std::span<const t_atom> atoms);
void itavo_resetDomain(ITavo* x);

// The inspector (inspector.cpp)

void itavo_touchViewAttributes(ITavo* x);
