// Handles the notifications that an `itavo` box gets about itself and the patcher views that show it, and
// keeps the box's distance to the edges of their window.

#include "gui/box/changes.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/editorHost.h"
#include "maxhelpers/mainThread.h"

#include <max/max.h>

namespace {

constexpr double leastSize = 10;

t_object* firstView(ITavo* x)
{
    t_object* patcher = jbox_get_patcher(&x->obj.object);
    return patcher ? jpatcher_get_firstview(patcher) : nullptr;
}

std::optional<juce::Point<double>> windowSize(t_object* view)
{
    t_rect rect;
    if (!view || patcherview_get_rect(view, &rect) != MAX_ERR_NONE) return {};
    return {{rect.width, rect.height}};
}

juce::Point<int> marginsOf(const t_rect& box, juce::Point<double> window)
{
    return (window - juce::Point(box.x + box.width, box.y + box.height)).toInt();
}

t_rect stretched(t_rect box, juce::Point<double> window, juce::Point<int> margins)
{
    box.width = std::max(leastSize, window.x - margins.x - box.x);
    box.height = std::max(leastSize, window.y - margins.y - box.y);
    return box;
}

void followWindow(ITavo* x, t_object* view)
{
    const auto window = windowSize(view);
    if (!x->settings.windResize || !window) return;
    t_object* box = &x->obj.object;
    const t_rect patching = stretched(box->b_patching_rect, *window, x->screen->patchingMargins);
    const t_rect presentation = stretched(box->b_presentation_rect, *window, x->screen->presentationMargins);
    const juce::ScopedValueSetter resizing(x->screen->isResizingItself, true);
    jbox_set_patching_rect(box, &patching);
    jbox_set_presentation_rect(box, &presentation);
}

void followOwnRectangle(ITavo* x, t_symbol*, long, t_atom*)
{
    if (!x->screen->isResizingItself) itavo_setWindowResize(x, x->settings.windResize);
    const auto& views = x->screen->patcherViews;
    const ITavoEntry entry(x);
    itavo_fitToView(x, views.empty() ? nullptr : views.front());
    itavo_refreshLayers(x);
}

/** Called on the thread that set the attribute. */
void ownAttributeChanged(ITavo* x, t_symbol* name)
{
    if (name == gensym("name"))
        itavo_schedule(x, ITavoTask::audioView); // a renamed container has other buffer~s
    if (name == gensym("patching_rect") || name == gensym("presentation_rect") ||
        name == gensym("presentation"))
        maxMethod_onMainThread<followOwnRectangle>(x, name, 0, nullptr);
}

void viewAttributeChanged(ITavo* x, t_object* view, t_symbol* name)
{
    if (name == gensym("rect")) followWindow(x, view);
    if (name == gensym("visible"))
        x->screen->isVisible = std::ranges::any_of(x->screen->patcherViews, patcherview_get_visible);
    if (name == gensym("visible") || name == gensym("zoomfactor")) itavo_refreshLayers(x);
}

void forgetView(ITavo* x, t_object* view)
{
    std::erase(x->screen->patcherViews, view);
    if (x->screen->mouseView == view) x->screen->mouseView = nullptr;
}

bool isPatcherView(t_object* object)
{
    return object && object_classname(object) == gensym("patcherview");
}

}

void itavo_attachToView(ITavo* x, t_object* view)
{
    auto& views = x->screen->patcherViews;
    if (!view || std::ranges::find(views, view) != views.end()) return;
    object_attach_byptr(view, x);
    views.push_back(view);
    itavo_setWindowResize(x, x->settings.windResize);
}

bool itavo_isInSight(ITavo* x)
{
    t_object* patcher = jbox_get_patcher(&x->obj.object);
    t_object* view = firstView(x);
    return (patcher && jpatcher_get_toppatcher(patcher) == patcher) ||
           (view && patcherview_get_visible(view));
}

void itavo_setWindowResize(ITavo* x, int mode)
{
    x->settings.windResize = mode;
    const auto window = mode == 1 ? windowSize(firstView(x)) : std::nullopt;
    const t_object& box = x->obj.object;
    x->screen->patchingMargins = window ? marginsOf(box.b_patching_rect, *window) : juce::Point<int>();
    x->screen->presentationMargins =
        window ? marginsOf(box.b_presentation_rect, *window) : juce::Point<int>();
}

t_max_err itavo_notify(ITavo* x, t_symbol* senderName, t_symbol* message, void* sender, void* data)
{
    const t_common_symbols_table& s = *common_symbols_gettable();
    auto* from = static_cast<t_object*>(sender);
    tavoObj_notify(&x->obj, senderName, message, sender, data);
    if (message == s.s_attr_modified && data) {
        if (from == &x->obj.object) ownAttributeChanged(x, attr_getname(data));
        if (isPatcherView(from)) viewAttributeChanged(x, from, attr_getname(data));
    }
    if (message == s.s_free) {
        forgetView(x, from);
        if (x->views && from == itavo_getAudioBuffer(x)) itavo_dropAudioView(x);
    }
    return jbox_notify(&x->obj.object, senderName, message, sender, data);
}
