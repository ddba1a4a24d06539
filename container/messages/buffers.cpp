// Messages that add, name, move, copy, remove and describe buffers.

#include "core/container/buffers.h"
#include "container/data/predefined.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "core/container/info.h"

#include <algorithm>

namespace {

/** A command on one buffer. `change` gets the buffer and the atoms behind it. */
template <typename Change>
void changeBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Change change,
                  const char* missing = TavoInvalidArgument)
{
    tavoBody_change(context, selector, ac, av, [&](TavoContainer* container, TavoArgs& args) {
        if (!tavoArgs_require(args, 1, missing)) return TavoOutcome();
        const int buffer = tavoArgs_getBuffer(args);
        return buffer == TavoInvalid ? TavoOutcome() : change(container, buffer, args);
    });
}

/** A message that begins with a buffer and changes their number or order. It takes no attributes. */
template <typename Change>
void changeBuffers(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, Change change)
{
    tavoArgs_refuseAttributes(TavoArgs(context, selector, ac, av));
    changeBuffer(context, selector, ac, av, change, TavoMissingArgument);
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
    changeBuffers(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs& args) {
        if (tavoContainer_insertBuffer(container, buffer, tavoArgs_getSymbol(args), 0) < 0)
            return tavoBody_refuse(args, TavoOutOfMemory);
        maxTavo_formNewBuffers(args.context.data, buffer);
        return TavoOutcome{TavoNumBuffersChanged};
    });
}

void maxTavo_moveBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffers(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs& args) {
        int position;
        if (!tavoArgs_getInteger(args, &position)) return tavoBody_refuse(args, TavoInvalidArgument);
        const int destination = std::max(position, 0) - 1;
        if (destination == buffer) return TavoOutcome{.refused = false};
        tavoContainer_moveBuffer(container, buffer, destination);
        return TavoOutcome{TavoContentChanged};
    });
}

void maxTavo_copyBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffers(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs& args) {
        const int copy = container->numBuffers;
        if (tavoContainer_addBuffer(container, tavoArgs_getSymbol(args)) != copy)
            return tavoBody_refuse(args, TavoOutOfMemory);
        if (container->numTracks > 0 && tavoContainer_copyBuffer(container, buffer, copy) < 0) {
            tavoContainer_removeBuffer(container, copy);
            return tavoBody_refuse(args, TavoOutOfMemory);
        }
        return TavoOutcome{TavoContentChanged};
    });
}

void maxTavo_removeBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffers(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs&) {
        tavoContainer_removeBuffer(container, buffer);
        return TavoOutcome{TavoNumBuffersChanged};
    });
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
        if (args.count() < 1)
            tavoContainer_clearBufferInfo(container, buffer);
        else if (t_symbol* key = tavoArgs_getSymbol(args))
            tavoContainer_setBufferInfo(container, buffer, key, nullptr);
        else
            return tavoBody_refuse(args, TavoInvalidArgument);
        return TavoOutcome{TavoBufferInfoChanged, buffer};
    });
}

void maxTavo_clearBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffer(context, selector, ac, av, [](TavoContainer* container, int buffer, TavoArgs&) {
        tavoContainer_clearBufferInfo(container, buffer);
        tavoContainer_clearBuffer(container, buffer);
        return TavoOutcome{TavoContentChanged, buffer};
    });
}

void maxTavo_clearBuffers(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    tavoBody_change(context, selector, ac, av, [](TavoContainer* container, TavoArgs&) {
        tavoContainer_setNumBuffers(container, 1);
        tavoContainer_setBufferName(container, 0, nullptr);
        tavoContainer_clearBufferInfo(container, 0);
        tavoContainer_clearBuffer(container, 0);
        return TavoOutcome{TavoContentChanged};
    });
    maxTavo_createPredefTracks(context.data, true);
}
