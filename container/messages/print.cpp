// Messages that describe the container, a buffer or a track in the console.

#include "core/vocabulary/print.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "container/messages/trackArguments.h"

#include <string>

namespace {

void printHeader(const TavoContext& context)
{
    const TavoContainer* container = context.container();
    const int buffers = container->numBuffers, tracks = container->numTracks;
    const t_symbol* name = context.data->name;
    const std::string quoted = name ? "'" + std::string(name->s_name) + "' " : "";
    object_post(&context.data->object, "Tavo container %s(%d buffer%s x %d track%s)", quoted.c_str(), buffers,
                tavoPlural(buffers), tracks, tavoPlural(tracks));
}

/** `debug` also shows where each track lives and who keeps it. */
void printTracks(const TavoContainer* container, int buffer, const char* indent, bool debug = false)
{
    for (int t = 0; t < container->numTracks; t++) {
        maxTavo_printTrackInfo(container, buffer, t, indent);
        if (const TavoTrack* track = debug ? tavoContainer_getTrack(container, buffer, t) : nullptr)
            post("trackPtr = %p refcount = %d", static_cast<const void*>(track), int(track->refCount));
    }
}

void printContainer(const TavoContext& context, bool debug)
{
    const TavoContainer* container = context.container();
    TavoReadGuard guard(container->lock);
    const char* suffix = container->numTracks > 0 ? ":" : "";
    printHeader(context);
    for (int b = 0; b < container->numBuffers; b++) {
        if (const t_symbol* name = tavoContainer_getBufferName(container, b))
            post("  buffer '%s'%s", name->s_name, suffix);
        else
            post("  buffer %d%s", b + 1, suffix);
        printTracks(container, b, "    ", debug);
    }
}

void printBuffer(const TavoContext& context, int buffer)
{
    const TavoContainer* container = context.container();
    t_object* object = &context.data->object;
    const int number = buffer + 1, count = container->numBuffers;
    const char* suffix = container->numTracks > 0 ? ":" : " (no tracks)";
    if (const t_symbol* name = tavoContainer_getBufferName(container, buffer))
        object_post(object, "Tavo buffer '%s'(%d of %d)%s", name->s_name, number, count, suffix);
    else
        object_post(object, "Tavo buffer %d (of %d)%s", number, count, suffix);
    printTracks(container, buffer, "  ");
}

}

void maxTavo_printAll(const TavoContext& context, t_symbol*, long, const t_atom*)
{
    printContainer(context, false);
}

void maxTavo_printDebug(const TavoContext& context, t_symbol*, long, const t_atom*)
{
    if (void* registration = context.data->registration)
        object_post(&context.data->object, "MaxTavo '%p)", registration);
    printContainer(context, true);
}

void maxTavo_print(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoArgs args(context, selector, ac, av);
    if (!tavoArgs_require(args, 1)) return;
    TavoReadGuard guard(context.container()->lock);
    const int buffer = tavoArgs_getBuffer(args, {.lowest = -1});
    if (buffer == TavoInvalid) return;
    if (buffer < 0)
        printContainer(context, false);
    else
        printBuffer(context, buffer);
}

void maxTavo_printTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    tavoBody_onTrack(context, selector, ac, av,
                     [&](const TavoTrack* track) { tavoTrack_print(&context.data->object, track); });
}
