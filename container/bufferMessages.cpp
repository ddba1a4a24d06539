// Messages that add, name, move, copy, remove and describe buffers.
#include "container/arguments.h"
#include "container/messageBodies.h"
#include "core/containerBuffers.h"
#include "core/containerInfo.h"
#include "core/containerListeners.h"

#include <algorithm>

namespace {

/** A message that begins with a buffer and takes no attributes. `change` gets the buffer and the atoms behind
    it, and answers whether there is something to tell. */
template <typename Change>
void changeBuffers(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, int event,
                   Change change)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    // Attributes and missing arguments are dealt with before the lock is taken, so a refused
    // message neither waits for the container nor notifies.
    tavoArgs_refuseAttributes(args);
    if (!tavoArgs_require(args, 1)) return;
    {
        TavoWriteGuard guard(container->lock);
        // The buffer is looked up under the same lock as the change. Otherwise another thread
        // could move or remove buffers in between, and the index would mean a different one.
        const int buffer = tavoArgs_getBuffer(args);
        if (buffer == TavoInvalid || !change(container, buffer, args)) return;
    }
    // The guard is gone by now, so listeners can lock the container themselves. The event names no
    // buffer, since such a change can shift the indices of several.
    tavoContainer_notify(container, event, -1, -1);
}

/** A command on one buffer, which is told of with the event. */
template <typename Change>
void changeBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av, int event,
                  Change change)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    // Unlike changeBuffers, this does not refuse attributes.
    if (!tavoArgs_require(args, 1, TavoInvalidArgument)) return;
    // Declared outside the block because the event carries the index after the lock has been
    // released.
    int buffer;
    {
        TavoWriteGuard guard(container->lock);
        buffer = tavoArgs_getBuffer(args);
        if (buffer == TavoInvalid || !change(container, buffer, args)) return;
    }
    tavoContainer_notify(container, event, buffer, -1);
}

// Answers false so that a change can report a problem and decline the notification in one return
// statement.
bool report(const TavoArgs& args, const char* problem)
{
    tavoContext_report(args.context, args.selector, problem);
    return false;
}

}

void maxTavo_addBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoContainer* container = context.container();
    TavoArgs args(context, selector, ac, av);
    t_symbol* name = tavoArgs_getSymbol(args);
    {
        TavoWriteGuard guard(container->lock);
        // A new buffer goes to the end, so its index must equal the old count: with 3 buffers, a
        // success answers 3. Any other answer counts as a failure.
        const int before = container->numBuffers;
        if (tavoContainer_getBufferIndex(container, name) >= 0)
            tavoContext_error(context, "cannot create buffer %s (name is already taken)", name->s_name);
        else if (tavoContainer_addBuffer(container, name) != before)
            report(args, TavoOutOfMemory);
    }
    // Sent in every case, also when the name was taken. The messages that go through changeBuffers
    // stay silent after a failure.
    tavoContainer_notify(container, TavoNumBuffersChanged, -1, -1);
}

void maxTavo_insertBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffers(context, selector, ac, av, TavoNumBuffersChanged,
                  [](TavoContainer* container, int buffer, TavoArgs& args) {
                      t_symbol* name = tavoArgs_getSymbol(args);
                      // When the insertion fails, report makes the whole expression false, so the
                      // error is printed and no event is sent.
                      return tavoContainer_insertBuffer(container, buffer, name, 0) >= 0 ||
                             report(args, TavoOutOfMemory);
                  });
}

void maxTavo_moveBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffers(context, selector, ac, av, TavoContentChanged,
                  [](TavoContainer* container, int buffer, TavoArgs& args) {
                      int position;
                      if (!tavoArgs_getInteger(args, &position)) return report(args, TavoInvalidArgument);
                      // Positions count from 1 and indices from 0: position 3 becomes 2. Zero and
                      // everything below it become -1, which is left to the container to judge.
                      // Taking the maximum first also keeps the subtraction from overflowing.
                      const int destination = std::max(position, 0) - 1;
                      // A buffer that is already in its place is no error, but there is nothing to
                      // tell either.
                      if (destination == buffer) return false;
                      return tavoContainer_moveBuffer(container, buffer, destination) >= 0;
                  });
}

void maxTavo_copyBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffers(context, selector, ac, av, TavoContentChanged,
                  [](TavoContainer* container, int buffer, TavoArgs& args) {
                      // The index of the copy is known beforehand, because buffers are added at
                      // the end.
                      const int copy = container->numBuffers;
                      if (tavoContainer_addBuffer(container, tavoArgs_getSymbol(args)) != copy)
                          return report(args, TavoOutOfMemory);
                      // Without tracks there is no content to copy, and the new buffer alone is
                      // the result. The test comes first so that the copying is not even tried
                      // then.
                      if (container->numTracks < 1 || tavoContainer_copyBuffer(container, buffer, copy) >= 0)
                          return true;
                      // Takes the new buffer away again, so that a failed copy does not leave an
                      // incomplete buffer behind. No event is sent for it.
                      tavoContainer_removeBuffer(container, copy);
                      return report(args, TavoOutOfMemory);
                  });
}

