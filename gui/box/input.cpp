// Passes mouse and key events from the application to the editor container.
//
// Messages that an event causes leave the outlet as the last step here, when the editors have finished with
// the event: the patch may free the box in answer.

#include "editors/container/editorContainer.h"
#include "editors/container/hostEvents.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"

namespace {

using MouseHandler = RedrawCode (HostEvents::*)(juce::Point<int>, juce::ModifierKeys);

/** The longest step of a drag, in pixels. When the application moves the hidden mouse back from the screen's
    edge, the step that it reports is too long. */
constexpr double longestDragStep = 200;

juce::Point<int> toPixel(t_pt point)
{
    return {saturatedInt(point.x), saturatedInt(point.y)};
}

template <typename Deliver>
void forward(ITavo* x, Deliver deliver)
{
    itavo_settleViews(x);
    {
        const ITavoEntry entry(x);
        const RedrawCode code = deliver(x->views->editors().events());
        if (code != RedrawCode::nothing)
            itavo_invalidateLayers(x, code == RedrawCode::cursor ? ITavoCursorLayer : ITavoAllLayers);
        if (x->screen->invalid) itavo_schedule(x, ITavoTask::redraw);
        itavo_schedule(x, ITavoTask::editorMessages);
    }
    itavo_flushOutput(x);
}

template <typename Deliver>
void forwardMouse(ITavo* x, t_object* view, Deliver deliver)
{
    forward(x, [&](HostEvents& events) {
        x->screen->mouseView = view;
        if (x->screen->patcherViews.size() > 1) itavo_fitToView(x, view);
        return deliver(events);
    });
}

template <MouseHandler handler>
void itavo_mouse(ITavo* x, t_object* view, t_pt point, long modifiers)
{
    forwardMouse(x, view, [=](HostEvents& events) {
        return (events.*handler)(toPixel(point), itavo_toJuceModifiers(modifiers));
    });
}

template <MouseHandler handler>
void itavo_mouseButton(ITavo* x, t_object* view, t_pt point, long modifiers)
{
    x->screen->lastDragDelta = {};
    itavo_mouse<handler>(x, view, point, modifiers);
}

template <MouseHandler handler>
void itavo_mouseCrossing(ITavo* x, t_object* view, t_pt point, long modifiers)
{
    x->screen->lastMousePosition = {-1, -1};
    itavo_mouse<handler>(x, view, point, modifiers);
}

void itavo_mouseMove(ITavo* x, t_object* view, t_pt point, long modifiers)
{
    const juce::Point position(point.x, point.y);
    if (std::exchange(x->screen->lastMousePosition, position) != position)
        itavo_mouse<&HostEvents::handleHostMouseMove>(x, view, point, modifiers);
}

void itavo_mouseDragDelta(ITavo* x, t_object* view, t_pt delta, long modifiers)
{
    const auto limited = [](double step, double last) {
        return step * last > 0 ? std::clamp(step, -longestDragStep, longestDragStep) : step;
    };
    auto& last = x->screen->lastDragDelta;
    last = {limited(delta.x, last.x), limited(delta.y, last.y)};
    itavo_mouse<&HostEvents::handleHostMouseDragDelta>(x, view, {last.x, last.y}, modifiers);
}

void itavo_mouseWheel(ITavo* x, t_object* view, t_pt point, long modifiers, double dx, double dy)
{
    forwardMouse(x, view, [=](HostEvents& events) {
        return events.handleHostMouseWheel(toPixel(point), itavo_toJuceModifiers(modifiers), float(dx),
                                           float(dy));
    });
}

long itavo_key(ITavo* x, t_object*, long keyCode, long modifiers, long character)
{
    const juce::KeyPress key(itavo_toJuceKeyCode(int(keyCode)), itavo_toJuceModifiers(modifiers),
                             juce::juce_wchar(character));
    bool isUsed = false;
    forward(x, [&](HostEvents& events) {
        isUsed = events.handleHostKey(key);
        return isUsed ? RedrawCode::viewState : RedrawCode::nothing;
    });
    return isUsed;
}

}

void itavo_addInputMethods(t_class* c)
{
    const std::pair<const char*, method> methods[] = {
        {"mousedown", asMethod(&itavo_mouseButton<&HostEvents::handleHostMouseDown>)},
        {"mouseup", asMethod(&itavo_mouseButton<&HostEvents::handleHostMouseUp>)},
        {"mouseenter", asMethod(&itavo_mouseCrossing<&HostEvents::handleHostMouseEnter>)},
        {"mouseleave", asMethod(&itavo_mouseCrossing<&HostEvents::handleHostMouseLeave>)},
        {"mousedrag", asMethod(&itavo_mouse<&HostEvents::handleHostMouseDrag>)},
        {"mousedoubleclick", asMethod(&itavo_mouse<&HostEvents::handleHostMouseDoubleClick>)},
        {"mousemove", asMethod(&itavo_mouseMove)},
        {"mousedragdelta", asMethod(&itavo_mouseDragDelta)},
        {"mousewheel", asMethod(&itavo_mouseWheel)},
        {"key", asMethod(&itavo_key)},
    };
    for (const auto& [name, function] : methods) class_addmethod(c, function, name, A_CANT, 0);
}
