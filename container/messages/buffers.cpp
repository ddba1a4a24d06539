// Messages that add, name, move, copy, remove and describe buffers.

#include "core/container/buffers.h"
#include "container/data/predefined.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "core/container/info.h"

#include <algorithm>
#include <climits>

namespace {

/** Calls change(container, buffer, args) for a message that begins with a buffer. */
template <typename Change>
TavoOutcome onBuffer(TavoContainer* container, TavoArgs& args, const char* missing, Change change)
{
    if (!tavoArgs_require(args, 1, missing)) return {};
    const int buffer = tavoArgs_getBuffer(args);
    return buffer == TavoInvalid ? TavoOutcome() : change(container, buffer, args);
}

/** A command on one buffer. */
template <typename Change>
void changeBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Change change)
{
    tavoBody_change(context, selector, ac, av, [&](TavoContainer* container, TavoArgs& args) {
        return onBuffer(container, args, TavoInvalidArgument, change);
    });
}

/** A message that begins with a buffer and changes their number or order. It takes no attributes. */
template <typename Change>
void changeBuffers(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Change change)
{
    tavoBody_change(context, selector, ac, av, [&](TavoContainer* container, TavoArgs& args) {
        tavoArgs_refuseAttributes(args);
        return onBuffer(container, args, TavoMissingArgument, change);
    });
}

/** Warns that the buffers from an index on have moved, but their buffer~ objects haven't, so that each buffer
    now has the sound of another one. Does nothing if there are no such buffer~ objects. */
void warnOfSounds(const TavoContext& context, int first)
{
    if (first < tavoContainer_peekNumBuffers(context.container()) &&
        first < audioBufferArrayRef_countMembers(&context.data->audioBuffers))
        tavoContext_warn(context, "buffers have moved, but not their buffer~ objects (%s.%d and further)",
                         context.data->name->s_name, first + 1);
}

}

void maxTavo_addBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    tavoBody_change(context, selector, ac, av, [](TavoContainer* container, TavoArgs& args) {
        t_symbol* name = tavoArgs_getSymbol(args);
        const int before = container->numBuffers;
        // Listeners are notified even then.
        const TavoOutcome refused = {.event = TavoNumBuffersChanged, .refused = true};
        if (tavoContainer_getBufferIndex(container, name) >= 0) {
            tavoContext_error(args.context, "cannot create buffer %s (name is already taken)", name->s_name);
            return refused;
        }
        if (tavoContainer_addBuffer(container, name) != before) {
            tavoBody_refuse(args, TavoOutOfMemory);
            return refused;
        }
        maxTavo_formNewBuffers(args.context.data, before);
        return TavoOutcome{TavoNumBuffersChanged};
    });
}

void maxTavo_insertBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    int first = INT_MAX;
    changeBuffers(context, selector, ac, av, [&](TavoContainer* container, int buffer, TavoArgs& args) {
        t_symbol* name = tavoArgs_getFreeBufferName(args, tavoArgs_getSymbol(args));
        if (tavoContainer_insertBuffer(container, buffer, name, 0) < 0)
            return tavoBody_refuse(args, TavoOutOfMemory);
        maxTavo_formNewBuffers(args.context.data, buffer);
        first = buffer;
        return TavoOutcome{TavoNumBuffersChanged};
    });
    warnOfSounds(context, first);
}

void maxTavo_moveBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    int first = INT_MAX;
    changeBuffers(context, selector, ac, av, [&](TavoContainer* container, int buffer, TavoArgs& args) {
        int position;
        if (!tavoArgs_getInteger(args, &position)) return tavoBody_refuse(args, TavoInvalidArgument);
        const int destination = std::max(position, 0) - 1;
        if (destination == buffer) return TavoOutcome{.refused = false};
        tavoContainer_moveBuffer(container, buffer, destination);
        first = destination < 0 ? buffer : std::min(buffer, destination);
        return TavoOutcome{TavoContentChanged};
    });
    warnOfSounds(context, first);
}