void maxTavo_removeBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffers(context, selector, ac, av, TavoNumBuffersChanged,
                  [](TavoContainer* container, int buffer, TavoArgs&) {
                      return tavoContainer_removeBuffer(container, buffer) >= 0;
                  });
}

void maxTavo_nameBuffers(const TavoContext& context, t_symbol*, long ac, const t_atom* av)
{
    TavoContainer* container = context.container();
    int named;
    {
        TavoWriteGuard guard(container->lock);
        // Atoms beyond the last buffer are ignored: five atoms for 3 buffers name only those
        // three.
        named = int(std::min<long>(ac, container->numBuffers));
        // An atom that is not a symbol leaves the name of its buffer alone but still uses up the
        // position: "a 1 b" names buffers 0 and 2.
        for (int i = 0; i < named; i++)
            if (av[i].a_type == A_SYM) tavoContainer_setBufferName(container, i, av[i].a_w.w_sym);
    }
    // One event for each position, since the event carries a single buffer. Positions that were
    // skipped above are included.
    for (int i = 0; i < named; i++) tavoContainer_notify(container, TavoBufferNameChanged, i, -1);
}

void maxTavo_infoBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoContainer* container = context.container();
    const TavoArgs args(context, selector, ac, av);
    // The atoms are a buffer, a key and a value. They are read by position below, so all three
    // must be there.
    if (ac < 3 || av[1].a_type != A_SYM) {
        report(args, TavoInvalidArgument);
        return;
    }
    int buffer;
    {
        // Reading is enough, although info is written: info has its own lock, and this one only
        // keeps the buffers in place during the loop.
        TavoReadGuard guard(container->lock);
        buffer = tavoArgs_readBuffer(args, av[0], {.lowest = -1});
        if (buffer == TavoInvalid) return;
        // With -1 and 3 buffers the loop runs from 0 to 2; with buffer 1 it runs from 1 to 1.
        const int last = buffer < 0 ? container->numBuffers - 1 : buffer;
        for (int b = std::max(buffer, 0); b <= last; b++)
            tavoContainer_setBufferInfo(container, b, av[1].a_w.w_sym, &av[2]);
    }
    tavoContainer_notify(container, TavoBufferInfoChanged, buffer, -1);
}

void maxTavo_renameBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffer(context, selector, ac, av, TavoBufferNameChanged,
                 [](TavoContainer* container, int buffer, TavoArgs& args) {
                     t_symbol* name = tavoArgs_getSymbol(args);
                     if (!name) return report(args, TavoInvalidArgument);
                     // Symbols are unique for their text, so comparing pointers compares names.
                     // The same name again is neither an error nor a change.
                     if (tavoContainer_getBufferName(container, buffer) == name) return false;
                     if (tavoContainer_setBufferName(container, buffer, name) < 0)
                         tavoContext_error(args.context, "cannot rename buffer to name of existing buffer %s",
                                           name->s_name);
                     return true;
                 });
}

void maxTavo_clearBufferInfo(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffer(context, selector, ac, av, TavoBufferInfoChanged,
                 [](TavoContainer* container, int buffer, TavoArgs&) {
                     tavoContainer_clearBufferInfo(container, buffer);
                     return true;
                 });
}

void maxTavo_clearBuffer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    changeBuffer(context, selector, ac, av, TavoContentChanged,
                 [](TavoContainer* container, int buffer, TavoArgs&) {
                     // The info goes together with the frames, but listeners get only the one
                     // event for the content.
                     tavoContainer_clearBufferInfo(container, buffer);
                     tavoContainer_clearBuffer(container, buffer);
                     return true;
                 });
}

void maxTavo_clearBuffers(const TavoContext& context, t_symbol*, long, const t_atom*)
{
    TavoContainer* container = context.container();
    {
        TavoWriteGuard guard(container->lock);
        // Shrinking comes first, so that only buffer 0 is left to be reset. All steps share one
        // lock, so no reader sees the container half cleared.
        tavoContainer_setNumBuffers(container, 1);
        tavoContainer_setBufferName(container, 0, nullptr);
        tavoContainer_clearBufferInfo(container, 0);
        tavoContainer_clearBuffer(container, 0);
    }
    tavoContainer_notify(container, TavoContentChanged, -1, -1);
}
