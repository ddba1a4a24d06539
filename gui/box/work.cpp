// A box has one queue element for all its tasks, so that they run in a fixed order: views are made before
// they are told of changes, and rendered once after everything else.

#include "gui/box/work.h"

#include "core/support/hash.h"
#include "gui/box/changes.h"
#include "gui/box/juceRuntime.h"
#include "gui/box/screen.h"
#include "gui/properties/properties.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <cstdarg>

namespace {

unsigned bitOf(ITavoTask task)
{
    return 1u << unsigned(task);
}

bool take(ITavo* x, ITavoTask task)
{
    return x->work->scheduled.fetch_and(~bitOf(task)) & bitOf(task);
}

void deliverEditorMessages(ITavo* x)
{
    if (itavo_deliverJuceMessages()) itavo_refreshLayers(x);
}

// In the order of ITavoTask. The task `output` isn't in this list: it runs without an ITavoEntry, and may
// free the box.
constexpr void (*bodies[])(ITavo*) = {
    itavo_rebuildViews,          itavo_bufferIndexChanged, itavo_refreshAudioView,
    itavo_takeContainerNews,     itavo_takeTrackChanges,   itavo_viewOrderDone,
    itavo_refreshViewBoundsTask, itavo_resetDomain,        itavo_refreshViewAttributeLists,
    deliverEditorMessages,       itavo_renderDirtyLayers,  itavo_keepLook,
};
static_assert(std::size(bodies) == size_t(ITavoTask::output));

void runTasksBefore(ITavo* x, ITavoTask end)
{
    const ITavoEntry entry(x);
    for (int task = 0; task < int(end); task++)
        if (take(x, ITavoTask(task))) bodies[task](x);
}

void runTasks(ITavo* x)
{
    runTasksBefore(x, ITavoTask::output);
    itavo_flushOutput(x);
}

void itavo_outputAnything(ITavo* x, t_symbol* selector, short ac, t_atom* av)
{
    if (selector)
        outlet_anything(x->obj.outlet, selector, ac, av);
    else
        outlet_atoms(x->obj.outlet, ac, av);
}

void enqueue(ITavo* x, ITavoWork::Message message)
{
    x->work->outbox.push_back(std::move(message));
    itavo_schedule(x, ITavoTask::output);
}

}

ITavoWork::ITavoWork(ITavo* x) : queue(qelem_new(x, asMethod(&runTasks))) {}

ITavoWork::~ITavoWork()
{
    qelem_free(queue);
    object_free(look);
}

void itavo_schedule(ITavo* x, ITavoTask task)
{
    x->work->scheduled |= bitOf(task);
    qelem_set(x->work->queue);
}

void itavo_unschedule(ITavo* x, ITavoTask task)
{
    take(x, task);
}

void itavo_settleViews(ITavo* x)
{
    if (x->work->entries == 0) runTasksBefore(x, ITavoTask::viewBounds);
}

void itavo_output(ITavo* x, t_symbol* selector, std::span<const t_atom> atoms)
{
    enqueue(x, {selector, {atoms.begin(), atoms.end()}});
}

void itavo_touch(ITavo* x, t_symbol* attribute)
{
    auto& touched = x->work->touched;
    if (std::ranges::find(touched, attribute) != touched.end()) return;
    touched.push_back(attribute);
    itavo_schedule(x, ITavoTask::output);
}

void itavo_outputBufferIndex(ITavo* x)
{
    enqueue(x, {gensym("bufferindex"), {tavoAtom_fromLong(tavoObj_bufferIndex(&x->obj) + 1)}});
}

void itavo_notifyProperty(ITavo* x, ViewIndex view, t_symbol* property)
{
    if (view.value >= 0)
        itavo_outputViewProperty(x, view, property);
    else
        itavo_outputProperty(x, property);
    enqueue(x, {property, {}, true});
}

void itavo_outputLater(ITavo* x, t_symbol* selector, std::span<const t_atom> atoms)
{
    defer_low(x, asMethod(&itavo_outputAnything), selector, short(std::min<size_t>(atoms.size(), SHRT_MAX)),
              const_cast<t_atom*>(atoms.data()));
}

void itavo_flushOutput(ITavo* x)
{
    if (x->work->touched.empty() && x->work->outbox.empty()) return;
    const TavoWeakObject box(x);
    while (box && !x->work->touched.empty()) {
        t_symbol* attribute = x->work->touched.front();
        x->work->touched.pop_front();
        object_attr_touch(x, attribute);
    }
    while (box && !x->work->outbox.empty()) {
        ITavoWork::Message message = std::move(x->work->outbox.front());
        x->work->outbox.pop_front();
        if (message.isNotification)
            object_notify(x, message.selector, nullptr);
        else
            itavo_outputAnything(x, message.selector, short(message.atoms.size()), message.atoms.data());
    }
}

void itavo_error(ITavo* x, const char* format, ...)
{
    if (!x->obj.verbose) return;
    char text[2048];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    object_error(&x->obj.object, "%s", text);
}
