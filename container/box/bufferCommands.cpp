// The message "buffer": selects a buffer, or runs a command on it.
//
// "buffer 3" makes the third buffer current. "buffer 3 copy 0 100" does the same and then runs a command on
// it. Some commands are only queries and leave the current buffer as it is. A list that begins with a buffer
// works in the same way.

#include "container/box/tavoObj.h"
#include "container/messages/arguments.h"
#include "container/messages/bodies.h"
#include "core/support/atomValues.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <algorithm>
#include <cstring>

namespace {

// Turns a "buffer" message into a selection, a track message or a command from a table. The buffer
// is looked up under the container's read lock, then made current if the command wants that, and
// only then does the command run, on the data object or as an answer from the box. Buffers count
// from 1 in messages and from 0 in the code, so they are converted on the way in and back again
// for the commands.
struct Command
{
    const char* name;
    TavoMessageBody* body; // for a command on the data object
    TavoObjBody* answer;   // for a query, which the box answers through its outlet
    // False leaves the current buffer as it is. Besides the queries, this holds for "clearinfo"
    // and "print".
    bool selects = true;
};

// Each row needs exactly one of the two functions: `run` calls the answer without a test when
// there is no body.
constexpr Command commands[] = {
    {"getname", nullptr, tavoObj_bufferGetName, false},
    {"getinfo", nullptr, tavoObj_outputBufferInfo, false},
    {"clear", maxTavo_clearBuffer, nullptr},
    {"clearinfo", maxTavo_clearBufferInfo, nullptr, false},
    {"info", maxTavo_infoBuffer, nullptr},
    {"name", maxTavo_renameBuffer, nullptr},
    {"print", maxTavo_print, nullptr, false},
    {"read", maxTavo_readBuffer, nullptr},
    {"write", maxTavo_writeBuffer, nullptr},
    {"copy", maxTavo_bufferCopy, nullptr},
    {"cut", maxTavo_bufferCut, nullptr},
    {"paste", maxTavo_bufferPaste, nullptr},
    {"pastereplace", maxTavo_bufferPasteReplace, nullptr},
    {"insertblank", maxTavo_bufferInsertBlank, nullptr},
};

// Returns null for an unknown word. The caller then still selects the buffer before it reports the
// error.
const Command* findCommand(const t_symbol* name)
{
    for (const Command& command : commands)
        if (std::strcmp(name->s_name, command.name) == 0) return &command;
    return nullptr;
}

// Rebuilds the arguments that the commands expect, with the buffer's number in front. For "buffer
// 3 copy 0 100", `buffer` is 2 and the remaining atoms are 0 and 100, so the command gets 3, 0 and
// 100.
void run(TavoObj* x, const Command& command, int buffer, long ac, const t_atom* av)
{
    std::vector<t_atom> atoms = {tavoAtom_fromLong(buffer + 1)};
    atoms.insert(atoms.end(), av, av + ac);
    t_symbol* selector = gensym("buffer");
    if (command.body)
        command.body(tavoObj_dataContext(x), selector, long(atoms.size()), atoms.data());
    else
        command.answer(x, selector, long(atoms.size()), atoms.data());
}

}

void tavoObj_bufferMessage(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoContext context = tavoObj_context(x);
    if (ac < 1) {
        tavoContext_error(context, "invalid or missing argument in buffer message");
        return;
    }
    // The count is 1, so that only the buffer is read here and not the words of the command.
    TavoArgs args(context, selector, 1, av);
    int buffer;
    {
        // The lock covers only the lookup. It must be free again before a command runs, since
        // tavoObj_bufferGetName, for one, takes it itself.
        TavoReadGuard guard(tavoObj_container(x)->lock);
        buffer =
            tavoArgs_getBuffer(args, {.lowest = -1, .truncate = true, .dash = true, .message = "buffer"});
    }
    if (buffer == TavoInvalid) return;
    if (ac == 1) {
        // The lookup may yield -1, which is no buffer to select.
        if (buffer >= 0) tavoObj_setBufferIndex(x, buffer, false);
        return;
    }
    // A second argument that isn't a word ends the message silently and before any selection:
    // "buffer 3 4" changes nothing.
    if (av[1].a_type != A_SYM) return;

    t_symbol* name = av[1].a_w.w_sym;
    const bool isTrack = name == gensym("track");
    const Command* command = findCommand(name);
    // The box may be deleted while the selection is carried out. The weak reference shows this,
    // and nothing may use the box after that.
    const TavoWeakObject box(x);
    if (buffer >= 0 && (isTrack || !command || command->selects)) tavoObj_setBufferIndex(x, buffer, false);
    if (!box) return;
    // The track message gets what follows the word "track": for "buffer 3 track x size 100" these
    // are x, size and 100.
    if (isTrack)
        tavoObj_track(x, name, ac - 2, av + 2);
    else if (command)
        run(x, *command, buffer, ac - 2, av + 2);
    else
        tavoContext_error(context, "invalid buffer message '%s'", name->s_name);
}

void tavoObj_bufferGetName(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoContext context = tavoObj_context(x);
    TavoArgs args(context, selector, ac, av);
    // Filled as number, "name" and the name itself. For a buffer without a name, only the first
    // two are sent, as in "buffer 3 name".
    t_atom answer[3] = {{}, tavoAtom_fromSym(gensym("name"))};
    int count = 2;
    {
        const TavoContainer* container = tavoObj_container(x);
        TavoReadGuard guard(container->lock);
        const int buffer = tavoArgs_getBuffer(args, {.message = "buffer get name"});
        if (buffer == TavoInvalid) return;
        answer[0] = tavoAtom_fromLong(buffer + 1);
        if (t_symbol* name = tavoContainer_getBufferName(container, buffer))
            answer[count++] = tavoAtom_fromSym(name);
    }
    // The lock is released before this, because the outlet runs whatever is connected to it, and
    // that may need to change the container.
    outlet_anything(x->outlet, gensym("buffer"), count, answer);
}

// Takes a number from 1 or a name; further arguments are ignored. 3 becomes index 2, while 0 and
// negative numbers become -1. An index outside the container leaves the selection as it is,
// without an error message.
void tavoObj_selectBuffer(TavoObj* x, t_symbol*, long ac, const t_atom* av)
{
    if (ac < 1) return;
    const TavoContainer* container = tavoObj_container(x);
    int index = -1;
    {
        TavoReadGuard guard(container->lock);
        if (tavoAtom_isNumber(*av)) index = std::max(tavoAtom_getInt(*av), 0) - 1;
        if (av->a_type == A_SYM) index = tavoContainer_getBufferIndex(container, av->a_w.w_sym);
        if (index < 0 || index >= container->numBuffers) return;
    }
    tavoObj_setBufferIndex(x, index, false);
}
