// Decides when an `itavo` box is drawn again. Changes of the data only mark layers as invalid. The refresh
// clock then has them rendered, at most once in its interval however fast the data change. Changes that the
// user makes are shown at once.

#include "editors/container/editorContainer.h"
#include "gui/box/screen.h"
#include "gui/bridge/editorHost.h"
#include "gui/tables/access.h"

#include <max/max.h>

namespace {

constexpr float usualInterval = 120; // ms
constexpr float leastInterval = 16;
constexpr double restTime = 5000;
constexpr double usualFramesPerPixel = 100;

// The clocks run on the scheduler thread.

void itavo_refreshTick(ITavo* x)
{
    ITavoScreen& screen = *x->screen;
    if (screen.invalid) itavo_schedule(x, ITavoTask::redraw);
    if (const float interval = screen.refreshInterval; interval > 0)
        clock_fdelay(screen.refreshClock, interval);
}

void itavo_restoreRefreshRate(ITavo* x)
{
    const auto restore = +[](ITavo* box, t_symbol*, short, t_atom*) {
        itavo_setRefreshRate(box, box->settings.chosenRefreshRate);
    };
    defer_low(x, asMethod(restore), nullptr, 0, nullptr);
}

void retry(ITavo* x)
{
    itavo_schedule(x, ITavoTask::redraw);
}

void retryLook(ITavo* x)
{
    itavo_schedule(x, ITavoTask::keepLook);
}

int longestTrack(ITavo* x)
{
    const ContainerLock lock(tavoObj_container(&x->obj));
    int frames = 0;
    for (ViewIndex view{0}; view.value < x->views->getNumEditors(); view.value++)
        if (const TavoTrack* track = x->views->getViewTrack(view)) frames = std::max(frames, track->size);
    return frames;
}

}

ITavoScreen::ITavoScreen(ITavo* x)
    : refreshClock(clock_new(x, asMethod(&itavo_refreshTick))),
      restoreClock(clock_new(x, asMethod(&itavo_restoreRefreshRate))),
      retryClock(clock_new(x, asMethod(&retry))), lookClock(clock_new(x, asMethod(&retryLook)))
{}

void ITavoScreen::freeClocks()
{
    for (void* clock : {refreshClock, restoreClock, retryClock, lookClock}) clock_free(clock);
}

void itavo_invalidateLayers(ITavo* x, unsigned layers)
{
    x->screen->invalid |= layers & ITavoBackgroundLayer ? ITavoAllLayers : layers;
    tavoObj_setModified(&x->obj);
}

void itavo_refreshLayers(ITavo* x, unsigned layers)
{
    itavo_invalidateLayers(x, layers);
    itavo_schedule(x, ITavoTask::keepLook);
    if (x->screen->isRendering)
        itavo_retryLayers(x, layers);
    else
        itavo_schedule(x, ITavoTask::redraw);
}

void itavo_retryLayers(ITavo* x, unsigned layers)
{
    x->screen->invalid |= layers;
    clock_fdelay(x->screen->retryClock, leastInterval);
}

bool itavo_takeInvalidLayers(ITavo* x)
{
    ITavoScreen& screen = *x->screen;
    if (x->settings.freeze || !screen.invalid) return false;
    if (screen.invalid & ITavoBackgroundLayer && !itavo_catchUpViews(x)) {
        itavo_retryLayers(x, ITavoBackgroundLayer);
        return false;
    }
    itavo_makeStale(x, screen.invalid.exchange(0));
    itavo_schedule(x, ITavoTask::keepLook);
    return true;
}

void itavo_renderDirtyLayers(ITavo* x)
{
    if (x->screen->isVisible && itavo_takeInvalidLayers(x)) jbox_redraw(&x->obj.object);
}

void itavo_forceRedraw(ITavo* x)
{
    if (x->settings.freeze) return;
    itavo_resetAllViewStates(x);
    x->views->editors().clearBufferImages();
    itavo_refreshLayers(x);
}

void itavo_setRefreshRate(ITavo* x, float interval)
{
    if (interval != 0) interval = std::max(leastInterval, interval);
    x->settings.chosenRefreshRate = interval;
    if (interval == x->settings.refreshRate) return;
    x->screen->refreshInterval = x->settings.refreshRate = interval;
    if (interval == 0)
        clock_unset(x->screen->refreshClock);
    else
        clock_fdelay(x->screen->refreshClock, interval);
}

void itavo_adaptRefreshRate(ITavo* x)
{
    const float chosen = x->settings.chosenRefreshRate;
    if (!x->settings.autoRefreshRate || chosen == 0) return;
    const int pixels = x->settings.orientation == 1 ? x->views->getHeight() : x->views->getWidth();
    const double framesPerPixel = pixels > 0 ? double(longestTrack(x)) / pixels : 0;
    if (framesPerPixel > usualFramesPerPixel) {
        // The next tick uses the new interval. Starting the clock again here, at every change, would keep it
        // from ever ticking.
        x->screen->refreshInterval = x->settings.refreshRate =
            std::max(chosen, float(framesPerPixel * usualInterval / usualFramesPerPixel));
    }
    clock_fdelay(x->screen->restoreClock, restTime);
}