void maxTavo_copyBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffers(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs& args) {
        const int copy = container->numBuffers;
        t_symbol* name = tavoArgs_getFreeBufferName(args, tavoArgs_getSymbol(args));
        if (tavoContainer_addBuffer(container, name) != copy) return tavoBody_refuse(args, TavoOutOfMemory);
        if (container->numTracks > 0 && tavoContainer_copyBuffer(container, buffer, copy) < 0) {
            tavoContainer_removeBuffer(container, copy);
            return tavoBody_refuse(args, TavoOutOfMemory);
        }
        return TavoOutcome{TavoContentChanged};
    });
}

void maxTavo_removeBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    int first = INT_MAX;
    changeBuffers(context, selector, ac, av, [&](TavoContainer* container, int buffer, TavoArgs& args) {
        if (tavoArgs_refuseRest(args)) return TavoOutcome();
        if (container->numBuffers > 1) first = buffer; // a single buffer is only emptied
        tavoContainer_removeBuffer(container, buffer);
        return TavoOutcome{TavoNumBuffersChanged};
    });
    warnOfSounds(context, first);
    maxTavo_restorePredefTracks(context.data);
}

void maxTavo_infoBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    tavoBody_change(context, selector, ac, av, [=](TavoContainer* container, TavoArgs& args) {
        if (ac < 3 || av[1].a_type != A_SYM) return tavoBody_refuse(args, TavoInvalidArgument);
        const int buffer = tavoArgs_readBuffer(args, av[0], {.lowest = -1});
        if (buffer == TavoInvalid) return TavoOutcome();
        const int last = buffer < 0 ? container->numBuffers - 1 : buffer;
        for (int b = std::max(buffer, 0); b <= last; b++)
            tavoContainer_setBufferInfo(container, b, av[1].a_w.w_sym, &av[2]);
        return TavoOutcome{TavoBufferInfoChanged, buffer};
    });
}

void maxTavo_renameBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffer(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs& args) {
        t_symbol* name = tavoArgs_getSymbol(args);
        if (!name) return tavoBody_refuse(args, TavoInvalidArgument);
        if (tavoContainer_getBufferName(container, buffer) == name) return TavoOutcome();
        if (tavoContainer_setBufferName(container, buffer, name) < 0)
            tavoContext_error(args.context, "cannot rename buffer to name of existing buffer %s",
                              name->s_name);
        return TavoOutcome{TavoBufferNameChanged, buffer};
    });
}

void maxTavo_clearBufferInfo(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffer(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs& args) {
        const bool isWhole = args.count() < 1;
        t_symbol* key = tavoArgs_getSymbol(args);
        if (!isWhole && !key) return tavoBody_refuse(args, TavoInvalidArgument);
        if (tavoArgs_refuseRest(args)) return TavoOutcome();
        if (isWhole)
            tavoContainer_clearBufferInfo(container, buffer);
        else
            tavoContainer_setBufferInfo(container, buffer, key, nullptr);
        return TavoOutcome{TavoBufferInfoChanged, buffer};
    });
}

void maxTavo_clearBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffer(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs& args) {
        if (tavoArgs_refuseRest(args)) return TavoOutcome();
        tavoContainer_clearBufferInfo(container, buffer);
        tavoContainer_clearBuffer(container, buffer);
        return TavoOutcome{TavoContentChanged, buffer};
    });
}

void maxTavo_clearBuffers(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    const bool done =
        tavoBody_change(context, selector, ac, av, [](TavoContainer* container, TavoArgs& args) {
            if (tavoArgs_refuseRest(args)) return TavoOutcome();
            tavoContainer_setNumBuffers(container, 1);
            tavoContainer_setBufferName(container, 0, nullptr);
            tavoContainer_clearBufferInfo(container, 0);
            tavoContainer_clearBuffer(container, 0);
            return TavoOutcome{TavoContentChanged};
        });
    if (done) maxTavo_createPredefTracks(context.data, true);
}
